// SPDX-License-Identifier: AGPL-3.0-or-later
#include "resources/Pictures.h"
#include "tools/paint/Picture.h"
#include "tools/paint/PictureStore.h"

#include <filesystem>
#include <fstream>
#include <future>
#include <iostream>
#include <random>

namespace fs = std::filesystem;

namespace halcyne::paint
{

static constexpr float jpegQuality = 0.95f;

/** Every picture, with the code that paints it among its inputs. */
static Pictures allPictures()
{
    using namespace resources::pictures;
    const auto backdropSize = std::to_string (backdropWidth) + "x" + std::to_string (backdropHeight);
    Pictures all;

    for (const auto& [group, file] : { std::pair { topologyBackdrops(), "TopologyBackdrops.cpp" },
                                       { inspireBackdrops(), "InspireBackdrops.cpp" },
                                       { spaceBackdrops(), "SpaceBackdrops.cpp" },
                                       { enginePictures(), "EnginePictures.cpp" },
                                       { presetPictures(), "PresetPictures.cpp" },
                                       { panelPictures(), "PanelPictures.cpp" } })
    {
        const auto code = PictureStore::readCode (fs::path (HALCYNE_PAINTER_CODE) / file);

        for (const auto& picture : group)
            all.push_back ({ picture.name, picture.paint, code + backdropSize + std::to_string (jpegQuality) + picture.inputs });
    }

    return all;
}

static void write (const juce::Image& image, const fs::path& path)
{
    juce::MemoryOutputStream stream;
    juce::JPEGImageFormat jpeg;
    juce::PNGImageFormat png;
    jpeg.setQuality (jpegQuality);

    auto& format = path.extension() == ".png" ? static_cast<juce::ImageFileFormat&> (png) : jpeg;
    format.writeImageToStream (image, stream);

    std::ofstream file (path, std::ios::binary);
    file.write (static_cast<const char*> (stream.getData()), (std::streamsize) stream.getDataSize());

    if (! file.flush())
        throw std::runtime_error ("cannot write " + path.string());
}

/** Paints the pictures whose name holds the text, unless the store has them. The list of their names is written last, as a
    sign that all is done. */
static void paintInto (const fs::path& folder, const std::string& wanted, const std::optional<PictureStore>& store)
{
    fs::create_directories (folder);
    std::string names;
    std::future<void> writing;

    for (const auto& picture : allPictures())
    {
        if (picture.name.find (wanted) == std::string::npos)
            continue;

        const auto path = folder / picture.name;
        names += picture.name + "\n";

        if (store.has_value() && store->fetch (picture.inputs, path))
            continue;

        const auto image = picture.paint();

        // One core writes the file while all of them paint the next picture.
        if (writing.valid())
            writing.get();

        writing = std::async (std::launch::async,
                              [image, path, &store, inputs = picture.inputs] {
                                  write (image, path);

                                  if (store.has_value())
                                      store->keep (inputs, path);
                              });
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

/** Arguments: the folder to paint into, then either the folders for a copy and for the store, or "--only" and a part of the names. */
int main (int argc, char* argv[])
{
    const std::vector<std::string> arguments (argv + 1, argv + argc);

    if (arguments.empty())
    {
        std::cerr << "usage: halcyne_painter FOLDER [COPY STORE | --only NAME]\n";
        return 2;
    }

    try
    {
        using namespace halcyne::paint;

        if (arguments.size() < 3 || arguments[1] == "--only")
        {
            paintInto (arguments[0], arguments.size() < 3 ? "" : arguments[2], {});
            return 0;
        }

        const PictureStore store (arguments[2]);
        paintInto (arguments[0], "", store);
        keepCopy (arguments[0], arguments[1]);
        store.tidy();
    }
    catch (const std::exception& error)
    {
        std::cerr << error.what() << "\n";
        return 1;
    }
}
