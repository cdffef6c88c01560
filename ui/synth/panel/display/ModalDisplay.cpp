// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/display/ModalDisplay.h"

#include "theme/Curves.h"

namespace halcyne
{

namespace
{
using synthMath::clamp01;

constexpr float lowestHz = 20.0f, span = 1000.0f; // to 20 kHz
// How long the last reading is kept after the voice has gone silent.
constexpr double holdMilliseconds = 330.0;
constexpr size_t numBins = 84;

float frequencyAt (float place)
{
    // Equal steps across the screen are equal ratios: the middle is 20 * sqrt (1000), about 632
    // Hz. Plot::x() is the inverse.
    return lowestHz * std::pow (span, place);
}

/** Goertzel's recurrence at frequencies that are evenly spaced on the screen, all side by side. */
std::array<float, numBins> measureSpectrum (std::span<const float> samples, double sampleRate)
{
    // The running state is in double precision, because at low frequencies the coefficient is
    // close to 2 and rounding errors build up over the samples.
    std::array<double, numBins> coefficient, last {}, beforeLast {};
    std::array<float, numBins> magnitudes;

    for (size_t bin = 0; bin < numBins; ++bin)
        coefficient[bin] = 2.0 * std::cos (juce::MathConstants<double>::twoPi * frequencyAt ((float) bin / (numBins - 1)) / sampleRate);

    for (const double sample : samples)
        for (size_t bin = 0; bin < numBins; ++bin)
            beforeLast[bin] = std::exchange (last[bin], sample + coefficient[bin] * last[bin] - beforeLast[bin]);

    for (size_t bin = 0; bin < numBins; ++bin)
        magnitudes[bin] = (float) std::sqrt (std::max (
            0.0, juce::square (last[bin]) + juce::square (beforeLast[bin]) - coefficient[bin] * last[bin] * beforeLast[bin]));

    return magnitudes;
}
} // namespace

// Maps frequencies and levels to the screen, so that all layers of the picture share one pair of
// axes. Made afresh for each paint.
struct ModalDisplay::Plot
{
    float x (float hz) const
    {
        // Frequencies below 20 Hz, zero included, are raised to it before the logarithm and land
        // on the left edge.
        return area.getX() + area.getWidth() * clamp01 (std::log (juce::jmax (hz, lowestHz) / lowestHz) / std::log (span));
    }
    float y (float level) const { return juce::jmap (clamp01 (level), bottom, top); }

    /** Font and box are given as shares of the height. */
    void drawText (juce::Graphics& g,
                   const juce::String& text,
                   juce::Point<float> topCentre,
                   float boxHeight,
                   float fontHeight,
                   float smallest = 7.0f) const
    {
        // Text shrinks with the display but never below the given size.
        g.setFont (makeTrackedFont (juce::jmax (fontHeight * height, smallest)));
        g.drawText (text,
                    area.withCentre (topCentre).withY (topCentre.y).withHeight (boxHeight * height),
                    juce::Justification::centred,
                    false);
    }

