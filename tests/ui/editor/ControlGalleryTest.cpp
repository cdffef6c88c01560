// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/panels/PanelControls.h"
#include "plugin/panels/TransformerPanel.h"
#include "tests/support/Folders.h"
#include "tests/support/PatchParameters.h"
#include "theme/ControlStyles.h"
#include "theme/DesignSystem.h"
#include "theme/HardwareDrawing.h"
#include "theme/NoiseDiscTexture.h"
#include "ui/editor/BgToggleIconButton.h"
#include "ui/editor/CogButton.h"
#include "ui/editor/FullscreenIconButton.h"
#include "ui/editor/header/ClearHoldButton.h"
#include "ui/editor/header/HistoryIconButton.h"

using namespace halcyne;

namespace
{
/** A panel as engines have them. */
class SamplePanel final : public TransformerPanel
{
public:
    // Members are initialised in the order of their declaration, so theme and accent must stay
    // declared above controls, whose initialiser reads both. The 7 given to makeBindings equals
    // the number of descriptors and has to grow with them.
    SamplePanel (DesignSystem& t, PatchParameters& patch)
        : theme (t), controls (*this,
                               theme,
                               patch.tree,
                               makeBindings ({ 0, 7, {}, descriptors }),
                               { accent, juce::Colour (0xff2fd0e0), juce::Colour (0xffa06bff) })
    {
        labelRecolouring = true;
        const char* const names[] { "RATE", "DEPTH", "WIDTH", "TONE", "SPREAD" };

        // Puts three knobs in the upper row and two in the lower: i = 4 gives x = 21 + 80 * 1 =
        // 101 and y = 106. The ids come from the first five descriptors, so these must keep the
        // order of names.
        for (int i = 0; i < 5; ++i)
            controls.addKnob (descriptors[(size_t) i].id, names[i]).setBounds (21 + 80 * (i % 3), i < 3 ? 48 : 106);

        controls.addDivisionBox ("division").setBounds (181, 117, 62, 22);
        auto x = 8;

        // The three keys start at x = 8, 62 and 116, which leaves x at 170 for the toggle that
        // follows.
        for (auto* button : controls.addRadioRow ("mode", { "2", "3", "4" }))
        {
            button->setBounds (x, 181, 50, 22);
            x += 54;
        }

        // Uses the same "mode" parameter as the radio row, so two kinds of control show one value.
        // It ends at 170 + 76 = 246, inside the panel's width of 258.
        controls.addToggle ("mode", "SYNC").setBounds (x, 181, 76, 22);
        setSize (258, 226);
    }

    void paint (juce::Graphics& g) override { paintCard (g, theme, { .title = "CHORUS", .accent = accent }); }

private:
    // clang-format off
    inline static const std::vector<ParameterDescriptor> descriptors {
        { .id = "rate" }, { .id = "depth" }, { .id = "width" }, { .id = "tone" },
        { .id = "spread" }, { .id = "mode", .maxValue = 2.0f }, { .id = "division", .maxValue = 22.0f }
    };
    // clang-format on
    const juce::Colour accent { 0xff6b7cff };
    DesignSystem& theme;
    PanelControls controls;
};

/** Every control of the theme in every state, row by row, as one picture for the eye. */
class Gallery final : public juce::Component
{
public:
    // Builds the picture from top to bottom: startRow opens a band and place fills it from the
    // left, so the order of these calls is the order of the rows.
    Gallery()
    {
        // Set before children are added; a child without a look and feel of its own takes its
        // parent's.
        setLookAndFeel (&theme);
        theme.knobTexture = makeNoiseDiscTexture();
        addKnobs (false);
        addKnobs (true);
        addButtons();
        addIconButtons();
        addBoxesAndFields();
        addPanels();
        // Reserves the lowest band, which holds no components: paint cuts the same 110 pixels off
        // the bottom for its meters, panel and tooltip, so both numbers must change together. The
        // heights add up to 830, with this band starting at 720.
        startRow (110);
        setSize (1180, y + rowHeight);
    }

