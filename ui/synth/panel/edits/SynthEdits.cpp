// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/edits/SynthEdits.h"

#include "processor/TransformerProcessor.h"
#include "synth/engine/SynthSource.h"

namespace halcyne
{

// Makes the edits that reach across a synthesiser or an oscillator's stretched sample. A patch is
// applied as one undoable step, and initSynth() builds a patch and takes the same path. The
// stretch and tempo edits change the synthesiser directly and report through onPatchChanged() at
// the end.
void applySynthPatch (const SynthPanelContext& context, const SynthPatch& patch)
{
    context.editUndoably ([&] {
        for (const auto& [id, value] : patch.params)
            context.parameters[id].set (value);

        for (int oscillator = 0; oscillator < numSynthOscillators; ++oscillator)
            context.synth.setOscWaveTable (oscillator, patch.waveTables[(size_t) oscillator]);
    });
}

void initSynth (const SynthPanelContext& context)
{
    SynthPatch patch;

    for (const auto& binding : context.parameters.getBindings())
        patch.params[binding.key] = binding.descriptor.defaultValue;

    // Comes after the defaults, as these values replace them where both name a parameter.
    for (const auto& [id, value] : SourceRegistry::instance().getStartValues (SourceType::synthesiser))
        patch.params[id] = value;

    applySynthPatch (context, patch);
}

void setTimeStretch (const SynthPanelContext& context, int oscillator, bool shouldStretch)
{
    const auto offset = context.parameters.ofOscillator (oscillator, "_offset"),
               inset = context.parameters.ofOscillator (oscillator, "_inset");
    const auto before = context.synth.getOscSlot (oscillator);
    const SampleTrim knobs { offset.getFraction(), inset.getFraction() };
    // A negative offset marks a slot without a trimmed copy.
    const bool wasTaken = before.bakedOffset >= 0.0f;
    // While there is a copy, the knobs count within it, so the trim it was made with is used
    // again.
    const auto trim = wasTaken ? SampleTrim { before.bakedOffset, before.bakedInset } : knobs;

    context.synth.bakeGrainStretch (oscillator, shouldStretch, context.processor.getTransport().getSteadyTempo(), trim.offset, trim.inset);

    // Asks the slot what came of it instead of relying on shouldStretch; the knobs move only when
    // a copy has come or gone.
    if (const bool isTaken = context.synth.getOscSlot (oscillator).bakedOffset >= 0.0f; isTaken != wasTaken)
    {
        const float kept = 1.0f - trim.offset - trim.inset; // of which the knobs may have trimmed more meanwhile
        // With a trim of 0.2 and 0.1, 0.7 is kept; a knob at 0.5 of that gives 0.2 + 0.35, so
        // OFFSET returns to 55.
        offset.set (isTaken ? 0.0f : 100.0f * (trim.offset + kept * knobs.offset));
        inset.set (isTaken ? 0.0f : 100.0f * (trim.inset + kept * knobs.inset));
    }

    context.synth.startPartialAnalysis();
    context.onPatchChanged();
}

void setSourceTempo (const SynthPanelContext& context, int oscillator, float beatsPerMinute)
{
    context.synth.setOscGrainSourceBpm (oscillator, std::isfinite (beatsPerMinute) ? beatsPerMinute : 0.0f);

    // setTimeStretch() reports the change itself, so it is reported here only when there is no
    // stretch to renew.
    if (context.synth.getOscSlot (oscillator).stretchRequested)
        setTimeStretch (context, oscillator, true);
    else
        context.onPatchChanged();
}

} // namespace halcyne
