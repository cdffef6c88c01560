// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/ui/ModulationInspectorRow.h"

namespace halcyne
{

/** The popup in which a knob's routes are seen, shaped, copied and removed, and new ones are added. */
class ModulationInspectorComponent final : public juce::Component
{
public:
    /** The knob that it belongs to. */
    struct Target
    {
        int slot = -1;
        juce::String name;
        bool takesVoiceSources = false; // as only the synthesiser's parameters do
    };

    static constexpr int width = 344;

    ModulationInspectorComponent (ModulationEngine&, DesignSystem&, const Target&);
    ~ModulationInspectorComponent() override;

    std::function<void()> onClose;
    std::function<void()> onRoutesChanged;

    /** Shows the patch's routes as they are now. The version tells whether any was edited since the last time. */
    void showRoutes (const std::vector<ModulationRoute>&, juce::uint32 version);

    /** True while one of its menus is open. */
    static bool isMenuOpen() { return getCurrentlyModalComponent() != nullptr; }

    bool keyPressed (const juce::KeyPress&) override;
    void paint (juce::Graphics&) override;
    void resized() override;

private:
    /** Closes the inspector at a press outside of it. */
    struct OutsidePress final : juce::MouseListener
    {
        explicit OutsidePress (ModulationInspectorComponent& i) : inspector (i) {}
        ~OutsidePress() override { juce::Desktop::getInstance().removeGlobalMouseListener (this); }
        void mouseDown (const juce::MouseEvent&) override;

        ModulationInspectorComponent& inspector;
    };

    void addHeaderButton (juce::TextButton&, std::function<void()> onClick);
    void flash (juce::TextButton&);
    void rebuildRows (const std::vector<ModulationRoute>&);
    bool showsTheseRoutes (const std::vector<ModulationRoute>&) const;
    void addChosenSource();
    void dismiss();
    int getRowsHeight() const;

    ModulationEngine& engine;
    DesignSystem& theme;
    const Target target;
    juce::TextButton copyButton { "COPY" }, pasteButton { "PASTE" };
    std::vector<std::unique_ptr<ModulationInspectorRow>> rows;
    juce::ComboBox addSourceBox;
    juce::uint32 shownVersion = 0;
    juce::DropShadower shadow { { juce::Colours::black.withAlpha (0.9f), 22, { 0, 5 } } };
    OutsidePress outsidePress { *this };

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (ModulationInspectorComponent)
};

} // namespace halcyne
