#include "outside/recorder/data/iso_library.h"

#include <mutex>

#include "outside/recorder/base/failure.h"

namespace tovan::recorder {

void startIsoLibrary() {
    static std::once_flag started;
    std::call_once(started, [] {
        checkIso(iso_init(), Result::notPossible);
        char never[] = "NEVER";
        char nothing[] = "";
        char letters[] = "UTF-8";
        iso_set_msgs_severities(never, never, nothing);
        iso_set_local_charset(letters, 0);
    });
}

int checkIso(int code, Result result) {
    if (code < 0) throw Failure(result, iso_error_to_msg(code));
    return code;
}

}  // namespace tovan::recorder
