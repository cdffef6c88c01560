// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "theme/FrameTimer.h"
#include "ui/backdrop/PhotoLoader.h"
#include "ui/backdrop/StarField.h"

#include <atomic>
#include <memory>

namespace halcyne
{

class NebulaWorker;

/** What lies behind the editor's panels: drifting clouds and stars that follow the music, or pictures of a set that
    fade into each other now and then.
*/
class DeepSpaceBackground final : public juce::Component
{
public:
    /** Photo sets behind those with pictures. */
    static constexpr int darkSet = 3;
    static constexpr int lightSet = 4;

    DeepSpaceBackground();
    ~DeepSpaceBackground() override;

    /** Clouds and stars instead of pictures. */
    void setAnimating (bool);
    bool isAnimating() const noexcept { return animating; }

    void setPhotoSet (int);

    /** How loud the music is, 0..1. */
    void setTargetLevel (float newLevel) noexcept { targetLevel = newLevel; }

    /** Clouds and stars keep their speed, in fewer pictures. */
    void setResting (bool shouldRest) noexcept { resting = shouldRest; }

    /** What others hide of it, and what they let through only faintly. When the clouds move, the one is not painted and the
        other seldom. */
    std::function<juce::RectangleList<int>()> findHidden, findDimmed;

    /** Draws the blurred picture as it lies behind this part of another component. Nothing while clouds drift. */
    void paintGlass (juce::Graphics&, const juce::Component&, juce::Rectangle<int> area) const;

    void paint (juce::Graphics&) override;
    void visibilityChanged() override;

private:
    void nextFrame();
    void advanceClouds();
    void advanceSlideshow();
    void loadNextPhoto();
    void photoLoaded (const BackdropPhoto&);

    bool hasPhotos() const noexcept { return photoSet < darkSet; }
    float getFade() const noexcept;
    juce::Rectangle<float> getCoverRect (const juce::Image&) const;
    void drawPhoto (juce::Graphics&, const juce::Image&, float opacity) const;

    bool animating = true, resting = false;
    unsigned numPictures = 0;
    float level = 0.0f;
    float targetLevel = 0.0f;
    StarField stars;
    std::unique_ptr<NebulaWorker> nebulaWorker;

    int photoSet = 0;
    PhotoLoader loader;
    juce::Random random;
    BackdropPhoto current, next;
    int currentIndex = -1;
    int nextIndex = -1;
    double slideSeconds = 0.0; // that the picture has been shown, or that the fade has taken
    bool isFading = false;
    FrameTimer timer { [this] { nextFrame(); } };

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (DeepSpaceBackground)
};

} // namespace halcyne
