#include "outside/recorder/drives/burn_drive.h"

#include <fcntl.h>
#include <libburn/libburn.h>
#include <linux/cdrom.h>
#include <sys/ioctl.h>

#include <algorithm>
#include <set>
#include <thread>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/base/host_file.h"
#include "outside/recorder/drives/burn_library.h"
#include "outside/recorder/drives/burn_media.h"
#include "outside/recorder/drives/burn_session.h"
#include "outside/recorder/drives/sound_reader.h"
#include "platform/base/text.h"

namespace tovan::recorder {

using namespace burn;

namespace {

constexpr auto kPatience = std::chrono::seconds(5);

/// A look at the unit that disturbs nobody who uses it.
int ask(const std::string& device, unsigned long request, int argument = 0) {
    const HostFile file(::open(device.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC));
    return file ? ::ioctl(file.descriptor(), request, argument) : -1;
}

std::u16string trimmed(const char* text) {
    return std::u16string(trim(fromUtf8(text)));
}

}  // namespace

/// Has the unit to itself and keeps it open.
class BurnDrive::Turn {
  public:
    explicit Turn(BurnDrive& drive) : lock_(drive.working_, kPatience), reserved_(check(drive)) {}

  private:
    BurnDrive& check(BurnDrive& drive) const {
        if (!lock_) throw Failure(Result::busy);
        return drive;
    }