    // The theme is a member and dies before the Component base class, so the base must let go of
    // it first; JUCE asserts when a look and feel is destroyed while still in use.
    ~Gallery() override { setLookAndFeel (nullptr); }

    // Draws what lies behind the children, and the pieces that are plain drawing functions and not
    // components. JUCE paints the children afterwards, on top of this.
    void paint (juce::Graphics& g) override
    {
        g.fillAll (juce::Colour (0xffdfe9ea));
        g.setColour (theme.getPaletteColour (DesignSystem::editorBackground));

        for (const auto& row : darkRows)
            g.fillRect (0, row.getStart(), getWidth(), row.getLength());

        const auto meters = getLocalBounds().removeFromBottom (110).toFloat();
        g.fillRect (meters);

        // Levels run from -60 dB to +10 dB in steps of 10. i = 6 is a gain of 1, and i = 7 is
        // about 3.16, so a meter above full scale is in the picture too.
        for (int i = 0; i < 8; ++i)
        {
            const float level = juce::Decibels::decibelsToGain (-60.0f + 10.0f * (float) i);
            const auto column = meters.translated (20.0f + 14.0f * (float) i, 10.0f);
            drawLevelMeter (g, column.withSize (5.0f, 80.0f), level, false, i == 3);
            // Draws the same level again as a lying bar; these are stacked 10 pixels apart to the
            // right of the upright ones.
            drawLevelMeter (g, { 160.0f, column.getY() + 10.0f * (float) i, 180.0f, 5.0f }, level, true, i == 3);
        }

        drawInsetPanel (g, { 370.0f, meters.getY() + 12.0f, 200.0f, 80.0f }, "DISPLAY", 10.0f);
        {
            // setOrigin adds to the current origin, so it must be undone before drawMenu sets its
            // own. Without this block the menu would land at (600 + 840, 740 + 482), outside the
            // 1180 by 830 picture.
            const juce::Graphics::ScopedSaveState state (g);
            g.setOrigin (600, (int) meters.getY() + 20);
            theme.drawTooltip (g, "Filter cutoff frequency 20Hz - 20kHz", 220, 21);
        }

        // The menu stands beside the sample panels, which end at x = 806, and lines up with their
        // top. This needs at least one panel, which addPanels has made by the time anything is
        // painted.
        drawMenu (g, 840, panels.getFirst()->getY());
    }

private:
    // Paints a menu by calling the theme's drawing methods directly, without opening a real popup
    // window. The height of 5 * itemHeight is also the clip, so a sixth text in the list below
    // would be cut off unless the 5 grows too.
    void drawMenu (juce::Graphics& g, int left, int top)
    {
        constexpr int width = 170, itemHeight = 24;
        const juce::Graphics::ScopedSaveState state (g);
        g.setOrigin (left, top);
        g.reduceClipRegion (0, 0, width, 5 * itemHeight);
        theme.drawPopupMenuBackground (g, width, 5 * itemHeight);
        juce::Rectangle<int> item (width, itemHeight);

        for (const auto* text : { "Learn", "Reset", "", "Sources", "Off" })
        {
            const juce::String name (text);
            // After the area, the flags are separator, active, highlighted, ticked and has a
            // submenu. So "Off" appears disabled, "Reset" highlighted, "Learn" ticked and
            // "Sources" with a submenu.
            theme.drawPopupMenuItem (g,
                                     item.reduced (2, 0),
                                     name.isEmpty(),
                                     name != "Off",
                                     name == "Reset",
                                     name == "Learn",
                                     name == "Sources",
                                     name,
                                     {},
                                     nullptr,
                                     nullptr);
            item.translate (0, itemHeight);
        }
    }

    // Moves down by the height of the row before and goes back to the left margin. As rowHeight
    // begins at 0, the first row starts at y = 0 and the second at 110. A dark row is remembered
    // for paint to fill.
    void startRow (int height, bool dark = false)
    {
        y += rowHeight;
        rowHeight = height;
        x = 12;

        if (dark)
            darkRows.push_back ({ y, y + height });
    }

