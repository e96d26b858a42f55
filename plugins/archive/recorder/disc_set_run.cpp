/*
 * Has the engine divide the files over discs, and leads the user from one disc to the next.
 * prepare() builds the catalog while the drive is locked. Files that the engine reports as too
 * large gather in oversized_, and lead to a larger medium, to being left out, or to the end of the
 * attempt. After that number_ is the index of the current disc, counted from 0, and count_ is how
 * many the catalog needs. recordDisc() starts one of them, and end() gives up the catalog and
 * forgets what was agreed.
 */
#include "plugins/archive/recorder/disc_set_run.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "engine/interfaces/engine_values.h"
#include "engine/interfaces/task_errors.h"
#include "platform/dialogs/message_box_buttons.h"
#include "platform/resources/standard_texts.h"
#include "plugins/archive/recorder/data_disc_recorder.h"
#include "plugins/archive/recorder/disc_settings.h"
#include "plugins/archive/texts.h"
#include "plugins/framework/disc_prompt.h"
#include "plugins/framework/file_list_dialog.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::ferrow {

// A row for one kind of disc. The member pointers name the drive property that tells whether it
// can be recorded and the disc fact that tells whether one is in, so the same code serves each
// kind.
struct DiscSetRun::LargerMedium {
    LONG kilobytes;
    HRESULT (Quillet::DriveQv::*isRecorded)(VARIANT_BOOL*);
    bool DiscFacts::*isIn;
    NeedMediaType need;
    int button;

    bool isRecordedBy(const Drive& drive) const {
        return isSet(drive.query<Quillet::DriveQv>(), isRecorded);
    }
    /// From the smallest.
    static const LargerMedium kAll[];
};

// mediumAbove() takes the first row that fits, so a row out of order could ask for a larger disc
// than is needed.
constexpr DiscSetRun::LargerMedium DiscSetRun::LargerMedium::kAll[] = {
    {kKilobytesOfDVD, &Quillet::DriveQv::get_DVDRecorder, &DiscFacts::isDvd, NMT_DVD,
     text::kUseDvd},
    {kKilobytesOfDVD9, &Quillet::DriveQv::get_DVD9Recorder, &DiscFacts::isDvd9, NMT_DVD9,
     text::kUseDvd9},
    {kKilobytesOfHD, &Quillet::DriveQv::get_HDRecorder, &DiscFacts::isHd, NMT_HDR, text::kUseHd},
    {kKilobytesOfBD, &Quillet::DriveQv::get_BDRecorder, &DiscFacts::isBd,
     Quillet::NMT_BDR | Quillet::NMT_BDRE, text::kUseBd},
};

namespace {

/// What the further discs of a set must be.
NeedMediaType mediaLike(const DiscFacts& disc) {
    if (disc.isDvd) return (disc.kind == MPT_DVDPR9 ? NMT_DVD9 : NMT_DVD) | NMT_BLANK;
    if (disc.kind == MPT_HDR) return NMT_HDR | NMT_BLANK;
    if (disc.isBd)
        return (disc.kind == MPT_BDRE ? Quillet::NMT_BDRE : Quillet::NMT_BDR) | NMT_BLANK;
    // This is what remains, so a medium that none of the tests knows is also followed by blank
    // CDs.
    return NMT_CD | NMT_BLANK;
}

}  // namespace

DiscSetRun::DiscSetRun(const plugin::TaskHost& host, const ComPtr<Quillet::DataDiscTaskQv>& task,
                       ProblemFiles& problems, const MediaPrompts& prompts)
    : host_(host),
      task_(task),
      problems_(problems),
      prompts_(prompts),
      events_(this, onEvent(Events::OnCatalogFileError, &DiscSetRun::OnCatalogFileError)) {
    CheckError(events_.advise(task.get()));
}

// The catalog

HRESULT DiscSetRun::prepare(const Drive& drive) {
    number_ = 0;
    drive->put_Lock(true);
    // plan() gives up by throwing a code. resultOf() makes a result of it, so the drive is
    // unlocked on that way too.
    const HRESULT result = resultOf([&] { plan(drive); });
    drive->put_Lock(false);
    if (FAILED(result)) end();
    return result;
}

