// SPDX-License-Identifier: AGPL-3.0-or-later
#include "bench/CpuTime.h"
#include "plugin/GlobalSettings.h"
#include "tests/support/Children.h"
#include "tests/support/LiveAudio.h"
#include "tests/support/MessageLoop.h"
#include "theme/FrameTimer.h"
#include "ui/editor/header/EditorHeader.h"
#include "ui/editor/layers/LayerContentComponent.h"

#include <benchmark/benchmark.h>

using namespace halcyne;

namespace
{
// Measures the editor from three sides: painting into an image, the processor time of a live
// window, and the delay of opening, editing and undoing. OpenEditor holds the effect with a chosen
// number of layers, TwoSynthesisers the instrument; both own a processor and its editor and close
// the editor before the processor goes. The live runs need a display and a running message loop,
// and take the difference between a stretch with the editor and one without. The other runs paint
// into software images.
constexpr int nebula = -1;
constexpr int photos = 0;

/** The effect with its editor, and four engines in each layer. */
struct OpenEditor
{
    OpenEditor (const benchmark::State& state, int photoSet)
    {
        const auto& types = TransformerRegistry::instance().getInfos();
        size_t type = 0;

        for (int layer = 0; layer < (int) state.range (0); ++layer)
        {
            if (layer > 0)
                processor.addLayer();

            // Goes round the registered engines, on from layer to layer, and starts again when
            // they run out. Eight layers take 32.
            for (int i = 0; i < 4; ++i)
                processor.addEngine (layer, types[type++ % types.size()].id);
        }

        // The settings are global and outlast this object. Both are set each time, before the
        // editor is made, so no run inherits the backdrop of the one before.
        auto& settings = GlobalSettings::instance (Edition::effect);
        settings.setBgSpace (photoSet == nebula);
        // The value for the nebula is -1, which is raised to 0 to remain a valid index.
        settings.setBgPhotoSet (juce::jmax (0, photoSet));

        editor.reset (processor.createEditorAndMakeActive());
        editor->setSize ((int) state.range (1), (int) state.range (2));
    }

    ~OpenEditor() { close(); }

    // The processor must hear of the editor's end before it is deleted. In runEditor this is
    // called twice, by the loop and by the destructor, and the second time the pointer is empty.
    void close()
    {
        processor.editorBeingDeleted (editor.get());
        editor.reset();
    }

    TransformerProcessor processor { Edition::effect };
    std::unique_ptr<juce::AudioProcessorEditor> editor;
};

/** All that lies over the backdrop, as it is painted each time the clouds have moved. */
void paintLayers (benchmark::State& state)
{
    OpenEditor open (state, nebula);
    juce::Image image (juce::Image::ARGB, open.editor->getWidth(), open.editor->getHeight(), true, juce::SoftwareImageType());
    juce::Graphics g (image);
    // Limits painting to a band in the middle: for a height of 964, the 361 rows from 356 on.
    g.reduceClipRegion (open.editor->getLocalBounds().withTrimmedTop (356).withTrimmedBottom (247));

    for (auto _ : state)
        open.editor->paintEntireComponent (g, false);
}

/** Counts how often the editor's own timer could run. */
struct FrameCounter
{
    // Declared before the timer, so that it is initialised before the callback can count. The
    // callback holds this, so the object must not be moved.
    int numFrames = 0;
    FrameTimer timer { [this] { ++numFrames; } };
};

/** The share of one core that all threads take while the messages run for a while. */
double measureProcess()
{
    const double cpu = getSeconds (CLOCK_PROCESS_CPUTIME_ID), start = getSeconds (CLOCK_MONOTONIC);
    runMessagesFor (4000);
    // One second of processor time in four seconds gives 0.25. Several busy threads can bring it
    // above 1.
    return (getSeconds (CLOCK_PROCESS_CPUTIME_ID) - cpu) / (getSeconds (CLOCK_MONOTONIC) - start);
}

/** Reports the share of one core that the open editor adds to the plug-in, in all its threads, and the frames in each
    second. It needs a display, such as tests/support/with-display gives. */
void runEditor (benchmark::State& state, float level, int photoSet)
{
    if (juce::Desktop::getInstance().getDisplays().displays.isEmpty())
    {
        state.SkipWithError ("there is no display");
        return;
    }

    OpenEditor open (state, photoSet);
    LiveAudio audio (open.processor);
    audio.setLevel (level);
    open.editor->addToDesktop (juce::ComponentPeer::windowHasTitleBar);
    open.editor->setVisible (true);
    // Lets the opening of the window pass before anything is measured.
    runMessagesFor (2500);

    for (auto _ : state)
    {
        // Built in place, as the timer's callback points into it.
        std::optional<FrameCounter> counter (std::in_place);
        const double start = getSeconds (CLOCK_MONOTONIC), withEditor = measureProcess();
        const double seconds = getSeconds (CLOCK_MONOTONIC) - start;
        state.SetIterationTime (seconds);
        state.counters["frames"] = counter->numFrames / seconds;

        // The counter goes first and then the editor, so the second measurement holds neither.
        // With 0.30 before and 0.08 after, the editor is charged with 0.22. Since the editor is
        // gone afterwards, the loop can run only once.
        counter.reset();
        open.close();
        state.counters["core"] = withEditor - measureProcess();
    }
}

/** The instrument with as many synthesisers as fit, in a window that shows both. */
struct TwoSynthesisers
{
    TwoSynthesisers()
    {
        processor.setLayerSourceWithDefaults (processor.addLayer(), { .type = SourceType::synthesiser });
        processor.getEditorView().width = screen.getWidth();
        processor.getEditorView().height = screen.getHeight();
    }

