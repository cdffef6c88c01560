// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/synth/SynthLedRow.h"

#include "theme/IconOrb.h"
#include "theme/synth/SynthStyle.h"

namespace halcyne
{

// Shows an index, which its owner keeps, as one lit lamp in a row and turns a click into a new
// index. Painting and hit testing share getLampX, which builds on the spacing, the lamp size and
// the label height, so a change to one of these moves the others. Labels take room only when their
// number matches the lamps.
float SynthLedRow::getLabelHeight() const
{
    return labels.size() == count ? juce::jmin (0.45f * (float) getHeight(), 12.0f) : 0.0f;
}

float SynthLedRow::getLampSize() const
{
    return juce::jlimit (3.0f, 9.0f, 0.5f * ((float) getHeight() - getLabelHeight()));
}

float SynthLedRow::getSpacing() const
{
    // The lamp size is kept free at either end. A width of 100 with three lamps of size 9 gives a
    // spacing of 41 and lamps at 9, 50 and 91.
    return count >= 2 ? ((float) getWidth() - 2.0f * getLampSize()) / (float) (count - 1) : 0.0f;
}

float SynthLedRow::getLampX (int lamp) const
{
    // A single lamp is both first and last, so the two cancel and it is not moved.
    const int inwards = (lamp == 0 ? 1 : 0) - (lamp == count - 1 ? 1 : 0);
    return (float) lamp * getSpacing() + getLampSize() + (float) inwards * juce::jmax (0.0f, edgeInset);
}

void SynthLedRow::paint (juce::Graphics& g)
{
    if (count < 1)
        return;

    // An index out of range lights the nearest end.
    const int lit = juce::jlimit (0, count - 1, getIndex != nullptr ? getIndex() : 0);
    const float labelHeight = getLabelHeight(), spacing = getSpacing();

    for (int i = 0; i < count; ++i)
    {
        const float x = getLampX (i);
        drawIconOrb (g, x, 0.5f * (labelHeight + (float) getHeight()), getLampSize(), i == lit ? 1.0f : 0.0f, synthColours::lamp);

        if (labelHeight > 0.0f && spacing > 0.0f)
        {
            g.setFont (makeTrackedFont (juce::jmax (0.82f * labelHeight, 7.0f)));
            g.setColour (synthColours::caption.withAlpha (i == lit ? 1.0f : 0.55f));
            g.drawText (labels[i], juce::Rectangle (x - 0.5f * spacing, 0.0f, spacing, labelHeight), juce::Justification::centred, false);
        }
    }
}

int SynthLedRow::findLampAt (float x) const
{
    // Without an inset the click is scaled over the whole width: with three lamps and a width of
    // 100, 80 gives 1.6 and so lamp 2.
    if (! (edgeInset > 0.0f))
        return getWidth() > 0 ? (int) std::lround ((float) (count - 1) * juce::jlimit (0.0f, 1.0f, x / (float) getWidth())) : 0;

    int nearest = 0;

    // On a tie the lower lamp stays chosen.
    for (int i = 1; i < count; ++i)
        if (std::abs (getLampX (i) - x) < std::abs (getLampX (nearest) - x))
            nearest = i;

    return nearest;
}

void SynthLedRow::mouseDown (const juce::MouseEvent& event)
{
    if (! isEnabled() || setIndex == nullptr || count < 1)
        return;

    // This only requests a paint, which comes after setIndex has run. The owner's code goes last,
    // so nothing here touches the row after it.
    repaint();
    setIndex (findLampAt (event.position.x));
}

} // namespace halcyne
