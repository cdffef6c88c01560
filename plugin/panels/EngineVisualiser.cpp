// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/panels/EngineVisualiser.h"

namespace halcyne
{

// Takes over the engine's colours and remembers the parameter values last seen, one for each
// descriptor, so that settingsHaveChanged() can compare them with the present ones. They start at
// 0, so a parameter with another value counts as changed on the first call.
EngineVisualiser::EngineVisualiser (DesignSystem& themeToUse, const AudioTransformer& engine)
    : theme (themeToUse),
      primary (engine.getColour()),
      secondary (engine.getSecondaryColour()),
      tertiary (engine.getTertiaryColour()),
      engineParameters (engine.getParameters()),
      shownParameters (engineParameters.getDescriptors().size())
{
}

bool EngineVisualiser::settingsHaveChanged()
{
    bool changed = false;

    for (size_t i = 0; i < shownParameters.size(); ++i)
    {
        const float value = engineParameters[i];
        // The loop goes on after a difference, so that a single call takes over every new value;
        // stopping early would report the remaining ones again next time.
        changed |= ! juce::exactlyEqual (std::exchange (shownParameters[i], value), value);
    }

    return changed;
}

} // namespace halcyne
