// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/twoinput/TwoInputTransformer.h"

namespace halcyne
{

namespace
{
// Runs a stereo carrier and a modifier through one shared spectral frame and puts the result back
// into the carrier's buffers. process() passes the block to processRange(), which cuts it into
// pieces small enough for stack buffers, and processPiece() turns each piece into mid, side and
// modifier signals. While the frame consumes them it calls changeSpectra(), where the subclass's
// combine() rewrites the mid spectrum. Mid and side are then decoded to left and right.
enum Channel
{
    midChannel,
    sideChannel,
    modifierChannel
};

// Treats each bin as two adjacent floats, so 10 bins are scaled as 20 floats.
void scale (std::span<Bin> bins, float gain) noexcept
{
    juce::FloatVectorOperations::multiply (reinterpret_cast<float*> (bins.data()), gain, 2 * bins.size());
}
} // namespace

TwoInputTransformer::TwoInputTransformer (juce::StringRef typeId, std::vector<ParameterDescriptor> descriptors, int order)
    : CatalogueTransformer (typeId, std::move (descriptors)), frame (order, 3, 2)
{
}

void TwoInputTransformer::prepare (double newSampleRate, int)
{
    sampleRate = newSampleRate;
    reset();
}

void TwoInputTransformer::reset()
{
    frame.reset();
    forget();
}

void TwoInputTransformer::process (const ProcessContext& context, EngineOutput& output)
{
    processRange (context, output, 0, output.numSamples);
}

void TwoInputTransformer::processRange (const ProcessContext& context, EngineOutput& output, int start, int length) noexcept
{
    // A range of 600 samples goes through as pieces of 256, 256 and 88.
    for (int done = 0; done < length; done += pieceLength)
        processPiece (context, output, start + done, std::min (pieceLength, length - done));
}

void TwoInputTransformer::processPiece (const ProcessContext& context, EngineOutput& output, int start, int length) noexcept
{
    // Read once, so that the taps before and after the frame agree for the whole piece.
    const bool hasModifier = context.modifierLeft != nullptr, isShown = isWatched();
    float mid[pieceLength], side[pieceLength], modifier[pieceLength];
    float *left = output.left + start, *right = output.right + start;

    for (int i = 0; i < length; ++i)
    {
        // Halving here lets the decoding be a plain sum and difference: 0.8 and 0.2 give mid 0.5
        // and side 0.3, which give 0.8 and 0.2 again.
        mid[i] = 0.5f * (left[i] + right[i]);
        side[i] = 0.5f * (left[i] - right[i]);
        modifier[i] = hasModifier ? 0.5f * (context.modifierLeft[start + i] + context.modifierRight[start + i]) : 0.0f;
    }

    fadeModifier (modifier, start, length);

    // Must come before the frame, which overwrites mid in place.
    if (isShown)
        carrierTap.write (mid, mid, length);

    float* const channels[] { mid, side, modifier };
    frame.process (channels, channels, length, [this, hasModifier] { changeSpectra (hasModifier); });

    for (int i = 0; i < length; ++i)
    {
        left[i] = mid[i] + side[i];
        right[i] = mid[i] - side[i];
    }

    if (isShown)
    {
        juce::FloatVectorOperations::multiply (modifier, getModifierGain(), length);
        modifierTap.write (modifier, modifier, length);
        outputTap.write (mid, mid, length);
    }
}

void TwoInputTransformer::changeSpectra (bool hasModifier) noexcept
{
    if (hasModifier)
        scale (frame.spectrum (modifierChannel), getModifierGain());
    else
        std::ranges::fill (frame.spectrum (modifierChannel), Bin {}); // the frame still holds what was there

    // The modifier has its gain by now, and combine() writes its result over the mid spectrum. The
    // side follows last because its gain is what combine() returns.
    const float sideGain = combine ({ frame.spectrum (midChannel), frame.spectrum (modifierChannel), hasModifier });
    scale (frame.spectrum (sideChannel), sideGain);
}

} // namespace halcyne
