/*
 * Formats rewritable discs, copies files onto them and finishes them, one job at a time, through a
 * single engine task. The public calls continue on a stack of their own, where they look for the
 * task's own image, ask the user and claim the drive with begin(), which fills work_; end() gives
 * everything back. Formatting and finishing are one engine call each, while a copy is started and
 * then polled until the engine reports its end. own_ remembers which image is the task's, and
 * showNextDisc() tells the bar what follows from that.
 */
#include "plugins/archive/packet_writing/packet_disc.h"

#include "engine/interfaces/disc_reading.h"
#include "engine/interfaces/engine_values.h"
#include "engine/interfaces/packet_copy.h"
#include "engine/interfaces/task_errors.h"
#include "launcher/hubapi/interfaces/pane_flags.h"
#include "platform/base/text.h"
#include "platform/com/activation.h"
#include "platform/dialogs/dialog.h"
#include "platform/system/shown_path.h"
#include "platform/window/message_loop.h"
#include "plugins/archive/texts.h"
#include "plugins/framework/file_list_dialog.h"
#include "plugins/framework/files.h"
#include "plugins/framework/places.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::ferrow {
namespace {

using Disc = Quillet::IDiscQv;

// Numbers of the plugin's own texts, as ownText() takes them. A text with %1 needs its argument in
// the call.
enum Text {
    kAskFormat = 146,
    kAskFormatUsed = 340,  ///< %1: the disc
    kFormatting = 341,
    kFormatted = 342,
    kFormatFailed = 343,
    kMakingCompatible = 344,
    kMadeCompatible = 345,
    kMakeCompatibleFailed = 346,
    kCopying = 347,
    kInsertRewritable = 348,
    kNotPrepared = 349,
    kUnreadableFiles = 350,
    kCopied = 351,  ///< %1: their names
    kNoRoom = 352,
    kCopyFailed = 353,
    kCopyStopped = 354,
    kNoRoomForImage = 355,  ///< %1: the folder
    kStillAtWork = 356,
    kAskFinish = 359,  ///< %1: the disc
    kVerbFinish = 360,
    kVerbNewDisc = 362,
    kNewNames = 363,  ///< %1: all of them
    kRestCopied = 370,
    kTakesNoMore = 373,   ///< %1: the image
    kOwnImageGone = 444,  ///< %1: its path
};

// The paths that the last copy left out. The second member of each entry stays empty, so the list
// shows paths alone.
std::vector<plugin::FileListDialog::File> lackingFiles(const ComPtr<IPacketCopyQv>& copy) {
    SAFEARRAY paths;
    copy->get_LackingFiles(&paths);
    std::vector<plugin::FileListDialog::File> files;
    for (const BSTR& path : paths.elements<BSTR>()) files.push_back({path.str(), {}});
    return files;
}

/// As many as a message has room for, one a line.
std::u16string firstNames(std::vector<std::u16string> names) {
    constexpr std::size_t kMostNamed = 5;
    // Five names are shown whole; seven become the first five and a line with the ellipsis.
    if (names.size() > kMostNamed) {
        names.resize(kMostNamed);
        names.push_back(u"…");
    }
    return joined(names, u"\n");
}

/// What is gone, the copy itself tells.
bool wake(const std::vector<std::u16string>& files) {
    for (const std::u16string& file : files) plugin::wakeFile(file);
    return true;
}

}  // namespace

PacketDisc::PacketDisc(const OlderHost& host) : host_(host) {
    // The same object serves all jobs. IPacketCopyQv is queried from it, so the state of the last
    // copy is read from here even after the copy has ended.
    CheckError(CoCreateInstance(Quillet::kZelDataTask, &engineTask_));
}

PacketDisc::~PacketDisc() {
    // clock_ is set from startCopy() until followCopy() sees the end, so it tells whether a copy
    // is under way.
    if (clock_) engineTask_.query<IPacketCopyQv>()->Cancel();
}

bool PacketDisc::takesFiles(const ComPtr<Disc>& disc) const {
    // What another task has left there gets none of these files, even if it takes some.
    if (beginsImage()) return false;
    const MediaLogicalType type = valueOf(disc, &Disc::get_LogicalType);
    if (type == MLT_ZelWritable) return true;
    // On an open tray, where a recording leaves it, nothing takes files.
    return type != MLT_NoMedia && !isSet(disc, &Disc::get_Blank) &&
           own_.isIn(host_.currentDrive().get());
}

