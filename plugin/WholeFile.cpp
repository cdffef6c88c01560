// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/WholeFile.h"

namespace halcyne
{

namespace
{
// Replaces files in one step, so that a reader meets the old content or the new. writeWholeFile()
// resolves links, removes stale leftovers and lets the caller fill a temporary file beside the
// target, and only a complete one is renamed over it. The temporary lies in the target's own
// folder because a rename cannot cross file systems.
constexpr const char* unfinishedExtension = ".tmp";

juce::File followLinks (const juce::File& file)
{
    std::error_code error;
    // Fails for a file that does not exist yet, and then the path is used as given.
    const auto path = std::filesystem::canonical (pathOf (file), error).u8string();
    return error ? file : juce::File (juce::String::fromUTF8 (path.c_str()));
}

/** What a host left that was killed while it wrote a file of this name. A recent one may be another instance's at work. */
void deleteUnfinishedCopies (const juce::File& folder, const juce::String& name)
{
    const auto longAgo = juce::Time::getCurrentTime() - juce::RelativeTime::hours (1);

    for (const auto& file : folder.findChildFiles (juce::File::findFiles, false, juce::String ("*") + unfinishedExtension))
        if (file.getFileName().startsWith (name + ".") && file.getLastModificationTime() < longAgo)
            file.deleteFile();
}

bool writeNewFile (const juce::File& file, const std::function<bool (juce::OutputStream&)>& write)
{
    // The stream would append to an existing file, so the name must be new. It closes on return,
    // before the rename, which Windows could otherwise refuse.
    juce::FileOutputStream out (file);

    if (! out.openedOk() || ! write (out))
        return false;

    // Buffered bytes may fail only now, so the status is read after this.
    out.flush();
    return out.getStatus().wasOk();
}

/** The framework would delete the target first where this fails. */
bool renameOver (const juce::File& file, const juce::File& target)
{
    std::error_code error;
    std::filesystem::rename (pathOf (file), pathOf (target), error);
    return ! error;
}
} // namespace

std::filesystem::path pathOf (const juce::File& file)
{
    // As char8_t the bytes are taken as UTF-8; plain char would mean the local code page on
    // Windows.
    return reinterpret_cast<const char8_t*> (file.getFullPathName().toRawUTF8());
}

bool isRegularFile (const juce::File& file)
{
    std::error_code error;
    return std::filesystem::is_regular_file (pathOf (file), error);
}

juce::String shortenFileName (juce::String name, const juce::String& ending)
{
    constexpr size_t mostBytes = 255;

    // Counts bytes but drops whole characters, so none is split. An ending of 37 bytes leaves 218
    // for the name.
    while (name.isNotEmpty() && name.getNumBytesAsUTF8() + ending.getNumBytesAsUTF8() > mostBytes)
        name = name.dropLastCharacters (1);

    return name;
}

bool writeWholeFile (const juce::File& file, const std::function<bool (juce::OutputStream&)>& write)
{
    const auto target = followLinks (file);
    const auto folder = target.getParentDirectory();
    const auto ending = "." + juce::Uuid().toString() + unfinishedExtension, name = shortenFileName (target.getFileName(), ending);
    // Joined as text because, outside Windows, getChildFile() takes a name that starts with "~"
    // for an absolute path.
    const juce::File unfinished (juce::File::addTrailingSeparator (folder.getFullPathName()) + name + ending);
    deleteUnfinishedCopies (folder, name);

    if (writeNewFile (unfinished, write) && renameOver (unfinished, target))
        return true;

    unfinished.deleteFile();
    return false;
}

} // namespace halcyne
