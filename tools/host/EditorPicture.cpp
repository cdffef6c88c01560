// SPDX-License-Identifier: AGPL-3.0-or-later
#include "EditorPicture.h"

#include "ScreenCapture.h"

namespace
{
// Opens a plug-in's editor as a window, lets the message loop run for a while so that it can lay
// itself out and paint, then reads its pixels from the screen and writes them as a PNG. It needs a
// real display, and the window must fit on it. Whatever goes wrong is reported by throwing a
// Failure.
void runMessageLoopFor (int milliseconds)
{
    juce::Timer::callAfterDelay (milliseconds, [] { juce::MessageManager::getInstance()->stopDispatchLoop(); });
    juce::MessageManager::getInstance()->runDispatchLoop();
}

void writePicture (const juce::Component& window, const juce::File& file)
{
    // Taken from the window as it is now, so a size that the editor changed for itself is
    // respected.
    const auto area = window.getLocalBounds();
    const auto pixels = captureWindow (window.getPeer()->getNativeHandle(), area.getWidth(), area.getHeight());

    if (pixels.empty())
        throw Failure { "The editor (" + area.toString() + ") does not fit on the screen, or the screen cannot be read" };

    juce::Image picture (juce::Image::RGB, area.getWidth(), area.getHeight(), false);

    for (int y = 0; y < area.getHeight(); ++y)
        for (int x = 0; x < area.getWidth(); ++x)
            picture.setPixelAt (x, y, juce::Colour (pixels[static_cast<size_t> (y * area.getWidth() + x)]));

    // A FileOutputStream appends to an existing file, so an old picture must go first.
    file.deleteFile();
    juce::FileOutputStream stream (file);

    if (! stream.openedOk() || ! juce::PNGImageFormat().writeImageToStream (picture, stream))
        throw Failure { "Cannot write " + file.getFullPathName() };
}
} // namespace

void photographEditor (juce::AudioPluginInstance& plugin, const Options& options)
{
    if (juce::Desktop::getInstance().getDisplays().displays.isEmpty())
        throw Failure { "The editor needs a display" };

    // Destroyed at the end of this function, also after a Failure, and so before the caller's
    // plug-in.
    const std::unique_ptr<juce::AudioProcessorEditor> editor (plugin.createEditorAndMakeActive());

    if (editor == nullptr)
        throw Failure { "The plug-in has no editor" };

    // The editor is the window itself: a frame around it would first squeeze it to a size of its own.
    editor->setName (plugin.getName());
    editor->setTopLeftPosition (10, 30);
    editor->addToDesktop (juce::ComponentPeer::windowHasTitleBar | juce::ComponentPeer::windowIsResizable);

    // "800x600" gives 800 and 600; with no tokens the editor keeps its own size.
    if (const auto size = juce::StringArray::fromTokens (options["--size"], "x", {}); ! size.isEmpty())
        editor->setSize (size[0].getIntValue(), size[1].getIntValue());

    // The wait must follow the resize, so that the new size is painted before the picture is
    // taken.
    runMessageLoopFor (juce::roundToInt (options.number ("--wait", 1000.0)));
    writePicture (*editor, fileFrom (options["--editor"]));
}
