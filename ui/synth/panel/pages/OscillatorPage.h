// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/synth/panel/binding/SynthControlSet.h"
#include "ui/synth/panel/pages/SynthPage.h"

namespace halcyne
{

/** The controls of one stage of one oscillator, under a title in its colour. Places are in the page area's design pixels. */
class OscillatorPage : public SynthPage
{
public:
    void refresh() final;
    void paint (juce::Graphics&) final;
    void resized() final;

protected:
    using Place = juce::Rectangle<float>;

    OscillatorPage (SynthPanelContext&, int oscillator, const juce::String& title);

    juce::String idOf (const juce::String& suffix) const { return SynthPanelParameters::oscillatorId (oscillator, suffix); }
    BoundSynthParam parameter (const juce::String& suffix) const { return context.parameters[idOf (suffix)]; }

    HCSlider& addKnob (const juce::String& suffix, const juce::String& caption, float x, float y, float size = 44.0f);

    template <typename Widget>
    Widget& put (Widget& widget, Place place)
    {
        places.emplace_back (&widget, place);
        return widget;
    }

    /** It is hidden and dimmed with its control. */
    void addCaption (const juce::Component& control, const juce::String& text, Place, juce::Justification = juce::Justification::centred);

    SynthPanelContext& context;
    const int oscillator;
    SynthControlSet controls { context, *this };

    static constexpr float captionHeight = 13.0f;

private:
    struct Caption
    {
        const juce::Component& control;
        juce::String text;
        Place place;
        juce::Justification justification;
        float alpha = 1.0f;
    };

    juce::Point<float> getScale() const;

    const juce::String title;
    std::vector<std::pair<juce::Component*, Place>> places;
    std::vector<Caption> captions;
};

/** Has such a page for each oscillator, and shows that of the selected one. */
template <typename Page>
class OscillatorPages final : public SynthPage
{
public:
    explicit OscillatorPages (SynthPanelContext& c) : context (c), pages { { { c, 0 }, { c, 1 }, { c, 2 } } }
    {
        for (auto& page : pages)
            addChildComponent (page);
    }

    void refresh() override
    {
        auto& selected = pages[(size_t) context.selectedOscillator];

        for (auto& page : pages)
            page.setVisible (&page == &selected);

        selected.refresh();
    }

    void resized() override
    {
        for (auto& page : pages)
            page.setBounds (getLocalBounds());
    }

private:
    const SynthPanelContext& context;
    PerOscillator<Page> pages;
};

} // namespace halcyne
