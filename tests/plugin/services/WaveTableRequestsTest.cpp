// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/services/WaveTableRequests.h"

using namespace halcyne;

TEST (WaveTableRequests, asksOnceForEachTable)
{
    WaveTableRequests requests;
    std::vector<int> built;
    const auto serve = [&] { requests.serve ([&] (int index) { built.push_back (index); }); };

    for (const int index : { 5, 3, 5, -1 })
        requests.requestBuild (index);

    // The repeated 5 is built once and the -1 is dropped. The second call finds nothing left, so
    // the list stays as it was.
    serve();
    serve();
    EXPECT_EQ (built, (std::vector { 5, 3 }));

    built.clear();
    for (int i = 0; i < 100; ++i)
        requests.requestBuild (i);

    serve();
    EXPECT_EQ (built.size(), 64u) << "the others are asked for again in the next block";
}
