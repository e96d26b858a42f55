#include "outside/recorder/drives/device.h"

#include <fcntl.h>
#include <linux/cdrom.h>
#include <linux/fs.h>
#include <sys/ioctl.h>
#include <sys/stat.h>

#include <algorithm>
#include <atomic>
#include <cstring>
#include <ctime>
#include <fstream>
#include <mutex>
#include <ranges>
#include <thread>

#include "outside/recorder/base/blocks.h"
#include "outside/recorder/base/failure.h"
#include "outside/recorder/base/host_file.h"
#include "outside/recorder/base/trace.h"
#include "platform/base/text.h"
#include "platform/system/mounts.h"
#include "platform/system/udisks.h"

namespace tovan::recorder {

namespace {

bool isMounted(const std::string& path) {
    return !mountedFolder(path).empty();
}

/// Neither waits for a disc nor disturbs anybody who uses the unit.
Descriptor tryToOpen(const std::string& path, int flags) {
    return Descriptor(::open(path.c_str(), flags | O_NONBLOCK | O_CLOEXEC));
}

/// udev looks at a unit that was just plugged in before it gives users the right to use it.
Descriptor openOnceAllowed(const std::string& path) {
    constexpr std::chrono::seconds kUdevTimeout(10);
    struct stat file {};
    const bool isNew = stat(path.c_str(), &file) == 0 &&
                       std::time(nullptr) - file.st_ctim.tv_sec < kUdevTimeout.count();
    const auto deadline = std::chrono::steady_clock::now() + kUdevTimeout;
    for (;;) {
        Descriptor device = tryToOpen(path, O_RDONLY);
        const bool isRefused = !device && errno == EACCES;
        if (!isRefused || !isNew || std::chrono::steady_clock::now() > deadline) return device;
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    }
}

Failure failureToOpen(const std::string& path, int error) {
    const Result result = error == EBUSY                      ? Result::busy
                          : error == EACCES || error == EPERM ? Result::noPermission
                                                              : Result::notReady;
    return Failure(result, path + ": " + std::strerror(error));
}

Mmc commandsTo(const std::string& path, int access) {
    Descriptor device = tryToOpen(path, access);
    if (!device) throw failureToOpen(path, errno);
    return Mmc(std::move(device));
}

/// O_EXCL, by which recording programs and mounts keep out of each other's way.
class Claim {
  public:
    explicit Claim(std::string path) : path_(std::move(path)) {}

    void take() {
        std::scoped_lock lock(changing_);
        if (count_ == 0) exclusive_ = openUnlessMounted();
        ++count_;
    }
    void release() {
        std::scoped_lock lock(changing_);
        if (count_ > 0 && --count_ == 0) exclusive_ = {};
    }
    bool isTaken() const { return count_ > 0; }

    void unmount() {
        if (isMounted(path_) && !unmountDevice(path_))
            traceTrouble("UDisks2", std::strerror(errno));
        std::scoped_lock lock(changing_);
        if (!exclusive_) exclusive_ = openUnlessMounted();
        if (!exclusive_) throw Failure(Result::mounted, path_);
    }

  private:
    Descriptor openUnlessMounted() const {
        // udev and the desktop look at every new disc for a moment.
        for (int triesLeft = 10;; --triesLeft) {
            Descriptor exclusive = tryToOpen(path_, O_RDWR | O_EXCL);
            const int error = errno;
            if (exclusive || (error == EBUSY && isMounted(path_))) return exclusive;
            if (error != EBUSY || triesLeft == 0) throw failureToOpen(path_, error);
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
        }
    }

    const std::string path_;
    std::mutex changing_;
    std::atomic<int> count_ = 0;
    Descriptor exclusive_;
};

/// By PREVENT MEDIUM REMOVAL: the kernel's own lock outlives a crash, and only root can undo it
/// while anybody has the device open.
class TrayLock {
  public:
    explicit TrayLock(std::string path) : path_(std::move(path)) {}

    void wish(bool locked) {
        std::scoped_lock lock(setting_);
        Mmc unit = commandsTo(path_, O_RDWR);
        if (!changing_) unit.preventRemoval(locked);
        wished_.reset();
        if (locked) wished_ = std::move(unit);
    }

    bool isWished() {
        std::scoped_lock lock(setting_);
        return wished_.has_value();
    }

    void keepShut(bool changing) {
        std::scoped_lock lock(setting_);
        changing_ = changing;
        commandsTo(path_, O_RDWR).preventRemoval(changing || wished_ || isMounted(path_));
    }

