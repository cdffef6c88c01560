// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/EnginePanel.h"

namespace halcyne
{

/** A panel with nothing but knobs, three in a row, on the lower two thirds of its card. */
class TwoInputKnobPanel : public EnginePanel
{
protected:
    struct KnobRow
    {
        const char *key, *label, *tooltip, *unit;
        int decimals;
    };

    TwoInputKnobPanel (const Context&, const juce::String& title, std::initializer_list<KnobRow>);

private:
    void placeControls() override { placeKnobs (knobs, 3, 1); }

    std::vector<Knob> knobs;
};

struct RingModPanel final : TwoInputKnobPanel
{
    explicit RingModPanel (const Context&);
};

struct SpectralMorphPanel final : TwoInputKnobPanel
{
    explicit SpectralMorphPanel (const Context&);
};

struct VocoderPanel final : TwoInputKnobPanel
{
    explicit VocoderPanel (const Context&);
};

struct LiveConvolvePanel final : TwoInputKnobPanel
{
    explicit LiveConvolvePanel (const Context&);
};

struct SpectralGatePanel final : TwoInputKnobPanel
{
    explicit SpectralGatePanel (const Context&);
};

/** The controls of spectral style. */
class SpectralStylePanel final : public EnginePanel
{
public:
    explicit SpectralStylePanel (const Context&);

private:
    void placeControls() override;

    const Knob depth, smooth, side, low, high;
    juce::TextButton& freeze;
};

} // namespace halcyne
