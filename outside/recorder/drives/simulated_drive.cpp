#include "outside/recorder/drives/simulated_drive.h"

#include <fcntl.h>
#include <sys/file.h>

#include <algorithm>
#include <cstring>
#include <thread>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/data/file_systems.h"
#include "outside/recorder/images/disc_text.h"
#include "outside/recorder/images/layout.h"
#include "outside/recorder/images/new_image.h"
#include "platform/base/text.h"

namespace tovan::recorder {

namespace {

constexpr const char* kLoaded = "loaded";
constexpr const char* kBlank = "blank";

constexpr Sense kWriteError{0x2A, 3, 0x0C, 0};
constexpr Sense kReadError{0x28, 3, 0x11, 0};
constexpr Sense kNoMedium{0x2A, 2, 0x3A, 0};

Disc blankDisc(Medium medium, int layers, std::uint32_t capacity) {
    const MediumTraits& usual = traits(medium);
    Disc disc;
    disc.medium = medium;
    disc.layers = layers;
    disc.overwritable = usual.overwritable;
    disc.capacity = capacity ? capacity : layers > 1 ? usual.blocksOfTwoLayers : usual.blocks;
    disc.free = disc.capacity;
    return disc;
}

/// A disc that can only be read, as others see a disc that somebody has written.
Medium pressed(Family family) {
    switch (family) {
        case Family::cd:
            return Medium::cdRom;
        case Family::dvd:
            return Medium::dvdRom;
        case Family::bluRay:
            return Medium::bdRom;
        case Family::hdDvd:
            return Medium::hdDvdRom;
        case Family::none:
            break;
    }
    return Medium::none;
}

std::string fileName(const std::u16string& title) {
    std::string name = toUtf8(trim(title));
    std::ranges::replace_if(
        name, [](char c) { return (c >= 0 && c < ' ') || std::strchr("/\\:*?\"<>|", c); }, '_');
    name.resize(std::min<std::size_t>(name.size(), 100));
    return name.empty() || name.front() == '.' ? "Disc" : toUtf8(fromUtf8(name));
}

}  // namespace

/// Has the unit to itself, here and among processes.
class SimulatedDrive::Turn {
  public:
    explicit Turn(SimulatedDrive& drive) : drive_(drive), lock_(drive.working_, std::try_to_lock) {
        if (!lock_) throw Failure(Result::busy);
        drive_.reserve(true);
    }
    ~Turn() { drive_.reserve(false); }

  private:
    SimulatedDrive& drive_;
    std::unique_lock<std::mutex> lock_;
};

/// Passes blocks on as long as no fault says otherwise.
class SimulatedDrive::FaultySource : public BlockSource {
  public:
    FaultySource(SimulatedDrive& drive, std::unique_ptr<BlockSource> blocks, bool audio,
                 Family family, const Progress& progress)
        : drive_(drive),
          blocks_(std::move(blocks)),
          size_(blockSize(audio)),
          family_(family),
          progress_(progress) {}

    void read(std::span<std::byte> into) override {
        const auto count = static_cast<std::uint32_t>(into.size() / size_);
        drive_.fail(&SimulatedFaults::writeErrorAfter, count, Result::writeFailed);
        drive_.fail(&SimulatedFaults::discGoneAfter, count, Result::discGone);
        drive_.wait(count, family_, progress_);
        blocks_->read(into);
    }

