/*
 * Derives a 64-bit version from a hash of the content for projects and for other files up to 1
 * MiB, and from size and write time for the rest.
 */
#include "launcher/projects/content_version.h"

#define XXH_INLINE_ALL
#include <xxhash.h>

#include "launcher/projects/task_file.h"
#include "platform/system/file_stamp.h"
#include "platform/system/files.h"

namespace tovan::launcher {
namespace {

/// A playlist or a job file, but no disc image.
constexpr std::uint64_t kMostOfOthers = 1 << 20;

/// An emptied file is no empty project.
ContentVersion checksum(std::span<const std::byte> content, bool isProject) {
    // The flag becomes seed 1 or 0, so empty content hashes differently for a project and for
    // another file.
    return XXH3_64bits_withSeed(content.data(), content.size(), isProject);
}

}  // namespace

ContentVersion versionOf(std::u16string_view file) {
    const auto stamp = stampOf(file);
    if (!stamp) return 0;
    const bool isProject = TaskFile::isOne(file);
    const auto content = isProject || stamp->bytes <= kMostOfOthers ? readFile(file) : std::nullopt;
    // Also the way out when the content could not be read.
    if (!content) return stamp->bytes ^ stamp->lastWrite;
    // Leaving out the header makes the result equal to versionWithData for a file that holds just
    // the rest of the project.
    return checksum(std::span(*content).subspan(isProject ? TaskFile::kHeaderSize : 0), isProject);
}

ContentVersion versionWithData(std::u16string_view data) {
    const auto content = readFile(data);
    return content ? checksum(*content, true) : 0;
}

}  // namespace tovan::launcher
