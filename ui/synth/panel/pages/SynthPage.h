// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/synth/panel/SynthPanelContext.h"

namespace halcyne
{

/** What takes the mixer's place on the synthesiser's panel while its tab is chosen.

    A page makes all its knobs when it is made, since that is when the editor gives them their modulation menus.
*/
class SynthPage : public juce::Component
{
public:
    /** The page comes to the front, also when its tab is pressed once more. */
    virtual void opened() {}

    /** Shows the selected oscillator and the parameters as they are. Called at every tick while the page is in front. */
    virtual void refresh() {}
};

/** nullptr for the mixer, whose controls are the panel's own. */
std::unique_ptr<SynthPage> makeSynthPage (SynthPageId, SynthPanelContext&);

} // namespace halcyne
