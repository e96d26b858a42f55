#include "platform/shell/copy_tree.h"

#include <sys/stat.h>

#include <algorithm>
#include <filesystem>
#include <vector>

#include "platform/base/last_error.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/folders.h"
#include "platform/system/free_names.h"
#include "platform/system/host_files.h"
#include "platform/system/paths.h"

namespace tovan {
namespace {

namespace fs = std::filesystem;

bool look(const fs::path& path, struct stat& status) {
    return stat(path.c_str(), &status) == 0;
}

bool isFolder(const std::u16string& path) {
    return GetFileAttributes(path).value_or(0) & FILE_ATTRIBUTE_DIRECTORY;
}

/// The last name of the path; of a whole drive its letter.
std::u16string_view nameOf(std::u16string_view source) {
    return split(source, u"\\:").back();
}

class TreeCopy {
  public:
    TreeCopy(std::u16string_view folder, const CopyDecisions& decisions) : decisions_(decisions) {
        // A folder that holds the target would grow as long as it is being copied.
        const fs::path target = toHostPath(folder);
        for (fs::path around = target; !around.empty(); around = around.parent_path()) {
            enter(around);
            if (around == around.root_path()) break;
        }
    }

    bool copyInto(std::u16string_view folder, std::span<const std::u16string> sources) {
        FreeNames names;
        for (const std::u16string& source : sources) {
            if (!cancelled_) copy(source, joinPath(folder, names.take(nameOf(source))));
        }
        return complete_ && !cancelled_;
    }

    bool copyTo(std::span<const CopyPlace> places) {
        for (const CopyPlace& place : places) {
            if (cancelled_) break;
            if (place.source.empty())
                makeFolder(place.target);
            else
                copy(place.source, place.target);
        }
        return complete_ && !cancelled_;
    }

  private:
    void makeFolder(const std::u16string& folder) {
        attempt(folder, [&] { return isFolder(folder) || CreateDirectory(folder); });
    }

    void copy(const std::u16string& source, const std::u16string& target) {
        DWORD attributes = 0;
        const bool found = attempt(source, [&] {
            const auto known = GetFileAttributes(source);
            attributes = known.value_or(0);
            return known.has_value();
        });
        // There is nothing in a pipe or a socket that could be copied.
        if (!found || attributes & FILE_ATTRIBUTE_DEVICE) return;
        if (attributes & FILE_ATTRIBUTE_DIRECTORY)
            copyFolder(source, target);
        else
            copyFile(source, target);
    }

    void copyFolder(const std::u16string& source, const std::u16string& target) {
        std::vector<std::u16string> children;
        const bool ready = attempt(source, [&] {
            if (leadsBack(toHostPath(source), toHostPath(target))) {
                SetLastError(ERROR_CANT_RESOLVE_FILENAME);
                return false;
            }
            if (!isFolder(target) && !CreateDirectory(target)) return false;
            const std::vector<FileEntry> entries = FindFiles(joinPath(source, u"*"));
            for (const FileEntry& entry : entries) {
                if (entry.name != u"." && entry.name != u"..") {
                    children.push_back(joinPath(source, entry.name));
                }
            }
            return !entries.empty();
        });
        if (!ready) return;
        enter(toHostPath(source));
        copyInto(target, children);
        entered_.pop_back();
    }

    void copyFile(const std::u16string& source, const std::u16string& target) {
        using enum CopyDecisions::Existing;
        bool replaces = false;
        attempt(source, [&] {
            const auto old = GetFileAttributes(target);
            if (old && !(*old & FILE_ATTRIBUTE_DIRECTORY) && !replaces) {
                const auto decision = decisions_.existing(target);
                cancelled_ |= decision == cancel;
                if (decision != replace) return !cancelled_;
                replaces = true;
                SetFileAttributes(target, FILE_ATTRIBUTE_NORMAL);
            }
            return CopyFile(source, target, replaces, [&](std::uint64_t copied) {
                cancelled_ |= decisions_.progress && !decisions_.progress(source, copied);
                return !cancelled_;
            });
        });
    }

    /// Repeats a step until it succeeds or is given up.
    template <class Step>
    bool attempt(const std::u16string& source, Step step) {
        using enum CopyDecisions::Failure;
        while (!step()) {
            const auto decision = cancelled_ ? cancel : decisions_.failed(source, GetLastError());
            if (decision == retry) continue;
            cancelled_ |= decision == cancel;
            complete_ = false;
            return false;
        }
        return true;
    }

    void enter(const fs::path& folder) {
        struct stat status {};
        look(folder, status);
        entered_.push_back(status);
    }
    /// Whether the folder is its own target, or one that is being copied already.
    bool leadsBack(const fs::path& folder, const fs::path& target) const {
        struct stat own {};
        if (!look(folder, own)) return false;
        struct stat other {};
        return (look(target, other) && isSameFile(own, other)) ||
               std::ranges::any_of(
                   entered_, [&](const struct stat& around) { return isSameFile(around, own); });
    }

    const CopyDecisions& decisions_;
    std::vector<struct stat> entered_;
    bool complete_ = true;
    bool cancelled_ = false;
};

}  // namespace

bool copyInto(std::u16string_view folder, std::span<const std::u16string> sources,
              const CopyDecisions& decisions) {
    return TreeCopy(folder, decisions).copyInto(folder, sources);
}

bool copyTo(std::span<const CopyPlace> places, const CopyDecisions& decisions) {
    return TreeCopy(u"", decisions).copyTo(places);
}

}  // namespace tovan
