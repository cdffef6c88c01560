// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

/** One benchmark for every engine as it starts, and one for each of the settings that cost it most. */
void registerEngineBenchmarks();
