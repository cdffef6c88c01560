// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/patch/SourceRegistry.h"

/** A source for tests, in place of a kind's own while it lives: it puts out its level and keeps a sample as text.

    Its "table" is saved by name too, and a name outdoes the number, as with the wavetables. */
class TestSource : public halcyne::AudioSource
{
public:
    TestSource()
        : AudioSource ({ { .id = "level", .name = "Level", .defaultValue = 0.25f },
                         { .id = "table", .name = "Table", .maxValue = 20.0f, .interval = 1.0f } })
    {
    }

    /** Registers it. */
    static void replace (halcyne::SourceType type)
    {
        auto& registry = halcyne::SourceRegistry::instance();
        registry.setTable (type, [] (halcyne::Edition) { return TestSource().getParameterDescriptors(); }, {});
        registry.setMaker (type, [] (const halcyne::SourceServices&) { return std::make_unique<TestSource>(); });
    }

    void prepare (double, int) override {}
    void reset() override {}


    void render (float* left, float* right, int numSamples) override
    {
        std::fill_n (left, numSamples, parameters[0]);
        std::fill_n (right, numSamples, parameters[0]);
    }

    void writeState (juce::DynamicObject& layer) const override
    {
        if (audio.isNotEmpty())
        {
            layer.setProperty ("sourceSampleFileName", "Test");
            layer.setProperty ("sourceSampleAudio", audio);
        }
    }

    void readState (const juce::var& layer, halcyne::ParameterValues& values) override
    {
        audio = layer["sourceSampleAudio"].toString();

        if (layer["tableName"] == "seven")
            values["table"] = 7.0f;
    }

    juce::String audio; // in base64
};
