#pragma once

#include "engine/interfaces/quillet_lib.h"
#include "plugins/framework/task_host.h"

namespace tovan::ferrow {

/// What a disc is called, and what the disc labeler prints of it.
struct DiscLabel {
    /// Lets the user design a label for a disc with those files. `categories` are told in place of
    /// how many files and folders there are.
    void launchLabeler(const plugin::TaskHost& host, Quillet::IFileContainerQv& files,
                       std::optional<std::u16string_view> categories) const;

    std::u16string volume;
    std::u16string description;
};

}  // namespace tovan::ferrow
