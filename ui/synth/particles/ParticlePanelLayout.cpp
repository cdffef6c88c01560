// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/particles/ParticlePanelLayout.h"

namespace halcyne
{

namespace
{
// Places the panel's parameter controls, a row giving the parameter id, the caption, the centre
// and, for anything but a standard 44 by 44 knob, the size. The panel looks controls up by id and
// takes the first match, so an id should appear once. For example, "rate" at 79, 96 covers x 57 to
// 101 and y 74 to 118, and its caption covers x 39 to 119 and y 120 to 134. "burst" at 170, 186
// with a size of 84 by 26 covers x 128 to 212 and y 173 to 199.
constexpr ParticlePanelLayoutRow rows[] {
    { "rate", "RATE", 79, 96 },
    { "rate_var", "RATE VAR", 141, 96 },
    { "max", "MAX", 203, 96 },
    { "burst_size", "BURST SIZE", 265, 96 },
    { "velocity", "VELOCITY", 327, 96 },
    { "active", "ACTIVE", 70, 186, 84, 26 },
    { "burst", "BURST", 170, 186, 84, 26 },
    { "sync", "SYNC", 263, 186, 70, 26 },
    { "sync_div", "DIV", 342, 186, 56, 26 },
    { "emit_solo", "S", 351, 32, 18, 18 },
    { "emit_mute", "M", 375, 32, 18, 18 },
    { "wt_pos", "WT POS", 500, 96 },
    { "wt_pos_var", "WT POS VAR", 562, 96 },
    { "life", "LIFE", 624, 96 },
    { "life_var", "LIFE VAR", 686, 96 },
    { "level", "LEVEL", 453, 186 },
    { "level_var", "LEVEL VAR", 529, 186 },
    { "pitch_mode", "MODE", 986, 96, 130, 26 },
    { "root", "ROOT", 1279, 96, 100, 26 },
    { "track", "TRACK", 1388, 96, 90, 26 },
    { "centre", "CENTRE", 858, 186 },
    { "range", "RANGE", 946, 186 },
    { "pitch_drift", "PITCH DRIFT", 183, 312 },
    { "drift_var", "DRIFT VAR", 269, 312 },
    { "pan", "PAN", 355, 312 },
    { "pan_spread", "PAN SPREAD", 441, 312 },
    { "pan_drift", "PAN DRIFT", 527, 312 },
    { "wt_drift", "WT DRIFT", 613, 312 },
    { "children", "ON", 842, 312, 70, 26 },
    { "generations", "GEN", 924, 312, 70, 26 },
    { "child_solo", "S", 1519, 266, 18, 18 },
    { "child_mute", "M", 1543, 266, 18, 18 },
    { "child_count", "COUNT", 1014, 312 },
    { "child_pitch", "PITCH OFF", 1112, 312 },
    { "child_pvar", "OFF VAR", 1210, 312 },
    { "child_level", "LEVEL", 1308, 312 },
    { "child_life", "LIFE", 1406, 312 },
    { "child_spread", "SPREAD", 1504, 312 },
    { "env1_a", "A", 98.8f, 462 },
    { "env1_d", "D", 160.8f, 462 },
    { "env1_s", "S", 222.8f, 462 },
    { "env1_r", "R", 284.8f, 462 },
    { "env2_a", "A", 391.6f, 462 },
    { "env2_d", "D", 453.6f, 462 },
    { "env2_s", "S", 515.6f, 462 },
    { "env2_r", "R", 577.6f, 462 },
    { "env2_dest", "DEST", 454.6f, 534, 170, 24 },
    { "env2_amt", "AMOUNT", 577.6f, 528 },
    { "lfo1_rate", "RATE", 685.4f, 440 },
    { "lfo1_var", "RATE VAR", 747.4f, 440 },
    { "lfo1_amt", "AMT", 809.4f, 440 },
    { "lfo1_sync", "SYNC", 690.4f, 490, 56, 20 },
    { "lfo1_div", "DIV", 776.4f, 490, 108, 20 },
    { "lfo1_wave", "WAVE", 747.4f, 514, 170, 20 },
    { "lfo1_phase", "PHASE", 747.4f, 538, 170, 20 },
    { "lfo1_dest", "DEST", 747.4f, 562, 170, 20 },
    { "lfo2_rate", "RATE", 918.2f, 440 },
    { "lfo2_var", "RATE VAR", 980.2f, 440 },
    { "lfo2_amt", "AMT", 1042.2f, 440 },
    { "lfo2_sync", "SYNC", 923.2f, 490, 56, 20 },
    { "lfo2_div", "DIV", 1009.2f, 490, 108, 20 },
    { "lfo2_wave", "WAVE", 980.2f, 514, 170, 20 },
    { "lfo2_phase", "PHASE", 980.2f, 538, 170, 20 },
    { "lfo2_dest", "DEST", 980.2f, 562, 170, 20 },
};
}

// Hands out the rows in table order, which is also the order in which the panel creates its
// controls, so moving a row here changes that order too.
std::span<const ParticlePanelLayoutRow> particleLayout::getRows()
{
    // The span refers to the constant table without copying it. That table lasts as long as the
    // program, so the panel can keep references to single rows.
    return rows;
}

} // namespace halcyne
