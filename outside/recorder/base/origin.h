#pragma once

#include <cstdint>
#include <filesystem>

#include "outside/recorder/base/failure.h"
#include "platform/base/types.h"

namespace tovan::recorder {

/// A file that is read, and the disk that had its folder when that began. Whoever has it open may
/// not notice that both are gone.
struct Origin {
    std::filesystem::path file;
    std::uint64_t disk = 0;
};
/// Waits for its disk.
Origin originOf(const std::filesystem::path& file);

/// Whether its folder has lost the disk.
bool isDiskGone(const Origin& origin);
/// Why a file cannot be read, whoever reads it: its disk is gone, or it is, or else what reading it
/// has `told`. So nobody calls a disk that was unplugged a failing one, nor its files deleted.
Result whyUnreadable(const Origin& origin, Result told);
/// The same as a failure that names the file.
Failure readingFailure(const Origin& origin, Result told);
void blame(const Origin& origin, Failure& failure);

/// What GetLastError() tells of a file that was opened, read or decoded.
Result resultAfter(DWORD error);
/// The same for HostFile::open(), by errno.
Result resultOfOpening(int error);

/// For a job that has failed, since it may take a moment: see awaitUnplugging().
void findCause(Failure& failure);

}  // namespace tovan::recorder
