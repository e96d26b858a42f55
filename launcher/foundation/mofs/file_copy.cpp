#include "launcher/foundation/mofs/file_copy.h"

#include <set>

#include "platform/base/last_error.h"
#include "platform/base/text.h"
#include "platform/system/file_details.h"
#include "platform/system/files.h"

namespace tovan::launcher::mofs {
namespace {

constexpr std::size_t kLongestName = 80;

[[noreturn]] void throwLastError(const FileSpec& spec) {
    ThrowFileError(NTFS_DIR_ENTRY().mapWin32Error(GetLastError(), true), spec);
}

/// The host tells "a" from "A" and our paths do not: the second copy would replace the first.
void refuseNamesakes(std::span<const FileSpec> children) {
    std::set<Text> names;
    for (const FileSpec& child : children) {
        if (!names.insert(toLower(child.GetName())).second) ThrowFileError(kNameExists, child);
    }
}

class Copier {
  public:
    Copier(const FileSpec& source, std::span<std::byte> buffer, bool checksSpace,
           TovanStatus* status)
        : top_(DriveToDriveRoot(source.GetPath())),
          buffer_(buffer.empty() ? ownBuffer_ : buffer),
          checksSpace_(checksSpace),
          status_(status ? *status : ownStatus_) {}

    void copyFile(const FileSpec& source, const FileSpec& destination) {
        protectSource(destination);
        const bool hasForks =
            source.GetVolumeFlags() & destination.GetVolumeFlags() & kResourceForks;
        const std::uint64_t size =
            source.GetLogicalSize() + (hasForks ? source.GetResourceSize() : 0);
        if (status_.GetTotal() == 0) status_.SetTotal(size);
        if (status_.GetStatusText().empty()) {
            status_.SetStatusText(AbbreviateMiddle(source.GetName(), kLongestName));
        }
        if (checksSpace_ && size > destination.GetFreeSpace()) {
            ThrowFileError(kDiskFull, destination);
        }

        ReplacementFile replacement(destination.GetPath());
        if (!replacement || !replacement.file().close()) throwLastError(destination);
        const FileSpec copy(replacement.path());
        CopyFork(copy, source, 0);
        // An empty one too, or that of the file that is replaced would stay.
        if (hasForks) CopyFork(copy, source, OpenFile::resourceFork);
        copy.CopyInfoFrom(source);
        copy.SetAttributes(copy.GetAttributes() & ~kLocked);
        if (!replacement.commit(ReplacementFile::Flush::later)) throwLastError(destination);
    }

    void copyFolder(const FileSpec& source, const FileSpec& destination) {
        protectSource(destination);
        if (status_.GetTotal() == 0) status_.SetTotal(source.GetTreeSize(true));
        const std::vector<FileSpec> children = source.children();
        refuseNamesakes(children);
        if (!destination.ExistsOnDisk()) destination.CreateDirectory();
        if (destination.IsFile()) ThrowFileError(kNotAFolder, destination);
        for (const FileSpec& child : children) {
            const FileSpec target = destination.GetChild(child.GetName());
            // It would lead the copy out of the destination.
            if (target.IsAlias()) target.Delete();
            if (child.IsAlias()) {
                copyAlias(child, target);
            } else if (child.IsDirectory()) {
                copyFolder(child, target);
            } else {
                copyFile(child, target);
            }
        }
    }

  private:
    void protectSource(const FileSpec& destination) const {
        if (liesWithin(DriveToDriveRoot(destination.GetPath()), top_)) {
            ThrowFileError(kParameterError, destination);
        }
    }

    static void copyAlias(const FileSpec& source, const FileSpec& destination) {
        if (!copyLink(source.GetPath(), destination.GetPath())) throwLastError(destination);
    }

    void CopyFork(const FileSpec& destination, const FileSpec& source, unsigned fork) {
        OpenFile from = source.Open(OpenFile::forReading | fork);
        OpenFile to = destination.Open(OpenFile::forWriting | fork);
        to.SetEof(0);
        while (const std::size_t count = from.Read(buffer_)) {
            status_.SetCurrent(status_.GetCurrent() + count);
            to.Write(buffer_.first(count));
        }
        to.Close();
    }

    Text top_;
    std::array<std::byte, 1024> ownBuffer_{};
    std::span<std::byte> buffer_;
    bool checksSpace_;
    TovanStatus ownStatus_;
    TovanStatus& status_;
};

}  // namespace

void CopyFile(const FileSpec& source, const FileSpec& destination, std::span<std::byte> buffer,
              bool checksSpace, TovanStatus* status) {
    Copier(source, buffer, checksSpace, status).copyFile(source, destination);
}

void CopyTree(const FileSpec& source, const FileSpec& destination, std::span<std::byte> buffer,
              bool checksSpace, TovanStatus* status) {
    if (source.IsFile()) return CopyFile(source, destination, buffer, checksSpace, status);
    Copier(source, buffer, checksSpace, status).copyFolder(source, destination);
}

}  // namespace tovan::launcher::mofs
