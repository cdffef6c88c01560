// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/ziduraze/ZidurazeSubject.h"

#include "processor/TransformerProcessor.h"
#include "synth/engine/SynthSource.h"
#include "synth/engine/ziduraze/ZidurazePlayer.h"

#include <charconv>

namespace halcyne
{

namespace
{
/** Each is the end of its parameter's id. */
constexpr std::array settingNames { "key", "scale", "drift", "gravity", "harmony", "self", "chords" };

juce::String idOf (const juce::String& settingName) { return "synth_star_" + settingName; }

juce::String withSixDigits (float value)
{
    // to_chars ignores the locale, so the decimal mark is always a point, and it writes no
    // terminator, so the length comes from its end pointer. 33.333332 becomes "33.3333".
    char text[32];
    return { text, (size_t) (std::to_chars (text, std::end (text), value, std::chars_format::general, 6).ptr - text) };
}

bool readLine (const SequencerPageContext& context, const juce::String& line)
{
    // Only the first '=' splits, so a theme may contain more of them. Without one the name is
    // empty and matches nothing, which is how the heading "ZIDURAZE 2" gets passed over.
    const auto name = line.substring (0, line.indexOfChar ('=')), value = line.fromFirstOccurrenceOf ("=", false, false);

    if (name == "theme")
        return context.synth.setZidurazeTheme (value);

    // NaN has to be stopped here, since clamp would let it through to the parameter.
    if (std::ranges::count (settingNames, name.toStdString()) == 0 || ! std::isfinite (value.getDoubleValue()))
        return false;

    // "drift=250" is written as 100.
    context.paramWriter (idOf (name), (float) std::clamp (value.getDoubleValue(), 0.0, 100.0));
    return true;
}
} // namespace

juce::String writeZidurazeSubject (const SequencerPageContext& context)
{
    auto text = "ZIDURAZE 2\ntheme=" + context.synth.getZidurazeTheme() + "\n";

    for (const auto* name : settingNames)
        text << name << "=" << withSixDigits (context.paramReader (idOf (name))) << "\n";

    return text;
}

bool loadZidurazeSubject (const SequencerPageContext& context, const juce::String& text)
{
    return context.processor.editUndoably ([&] {
        bool hasReadAnything = false;

        // The |= does not short-circuit as || would, so lines after the first success are still
        // applied.
        for (const auto& line : juce::StringArray::fromLines (text))
            hasReadAnything |= readLine (context, line);

        // Text without one accepted line neither restarts the player nor calls onChanged.
        if (hasReadAnything)
        {
            context.synth.getZiduraze().restartAtNextBar();
            context.onChanged();
        }

        return hasReadAnything;
    });
}

} // namespace halcyne