PacketDisc::OwnDisc PacketDisc::findOwnDisc(HWND owner) {
    // Without a remembered path there is nothing to look for, and the disc in the drive is taken
    // as it is. So found does not promise a disc that takes files; the callers still check that.
    if (own_.path().empty() || takesFiles(host_.currentDisc())) return OwnDisc::found;
    // The drive is claimed just for putting the image in, and released before anything is told, so
    // no message is open while the owner is disabled.
    if (!begin(owner)) return OwnDisc::notNow;
    const auto whyNot = own_.putIn(host_.currentDrive().get());
    end();
    if (!whyNot) return OwnDisc::found;
    // It stays the task's until there is another.
    if (whyNot->isFinal) return OwnDisc::gone;
    // The text may be empty, and then the caller stops without a word.
    if (!whyNot->failure.text.empty()) host_.messageBox(whyNot->failure.text);
    return OwnDisc::notNow;
}

bool PacketDisc::hasOwnDisc(HWND owner) {
    const OwnDisc disc = findOwnDisc(owner);
    if (disc == OwnDisc::gone)
        host_.messageBox(host_.ownText(kOwnImageGone, shownPath(own_.path())));
    return disc == OwnDisc::found;
}

bool PacketDisc::keepsOwnDisc() {
    // Noted before the engine is asked, since own_ may name another image by the time the answer
    // comes.
    const std::u16string image = own_.path();
    if (!own_.isIn(host_.currentDrive().get())) return true;
    // Starts as true, so that an answer that is never written does not cost the task its image.
    VARIANT_BOOL takes = true;
    engineTask_.query<IPacketCopyQv>()->TakesFiles(
        host_.currentPath(), [this] { return !host_.panes().isAborted(); }, &takes);
    // The answer is about the image noted above. If own_ has moved on to another one, that one is
    // not forgotten.
    if (takes || own_.path() != image) return true;
    own_.forget();
    showNextDisc();
    return false;
}

bool PacketDisc::mayWork(int status) {
    showStatus(status);
    // Taken before the engine is asked, so that the message names the disc the question was about.
    const std::u16string name = nameOf(host_.currentDisc());
    const bool isOwn = keepsOwnDisc();
    if (isOwn && !host_.panes().isAborted()) return true;
    // Here the job is over and the drive is free again, so callers just return and must not call
    // end() themselves. A user who has cancelled is told nothing; only the loss of the image is.
    end();
    if (!isOwn) host_.messageBox(host_.ownText(kTakesNoMore, name), MB_ICONINFORMATION);
    return false;
}

void PacketDisc::showOwnDisc() {
    // Shown at once and again at the end, because the steps between may put an image in or forget
    // one.
    showNextDisc();
    const auto drive = host_.currentDrive();
    // A running job keeps its disc; only the bar has been brought up to date.
    if (work_) return;
    // A recording leaves it on the open tray.
    if (own_.isIn(drive.get()) && plugin::otherUserOf(host_, drive.get()).empty())
        drive->Close(false);
    if (!takesFiles(host_.currentDisc())) own_.show(drive.get());
    // Looked at again, since work may have begun or another task may have come to the drive during
    // the steps above.
    if (!work_ && plugin::otherUserOf(host_, drive.get()).empty()) keepsOwnDisc();
    showNextDisc();
}

bool PacketDisc::beginsImage() const {
    const auto drive = host_.currentDrive();
    // A real recorder gives false whatever is in it. A simulated one gives true when it holds an
    // image other than the task's.
    return plugin::isSimulated(drive.get()) && !own_.isIn(drive.get());
}

void PacketDisc::showNextDisc() const {
    host_.taskUI().SetBitbudgetStyle(beginsImage() ? BBST_DataNoAppend : BBST_DataTask);
}

