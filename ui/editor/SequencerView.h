// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/synth/sequencer/NamedFiles.h"
#include "ui/synth/sequencer/SequencerPanel.h"

namespace halcyne
{

class EditorHeader;
class VisualiserArea;

/** Opens and closes the SequencerPanel for the header's two keys, and keeps it on the synthesiser in focus: that of the
    focused layer, or else the first one. A patch remembers that the panel was open, a project also on which page. */
class SequencerView
{
public:
    SequencerView (TransformerProcessor&, EditorHeader&, VisualiserArea&, EditorAlerts&);

    std::function<int()> getFocusedLayer;

    /** Whatever else lies over the visualiser has to go now. */
    std::function<void()> onOpening;

    /** Shows a page, or closes the panel if it shows that page already. */
    void openSequencerView (SequencerPageKind);
    void close();

    /** The layers were rebuilt. Comes before a synthesiser that has left the patch is deleted. */
    void followPatch();
    void followFocus();

private:
    SynthSource* findSynth() const;
    SequencerPageContext makeContext (SynthSource&);
    void show (SynthSource*, SequencerPageKind);
    void updateSynthDependentButtons();

    TransformerProcessor& processor;
    EditorHeader& header;
    VisualiserArea& visualiser;
    NamedFiles files;
    std::unique_ptr<SequencerPanel> panel;
    bool visualiserViewRestored = false;

    JUCE_DECLARE_NON_COPYABLE (SequencerView)
};

} // namespace halcyne
