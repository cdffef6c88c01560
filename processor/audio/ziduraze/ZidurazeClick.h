// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <cstdint>
#include <optional>

namespace halcyne
{

/** Ziduraze's metronome: a short tick on every beat. Of all the instances in a process only one, the leader, clicks. */
class ZidurazeClick
{
public:
    /** What holds for one run of samples. */
    struct Moment
    {
        bool isSwitchedOn = false, isZidurazeRunning = false;
        bool isPlaying = false, isOffline = false;
        double sampleRate = 48000.0, tempo = 120.0;
        double ppqPosition = 0.0, lastBarStart = 0.0, barLength = 4.0;
        int hostBlockSize = 0;
        std::uint32_t milliseconds = 0; // of a clock that all instances share
    };

    ZidurazeClick() = default;
    ZidurazeClick (const ZidurazeClick&) = delete;
    ~ZidurazeClick() { giveUpLead(); }

    /** Adds the ticks. The two channels may be the same one. */
    void process (const Moment&, float* left, float* right, int numSamples) noexcept;

    void giveUpLead() noexcept;

private:
    void followSwitches (const Moment&) noexcept;
    bool takeLead (const Moment&) noexcept;
    void startTick (double beat, const Moment&) noexcept;

    std::optional<bool> wasSwitchedOn;
    bool wasPlaying = false;
    bool isArmed = false; // switched on by hand while the host stood, so it clicks without the host

    double position = 0.0;
    std::optional<double> lastBeat;
    double amplitude = 0.0, phase = 0.0, increment = 0.0, decay = 0.0;
};

} // namespace halcyne
