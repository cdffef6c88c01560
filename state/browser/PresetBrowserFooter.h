// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "state/PresetFiles.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

class DesignSystem;

/** Describes one preset in a few lines: the one that is shown, or the one that is about to be saved. */
class PresetBrowserFooter final : public juce::Component
{
public:
    explicit PresetBrowserFooter (DesignSystem&);

    void showPreset (const PresetDescription&);
    void showDraft (const PresetDescription&);
    void showNothing();

    void paint (juce::Graphics&) override;

private:
    void paintPreset (juce::Graphics&) const;
    void paintDraft (juce::Graphics&) const;

    enum class Content
    {
        nothing,
        preset,
        draft
    };

    void setContent (Content, const PresetDescription&);

    DesignSystem& theme;
    Content content = Content::nothing;
    PresetDescription description;

    JUCE_DECLARE_NON_COPYABLE (PresetBrowserFooter)
};

} // namespace halcyne
