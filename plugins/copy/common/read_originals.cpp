/*
 * Collects the discs that a copy was given as originals, and checks the disc in the recorder
 * against them before it may be erased. A disc that matches none, or that erasing would not make
 * usable, leads to the plain question. Otherwise the user is offered to erase it, and the answer
 * stays in mayBeErased_ until begin().
 */
#include "plugins/copy/common/read_originals.h"

#include <algorithm>

#include "engine/interfaces/disc_reading.h"
#include "plugins/copy/common/prompts.h"
#include "plugins/copy/resource_ids.h"
#include "plugins/framework/disc_prompt.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::caddeck {

void ReadOriginals::add(const Drive& source, const Drive& recorder) {
    // Set before the early return, so current() also names a disc that is not listed.
    current_ = discIn(source);
    // A file never leaves its own drive.
    if (plugin::isSimulated(source.get()) && source != recorder) return;
    const bool hasContent = mayBeSameDisc(current_.get(), current_.get());
    if (hasContent && !mayInclude(current_)) discs_.push_back(current_);
}

bool ReadOriginals::mayInclude(const Disc& disc) const {
    return std::ranges::any_of(
        discs_, [&](const Disc& read) { return mayBeSameDisc(read.get(), disc.get()); });
}

bool ReadOriginals::askForDisc(IUnknown& drive, const Drive& recorder, NeedMediaType needed,
                               bool isRead) {
    const Disc disc = discIn(recorder);
    if (!mayInclude(disc) || !plugin::erasingWouldDo(host_, *recorder, needed))
        return caddeck::askForDisc(host_, drive, recorder, needed);
    // Only the current disc can count as read. One from an earlier attempt gets the stronger
    // warning even if isRead is true.
    const bool isSafe = isRead && mayBeSameDisc(current_.get(), disc.get());
    mayBeErased_ = plugin::offerErase(
        host_, *recorder,
        host_.ownText(isSafe ? text::kMayBeReadOriginal : text::kMayBeUnreadOriginal));
    if (mayBeErased_) return true;
    recorder->Eject(false);
    return host_.messageBox(host_.ownText(text::kInsertDiscForCopy),
                            MB_OKCANCEL | MB_ICONINFORMATION) == IDOK;
}

}  // namespace tovan::caddeck