void DiscSetRun::plan(const Drive& drive) {
    SetupCatalog();
    makesImages_ = plugin::isSimulated(drive.get());
    if (makesImages_) enlargeImages(drive);
    if (!mayLeaveOutOversized(drive)) throw run_error::declined;
    for (const auto& [path, size] : oversized_) {
        problems_.leaveOut(path, host_.about(form()).hubText(hub_text::kFileLargerThanDisc));
    }
    // The oversized files join the other problems first, so that one question covers them all.
    // isAll() is tested before the answer, because having nothing left to write is told
    // differently from a refusal.
    const bool goesOn = problems_.ask();
    if (problems_.isAll()) throw task_error::nothingToWrite;
    if (!goesOn) throw run_error::declined;
    if (count_ == 0) throw run_error::noDiscs;
    // The disc is looked at only now, since changeTo() may have had another one put in.
    disc_ = DiscFacts::of(drive);
    need(mediaLike(disc_));
}

bool DiscSetRun::mayLeaveOutOversized(const Drive& drive) {
    const auto isAgreed = [&](const auto& file) { return agreed_.oversized.contains(file.first); };
    // This is also true when no file is oversized, so the dialog then stays away.
    if (std::ranges::all_of(oversized_, isAgreed)) return true;
    // Images are as large as they can be by now.
    const LargerMedium* const larger = makesImages_ ? nullptr : mediumForOversized(drive);
    ReturnType answer = showOversized(larger, kExplainSpace);
    // RT_Ok accepts the larger disc, RT_Yes goes on without the files. If some do not fit even
    // then, they are shown once more without an offer.
    if (answer == RT_Ok && larger) {
        changeTo(*larger, drive);
        answer = oversized_.empty() ? RT_Yes : showOversized(nullptr, kExplainFiles);
    }
    // The paths are kept even after a refusal, but then prepare() calls end(), which clears them.
    for (const std::u16string& path : std::views::keys(oversized_)) agreed_.oversized.insert(path);
    return answer == RT_Yes;
}

/// An image of a larger disc costs no more, so nobody needs to be asked about that.
void DiscSetRun::enlargeImages(const Drive& drive) {
    const bool isCd = mediaKB_ >= kKilobytesOfCD && mediaKB_ < kKilobytesOfDVD;
    if (isCd && count_ > 1) {
        if (const LargerMedium* const dvd = mediumAbove(mediaKB_, drive)) changeTo(*dvd, drive);
    }
    // A disc may hold a little less than its kind promises: then the next kind has its turn.
    for (const LargerMedium& medium : LargerMedium::kAll) {
        const LONG largest = largestForAnyMedium(drive);
        if (largest == 0) return;
        // Both this and the largest size are read anew in each round, because changeTo() rebuilds
        // the catalog and may bring in another disc.
        const bool isIn = DiscFacts::of(drive).*medium.isIn;
        if (largest < medium.kilobytes && !isIn && medium.isRecordedBy(drive))
            changeTo(medium, drive);
    }
}

/// Of the oversized files, without those that no disc holds; 0 for none.
LONG DiscSetRun::largestForAnyMedium(const Drive& drive) const {
    LONG largest = 0;
    for (const LONG size : std::views::values(oversized_)) {
        if (size > largest && mediumAbove(size, drive)) largest = size;
    }
    return largest;
}

void DiscSetRun::SetupCatalog() {
    // The list must be empty before the call below, during which OnCatalogFileError() fills it.
    oversized_.clear();
    problems_.forgetUnasked();
    CheckError(task_->SetupCatalog(&mediaKB_, &count_));
    hasCatalog_ = true;
}

void DiscSetRun::need(NeedMediaType media) const {
    task_.query<Quillet::IDiscTaskQv>()->put_MediaType(media);
}

// Files that are larger than the disc

void DiscSetRun::OnCatalogFileError(FileErrorType reason, File* source, VARIANT_BOOL*) {
    if (reason != FET_FileTooLargeForDisc) return;
    const ComPtr file(source);
    // The path is the key, so a file that is reported twice is listed once, with its latest size.
    oversized_[valueOf(file, &File::get_SourcePath).str()] = valueOf(file, &File::get_FileSizeKB);
}

/// The smallest that the drive records and that holds so much; null for none.
const DiscSetRun::LargerMedium* DiscSetRun::mediumAbove(LONG kilobytes, const Drive& drive) {
    for (const LargerMedium& medium : LargerMedium::kAll) {
        // A size equal to the capacity does not count as fitting.
        if (kilobytes < medium.kilobytes && medium.isRecordedBy(drive)) return &medium;
    }
    return nullptr;
}

