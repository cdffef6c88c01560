// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/panels/TransformerPanel.h"
#include "tests/support/Mouse.h"
#include "tests/support/TestEngine.h"
#include "theme/DesignSystem.h"

using namespace halcyne;

namespace
{
/** An engine with a picture of a blue half and a red half. */
class PictureEngine final : public TestEngine
{
public:
    PictureEngine()
    {
        juce::Image picture (juce::Image::RGB, 400, 400, true);
        picture.clear (picture.getBounds(), juce::Colours::red);
        // The left 200 of 400 columns become blue. This has to follow the red, which covers the
        // whole picture.
        picture.clear (picture.getBounds().withWidth (200), juce::Colours::blue);
        // The stream trims the block to the bytes written when it is destroyed, so the size is
        // right once the constructor has ended.
        juce::MemoryOutputStream stream (png, false);
        juce::PNGImageFormat().writeImageToStream (picture, stream);
    }

    const void* getBackdropImageData() const override { return png.getData(); }
    int getBackdropImageSize() const override { return (int) png.getSize(); }
    float getBackdropOpacity() const override { return 1.0f; }
    // A quarter of 400 is 100, the width of the panel, so the colours meet at its column 50.
    float getBackdropScale() const override { return 0.25f; }

private:
    juce::MemoryBlock png;
};

class TestPanel final : public TransformerPanel
{
public:
    TestPanel()
    {
        // The panel has to opt in to recolouring for the tint test to see a change.
        labelRecolouring = true;
        // Loading comes before setSize(), which calls resized() at once and so renders the
        // picture.
        loadBackdrop (engine);
        setSize (100, 100);
    }

    void resized() override { renderBackdrop(); }
    void paint (juce::Graphics& g) override { paintBackdrop (g); }

private:
    PictureEngine engine;
};
} // namespace

TEST (TransformerPanel, isDraggedByItsHeaderAmongOtherEngines)
{
    struct Case
    {
        int numEngines;
        float up; // from 20 pixels below the top
        int button;
        const char* calls;
    };

    // The button is passed to the mouse as a modifier flag.
    constexpr int left = juce::ModifierKeys::leftButtonModifier, right = juce::ModifierKeys::rightButtonModifier;

    // Just the first case may drag. The others each change one thing: an engine alone in its
    // layer, a press two pixels higher, and the right button.
    for (const auto& c : { Case { 2, 0.0f, left, "start 3, drag 3, end 3, " },
                           Case { 1, 0.0f, left, "" },
                           Case { 2, -2.0f, left, "" },
                           Case { 2, 0.0f, right, "" } })
    {
        TestPanel panel;
        juce::String calls;
        // The slot shows up in each callback, so the expected text also proves that the right
        // number is passed on.
        panel.slotIndex = 3;
        panel.layerEngineCount = c.numEngines;
        panel.onHeaderDragStart = [&] (int slot, const juce::MouseEvent&) { calls << "start " << slot << ", "; };
        panel.onHeaderDrag = [&] (int slot, const juce::MouseEvent&) { calls << "drag " << slot << ", "; };
        panel.onHeaderDragEnd = [&] (int slot) { calls << "end " << slot << ", "; };

        Mouse mouse (panel);
        mouse.move (0.0f, c.up);
        mouse.press (c.button);
        mouse.drag (30.0f, 0.0f);
        mouse.release();
        EXPECT_EQ (calls, c.calls);
    }
}

TEST (TransformerPanel, tintsItsLabelsAndTakesTheTintBack)
{
    const juce::Colour dark (0xff4a5a6a);
    TestPanel panel;
    juce::Component group;
    juce::Label label;
    label.setColour (juce::Label::textColourId, dark);
    // The label sits one level down, so the tint has to search through nested components.
    group.addAndMakeVisible (label);
    panel.addAndMakeVisible (group);

    const auto colour = [&] { return label.findColour (juce::Label::textColourId); };
    panel.setLabelTint (0.5f);
    // A second tint over the first must not take the tinted colour for the original. The amount of
    // 7 acts like a full tint and gives plain white.
    panel.setLabelTint (7.0f);
    EXPECT_EQ (colour(), juce::Colours::white);
    panel.setLabelTint (0.0f);
    // The label's own colour returns exactly, so it was remembered and not calculated back from
    // white.
    EXPECT_EQ (colour(), dark);
}

TEST (TransformerPanel, paintsItsPictureForThePixelsOfTheScreen)
{
    TestPanel panel;

    for (const int scale : { 1, 2 })
    {
        // The factor of 2 imitates a screen with twice the pixels, where the same panel covers 200
        // by 200.
        const auto picture = panel.createComponentSnapshot (panel.getLocalBounds(), true, (float) scale);
        // The edge must be sharp at both scales: pixel 49 is blue and 50 red, then 99 and 100. A
        // picture rendered for 100 pixels and stretched could blend them. Setting the alpha to 1
        // compares the colours alone.
        EXPECT_EQ (picture.getPixelAt (50 * scale - 1, 50 * scale).withAlpha (1.0f), juce::Colours::blue);
        EXPECT_EQ (picture.getPixelAt (50 * scale, 50 * scale).withAlpha (1.0f), juce::Colours::red);
        EXPECT_TRUE (picture.getPixelAt (0, 0).isTransparent()) << "its corners are round";
    }
}
