// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/wavetables/WaveTableFolders.h"

#include "plugin/ProductFolder.h"

#include <filesystem>
#include <map>
#include <set>

namespace halcyne
{

namespace
{
// Finds the WAV files below the factory and user folders and derives the names that a menu shows.
// FolderScan fills one map, keyed by relative path, for both roots in turn; each file becomes an
// entry whose categories come from its folders and whose display name comes from its own name
// without the pack's tag. The map's entries are then sorted without regard to case. The helpers
// here work on text alone and don't touch the disk.
juce::String collapseDoubleSpaces (juce::String text)
{
    // One pass isn't enough: four spaces become two, and then one.
    while (text.contains ("  "))
        text = text.replace ("  ", " ");

    return text;
}

juce::String capitaliseWordsIfNoCapitals (const juce::String& text)
{
    // One capital anywhere means that somebody chose the spelling: "fat bass" becomes "Fat Bass",
    // but "fat Bass" stays.
    if (text != text.toLowerCase())
        return text;

    auto words = juce::StringArray::fromTokens (text, " ", "");
    words.removeEmptyStrings();

    for (auto& word : words)
        word = word.substring (0, 1).toUpperCase() + word.substring (1);

    return words.joinIntoString (" ");
}

/** Packs tend to name the size of their frames in their folders. */
juce::String makeCategory (const juce::String& folder)
{
    auto text = folder.replaceCharacter ('_', ' ');
    int cut = text.indexOfIgnoreCase ("in 2048");

    if (cut < 0)
        cut = text.indexOfIgnoreCase (" samples-per-frame");

    // A cut at 0 would leave no name, so such a folder keeps its text. "Basic_Shapes in 2048"
    // becomes "Basic Shapes".
    if (cut > 0)
        text = text.substring (0, cut);

    return collapseDoubleSpaces (text.replaceCharacter (',', ' ')).trim();
}

/** A few capitals before a pack's name, which its files repeat. */
juce::String findTag (const juce::String& topFolder)
{
    const auto word = topFolder.upToFirstOccurrenceOf (" ", false, false).trim();
    // Digits pass as capitals, so "808 Drums" has the tag "808". A folder of a single word can be
    // a tag as a whole.
    return word.length() >= 2 && word.length() <= 5 && word == word.toUpperCase() ? word : juce::String();
}

// With the tag "ABC", "ABC_fat_bass_free" loses "free", then the tag, and ends as "Fat Bass". The
// tag has to go before the capitals are looked at, or its own would stop the rest from getting
// any.
juce::String makeWaveTableDisplayName (const juce::String& fileName, const juce::String& tag)
{
    auto text = fileName.replaceCharacter ('_', ' ');
    // Refuses to leave a blank name, so a file called just "ABC" or "free" keeps its name.
    const auto shortenTo = [&text] (const juce::String& rest) { text = rest.containsNonWhitespaceChars() ? rest : text; };

    if (text.trimEnd().endsWithIgnoreCase ("free"))
        shortenTo (text.trimEnd().dropLastCharacters (4).trimEnd());

    text = collapseDoubleSpaces (text);

    if (tag.isNotEmpty() && text.startsWithIgnoreCase (tag))
        shortenTo (text.substring (tag.length()).trimCharactersAtStart (" -"));

    return capitaliseWordsIfNoCapitals (text.trim());
}

/** Collects the files below one root. Links are followed, but no folder is entered twice. */
class FolderScan
{
public:
    using Files = std::map<juce::String, WaveTableEntry>;

    FolderScan (Files& filesToFill, bool isUserFolder) : files (filesToFill), isUser (isUserFolder) {}

    void scan (const juce::File& root)
    {
        // Links come last, so that a folder which has a place of its own is known by that.
        for (scanFolder (root, {}); ! links.empty();)
        {
            // Taken out of the map before its folder is scanned, as that may add further links.
            // The loop ends because a folder that was visited adds nothing more.
            const auto link = links.extract (links.begin());
            scanFolder (link.mapped(), link.key());
        }
    }

private:
    bool isFirstVisit (const juce::File& folder)
    {
        std::error_code error;
        // The path with all links resolved, so that one folder reached in two ways counts as one
        // and a link to a parent can't go round for ever. A folder that can't be resolved is
        // skipped.
        const auto real = std::filesystem::canonical (reinterpret_cast<const char8_t*> (folder.getFullPathName().toRawUTF8()), error);
        return ! error && visited.insert (real).second;
    }

    void scanFolder (const juce::File& folder, const juce::String& prefix)
    {
        if (! folder.isDirectory() || ! isFirstVisit (folder))
            return;

        // Doesn't descend by itself, because each folder has to pass isFirstVisit() and links have
        // to wait.
        for (const auto& item : juce::RangedDirectoryIterator (folder, false, "*", juce::File::findFilesAndDirectories))
        {
            const auto file = item.getFile();
            const auto path = prefix + file.getFileName();

            if (item.isDirectory() && file.isSymbolicLink())
                links.emplace (path + "/", file);
            else if (item.isDirectory())
                scanFolder (file, path + "/");
            else if (path.endsWithIgnoreCase (".wav"))
                files.insert_or_assign (path, WaveTableEntry::make (file, path, isUser));
        }
    }

    Files& files;
    const bool isUser;
    // Belongs to one scan, so a folder that both roots lead to is entered once for each.
    std::set<std::filesystem::path> visited;
    std::map<juce::String, juce::File> links;
};
} // namespace

WaveTableFolders WaveTableFolders::standard()
{
    const auto user = getProductFolder (juce::File::userApplicationDataDirectory);
    return { getProductFolder (juce::File::commonApplicationDataDirectory).getChildFile ("WaveTables"),
             user.getChildFile ("WaveTables"),
             user.getChildFile ("WaveTableCache") };
}

WaveTableEntry WaveTableEntry::make (const juce::File& file, const juce::String& relativePath, bool isUser)
{
    auto folders = juce::StringArray::fromTokens (relativePath, "/", "");
    folders.removeEmptyStrings();
    // Drops the file's name: "Packs/Bass/Fat.wav" leaves "Packs" and "Bass". A file directly in
    // the root has no categories and no tag.
    folders.remove (folders.size() - 1);

    juce::StringArray categories;

    for (const auto& folder : folders)
        categories.add (makeCategory (folder));

    return { file, relativePath, makeWaveTableDisplayName (file.getFileNameWithoutExtension(), findTag (folders[0])), categories, isUser };
}

std::vector<WaveTableEntry> scanWaveTableFolders (const WaveTableFolders& folders)
{
    FolderScan::Files files;
    // The user's folder must come second, because a later file replaces an earlier one with the
    // same path.
    FolderScan (files, false).scan (folders.factory);
    FolderScan (files, true).scan (folders.user);

    std::vector<WaveTableEntry> entries;

    for (auto& [path, entry] : files)
        entries.push_back (std::move (entry));

    // Paths that differ only in case keep the map's order, so the result is the same each time.
    std::ranges::stable_sort (entries, [] (const auto& a, const auto& b) { return a.relativePath.compareIgnoreCase (b.relativePath) < 0; });
    return entries;
}

} // namespace halcyne
