// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <filesystem>
#include <optional>
#include <string>

namespace halcyne::paint
{

/** Keeps painted pictures, for all checkouts of one user, each under a fingerprint of what it was made from.

    The store is only ever a short cut: whatever goes wrong in it, the picture is painted.
*/
class PictureStore
{
public:
    explicit PictureStore (std::filesystem::path folderToUse) : folder (std::move (folderToUse)) {}

    /** The text of one of the painter's files, and of all of them that it uses. */
    static std::string readCode (const std::filesystem::path& file);

    /** Copies the picture made from these inputs to the file. False where there is none. */
    bool fetch (const std::string& inputs, const std::filesystem::path& file) const;
    void keep (const std::string& inputs, const std::filesystem::path& file) const;

    /** Removes what nobody has asked for in a month. */
    void tidy() const;

private:
    std::filesystem::path placeOf (const std::string& inputs, const std::filesystem::path& file) const;

    const std::filesystem::path folder;
};

} // namespace halcyne::paint
