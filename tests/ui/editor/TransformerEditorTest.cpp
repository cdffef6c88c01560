// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/TransformerEditor.h"

#include "tests/support/Pictures.h"
#include "tests/support/PlayingProcessor.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
TEST (TransformerEditor, looksRightAtAllSizes)
{
    for (const auto edition : { Edition::instrument, Edition::effect })
    {
        PlayingProcessor processor (edition);
        const std::unique_ptr<juce::AudioProcessorEditor> editor (processor->createEditorAndMakeActive());
        PictureSheet sheet (juce::String ("editor_") + identityOf (edition).modeWord);
        runFrames (4);
        sheet.add (*editor, editor->getWidth(), editor->getHeight());
        processor->editorBeingDeleted (editor.get());
    }
}
} // namespace