  private:
    const std::string path_;
    std::mutex setting_;
    /// Open while the tray shall be locked: the kernel unlocks it when the last user has gone.
    std::optional<Mmc> wished_;
    bool changing_ = false;
};

/// The blocks before a track that have index 0, as far back as the track before.
std::uint32_t pauseBefore(const Mmc& unit, const Track& track, const Track& before) {
    std::uint32_t least = 0;
    std::uint32_t most = std::min(track.start - before.start, before.length) - 1;
    const auto narrow = [&](std::uint32_t blocks) {
        if (blocks <= least || blocks > most) return;
        if (unit.indexOf(track.start - blocks) == 0)
            least = blocks;
        else
            most = blocks - 1;
    };
    // Every look is a seek, and most pauses are none or two seconds.
    for (const std::uint32_t usual : {1, 150, 151}) narrow(usual);
    while (least < most) narrow(most - (most - least) / 2);
    return least;
}

class UnitWriter : public BlockWriter {
  public:
    UnitWriter(Mmc unit, bool fast) : unit_(std::move(unit)), fast_(fast) {}

    bool write(std::uint32_t block, std::span<const std::byte> blocks) override {
        // Without its head, nothing else can be found.
        constexpr std::uint32_t kFirstUncheckedBlock = 32;
        return unit_.tryToWrite(block, blocks, fast_ && block >= kFirstUncheckedBlock);
    }
    void flush() override { unit_.synchronizeCache(); }

  private:
    const Mmc unit_;
    const bool fast_;
};

/// One of Linux's /dev/sr devices.
class KernelDevice : public Device {
  public:
    explicit KernelDevice(const std::string& path) : path_(path), claim_(path), lock_(path) {}

    UnitTraits traits() const override {
        const auto asked = std::chrono::steady_clock::now();
        Descriptor device = openOnceAllowed(path_);
        // One that its user may not use is listed all the same, but not one that is just going.
        if (!device && errno != EACCES && errno != EPERM) throw failureToOpen(path_, errno);
        UnitTraits unit = device ? Mmc(std::move(device)).traits() : UnitTraits();
        // After this time the kernel gives a command up, and the unit seems to do nothing at all.
        constexpr std::chrono::seconds kKernelTimeout(30);
        if (std::chrono::steady_clock::now() - asked >= kKernelTimeout)
            throw Failure(Result::notReady, path_ + " does not answer");
        auto& [vendor, model, revision, key] = unit.identity;
        vendor = attribute("vendor");
        model = attribute("model");
        revision = attribute("rev");
        key = vendor + u" " + model + u" " + (key.empty() ? fromUtf8(path_) : key);
        return unit;
    }

