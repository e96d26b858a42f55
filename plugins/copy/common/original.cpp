#include "plugins/copy/common/original.h"

#include "engine/interfaces/disc_reading.h"
#include "launcher/hubapi/interfaces/forbidden_drive.h"
#include "platform/base/text.h"
#include "plugins/copy/common/drives.h"
#include "plugins/copy/resource_ids.h"
#include "plugins/framework/drive_wait.h"
#include "plugins/framework/places.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::caddeck {
namespace {

void tell(const TaskHost& host, const Failure& failure) {
    if (failure.buttons != Failure::kMessageBox) return host.panes().showError(failure);
    if (!failure.text.empty()) host.messageBox(failure.text);
}

bool goesOn(const TaskHost& host, int question) {
    return host.messageBox(host.ownText(question), MB_YESNO | MB_ICONWARNING,
                           host.verbs(hub_text::kVerbGoOn)) == IDYES;
}

}  // namespace

DiscSummary Original::summary(const Drive& drive) const {
    if (!plugin::isSimulated(drive.get())) return summarize(host_, drive);
    if (image_.path().empty()) return {.title = host_.hubText(hub_text::kNoImageChosen)};
    DiscSummary original;
    if (image_.disc()) {
        original = summarize(host_, image_.disc());
    } else if (image_.isKnown()) {
        original.problem = image_.trouble();
    } else {
        // Its disk takes its time.
        original.hasContent = true;
    }
    original.image = image_.path();
    return original;
}

std::optional<Failure> Original::askForOriginal(const Drive& drive, int request) const {
    drive->Eject(false);
    const bool isBrought =
        host_.messageBox(host_.ownText(request), MB_OKCANCEL | MB_ICONINFORMATION) == IDOK;
    if (!isBrought) return Failure::givenUp();
    // Nothing needs to be asked for once more.
    drive->Close(false);
    return plugin::awaitDisc(host_, drive.get());
}

std::optional<Failure> Original::lookFor(const Disc& shown, const Drive& drive) const {
    const auto isIn = [&] { return isSameDisc(shown.get(), discIn(drive).get()); };
    // One that is known to be another is not waited for.
    if (isIn()) {
        // Perhaps nobody has looked since it was changed.
        if (auto whyNot = plugin::awaitDisc(host_, drive.get())) return whyNot;
        if (isIn()) return std::nullopt;
    }
    return askForOriginal(drive, text::kOriginalSwapped);
}

std::optional<Failure> Original::bringBack(const Disc& copied, const Drive& drive) const {
    // The copy before has left it on the open tray.
    drive->Close(false);
    auto whyNot = plugin::awaitDisc(host_, drive.get());
    while (!whyNot && !mayBeSameDisc(copied.get(), discIn(drive).get()))
        whyNot = askForOriginal(drive, text::kInsertSameOriginal);
    return whyNot;
}

std::optional<plugin::ImageAbsence> Original::claimReal(const Drive& drive, const Disc& shown,
                                                        std::vector<plugin::SharedPlace> places,
                                                        const Disc& copied) const {
    plugin::SharedPlace& reader = places.emplace_back(plugin::placeOf(host_, drive.get()));
    reader.original = copied ? copied : shown;
    const plugin::Turn turn = plugin::takeTurn(host_, std::move(places));
    if (!plugin::isTaken(turn)) return plugin::ImageAbsence{Failure::givenUp()};
    // What the user has put on the tray of an empty drive, the run finds. After a wait it may be
    // what another task has left there.
    const bool isOnTray = turn == plugin::Turn::taken && !isSameDisc(shown.get(), shown.get());
    // Who cannot use the drive is told so by the run.
    if ((isOnTray && !copied) || holderOf(drive)) return std::nullopt;
    auto whyNot = copied ? bringBack(copied, drive) : lookFor(shown, drive);
    if (!whyNot) return std::nullopt;
    host_.ui().UnusePaths();
    return plugin::ImageAbsence{std::move(*whyNot)};
}

