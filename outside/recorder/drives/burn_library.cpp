#include "outside/recorder/drives/burn_library.h"

#include <libburn/libburn.h>

#include <cstdio>
#include <cstring>
#include <mutex>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/base/trace.h"

namespace tovan::recorder {

using namespace burn;

void startBurnLibrary() {
    static std::once_flag started;
    std::call_once(started, [] {
        if (!burn_initialize()) throw Failure(Result::notPossible, "libburn does not start");
        char quietly[] = "NEVER";
        char fromWarnings[] = "WARNING";
        char nothing[] = "";
        burn_msgs_set_severities(fromWarnings, quietly, nothing);
        burn_preset_device_open(1, 0, 0);
    });
}

UnitTrouble takeUnitTrouble() {
    UnitTrouble trouble;
    char any[] = "ALL";
    char text[BURN_MSGS_MESSAGE_LEN];
    char severity[80];
    int code = 0;
    int error = 0;
    while (burn_msgs_obtain(any, &code, text, &error, severity) > 0) {
        trace("libburn", text);
        trouble.text = text;
        // "SCSI error on write(16,16): [5 21 02] Illegal request. Invalid address for write."
        unsigned key = 0, asc = 0, ascq = 0;
        const char* const codes = std::strchr(text, '[');
        if (codes && std::sscanf(codes, "[%1x %2x %2x]", &key, &asc, &ascq) == 3) {
            constexpr std::uint8_t kWrite = 0x2A;
            constexpr std::uint8_t kRead = 0x28;
            const bool writing = std::strstr(text, "write") != nullptr;
            trouble.sense = {writing ? kWrite : kRead, static_cast<std::uint8_t>(key),
                             static_cast<std::uint8_t>(asc), static_cast<std::uint8_t>(ascq)};
        }
    }
    return trouble;
}

void throwTrouble(Result result) {
    const UnitTrouble trouble = takeUnitTrouble();
    throw Failure(result, trouble.text, trouble.sense);
}

}  // namespace tovan::recorder