    std::unique_lock<std::recursive_timed_mutex> lock_;
    Reserved reserved_;
};

BurnDrive::BurnDrive(const std::string& address) : address_(address) {
    startBurnLibrary();
    std::string writable = address;
    if (burn_drive_scan_and_grab(&info_, writable.data(), 0) != 1)
        throw Failure(Result::busy, takeUnitTrouble().text);
    drive_ = info_->drive;
    describeUnit();
    rememberSpeeds();
    burn_drive_release(drive_, 0);
}

BurnDrive::~BurnDrive() {
    sound_.reset();
    if (reservations_ > 0) burn_drive_release(drive_, 0);
    burn_drive_info_free(info_);
}

void BurnDrive::describeUnit() {
    identity_.vendor = trimmed(info_->vendor);
    identity_.model = trimmed(info_->product);
    identity_.revision = trimmed(info_->revision);
    char* serial = nullptr;
    int length = 0;
    if (burn_drive_get_serial_no(drive_, &serial, &length) <= 0) serial = nullptr;
    identity_.key = identity_.vendor + u" " + identity_.model + u" " +
                    fromUtf8(serial && length > 0 ? serial : address_.c_str());
    std::free(serial);
    buffer_ = info_->buffer_size;

    int count = 0;
    int profiles[64];
    char current[64];
    burn_drive_get_all_profiles(drive_, &count, profiles, current);
    for (int i = 0; i < count; ++i) writes_ |= mediaProfile(profiles[i]).ability;
    if (!info_->write_cdr) writes_ &= ~std::uint32_t{kWritesCdR};
    if (!info_->write_cdrw) writes_ &= ~std::uint32_t{kWritesCdRw};
    if (!info_->write_dvdr) writes_ &= ~std::uint32_t{kWritesDvdMinusR | kWritesDvdMinusRw};
    if (isFile()) writes_ = kWritesBdRe;
}

std::uint32_t BurnDrive::features() const {
    return kSurvivesUnderruns | (info_->write_simulate ? kTestsWriting : 0u) |
           (writes_ & kWritesCdR ? kWritesCdText : 0u);
}

void BurnDrive::rememberSpeeds() {
    burn_speed_descriptor* list = nullptr;
    if (burn_drive_get_speedlist(drive_, &list) <= 0) return;
    int profile = 0;
    char name[80];
    burn_disc_get_profile(drive_, &profile, name);
    const int single = kilobytesPerSecond(traits(mediaProfile(profile).medium).family);
    std::set<int, std::greater<>> speeds;
    for (const burn_speed_descriptor* each = list; each; each = each->next)
        if (each->write_speed > 0) speeds.insert(each->write_speed * 100 / single);
    burn_drive_free_speedlist(&list);
    speeds_.assign(speeds.begin(), speeds.end());
}

std::vector<int> BurnDrive::writeSpeeds(Medium) const {
    return speeds_;
}

UnitStatus BurnDrive::status() {
    // A unit that writes should not be disturbed.
    if (isFile() || changing_) return UnitStatus::ready;
    switch (ask(address_, CDROM_DRIVE_STATUS, CDSL_CURRENT)) {
        case CDS_DISC_OK:
            return UnitStatus::ready;
        case CDS_TRAY_OPEN:
            return UnitStatus::trayOpen;
        case CDS_DRIVE_NOT_READY:
            return UnitStatus::becomingReady;
        case CDS_NO_DISC:
            return UnitStatus::noDisc;
        default:
            return UnitStatus::gone;
    }
}

TrayState BurnDrive::tray() {
    switch (status()) {
        case UnitStatus::trayOpen:
            return TrayState::open;
        case UnitStatus::gone:
            return TrayState::unknown;
        default:
            return TrayState::closed;
    }
}

void BurnDrive::move(MoveDisc move) {
    if (isFile()) return;
    const std::unique_lock lock(working_, kPatience);
    if (!lock) throw Failure(Result::busy);
    known_.store(nullptr);
    sound_.reset();
    const bool eject = move == MoveDisc::eject;
    if (eject) ask(address_, CDROM_LOCKDOOR, 0);
    if (ask(address_, eject ? CDROMEJECT : CDROMCLOSETRAY) < 0)
        throw Failure(Result::notPossible, "the tray does not move");
}

void BurnDrive::lock(bool locked) {
    if (!isFile()) ask(address_, CDROM_LOCKDOOR, locked);
}

void BurnDrive::reserve(bool reserved) {
    const std::unique_lock lock(working_, kPatience);
    if (!lock) throw Failure(Result::busy);
    if (reserved) {
        if (reservations_ == 0 && burn_drive_grab(drive_, 0) != 1)
            throw Failure(Result::busy, takeUnitTrouble().text);
        ++reservations_;
    } else if (reservations_ > 0 && --reservations_ == 0) {
        burn_drive_release(drive_, 0);
    }
}

Disc BurnDrive::disc() {
    const std::unique_lock lock(working_, std::chrono::milliseconds(100));
    std::shared_ptr<const Disc> known = known_;
    if (!lock && known) return *known;
    if (status() != UnitStatus::ready) {
        if (lock) known_.store(nullptr);
        throw Failure(Result::notReady);
    }
    const bool changed = !isFile() && ask(address_, CDROM_MEDIA_CHANGED, CDSL_CURRENT) != 0;
    if (known && !changed) return *known;
    const Turn turn(*this);
    burn_drive_re_assess(drive_, 0);
    known = std::make_shared<const Disc>(describeDisc(drive_, *this));
    known_ = known;
    rememberSpeeds();
    return *known;
}

void BurnDrive::read(const Track& track, std::uint32_t block, std::span<std::byte> into) {
    const Turn turn(*this);
    if (track.audio) {
        if (!sound_) sound_ = std::make_unique<SoundReader>(address_);
        sound_->read(block, into);
        return;
    }
    off_t count = 0;
    if (burn_read_data(drive_, off_t{block} * off_t{kDataBlock},
                       reinterpret_cast<char*>(into.data()), static_cast<off_t>(into.size()),
                       &count, 2) <= 0) {
        const UnitTrouble trouble = takeUnitTrouble();
        throw Failure::whileReading(Result::readFailed, trouble.text, trouble.sense);
    }
}

template <class Change>
void BurnDrive::change(Change change) {
    const Disc before = disc();
    sound_.reset();
    changing_ = true;
    std::exception_ptr failure;
    try {
        change(before);
    } catch (...) {
        failure = std::current_exception();
    }
    changing_ = false;
    known_.store(nullptr);
    burn_drive_re_assess(drive_, 0);
    if (!failure) return;
    if (status() != UnitStatus::ready) throw Failure(Result::discGone);
    std::rethrow_exception(failure);
}

void BurnDrive::write(Recording& recording, const WriteOptions& options, Progress& progress) {
    const Turn turn(*this);
    change([&](const Disc& before) {
        if (before.state == DiscState::closed) throw Failure(Result::notBlank);
        if (recording.total() > before.free + options.overburn) throw Failure(Result::doesNotFit);
        if (before.overwritable) format(progress);
        BurnSession(drive_, before, options).write(recording, progress);
    });
}

/// New discs of some kinds cannot be written before they are formatted.
void BurnDrive::format(Progress& progress) {
    int status = 0;
    off_t size = 0;
    unsigned spare = 0;
    int formats = 0;
    if (burn_disc_get_formats(drive_, &status, &size, &spare, &formats) <= 0 ||
        status != BURN_FORMAT_IS_UNFORMATTED)
        return;
    progress.begin(Stage::preparing, 1000);
    burn_disc_format(drive_, 0, 0);
    wait(progress);
}

void BurnDrive::erase(bool quick, Progress& progress) {
    const Turn turn(*this);
    change([&](const Disc& before) {
        progress.begin(Stage::erasing, 1000);
        // Where any block can be written, nothing has to go but what leads to the files.
        constexpr std::uint32_t kLeadingBlocks = 320;
        if (before.overwritable)
            overwriteAll(quick ? kLeadingBlocks : before.capacity, progress);
        else
            blank(quick, progress);
        progress.setDone(1000);
    });
}

void BurnDrive::blank(bool quick, Progress& progress) {
    if (burn_disc_erasable(drive_) != 1) throw Failure(Result::notPossible);
    burn_disc_erase(drive_, quick);
    wait(progress);
}

/// Neither erasing nor formatting can be broken off.
void BurnDrive::wait(Progress& progress) {
    burn_progress now{};
    while (burn_drive_get_status(drive_, &now) != BURN_DRIVE_IDLE) {
        if (now.sectors > 0)
            progress.setDone(std::uint64_t(now.sector) * 1000 / std::uint64_t(now.sectors));
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    }
    if (burn_drive_wrote_well(drive_) != 1) throwTrouble(Result::writeFailed);
}

void BurnDrive::overwriteAll(std::uint32_t blocks, Progress& progress) {
    std::vector<char> nothing(32 * kDataBlock);
    for (std::uint32_t block = 0; block < blocks; block += 32) {
        progress.throwIfCancelled();
        if (burn_random_access_write(drive_, off_t{block} * off_t{kDataBlock}, nothing.data(),
                                     static_cast<off_t>(nothing.size()),
                                     block + 32 >= blocks) != 1) {
            throwTrouble(Result::writeFailed);
        }
        progress.setDone(std::uint64_t{block} * 1000 / blocks);
    }
}

void BurnDrive::close(Progress& progress) {
    const Turn turn(*this);
    change([&](const Disc& before) {
        if (before.state != DiscState::appendable || before.overwritable)
            throw Failure(Result::notPossible);
        progress.begin(Stage::closing, 0);
        closeDisc(drive_);
    });
}

}  // namespace tovan::recorder
