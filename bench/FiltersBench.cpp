// SPDX-License-Identifier: AGPL-3.0-or-later
#include "bench/EngineBench.h"

// Hands seven engines, with their costly settings and one parameter to move with every block, to
// the common registration. This happens as statics are initialised, before main() calls
// registerEngineBenchmarks().
static const RegisteredCostlySettings filters {
    { "lpf", { { "slope", 3.0f }, { "resonance", 50.0f } }, "cutoff" },
    { "vcf", { { "slope", 2.0f }, { "resonance", 50.0f } }, "frequency" },
    { "phaser", { { "stages", 2.0f }, { "feedback", 90.0f } }, "depth" },
    { "chorus", { { "voices", 2.0f }, { "wide", 1.0f }, { "hyper", 1.0f }, { "hyperdepth", 100.0f } }, "tone" },
    { "flanger", { { "color", 100.0f }, { "range", 100.0f } }, "manual" },
    { "parametriceq", { { "lo_gain", 12.0f }, { "hi_gain", 12.0f } }, "mid_freq" },
    { "octave_filter", { { "mode", 1.0f }, { "drive", 50.0f }, { "clip", 50.0f } }, "Q" },
};
