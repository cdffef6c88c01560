// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tests/support/RealtimeGuard.h"

#include <atomic>
#include <cerrno>
#include <cstdlib>
#include <cstring>

#if defined(__linux__)
    #include <csignal>
    #include <dlfcn.h>
    #include <pthread.h>
#endif

namespace
{
// Counts allocations, frees and mutex locks by standing in for the C library's functions or, with
// sanitisers, by hooking into their allocator. Each hook calls note(), which adds the event to the
// calling thread's counters, to those shared by the workers, or to none, and then the real work
// goes ahead. The counters are never reset: a guard remembers the totals at its start and reports
// the difference, so guards can be nested. The values of this enum are the indices of the
// counters.
enum Event
{
    allocation,
    freeing,
    locking
};

// These are used inside malloc(), so they must not need constructors.
thread_local int guards = 0;
// A depth and not a flag, so that an inner pause can end without ending the outer one.
thread_local int pauses = 0;
thread_local int ownEvents[3] {};

// Atomic, because the workers write the counters below while the guard's thread reads them.
std::atomic<int> guardsOfWorkers { 0 };
std::atomic<int> workerEvents[3] {};

[[maybe_unused]] bool isWorkerThread()
{
#if defined(__linux__)
    // Linux limits thread names to 16 bytes with the terminator. Only the first 12 characters are
    // compared, so any number may follow.
    char name[16] {};
    return pthread_getname_np (pthread_self(), name, sizeof (name)) == 0 && std::strncmp (name, "HC-RT-Worker", 12) == 0;
#else
    return false;
#endif
}

[[maybe_unused]] void note (Event event)
{
    // Checked first, so that a pause beats both kinds of guard, but only on the thread that made
    // it.
    if (pauses > 0)
        return;

    // A thread with a guard of its own counts for itself, even if it is a worker. Others count
    // only while a guard watches the workers and their name matches.
    if (guards > 0)
        ++ownEvents[event];
    else if (guardsOfWorkers.load() > 0 && isWorkerThread())
        ++workerEvents[event];
    else
        return;

#if defined(__linux__)
    static const auto trap = std::getenv ("HALCYNE_GUARD_TRAP") != nullptr;

    // Without a debugger this signal ends the program.
    if (trap)
        std::raise (SIGTRAP);
#endif
}
}

// totals() reads the scope, so the scope must be initialised before the starting totals, as the
// order of the members ensures.
RealtimeGuard::RealtimeGuard (Scope scopeToWatch) : scope (scopeToWatch), before (totals())
{
    ++guards;

    if (scope == withWorkers)
        ++guardsOfWorkers;
}

RealtimeGuard::~RealtimeGuard()
{
    --guards;

    if (scope == withWorkers)
        --guardsOfWorkers;
}

// The own events are thread-local, so a guard has to be asked on the thread that made it.
RealtimeGuard::Counts RealtimeGuard::totals() const
{
    Counts sum { ownEvents[allocation], ownEvents[freeing], ownEvents[locking] };

    if (scope == withWorkers)
    {
        sum.allocations += workerEvents[allocation];
        sum.frees += workerEvents[freeing];
        sum.locks += workerEvents[locking];
    }

    return sum;
}

RealtimeGuard::Counts RealtimeGuard::counts() const
{
    const auto now = totals();
    return { now.allocations - before.allocations, now.frees - before.frees, now.locks - before.locks };
}

std::string RealtimeGuard::violations() const
{
    // The counts are taken before the text is built, and the pause keeps the text's own
    // allocations out of the counters. Two allocations and one lock give "2 allocations, 1 mutex
    // locks".
    const auto found = counts();
    const Pause pause;
    std::string text;

    const auto add = [&text] (int count, const char* what) {
        if (count > 0)
            text += (text.empty() ? "" : ", ") + std::to_string (count) + " " + what;
    };

    add (found.allocations, "allocations");
    add (found.frees, "frees");
    add (found.locks, "mutex locks");
    return text;
}

RealtimeGuard::Pause::Pause()
{
    ++pauses;
}

RealtimeGuard::Pause::~Pause()
{
    --pauses;
}

//==============================================================================
// The hooks: the C library's functions, replaced for the whole test program.
#if defined(__linux__)
    #define REPLACEMENT extern "C" __attribute__ ((visibility ("default")))

REPLACEMENT int pthread_mutex_lock (pthread_mutex_t* mutex) noexcept
{
    using Lock = int (*) (pthread_mutex_t*);
    // The constant initialiser lets this start without a guarded initialisation, which might
    // itself lock. Threads that arrive together may each look the function up, but they find the
    // same one.
    static std::atomic<Lock> original { nullptr };
    auto lock = original.load (std::memory_order_relaxed);

    if (lock == nullptr)
    {
        lock = reinterpret_cast<Lock> (dlsym (RTLD_NEXT, "pthread_mutex_lock"));
        original = lock;
    }

    note (locking);
    return lock (mutex);
}

    #if HALCYNE_SANITISE
// Not every compiler brings the header that declares this.
extern "C" int __sanitizer_install_malloc_and_free_hooks (void (*) (const volatile void*, size_t), void (*) (const volatile void*));

// The sanitiser brings its own malloc(), so its hooks are used instead of replacements. They are
// installed during static initialisation, before main().
static const auto hooksInstalled = __sanitizer_install_malloc_and_free_hooks (
    [] (const volatile void*, size_t) { note (allocation); },
    [] (const volatile void* memory) {
        if (memory != nullptr)
            note (freeing);
    });
    #else
// glibc's inner names lead to the allocator directly. A lookup through dlsym(), as for the mutex,
// could itself allocate and come back here.
extern "C" void* __libc_malloc (size_t);
extern "C" void* __libc_calloc (size_t, size_t);
extern "C" void* __libc_realloc (void*, size_t);
extern "C" void* __libc_memalign (size_t, size_t);
extern "C" void __libc_free (void*);

REPLACEMENT void* malloc (size_t size) noexcept
{
    note (allocation);
    return __libc_malloc (size);
}

REPLACEMENT void* calloc (size_t count, size_t size) noexcept
{
    note (allocation);
    return __libc_calloc (count, size);
}

// Counts as one allocation whether the block moves, grows or shrinks, and never as a free.
REPLACEMENT void* realloc (void* memory, size_t size) noexcept
{
    note (allocation);
    return __libc_realloc (memory, size);
}

REPLACEMENT void* aligned_alloc (size_t alignment, size_t size) noexcept
{
    note (allocation);
    return __libc_memalign (alignment, size);
}

REPLACEMENT void* memalign (size_t alignment, size_t size) noexcept
{
    note (allocation);
    return __libc_memalign (alignment, size);
}

REPLACEMENT int posix_memalign (void** result, size_t alignment, size_t size) noexcept
{
    note (allocation);
    *result = __libc_memalign (alignment, size);
    // This function reports failure through its result and not through errno.
    return *result != nullptr ? 0 : ENOMEM;
}

REPLACEMENT void free (void* memory) noexcept
{
    // Freeing a null pointer does nothing, so it is not counted.
    if (memory != nullptr)
        note (freeing);

    __libc_free (memory);
}
    #endif
#endif
