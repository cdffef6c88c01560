// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/PathShadow.h"

namespace halcyne
{

void drawPathShadow (juce::Graphics& g, const juce::Path& path, const juce::DropShadow& shadow)
{
    const juce::Graphics::ScopedSaveState state (g);

    // The margin leaves room for the blur around the moved shape. When nothing of it is visible,
    // no shadow is computed.
    if (g.reduceClipRegion ((path.getBounds().getSmallestIntegerContainer() + shadow.offset).expanded (shadow.radius + 1)))
        shadow.drawForPath (g, path);
}

} // namespace halcyne
