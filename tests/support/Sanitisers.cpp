// SPDX-License-Identifier: AGPL-3.0-or-later
// Settings of the sanitisers for the test program; without them nothing calls this.

/** System libraries that keep some memory until the program ends. */
extern "C" const char* __lsan_default_suppressions();
extern "C" __attribute__ ((visibility ("default"))) const char* __lsan_default_suppressions()
{
    return "leak:libX11\n"
           "leak:libfontconfig\n";
}
