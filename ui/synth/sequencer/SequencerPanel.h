// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

class NamedFiles;
class ParameterDrag;
class SynthSource;
class TransformerProcessor;

/** The values are those that a project stores. */
enum class SequencerPageKind
{
    sequencer = 1,
    ziduraze = 2
};

/** All that a page needs of its synthesiser and of the editor. It outlives the page, and none of it is empty. */
struct SequencerPageContext
{
    SynthSource& synth;
    TransformerProcessor& processor;
    NamedFiles& files;

    /** The synthesiser's parameters, each in its own unit. */
    std::function<float (const juce::String& id)> paramReader {};
    std::function<void (const juce::String& id, float value)> paramWriter {};
    std::function<std::unique_ptr<ParameterDrag> (const juce::String& id)> startDrag {};

    /** Marks the patch as changed. */
    std::function<void()> onChanged {};

    /** Whether Ziduraze plays an oscillator, 0..2. Giving it one takes that from the sequencers. */
    std::function<bool (int oscillator)> starRouteReader {};
    std::function<void (int oscillator, bool isOn)> starRouteWriter {};

    /** Sequencer 1 or 2 has taken an oscillator, which the others lose. */
    std::function<void (int sequencerNumber, int oscillator)> onOscRouteClaimed {};
};

/** Each page says here which it is, in its own file:
    @code const RegisteredSequencerPage registration (SequencerPageKind::sequencer, makeSequencerPage<SequencerPage>); @endcode */
struct RegisteredSequencerPage
{
    using Maker = std::unique_ptr<juce::Component> (*) (const SequencerPageContext&);

    RegisteredSequencerPage (SequencerPageKind kind, Maker maker) { makerOf (kind) = maker; }

    static Maker& makerOf (SequencerPageKind) noexcept;
};

template <typename Page>
std::unique_ptr<juce::Component> makeSequencerPage (const SequencerPageContext& context)
{
    return std::make_unique<Page> (context);
}

/** The frame over the visualiser in which one synthesiser shows its step sequencers or its Ziduraze. */
class SequencerPanel final : public juce::Component
{
public:
    SequencerPanel (SequencerPageContext, SequencerPageKind);

    SynthSource& getSynth() const noexcept { return context.synth; }
    SequencerPageKind getPageKind() const noexcept { return kind; }

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    const SequencerPageContext context;
    const SequencerPageKind kind;
    std::unique_ptr<juce::Component> page;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (SequencerPanel)
};

} // namespace halcyne
