/*
 * Lets threads into libisofs one at a time and turns its error codes into exceptions. One mutex
 * serves the process, and a flag per thread tells whether that thread holds it, so turns nest: an
 * IsoTurn locks or unlocks only where it changes that state, and its destructor puts back what it
 * found.
 */
#include "outside/recorder/data/iso_library.h"

#include <mutex>
#include <utility>

#include "outside/recorder/base/failure.h"

namespace tovan::recorder {
namespace {

/// Gives whether this thread has held the turn before.
bool holdTurn(bool holds) {
    static std::mutex turn;
    thread_local bool held = false;
    if (holds != held) holds ? turn.lock() : turn.unlock();
    return std::exchange(held, holds);
}

void startIsoLibrary() {
    static std::once_flag started;
    // If iso_init() fails, the exception leaves the flag unset, and the next call tries again.
    std::call_once(started, [] {
        checkIso(iso_init(), Result::notPossible);
        char never[] = "NEVER";
        char nothing[] = "";
        char letters[] = "UTF-8";
        iso_set_msgs_severities(never, never, nothing);
        iso_set_local_charset(letters, 0);
    });
}

}  // namespace

IsoTurn::IsoTurn(bool holds) : held_(holdTurn(holds)) {}

IsoTurn::~IsoTurn() {
    holdTurn(held_);
}

IsoImagePointer newIsoImage(Result onFailure) {
    startIsoLibrary();
    IsoImage* image = nullptr;
    const IsoTurn turn;
    checkIso(iso_image_new("", &image), onFailure);
    return IsoImagePointer(image);
}

void releaseIsoImage(IsoImage* image) {
    const IsoTurn turn;
    iso_image_unref(image);
}

void releaseIsoNode(IsoNode* node) {
    const IsoTurn turn;
    iso_node_unref(node);
}

int checkIso(int code, Result result) {
    if (code < 0) throw Failure(result, iso_error_to_msg(code));
    return code;
}

}  // namespace tovan::recorder
