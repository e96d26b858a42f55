#include "engine/tasks/check_media.h"

#include "engine/disclib/ask_drive.h"
#include "engine/disclib/disc_kinds.h"
#include "engine/disclib/results.h"
#include "outside/recorder/qv_library.h"
#include "platform/base/time.h"

namespace tovan::engine {
namespace {

bool fits(const Drive& drive, const recorder::Disc& disc, NeedMediaType need) {
    // Many drives read what they cannot write.
    return isMedia(&disc, need) && (!(need & NMT_BLANK) || drive.SupportsMedia(disc));
}

bool changeDisc(const Drive& drive, const MediaRequirement& required, const std::stop_token& stop) {
    std::vector<recorder::Medium> media;
    std::uint32_t blocks = required.blocks;
    for (const recorder::MediumTraits& each : recorder::kMediumTraits) {
        recorder::Disc blank;
        blank.medium = each.medium;
        blank.layers = required.need & NMT_DVD9 ? 2 : 1;
        if (!fits(drive, blank, required.need)) continue;
        media.push_back(each.medium);
        // Only a disc with two layers has that much room.
        if (blank.layers == 2) blocks = std::max(blocks, each.blocks + 1);
    }
    const auto change = [=, unit = drive.unit()] {
        return qv(library::changeDisc, unit, media, blocks);
    };
    return !media.empty() && askDrive(change, stop) == recorder::Result::done;
}

/// Such a disc is never blank, and lies on a disk that may sleep.
bool holdsImage(const Drive& drive) {
    std::u16string path;
    qv(library::imagePath, drive.unit(), path);
    return !path.empty();
}

std::optional<recorder::Disc> discIn(const Drive& drive, const std::stop_token& stop) {
    const HRESULT found = drive.waitForDisc(stop);
    // Another disc would not help.
    if (found == task_error::noAnswer) throw found;
    if (drive.state().status == recorder::UnitStatus::gone) throw task_error::driveGone;
    return SUCCEEDED(found) ? drive.state().disc : std::nullopt;
}

/// Waits for a disc that is starting up, and for a tray that is closed.
std::optional<recorder::Disc> discIn(Drive& drive, bool closesTray, const std::stop_token& stop) {
    auto disc = discIn(drive, stop);
    if (disc || !closesTray || drive.GetTrayState() != recorder::TrayState::open) return disc;
    drive.CloseTray(stop);
    return discIn(drive, stop);
}

/// Notices that nobody is there: no sink, or one that answers at once and changes nothing.
class IdleAnswers {
  public:
    /// Called before each question, with the disc that it is about.
    bool areTooMany(const std::optional<recorder::Disc>& disc) {
        constexpr DWORD kQuickestPerson = 200;
        constexpr int kMostQuestions = 2;
        const bool isRepeated = disc == disc_ && answeredIn_ < kQuickestPerson;
        questions_ = isRepeated ? questions_ + 1 : 1;
        disc_ = disc;
        return questions_ > kMostQuestions;
    }
    bool timed(const std::function<bool()>& ask) {
        const DWORD asked = GetTickCount();
        const bool answer = ask();
        answeredIn_ = GetTickCount() - asked;
        return answer;
    }

  private:
    std::optional<recorder::Disc> disc_;
    DWORD answeredIn_ = 0;
    int questions_ = 0;
};

}  // namespace

recorder::Disc CheckMedia(Drive& drive, const MediaRequirement& required,
                          const std::function<bool()>& ask, const std::stop_token& stop,
                          const std::function<bool(std::uint64_t)>& willBeErased) {
    // Nobody wants to be asked for a blank disc by a drive that could help itself.
    bool mayChange = required.need & NMT_BLANK;
    bool closesTray = !drive.isLeftOpen() && !(required.need & NMT_NOCLOSE);
    // What makes way for a blank disc is not waited for, and how large that is depends only on what
    // it is for.
    if (mayChange && (required.blocks > 0 || holdsImage(drive)))
        mayChange = !changeDisc(drive, required, stop);
    IdleAnswers idle;
    while (true) {
        auto disc = withOverburn(discIn(drive, closesTray, stop), required.overburn);
        if (disc && willBeErased(drive.state().reading))
            disc = onceErased(*disc, required.overburn);
        if (stop.stop_requested()) throw task_error::noMedia;
        const bool isFitting = disc && fits(drive, *disc, required.need);
        const bool isEnough = isFitting && disc->free >= required.blocks;
        if (!isEnough && std::exchange(mayChange, false) && changeDisc(drive, required, stop))
            continue;
        if (isEnough || (isFitting && !required.refusesSmaller)) return *disc;
        if (idle.areTooMany(disc) || !idle.timed(ask) || stop.stop_requested())
            throw task_error::noMedia;
        // Whoever was asked has put the disc on the open tray.
        closesTray = true;
    }
}

}  // namespace tovan::engine
