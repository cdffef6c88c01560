// SPDX-License-Identifier: AGPL-3.0-or-later
#include "resources/Resources.h"

#include "plugin/Framework.h"

#include <gtest/gtest.h>

// Has JUCE read the family name out of both built-in font files, and expects a name without weight
// and ending to find nothing.
TEST (Resources, holdTheTypeface)
{
    for (auto* name : { "Inter-Regular.otf", "Inter-Medium.otf" })
    {
        const auto font = resources::find (name);
        ASSERT_TRUE (font) << name;
        EXPECT_EQ (juce::Typeface::createSystemTypefaceFor (font.data, font.size)->getName(), "Inter");
    }

    EXPECT_FALSE (resources::find ("Inter"));
}
