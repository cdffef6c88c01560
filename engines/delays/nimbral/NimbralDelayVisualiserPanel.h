// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/delays/nimbral/NimbralDelayTransformer.h"
#include "engines/shared/GlowLayer.h"
#include "plugin/panels/EngineVisualiser.h"

namespace halcyne
{

/** A night sky into which each echo rises as a glowing cloud, tinted by its pitch shift and swaying with the wow. */
class NimbralDelayVisualiserPanel final : public EngineVisualiser
{
public:
    NimbralDelayVisualiserPanel (DesignSystem&, const NimbralDelayTransformer&);

    void paint (juce::Graphics&) override;

private:
    struct Cloud
    {
        bool isAlive() const noexcept { return age < life; }

        int head = 0;
        float age = 0.0f, life = 0.0f; // seconds
        float intensity = 0.0f;        // 0..1
        float jitter = 0.0f;           // -1..1, of its place
        float spread = 1.0f;           // how far it drifts outwards
        juce::Colour outer {}, inner {};
    };

    bool advanceFrame() override;
    void spawn (NimbralDelayCore::Event);
    void paintSky (juce::Graphics&) const;
    void addGlow (const Cloud&);
    float xOfHead (int head) const { return 0.25f * (float) ((head + 1) * getWidth()); }

    const NimbralDelayTransformer& engine;
    unsigned numEventsSeen;
    std::array<Cloud, 96> clouds;
    juce::Random random;
    GlowLayer glow;
};

} // namespace halcyne