    // Centres the component in the height of the row and moves x past it: a 44 pixel knob in a row
    // of 110 sits 33 below the row's top. Nothing wraps, so a row that grows too long runs out of
    // the picture on the right.
    void place (juce::Component& component, int width, int height)
    {
        addAndMakeVisible (component);
        component.setBounds (x, y + (rowHeight - height) / 2, width, height);
        x += width + 10;
    }

    // The sliders array owns the knob; the reference lets callers add properties or disable it.
    // The range is set before the value because a slider clips its value to its range.
    juce::Slider& addKnob (double position, int size, std::array<juce::uint32, 3> colours)
    {
        auto& knob = *sliders.add (new juce::Slider());
        theme.styleRotaryKnob (knob, juce::Colour (colours[0]), juce::Colour (colours[1]), juce::Colour (colours[2]), {});
        knob.setRange (0.0, 1.0);
        knob.setValue (position);
        place (knob, size, size);
        return knob;
    }

    // Lays out one row of 16 knobs. With light set, the knobs are marked for white ticks and the
    // row behind them is dark.
    void addKnobs (bool light)
    {
        constexpr std::array<juce::uint32, 3> teal { 0xff13ad9a, 0xff2fd0e0, 0xff7ae582 },
            violet { 0xff9070c8, 0xff5b6cff, 0xffff6ad5 }, amber { 0xffe2964a, 0xffffd25e, 0xffff5a4a };
        startRow (110, light);
        // The second call finds the 16 knobs of the first already in sliders. Starting the last
        // loop here leaves their ds_whiteTicks as it was.
        const auto firstKnob = sliders.size();

        for (const double position : { 0.0, 0.02, 0.25, 0.5, 0.75, 1.0 })
            addKnob (position, 44, teal);

        // 0.7 and 0.2 lie on either side of the range's middle, so both directions are shown.
        addKnob (0.7, 44, violet).getProperties().set ("ds_bipolar", true);
        addKnob (0.2, 44, violet).getProperties().set ("ds_bipolar", true);
        addKnob (0.9, 44, violet).getProperties().set ("ds_gradMid", "ff44ff44");
        setSliderDetents (addKnob (0.5, 44, amber), { 0.25f, 0.5f, 0.75f });
        addKnob (0.4, 44, amber).getProperties().set ("ds_modOffset", 0.35);
        addKnob (0.6, 44, amber).setEnabled (false);

        for (const int size : { 28, 36, 60, 96 })
            addKnob (0.8, size, violet);

        for (auto i = firstKnob; i < sliders.size(); ++i)
            sliders[i]->getProperties().set ("ds_whiteTicks", light);
    }

    // Passes a factory for plain text buttons to the overload below. It captures text by
    // reference, which holds because make is not used after that call returns.
    void addStates (const juce::String& text, int width, const std::function<void (juce::TextButton&)>& style)
    {
        addStates ([&] { return new juce::TextButton (text); }, width, style);
    }

    /** The same button idle, hovered, held down, on, on and hovered, and disabled. */
    void addStates (const std::function<juce::TextButton*()>& make, int width, const std::function<void (juce::TextButton&)>& style)
    {
        for (int i = 0; i < 6; ++i)
        {
            auto& button = *buttons.add (make());
            style (button);
            button.setToggleState (i == 3 || i == 4, juce::dontSendNotification);
            button.setEnabled (i != 5);
            place (button, width, 22);
            // The state comes last: showing or enabling a button makes JUCE work out its state
            // from the real mouse, which would wipe a hover or press set earlier.
            button.setState (i == 1 || i == 4 ? juce::Button::buttonOver
                                              : (i == 2 ? juce::Button::buttonDown : juce::Button::buttonNormal));
        }

        // Adds to the 10 pixels left by place, so two groups in one row stand 30 apart.
        x += 20;
    }

