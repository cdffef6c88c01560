// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/TransformerEditor.h"

#include "tests/support/LiveAudio.h"
#include "tests/support/MessageLoop.h"
#include "tests/support/Pictures.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
/** A playing processor with its editor, as in a host. */
struct OpenEditor
{
    explicit OpenEditor (Edition edition) : processor (edition), audio (processor) { open(); }
    ~OpenEditor() { close(); }

    void open() { editor.reset (dynamic_cast<TransformerEditor*> (processor.createEditorAndMakeActive())); }

    void close()
    {
        processor.editorBeingDeleted (editor.get());
        editor.reset();
    }

    TransformerProcessor processor;
    LiveAudio audio;
    std::unique_ptr<TransformerEditor> editor;
};

class TransformerEditorTest : public testing::TestWithParam<Edition>
{
protected:
    juce::String name() const { return identityOf (GetParam()).modeWord; }
};
} // namespace

TEST_P (TransformerEditorTest, drawsItselfAtAllSizes)
{
    OpenEditor open (GetParam());
    auto& processor = open.processor;
    processor.addLayer();

    for (const auto& [layer, engine] : { std::pair { 0, "lpf" }, { 0, "phaser" }, { 0, "chorus" }, { 1, "parametriceq" }, { 1, "flanger" } })
        processor.addEngine (layer, engine);

    const juce::Point opened (open.editor->getWidth(), open.editor->getHeight());

    for (const auto& [size, dimensions] :
         { std::pair { "smallest", juce::Point (1, 1) }, { "default", opened }, { "largest", juce::Point (9999, 9999) } })
    {
        PictureSheet sheet ("editor_" + name() + "_" + size);
        open.editor->setBoundsConstrained ({ dimensions.x, dimensions.y });

        for (const float level : { 0.0f, 0.5f })
        {
            open.audio.setLevel (level);
            runMessagesFor (400);
            sheet.add (*open.editor, open.editor->getWidth(), open.editor->getHeight());
        }
    }
}

INSTANTIATE_TEST_SUITE_P (Editions, TransformerEditorTest, testing::Values (Edition::instrument, Edition::effect));
