#include "plugins/copy/common/original.h"

#include "engine/interfaces/disc_reading.h"
#include "launcher/hubapi/interfaces/forbidden_drive.h"
#include "platform/dialogs/message_box_buttons.h"
#include "plugins/copy/common/drives.h"
#include "plugins/copy/resource_ids.h"
#include "plugins/framework/places.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::caddeck {
namespace {

void tell(const TaskHost& host, const Failure& failure) {
    if (failure.buttons != Failure::kMessageBox) return host.panes().showError(failure);
    if (!failure.text.empty()) host.messageBox(failure.text);
}

bool goesOn(const TaskHost& host, int question) {
    return host.messageBox(host.ownText(question), MB_YESNO | MB_ICONWARNING | kEnterAgrees,
                           host.verbs(hub_text::kVerbGoOn)) == IDYES;
}

/// Looks at the drive anew if nothing is known to have changed. A disc that is known to be another
/// is not waited for.
bool isStillIn(const Drive& drive, const Disc& shown) {
    if (!isSameDisc(shown.get(), discIn(drive).get())) return false;
    Disc now;
    return SUCCEEDED(drive->get_Disc(DIT_ReadNow, &now)) && isSameDisc(shown.get(), now.get());
}

/// A question to the file's disk.
auto stamp(const std::u16string& file) {
    return [file] { return stampOf(file); };
}

}  // namespace

void Original::choose(const Drive& drive) {
    drive_ = drive;
    awaitsChoice(drive) ? image_.forget() : image_.keep(drive.get());
    summary_ = summarize(host_, drive);
    unusable_.reset();
}

DiscSummary Original::summary(const Drive& drive) {
    if (isPutOut(drive)) {
        if (!unusable_) return summary_;
        const std::u16string line = host_.ownText(text::kOriginalOutOfReach);
        return {.title = line, .line = line, .image = image_.path()};
    }
    const DiscSummary now = summarize(host_, drive);
    if (isChosen(drive) && now.hasContent) {
        summary_ = now;
        unusable_.reset();
    }
    return now;
}

void Original::lookAgain(std::function<void()> changed) {
    if (!unusable_) return;
    file_.ask(stamp(image_.path()), [=, this](const std::optional<FileStamp>& now) {
        if (!unusable_ || *unusable_ == now) return;
        unusable_.reset();
        changed();
    });
}

bool Original::isPutOut(const Drive& drive) const {
    return isChosen(drive) && isUsableSimulator(drive) &&
           (plugin::lacksImage(drive) || !image_.isIn(drive.get()));
}

bool Original::claimUnchosen(const Drive& drive) const {
    if (!plugin::isSimulated(drive.get())) return true;
    const plugin::SharedPlace place = plugin::placeOf(host_, drive.get());
    const auto owner = plugin::claimPath(host_, place.path);
    if (owner) host_.panes().showError(plugin::driveInUse(host_, place.name, *owner));
    return !owner;
}

bool Original::claimReal(const Drive& drive, const Disc& shown,
                         std::vector<plugin::SharedPlace> places) const {
    places.push_back(plugin::placeOf(host_, drive.get()));
    host_.set(TPBT_Running, true);
    const bool isOurs = plugin::takeTurn(host_, std::move(places)) == plugin::Turn::taken;
    // Who saw no disc is asked for one, and who cannot use the drive is told so, by the run.
    const bool isSwapped = isOurs && isSameDisc(shown.get(), shown.get()) && !holderOf(drive) &&
                           !isStillIn(drive, shown);
    host_.set(TPBT_Running, false);
    if (!isSwapped) return isOurs;
    host_.ui().UnusePaths();
    tell(host_, {host_.ownText(text::kOriginalSwapped)});
    return false;
}

bool Original::require(const Drive& drive) {
    if (isChosen(drive)) return true;
    if (!claimUnchosen(drive)) return false;
    const bool isThere = !awaitsChoice(drive) || plugin::chooseDiscImage(host_, drive.get());
    host_.ui().UnusePaths();
    if (isThere) choose(drive);
    return isThere;
}

bool Original::putIn(const Drive& drive, const Disc& shown,
                     std::vector<plugin::SharedPlace> others) {
    if (drive && !plugin::isSimulated(drive.get()))
        return claimReal(drive, shown, std::move(others));
    if (!isChosen(drive)) return claimUnchosen(drive);
    host_.set(TPBT_Running, true);
    const auto whyNot = image_.putIn(drive.get(), std::move(others));
    host_.set(TPBT_Running, false);
    if (!whyNot) return true;
    if (whyNot->isFinal) unusable_ = askAwakeDisk(stamp(image_.path())).value_or(std::nullopt);
    tell(host_, whyNot->failure);
    return false;
}

bool awaitsChoice(const Drive& drive) {
    return isUsableSimulator(drive) && plugin::lacksImage(drive);
}

std::u16string askForOriginal(const plugin::PluginHost& host, const Drive& drive,
                              const DiscSummary& original) {
    if (!original.image.empty()) return host.ownText(text::kChooseOtherImage);
    if (drive && isDriveForbidden(pathOf(drive))) return host.hubText(hub_text::kDriveForbidden);
    return plugin::aboutDiscIn(host, drive.get()).ownText(text::kInsertOriginal);
}

bool isIncomplete(const Disc& disc) {
    return isSet(disc.query<IDiscReadingQv>(), &IDiscReadingQv::get_Incomplete);
}

bool mayReadOriginal(const TaskHost& host, const Drive& source) {
    if (isIncomplete(discIn(source)) && !goesOn(host, text::kAskReadIncomplete)) return false;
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

std::u16string remarkOnCopyOf(const plugin::PluginHost& host, const Disc& disc) {
    if (isIncomplete(disc)) return host.ownText(text::kIncompleteLikeOriginal);
    LONG sessions = 0;
    for (LONG number = 1; number <= valueOf(disc, &Ostrel::IDiscQv::get_TrackCount); ++number) {
        ComPtr<Ostrel::ITrackQv> track;
        disc->get_Track(number, &track);
        // The engine keeps the sessions of a disc with sound, and those in mode 2, which it does
        // not tell from mode 1.
        if (valueOf(track, &Ostrel::ITrackQv::get_TrackType) == TT_Audio) return {};
        sessions = valueOf(track, &Ostrel::ITrackQv::get_Session);
    }
    return sessions > 1 ? host.ownText(text::kSessionsJoined) : u"";
}

}  // namespace tovan::caddeck