    void addButtons()
    {
        const juce::Colour accent (0xffff5fa2);

        // One group of 54 pixel buttons takes 6 * 64 + 20 = 404 pixels, so the second group in
        // this row starts at x = 416.
        startRow (34);
        addStates ("SYNC",
                   54,
                   [&] (auto& button) {
                       theme.setButtonStyle (button, ButtonStyle::raised);
                       setButtonAccent (button, accent);
                   });
        addStates ("24dB", 54, [&] (auto& button) { theme.styleToggleButton (button); });

        startRow (34);
        addStates ("Flat", 54, [&] (auto& button) { theme.setButtonStyle (button, ButtonStyle::flat); });
        addStates ("Tint", 54, [&] (auto& button) { theme.setButtonStyle (button, ButtonStyle::tinted); });

        startRow (34, true);
        addStates ("SAVE",
                   54,
                   [&] (auto& button) {
                       setDarkKeyStyle (button, theme.getPaletteColour (DesignSystem::keyAccent), juce::Colour (0xffd0d6de));
                   });
        addStates ("Init",
                   80,
                   [&] (auto& button) {
                       setDarkKeyStyle (button, accent, juce::Colour (0xff8fe0ff));
                       button.getProperties().set ("ds_lcdKey", true);
                   });

        startRow (34);
        addStates ("Factory",
                   70,
                   [&] (auto& button) {
                       setButtonAccent (button, accent);
                       button.getProperties().set ("ds_browserKey", true);
                   });
    }

    void addIconButtons()
    {
        const auto styleToggle = [&] (auto& button) { theme.styleToggleButton (button); };
        const auto styleKey = [&] (auto& button) {
            setDarkKeyStyle (button, theme.getPaletteColour (DesignSystem::themeAccent), juce::Colour (0xffd0d6de));
        };

        startRow (34, true);
        addStates ([] { return new BgToggleIconButton(); }, 24, styleToggle);
        addStates ([] { return new FullscreenIconButton(); }, 24, styleToggle);
        addStates ([] { return new HistoryIconButton (HistoryIconButton::Direction::undo); }, 28, styleKey);
        addStates ([] { return new HistoryIconButton (HistoryIconButton::Direction::redo); }, 28, styleKey);
        // These two are members and not made by addStates, so each appears once and in its idle
        // state.
        place (cog, 22, 22);
        place (clear, 40, 22);
        clear.keyLook = true;
    }

    // The item has id 1 because JUCE keeps 0 for "nothing selected". Selecting it makes the closed
    // box show the text.
    juce::ComboBox& addBox (const juce::String& text)
    {
        auto& box = *boxes.add (new juce::ComboBox());
        box.addItem (text, 1);
        theme.styleComboBox (box);
        box.setSelectedId (1);
        return box;
    }

    void addBoxesAndFields()
    {
        startRow (40);
        place (addBox ("1/4D"), 62, 22);
        auto& disabled = addBox ("1/16T");
        disabled.setEnabled (false);
        place (disabled, 62, 22);
        label.setText ("CUTOFF", juce::dontSendNotification);
        theme.styleLabel (label);
        place (label, 74, 12);
        search.getProperties().set ("ds_insetField", true);
        search.setColour (juce::TextEditor::backgroundColourId, juce::Colours::white);
        search.setColour (juce::TextEditor::textColourId, theme.getPaletteColour (DesignSystem::titleText));
        search.setText ("search", juce::dontSendNotification);
        place (search, 140, 24);

        startRow (40, true);
        auto& dark = addBox ("Velocity");
        // addBox has already applied the ordinary style, so the dark one is applied over it and
        // has the last word. The LCD box below works the same way.
        theme.styleDarkComboBox (dark);
        place (dark, 100, 22);
        auto& lcd = addBox ("Sidechain");
        theme.styleLcdComboBox (lcd);
        place (lcd, 110, 24);
        styleLcdTextEditor (name);
        name.setText ("Halcyne", juce::dontSendNotification);
        place (name, 140, 24);
    }

