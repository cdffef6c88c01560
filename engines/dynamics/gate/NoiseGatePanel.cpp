// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/gate/NoiseGatePanel.h"

#include "engines/dynamics/gate/NoiseGateTransformer.h"
#include "theme/DesignSystem.h"

namespace halcyne
{

NoiseGatePanel::NoiseGatePanel (const Context& context, const NoiseGateTransformer& gate)
    : EnginePanel (context, { .title = "NOISE GATE", .idleTint = 0.1f, .hoverTint = 0.45f, .titleInAccent = true }),
      engine (gate),
      knobs { controls.addKnob ("threshold", "THRESHOLD", "Gate threshold in dB"),
              controls.addKnob ("attack", "ATTACK", "Gate opening speed"),
              controls.addKnob ("hold", "HOLD", "Hold time before gate closes").withFormat ("ms", 0),
              controls.addKnob ("release", "RELEASE", "Gate closing speed").withFormat ("ms", 0),
              controls.addKnob ("range", "RANGE", "Attenuation depth when closed").withFormat ("%", 0) },
      sourceLabel (controls.addLabel ("SOURCE"))
{
    labelRecolouring = true;
    theme.styleComboBox (source);
    addAndMakeVisible (source);

    const auto setSource = controls.bind ("detectorSource",
                                          [this] (float value) {
                                              chosenSource = juce::roundToInt (value);
                                              refreshSourceItems();
                                          });

    source.populate = [this] { refreshSourceItems(); }; // other layers and the sidechain come and go while this panel stays
    source.onChange = [this, setSource] {
        if (source.getSelectedId() > 0)
            setSource ((float) source.getSelectedId() - 1.0f);
    };

    if (source.getSelectedId() == 0) // the stored layer is gone, or has become the gate's own
        setSource (NoiseGateTransformer::inputSource);
}

/** An item's id is its source plus 1. */
void NoiseGatePanel::refreshSourceItems()
{
    const auto& names = engine.getParameterDescriptors()[(size_t) NoiseGateTransformer::Parameter::detectorSource].choices;
    source.clear (juce::dontSendNotification);

    // Hosts often switch the sidechain on only after they have restored a state, so one that is chosen stays.
    for (int item = 0; item < (int) names.size(); ++item)
        if (engine.canListenTo (item) || (item == NoiseGateTransformer::sidechainSource && item == chosenSource))
            source.addItem (names[(size_t) item], item + 1);

    source.setSelectedId (chosenSource + 1, juce::dontSendNotification);
}

void NoiseGatePanel::placeControls()
{
    placeKnobs (knobs, 3);
    source.setBounds (166, 117, 74, 22);
    sourceLabel.setBounds (166, 150, 74, 12);
}

} // namespace halcyne
