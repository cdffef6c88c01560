// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/PresetCatalogue.h"

namespace halcyne
{

// Holds the fixed lists that presets are described by: the ingredients they can contain and the
// tags they can carry. An ingredient is known by its row here, which findPresetIngredient looks up
// from an id. The engine groups in the header refer to the same rows by first position and count,
// so the two have to change together. Tags depend on the edition: presetTagGroups owns the lists,
// allPresetTags flattens them, and parsePresetTags uses the flat list to filter free text.
const std::array<PresetIngredient, numPresetIngredients> presetIngredients { { { "Aperture", "aperture" },
                                                                               { "Auto Pan", "autopan" },
                                                                               { "Binaural", "binaural" },
                                                                               { "Bitfold", "bitfold" },
                                                                               { "Chorus", "chorus" },
                                                                               { "Compressor", "compressor" },
                                                                               { "Deziveva", "blackhole" },
                                                                               { "DidoZur", "nightsky" },
                                                                               { "Delay", "delay" },
                                                                               { "Nimbral Delay", "nimbraldelay" },
                                                                               { "Exciter", "exciter" },
                                                                               { "FDN Reverb", "fdnreverb" },
                                                                               { "Filament", "filament" },
                                                                               { "Flanger", "flanger" },
                                                                               { "Flow", "flow" },
                                                                               { "Granular", "granular" },
                                                                               { "IR Convolver", "convolve" },
                                                                               { "Level/Pan Utility", "levelpan" },
                                                                               { "LP/HP Filter", "lpf" },
                                                                               { "Dazevo", "lustre" },
                                                                               { "Noise Gate", "noisegate" },
                                                                               { "Octave Filter", "octave_filter" },
                                                                               { "Parametric EQ", "parametriceq" },
                                                                               { "Phaser", "phaser" },
                                                                               { "Pitch Shifter", "pitchshifter" },
                                                                               { "Resonance Field", "resonance_field" },
                                                                               { "Stereo Echo", "stereoecho" },
                                                                               { "Razevarazi", "supermassive" },
                                                                               { "Tape Sim", "tapesim" },
                                                                               { "VCF", "vcf" },
                                                                               { "Widener", "stereowidener" },
                                                                               { "Neural Amp", "neuralamp" },
                                                                               { "Cross-Synthesis", "crosssynthesis" },
                                                                               { "Live Convolve", "liveconvolve" },
                                                                               { "Ring Modulator", "ringmod" },
                                                                               { "Spectral Gate", "spectralgate" },
                                                                               { "Spectral Morph", "spectralmorph" },
                                                                               { "Spectral Style", "spectralstyle" },
                                                                               { "Vocoder", "vocoder" },
                                                                               { "Particles", "particles" } } };

// Compares the id exactly, including case, and not the displayed name: "lustre" gives 19, while
// "Dazevo" gives -1.
int findPresetIngredient (juce::StringRef id) noexcept
{
    // The bound is also the array's declared size. If the count were raised without a new row, the
    // last entries would hold null pointers, and this loop would reach them.
    for (int i = 0; i < numPresetIngredients; ++i)
        if (id == juce::StringRef (presetIngredients[(size_t) i].id))
            return i;

    return -1;
}

//==============================================================================
const std::vector<PresetTagGroup>& presetTagGroups (Edition edition)
{
    // Only the sounds differ between editions. The other three groups are written once here, so a
    // tag added to one of them is offered in both editions.
    const auto makeGroups = [] (const juce::StringArray& sounds) {
        return std::vector<PresetTagGroup> {
            { "SOUND", sounds },
            { "BEHAVIOUR",
              { "MOTION", "EVOLVING", "STATIC", "SEQUENCED", "ARPEGGIATED", "GENERATIVE", "RHYTHMIC", "GATED", "GLIDE", "SWEEP", "WOBBLE" } },
            { "CHARACTER",
              { "WARM", "BRIGHT", "DARK", "CLEAN", "GRITTY", "NOISY", "GLASSY", "ORGANIC", "METALLIC", "ANALOG", "AGGRESSIVE" } },
            { "USE", { "CINEMATIC", "AMBIENT", "TECHNO", "LOFI", "EXPERIMENTAL", "DESIGN" } }
        };
    };

    // Both lists are built once, on the first call for their function, whichever edition is asked
    // for. Being static, they outlive every caller, so the returned reference stays valid. Keep
    // new tags in upper case and free of commas: parsePresetTags splits at commas and raises each
    // piece to upper case before it compares.
    static const auto instrumentGroups = makeGroups ({ "PAD", "PLUCK", "LEAD", "BASS", "KEYS", "STRINGS",
                                                       "BRASS", "BELL", "DRONE", "TEXTURE", "PERCUSSION", "SOUNDFX",
                                                       "SUB", "STAB", "MALLET", "VOX", "RISER" });
    // A hyphen is fine within a tag, as "STEREO-WIDE" stays in one piece when a text is split.
    static const auto effectGroups = makeGroups ({ "DISTORT", "REVERB", "COSMIC", "ECHO", "TWISTED", "SMOOTH",
                                                   "PHASED", "NEURAL", "DEEP", "STEREO-WIDE", "FILTERED", "COMPLEX",
                                                   "ETHEREAL", "SYNC", "VOCAL", "SOLO", "DRUMS" });

    // Every edition other than the instrument gets the effect tags.
    return edition == Edition::instrument ? instrumentGroups : effectGroups;
}

juce::StringArray allPresetTags (Edition edition)
{
    juce::StringArray tags;

    // Keeps the order of the groups and of the tags within them. Either edition comes to 17 + 11 +
    // 11 + 6 = 45 tags.
    for (const auto& group : presetTagGroups (edition))
        tags.addArray (group.tags);

    return tags;
}

juce::StringArray parsePresetTags (Edition edition, const juce::String& text)
{
    // Fetched once before the loop, since each call builds a new list.
    const auto known = allPresetTags (edition);
    juce::StringArray tags;

    // The result follows the order of the text, not that of the catalogue. For the instrument, "
    // pad, Warm,reverb,,PAD" gives PAD and WARM: "reverb" belongs to the effect edition, the empty
    // piece matches no tag, and the second PAD is already there.
    for (const auto& piece : juce::StringArray::fromTokens (text, ",", {}))
        if (const auto tag = piece.trim().toUpperCase(); known.contains (tag))
            tags.addIfNotAlreadyThere (tag);

    return tags;
}

} // namespace halcyne