    /** Idle, half hovered and hovered. */
    void addPanels()
    {
        startRow (250, true);

        // Gives seven slots, as many as SamplePanel has descriptors, values from 0.35 to 0.95.
        // setValueNotifyingHost takes normalised values, so an eighth step of 0.1 would go past 1.
        for (int slot = 0; slot < 7; ++slot)
            patch.parameters.pool (slot).setValueNotifyingHost (0.35f + 0.1f * (float) slot);

        for (const float hover : { 0.0f, 0.5f, 1.0f })
        {
            auto& panel = *panels.add (new SamplePanel (theme, patch));
            // The idle panel is told of one engine in its layer and the two hovered ones of two.
            panel.layerEngineCount = hover > 0.0f ? 2 : 1;
            // SamplePanel sets its own size of 258 by 226 in its constructor, so the row of 250
            // leaves 12 pixels above and below.
            place (panel, panel.getWidth(), panel.getHeight());
            panel.setLabelTint (hover);
        }
    }

    // Members are destroyed in reverse order, so theme and patch must stay above the panels and
    // controls that were built with them.
    DesignSystem theme;
    PatchParameters patch;
    juce::OwnedArray<SamplePanel> panels;
    juce::OwnedArray<juce::Slider> sliders;
    juce::OwnedArray<juce::TextButton> buttons;
    juce::OwnedArray<juce::ComboBox> boxes;
    CogButton cog;
    ClearHoldButton clear;
    juce::Label label;
    juce::TextEditor search, name;
    // Top and bottom of the dark rows, filled by startRow and read by paint.
    std::vector<juce::Range<int>> darkRows;
    // x is the left edge of the next component, y the top of the current row. All three must start
    // at 0 for the first startRow to land at the top.
    int x = 0, y = 0, rowHeight = 0;
};
} // namespace

// Writes the gallery as a PNG at three scales, for instance 1770 by 1245 pixels at 150 percent.
// The test itself checks that the encoder succeeds; the look is left to the eye.
TEST (ControlGallery, paintsEveryControlAtEveryScale)
{
    Gallery gallery;

    for (const int percent : { 100, 150, 200 })
    {
        const auto picture = gallery.createComponentSnapshot (gallery.getLocalBounds(), true, (float) percent / 100.0f);
        const auto file = juce::File (folders::build).getChildFile ("pictures/controls-" + juce::String (percent) + ".png");
        // A FileOutputStream appends to an existing file, so the picture of an earlier run has to
        // go first. create() also makes the pictures folder if it is missing.
        file.deleteFile();
        file.create();
        juce::FileOutputStream stream (file);
        EXPECT_TRUE (juce::PNGImageFormat().writeImageToStream (picture, stream));
    }
}

// Paints controls at sizes from 0 to 7 pixels, where insets and radii can exceed the space there
// is. It has no expectations of its own: getting through the drawing code is the test.
TEST (ControlGallery, bearsControlsWithoutRoom)
{
    DesignSystem theme;
    juce::Slider knob;
    juce::TextButton key ("KEY"), flatKey ("KEY");
    juce::ComboBox box;
    theme.styleRotaryKnob (knob, {}, {}, {}, {});
    theme.setButtonStyle (key, ButtonStyle::raised);
    key.setToggleState (true, juce::dontSendNotification);
    theme.setButtonStyle (flatKey, ButtonStyle::flat);
    theme.styleComboBox (box);
    theme.styleLcdComboBox (box);

    juce::Image image (juce::Image::ARGB, 8, 8, true);
    juce::Graphics g (image);

    for (auto* control : std::initializer_list<juce::Component*> { &knob, &key, &flatKey, &box })
    {
        for (const int size : { 0, 1, 2, 3, 7 })
        {
            control->setSize (size, size);
            // Paints straight into the image, so the controls need no parent and no window.
            control->paintEntireComponent (g, true);
            // Sizes 0 and 2 take the lying form of the meter, 1, 3 and 7 the upright one.
            drawLevelMeter (g, { (float) size, 3.0f }, 0.5f, size % 2 == 0, false);
        }
    }
}