    // The one value that is passed in. The others are computed from it and from each other in the
    // order of declaration, so that order must stay. An area 100 high from 0 has its top at 16 and
    // its bottom at 86.
    const juce::Rectangle<float> area;
    const float height = area.getHeight();
    const float top = area.getY() + 0.16f * height, bottom = area.getBottom() - 0.14f * height;
};

//==============================================================================
bool ModalDisplay::update (double elapsedMilliseconds)
{
    // Copies, since the two calls below overwrite both. They are compared at the end, because the
    // mode count and the exciter's shape can change while no note sounds.
    const auto before = std::pair (numModes, exciterShape);
    const bool hasChanged = renew (reading, hold (readLiveValues(), elapsedMilliseconds));

    // Needs the new reading, as it measures a spectrum only while a note is active or held.
    readScope();
    context.synth.getOscWaveformPreview (oscillator, exciterShape.data());
    // An active reading always asks for a repaint: the spectrum isn't part of the reading, so its
    // changes wouldn't be noticed otherwise.
    return hasChanged || reading.isActive || before != std::pair (numModes, exciterShape);
}

ModalDisplay::ModalDisplayReading ModalDisplay::readLiveValues() const
{
    constexpr float audible = 0.0001f;
    const auto& voice = context.synth.modalDisplay[(size_t) oscillator];
    // Only the first two oscillators can listen to the third.
    const bool listens = oscillator < 2 && parameter ("_modal_excsrc").isOn();

    // Either level is enough, so a note whose envelope has ended stays active while its output is
    // still heard.
    if (context.synth.hasLiveValues && juce::jmax<float> (voice.envelope, voice.outputPeak) >= audible)
        return { true,
                 listens,
                 voice.envelope,
                 voice.bodyLevel,
                 voice.inputPeak,
                 voice.frequency,
                 voice.exciterFrequency,
                 voice.inputFilter,
                 voice.feedbackFilter };

    // Without a note the filter curves follow the knobs, and every field not named keeps its
    // default.
    return { .listensToOscillator3 = listens,
             .inputFilter = parameter ("_modal_infilt").getFraction(),
             .feedbackFilter = parameter ("_modal_fbfilt").getFraction() };
}

/** The last note stays for a moment, while its meters fade. */
ModalDisplay::ModalDisplayReading ModalDisplay::hold (ModalDisplayReading live, double elapsedMilliseconds)
{
    silentFor = live.isActive ? 0.0 : silentFor + elapsedMilliseconds;

    // A sounding note replaces what is held. After the hold has run out, the idle reading is
    // stored, and from then on each idle reading passes straight through.
    if (live.isActive || silentFor >= holdMilliseconds || ! modalHoldReading.isActive)
        return modalHoldReading = live;

    // The copy is faded and not the stored reading, so the factor isn't applied again and again:
    // after 165 ms the meters are at half. The copy remains active, so the picture still shows the
    // note.
    auto held = modalHoldReading;

    for (auto* level : { &held.envelope, &held.strike, &held.input })
        *level *= (float) (1.0 - silentFor / holdMilliseconds);

    return held;
}

void ModalDisplay::readScope()
{
    constexpr float rangeDecibels = 60.0f, silence = 1.0e-5f;
    std::array<float, Source::scopeLength> scope {};
    // Called even while idle, since paint() draws the modes with or without a note.
    numModes = context.synth.getOscScope (oscillator, scope.data(), modeFrequencies.data(), modeAmplitudes.data());

    if (! reading.isActive)
        spectrum.clear();

    // An active note without modes keeps the spectrum of the last measurement.
    if (! reading.isActive || numModes == 0)
        return;

    const auto magnitudes = measureSpectrum (scope, context.synth.sampleRate);
    const float peak = std::ranges::max (magnitudes);
    spectrum.clear();

    // Levels are relative to the loudest bin over a range of 60 dB: the peak gives 1, half of it
    // is about -6 dB and gives 0.9, and anything 60 dB down gives 0. A peak too close to silence
    // leaves the spectrum empty, as scaling to it would blow noise up to full height.
    for (size_t bin = 0; peak > silence && bin < numBins; ++bin)
        spectrum.push_back (1.0f + juce::Decibels::gainToDecibels (magnitudes[bin] / peak, -rangeDecibels) / rangeDecibels);
}

//==============================================================================
void ModalDisplay::paint (juce::Graphics& g, const DisplayScreen& screen)
{
    const Plot plot { screen.getInner() };

    // From back to front. What follows the exciter depends on the note: its pitches, or the
    // invitation to play.
    paintGrid (g, plot);
    paintSpectrum (g, plot);
    paintModes (g, plot);
    paintFilters (g, plot);
    paintExciter (g, plot);

    if (reading.isActive)
        return paintPitches (g, plot);

    g.setColour (synthColours::caption.withAlpha (0.3f));
    g.setFont (makeTrackedFont (juce::jmax (0.055f * plot.height, 9.0f)));
    g.drawFittedText ("MODAL  -  PLAY A NOTE TO STRIKE THE RESONATOR", plot.area.toNearestInt(), juce::Justification::centred, 1);
}

void ModalDisplay::paintGrid (juce::Graphics& g, const Plot& plot) const
{
    g.setColour (synthColours::caption.withAlpha (0.1f));

    // One line per octave, from 31.25 Hz up to 16 kHz.
    for (float hz = 31.25f; hz < lowestHz * span; hz *= 2.0f)
        g.drawVerticalLine ((int) plot.x (hz), plot.area.getY() + 0.1f * plot.height, plot.bottom);

    g.setColour (synthColours::caption.withAlpha (0.28f));

    for (const int hz : { 50, 200, 1000, 5000, 15000 })
        plot.drawText (g,
                       hz < 1000 ? juce::String (hz) : juce::String (hz / 1000) + "k",
                       { plot.x ((float) hz), plot.bottom + 2.0f },
                       0.09f,
                       0.038f);
}

void ModalDisplay::paintSpectrum (juce::Graphics& g, const Plot& plot) const
{
    if (spectrum.empty())
        return;

    const auto pointAt = [&] (int bin) {
        // Even spacing is right here, because the bins were measured at evenly spaced places of
        // the same logarithmic axis.
        return juce::Point (plot.area.getX() + plot.area.getWidth() * (float) bin / (numBins - 1),
                            plot.y (spectrum[(size_t) bin]));
    };
    const auto shape = closeCurve (makePolyline ((int) numBins, pointAt), plot.area, plot.bottom);

    g.setGradientFill (juce::ColourGradient::vertical (colour.withAlpha (0.42f), plot.top, colour.withAlpha (0.05f), plot.bottom));
    g.fillPath (shape);
    g.setColour (colour.withAlpha (0.75f));
    g.strokePath (shape, juce::PathStrokeType (1.2f));
}

void ModalDisplay::paintModes (juce::Graphics& g, const Plot& plot) const
{
    for (size_t i = 0; i < (size_t) numModes; ++i)
    {
        const bool isFirst = i == 0;
        // Amplitudes of 0..1 are drawn between 0.3 and 0.95 of the height, so that even a silent
        // mode has a visible stem.
        const juce::Point head (plot.x (modeFrequencies[i]), plot.y (0.65f * modeAmplitudes[i] + 0.3f));
        const float headSize = isFirst ? 6.8f : 4.4f;

        g.setColour (juce::Colours::white.withAlpha (isFirst ? 0.92f : 0.34f));
        g.drawLine ({ head, head.withY (plot.bottom) }, isFirst ? 2.0f : 1.1f);
        g.setColour (juce::Colours::white.withAlpha (isFirst ? 0.95f : 0.6f));
        g.fillEllipse (juce::Rectangle (headSize, headSize).withCentre (head));
    }
}

void ModalDisplay::paintFilters (juce::Graphics& g, const Plot& plot) const
{
    const auto makeResponse = [&] (float corner, float order) {
        constexpr int numPoints = 70;

        return makePolyline (numPoints, [&] (int i) {
            const float hz = frequencyAt ((float) i / (numPoints - 1));
            // At its corner the response is 0.71 for order 1 and 0.5 for order 2; above it, the
            // higher order falls more steeply.
            return juce::Point (plot.x (hz), plot.y (std::pow (1.0f + juce::square (hz / corner), -0.5f * order)));
        });
    };

    const auto draw = [&] (const juce::Path& line, const char* name, float corner, juce::Colour lineColour) {
        g.setColour (lineColour);
        // The lines arrive as outlines of their strokes, which is why they are filled and not
        // stroked.
        g.fillPath (line);
        g.setColour (lineColour.withAlpha (lineColour.getFloatAlpha() + 0.3f));
        plot.drawText (g, name, { plot.x (corner), plot.y (0.5f) - 0.05f * plot.height }, 0.1f, 0.04f);
    };

    // Both settings move the corner by equal ratios. The input's runs from 32.7 Hz to about 21
    // kHz, the feedback's from 500 Hz to 20 kHz, with 3162 Hz at one half. Neither can be zero,
    // which the division in the response relies on.
    const float inputCorner = 32.7f * std::pow (642.202f, clamp01 (reading.inputFilter));
    const float feedbackCorner = 500.0f * std::pow (40.0f, clamp01 (reading.feedbackFilter));
    const float dashes[] { 5.0f, 4.0f };
    juce::Path input, feedback;

    // The input filter is a solid line of order 2, the feedback filter a dashed one of order 1, so
    // they can be told apart without their colours.
    juce::PathStrokeType (1.4f).createStrokedPath (input, makeResponse (inputCorner, 2.0f));
    juce::PathStrokeType (1.3f).createDashedStroke (feedback, makeResponse (feedbackCorner, 1.0f), dashes, 2);
    draw (input, "IN", inputCorner, colour.withRotatedHue (-0.09f).withSaturation (0.72f).withAlpha (0.62f));
    draw (feedback, "FB", feedbackCorner, colour.withRotatedHue (0.11f).withSaturation (0.8f).withAlpha (0.55f));
}

void ModalDisplay::paintPitches (juce::Graphics& g, const Plot& plot) const
{
    const float x = plot.x (reading.fundamental), exciterX = plot.x (reading.exciterFrequency);

    g.setColour (juce::Colours::white.withAlpha (0.55f));
    g.drawVerticalLine ((int) x, plot.top - 0.05f * plot.height, plot.bottom);
    g.setColour (synthColours::caption.withAlpha (0.75f));
    plot.drawText (g,
                   juce::String (juce::roundToInt (reading.fundamental)) + " Hz",
                   { x, plot.top - 0.11f * plot.height },
                   0.07f,
                   0.048f,
                   8.0f);

    // An exciter within 2 % of the fundamental, 8.8 Hz at 440 Hz, gets no line, as the two and
    // their texts would overlap.
    if (std::abs (reading.exciterFrequency - reading.fundamental) <= 0.02f * reading.fundamental)
        return;

    const float dashes[] { 3.0f, 3.0f };
    g.setColour (colour.withAlpha (0.55f));
    g.drawDashedLine ({ exciterX, plot.top, exciterX, plot.bottom }, dashes, 2);
    plot.drawText (g, "EXC", { exciterX, plot.top - 0.06f * plot.height }, 0.06f, 0.04f);
}

void ModalDisplay::paintExciter (juce::Graphics& g, const Plot& plot) const
{
    const juce::Rectangle box (plot.area.getX() + 6.0f, plot.area.getY() + 4.0f, 0.15f * plot.area.getWidth(), 0.13f * plot.height);
    // A quarter of the swing remains at an envelope of zero, which keeps the shape readable
    // between notes.
    const float envelope = clamp01 (reading.envelope), swing = 0.45f * box.getHeight() * (0.25f + 0.75f * envelope);
    const auto pointAt = [&] (int i) {
        return juce::Point (box.getX() + box.getWidth() * (float) i / (Source::shapeLength - 1),
                            box.getCentreY() - swing * exciterShape[(size_t) i]);
    };

    g.setColour (colour.withAlpha (0.3f + 0.55f * envelope));
    g.strokePath (makePolyline (Source::shapeLength, pointAt), juce::PathStrokeType (1.0f + 1.4f * envelope));
    g.setColour (synthColours::caption.withAlpha (0.35f));
    plot.drawText (g, "STRIKE", { box.getCentreX(), box.getBottom() }, 0.06f, 0.038f);

    // Returns its lower edge, from which the next meter and the caption are placed.
    const auto drawMeter = [&] (float top, float level, juce::Colour lit) {
        const auto meter = box.withY (top).withHeight (2.5f);
        g.setColour (lit.withAlpha (0.15f));
        g.fillRect (meter);
        g.setColour (lit);
        g.fillRect (meter.withWidth (clamp01 (level) * meter.getWidth()));
        return meter.getBottom();
    };

    const float strikeBottom = drawMeter (box.getBottom() + 0.075f * plot.height, reading.strike, colour.withAlpha (0.8f));
    const float inputBottom = drawMeter (strikeBottom + 0.045f * plot.height, reading.input, juce::Colour (0xd9d08a3a));
    // The caption brightens as soon as a signal arrives, even one too weak to show in the meter.
    g.setColour (synthColours::caption.withAlpha (reading.input > 0.0005f ? 0.55f : 0.28f));
    plot.drawText (g, reading.listensToOscillator3 ? "OSC 3 IN" : "SC IN", { box.getCentreX(), inputBottom + 1.0f }, 0.06f, 0.038f);
}

} // namespace halcyne
