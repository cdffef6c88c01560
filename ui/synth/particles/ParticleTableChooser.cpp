// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/particles/ParticleTableChooser.h"

#include "ui/synth/particles/ParticleColours.h"
#include "ui/synth/WaveTableMenu.h"

namespace halcyne
{

namespace
{
// Lets the user pick the particles' table from a menu or with arrows, where RANDOM, the built-in
// shapes and the library's tables form one row of numbers. The menu and the arrows each shift that
// row to a base of their own and shift it back before calling choose, which writes the parameter.
// A watch on the parameter repaints the box, so a change made elsewhere shows too.
constexpr int itemOfTable0 = 2; // the menu's ids follow the tables, and RANDOM has the first
}

ParticleTableChooser::ParticleTableChooser (ParticlePanelContext& contextToUse) : context (contextToUse)
{
    selector.useCustomMenu = [] { return true; };
    selector.getCustomText = [this] { return context.getTableName(); };
    selector.openCustomMenu = [this] (juce::Component&) { showMenu(); };

    arrows.getCount = [this] { return 1 + numBuiltInParticleTables + context.library.getNumTables(); };
    // The arrows count from 0, so RANDOM is step 0 and built-in table 0 is step 1.
    arrows.getIndex = [this] { return context.getTable() - randomParticleTable; };
    arrows.setIndex = [this] (int step) { choose (step + randomParticleTable); };

    context.controls.watch ("table", [this] (float) { selector.repaint(); });
}

void ParticleTableChooser::choose (int table)
{
    context.engine.getTablePaths().resolve ({}, table); // a table that was missing is no longer waited for
    context.set ("table", (float) table);
    selector.repaint(); // it may have had the missing one's number
}

void ParticleTableChooser::showMenu()
{
    const int current = context.getTable();
    const auto colour = particleColours::chosenItem;
    juce::PopupMenu menu, simple;

    for (int table = 0; table < numBuiltInParticleTables; ++table)
        addChoiceToMenu (simple, itemOfTable0 + table, getBuiltInParticleTableName (table), table == current, colour);

    addChoiceToMenu (menu, itemOfTable0 + randomParticleTable, "RANDOM  (a different table per particle)", current < 0, colour);
    addFolderToMenu (menu, "SIMPLE", std::move (simple), juce::isPositiveAndBelow (current, numBuiltInParticleTables), colour);
    addWaveTablesToMenu (menu,
                         context.library.buildMenuTree(),
                         context.getLibraryIndex(),
                         itemOfTable0 + numBuiltInParticleTables,
                         colour);

    menu.showMenuAsync (juce::PopupMenu::Options().withTargetComponent (selector),
                        [this, box = juce::Component::SafePointer (&selector)] (int item) {
                            // Item 0 means the menu was dismissed. The menu outlives showMenu, so
                            // the box, a member of the chooser, tells whether the chooser still
                            // exists. Item 1 gives table -1, which is RANDOM.
                            if (box != nullptr && item > 0)
                                choose (item - itemOfTable0);
                        });
}

} // namespace halcyne
