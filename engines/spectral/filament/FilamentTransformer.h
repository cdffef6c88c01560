// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/SharedValue.h"
#include "engines/spectral/filament/FilamentAnalysis.h"
#include "engines/spectral/shared/PublishedSpectrum.h"
#include "engines/spectral/shared/WetDryFrame.h"
#include "plugin/transformer/CatalogueTransformer.h"

namespace halcyne
{

/** Filament: moves the harmonics of a sound and leaves its fundamental where it is. */
class FilamentTransformer final : public CatalogueTransformer
{
public:
    static constexpr auto typeId = "filament";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        stretch,
        curve,
        order,
        focus,
        root,
        glide,
        mix,
        autoRoot
    };

    FilamentTransformer();

    void prepare (double sampleRate, int maxBlockSize) override;
    void process (const ProcessContext&, EngineOutput&) override;
    void reset() override;

    int getLatencySamples() const override { return FilamentChannel::frameSize; }
    double getTailLengthSeconds() const override { return 0.2; }
    void writeDiagnostics (juce::StringArray&) const override;

    float getSampleRate() const noexcept { return sampleRate; }

    /** In Hz; 0 until one was found. */
    float getFundamental() const noexcept { return shownFundamental; }

    /** As amplitudes, while a visualiser is there. */
    PublishedSpectrum inputSpectrum { std::tuple_size_v<BinValues> }, outputSpectrum { std::tuple_size_v<BinValues> };

private:
    float getBinWidth() const noexcept { return sampleRate / FilamentChannel::frameSize; }
    void changeSpectra() noexcept;
    void followFundamental (const FilamentAnalysis&) noexcept;
    void publish (const FilamentAnalysis&) noexcept;

    SharedValue<float> sampleRate { 44100.0f }, shownFundamental;
    WetDryFrame frame { FilamentChannel::order };
    FilamentAnalysis::Channels channels;
    std::optional<float> targetFundamental; // Hz
    float fundamental = 0.0f;
};

} // namespace halcyne