  private:
    SimulatedDrive& drive_;
    std::unique_ptr<BlockSource> blocks_;
    std::size_t size_;
    Family family_;
    const Progress& progress_;
};

SimulatedDrive::SimulatedDrive(const std::filesystem::path& folder,
                               const std::filesystem::path& notes, const SimulatedUnit& unit)
    : folder_(folder), notes_(notes), unit_(unit) {
    std::filesystem::create_directories(notes_);
}

UnitIdentity SimulatedDrive::identity() const {
    return {u"", unit_.model, u"1.0", u"simulated:" + fromUtf8(folder_.native())};
}

std::uint32_t SimulatedDrive::features() const {
    const std::uint32_t features = kTestsWriting | kSurvivesUnderruns | kWritesCdText | kSimulated;
    return unit_.changesDiscs ? features | kChangesDiscs : features;
}

std::vector<int> SimulatedDrive::writeSpeeds(Medium medium) const {
    switch (traits(medium).family) {
        case Family::cd:
            return {5200, 4800, 4000, 3200, 2400, 1600, 800, 400};
        case Family::dvd:
            return {1600, 1200, 800, 600, 400, 240};
        case Family::bluRay:
            return {1200, 800, 600, 400, 200};
        case Family::hdDvd:
            return {200, 100};
        case Family::none:
            break;
    }
    return {};
}

// What is in the drive.

void SimulatedDrive::remember(const std::string& name, const Disc& disc) {
    writeText(notes_ / name, describe(disc));
}

void SimulatedDrive::insert(const std::string& name) {
    writeText(notes_ / kLoaded, name);
    std::scoped_lock lock(changing_);
    readFrom_.reset();
    trayOpen_ = false;
}

void SimulatedDrive::insertBlank(Medium medium, int layers, std::uint32_t capacity) {
    remember(kBlank, blankDisc(medium, layers, capacity));
    insert(kBlank);
}

void SimulatedDrive::insertImage(const std::filesystem::path& image) {
    ImageFile readable(image);
    insert(image.parent_path() == folder_ ? image.filename() : std::filesystem::absolute(image));
}

SimulatedDrive::Loaded SimulatedDrive::load() {
    const std::string name = readText(notes_ / kLoaded).value_or(kBlank);
    const auto noted = readDescription(readText(notes_ / name).value_or(""));
    Loaded loaded;
    if (name != kBlank) {
        loaded.path = folder_ / name;
        loaded.foreign = name.starts_with('/');
        try {
            loaded.image = std::make_shared<ImageFile>(loaded.path, ImageFile::Unknown::taken);
        } catch (const Failure&) {
            // Somebody took the file away, and the disc with it.
        }
    }
    if (!loaded.image) {
        const Medium medium = noted ? noted->medium : Medium::dvdPlusR;
        loaded = {
            blankDisc(medium, noted ? noted->layers : 1, noted ? noted->capacity : 0), {}, {}};
        return loaded;
    }
    loaded.disc = loaded.image->disc();
    // The note is older than the image when a recording was cut off between the two.
    if (noted && !loaded.foreign && noted->used() == loaded.disc.used()) {
        loaded.disc = *noted;
    } else {
        loaded.disc.medium = pressed(loaded.disc.family());
        loaded.disc.state = DiscState::closed;
        loaded.disc.free = 0;
        loaded.foreign = true;
    }
    return loaded;
}

Disc SimulatedDrive::disc() {
    if (status() != UnitStatus::ready) throw Failure(Result::notReady);
    Loaded loaded = load();
    std::scoped_lock lock(changing_);
    readFrom_ = loaded.image;
    return loaded.disc;
}

bool SimulatedDrive::changeDisc(std::span<const Medium> media, std::uint32_t blocks) {
    if (!unit_.changesDiscs) return false;
    const Disc now = load().disc;
    const auto fits = [&](Medium medium) {
        return std::ranges::find(media, medium) != media.end();
    };
    if (now.blank() && fits(now.medium) && now.capacity >= blocks) {
        move(MoveDisc::load);
        return true;
    }
    for (const int layers : {1, 2}) {
        for (const Medium medium : media) {
            if (blankDisc(medium, layers, 0).capacity < std::max(blocks, 1u)) continue;
            insertBlank(medium, layers, 0);
            return true;
        }
    }
    return false;
}

// The unit itself.

void SimulatedDrive::setFaults(const SimulatedFaults& faults) {
    std::scoped_lock lock(changing_);
    faults_ = faults;
}

UnitStatus SimulatedDrive::status() {
    std::scoped_lock lock(changing_);
    if (trayOpen_) return UnitStatus::trayOpen;
    if (faults_.slowStarts > 0) {
        --faults_.slowStarts;
        return UnitStatus::becomingReady;
    }
    return UnitStatus::ready;
}

TrayState SimulatedDrive::tray() {
    std::scoped_lock lock(changing_);
    return trayOpen_ ? TrayState::open : TrayState::closed;
}

void SimulatedDrive::move(MoveDisc move) {
    std::scoped_lock lock(changing_);
    if (move == MoveDisc::eject && trayLocked_) throw Failure(Result::busy, "the tray is locked");
    trayOpen_ = move == MoveDisc::eject;
}

void SimulatedDrive::lock(bool locked) {
    std::scoped_lock lock(changing_);
    trayLocked_ = locked;
}

void SimulatedDrive::reserve(bool reserved) {
    std::scoped_lock lock(changing_);
    if (!reserved) {
        if (reservations_ > 0 && --reservations_ == 0) reservation_ = HostFile();
        return;
    }
    if (reservations_ == 0) {
        HostFile file(::open((notes_ / "lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0666));
        if (faults_.heldByOther || ::flock(file.descriptor(), LOCK_EX | LOCK_NB) != 0)
            throw Failure(Result::busy, "another program uses the unit");
        reservation_ = std::move(file);
    }
    ++reservations_;
}

void SimulatedDrive::fail(std::int64_t SimulatedFaults::*after, std::uint32_t blocks,
                          Result result) {
    std::scoped_lock lock(changing_);
    std::int64_t& left = faults_.*after;
    if (left < 0) return;
    if (left >= blocks) {
        left -= blocks;
        return;
    }
    left = -1;
    if (result == Result::discGone) trayOpen_ = true;
    if (result == Result::readFailed) throw Failure::whileReading(result, "simulated", kReadError);
    throw Failure(result, "simulated", result == Result::discGone ? kNoMedium : kWriteError);
}

bool SimulatedDrive::stalls(std::uint32_t blocks) {
    std::scoped_lock lock(changing_);
    std::int64_t& left = faults_.stallsAfter;
    if (left >= 0 && left < blocks) return true;
    if (left >= blocks) left -= blocks;
    return false;
}

void SimulatedDrive::wait(std::uint32_t blocks, Family family, const Progress& progress) {
    while (stalls(blocks)) {
        progress.throwIfCancelled();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    int speed = 0;
    {
        std::scoped_lock lock(changing_);
        speed = faults_.speed;
    }
    if (speed <= 0) return;
    const std::chrono::duration<double> needed(100.0 * blocks / speed / blocksPerSecond(family));
    const auto end = std::chrono::steady_clock::now() + needed;
    while (std::chrono::steady_clock::now() < end) {
        progress.throwIfCancelled();
        std::this_thread::sleep_for(std::min<std::chrono::duration<double>>(
            std::chrono::milliseconds(20), end - std::chrono::steady_clock::now()));
    }
}

// The disc's content.

void SimulatedDrive::read(const Track& track, std::uint32_t block, std::span<std::byte> into) {
    if (tray() == TrayState::open) throw Failure::whileReading(Result::notReady);
    fail(&SimulatedFaults::readErrorAfter,
         static_cast<std::uint32_t>(into.size() / blockSize(track.audio)), Result::readFailed);
    std::shared_ptr<ImageFile> image;
    {
        std::scoped_lock lock(changing_);
        image = readFrom_;
    }
    if (!image) {
        disc();
        std::scoped_lock lock(changing_);
        image = readFrom_;
    }
    if (!image) throw Failure::whileReading(Result::readFailed, "the disc is blank", kReadError);
    image->read(track, block, into);
}

void SimulatedDrive::write(Recording& recording, const WriteOptions& options, Progress& progress) {
    const Turn turn(*this);
    if (status() != UnitStatus::ready) throw Failure(Result::notReady);
    const Loaded loaded = load();
    if (loaded.disc.state == DiscState::closed) throw Failure(Result::notBlank);
    Disc medium = loaded.disc;
    medium.capacity += options.overburn;
    {
        Disc planned = medium;
        placeTracks(planned, recording);
    }
    const Family family = loaded.disc.family();
    for (NewTrack& each : recording.tracks)
        each.blocks = std::make_unique<FaultySource>(*this, std::move(each.blocks),
                                                     each.track.audio, family, progress);

    progress.begin(Stage::writing, recording.total());
    const bool sound = loaded.path.empty() ? recording.hasAudio() : loaded.disc.hasAudio();
    std::filesystem::create_directories(folder_);
    NewImage image(folder_, sound ? ImageType::cue : ImageType::iso, medium, loaded.path);
    image.add(recording, progress);
    if (options.flags & kTestOnly) return;

    progress.begin(Stage::closing, 0);
    Disc& disc = image.disc();
    disc.capacity = loaded.disc.capacity;
    const bool closed = (options.flags & kCloseDisc) && !disc.overwritable;
    disc.state = closed ? DiscState::closed : DiscState::appendable;
    disc.nextWritable = nextSessionAfter(disc);
    disc.free =
        closed || disc.nextWritable >= disc.capacity ? 0 : disc.capacity - disc.nextWritable;

    const Disc written = disc;
    std::filesystem::path path = loaded.path;
    if (path.empty())
        path = finish(image, recording.title, sound);
    else
        image.finish(path, true);
    Disc noted = written;
    ImageFile readable(path, ImageFile::Unknown::taken);
    for (const Track& track : noted.tracks)
        if (!track.audio) noted.files = findFileSystems(readable, track);
    remember(path.filename(), noted);
    insert(path.filename());
}

std::filesystem::path SimulatedDrive::finish(NewImage& image, const std::u16string& title,
                                             bool sound) {
    const std::string name = fileName(title);
    for (int number = 1;; ++number) {
        const auto path = folder_ / (name + (number > 1 ? " " + std::to_string(number) : "") +
                                     (sound ? ".cue" : ".iso"));
        if (image.finish(path, false)) return path;
    }
}

void SimulatedDrive::erase(bool quick, Progress& progress) {
    const Turn turn(*this);
    if (status() != UnitStatus::ready) throw Failure(Result::notReady);
    const Loaded loaded = load();
    if (!traits(loaded.disc.medium).rewritable || loaded.foreign)
        throw Failure(Result::notPossible, "not a disc that can be erased");
    constexpr std::uint32_t kSteps = 1000;
    progress.begin(Stage::erasing, kSteps);
    for (std::uint32_t step = 0; step < kSteps; ++step) {
        if (!quick) wait(loaded.disc.capacity / kSteps, loaded.disc.family(), progress);
        progress.advance(1);
    }
    insertBlank(loaded.disc.medium, loaded.disc.layers, loaded.disc.capacity);
    if (!loaded.path.empty()) {
        std::filesystem::remove(notes_ / loaded.path.filename());
        std::filesystem::remove(loaded.path);
        if (loaded.path.extension() == ".cue")
            for (const char* ending : {".cdt", ".bin"})
                std::filesystem::remove(
                    std::filesystem::path(loaded.path).replace_extension(ending));
    }
}

void SimulatedDrive::close(Progress& progress) {
    const Turn turn(*this);
    Loaded loaded = load();
    if (loaded.disc.state != DiscState::appendable) throw Failure(Result::notPossible);
    progress.begin(Stage::closing, 0);
    loaded.disc.state = DiscState::closed;
    loaded.disc.free = 0;
    remember(loaded.path.filename(), loaded.disc);
}

}  // namespace tovan::recorder