    UnitStatus status() const override {
        const Descriptor device = tryToOpen(path_, O_RDONLY);
        // Whoever goes on to read the disc learns why that fails.
        if (!device && errno == EACCES) return UnitStatus::ready;
        switch (::ioctl(device.get(), CDROM_DRIVE_STATUS, CDSL_CURRENT)) {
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

    std::uint64_t discNumber() override {
        const Descriptor device = tryToOpen(path_, O_RDONLY);
        std::uint64_t sequence = 0;
        if (::ioctl(device.get(), BLKGETDISKSEQ, &sequence) == 0) return sequence;
        // Before Linux 5.15 there is only one flag for the whole machine, which asking clears.
        return changes_ += ::ioctl(device.get(), CDROM_MEDIA_CHANGED, CDSL_CURRENT) != 0;
    }

    void claim() override { claim_.take(); }
    void release() noexcept override { claim_.release(); }
    bool isClaimed() const override { return claim_.isTaken(); }
    void unmount() override { claim_.unmount(); }

    void lockTray(bool locked) override { lock_.wish(locked); }
    void keepShut(bool changing) noexcept override {
        try {
            lock_.keepShut(changing);
        } catch (const std::exception& error) {
            traceTrouble("tray", error.what());
        }
    }

    void moveTray(MoveDisc move) override {
        const bool ejects = move == MoveDisc::eject;
        if (ejects) lock_.wish(false);
        commandsTo(path_, O_RDONLY).moveTray(move);
        // A unit with a slot has no tray that could be open.
        if (status() == (ejects ? UnitStatus::ready : UnitStatus::trayOpen))
            throw Failure(Result::notPossible, "the tray has not moved");
    }

    bool cycleTray() override {
        if (!commandsTo(path_, O_RDONLY).closesTray()) return false;
        const bool wasLocked = lock_.isWished();
        moveTray(MoveDisc::eject);
        moveTray(MoveDisc::load);
        if (wasLocked) lock_.wish(true);
        return true;
    }

    void readData(std::uint32_t block, std::span<std::byte> into) override {
        commandsTo(path_, O_RDONLY).readData(block, into);
    }

    void readRaw(std::uint32_t block, std::span<std::byte> into) override {
        commandsTo(path_, O_RDONLY).readRaw(block, into);
    }

    bool isCopyProtected() override { return commandsTo(path_, O_RDONLY).isCopyProtected(); }

    std::vector<std::uint32_t> indexesOf(const Track& track) override {
        const Mmc unit = commandsTo(path_, O_RDONLY);
        const auto indexOf = [&](std::uint32_t block) { return unit.indexOf(track.start + block); };
        std::vector<std::uint32_t> begins;
        // Most tracks have none, and are asked only once.
        const int last = indexOf(track.length - 1);
        for (int index = 2; index <= last; ++index) {
            const auto blocks =
                std::views::iota(begins.empty() ? 0 : begins.back() + 1, track.length);
            const std::uint32_t begin = *std::ranges::lower_bound(blocks, index, {}, indexOf);
            // The sub-channel has no error correction: a misread last block has indexes that the
            // track lacks.
            if (begin == track.length || indexOf(begin) != index) break;
            begins.push_back(begin);
        }
        return begins;
    }

    void readSubChannel(Disc& disc) override {
        const Mmc unit = commandsTo(path_, O_RDONLY);
        disc.upc = unit.upc();
        Track* before = nullptr;
        int number = 0;
        for (Track& track : disc.tracks) {
            ++number;
            if (track.audio) track.isrc = unit.isrc(number);
            if (!before && track.audio) track.pregap = track.start;
            if (before && before->session == track.session && before->start < track.start) {
                track.pregap = pauseBefore(unit, track, *before);
                before->length =
                    std::min(before->end(), track.start - track.pregap) - before->start;
            }
            before = &track;
        }
    }

    Mmc recorder() override { return commandsTo(path_, O_RDWR); }
    std::unique_ptr<BlockWriter> writer(bool fast) override {
        return std::make_unique<UnitWriter>(recorder(), fast);
    }

  private:
    /// Everybody may read these, and the unit is not asked.
    std::u16string attribute(const char* name) const {
        std::ifstream file("/sys/block" / std::filesystem::path(path_).filename() / "device" /
                           name);
        std::string text;
        std::getline(file, text);
        return std::u16string(trim(fromUtf8(text)));
    }

    const std::string path_;
    Claim claim_;
    TrayLock lock_;
    std::atomic<std::uint64_t> changes_ = 0;
};

class FileWriter : public BlockWriter {
  public:
    explicit FileWriter(const std::string& path)
        : file_(::open(path.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0666)) {
        if (!file_) throw failureToOpen(path, errno);
    }

    bool write(std::uint32_t block, std::span<const std::byte> blocks) override {
        file_.write(std::uint64_t{block} * kDataBlock, blocks);
        return true;
    }
    void flush() override { file_.sync(); }

  private:
    const HostFile file_;
};

/// A file that libburn uses like a BD-RE.
class FileDevice : public Device {
  public:
    explicit FileDevice(std::string path) : path_(std::move(path)) {}

    UnitTraits traits() const override {
        return {.identity = {.key = fromUtf8(path_)}, .writes = kWritesBdRe};
    }
    UnitStatus status() const override { return UnitStatus::ready; }
    std::uint64_t discNumber() override { return 0; }
    void claim() override {}
    void release() noexcept override {}
    bool isClaimed() const override { return false; }
    void unmount() override {}
    void lockTray(bool) override {}
    void keepShut(bool) noexcept override {}
    void moveTray(MoveDisc) override {}
    bool cycleTray() override { return false; }
    void readData(std::uint32_t block, std::span<std::byte> into) override {
        HostFile::open(path_).read(std::uint64_t{block} * kDataBlock, into);
    }
    void readRaw(std::uint32_t, std::span<std::byte>) override {
        throw Failure(Result::notPossible);
    }
    bool isCopyProtected() override { return false; }
    std::vector<std::uint32_t> indexesOf(const Track&) override { return {}; }
    void readSubChannel(Disc&) override {}
    Mmc recorder() override { throw Failure(Result::notPossible); }
    std::unique_ptr<BlockWriter> writer(bool) override {
        return std::make_unique<FileWriter>(path_);
    }

  private:
    const std::string path_;
};

}  // namespace

std::unique_ptr<Device> openDevice(const std::string& address) {
    constexpr std::string_view kFile = "stdio:";
    if (address.starts_with(kFile))
        return std::make_unique<FileDevice>(address.substr(kFile.size()));
    return std::make_unique<KernelDevice>(address);
}

}  // namespace tovan::recorder
