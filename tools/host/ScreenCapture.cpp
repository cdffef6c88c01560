// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ScreenCapture.h"

#if HALCYNE_HAS_X11
    #include <X11/Xlib.h>
    #include <X11/Xutil.h>

// Copies the part of the X11 root window that lies under the given window, so anything in front of
// it is in the picture too. The position is asked of the server over a connection of its own. A
// rectangle without size or reaching beyond the screen gives an empty result, as XGetImage can't
// read outside the screen. Without X11 the function returns no pixels.
std::vector<std::uint32_t> captureWindow (void* nativeHandle, int width, int height)
{
    std::vector<std::uint32_t> pixels;

    if (auto* display = XOpenDisplay (nullptr))
    {
        const auto* screen = DefaultScreenOfDisplay (display);
        const auto root = DefaultRootWindow (display);

        // The framework may not have heard yet that the window manager has moved it.
        int x = 0, y = 0;
        Window child = 0;
        XTranslateCoordinates (display, reinterpret_cast<Window> (nativeHandle), root, 0, 0, &x, &y, &child);

        const auto fits = x >= 0 && y >= 0 && width > 0 && height > 0
                          && x + width <= screen->width && y + height <= screen->height;

        if (auto* image = fits ? XGetImage (display, root, x, y,
                                            static_cast<unsigned int> (width), static_cast<unsigned int> (height), AllPlanes, ZPixmap)
                               : nullptr)
        {
            // Row by row from the top, with alpha set to opaque.
            for (int row = 0; row < height; ++row)
                for (int column = 0; column < width; ++column)
                    pixels.push_back (0xff000000u | static_cast<std::uint32_t> (XGetPixel (image, column, row)));

            XDestroyImage (image);
        }

        XCloseDisplay (display);
    }

    return pixels;
}
#else
std::vector<std::uint32_t> captureWindow (void*, int, int)
{
    return {};
}
#endif
