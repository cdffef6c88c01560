// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tools/paint/PictureStore.h"

#include <juce_core/juce_core.h>

#include <fstream>
#include <random>
#include <set>

namespace fs = std::filesystem;

namespace halcyne::paint
{

// Gathers the text of a source file with all it includes from tools/paint, and keeps finished
// pictures in a folder under names made from their inputs. The fetch and keep methods find their
// place through placeOf, so a picture is found again only by the same inputs text and file name.
// Both leave file system failures in an error code: fetch then answers false and keep goes on
// quietly, while readCode throws when it gathers nothing.
static void appendCode (const fs::path& file, std::set<fs::path>& seen, std::string& code)
{
    constexpr std::string_view include = "#include \"tools/paint/";

    // A path counts as seen before it is read, so headers that include one another come to an end
    // and each text goes in once.
    if (! seen.insert (file).second)
        return;

    std::ifstream stream (file);

    for (std::string line; std::getline (stream, line);)
    {
        code += line;

        if (line.starts_with (include))
        {
            // What is left between the prefix and the last quote, such as Canvas.h, is looked up
            // beside the including file.
            auto used = file.parent_path() / line.substr (include.size(), line.rfind ('"') - include.size());
            appendCode (used, seen, code);
            // This changes used itself, so the header has to be read first. A file that does not
            // open adds no text.
            appendCode (used.replace_extension (".cpp"), seen, code); // where there is one
        }
    }
}

std::string PictureStore::readCode (const fs::path& file)
{
    std::set<fs::path> seen;
    std::string code;
    appendCode (file, seen, code);

    if (code.empty())
        throw std::runtime_error ("cannot read " + file.string());

    return code;
}

fs::path PictureStore::placeOf (const std::string& inputs, const fs::path& file) const
{
    const auto fingerprint = juce::String::toHexString (juce::String::fromUTF8 (inputs.c_str()).hashCode64());
    return folder / (fingerprint.toStdString() + "-" + file.filename().string());
}

bool PictureStore::fetch (const std::string& inputs, const fs::path& file) const
{
    std::error_code error;
    const auto place = placeOf (inputs, file);
    // Renews the time by which tidy judges age, so pictures still in use stay. If there is no such
    // picture this fails quietly, and the copy below answers false.
    fs::last_write_time (place, fs::file_time_type::clock::now(), error);
    return fs::copy_file (place, file, fs::copy_options::overwrite_existing, error);
}

void PictureStore::keep (const std::string& inputs, const fs::path& file) const
{
    // Under another name until it is whole, since others may be looking for it.
    std::error_code error;
    const auto place = placeOf (inputs, file);
    // The random ending keeps two runs that store the same picture from writing into one file.
    const auto unfinished = fs::path (place).concat ("." + std::to_string (std::random_device {}()));
    fs::create_directories (folder, error);

    if (fs::copy_file (file, unfinished, error))
        fs::rename (unfinished, place, error);

    // After a successful rename nothing is left under this name. Otherwise this clears away the
    // partial copy.
    fs::remove (unfinished, error);
}

void PictureStore::tidy() const
{
    std::error_code error;
    // A chrono month is a twelfth of the mean Gregorian year, about 30.4 days.
    const auto oldest = fs::file_time_type::clock::now() - std::chrono::months (1);

    for (const auto& entry : fs::directory_iterator (folder, error))
        if (entry.last_write_time (error) < oldest)
            fs::remove (entry, error);
}

} // namespace halcyne::paint
