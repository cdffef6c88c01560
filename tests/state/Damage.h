// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_core/juce_core.h>

/** Cuts, flips and swaps, again the same for the same seed. */
class Damage
{
public:
    // The original must not be empty, because the random positions are drawn below its size.
    explicit Damage (juce::MemoryBlock original, juce::int64 seed = 1) : bytes (std::move (original)), random (seed) {}

    juce::MemoryBlock makeCopy()
    {
        auto copy = bytes;
        // 0 cuts the end off, 1 flips a single bit, 8 repeats a piece, and 2 to 7 swap that many
        // numbers, so six of nine copies get swaps.
        const int kind = random.nextInt (9);

        if (kind == 0)
            copy.setSize ((size_t) random.nextInt ((int) copy.getSize()));
        else if (kind == 1)
            copy[random.nextInt ((int) copy.getSize())] ^= (char) (1 << random.nextInt (8));
        else if (kind == 8)
            repeatPiece (copy);
        else
            for (int i = 0; i < kind; ++i)
                swapNumber (copy);

        return copy;
    }

private:
    void repeatPiece (juce::MemoryBlock& text)
    {
        const auto start = (size_t) random.nextInt ((int) bytes.getSize());
        // At most 199 bytes, and never past the end of the original.
        const auto size = std::min (bytes.getSize() - start, (size_t) random.nextInt (200));

        // Counts down to 0 inclusive, which gives 1 to 300 extra copies.
        for (int i = random.nextInt (300); i >= 0; --i)
            text.insert (bytes.begin() + start, size, start);
    }

    /** Puts a number that nobody expects in place of one that stands somewhere in the text. */
    void swapNumber (juce::MemoryBlock& text)
    {
        static constexpr const char* numbers[] { "-1", "8", "1024", "99999999999999999999",
                                                 "1e999", "-0.0001", "2147483647", "\"x\"",
                                                 "[]", "{}", "null" };
        const auto isDigit = [&] (size_t i) { return i < text.getSize() && juce::CharacterFunctions::isDigit (text[(int) i]); };
        auto start = (size_t) random.nextInt ((int) text.getSize());

        // Without a digit from here on, start ends up at the size and the number is appended.
        while (start < text.getSize() && ! isDigit (start))
            ++start;

        // Digits before the starting point stay. From the 8 in 480 on, "80" is replaced, so "-1"
        // makes it "4-1".
        auto end = start;

        while (isDigit (end))
            ++end;

        const char* number = numbers[random.nextInt (juce::numElementsInArray (numbers))];
        text.removeSection (start, end - start);
        text.insert (number, std::strlen (number), start);
    }

    // Never changed, so damage does not pile up from copy to copy.
    const juce::MemoryBlock bytes;
    juce::Random random;
};
