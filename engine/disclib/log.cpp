#include "engine/disclib/log.h"

#include <mutex>
#include <tuple>

#include "engine/builds.h"
#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/base/time.h"
#include "platform/system/files.h"

namespace tovan::engine {
namespace {

std::mutex writing;
File file;

}  // namespace

void openLog(std::u16string_view folder) {
    const std::scoped_lock lock(writing);
    file = File(std::u16string(folder) + u'\\' + std::u16string(Build::name) + u".log",
                Access::write, Share::read, Disposition::createAlways);
}

void writeLog(std::u16string_view text) {
    const std::scoped_lock lock(writing);
    if (!file) return;
    const SYSTEMTIME now = GetLocalTime();
    const std::string line =
        toUtf8(format(u"[%04d-%02d-%02d %02d:%02d:%02d]: %s\r\n", now.year, now.month, now.day,
                      now.hour, now.minute, now.second, text));
    // A log that cannot be written must not stop the work.
    std::ignore = file.write(std::as_bytes(std::span(line)));
}

}  // namespace tovan::engine