std::u16string PacketDisc::nameOf(const ComPtr<Disc>& disc) const {
    const auto drive = host_.currentDrive();
    // The file name of an image comes first, then the volume label, and last the description of
    // the drive, for a disc without a label.
    if (const std::u16string image = plugin::chosenImage(drive.get()); !image.empty())
        return shownName(image);
    const std::u16string label = valueOf(disc, &Disc::get_VolumeLabel).str();
    return label.empty() ? valueOf(drive, &Quillet::IDriveQv::get_Description).str() : label;
}

bool PacketDisc::isUsable(const ComPtr<Disc>& disc) const {
    if (takesFiles(disc) || isSet(disc, &Disc::get_Blank) || isSet(disc, &Disc::get_Erasable) ||
        plugin::isSimulated(host_.currentDrive().get()))
        return true;
    host_.messageBox(host_.ownText(kInsertRewritable), MB_ICONINFORMATION);
    return false;
}

// One thing after the other

bool PacketDisc::isFree() const {
    if (work_) host_.messageBox(host_.ownText(kStillAtWork), MB_ICONINFORMATION);
    return !work_;
}

bool PacketDisc::begin(HWND owner) {
    // A question may have been open since the last look.
    if (!isFree()) return false;
    const std::u16string drive = host_.currentPath();
    // A result names whoever has the drive already, so having one ends the attempt before work_ is
    // set.
    if (const auto user = plugin::claimPath(host_, drive)) {
        const BSTR name = valueOf(host_.currentDrive(), &Quillet::IDriveQv::get_Description);
        host_.messageBox(host_.hubText(hub_text::kDriveInUseBy, name.str(), *user));
        return false;
    }
    // From here on the owner is disabled, and each way out has to pass through end(), or the
    // window stays disabled and the drive taken.
    work_.emplace(owner, drive);
    host_.set(TPBT_Running, true);
    return true;
}

void PacketDisc::end() {
    host_.panes().hide();
    host_.taskUI().ShowActionButton(false);
    host_.set(TPBT_Running, false);
    host_.taskUI().UnusePaths();
    // Goes last and enables the owner again. Nothing may read work_->drive after this.
    work_.reset();
}

void PacketDisc::showStatus(int status, LONG percent) const {
    host_.panes().showProgress({.status = host_.ownText(status)}, percent);
}

// Preparing it

void PacketDisc::FormatDisc(HWND owner) {
    runOnOwnStack([this, owner] { format(owner); });
}

void PacketDisc::MakeCompatible(HWND owner) {
    runOnOwnStack([this, owner] { finish(owner); });
}

void PacketDisc::copy(HWND owner, const std::vector<std::u16string>& files) {
    // The list is captured as a copy, since the caller's vector may be gone before the work is
    // done.
    runOnOwnStack([this, owner, files] { add(owner, files); });
}

void PacketDisc::format(HWND owner) {
    // Formatting makes a new one in place of one that is gone.
    if (!isFree() || findOwnDisc(owner) == OwnDisc::notNow) return;
    const ComPtr<Disc> disc = host_.currentDisc();
    // begin() comes after the questions, so the drive is not held while the user thinks. It looks
    // for other work again by itself.
    if (!isUsable(disc) || !mayFormat(disc) || !begin(owner)) return;
    const bool isFormatted = run(&Quillet::IZelDataTask::LaunchFormat, kFormatting);
    // Only a successful format changes which disc is the task's; after a failure the remembered
    // one stays.
    if (isFormatted) own_.keep(host_.currentDrive().get());
    showNextDisc();
    // run() has ended the job, so the owner is enabled again when this is told.
    tell(isFormatted, kFormatted, kFormatFailed);
}

bool PacketDisc::mayFormat(const ComPtr<Disc>& disc) const {
    const auto drive = host_.currentDrive();
    const bool makesNew = plugin::isSimulated(drive.get());
    // In a simulated recorder only the task's own image that still takes files is given up, since
    // a foreign one is left alone anyway. In a real drive it is any erasable disc that is not
    // blank.
    const bool isGivenUp = makesNew
                               ? !beginsImage() && takesFiles(disc)
                               : isSet(disc, &Disc::get_Erasable) && !isSet(disc, &Disc::get_Blank);
    if (!isGivenUp) return true;
    const plugin::Verbs verbs =
        makesNew ? plugin::Verbs{host_.ownText(kVerbNewDisc), host_.hubText(hub_text::kVerbCancel)}
                 : host_.verbs(hub_text::kVerbErase, hub_text::kVerbKeep);
    const auto words = plugin::aboutDiscIn(host_, drive.get());
    if (host_.messageBox(words.ownText(kAskFormatUsed, nameOf(disc)),
                         MB_YESNO | (makesNew ? MB_ICONQUESTION : MB_ICONWARNING), verbs) != IDYES)
        return false;
    // The answer was about that disc alone.
    const ComPtr<Disc> now = host_.currentDisc();
    // A disc that has come in meanwhile is judged from the start, with a question of its own if it
    // needs one.
    return isSameDisc(now.get(), disc.get()) || mayFormat(now);
}

