// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <limits>

/** How often the system has had to provide a page for this thread. */
inline size_t countPageFaults()
{
    rusage usage {};
    getrusage (RUSAGE_THREAD, &usage);
    return (size_t) usage.ru_minflt;
}

/** How many bytes the function writes to, in whole pages. Unlike its time, that is the same on a busy machine.

    It runs in a copy of the process, where the first write to each page is a fault that the system counts.
*/
template <typename Function>
size_t measureWrittenMemory (Function&& function)
{
    size_t bytes = std::numeric_limits<size_t>::max();
    int channel[2];

    if (pipe (channel) != 0)
        return bytes;

    const pid_t copy = fork();

    if (copy == 0)
    {
        const size_t before = countPageFaults();
        function();
        bytes = (countPageFaults() - before) * (size_t) getpagesize();
        _exit (write (channel[1], &bytes, sizeof (bytes)) < 0);
    }

    close (channel[1]);
    [[maybe_unused]] const auto numRead = read (channel[0], &bytes, sizeof (bytes));
    close (channel[0]);
    waitpid (copy, nullptr, 0);
    return bytes;
}
