#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/interfaces/quillet_lib.h"

namespace tovan::ferrow {

/// What a data disc's project holds, as it is saved: a line of UTF-16 for each part, whose fields
/// are separated by tabs. The suite's paths have no control characters.
///
/// What an earlier session has recorded is on its disc, and no part of the project.
struct ProjectFile {
    struct Entry {
        std::u16string mediaPath;
        /// Empty for a folder.
        std::u16string source;

        friend bool operator==(const Entry&, const Entry&) = default;
    };

    std::u16string label;
    std::u16string bootImage;
    BootImageType bootType = BIT_None;
    /// Folders come before what they hold.
    std::vector<Entry> entries;

    /// Nothing for a file of any other kind.
    static std::optional<ProjectFile> load(std::u16string_view path);
    [[nodiscard]] bool save(std::u16string_view path) const;

    void takeFrom(Quillet::IFileContainerQv& files) { takeFrom(files, u"\\"); }
    /// Fails when some of them are gone, which recording tells one by one; with E_ABORT when nobody
    /// has waited for their disk, so that the project cannot be opened now.
    [[nodiscard]] HRESULT putInto(Quillet::IFileContainerQv& files) const;

    friend bool operator==(const ProjectFile&, const ProjectFile&) = default;

  private:
    void takeFrom(Quillet::IFileContainerQv& files, std::u16string_view folder);
};

}  // namespace tovan::ferrow
