// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <mutex>
#include <optional>

namespace halcyne
{

/** A picture of the backdrop, and the blurred copy of it that shines through panels. */
struct BackdropPhoto
{
    juce::Image sharp, blurred;

    bool isValid() const { return sharp.isValid(); }
};

/** Decodes the backdrop's pictures on a thread of its own. Only the last one asked for counts. */
class PhotoLoader final : private juce::Thread,
                          private juce::AsyncUpdater
{
public:
    PhotoLoader();
    ~PhotoLoader() override;

    /** Called on the message thread; the photo is not valid when its file can't be read. */
    std::function<void (const BackdropPhoto&)> onLoaded;

    void load (int set, int index);

    /** What is on its way is no longer wanted. */
    void cancel();

private:
    struct Request
    {
        int set, index;
    };

    void run() override;
    void handleAsyncUpdate() override;
    static BackdropPhoto decode (const Request&);

    std::mutex lock;
    std::optional<Request> request;
    std::optional<BackdropPhoto> result;
    int generation = 0; // rises with every request and cancellation

    JUCE_DECLARE_NON_COPYABLE (PhotoLoader)
};

} // namespace halcyne
