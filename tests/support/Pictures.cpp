// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tests/support/Pictures.h"

#include "tests/support/Folders.h"

// Collects snapshots of components and, when the sheet is destroyed, lays them out in rows and
// writes them to one PNG. A component gets its size before the snapshot, because the snapshot
// covers its local bounds. Nothing reaches the disk before the destructor, so a sheet must go out
// of scope to be seen. The frame runner stands apart from the sheet: it lets timers fire without a
// message loop, so that animated components can move on before they are drawn.
juce::Image PictureSheet::add (juce::Component& component, int width, int height)
{
    component.setSize (width, height);
    pictures.push_back (component.createComponentSnapshot (component.getLocalBounds(), false));
    return pictures.back();
}

PictureSheet::~PictureSheet()
{
    constexpr int margin = 10;
    int sheetWidth = 1400;

    // The sheet grows when one picture with its margins needs more: a width of 1500 makes it 1520.
    for (const auto& picture : pictures)
        sheetWidth = juce::jmax (sheetWidth, picture.getWidth() + 2 * margin);

    const juce::Colour background (0xff10141f); // as dark as the editor's

    // Placed twice: once to learn the height, once to draw.
    const auto place = [&] (const std::function<void (const juce::Image&, int x, int y)>& draw) {
        int x = margin, y = margin, rowHeight = 0;

        for (const auto& picture : pictures)
        {
            // A picture that would cross the right margin starts a new row. The first of a row
            // stays, however wide. On a sheet of 1400, a second picture of 690 would end at 710 +
            // 690 + 10 = 1410, so it wraps.
            if (x > margin && x + picture.getWidth() + margin > sheetWidth)
            {
                x = margin;
                y += std::exchange (rowHeight, 0) + margin;
            }

            draw (picture, x, y);
            x += picture.getWidth() + margin;
            rowHeight = juce::jmax (rowHeight, picture.getHeight());
        }

        return y + rowHeight + margin;
    };

    const int height = place ([] (const auto&, int, int) {});
    // The image is not cleared when it is made, so the fill below has to cover all of it.
    juce::Image sheet (juce::Image::RGB, sheetWidth, height, false);
    juce::Graphics g (sheet);
    g.fillAll (background);
    place ([&] (const auto& picture, int x, int y) { g.drawImageAt (picture, x, y); });

    const auto file = juce::File (folders::build).getChildFile ("pictures/" + name + ".png");
    // An output stream appends to an existing file, so the old picture has to go first. create()
    // also makes the folder if needed.
    file.deleteFile();
    file.create();
    juce::FileOutputStream stream (file);
    juce::PNGImageFormat().writeImageToStream (sheet, stream);
}

void runFrames (int numFrames)
{
    constexpr int frameMilliseconds = 35;

    for (int i = 0; i < numFrames; ++i)
    {
        // Timers fire only once they are due. After 35 ms, one that runs 30 times a second is due
        // in every pass.
        juce::Thread::sleep (frameMilliseconds);
        juce::Timer::callPendingTimersSynchronously();
    }
}
