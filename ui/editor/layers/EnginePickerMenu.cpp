// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/layers/EnginePickerMenu.h"

namespace halcyne
{

namespace
{
// Offers the registered engines in a popup panel, sorted into sections, and passes on the one
// picked. Adding and replacing differ in the hint, the first id and the extra delete choice; both
// build their sections with makeEnginePickerSections() and hand over to show(). An engine's menu
// id is the first id plus its index in the registry's list, and the callbacks subtract to get back
// to the engine. The list must therefore keep its order while a menu is open.
constexpr int deleteId = 1;
constexpr int firstAddId = 1;
// Leaves room below it for deleteId, which shares the menu with these ids. The add menu has no
// delete choice, so 1 can be an engine there.
constexpr int firstReplaceId = 100;

bool usesMachineLearning (const TransformerInfo& type)
{
    static constexpr std::array ids { "ronn", "rave", "neuralamp", "tapesim" };
    return std::ranges::any_of (ids, [&] (const auto* id) { return type.id == id; });
}

/** The catalogue sets dashes off with two blanks. */
juce::String tidyDescription (const juce::String& description)
{
    return description.replace ("  -  ", " - ").replace ("  ", " ").trim();
}

const std::vector<TransformerInfo>& getTypes() { return TransformerRegistry::instance().getInfos(); }
} // namespace

std::vector<EnginePickerSection> makeEnginePickerSections (const std::vector<TransformerInfo>& types,
                                                           int firstMenuId,
                                                           const std::function<bool (const juce::String&)>& fits)
{
    std::vector<EnginePickerSection> sections { { "SINGLE SOURCE - DSP", juce::Colour (0xff4aa8ff), {} },
                                                { "SINGLE SOURCE - ML", juce::Colour (0xffb18cff), {} },
                                                { "DUAL SOURCE - DSP", juce::Colour (0xff3fd49a), {} },
                                                { "DUAL SOURCE - ML", juce::Colour (0xffffaa3c), {} } };

    // Counts on across the sections in registry order, before the sorting, so the third type gets
    // 3 when adding and 102 when replacing, wherever it ends up.
    for (auto menuId = firstMenuId; const auto& type : types)
    {
        // The sections stand in the order of this sum: an engine that accepts a modifier and uses
        // machine learning goes to 2 + 1 = 3, the last one.
        auto& section = sections[(type.acceptsModifier ? 2u : 0u) + (usesMachineLearning (type) ? 1u : 0u)];
        section.entries.push_back ({ menuId++, type.name, tidyDescription (type.description), type.colour, fits (type.id) });
    }

    // Empty sections may go only now, as the loop above finds them by position.
    std::erase_if (sections, [] (const auto& section) { return section.entries.empty(); });

    for (auto& section : sections)
        std::stable_sort (section.entries.begin(), section.entries.end(), [] (const auto& a, const auto& b) {
            // Names that differ only in case count as equal and keep their registry order, as the
            // sort is stable.
            return a.name.compareIgnoreCase (b.name) < 0;
        });

    return sections;
}

//==============================================================================
void EnginePickerMenu::showToAdd (juce::Component& anchor,
                                  const std::function<bool (const juce::String&)>& fits,
                                  EngineChosen engineChosen)
{
    Request request { makeEnginePickerSections (getTypes(), firstAddId, fits), "Click an engine to add it to this layer" };

    show (anchor, std::move (request), [engineChosen = std::move (engineChosen)] (int choice) {
        engineChosen (getTypes()[(size_t) (choice - firstAddId)].id);
    });
}

void EnginePickerMenu::showToReplace (juce::Component& anchor,
                                      bool canDelete,
                                      EngineChosen engineChosen,
                                      std::function<void()> deleteChosen)
{
    Request request { makeEnginePickerSections (getTypes(), firstReplaceId, [] (auto&) { return true; }),
                      "Click an engine to replace this one with it",
                      deleteId,
                      canDelete };

    show (anchor,
          std::move (request),
          [engineChosen = std::move (engineChosen), deleteChosen = std::move (deleteChosen)] (int choice) {
              // Tested first, since 1 - 100 is no index into the list.
              if (choice == deleteId)
                  deleteChosen();
              else
                  engineChosen (getTypes()[(size_t) (choice - firstReplaceId)].id);
          });
}

void EnginePickerMenu::show (juce::Component& anchor, Request request, std::function<void (int)> onChosen)
{
    // Shared by the panel and the callback, because this function has returned by the time
    // something is picked. 0 stands for no choice.
    auto choice = std::make_shared<int> (0);

    juce::PopupMenu menu;
    menu.setLookAndFeel (&look);
    // The whole panel is a single menu item with the id 1, so the menu's result does not tell
    // which engine was picked; choice carries that.
    menu.addCustomItem (1,
                        std::make_unique<EnginePickerPanel> (
                            theme, std::move (request.sections), request.hint, request.deleteId, request.canDelete, choice),
                        nullptr,
                        "Engines");
    menu.showMenuAsync (juce::PopupMenu::Options().withTargetComponent (anchor),
                        [choice, onChosen = std::move (onChosen), safeAnchor = juce::Component::SafePointer (&anchor)] (int result) {
                            // Without the anchor there is another patch, or no editor at all.
                            if (result != 0 && *choice != 0 && safeAnchor != nullptr)
                                onChosen (*choice);
                        });
}

} // namespace halcyne
