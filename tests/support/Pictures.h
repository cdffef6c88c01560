// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

/** A sheet of pictures of components, to be looked at: it is saved as pictures/NAME.png in the build folder. */
class PictureSheet
{
public:
    explicit PictureSheet (const juce::String& nameToUse) : name (nameToUse) {}
    ~PictureSheet();

    /** Gives the component this size and adds what it draws. */
    juce::Image add (juce::Component&, int width, int height);

    void add (const juce::Image& picture) { pictures.push_back (picture); }

private:
    const juce::String name;
    std::vector<juce::Image> pictures;
};

/** Lets the timers of visualisers and panels run for so many frames. */
void runFrames (int numFrames);
