// SPDX-License-Identifier: AGPL-3.0-or-later
// A small VST3 host: loads a module and does what the options ask, in a fixed order.
#include "Description.h"
#include "EditorPicture.h"
#include "PatchText.h"
#include "Performance.h"

#include <iostream>

namespace
{
// Turns the command line into calls on one plug-in instance. main parses the words into Options,
// and run builds the Performance before the instance, which is created with its rate and block
// size. State, patch and single parameters are applied before anything is played or shown, so the
// later steps see their effect. Trouble in a helper is thrown as a Failure, which main prints and
// turns into exit code 1.
std::unique_ptr<juce::AudioPluginInstance> load (const juce::File& bundle, double rate, int blockSize)
{
    juce::VST3PluginFormat format;
    juce::OwnedArray<juce::PluginDescription> found;
    format.findAllTypesForFile (found, bundle.getFullPathName());

    if (found.isEmpty())
        throw Failure { "No VST3 plug-in in " + bundle.getFullPathName() };

    juce::String error;
    // Only the first plug-in found in the module is started.
    auto plugin = format.createInstanceFromDescription (*found.getFirst(), rate, blockSize, error);

    if (plugin == nullptr)
        throw Failure { "The plug-in did not start: " + error };

    return plugin;
}

void setParameter (juce::AudioPluginInstance& plugin, const juce::String& assignment)
{
    // Splits at the last "=", so a parameter's name may contain one: "A=B=0.5" sets "A=B" to 0.5.
    const auto name = assignment.upToLastOccurrenceOf ("=", false, false);

    for (auto* parameter : plugin.getParameters())
        if (parameter->getName (128) == name)
        {
            parameter->setValue (assignment.fromLastOccurrenceOf ("=", false, false).getFloatValue());
            return;
        }

    throw Failure { "No parameter is called \"" + name + "\"" };
}

void loadState (juce::AudioPluginInstance& plugin, const juce::File& file)
{
    juce::MemoryBlock state;

    if (! file.loadFileAsData (state))
        throw Failure { "Cannot read " + file.getFullPathName() };

    plugin.setStateInformation (state.getData(), static_cast<int> (state.getSize()));
}

void saveState (juce::AudioPluginInstance& plugin, const juce::File& file)
{
    juce::MemoryBlock state;
    plugin.getStateInformation (state);

    if (! file.replaceWithData (state.getData(), state.getSize()))
        throw Failure { "Cannot write " + file.getFullPathName() };
}

void run (const Options& options)
{
    // Comes before the Performance, as fileFrom resolves names against the current folder. The
    // module's path was resolved earlier, in the Options constructor, so this does not move it.
    if (const auto folder = options["--folder"]; folder.isNotEmpty() && ! fileFrom (folder).setAsCurrentWorkingDirectory())
        throw Failure { "There is no folder " + folder };

    const Performance performance (options);
    const auto plugin = load (options.getModule(), performance.getRate(), performance.getBlockSize());

    if (options.has ("--load-state"))
        loadState (*plugin, fileFrom (options["--load-state"]));

    if (options.has ("--patch"))
        applyPatchText (*plugin, options["--patch"]);

    // Follows the state and the patch, since both restore a whole state and could undo a value set
    // before them.
    for (const auto& assignment : options.getAll ("--set"))
        setParameter (*plugin, assignment);

    if (options.has ("--render"))
        performance.render (*plugin, fileFrom (options["--render"]));

    if (options.has ("--editor"))
        performance.loopDuring (*plugin, [&] { photographEditor (*plugin, options); });

    // Saved after playing and the editor, so it holds what those changed too.
    if (options.has ("--save-state"))
        saveState (*plugin, fileFrom (options["--save-state"]));

    if (options.has ("--info"))
        std::cout << juce::JSON::toString (describe (*plugin, options.getModule(), options.has ("--unused"))) << std::endl;
}
} // namespace

int main (int argc, char* argv[])
{
    const juce::StringArray words (const_cast<const char**> (argv + 1), argc - 1);

    if (words.isEmpty() || words.contains ("--help"))
    {
        std::cout << Options::usage;
        return words.isEmpty() ? 1 : 0;
    }

    // Lives outside the try block, so the plug-in in run is gone before the framework shuts down.
    const juce::ScopedJuceInitialiser_GUI framework;

    try
    {
        run (Options (words));
        return 0;
    }
    catch (const Failure& failure)
    {
        std::cerr << failure.message << std::endl;
        return 1;
    }
}