const DiscSetRun::LargerMedium* DiscSetRun::mediumForOversized(const Drive& drive) const {
    // oversized_ must not be empty, as the maximum of nothing is undefined; the caller returns
    // earlier in that case. The largest file decides, so one that fits nowhere means no offer,
    // even if others would fit.
    return mediumAbove(std::ranges::max(std::views::values(oversized_)), drive);
}

ReturnType DiscSetRun::showOversized(const LargerMedium* offered, ExplainCode code) const {
    std::vector<plugin::FileListDialog::File> rows;
    for (const auto& [path, size] : oversized_) rows.push_back({path, {}});
    const plugin::PluginHost words = host_.about(form());
    return plugin::FileListDialog{.title = words.ownText(text::kOversized),
                                  .titleOfOne = words.ownText(text::kOversizedOne),
                                  .okText = offered ? host_.ownText(offered->button) : u"",
                                  .flags = FDT_ShowExplain,
                                  .explainCode = code}
        .show(host_, rows);
}

void DiscSetRun::changeTo(const LargerMedium& medium, const Drive& drive) {
    // The catalog was divided for the old capacity. It is given up before the media type changes,
    // and SetupCatalog() then sets the capacity, the count and the oversized files anew.
    task_->UnsetupCatalog();
    const NeedMediaType media = medium.need | NMT_BLANK;
    // The engine would see no reason to ask while a smaller disc of that kind is in.
    if (DiscFacts::of(drive).*medium.isIn) {
        if (!prompts_.askForLarger(drive, media)) throw run_error::declined;
    }
    need(media);
    SetupCatalog();
}

// From disc to disc

bool DiscSetRun::askAboutFurtherDiscs() {
    // After a question about three discs, a new plan with two or three passes without another one,
    // while four are asked about again.
    if (count_ <= agreed_.discs) return true;
    agreed_.discs = count_;
    // The first disc is already in the drive, but no image is made yet: a count of 3 is told as
    // three images or as two further discs.
    const std::u16string question =
        makesImages_ ? host_.ownText(text::kAskSeveralImages, count_, MediaDescription())
                     : host_.ownText(text::kAskSeveralDiscs, count_ - 1, MediaDescription());
    return host_.messageBox(question, MB_YESNO | kEnterAgrees,
                            host_.verbs(hub_text::kVerbRecord)) == IDYES;
}

HRESULT DiscSetRun::recordDisc(StartDiscTaskType what) {
    // With the numbers that the recorder gives to equal names, the next recording would look like
    // one more part of the set.
    if (makesImages_ && count_ > 1) task_->put_VolumeLabel(format(u"%s_%d", label_, number_ + 1));
    // The engine gets the index from 0, while the label above counts from 1: with number_ at 1 the
    // label ends in _2.
    return task_->RecordDisc(what, number_);
}

bool DiscSetRun::askForNextDisc() const {
    if (makesImages_) return true;
    // advance() has come before, so number_ tells here how many parts are settled.
    const std::u16string question =
        host_.ownText(text::kNextDisc, number_, count_, MediaDescription());
    return plugin::insist(host_, [&] { return host_.messageBox(question, MB_OKCANCEL) == IDOK; });
}

bool DiscSetRun::askToRepeat(std::u16string_view reason, DiscFate left) const {
    // A disc that was written to needs a replacement. An untouched disc or an image only needs
    // another try.
    const int question =
        isWrittenTo(left) && !makesImages_ ? text::kAskOtherDisc : text::kAskRepeatPart;
    const std::u16string asked = host_.ownText(question, number_ + 1, count_, reason);
    return plugin::insist(host_, [&] {
        return host_.messageBox(asked, MB_OKCANCEL | MB_ICONWARNING,
                                {standardText(StandardText::retry)}) == IDOK;
    });
}

void DiscSetRun::end() {
    // The flag is cleared as it is read, so a second end() leaves the catalog alone.
    if (std::exchange(hasCatalog_, false)) task_->UnsetupCatalog();
    number_ = count_ = 0;
    agreed_ = {};
}

std::u16string DiscSetRun::incompleteNote() const {
    return number_ > 0 ? host_.about(form()).ownText(text::kSetIncomplete, number_, count_) : u"";
}

std::u16string DiscSetRun::MediaDescription() const {
    // The kind is that of the disc seen in plan(), the size that of the latest catalog.
    const int kind = disc_.isBd    ? text::kKindBd
                     : disc_.isHd  ? text::kKindHd
                     : disc_.isDvd ? text::kKindDvd
                                   : text::kKindCd;
    return host_.ownText(kind, host_.formatKB(mediaKB_));
}

}  // namespace tovan::ferrow
