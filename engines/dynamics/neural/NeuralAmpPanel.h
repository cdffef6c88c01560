// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/dynamics/neural/NeuralModelPanel.h"

namespace halcyne
{

class NeuralAmpTransformer;

/** The controls of the neural amp. */
class NeuralAmpPanel final : public NeuralModelPanel
{
public:
    NeuralAmpPanel (const Context&, NeuralAmpTransformer&);

private:
    void placeControls() override;

    const std::vector<Knob> knobs;
};

} // namespace halcyne
