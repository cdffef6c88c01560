// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/pages/SynthPage.h"

#include "ui/synth/KeyZonePopupComponent.h"
#include "ui/synth/panel/pages/ModalPages.h"
#include "ui/synth/panel/pages/SamplePages.h"
#include "ui/synth/panel/pages/SynthPresetPanel.h"
#include "ui/synth/panel/pages/WavetablePages.h"

namespace halcyne
{

namespace
{
// Turns a page id into the page that the panel shows for it. Pages about an oscillator are wrapped
// in OscillatorPages, which holds one for each oscillator and shows the selected one, while key
// zones and presets are single pages. The key zone page is a thin frame that embeds an existing
// popup, fills itself with it and recolours its labels.
class KeyZonePage final : public SynthPage
{
public:
    explicit KeyZonePage (const SynthPanelContext& context)
        : popup (context.parameters.getTree(), context.parameters.getBindings(), context.theme, "synth_key_")
    {
        popup.setEmbedded();
        addAndMakeVisible (popup);

        // Reaches only the direct children that the popup has by now; any added later would keep
        // their own colour.
        for (auto* child : popup.getChildren())
            child->setColour (juce::Label::textColourId, synthColours::caption); // its own is for a light card
    }

    void resized() override { popup.setBounds (getLocalBounds()); }

private:
    KeyZonePopupComponent popup;
};
} // namespace

// The caller owns the page and must allow for nullptr. The context has to outlive the page, since
// pages keep a reference to it.
std::unique_ptr<SynthPage> makeSynthPage (SynthPageId id, SynthPanelContext& context)
{
    // clang-format off
    switch (id)
    {
        case SynthPageId::warp:      return std::make_unique<OscillatorPages<WarpOverlay>> (context);
        case SynthPageId::grit:      return std::make_unique<OscillatorPages<GritOverlay>> (context);
        case SynthPageId::grains:    return std::make_unique<OscillatorPages<GrainsOverlay>> (context);
        case SynthPageId::partials:  return std::make_unique<OscillatorPages<PartialsOverlay>> (context);
        case SynthPageId::process:   return std::make_unique<OscillatorPages<ProcessOverlay>> (context);
        case SynthPageId::exciter:   return std::make_unique<OscillatorPages<ExciterOverlay>> (context);
        case SynthPageId::resonator: return std::make_unique<OscillatorPages<ResonatorOverlay>> (context);
        case SynthPageId::keyZone:   return std::make_unique<KeyZonePage> (context);
        case SynthPageId::presets:   return std::make_unique<SynthPresetPanel> (context);
        // Listed without a default case, so that a compiler can warn when a new id is not handled.
        case SynthPageId::mixer:     break;
    }
    // clang-format on

    return nullptr;
}

} // namespace halcyne
