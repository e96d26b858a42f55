#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/interfaces/file_sources.h"
#include "engine/interfaces/quillet_lib.h"

namespace tovan::ferrow {

/// What a data disc's project holds, as it is saved: a line of UTF-16 for each part, whose fields
/// are separated by tabs. The suite's paths have no control characters.
struct ProjectFile {
    std::u16string label;
    std::u16string bootImage;
    BootImageType bootType = BIT_None;
    /// The disc to which its next files go, where discs are images.
    std::u16string discImage;
    /// What its user calls the disc to which the project adds; empty for a new one.
    std::u16string continuedDisc;
    /// What that disc has beside the project's own files.
    std::vector<IFileSourcesQv::DiscFile> onlyOnDisc;
    std::vector<IFileSourcesQv::Place> places;
    std::vector<DiscEdit> discEdits;

    /// Nothing for a file of any other kind.
    static std::optional<ProjectFile> load(std::u16string_view path);
    [[nodiscard]] bool save(std::u16string_view path) const;

    void takeFrom(Quillet::IFileContainerQv& files);
    /// Into an empty container. Fails when some of them are gone, which recording tells one by one;
    /// with E_ABORT when nobody has waited for their disk, so that the project cannot be opened
    /// now.
    [[nodiscard]] HRESULT putInto(IFileSourcesQv& files) const;
};

}  // namespace tovan::ferrow
