// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/WholeFile.h"

namespace halcyne
{

namespace
{
constexpr const char* unfinishedExtension = ".tmp";

juce::File followLinks (const juce::File& file)
{
    std::error_code error;
    const auto path = std::filesystem::canonical (pathOf (file), error).u8string();
    return error ? file : juce::File (juce::String::fromUTF8 (path.c_str()));
}

/** What a host left that was killed while it wrote this file. A recent one may be another instance's at work. */
void deleteUnfinishedCopies (const juce::File& target)
{
    const auto longAgo = juce::Time::getCurrentTime() - juce::RelativeTime::hours (1);

    for (const auto& file :
         target.getParentDirectory().findChildFiles (juce::File::findFiles, false, juce::String ("*") + unfinishedExtension))
        if (file.getFileName().startsWith (target.getFileName() + ".") && file.getLastModificationTime() < longAgo)
            file.deleteFile();
}

bool writeNewFile (const juce::File& file, const std::function<bool (juce::OutputStream&)>& write)
{
    juce::FileOutputStream out (file);

    if (! out.openedOk() || ! write (out))
        return false;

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
    return reinterpret_cast<const char8_t*> (file.getFullPathName().toRawUTF8());
}

bool isRegularFile (const juce::File& file)
{
    std::error_code error;
    return std::filesystem::is_regular_file (pathOf (file), error);
}

bool writeWholeFile (const juce::File& file, const std::function<bool (juce::OutputStream&)>& write)
{
    const auto target = followLinks (file);
    const juce::File unfinished (target.getFullPathName() + "." + juce::Uuid().toString() + unfinishedExtension);
    deleteUnfinishedCopies (target);

    if (writeNewFile (unfinished, write) && renameOver (unfinished, target))
        return true;

    unfinished.deleteFile();
    return false;
}

} // namespace halcyne
