// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/dynamics/neural/NeuralModelPanel.h"

namespace halcyne
{

class TapeSimTransformer;

/** The controls of the tape machine. */
class TapeSimPanel final : public NeuralModelPanel
{
public:
    TapeSimPanel (const Context&, TapeSimTransformer&);

private:
    void placeControls() override;
    void updateNeuralControls (bool isNeural);

    const Knob drive, saturation, bias, speed, wow, flutter, bump, noise;
    juce::TextButton& neural;
};

} // namespace halcyne