bool Original::require(const Drive& drive) {
    // What has just come into the drive; putIn() reads it.
    image_.follow(drive);
    return !plugin::isSimulated(drive.get()) || !image_.path().empty() || choose();
}

bool Original::putIn(const Drive& drive, const Disc& shown, std::vector<plugin::SharedPlace> others,
                     const Disc& copied) {
    const bool isReal = !plugin::isSimulated(drive.get());
    if (!drive || (!isReal && image_.path().empty())) return true;
    host_.set(TPBT_Running, true);
    const auto whyNot = isReal ? claimReal(drive, shown, std::move(others), copied)
                               : image_.own().putIn(drive.get(), std::move(others));
    host_.set(TPBT_Running, false);
    if (!whyNot) {
        if (!isReal && !image_.disc()) image_.read();
        return true;
    }
    host_.panes().hide();
    if (whyNot->isFinal) image_.read();
    // Behind the message, the page must not promise what that denies.
    changed_();
    tell(host_, whyNot->failure);
    return false;
}

std::u16string obstacleTo(const TaskHost& host, const DiscSummary& original, const Drive& source,
                          const Drive& recorder) {
    const std::u16string reader = plugin::startsAfterOther(host, source.get());
    const bool isSimulated = plugin::isSimulated(source.get());
    if (!original.hasContent && (reader.empty() || isSimulated)) {
        if (!original.image.empty()) return host.ownText(text::kChooseOtherImage);
        if (!source) return host.hubText(hub_text::kDriveUnplugged);
        if (isDriveForbidden(pathOf(source))) return host.hubText(hub_text::kDriveForbidden);
        return plugin::aboutDiscIn(host, source.get()).ownText(text::kInsertOriginal);
    }
    return reader.empty() ? plugin::startsAfterOther(host, recorder.get()) : reader;
}

bool mayReadOriginal(const TaskHost& host, const Drive& source) {
    const Disc disc = discIn(source);
    // Of one that lists nothing, the engine makes no copy.
    const bool hasTracks = valueOf(disc, &Ostrel::IDiscQv::get_TrackCount) > 0;
    if (hasTracks && isIncomplete(disc.get()) && !goesOn(host, text::kAskReadIncomplete))
        return false;
    const bool isAtRisk = isSet(discIn(source), &Ostrel::IDiscQv::get_DVD9) &&
                          (mediumIn(source) & MPT_DVDR9) &&
                          !isSet(source, &Ostrel::IDriveQv::get_DVDMinus9Recorder);
    if (!isAtRisk) return true;
    if (host.product(u"DisableDLCopyFromNonDLBurner") == u"1") {
        host.messageBox(host.ownText(text::kRefusesTwoLayers), MB_OK | MB_ICONWARNING);
        return false;
    }
    return goesOn(host, text::kAskReadTwoLayers);
}

bool joinsSessions(const Disc& disc) {
    LONG sessions = 0;
    for (LONG number = 1; number <= valueOf(disc, &Ostrel::IDiscQv::get_TrackCount); ++number) {
        ComPtr<Ostrel::ITrackQv> track;
        disc->get_Track(number, &track);
        // The engine keeps the sessions of a disc with sound, and those in mode 2, which it does
        // not tell from mode 1.
        if (valueOf(track, &Ostrel::ITrackQv::get_TrackType) == TT_Audio) return false;
        sessions = valueOf(track, &Ostrel::ITrackQv::get_Session);
    }
    return sessions > 1;
}

std::u16string remarkOnCopyOf(const plugin::PluginHost& host, const Disc& disc) {
    if (isIncomplete(disc.get())) return host.ownText(text::kIncompleteLikeOriginal);
    const std::u16string damage =
        isDamaged(disc.get()) ? host.ownText(text::kDamagedLikeOriginal) : u"";
    return joined({damage, joinsSessions(disc) ? host.ownText(text::kSessionsJoined) : u""}, u" ");
}

}  // namespace tovan::caddeck
