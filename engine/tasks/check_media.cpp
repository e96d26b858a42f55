#include "engine/tasks/check_media.h"

#include "engine/disclib/disc_kinds.h"
#include "engine/disclib/qv_library.h"
#include "engine/disclib/results.h"

namespace tovan {
namespace {

bool fits(const Drive& drive, const recorder::Disc& disc, NeedMediaType need) {
    // Many drives read what they cannot write.
    return isMedia(&disc, need) && (!(need & NMT_BLANK) || drive.writes(disc));
}

bool changeDisc(const Drive& drive, const MediaWish& wish) {
    std::vector<recorder::Medium> media = mediaFor(wish.need);
    std::erase_if(media, [&](recorder::Medium medium) {
        recorder::Disc disc;
        disc.medium = medium;
        return !drive.writes(disc);
    });
    return !media.empty() &&
           qv(library::changeDisc, drive.unit(), media, wish.blocks) == recorder::Result::done;
}

}  // namespace

recorder::Disc checkMedia(Drive& drive, const MediaWish& wish, const std::function<bool()>& ask) {
    bool hasChanged = false;
    while (true) {
        if (!(wish.need & NMT_NOCLOSE)) drive.closeTray(false);
        const auto disc = drive.disc();
        if (disc && fits(drive, *disc, wish.need)) return *disc;
        if (!std::exchange(hasChanged, true) && changeDisc(drive, wish)) continue;
        if (!ask()) throw task_error::noMedia;
    }
}

}  // namespace tovan
