// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/sequencer/SequencerNumbers.h"

#include "modulation/sequencer/StepTiming.h"
#include "plugin/parameters/TempoDivisions.h"

#include <cmath>
#include <tuple>

namespace halcyne
{

namespace
{
using Kind = SequencerNumber::Kind;
using Place = SequencerNumber::Place;

// Owner is deduced from the member pointer, so a pointer into SequencerLane picks place.lane out
// of the tied references. This needs the three types of Place to stay distinct. The result can be
// written through a const Place, because Place holds references.
template <typename Owner, typename Type>
Type& find (const Place& place, Type Owner::*member) noexcept
{
    return std::get<Owner&> (std::tie (place.state, place.lane, place.step)).*member;
}

// The member is a template argument so that the lambdas capture nothing and convert to the plain
// function pointers that SequencerNumber stores.
template <auto member>
constexpr SequencerNumber makeNumber (Kind kind, float lowest, float highest, float pixelsPerUnit)
{
    const auto get = [] (const Place& place) { return (float) find (place, member); };
    const auto set = [] (const Place& place, float value) {
        // The cast cuts off fractions, so whole numbers and choices rely on afterDrag to have
        // rounded them first.
        find (place, member) = (std::remove_reference_t<decltype (find (place, member))>) value;
    };
    return { kind, lowest, highest, pixelsPerUnit, get, set };
}

// The state holds beats, but a drag moves through the list of divisions by index, so these two
// convert on the way in and out.
float getRate (const Place& place) { return (float) divisionOfStepBeats (place.state.stepBeats); }
void setRate (const Place& place, float division) { place.state.stepBeats = stepBeatsOfDivision ((int) division); }
} // namespace

float SequencerNumber::afterDrag (float start, float pixels) const noexcept
{
    // Pixels count from the start of the drag, so rounding never adds up. For octave, at 14 pixels
    // per unit, 20 pixels give 1.43 and hence one octave.
    const float change = pixels / pixelsPerUnit;
    return std::clamp (start + (kind == Kind::continuous ? change : std::round (change)), lowest, highest);
}

const SequencerNumber SequencerNumber::octave =
    makeNumber<&SequencerStep::octave> (Kind::whole, -SequencerStep::maxOctave, SequencerStep::maxOctave, 14.0f);
const SequencerNumber SequencerNumber::repeats = makeNumber<&SequencerStep::repeats> (Kind::whole, 1, SequencerStep::maxRepeats, 14.0f);
const SequencerNumber SequencerNumber::chance = makeNumber<&SequencerStep::chance> (Kind::whole, 1, SequencerStep::maxChance, 4.0f);
const SequencerNumber SequencerNumber::swing =
    makeNumber<&SequencerState::swingPercent> (Kind::continuous, 0, SequencerState::maxSwingPercent, 2.5f);
const SequencerNumber SequencerNumber::gate =
    makeNumber<&SequencerState::gatePercent> (Kind::continuous, 0, SequencerState::maxGatePercent, 1.25f);
const SequencerNumber SequencerNumber::rate { Kind::choice, 0, numTempoDivisions - 1, 9.0f, getRate, setRate };
// The upper limit is the enumerator random, so one placed after it could not be reached by
// dragging.
const SequencerNumber SequencerNumber::direction =
    makeNumber<&SequencerState::direction> (Kind::choice, 0, (float) SequencerDirection::random, 12.0f);
const SequencerNumber SequencerNumber::quantise = makeNumber<&SequencerLane::quantise> (Kind::choice, 0, SequencerLane::maxQuantise, 9.0f);
const SequencerNumber SequencerNumber::arpStyle = makeNumber<&SequencerState::arpStyle> (Kind::choice, 0, (float) ArpStyle::random, 12.0f);
const SequencerNumber SequencerNumber::arpOctaves =
    makeNumber<&SequencerState::arpOctaves> (Kind::choice, 1, SequencerState::maxArpOctaves, 12.0f);

} // namespace halcyne
