// SPDX-License-Identifier: AGPL-3.0-or-later
#include "bench/EngineBench.h"

static const RegisteredCostlySettings spectral {
    { "ringmod", {}, "depth" },
    { "spectralmorph", { { "smooth", 50.0f } }, "shift" },
    { "vocoder", { { "formant", 5.0f } }, "bands" },
    { "liveconvolve", { { "smooth", 50.0f } }, "tilt" },
    { "spectralgate", {}, "bands" },
    { "spectralstyle", { { "smooth", 5.0f } }, "depth" },
    { "crosssynthesis", { { "tilt", 3.0f }, { "density", 50.0f } }, "formant" },
    { "aperture", { { "tilt", 6.0f }, { "slope", 100.0f } }, "sweep" },
    { "flow", { { "mode", 1.0f }, { "decay", 100.0f } }, "width" },
    { "filament", { { "focus", 0.0f }, { "curve", 50.0f }, { "order", 50.0f } }, "stretch" },
    { "resonance_field",
      { { "v1_note", 24.0f }, { "v2_enable", 1.0f }, { "v3_enable", 1.0f }, { "v4_enable", 1.0f }, { "unison", 7.0f },
        { "detune", 50.0f }, { "harm_count", 256.0f }, { "quant_scale", 2.0f }, { "density", 90.0f }, { "stft_block", 4.0f },
        { "stft_hop", 3.0f }, { "blur_amt", 64.0f }, { "gate_thresh", -60.0f }, { "filter_type", 0.0f }, { "shift", 3.0f } },
      "decay" },
};
