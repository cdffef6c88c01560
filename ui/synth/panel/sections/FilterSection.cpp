// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/sections/FilterSection.h"

#include "ui/synth/panel/sections/PanelLettering.h"

namespace halcyne
{

namespace
{
/** What decides on the controls of one filter. */
struct Circuit
{
    enum Model
    {
        ladder,
        zdf,
        comb,
        lowPassGate,
        shifter,
        vowel
    };
    enum Type
    {
        lowPass,
        bandPass,
        highPass,
        multi
    };

    bool is (Model m) const { return model.getIndex() == m; }
    bool countsPoles() const { return is (ladder) && type.getIndex() == multi; }

    /** The two counts share four poles, and the low-pass is served first. */
    bool isLowPassLadder() const
    {
        // The high-pass counts only while the low-pass leaves it a pole: an index of 2 here
        // matters beside a low-pass index of 3, but not beside 4.
        const bool hasHighPassPoles = highPassPoles.getIndex() > 0 && lowPassPoles.getIndex() < 4;
        return countsPoles() ? ! hasHighPassPoles : is (ladder) && type.getIndex() == lowPass;
    }

    BoundSynthParam model, type, lowPassPoles, highPassPoles;
};

// Ties the end of a parameter's name to a test of the circuit. The tests are plain function
// pointers, so a lambda in the tables below can't capture anything.
struct Rule
{
    const char* suffix;
    bool (*applies) (const Circuit&);
};

// The model is a template argument so that each instance has the bare signature that Rule asks
// for.
template <Circuit::Model model>
bool onlyFor (const Circuit& circuit)
{
    return circuit.is (model);
}

template <Circuit::Model model>
bool notFor (const Circuit& circuit)
{
    return ! circuit.is (model);
}

/** These share their places, and are hidden where they don't apply. */
constexpr Rule shownControls[] { { "drive", onlyFor<Circuit::ladder> },
                                 { "trim", onlyFor<Circuit::ladder> },
                                 { "res_comp", [] (const Circuit& c) { return c.isLowPassLadder(); } },
                                 { "lp_poles", [] (const Circuit& c) { return c.countsPoles(); } },
                                 { "hp_poles", [] (const Circuit& c) { return c.countsPoles(); } },
                                 { "lpg_fall", onlyFor<Circuit::lowPassGate> },
                                 { "shift_hz", onlyFor<Circuit::shifter> },
                                 { "shift_mix", onlyFor<Circuit::shifter> },
                                 { "voice", onlyFor<Circuit::vowel> },
                                 { "fshift", onlyFor<Circuit::vowel> },
                                 { "fdepth", onlyFor<Circuit::vowel> } };

/** These are dimmed. */
constexpr Rule enabledControls[] { { "type", [] (const Circuit& c) { return c.is (Circuit::ladder) || c.is (Circuit::zdf); } },
                                   { "cutoff", notFor<Circuit::shifter> },
                                   { "resonance", notFor<Circuit::shifter> },
                                   { "env_amount", notFor<Circuit::shifter> },
                                   { "kb_track", notFor<Circuit::vowel> } };

// Where the knob stands on its way, from 0 to 1. The link works with this instead of the value, so
// both knobs turn equally far.
double getProportion (juce::Slider& knob)
{
    return knob.valueToProportionOfLength (knob.getValue());
}

/** For VOWEL the knob's way leads through the vowels instead of the frequencies. */
void setUpCutoffKnob (SynthControlSet& set, juce::Slider& knob, const Circuit& circuit)
{
    // The knob's former text function is captured before the assignment replaces it, and still
    // serves the other models. The circuit is copied because the caller's is a local variable.
    knob.textFromValueFunction = [&knob, circuit, frequencyText = knob.textFromValueFunction] (double value) {
        // Spreads the names evenly over the way and takes the nearest: with five of them, a
        // proportion of 0.6 gives 2.4 and so index 2.
        const auto nearest = std::lround (knob.valueToProportionOfLength (value) * (double) (vowelNames.size() - 1));
        return circuit.is (Circuit::vowel) ? vowelNames[(size_t) nearest] : frequencyText (value);
    };

    set.follow ([&knob, circuit] {
        setPanelCaption (knob, circuit.is (Circuit::vowel) ? "VOWEL" : "CUTOFF");
        setVowelRing (knob, circuit.is (Circuit::vowel));
    });
}
} // namespace

FilterSection::FilterSection (SynthPanelContext& c, SynthControlSet& set, const LayoutControls& layout) : context (c)
{
    for (size_t i = 0; i < cutoffKnobs.size(); ++i)
    {
        const auto prefix = "synth_f" + juce::String (i + 1) + "_";
        cutoffKnobs[i] = dynamic_cast<juce::Slider*> (layout.find (prefix + "cutoff"));
        setUpFilter (set, layout, prefix);
    }

    // The link needs both knobs. With either missing no listener is added, which is why
    // sliderValueChanged can use both pointers without a test.
    if (std::ranges::count (cutoffKnobs, nullptr) > 0)
        return;

    for (size_t i = 0; i < cutoffKnobs.size(); ++i)
    {
        // The shadows start where the knobs stand, so that the first change is measured from
        // there.
        cutoffLinkShadow[i] = getProportion (*cutoffKnobs[i]);
        cutoffKnobs[i]->addListener (this);
    }
}

FilterSection::~FilterSection()
{
    // After the constructor's early return a knob may be here that was never listened to. JUCE
    // ignores the removal of a listener it doesn't have.
    for (auto* knob : cutoffKnobs)
        if (knob != nullptr)
            knob->removeListener (this);
}

void FilterSection::setUpFilter (SynthControlSet& set, const LayoutControls& layout, const juce::String& prefix)
{
    const auto& parameters = context.parameters;
    const Circuit circuit { parameters[prefix + "model"],
                            parameters[prefix + "type"],
                            parameters[prefix + "lp_poles"],
                            parameters[prefix + "hp_poles"] };

    // A rule applies to all widgets of its parameter, not just the first. The lambdas copy the
    // widget's pointer, the rule and the circuit, and so don't depend on the locals of this
    // method.
    for (const auto& rule : shownControls)
        for (auto* widget : layout.findAll (prefix + rule.suffix))
            set.follow ([=] { widget->setVisible (rule.applies (circuit)); });

    for (const auto& rule : enabledControls)
        for (auto* widget : layout.findAll (prefix + rule.suffix))
            set.follow ([=] { setControlEnabledDimmed (*widget, rule.applies (circuit)); });

    for (auto* widget : layout.findAll (prefix + "cutoff"))
        if (auto* knob = dynamic_cast<juce::Slider*> (widget))
            setUpCutoffKnob (set, *knob, circuit);

    // Only collected here, because it writes a parameter instead of just adapting the display. It
    // takes effect when correctTypes is called.
    corrections.push_back ([circuit] {
        if (circuit.is (Circuit::zdf) && circuit.type.getIndex() == Circuit::multi)
            circuit.type.setIndex (Circuit::lowPass);
    });
}

void FilterSection::correctTypes() const
{
    for (const auto& correct : corrections)
        correct();
}

void FilterSection::sliderValueChanged (juce::Slider* knob)
{
    // Moving the other knob below notifies this method again. Without this test that call would
    // replace the other's shadow with its clipped position, and the distance between the knobs
    // would be lost.
    if (cutoffLinkBusy)
        return;

    const size_t own = knob == cutoffKnobs[0] ? 0 : 1, other = 1 - own;
    // Runs before the link is tested, so the shadow also keeps up with changes that aren't linked.
    // Otherwise the next linked drag would pass on all that had gathered since. From 0.50 to 0.55
    // the way is 0.05.
    const double way = getProportion (*knob) - std::exchange (cutoffLinkShadow[own], getProportion (*knob));

    // Only the knob being dragged leads. A change that comes from elsewhere moves its own shadow
    // and nothing else.
    if (knob != draggedKnob || ! context.parameters["synth_filter_link"].isOn())
        return;

    const juce::ScopedValueSetter busy (cutoffLinkBusy, true);
    auto& otherKnob = *cutoffKnobs[other];
    // The sum isn't clipped, only the position set from it: 0.95 plus 0.10 makes a shadow of 1.05
    // with the knob at 1.0, and dragging back by 0.10 returns it to 0.95.
    cutoffLinkShadow[other] += way;
    otherKnob.setValue (otherKnob.proportionOfLengthToValue (juce::jlimit (0.0, 1.0, cutoffLinkShadow[other])), juce::sendNotificationSync);
}

} // namespace halcyne
