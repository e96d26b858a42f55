/*
 * Puts a drive before its clients: simple questions go straight to the unit, and discs are handed
 * out as DiscQv objects made from one snapshot of the unit's state. Inserting and reading images
 * go through askDrive, which may come back without an answer, so the work given to it owns or
 * shares all that it uses. What is demanded of a disc lies in request_, on which the objection,
 * the least size and the consent to erase rest. After leaveEngine() the object goes on without its
 * engine and falls back on defaults.
 */
#include "engine/objects/drive_qv.h"

#include <algorithm>

#include "engine/disclib/ask_drive.h"
#include "engine/disclib/disc_image.h"
#include "engine/disclib/disc_kinds.h"
#include "engine/disclib/results.h"
#include "engine/objects/disc_qv.h"
#include "engine/objects/engine_qv.h"
#include "outside/recorder/qv_library.h"
#include "platform/system/volumes.h"

namespace tovan::engine {
namespace {

using recorder::Family;
using recorder::Medium;

/// For each kind of speeds its family, and the medium that tells them when there is no disc.
struct SpeedKind {
    DisplayMediaSpeedsType type;
    Family family;
    Medium usual;
};
// speeds() looks its argument up here, so a type without a row gets an empty list.
constexpr SpeedKind kSpeedKinds[] = {
    {DST_CD, Family::cd, Medium::cdR},
    {DST_DVD, Family::dvd, Medium::dvdPlusR},
    {DST_BD, Family::bluRay, Medium::bdR},
    {DST_HD, Family::hdDvd, Medium::hdDvdR},
};

/// No drive is that fast; some say they are.
constexpr LONG kFastestShown = 5000;

/// Speeds as they are printed on the boxes of discs and drives.
int displaySpeed(int speed, Medium medium) {
    // Speeds come in hundredths of the single speed. Anything from 1 to 140 is shown as 100; zero
    // and less become 0, which get_DisplayMediaSpeeds then leaves out.
    if (speed <= 140) return speed > 0 ? 100 : 0;
    if (speed >= Build::speedShownExactly && speed < Build::speedShownExactly + 10) {
        return Build::speedShownExactly;
    }
    // Between the single speed and 300 only 200 and 240 are shown. 240 and 200 stay as they are on
    // every medium; anything else, say 220, becomes 240 on a DVD+R or DVD+RW and 200 elsewhere.
    if (speed < 300) {
        const bool isPlus = medium == Medium::dvdPlusR || medium == Medium::dvdPlusRw;
        return speed == 240 || (speed != 200 && isPlus) ? 240 : 200;
    }
    // The two odd multiples that are kept. They must be caught before the rounding to even ones,
    // which would make 200 of 300 and 400 of 500.
    if (speed == 300 || speed == 500) return speed;
    const int hundreds = speed / 100;
    // What is left goes to an even multiple. 850 has the even 8 and gives 800. With an odd one, an
    // exact 700 goes down to 600, but 730 goes up to 800.
    if (hundreds % 2 == 0) return hundreds * 100;
    return (speed % 100 == 0 ? hundreds - 1 : hundreds + 1) * 100;
}

std::u16string nameInStyle(Drive& unit, DriveDescriptionType style) {
    if (style == DDT_TypeOnly) {
        // The highest kind is asked first, because a Blu-ray recorder may well write DVDs too and
        // would otherwise be called by the lesser name. "CD" is what remains, even for a drive
        // that records nothing.
        if (unit.IsBDRecorder()) return u"Blu-ray";
        return unit.IsDVDRecorder() ? u"DVD" : u"CD";
    }
    return style == DDT_ModelOnly ? unit.GetIdentityStrings().model : unit.name();
}

}  // namespace

HRESULT DriveQv::Eject(VARIANT_BOOL wait) {
    // Only the waiting form takes a stop token, so that cancelling the task can end the wait.
    return wait ? unit_->Eject(stopOfTask()) : unit_->Eject();
}

HRESULT DriveQv::Close(VARIANT_BOOL wait) {
    return wait ? unit_->CloseTray(stopOfTask()) : unit_->CloseTray();
}

HRESULT DriveQv::get_Path(BSTR* path) {
    *path = unit_->path();
    return S_OK;
}

HRESULT DriveQv::get_Index(LONG* index) {
    // The index is the place in the engine's list, so there is none once the drive has left its
    // engine.
    if (!engine_) return E_FAIL;
    const auto& drives = engine_->drives();
    *index =
        static_cast<LONG>(std::ranges::find(drives, this, &ComPtr<DriveQv>::get) - drives.begin());
    return S_OK;
}

HRESULT DriveQv::get_Disc(DiscInfoType level, ComPtr<Build::IDiscQv>* disc) {
    // Waits when the caller asks for it, or when the build waits for discs and the drive is still
    // starting up. Otherwise the answer is what is known so far, which may be no disc.
    const bool waits = level & DIT_ReadNow || (Build::waitsForDiscs && unit_->isStartingUp());
    if (waits) unit_->waitForDisc(stopOfTask());
    // Taken once, so that the disc and the number of its reading belong together. Two calls could
    // straddle a change of disc.
    const recorder::UnitState now = unit_->state();
    *disc = makeObject<DiscQv>(this, withOverburn(now.disc, engine_ ? engine_->overburn() : 0),
                               now.reading);
    return S_OK;
}

HRESULT DriveQv::get_Description(BSTR* text) {
    // The style is the engine's setting for all drives, so the same drive may change its
    // description when that changes.
    const DriveDescriptionType style = engine_ ? engine_->descriptionStyle() : DDT_Default;
    *text = numberedUnit(nameInStyle(*unit_, style), unit_->GetLetter());
    return S_OK;
}

HRESULT DriveQv::get_FullDescription(BSTR* text) {
    const recorder::UnitIdentity& identity = unit_->GetIdentityStrings();
    *text = identity.vendor + u" " + identity.model + u" " + identity.revision;
    return S_OK;
}

HRESULT DriveQv::GetDescription(std::u16string_view, BSTR* text) {
    // Names of drives are the same in every language.
    return get_Description(text);
}

HRESULT DriveQv::get_StringID(BSTR* id) {
    *id = unit_->GetIdentityStrings().key;
    return S_OK;
}

HRESULT DriveQv::get_Recorder(VARIANT_BOOL* records) {
    *records = unit_->isRecorder();
    return S_OK;
}
HRESULT DriveQv::get_CDRecorder(VARIANT_BOOL* records) {
    *records = unit_->IsCDRecorder();
    return S_OK;
}
HRESULT DriveQv::get_DVDRecorder(VARIANT_BOOL* records) {
    *records = unit_->IsDVDRecorder();
    return S_OK;
}
HRESULT DriveQv::get_DVD9Recorder(VARIANT_BOOL* records) {
    *records = unit_->IsDVD9Recorder();
    return S_OK;
}
HRESULT DriveQv::get_DVDMinus9Recorder(VARIANT_BOOL* records) {
    *records = unit_->IsDVDMinus9Recorder();
    return S_OK;
}
HRESULT DriveQv::get_DVDPlus9Recorder(VARIANT_BOOL* records) {
    *records = unit_->IsDVDPlus9Recorder();
    return S_OK;
}
HRESULT DriveQv::get_DVDMinus9Fmt4Recorder(VARIANT_BOOL* records) {
    *records = unit_->IsDVDMinus9Recorder();
    return S_OK;
}
HRESULT DriveQv::get_BDRecorder(VARIANT_BOOL* records) {
    *records = unit_->IsBDRecorder();
    return S_OK;
}
HRESULT DriveQv::get_HDRecorder(VARIANT_BOOL* records) {
    *records = unit_->IsHDDVDRecorder();
    return S_OK;
}

HRESULT DriveQv::get_CanMediaTest(VARIANT_BOOL* can) {
    *can = unit_->testsWriting();
    return S_OK;
}

HRESULT DriveQv::get_SupportedMedia(MediaPhysicalType* media) {
    *media = unit_->writableMedia();
    return S_OK;
}

// Raw speeds in hundredths for one family, which the two public getters then round in their own
// ways.
std::vector<LONG> DriveQv::speeds(DisplayMediaSpeedsType type) const {
    const auto* const kind = std::ranges::find(kSpeedKinds, type, &SpeedKind::type);
    if (kind == std::end(kSpeedKinds)) return {};
    const recorder::UnitState now = unit_->state();
    std::vector<int> speeds = now.speeds;
    // The unit's own list holds for the disc that is in. Asked for DVD speeds with a CD inserted,
    // or with nothing, the library is asked about the usual medium instead, here a DVD+R.
    if (!now.disc || now.disc->family() != kind->family)
        qv(library::speedsFor, unit_->unit(), kind->usual, speeds);
    return {speeds.begin(), speeds.end()};
}

HRESULT DriveQv::get_MediaSpeeds(DisplayMediaSpeedsType type, SAFEARRAY* speeds) {
    std::vector<LONG> all = this->speeds(type);
    if (type == DST_CD) {
        // CDs are told in whole multiples: with a rounding below 100, 4800 becomes 48. The other
        // families stay in hundredths.
        for (LONG& speed : all) speed = (speed + Build::cdSpeedRounding) / 100;
    }
    *speeds = std::move(all);
    return S_OK;
}

HRESULT DriveQv::get_DisplayMediaSpeeds(DisplayMediaSpeedsType type, SAFEARRAY* speeds) {
    const auto disc = unit_->state().disc;
    std::vector<LONG> all = this->speeds(type);
    for (LONG& speed : all) {
        // Without a disc the medium is none, which does not count as a plus medium in
        // displaySpeed.
        speed = type == DST_CD ? (speed + Build::cdSpeedRounding) / 100
                               : displaySpeed(speed, disc ? disc->medium : Medium::none);
    }
    // Done after the rounding, because it is the rounding that turns useless speeds into 0.
    std::erase_if(all, [&](LONG speed) { return speed <= 0 || speed >= kFastestShown; });
    // Fastest first. Sorting is also needed for the next step, since unique drops only equal
    // neighbours: 1600, 800, 1600 becomes 1600, 1600, 800 and then 1600, 800.
    std::ranges::sort(all, std::greater());
    const auto [first, last] = std::ranges::unique(all);
    all.erase(first, last);
    *speeds = std::move(all);
    return S_OK;
}

HRESULT DriveQv::get_TrayState(TrayStateType* state) {
    *state = static_cast<TrayStateType>(unit_->GetTrayState());
    return S_OK;
}

HRESULT DriveQv::get_Lock(VARIANT_BOOL* locked) {
    *locked = static_cast<bool>(lock_);
    return S_OK;
}

HRESULT DriveQv::put_Lock(VARIANT_BOOL locked) {
    // Locks are not counted. Locking twice keeps the first hold, and a single unlock lets it go.
    if (locked == static_cast<bool>(lock_)) return S_OK;
    if (!locked) {
        // Assigning an empty hold gives up the old one.
        lock_ = {};
        return S_OK;
    }
    return resultOf([&] {
        // The name tells others who holds the drive; without an engine it is empty. Should begin
        // throw, the assignment does not take place and lock_ stays empty, so get_Lock still tells
        // the truth.
        lock_ =
            Drive::Use::begin(unit_, engine_ ? engine_->appName() : std::u16string(), stopOfTask());
    });
}

HRESULT DriveQv::get_LockTray(VARIANT_BOOL* locked) {
    *locked = unit_->isTrayLocked();
    return S_OK;
}

HRESULT DriveQv::put_LockTray(VARIANT_BOOL locked) {
    // While a disc is in use the tray's lock is left alone, both for locking and unlocking.
    if (unit_->isDiscInUse()) return task_error::busy;
    unit_->LockTray(locked);
    return S_OK;
}

HRESULT DriveQv::IsAvailable(BSTR* busyApp, VARIANT_BOOL* available) {
    std::u16string holder;
    *available = unit_->IsAvailable(&holder);
    *busyApp = holder;
    return S_OK;
}

HRESULT DriveQv::get_Simulated(VARIANT_BOOL* simulated) {
    *simulated = unit_->isSimulated();
    return S_OK;
}

HRESULT DriveQv::get_ImagePath(BSTR* path) {
    // Starts empty, which is also the answer if the library writes nothing into it.
    std::u16string image;
    qv(library::imagePath, unit_->unit(), image);
    *path = image;
    return S_OK;
}

HRESULT DriveQv::insert(std::u16string_view image, bool isBorrowed, UnusableFile* unusable) {
    if (!unit_->isSimulated()) return task_error::notPossible;
    if (unit_->isDiscInUse()) return task_error::busy;
    if (image.empty()) return task_error::badImage;
    // An earlier insertion is told to stop before insertion_ is overwritten, since after that
    // StopInserting could no longer reach it.
    StopInserting();
    // Shared between this object, this call and the work below, which may outlast the call.
    const auto insertion = insertion_ = std::make_shared<Insertion>();
    const std::stop_token stop = insertion->stop.get_token();
    recorder::SimulatedDisc disc{.image = std::u16string(image), .isBorrowed = isBorrowed};
    // Lets the library ask during the work whether to go on. It holds just the stop token, by
    // value.
    disc.isStillWanted = [stop] { return !stop.stop_requested(); };
    // Everything is captured by value, as the work may still run when this method has returned and
    // its arguments are gone.
    const auto insert = [insertion, stop, disc, unit = unit_->unit()] {
        const recorder::Result result = qv(library::insertDisc, unit, disc);
        // A failure after a stop says nothing about the image, so the file is examined only when
        // nobody has stopped the insertion.
        const bool isRefused = result != recorder::Result::done && !stop.stop_requested();
        const std::pair inserted(result,
                                 isRefused ? whyUnusable(disc.image, result) : UnusableFile());
        // Set by the work itself, so that get_Inserting turns false as soon as the library is
        // done, even before the caller has the answer.
        insertion->isOver = true;
        return inserted;
    };
    const auto asked = std::chrono::steady_clock::now();
    const auto inserted = askDrive(insert, stop);
    // Needed when askDrive gave up: the work may still be running, and this tells it that its disc
    // is no longer wanted. It goes through the local pointer, so a newer insertion in insertion_
    // is not hit.
    insertion->stop.request_stop();
    if (!inserted) return whyUnanswered(asked);
    const recorder::Result result = inserted->first;
    *unusable = inserted->second;
    // Being stopped must not look like a bad image, so it is sorted out before all other failures.
    if (result == recorder::Result::cancelled) return E_ABORT;
    if (result != recorder::Result::done) return task_error::badImage;
    // One disc may look like the other, and clients must hear of it all the same.
    if (engine_) engine_->monitor().forget(*this);
    return S_OK;
}

HRESULT DriveQv::ReturnImage() {
    return resultOfCall(qv(library::returnDisc, unit_->unit()));
}

HRESULT DriveQv::ReadImage(std::u16string_view path, const std::stop_token& stop,
                           ComPtr<IUnknown>* disc, UnusableFile* unusable) {
    // The path is copied into a string, because the view may point to text that is gone while the
    // work still runs.
    const auto read = [path = std::u16string(path)] {
        std::pair<recorder::Disc, UnusableFile> found;
        const recorder::Result result = qv(library::imageDisc, path, found.first);
        if (result != recorder::Result::done) found.second = whyUnusable(path, result);
        return found;
    };
    const auto asked = std::chrono::steady_clock::now();
    auto found = askDrive(read, stop);
    if (!found) return whyUnanswered(asked);
    *unusable = std::move(found->second);
    // An empty path is the sign of success here; only a failed reading fills in the reason.
    if (!unusable->path.empty()) return task_error::badImage;
    *disc = ComPtr<Build::IDiscQv>(
        makeObject<DiscQv>(this, std::move(found->first), DiscQv::kInNoDrive));
    return S_OK;
}

HRESULT DriveQv::get_Inserting(VARIANT_BOOL* inserting) {
    *inserting = insertion_ && !insertion_->stop.stop_requested() && !insertion_->isOver;
    return S_OK;
}

HRESULT DriveQv::StopInserting() {
    if (insertion_) insertion_->stop.request_stop();
    return S_OK;
}

HRESULT DriveQv::get_Objection(DiscObjection* objection) {
    using enum DiscObjection;
    *objection = none;
    // Without a request there is nothing to object to, and without a disc nothing to object
    // against.
    const auto disc = unit_->state().disc;
    if (!request_ || !disc) return S_OK;
    const auto isIn = [&](const recorder::Disc& own) { return isSameDisc(own, *disc); };
    const std::uint32_t overburn = engine_ ? engine_->overburn() : 0;
    // The first reason that holds wins: a disc already used in the set is named as such, even if
    // it is also too small.
    if (std::ranges::any_of(request_->own, isIn))
        *objection = ofSameSet;
    else if (request_->isSwapped)
        *objection = swapped;
    else if (onceErased(*disc, overburn).free < request_->least)
        *objection = tooSmall;
    return S_OK;
}

HRESULT DriveQv::get_LeastKB(LONG* kilobytes) {
    *kilobytes = request_ ? static_cast<LONG>(request_->least * 2) : 0;
    return S_OK;
}

HRESULT DriveQv::LetErase(IUnknown* disc, VARIANT_BOOL fully) {
    if (!request_ || !request_->erases) return task_error::notPossible;
    const std::uint64_t reading =
        valueOf(ComPtr(disc).query<IDiscReadingQv>(), &IDiscReadingQv::get_Reading);
    // 0 comes from an object without a disc or from an image that is only looked at, neither of
    // which can be erased in the drive.
    if (reading == 0) return E_INVALIDARG;
    // The consent is tied to one reading, not to the drive, so it names exactly the disc that the
    // client saw. A later call replaces it.
    request_->consent = {reading, fully};
    return S_OK;
}

HRESULT DriveQv::LeaveOpen() {
    unit_->leaveOpen();
    return S_OK;
}

HRESULT DriveQv::AwaitDisc(const std::stop_token& stop) {
    // Ends by the caller's own token, where get_Disc uses that of the task.
    return unit_->waitForDisc(stop);
}

void DriveQv::leaveEngine() {
    // Clients may hold the drive longer than the engine has it. From here on get_Index fails, the
    // overburn counts as 0 and the description has its default style.
    engine_ = nullptr;
    // The hold is given up here, as the object itself may live on for as long as a client keeps
    // it.
    lock_ = {};
}

}  // namespace tovan::engine