    ~TwoSynthesisers() { close(); }

    void open()
    {
        editor.reset (processor.createEditorAndMakeActive());
        editor->setSize (screen.getWidth(), screen.getHeight());
        paint();
    }

    void close()
    {
        processor.editorBeingDeleted (editor.get());
        editor.reset();
    }

    void paint()
    {
        juce::Graphics g (screen);
        editor->paintEntireComponent (g, false);
    }

    void edit (void (*change) (TransformerProcessor&))
    {
        // The state is saved before the change, which gives undo something to return to.
        processor.pushUndoState();
        change (processor);
        findChildren<LayerContentComponent> (*editor).front()->rebuildLayerStrips();
        paint();
    }

    void undo()
    {
        // Calls what a click on the button calls, so the editor's own part of undoing is timed
        // too.
        findChildren<EditorHeader> (*editor).front()->undoButton.onClick();
        paint();
    }

    juce::Image screen { juce::Image::ARGB, 1920, 1600, true, juce::SoftwareImageType() };
    TransformerProcessor processor { Edition::instrument };
    std::unique_ptr<juce::AudioProcessorEditor> editor;
};

void openTwoSynthesisers (benchmark::State& state)
{
    TwoSynthesisers stage;

    for (auto _ : state)
    {
        stage.open();
        stage.close();
        // Empties the image cache of what the closed editor used, so that the next opening can't
        // profit from it.
        juce::ImageCache::releaseUnusedImages();
    }
}

/** From the click to the picture, in milliseconds, for an edit and for its undoing. */
void editTwoSynthesisers (benchmark::State& state, void (*change) (TransformerProcessor&))
{
    TwoSynthesisers stage;
    stage.open();

    const auto measure = [&] (const char* name, const std::function<void()>& step) {
        // Times are added up and divided by the number of iterations in the report: ten edits of
        // 50 ms show as 50. The counters leave out the wait below, which the benchmark's own time
        // includes.
        state.counters[name].value += millisecondsFor (step);
        state.counters[name].flags = benchmark::Counter::kAvgIterations;
        runMessagesFor (2 * FrameTimer::frameMilliseconds); // what has left the patch is deleted
    };

    for (auto _ : state)
    {
        measure ("edit", [&] { stage.edit (change); });
        measure ("undo", [&] { stage.undo(); });
    }
}

void addFilter (TransformerProcessor& processor) { processor.addEngine (0, "lpf"); }
// The undo in each pass brings the layer back, so the next pass again has two.
void removeFirstLayer (TransformerProcessor& processor) { processor.removeLayer (0); }

void windows (benchmark::internal::Benchmark* benchmark)
{
    benchmark->ArgNames ({ "layers", "width", "height" })->Args ({ 1, 1300, 964 })->Args ({ 8, 1300, 964 })->Args ({ 8, 2500, 1500 });
}

void liveWindows (benchmark::internal::Benchmark* benchmark)
{
    windows (benchmark);
    // A single iteration, because runEditor closes its editor, and manual time, because it sets
    // the time itself.
    benchmark->Iterations (1)->UseManualTime();
}

BENCHMARK (openTwoSynthesisers)->Unit (benchmark::kMillisecond);
BENCHMARK_CAPTURE (editTwoSynthesisers, addFilter, addFilter)->Iterations (10)->Unit (benchmark::kMillisecond);
BENCHMARK_CAPTURE (editTwoSynthesisers, removeFirstLayer, removeFirstLayer)->Iterations (10)->Unit (benchmark::kMillisecond);
BENCHMARK (paintLayers)->Apply (windows)->Unit (benchmark::kMillisecond);
BENCHMARK_CAPTURE (runEditor, playingOverNebula, 0.5f, nebula)->Apply (liveWindows);
BENCHMARK_CAPTURE (runEditor, playingOverPhotos, 0.5f, photos)->Apply (liveWindows);
BENCHMARK_CAPTURE (runEditor, idleOverNebula, 0.0f, nebula)->Apply (liveWindows);
BENCHMARK_CAPTURE (runEditor, idleOverPhotos, 0.0f, photos)->Apply (liveWindows);
} // namespace
