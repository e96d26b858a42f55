/*
 * Keeps one log file for the process, behind a mutex that guards the file and the last line
 * written. Opening picks the file and empties it if it has grown too long; after that, each line
 * is stamped with local time and appended as UTF-8. Lines are dropped while no file is open.
 */
#include "engine/disclib/log.h"

#include <mutex>
#include <tuple>
#include <utility>

#include "engine/builds.h"
#include "platform/base/debug.h"
#include "platform/base/format.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/base/time.h"
#include "platform/shell/special_folders.h"
#include "platform/system/files.h"
#include "platform/system/folders.h"

namespace tovan::engine {
namespace {

constexpr std::uint64_t kLongestLog = 1 << 20;

struct Log {
    std::mutex writing;
    File file;
    /// A drive that fails again and again says the same each time.
    std::u16string last;

    Log() { addTroubleLog(writeLog); }
    ~Log() { removeTroubleLog(writeLog); }
};
Log log;

File openToAppend(const std::u16string& path) {
    File file(path, Access::write, Share::read, Disposition::openAlways);
    // The size is checked only here, so a log may pass 1048576 bytes during a run and is emptied
    // at the next opening.
    if (file.size().value_or(0) > kLongestLog) file.resize(0);
    file.seek(0, File::From::end);
    return file;
}

}  // namespace

void openLog(std::u16string_view folder) {
    const std::u16string path = joinPath(folder, std::u16string(Build::name) + u".log");
    const std::scoped_lock lock(log.writing);
    // Closes the old file first: it is shared for reading only, so opening the same path again
    // would fail while it is held.
    log.file = File();
    log.file = openToAppend(path);
}

void openLog() {
    {
        // The lock ends with this block, since the other overload takes the same mutex, which is
        // not recursive.
        const std::scoped_lock lock(log.writing);
        if (log.file) return;
    }
    std::u16string folder = SHGetFolderPath(CSIDL_APPDATA);
    for (const std::u16string_view name : {u"Zembo", u"Mavelin"}) {
        folder = joinPath(folder, name);
        CreateDirectory(folder);
    }
    openLog(folder);
}

void writeLog(std::u16string_view text) {
    const std::scoped_lock lock(log.writing);
    // Without a file the exchange is not reached, so a dropped line does not count as the last
    // one.
    if (!log.file || std::exchange(log.last, text) == text) return;
    const SYSTEMTIME now = GetLocalTime();
    const std::string line =
        toUtf8(format(u"[%04d-%02d-%02d %02d:%02d:%02d]: %s\r\n", now.year, now.month, now.day,
                      now.hour, now.minute, now.second, text));
    // A log that cannot be written must not stop the work.
    std::ignore = log.file.write(std::as_bytes(std::span(line)));
}

}  // namespace tovan::engine
