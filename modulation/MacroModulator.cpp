// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/MacroModulator.h"

namespace halcyne
{

// Builds a macro around one parameter, and a reset puts both that parameter and the published
// output at zero.
MacroModulator::MacroModulator() : AudioModulator ({ { .id = "value", .name = "Value", .description = "Macro value" } }) {}

void MacroModulator::reset()
{
    parameters.set (0, 0.0f);
    outputValue = 0.0f;
}

} // namespace halcyne
