// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "theme/synth/SynthLookAndFeel.h"
#include "ui/synth/panel/binding/SynthPanelParameters.h"
#include "ui/synth/panel/SynthPanelStyle.h"
#include "ui/synth/SourceViews.h"

namespace halcyne
{

class SynthSource;

/** What the page area of the synthesiser's panel can show. */
enum class SynthPageId
{
    mixer,
    warp,
    grit,
    grains,
    partials,
    process,
    keyZone,
    presets,
    exciter,
    resonator
};

/** What all parts of one synthesiser's panel work on. It outlives them.

    The parts don't tell each other of changes. Each has a refresh() that shows the parameters and this state as they are,
    and does nothing where they are shown already; so clicks, automation and presets all take the same way.
*/
struct SynthPanelContext
{
    explicit SynthPanelContext (const SourceViewContext&);

    DesignSystem& theme;
    TransformerProcessor& processor;
    SynthSource& synth;
    const SynthPanelParameters parameters;
    SynthLookAndFeel lookAndFeel; // the panel's own, which its children inherit

    int selectedOscillator = 0;
    SynthPageId currentPage = SynthPageId::mixer;
    bool lfoBankSwapped = false, envBankSwapped = false;

    OscMode getSelectedMode() const noexcept { return parameters.getMode (selectedOscillator); }

    /** Refreshes all parts now instead of at the next tick. */
    std::function<void()> refreshPanel = [] {};

    /** Call it after every edit that is no parameter's: the patch has changed, and hosts must hear of it. */
    void onPatchChanged() const;

    /** Makes an edit that replaces many settings one step of the undo history. */
    void editUndoably (const std::function<void()>& edit) const;
};

} // namespace halcyne
