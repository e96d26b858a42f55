#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/interfaces/file_sources.h"
#include "engine/interfaces/quillet_lib.h"

namespace tovan::ferrow {

/// Where the next files of a project go. Which disc it had last does not tell that.
struct ProjectDisc {
    /// The disc image that the project is on, where discs are images; empty for none.
    std::u16string image;
    /// The name that the disc has.
    std::u16string label;
    /// What its user calls the disc to which the project has added; empty for none.
    std::u16string continued;
    /// Whether the next files go to that one. Else they go to a new disc, unless its user says
    /// otherwise when they are recorded.
    bool isLoaded = false;
};

/// What a data disc's project holds, as it is saved: a line of UTF-16 for each part, whose fields
/// are separated by tabs. The suite's paths have no control characters.
struct ProjectFile {
    /// What the disc is to be called from its next recording on; empty when it keeps its name, and
    /// for a new one that its user has not named.
    std::u16string label;
    std::u16string bootImage;
    BootImageType bootType = BIT_None;
    ProjectDisc disc;
    /// What the continued disc has beside the project's own files.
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
