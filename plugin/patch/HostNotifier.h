// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_audio_processors/juce_audio_processors.h>

#include <vector>

namespace halcyne
{

/** Collects what the host and the editor must hear of an edit, and tells them once it has ended.

    Many hosts stop their audio thread inside such a call, and that thread may be waiting for the callback lock.
    So nothing is sent while an edit is open: the outermost one sends everything when it has let go of its locks.
*/
class HostNotifier
{
public:
    /** Does the telling; the processor implements it. */
    class Target
    {
    public:
        virtual ~Target() = default;

        virtual void tellParameterNamesChanged() = 0;
        virtual void tellLatencyChanged() = 0;
        virtual void tellDirtyStateChanged() = 0;
        virtual void tellPatchChanged() = 0; // something that is no parameter
    };

    explicit HostNotifier (Target&);

    /** Sets a value that is heard at once and told to the host at the end of the edit. */
    void setParameter (juce::AudioProcessorParameter&, float normalised);

    enum Notice : unsigned
    {
        namesChanged = 1,
        latencyChanged = 2,
        dirtyStateChanged = 4,
        patchChanged = 8
    };

    void note (unsigned notices);

    /** Taken before the callback lock by everyone who edits, reads or restores the patch. */
    const juce::CriticalSection& getStructureLock() const noexcept { return structureLock; }

private:
    friend class PatchEdit;

    struct Batch
    {
        unsigned notices = 0;
        std::vector<juce::AudioProcessorParameter*> parameters;
    };

    void open();
    void close();
    void send (Batch&);

    Target& target;
    juce::CriticalSection structureLock;
    int depth = 0; // guarded by the structure lock
    Batch pending;
};

/** The scope of one change to the patch, or of reading it whole.

    Prepare what is new under it, and take the callback lock only for the moment in which the patch changes.
    Edits may nest.
*/
class PatchEdit
{
public:
    explicit PatchEdit (HostNotifier& notifierToUse) : notifier (notifierToUse) { notifier.open(); }
    ~PatchEdit() { notifier.close(); }

private:
    HostNotifier& notifier;

    JUCE_DECLARE_NON_COPYABLE (PatchEdit)
};

} // namespace halcyne