void PacketDisc::finish(HWND owner) {
    if (!isFree() || !hasOwnDisc(owner)) return;
    const ComPtr<Disc> disc = host_.currentDisc();
    if (!isUsable(disc)) return;
    // A blank disc gets past isUsable(), but there is nothing on it to finish.
    if (!takesFiles(disc)) return void(host_.messageBox(host_.ownText(kNotPrepared)));
    if (host_.messageBox(host_.ownText(kAskFinish, nameOf(disc)), MB_YESNO | MB_ICONQUESTION,
                         {host_.ownText(kVerbFinish), host_.hubText(hub_text::kVerbCancel)}) !=
        IDYES)
        return;
    // The answer was about that disc alone.
    if (!isSameDisc(host_.currentDisc().get(), disc.get())) return finish(owner);
    // When mayWork() is false it has already called end(), so nothing is left to give back here.
    if (!begin(owner) || !mayWork(kMakingCompatible)) return;
    const bool isFinished = run(&Quillet::IZelDataTask::LaunchMakeCompatible, kMakingCompatible);
    // Without this, findOwnDisc() would go on bringing back a disc that takes no more files.
    if (isFinished) own_.forget();
    showNextDisc();
    tell(isFinished, kMadeCompatible, kMakeCompatibleFailed);
}

bool PacketDisc::run(Launch launch, int status) {
    showStatus(status);
    // Nothing here looks at isAborted() while the engine call runs, so a cancel button would have
    // no effect.
    host_.panes().setStopRule(PSFT_DisableCancel);
    // The pointer to member lets formatting and finishing share this path. The drive must be read
    // here, before end() drops work_.
    const bool worked = SUCCEEDED((*engineTask_.*launch)(work_->drive));
    end();
    return worked;
}

void PacketDisc::tell(bool hasWorked, int done, int failed) const {
    host_.messageBox(host_.ownText(hasWorked ? done : failed),
                     hasWorked ? MB_ICONINFORMATION : MB_ICONERROR);
}

bool PacketDisc::CheckNeedsFormat(HWND owner, const ComPtr<Disc>& disc) {
    if (takesFiles(disc)) return false;
    if (host_.messageBox(
            host_.ownText(kAskFormat), MB_YESNO,
            {host_.ownText(text::kVerbFormat), host_.hubText(hub_text::kVerbCancel)}) == IDYES)
        format(owner);
    // True even after a successful format: the files that led to the question are not copied, and
    // the user has to bring them again.
    return true;
}

// Copying

void PacketDisc::add(HWND owner, const std::vector<std::u16string>& files) {
    // An empty choice, as a dialog may give, ends here without a word.
    if (files.empty() || !isFree() || !hasOwnDisc(owner)) return;
    const ComPtr<Disc> disc = host_.currentDisc();
    // CheckNeedsFormat() may run a whole format that claims and releases the drive itself, so
    // begin() has to come after it.
    if (!isUsable(disc) || CheckNeedsFormat(owner, disc) || !begin(owner)) return;
    // Cancel takes its place.
    host_.taskUI().ShowActionButton(true);
    if (!mayWork(kCopying)) return;
    // The answer comes later, with the drive claimed and the owner disabled meanwhile. What counts
    // is whether there is an answer at all, not its value: wake() can only say true, and an empty
    // optional ends the job.
    disks_.ask([files] { return wake(files); },
               [this, files](std::optional<bool> isAwake) { isAwake ? startCopy(files) : end(); });
}

