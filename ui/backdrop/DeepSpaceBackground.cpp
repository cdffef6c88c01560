// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/backdrop/DeepSpaceBackground.h"

#include "dsp/SmoothStep.h"
#include "resources/Pictures.h"
#include "ui/backdrop/NebulaWorker.h"

namespace halcyne
{

namespace
{
// advanceSlideshow adds this on each call instead of reading a clock, so it has to match the rate
// nextFrame lets through: 20 ticks a second, 1 / 20 = 0.05.
constexpr double secondsPerTick = 0.05;
constexpr double secondsPerPhoto = 29.0;
constexpr double fadeSeconds = 1.0;
} // namespace

//==============================================================================
DeepSpaceBackground::DeepSpaceBackground() : nebulaWorker (std::make_unique<NebulaWorker>())
{
    setInterceptsMouseClicks (false, false);
    setOpaque (true);
    loader.onLoaded = [this] (const BackdropPhoto& photo) { photoLoaded (photo); };
}

// Defined here because the header only forward-declares NebulaWorker, and the unique_ptr needs the
// complete type to delete it.
DeepSpaceBackground::~DeepSpaceBackground() = default;

void DeepSpaceBackground::setAnimating (bool shouldAnimate)
{
    if (std::exchange (animating, shouldAnimate) == shouldAnimate)
        return;

    // A picture that was already shown before the clouds took over is still in current, so only a
    // set without one needs a load.
    if (! animating && hasPhotos() && currentIndex < 0)
        loadNextPhoto();

    repaint();
}

void DeepSpaceBackground::setPhotoSet (int newSet)
{
    // Sets 0 to 2 have pictures; 3 and 4 are the plain dark and light ones.
    newSet = juce::jlimit (0, lightSet, newSet);

    if (std::exchange (photoSet, newSet) == newSet)
        return;

    // The old picture stays until the new set's first one is there.
    loader.cancel();
    next = {};
    // With currentIndex at -1, photoLoaded puts the next picture that arrives straight into
    // current, without a fade.
    currentIndex = nextIndex = -1;
    slideSeconds = 0.0;
    isFading = false;

    if (! hasPhotos())
        current = {};
    else if (! animating)
        loadNextPhoto();

    repaint();
}

void DeepSpaceBackground::loadNextPhoto()
{
    // Needs a set with pictures, which the callers check with hasPhotos(). While currentIndex is
    // -1 any draw is accepted; after that the loop ends only if the set has at least two pictures.
    const int count = resources::pictures::backdropSets[(size_t) photoSet].count;

    do
        nextIndex = random.nextInt (count);
    while (nextIndex == currentIndex);

    loader.load (photoSet, nextIndex);
}

void DeepSpaceBackground::photoLoaded (const BackdropPhoto& photo)
{
    // A picture is already on show, so this one waits in next until advanceSlideshow starts the
    // fade. nextIndex keeps its value, which stops a second request.
    if (currentIndex >= 0)
    {
        next = photo;
        return;
    }

    current = photo;
    currentIndex = std::exchange (nextIndex, -1);
    repaint();
}

//==============================================================================
void DeepSpaceBackground::nextFrame()
{
    if (timer.getBeat() == 1 || ! isVisible()) // two frames of three make 20 ticks a second
        return;

    if (animating)
        advanceClouds();
    else if (hasPhotos() && isShowing())
        advanceSlideshow();
}

void DeepSpaceBackground::advanceClouds()
{
    // Each tick closes 15 % of the gap to the target: from 0 towards 1 the level goes 0.15,
    // 0.2775, and so on to about 0.8 after ten ticks, half a second.
    level += (targetLevel - level) * 0.15f;
    stars.advance (level);
    nebulaWorker->advance (level, resting);

    // Level, stars and worker have moved on by now, so a skipped picture does not slow the motion.
    if (! timer.isTimeToPaint (true, resting) || ! isShowing()) // which asks the window system
        return;

    // The stars need every picture; the clouds move much less.
    constexpr unsigned picturesPerCloud = 2, picturesPerDimmed = 16;
    ++numPictures;

    if (numPictures % picturesPerCloud == 0)
        nebulaWorker->prepareNextPicture();

    juce::RectangleList<int> open (getLocalBounds());

    if (findHidden != nullptr)
        open.subtract (findHidden());

    // The dimmed areas stay in the list only for every 16th picture, and the hidden ones never do.
    // The counter may overflow: its range is a multiple of 16, so the rhythm holds.
    if (findDimmed != nullptr && numPictures % picturesPerDimmed != 0)
        open.subtract (findDimmed());

    for (const auto& area : open)
        repaint (area);
}

void DeepSpaceBackground::advanceSlideshow()
{
    slideSeconds += secondsPerTick;

    if (isFading)
    {
        if (slideSeconds >= fadeSeconds)
        {
            // Picture and index move together. Setting nextIndex back to -1 is what lets the
            // following tick request another picture.
            current = std::exchange (next, {});
            currentIndex = std::exchange (nextIndex, -1);
            slideSeconds = 0.0;
            isFading = false;
        }

        repaint();
        return;
    }

    // The request goes out as soon as a picture is in place, which leaves the loader nearly all of
    // secondsPerPhoto. Without a current picture the first load is still under way.
    if (currentIndex >= 0 && nextIndex < 0)
        loadNextPhoto();

    // If the picture is late, the current one simply stays and the fade starts on the first tick
    // after it arrives.
    if (slideSeconds >= secondsPerPhoto && next.isValid())
    {
        isFading = true;
        slideSeconds = 0.0;
    }
}

float DeepSpaceBackground::getFade() const noexcept
{
    if (! isFading)
        return 0.0f;

    return smoothStep ((float) juce::jlimit (0.0, 1.0, slideSeconds / fadeSeconds));
}

void DeepSpaceBackground::visibilityChanged()
{
    // Clouds and stars start from silence when shown again and rise to the target level over the
    // next ticks.
    level = 0.0f;
}

//==============================================================================
void DeepSpaceBackground::paint (juce::Graphics& g)
{
    if (animating)
    {
        nebulaWorker->paint (g, getLocalBounds());
        stars.paint (g, getLocalBounds().toFloat());
        return;
    }

    // The component is declared opaque, so the fill has to cover everything, also while no picture
    // is loaded.
    g.fillAll (photoSet == lightSet ? juce::Colours::white : juce::Colours::black);
    drawPhoto (g, current.sharp, 1.0f);

    if (isFading)
        drawPhoto (g, next.sharp, getFade());
}

/** Pictures are never shrunk: a window smaller than the picture shows its middle. */
juce::Rectangle<float> DeepSpaceBackground::getCoverRect (const juce::Image& picture) const
{
    const auto pictureWidth = (float) picture.getWidth();
    const auto pictureHeight = (float) picture.getHeight();
    // The larger ratio wins, so both sides are covered. A 1920 x 1080 picture in a 2400 x 1200
    // window gets 1.25, not 1.11, and becomes 2400 x 1350, with 75 pixels cut off at the top and
    // bottom.
    const float scale = juce::jmax (1.0f, (float) getWidth() / pictureWidth, (float) getHeight() / pictureHeight);
    const auto size = juce::Rectangle<float> (pictureWidth * scale, pictureHeight * scale);
    const auto placed = size.withCentre (getLocalBounds().toFloat().getCentre());
    // An unscaled picture is moved to whole pixels, for example from -459.5 to -460, so that
    // drawPhoto can copy it without resampling and its casts to int lose nothing.
    return scale > 1.0f ? placed : placed.withPosition (std::floor (placed.getX()), std::floor (placed.getY()));
}

void DeepSpaceBackground::drawPhoto (juce::Graphics& g, const juce::Image& picture, float opacity) const
{
    if (! picture.isValid())
        return;

    const auto place = getCoverRect (picture);
    g.setOpacity (opacity);

    if (juce::exactlyEqual (place.getWidth(), (float) picture.getWidth()))
        g.drawImageAt (picture, (int) place.getX(), (int) place.getY());
    else
        g.drawImage (picture, place);

    g.setOpacity (1.0f);
}

void DeepSpaceBackground::paintGlass (juce::Graphics& g, const juce::Component& component, juce::Rectangle<int> area) const
{
    if (animating || ! current.isValid())
        return;

    const juce::Graphics::ScopedSaveState savedState (g);

    if (! g.reduceClipRegion (area))
        return;

    // This component's origin as the other one sees it. Adding it to the cover rectangle makes the
    // glass line up with the picture behind.
    const auto offset = component.getLocalPoint (this, juce::Point<float>());

    for (const auto* photo : { &current, &next })
    {
        if (! photo->isValid() || (photo == &next && ! isFading))
            continue;

        g.setOpacity (photo == &next ? getFade() : 1.0f);
        // The rectangle comes from the sharp picture, so the blurred one covers the same place
        // whatever its own size.
        g.drawImage (photo->blurred, getCoverRect (photo->sharp) + offset);
    }

    g.setOpacity (1.0f);
}

} // namespace halcyne
