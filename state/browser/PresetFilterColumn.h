// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "state/browser/PresetFilterKey.h"

#include <vector>

namespace halcyne
{

class DesignSystem;

/** A column of keys under headings. When it is too short for them, it scrolls. The bar lies beside the keys. */
class PresetFilterColumn : public juce::Viewport
{
public:
    explicit PresetFilterColumn (DesignSystem&);

    void resized() final;

protected:
    static constexpr int titleHeight = 18;

    /** Places all keys and headings, and returns the height they take. They may fit into the height that is there. */
    virtual int arrange (int width, int height) = 0;

    PresetFilterKey& addKey (const juce::String& text, juce::Colour accent);

    void addTitle (const juce::String& text, int y);
    void addHeading (const juce::String& text, juce::Rectangle<int> area);

    DesignSystem& theme;

private:
    class Content;
    Content& getContent() const;
};

} // namespace halcyne
