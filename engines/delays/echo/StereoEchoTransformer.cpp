// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/delays/echo/StereoEchoTransformer.h"

#include "engines/delays/echo/StereoEchoPanel.h"
#include "engines/delays/echo/StereoEchoVisualiser.h"
#include "engines/delays/shared/DelayParameters.h"
#include "engines/delays/shared/EchoTempo.h"
#include "engines/shared/RegisteredEngine.h"
#include "plugin/parameters/EngineParameters.h"
#include "plugin/parameters/TempoSync.h"

namespace halcyne
{

using namespace delays;

namespace
{
// Describes the parameters of the stereo echo and turns them into settings for its core. process()
// stores the tempo first, then hands the core a fresh set of settings for the block, and the
// core's glides ramp towards them. The sides have their own time, sync, division and feedback, and
// share the cross-feed, the cuts and the drive.
const RegisteredEngine<StereoEchoTransformer, StereoEchoPanel, StereoEchoVisualiser> registration;

// The order has to match Parameter, by which getSettings() picks its values; the panel goes by the
// ids instead.
std::vector<ParameterDescriptor> makeDescriptors()
{
    // Divisions count from 0, so the highest step is one less than their number.
    constexpr float lastDivision = numTempoDivisions - 1;

    return {
        makeKnob ("timeL", "Time L", "Left delay time", { 1.0f, 2000.0f, 500.0f, 0.35f }, "ms"),
        makeKnob ("timeR", "Time R", "Right delay time", { 1.0f, 2000.0f, 375.0f, 0.35f }, "ms"),
        makeSwitch ("syncL", "Sync L", "Tempo sync left"),
        makeSwitch ("syncR", "Sync R", "Tempo sync right"),
        makeSteps ("beatdivL", "Beat L", "Beat division left", { 0.0f, lastDivision, 11.0f }),
        makeSteps ("beatdivR", "Beat R", "Beat division right", { 0.0f, lastDivision, 12.0f }),
        makePercentage ("fbackL", "Fback L", "Left feedback amount", 40.0f),
        makePercentage ("fbackR", "Fback R", "Right feedback amount", 40.0f),
        makePercentage ("xfeed", "XFeed", "Cross-feedback (0%=stereo, 100%=ping-pong)"),
        makeFrequency ("locut", "Lo Cut", "High-pass in feedback loop", { 20.0f, 2000.0f, 80.0f, 0.3f }),
        makeFrequency ("hicut", "Hi Cut", "Low-pass in feedback loop", { 1000.0f, 20000.0f, 12000.0f, 0.3f }),
        makePercentage ("drive", "Drive", "Saturation in feedback loop"),
    };
}
} // namespace

StereoEchoTransformer::StereoEchoTransformer() : CoreTransformer (typeId, makeDescriptors()) {}

bool StereoEchoTransformer::hasSyncedSide() const noexcept
{
    // One synced side is enough, even if the other runs on its time knob.
    return parameters.isOn (Parameter::syncLeft) || parameters.isOn (Parameter::syncRight);
}

StereoEchoCore::Settings StereoEchoTransformer::getSettings() const noexcept
{
    // A synced time can exceed the 2 s that the core's lines are prepared for, where play() would
    // cut it off at the limit, so it is fitted first. The knobs end at 2000 ms, which is 2 s, and
    // need no fitting.
    const auto secondsOf = [this] (Parameter time, Parameter sync, Parameter division) {
        return parameters.isOn (sync) ? halvedToFit (syncedSeconds (parameters[division], tempo), StereoEchoCore::longestSeconds)
                                      : parameters[time] / 1000.0;
    };

    // Left comes before right, as the core uses index 0 for the left line and 1 for the right. The
    // drive shapes what play() returns, while record() feeds back the echoes from before it.
    return { .seconds = { secondsOf (Parameter::timeLeft, Parameter::syncLeft, Parameter::divisionLeft),
                          secondsOf (Parameter::timeRight, Parameter::syncRight, Parameter::divisionRight) },
             .feedback = { parameters.getShare (Parameter::feedbackLeft), parameters.getShare (Parameter::feedbackRight) },
             .crossFeed = parameters.getShare (Parameter::crossFeed),
             .lowCut = parameters[Parameter::lowCut],
             .highCut = parameters[Parameter::highCut],
             .drive = parameters.getShare (Parameter::drive) };
}

void StereoEchoTransformer::process (const ProcessContext& context, EngineOutput& output)
{
    // Stored before getSettings(), or the synced sides would use the tempo of the block before.
    tempo = echoTempo (context.tempo);
    core.process (getSettings(), output.left, output.right, output.numSamples);
}

} // namespace halcyne
