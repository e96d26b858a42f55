/*
 * Finds out why a file could not be read, so that an unplugged disk is told from a deleted or
 * damaged file. originOf() notes the device under the file's folder, and the later checks compare
 * it with the device found there by then. Error codes from the host are turned into a Result here
 * as well.
 */
#include "outside/recorder/base/origin.h"

#include <algorithm>
#include <cerrno>

#include "outside/recorder/base/host_file.h"
#include "platform/base/last_error.h"
#include "platform/system/disk_look.h"
#include "platform/system/host_error.h"
#include "platform/system/mounts.h"

namespace tovan::recorder {

namespace {

namespace fs = std::filesystem;

/// A link in the music folder may lead to a song on a stick.
fs::path behindLinks(fs::path file) {
    // Links that lead in a circle end here.
    constexpr int kMostLinks = 40;
    std::error_code failed;
    for (int i = 0; i < kMostLinks && fs::is_symlink(fs::symlink_status(file, failed)); ++i)
        file = file.parent_path() / fs::read_symlink(file, failed);
    return file;
}

}  // namespace

Origin originOf(const fs::path& file) {
    const DiskLook look(file.native());
    // The folder is asked, not the file, so that deleting the file does not look like losing its
    // disk.
    return {file, diskWith(file.parent_path())};
}

bool isDiskGone(const Origin& origin) {
    // Once a mount is gone, diskWith() finds the disk beneath it or climbs to a parent on another
    // one, so the number differs.
    return originOf(origin.file).disk != origin.disk || lacksDevice(origin.disk);
}

Result whyUnreadable(const Origin& origin, Result told) {
    // The disk comes first, since files on a lost disk seem to be missing too.
    if (isDiskGone(origin)) return Result::diskGone;
    const DiskLook look(origin.file.native());
    std::error_code failed;
    if (fs::status(origin.file, failed).type() != fs::file_type::not_found) return told;
    return lacksItsDisk(behindLinks(origin.file)) ? Result::diskGone : Result::fileMissing;
}

Failure readingFailure(const Origin& origin, Result told) {
    Failure failure = Failure::whileReading(whyUnreadable(origin, told), origin.file);
    blame(origin, failure);
    return failure;
}

void blame(const Origin& origin, Failure& failure) {
    failure.file = origin.file;
    failure.disk = origin.disk;
}

Result resultAfter(DWORD error) {
    static constexpr std::pair<DWORD, Result> kReasons[] = {
        {ERROR_FILE_NOT_FOUND, Result::fileMissing},  {ERROR_PATH_NOT_FOUND, Result::fileMissing},
        {ERROR_ACCESS_DENIED, Result::fileForbidden}, {ERROR_FILE_ENCRYPTED, Result::fileProtected},
        {ERROR_NOT_SUPPORTED, Result::fileNotAudio},  {ERROR_INVALID_DATA, Result::fileDamaged},
    };
    const auto* const reason = std::ranges::find(kReasons, error, &std::pair<DWORD, Result>::first);
    return reason == std::end(kReasons) ? Result::readFailed : reason->second;
}

Result resultOfOpening(int error) {
    // HostFile::open() sets EINVAL for what is no regular file or block device.
    if (error == EINVAL) return Result::damagedImage;
    hostFailure(error);
    return resultAfter(GetLastError());
}

void findCause(Failure& failure) {
    // Only the vague result is looked into again, and a disk of 0 means that no origin was noted.
    if (failure.result != Result::readFailed || failure.disk == 0) return;
    const Origin origin{failure.file, failure.disk};
    const DiskLook look(origin.file.native());
    awaitUnplugging([&] {
        failure.result = whyUnreadable(origin, Result::readFailed);
        return failure.result != Result::readFailed;
    });
}

}  // namespace tovan::recorder
