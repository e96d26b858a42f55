/*
 * Turns seconds into minutes and seconds, without hours: 3725 becomes 62:05.
 */
#include "plugins/framework/disc_time.h"

#include "platform/base/format.h"

namespace tovan::plugin {

std::u16string FormatMinutesSeconds(LONG seconds) {
    return format(u"%d:%02d", seconds / 60, seconds % 60);
}

}  // namespace tovan::plugin