void PacketDisc::startCopy(const std::vector<std::u16string>& files) {
    // Whichever disc gets the files is the task's own from now on, even if it was not formatted
    // here.
    own_.keep(host_.currentDrive().get());
    copied_ = files;
    engineTask_->LaunchFileOperation(work_->owner.number(), files, work_->drive);
    // Has to exist before the first look, which sets the next one on it.
    clock_.emplace();
    followCopy();
}

void PacketDisc::followCopy() {
    constexpr DWORD kPollInterval = 200;
    const auto copy = engineTask_.query<IPacketCopyQv>();
    if (isSet(copy, &IPacketCopyQv::get_Copying)) {
        // The disc gets all of it or nothing.
        host_.panes().setStopRule(PSFT_Default);
        showStatus(kCopying, valueOf(copy, &IPacketCopyQv::get_Percent));
        // This only asks for the end. Polling goes on until the engine no longer copies, so a
        // stopped copy is told on the same path as a complete one.
        if (host_.panes().isAborted()) copy->Cancel();
        return clock_->later(kPollInterval, [this] { followCopy(); });
    }
    // The clock goes first, so that the destructor has nothing left to cancel; then end() frees
    // the drive and the owner before the result is shown.
    clock_.reset();
    end();
    // Whoever looks after it goes on meanwhile.
    runOnOwnStack([host = host_, text = resultText(), lacking = lackingFiles(copy)] {
        // No member is used in here: host, text and list were captured as copies, so the box may
        // outlive this object.
        if (lacking.empty())
            host.messageBox(text);
        else
            plugin::FileListDialog{.title = text, .flags = FDT_OkOnly}.show(host, lacking);
    });
}

/// What was added under another name than its own, since that was taken.
std::u16string PacketDisc::newNames() const {
    SAFEARRAY names;
    engineTask_.query<IPacketCopyQv>()->get_NewNames(&names);
    std::vector<std::u16string> all;
    for (const BSTR& name : names.elements<BSTR>()) all.push_back(name.str());
    return all.empty() ? u"" : host_.ownText(kNewNames, firstNames(std::move(all)));
}

std::u16string PacketDisc::resultText() const {
    const auto drive = host_.currentDrive();
    const auto words = plugin::aboutDiscIn(host_, drive.get());
    const auto copy = engineTask_.query<IPacketCopyQv>();
    const HRESULT result = valueOf(copy, &IPacketCopyQv::get_CopyResult);
    const bool isWhole = lackingFiles(copy).empty();
    // A copy that succeeded may still lack files. Then the text speaks of the rest, and
    // followCopy() makes it the title of the list of those left out.
    if (SUCCEEDED(result)) {
        std::vector<std::u16string> names;
        std::ranges::transform(copied_, std::back_inserter(names), shownName);
        return joined({isWhole ? host_.ownText(kCopied, firstNames(std::move(names)))
                               : host_.ownText(kRestCopied),
                       newNames(), plugin::imageNote(host_, drive.get())},
                      u"\n\n");
    }
    // With nothing lacking, writeFailed goes on to the last line and becomes kCopyFailed.
    if (result == task_error::writeFailed && !isWhole) return host_.ownText(kUnreadableFiles);
    if (result == task_error::driveBusy) return words.hubText(hub_text::kDriveUnavailable);
    if (result == task_error::diskFullWhileReading)
        return host_.ownText(kNoRoomForImage, plugin::shownImageFolder());
    return words.ownText(result == task_error::doesNotFit ? kNoRoom
                         : result == E_ABORT              ? kCopyStopped
                                                          : kCopyFailed);
}

int PacketDisc::percentUsed() const {
    ComPtr<Disc> disc;
    if (const auto drive = host_.currentDrive()) drive->get_Disc(DIT_Normal, &disc);
    // In 64 bits, since used * 100 exceeds a signed 32-bit number from 21,474,837 KB on.
    const std::int64_t used = valueOf(disc, &Disc::get_UsedKB);
    const std::int64_t all = used + valueOf(disc, &Disc::get_FreeKB);
    // 300 KB used and 900 KB free give 30000 / 1200 = 25; fractions are dropped. Without a disc
    // the sum is 0, which must not become the divisor.
    return all > 0 ? static_cast<int>(used * 100 / all) : 0;
}

}  // namespace tovan::ferrow
