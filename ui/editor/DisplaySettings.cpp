// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/DisplaySettings.h"

#include "plugin/GlobalSettings.h"
#include "processor/TransformerProcessor.h"
#include "theme/EditorAlerts.h"
#include "ui/editor/GlobalConfigPanel.h"

namespace halcyne
{

namespace
{
/** The display parameters of a synthesiser; 0 always follows the user's settings. */
struct PatchChoice
{
    // Both enums start at 1, because 0 means that the patch has no wish.
    enum Background
    {
        nebula = 1,
        photos = 2
    };

    enum ModPanel
    {
        shown = 1,
        hidden = 2
    };

    int background = 0;
    // Counts only when the background is photos.
    int photoSet = 0;
    int modPanel = 0;
};

// Takes the first synthesiser layer with a valid allocation; later ones have no say. Without one,
// all choices stay 0.
PatchChoice readPatchChoice (TransformerProcessor& processor)
{
    // Held until the values are read, since source refers into the patch itself.
    const juce::ScopedLock structureLock (processor.getNotifier().getStructureLock());
    const auto& patch = processor.getPatch();

    for (int i = 0; i < patch.getNumLayers(); ++i)
    {
        const auto& source = patch.getLayer (i).source;

        if (source.from.type != SourceType::synthesiser || ! source.allocation.isValid())
            continue;

        const auto read = [&] (const char* id) {
            const int slot = source.allocation.slotOf (id);
            // Descriptors count from the allocation's start: slot 37 with start 32 uses descriptor
            // 5. An id without a slot reads as 0.
            return slot < 0 ? 0
                            : juce::roundToInt (source.allocation.descriptors[(size_t) (slot - source.allocation.start)].fromNormalised (
                                processor.getHostParameters().poolValue (slot)));
        };

        return { read ("synth_bg_mode"), read ("synth_bg_photoset"), read ("synth_mod_panel") };
    }

    return {};
}
} // namespace

DisplaySettings::DisplaySettings (TransformerProcessor& p, GlobalSettings& s) : processor (p), settings (s) {}

// Defined here, where GlobalConfigPanel is a complete type that unique_ptr can delete.
DisplaySettings::~DisplaySettings() = default;

// Starts from the user's settings and replaces only what the patch asks for. When it asks for the
// nebula, photoSet still holds the user's own set.
DisplaySettings::Choice DisplaySettings::find() const
{
    const auto patch = readPatchChoice (processor);
    Choice choice { settings.getBgSpace(), settings.getBgPhotoSet(), settings.getModPanel() };

    if (patch.background == PatchChoice::nebula)
        choice.showsNebula = true;

    if (patch.background == PatchChoice::photos)
    {
        choice.showsNebula = false;
        choice.photoSet = patch.photoSet;
    }

    if (patch.modPanel != 0)
        choice.showsModPanel = patch.modPanel == PatchChoice::shown;

    return choice;
}

void DisplaySettings::showDialog (EditorAlerts& alerts, DesignSystem& theme)
{
    if (panel == nullptr)
        panel = std::make_unique<GlobalConfigPanel> (theme, settings);

    panel->refreshFromSettings(); // another instance may have changed them

    auto dialog = alerts.make ("Display Settings", {});
    // The dialog gets a bare pointer; the panel stays owned here and is used again next time.
    dialog->addCustomComponent (panel.get());
    // One button answers both keys, as the panel has already stored each choice and nothing is
    // left to cancel.
    dialog->addButton ("SAVE", 0, juce::KeyPress (juce::KeyPress::returnKey), juce::KeyPress (juce::KeyPress::escapeKey));
    alerts.show (std::move (dialog));
}

} // namespace halcyne
