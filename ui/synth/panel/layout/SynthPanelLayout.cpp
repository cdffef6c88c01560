// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/layout/SynthPanelLayout.h"

#include "plugin/GlobalSettings.h"
#include "resources/Resources.h"

#include <span>

namespace halcyne
{

namespace
{
using Layout = SynthPanelLayout;
using Type = Layout::Type;

// Reads the panel's layout from lines of comma-separated text and turns them into controls,
// labels, the wave display's region and drop zones. The text is the user's own file if that has
// any content, otherwise the built-in one. Each line becomes a Row, whose type word decides what
// is made of it, while its names lead to captions, colours and shared places through the tables
// below. Drop zones and the filters' TRIM knobs are derived from the finished controls, so they
// come after the last line.
constexpr auto fileName = "SynthPanelLayout.csv";

/** One line of the file. */
struct Row
{
    juce::String refPhrase, paramOrKey, type;
    // For controls x and y are the centre; w and h are 0 where the line leaves them out.
    float x, y, w, h;
};

struct TypeWord
{
    const char* word;
    Type type;
    float width = 0.0f, height = 0.0f; // for rows that give none
    // The size above then replaces whatever the row gives.
    bool hasFixedSize = false;
};

// The last two have no size of their own, so their rows have to give one.
constexpr TypeWord typeWords[] { { "knob_large", Type::largeKnob, 60, 60, true },
                                 { "knob_small", Type::smallKnob, 42, 42, true },
                                 { "vslider", Type::fader, 20, 95 },
                                 { "button", Type::button, 50, 24 },
                                 { "led_group", Type::ledRow, 72, 14 },
                                 { "wave_sel", Type::selector, 58, 26 },
                                 { "arrows", Type::arrows, 60, 26 },
                                 { "wave_arrows", Type::waveArrows },
                                 { "solo", Type::solo } };

//==============================================================================
/** The first pattern that a name fits gives its caption. */
struct CaptionRule
{
    const char* pattern;
    const char* caption;
};

// clang-format off
constexpr CaptionRule knobCaptions[] {
    { "LFO? RATE", "RATE" }, { "LFO? FADE", "FADE" }, { "LFO? SMOOTH", "SMOOTH" },
    { "GLIDE", "GLIDE" }, { "BEND", "BEND" }, { "ANALOG", "ANALOG" }, { "NOISE COLOUR", "NOISE\nCOLOUR" },
    { "*FREQUENCY", "FREQUENCY" }, { "*FINE", "FINE" }, { "FM AMOUNT", "FM" }, { "*POS", "POS" },
    { "*CUTOFF", "CUTOFF" }, { "*RESONANCE", "RESONANCE" }, { "*ENVELOPE AMOUNT", "ENV AMOUNT" },
    { "*FORMANT SHIFT", "FORMANT" }, { "* TRIM", "TRIM" }, { "*VOICE", "VOICE" }, { "*LPG DECAY", "LPG DECAY" },
    { "*SHIFT MIX", "MIX" }, { "*LP POLES", "LP POLES" }, { "*HP POLES", "HP POLES" }, { "*DRIVE", "DRIVE" }, { "*SHIFT", "SHIFT" },
    { "*DELAY", "DELAY" }, { "*ATTACK", "ATTACK" }, { "*DECAY", "DECAY" }, { "*SUSTAIN", "SUSTAIN" }, { "*RELEASE", "RELEASE" },
    { "*PAN", "PAN" }, { "MIX OSC1 LEVEL", "OSC 1" }, { "MIX OSC2 LEVEL", "OSC 2" }, { "MIX OSC3 LEVEL", "OSC 3" },
    { "MIX NOISE LEVEL", "NOISE" }, { "MIX OVERLOAD", "OVERLOAD" }, { "MIX OUTPUT", "OUTPUT" }, { "MIX UNISON", "UNISON" },
    { "MIX DETUNE", "DETUNE" }
};

// A name that fits none of these falls back to its own words in buttonCaptionFor().
constexpr CaptionRule buttonCaptions[] {
    { "*RETRIG", "RETRIG" }, { "*SYNC", "SYNC" }, { "*VELOCITY", "VEL" }, { "*LOOP", "LOOP" }, { "*TYPE*", "TYPE" },
    { "*VOICE", "VOICE" }, { "*FORMANT SHIFT", "FORMANT\nSHIFT" }, { "*FORMANT DEPTH", "1x" }, { "*LINK*", "LINK" },
    { "*2to1*", "2>1" }, { "*2D3D*", "2D/3D" }, { "*OSCSUM*", "OSC/SUM" }
};
// clang-format on

const char* findCaption (std::span<const CaptionRule> rules, const juce::String& refPhrase)
{
    // Case counts, and the order of the rules matters: "*FORMANT SHIFT" stands before "*SHIFT",
    // which would also fit such a name and caption it "SHIFT".
    const auto found = std::ranges::find_if (rules, [&] (const auto& rule) { return refPhrase.matchesWildcard (rule.pattern, false); });
    return found != rules.end() ? found->caption : nullptr;
}

//==============================================================================
/** The sections that have a colour or share their place with another. */
struct Section
{
    // Compared with a label's refPhrase, whereas idPrefix is compared with the start of a
    // control's paramOrKey.
    const char* heading;
    const char* idPrefix;
    juce::uint32 colour; // 0: none
    Layout::Swap swap {};
};

// Sections with the same area and a different flag take turns in one place: LFO 1 and 2 with LFO 3
// and 4, the first two envelopes with the last two. The prefixes are spelt as
// SynthSection::getParamPrefix() builds them.
const Section sections[] { { "OSC1 HEADING", "synth_osc1_", synthPanel::oscillatorColours[0].getARGB() },
                           { "OSC2 HEADING", "synth_osc2_", synthPanel::oscillatorColours[1].getARGB() },
                           { "OSC3 HEADING", "synth_osc3_", synthPanel::oscillatorColours[2].getARGB() },
                           { "FILTER1 HEADING", "synth_f1_", 0xff59ffaf },
                           { "FILTER2 HEADING", "synth_f2_", 0xffff61ad },
                           { "LFO1 HEADING", "synth_lfo1_", 0xffff6b5e, { Layout::lfoArea, false } },
                           { "LFO2 HEADING", "synth_lfo2_", 0xffe03a6d, { Layout::lfoArea, false } },
                           { "LFO3 HEADING", "synth_lfo3_", 0xffc9a0ff, { Layout::lfoArea, true } },
                           { "LFO4 HEADING", "synth_lfo4_", 0xffff7ad9, { Layout::lfoArea, true } },
                           { "FENV HEADING", "synth_fenv_", 0, { Layout::envelopeArea, false } },
                           { "VENV HEADING", "synth_venv_", 0, { Layout::envelopeArea, false } },
                           { "ENV3 HEADING", "synth_env3_", 0xff2fb8a0, { Layout::envelopeArea, true } },
                           { "ENV4 HEADING", "synth_env4_", 0xff4a7bd0, { Layout::envelopeArea, true } } };

//==============================================================================
std::optional<Row> readRow (const juce::String& line)
{
    constexpr int fewestFields = 5;
    constexpr double farOutside = 1.0e5;   // and still a number that pixels can be counted in
    constexpr float largestSize = 2000.0f; // more than the panel; a control's picture is kept in memory whole

    // Without quote characters, a comma always separates, and an empty field between two commas
    // keeps its place.
    auto fields = juce::StringArray::fromTokens (line, ",", {});
    fields.trim();

    // Skips blank lines, remarks and lines that are too short to give a position.
    if (fields.size() < fewestFields || fields[0].startsWithChar ('#'))
        return {};

    const auto number = [&] (int field) {
        // A field past the end reads as an empty string and so as 0, which is why w and h may be
        // missing.
        const double value = fields[field].getDoubleValue();
        // NaN is caught first because it would pass through jlimit() unchanged.
        return std::isnan (value) ? 0.0f : (float) juce::jlimit (-farOutside, farOutside, value);
    };

    const auto size = [&] (int field) { return juce::jlimit (0.0f, largestSize, number (field)); };

    return Row { fields[0], fields[1], fields[2], number (3), number (4), size (5), size (6) };
}

Layout::Control makeControl (const Row& row)
{
    Layout::Control control { row.refPhrase, row.paramOrKey };
    juce::Point size (row.w, row.h);

    const auto isItsType = [&] (const auto& known) { return row.type == known.word; };

    // A word that isn't in the table leaves the control its default type and the size from the
    // row.
    if (const auto word = std::ranges::find_if (typeWords, isItsType); word != std::end (typeWords))
    {
        control.type = word->type;

        // One missing measure replaces both: a "vslider" of 30 by 0 becomes 20 by 95, not 30 by
        // 95.
        if (word->hasFixedSize || (word->width > 0.0f && (row.w <= 0.0f || row.h <= 0.0f)))
            size = { word->width, word->height };
    }

    // Has to come before the bounds, so that the pair as a whole is centred: 20 wide at x = 100
    // becomes 40 wide, from 80 to 120.
    if (control.type == Type::solo)
        size.x *= 2.0f; // the row gives the size of one of the two keys

    control.bounds = juce::Rectangle (size.x, size.y).withCentre ({ row.x, row.y });

    if (control.type == Type::largeKnob || control.type == Type::smallKnob || control.type == Type::fader)
        control.caption = findCaption (knobCaptions, row.refPhrase);

    // No two prefixes fit the same key, so it makes no difference that the loop goes on after a
    // match.
    for (const auto& section : sections)
        if (row.paramOrKey.startsWith (section.idPrefix))
            control.swap = section.swap;

    return control;
}

Layout::Label makeLabel (const Row& row)
{
    // The text is the row's second field unless one of the cases below replaces it.
    Layout::Label label { row.paramOrKey, {}, { row.x, row.y }, row.type == "section", row.type == "textl" };

    if (row.refPhrase == "MIXER HEADING")
        std::tie (label.text, label.secondText) = std::pair ("MIXER", "FILTERS");
    else if (row.refPhrase.matchesWildcard ("OSC*WAVE LABEL*", false))
        label.text = "WAVETABLE";

    const auto isHeadedSo = [&] (const auto& known) { return row.refPhrase == known.heading; };

    if (const auto section = std::ranges::find_if (sections, isHeadedSo); section != std::end (sections))
    {
        label.swap = section->swap;

        // Sections without a colour, such as FENV, leave the label the one it has by default.
        if (section->colour != 0)
            label.colour = juce::Colour (section->colour);
    }

    return label;
}

void findDropZones (Layout& layout)
{
    // Each zone lies between two neighbouring edges, so there has to be one edge more than there
    // are zones. The first goes from x = 465 to 669 and from y = 9 to 305.
    constexpr float columnEdges[] { 462.0f, 672.0f, 890.0f, 1102.0f };
    constexpr float margin = 3.0f, top = 9.0f, bottom = 305.0f;

    for (size_t i = 0; i < layout.oscDropZones.size(); ++i)
    {
        const auto name = "OSC" + juce::String (i + 1) + " ";

        // An oscillator without a control in the layout gets no zone; a heading alone doesn't
        // count, as labels aren't searched.
        if (std::ranges::any_of (layout.controls, [&] (const auto& control) { return control.refPhrase.startsWith (name); }))
            layout.oscDropZones[i] =
                juce::Rectangle<float>::leftTopRightBottom (columnEdges[i] + margin, top, columnEdges[i + 1] - margin, bottom);
    }
}

/** The files know nothing of the filters' TRIM knobs, which stand on the outer side of DRIVE. */
void addTrimKnobs (Layout& layout)
{
    // The shift is in x from the centre of DRIVE: to the left for filter 1, to the right for
    // filter 2.
    for (const auto& [number, shift] : { std::pair ("1", -59.0f), std::pair ("2", 58.0f) })
    {
        const auto prefix = "synth_f" + juce::String (number) + "_";
        const auto& controls = layout.controls;
        // Searched from the back, so the last DRIVE counts if the file has several.
        const auto drive = std::ranges::find (controls.rbegin(), controls.rend(), prefix + "drive", &Layout::Control::paramOrKey);

        // A filter needs both DRIVE and RESONANCE in the layout to get the knob.
        if (drive == controls.rend() || std::ranges::count (controls, prefix + "resonance", &Layout::Control::paramOrKey) == 0)
            continue;

        // Taken before push_back(), which may move the controls in memory and leave drive invalid.
        const auto centre = drive->bounds.getCentre();
        // Goes through makeControl() like a line of the file: "knob_small" brings its fixed 42 by
        // 42 in place of the zeros, and "F1 TRIM" fits "* TRIM" for its caption.
        layout.controls.push_back (makeControl (
            { "F" + juce::String (number) + " TRIM", prefix + "trim", "knob_small", centre.x + shift, centre.y, 0, 0 }));
    }
}
} // namespace

//==============================================================================
juce::File SynthPanelLayout::getUserFile()
{
    return GlobalSettings::getMakerFolder().getChildFile (fileName);
}

SynthPanelLayout SynthPanelLayout::load()
{
    // A file that is missing or can't be read gives an empty string. One with content replaces the
    // built-in layout as a whole; the two aren't merged.
    const auto own = getUserFile().loadFileAsString();
    const auto builtIn = resources::find (fileName).text();
    return parse (own.isNotEmpty() ? own : juce::String::fromUTF8 (builtIn.data(), (int) builtIn.size()));
}

SynthPanelLayout SynthPanelLayout::parse (const juce::String& text)
{
    SynthPanelLayout layout;

    for (const auto& line : juce::StringArray::fromLines (text))
    {
        const auto row = readRow (line);

        // Rows of the type "oscbody" are passed over, or they would end up as controls below.
        if (! row.has_value() || row->type == "oscbody")
            continue;

        // Takes x and y as they stand, without centring; if there are several regions, the last
        // one counts.
        if (row->type == "region")
            layout.waveDisplayRegion = { row->x, row->y, row->w, row->h };
        else if (row->type == "section" || row->type == "text" || row->type == "textl")
            layout.labels.push_back (makeLabel (*row));
        else
            layout.controls.push_back (makeControl (*row));
    }

    // Both steps look through the controls, so they need the whole text to have been read.
    findDropZones (layout);
    addTrimKnobs (layout);
    return layout;
}

juce::Rectangle<float> SynthPanelLayout::findSectionArea (const juce::String& idPrefix) const
{
    juce::Rectangle<float> area;

    // The union with an empty rectangle is the other one, so the empty start doesn't draw the area
    // towards the origin.
    for (const auto& control : controls)
        if (control.paramOrKey.startsWith (idPrefix))
            area = area.getUnion (control.bounds);

    // Adds 20 at the left and right and 40 above and below. An empty area stays empty, so that a
    // prefix without controls doesn't get a patch around the origin.
    return area.isEmpty() ? area : area.expanded (20.0f, 40.0f);
}

juce::String buttonCaptionFor (const juce::String& refPhrase)
{
    if (const auto* caption = findCaption (buttonCaptions, refPhrase))
        return caption;

    // Drops the first word: "LFO1 SHAPE" gives "SHAPE". Without a space indexOfChar() returns -1,
    // so the text starts at 0 and the whole name stays.
    return refPhrase.substring (refPhrase.indexOfChar (' ') + 1);
}

} // namespace halcyne
