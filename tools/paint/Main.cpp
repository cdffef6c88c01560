// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tools/paint/Picture.h"

#include <filesystem>
#include <fstream>
#include <future>
#include <iostream>
#include <random>

namespace fs = std::filesystem;

namespace halcyne::paint
{

static Pictures allPictures()
{
    Pictures all;

    for (const auto& group :
         { topologyBackdrops(), inspireBackdrops(), spaceBackdrops(), enginePictures(), presetPictures(), panelPictures() })
        all.insert (all.end(), group.begin(), group.end());

    return all;
}

static void write (const juce::Image& image, const fs::path& path)
{
    juce::MemoryOutputStream stream;
    juce::JPEGImageFormat jpeg;
    juce::PNGImageFormat png;
    jpeg.setQuality (0.95f);

    auto& format = path.extension() == ".png" ? static_cast<juce::ImageFileFormat&> (png) : jpeg;
    format.writeImageToStream (image, stream);

    std::ofstream file (path, std::ios::binary);
    file.write (static_cast<const char*> (stream.getData()), (std::streamsize) stream.getDataSize());

    if (! file.flush())
        throw std::runtime_error ("cannot write " + path.string());
}

/** Paints the pictures whose name holds the text. The list of their names is written last, as a sign that all is done. */
static void paintInto (const fs::path& folder, const std::string& wanted)
{
    fs::create_directories (folder);
    std::string names;
    std::future<void> writing;

    for (const auto& picture : allPictures())
        if (picture.name.find (wanted) != std::string::npos)
        {
            const auto image = picture.paint();
            names += picture.name + "\n";

            // One core writes the file while all of them paint the next picture.
            if (writing.valid())
                writing.get();

            writing = std::async (std::launch::async, [image, path = folder / picture.name] { write (image, path); });
        }

    if (writing.valid())
        writing.get();

    std::ofstream (folder / "list.txt") << names;
}

/** Leaves a copy for other checkouts. Only the latest few are kept. */
static void keepCopy (const fs::path& folder, const fs::path& copy)
{
    constexpr std::size_t mostCopies = 4;
    std::error_code ignored;
    const auto unfinished = fs::path (copy).concat ("." + std::to_string (std::random_device {}()));

    fs::remove_all (unfinished, ignored);
    fs::create_directories (copy.parent_path(), ignored);
    fs::copy (folder, unfinished, ignored);
    fs::rename (unfinished, copy, ignored); // fails when somebody else was faster
    fs::remove_all (unfinished, ignored);

    std::vector<fs::directory_entry> copies (fs::directory_iterator (copy.parent_path(), ignored), {});
    std::sort (copies.begin(), copies.end(),
               [&] (auto& a, auto& b) { return a.last_write_time (ignored) > b.last_write_time (ignored); });

    for (auto i = mostCopies; i < copies.size(); ++i)
        fs::remove_all (copies[i], ignored);
}

} // namespace halcyne::paint

/** Arguments: the folder to paint into, then either the folder for a copy or "--only" and a part of the names. */
int main (int argc, char* argv[])
{
    const std::vector<std::string> arguments (argv + 1, argv + argc);

    if (arguments.empty())
    {
        std::cerr << "usage: halcyne_painter FOLDER [COPY | --only NAME]\n";
        return 2;
    }

    try
    {
        const bool isSelection = arguments.size() > 2 && arguments[1] == "--only";
        halcyne::paint::paintInto (arguments[0], isSelection ? arguments[2] : "");

        if (arguments.size() == 2)
            halcyne::paint::keepCopy (arguments[0], arguments[1]);
    }
    catch (const std::exception& error)
    {
        std::cerr << error.what() << "\n";
        return 1;
    }
}
