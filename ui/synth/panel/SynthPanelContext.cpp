// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/SynthPanelContext.h"

#include "processor/TransformerProcessor.h"
#include "synth/engine/SynthSource.h"

namespace halcyne
{

// Collects what the panel's parts share; the cast throws std::bad_cast if the view's source is no
// SynthSource.
SynthPanelContext::SynthPanelContext (const SourceViewContext& view)
    : theme (view.theme),
      processor (view.processor),
      synth (dynamic_cast<SynthSource&> (view.source)),
      parameters (processor.getParameterTree(), view.bindings)
{
}

void SynthPanelContext::onPatchChanged() const
{
    processor.markDirty();
}

void SynthPanelContext::editUndoably (const std::function<void()>& edit) const
{
    // The state is saved before the edit, so that undo returns to it, and the refresh comes last
    // to show the result.
    processor.pushUndoState();
    edit();
    onPatchChanged();
    refreshPanel();
}

} // namespace halcyne
