// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/spectral/resonance/HarmonicMask.h"
#include "engines/spectral/resonance/SpectralResonators.h"
#include "plugin/Edition.h"
#include "plugin/parameters/ParameterSet.h"

namespace halcyne
{

/** The resonance field's parameters, read as the settings of its parts. For any thread. */
class ResonanceFieldParameters
{
public:
    /** In the order of the descriptors. */
    enum class Parameter
    {
        mode,
        note,
        noteInHz,
        enable2,
        offset2,
        enable3,
        offset3,
        enable4,
        offset4,
        polyphony,
        bendRange,
        glide,
        latch,
        blockSize,
        hop,
        filterType,
        filterFrequency,
        filterWidth,
        filterShape,
        gate,
        shift,
        blur,
        blurShape,
        density,
        numHarmonics,
        selection,
        law,
        stretch,
        maskWidth,
        maskShape,
        fine,
        unison,
        detune,
        decay,
        highDamping,
        lowDamping,
        freeze,
        root,
        scale,
        playSynth, // this and the next only in the instrument
        trackPoly
    };

    enum class Mode
    {
        fixed,
        midi,
        track
    };

    static constexpr int smallestOrder = 8, largestOrder = 12;

    /** In TRACK mode V1 NOTE is an interval, counted from here. */
    static constexpr int unisonNote = 60;

    static std::vector<ParameterDescriptor> makeDescriptors (Edition);

    explicit ResonanceFieldParameters (const ParameterSet& valuesToRead) noexcept : values (valuesToRead) {}

    Mode getMode() const noexcept { return (Mode) values.getInt (Parameter::mode); }
    int getOrder() const noexcept { return smallestOrder + values.getInt (Parameter::blockSize); }
    int getOverlap() const noexcept { return 2 << values.getInt (Parameter::hop); }
    float getGlideSeconds() const noexcept { return values[Parameter::glide] * 0.001f; }

    bool canPlaySynth() const noexcept { return values.getDescriptors().size() > (size_t) Parameter::playSynth; }
    bool playsSynth() const noexcept { return canPlaySynth() && values.isOn (Parameter::playSynth); }
    bool playsChords() const noexcept { return playsSynth() && values.isOn (Parameter::trackPoly) && getMode() == Mode::track; }

    /** The first voice, so many semitones above a note's frequency, and the others that are on. */
    VoiceFrequencies getVoices (float frequencyOfUnisonNote) const noexcept;

    MidiVoices::Settings getMidi() const noexcept;
    HarmonicSeries getSeries() const noexcept;
    HarmonicMask::Settings getMask (const VoiceFrequencies&) const noexcept;
    SpectrumShaper::Settings getShaping() const noexcept;
    SpectralResonators::Settings getResonators() const noexcept;

private:
    const ParameterSet& values;
};

} // namespace halcyne
