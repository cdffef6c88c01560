// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/EditorView.h"

#include "plugin/services/StateValues.h"

namespace halcyne
{

namespace
{
/** An element of the editor's view: one attribute for each value of it. */
template <typename Value>
struct ViewAttribute
{
    const char* name;
    // Names a field rather than one view's value, so that the same table serves to write and to
    // read whichever view is passed.
    std::atomic<Value> EditorView::*value;
    // For an element that is there but lacks this attribute. An element missing as a whole is
    // readView()'s matter.
    Value whenMissing;
};

constexpr ViewAttribute<int> windowSize[] { { "width", &EditorView::width, 0 }, { "height", &EditorView::height, 0 } };
constexpr ViewAttribute<int> visualiserView[] { { "view", &EditorView::visualiserView, 0 } };
constexpr ViewAttribute<int> focusedEngine[] { { "layer", &EditorView::focusedLayer, 0 },
                                               { "slot", &EditorView::focusedSlot, 0 } };
// The fallbacks repeat the defaults in EditorView, so an element without "xfm" shows the
// transformer. Change both together.
constexpr ViewAttribute<bool> visualiserButtons[] { { "in", &EditorView::showsInput, false },
                                                    { "out", &EditorView::showsOutput, false },
                                                    { "xfm", &EditorView::showsTransformer, true },
                                                    { "full", &EditorView::fullscreen, false },
                                                    { "bg", &EditorView::showsBackdrop, true } };

template <typename Attributes>
void writeView (juce::ValueTree& state, const char* type, const Attributes& attributes, const EditorView& view)
{
    juce::ValueTree element (type);

    for (const auto& attribute : attributes)
        element.setProperty (attribute.name, (view.*attribute.value).load(), nullptr);

    // This adds without replacing, while readView() takes the first child of a type; the state
    // should therefore hold no such element yet.
    state.appendChild (element, nullptr);
}

// These two overloads let readView() serve both kinds of table: the type of whenMissing picks the
// right one.
int readValue (const juce::var& value, int whenMissing)
{
    return readInt (value, whenMissing);
}

bool readValue (const juce::var& value, bool whenMissing)
{
    return readBool (value, whenMissing);
}

/** Leaves the view as it is when the element is missing. */
template <typename Attributes>
void readView (const juce::ValueTree& state, const char* type, const Attributes& attributes, EditorView& view)
{
    if (const auto element = state.getChildWithName (type); element.isValid())
        for (const auto& attribute : attributes)
            (view.*attribute.value).store (readValue (element[attribute.name], attribute.whenMissing));
}
} // namespace

void writeEditorView (juce::ValueTree& state, const EditorView& view)
{
    // A size of 0 means that no editor was open yet. Without the element, a reader keeps the size
    // it has.
    if (view.width > 0 && view.height > 0)
        writeView (state, "WindowSize", windowSize, view);

    writeView (state, "VisualiserView", visualiserView, view);
    writeView (state, "FocusedEngine", focusedEngine, view);
    writeView (state, "VisualiserButtons", visualiserButtons, view);
}

void readEditorView (const juce::ValueTree& state, EditorView& view)
{
    // Unlike the other values, this one doesn't survive a project that leaves it out: the
    // visualiser closes. It has to come before the reading, which would otherwise be undone.
    view.visualiserView = 0;
    readView (state, "WindowSize", windowSize, view);
    readView (state, "VisualiserView", visualiserView, view);
    readView (state, "FocusedEngine", focusedEngine, view);
    readView (state, "VisualiserButtons", visualiserButtons, view);
}

} // namespace halcyne
