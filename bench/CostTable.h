// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

/** Prints what the whole plug-in costs with each engine and with each source, and what its instances take of memory. */
void printCostTable();
