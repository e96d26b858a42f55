/*
 * Plays a disc recorder with image files on a shelf, so that discs can be inserted, read, written,
 * erased and closed without hardware. Readers go through openedDisc(): while the unit is reserved
 * it keeps to the image opened first, otherwise it looks at the shelf again. Writing, erasing and
 * closing first take a Turn, then change the shelf and as a rule end with inserted(), which drops
 * the opened image. The mutex changing_ guards the tray, the reservations, the working job and
 * that image. Of the counters, insertions_ tells a slow reader that its look is outdated, and
 * discs_ tells a recording that its disc has left.
 */
#include "outside/recorder/drives/simulated_drive.h"

#include <fcntl.h>
#include <sys/file.h>

#include <algorithm>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/data/disc_identity.h"
#include "outside/recorder/images/image_bytes.h"
#include "outside/recorder/images/layout.h"
#include "platform/base/text.h"

namespace tovan::recorder {
namespace {

/// Throws when somebody has taken the file away, and the disc with it.
void requireImage(const std::filesystem::path& path) {
    // The opened file is dropped at once, since only the attempt counts. The failure is caught by
    // reference, so the bare throw passes on the same object, now marked as one of reading.
    try {
        openImageFile(path);
    } catch (Failure& failure) {
        failure.reading = true;
        throw;
    }
}

}  // namespace

/// Has the unit to itself, here and among processes, with a disc in it.
class SimulatedDrive::Turn {
  public:
    // The reservation is a member, so it is given back even when the body throws, although the
    // destructor of Turn does not run then.
    Turn(SimulatedDrive& drive, const Progress& job)
        : drive_(drive), job_(job.stopToken()), reserved_(drive) {
        // Asked before the lock is taken, because status() locks changing_ itself and that mutex
        // is not recursive.
        if (drive.status() != UnitStatus::ready) throw Failure(Result::notReady);
        const std::scoped_lock lock(drive.changing_);
        const std::stop_token& other = drive.working_;
        // A default token cannot be stopped and means that nobody works. A job that was asked to
        // stop no longer blocks the next one, even if it has not returned yet.
        if (other.stop_possible() && !other.stop_requested()) throw Failure(Result::busy);
        drive.working_ = job_;
    }
    Turn(const Turn&) = delete;
    ~Turn() {
        const std::scoped_lock lock(drive_.changing_);
        // If job A was stopped and job B has taken over since, working_ is B's token, and A must
        // leave it there when it ends at last.
        if (drive_.working_ == job_) drive_.working_ = {};
    }

  private:
    SimulatedDrive& drive_;
    const std::stop_token job_;
    const Reserved reserved_;
};

/// Passes blocks on as long as no fault says otherwise.
class SimulatedDrive::FaultySource : public BlockSource {
  public:
    /// `closes`: its last block has the disc closed, as by a real unit.
    FaultySource(Faults& faults, NewTrack& track, Family family, Progress& progress, bool closes)
        : faults_(faults),
          blocks_(std::move(track.blocks)),
          size_(track.bytesPerBlock()),
          left_(closes ? track.total() : 0),
          family_(family),
          progress_(progress) {}

    void read(std::span<std::byte> into) override {
        const auto count = static_cast<std::uint32_t>(into.size() / size_);
        // The fault comes before the blocks are fetched, so a failure here leaves them unread in
        // the source.
        faults_.beforeWriting(count, family_, progress_);
        blocks_->read(into);
        // With 10 blocks in all and reads of 4, 4 and 2, left_ goes 6, 2, 0, and only the third
        // read goes on to the closing. Sources that do not close start at 0 and return here.
        if (left_ == 0 || (left_ -= count) > 0) return;
        progress_.beginClosing();
        faults_.whileClosing();
    }

  private:
    Faults& faults_;
    std::unique_ptr<BlockSource> blocks_;
    std::size_t size_;
    /// Until the disc is closed; 0 when it is not for this to say.
    std::uint32_t left_;
    Family family_;
    Progress& progress_;
};

SimulatedDrive::SimulatedDrive(const std::filesystem::path& folder,
                               const std::filesystem::path& notes, const SimulatedUnit& unit)
    : unit_(unit), shelf_(folder, notes) {}

UnitIdentity SimulatedDrive::identity() const {
    // The folder is part of the key, so units with different folders are told apart even if their
    // models are the same.
    return {u"", unit_.model, u"1.0", u"simulated:" + fromUtf8(shelf_.folder().native())};
}

std::uint32_t SimulatedDrive::features() const {
    return kTestsWriting | kSurvivesUnderruns | kWritesCdText |
           (unit_.passesForReal ? 0u : kSimulated) | (unit_.changesDiscs ? kChangesDiscs : 0u);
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

UnitStatus SimulatedDrive::status() {
    if (tray() == TrayState::open) return UnitStatus::trayOpen;
    return faults_.isReady() ? UnitStatus::ready : UnitStatus::becomingReady;
}

// Gives 0 while the unit is reserved and its image is still to be opened. A blank disc has no
// image, so readShelf() does not keep it in opened_; without the test for an empty path its stamp
// would stay 0 for the whole reservation.
std::uint64_t SimulatedDrive::discStamp() {
    const std::filesystem::path image = imagePath();
    faults_.beforeLooking(image);
    // Who has the unit is told of the very image that will be read, and not of an earlier look.
    return !image.empty() && isYetToOpen() ? 0 : shelf_.stamp();
}

TrayState SimulatedDrive::tray() {
    std::scoped_lock lock(changing_);
    return trayOpen_ ? TrayState::open : TrayState::closed;
}

void SimulatedDrive::move(MoveDisc move) {
    const bool opens = move == MoveDisc::eject;
    // Declared before the lock and so destroyed after it: if this is the last owner of the image,
    // its files are closed while other threads can already use changing_ again.
    std::shared_ptr<const ShelfDisc> before;
    std::scoped_lock lock(changing_);
    // A lock stops only the opening; loading is still possible.
    if (opens && trayLocked_) throw Failure(Result::busy, "the tray is locked");
    // Nothing changes when the tray is already there: the counters and the opened image stay, and
    // changeDisc() can ask for a load without disturbing a closed tray.
    if (opens == trayOpen_) return;
    ++insertions_;
    ++discs_;
    before = std::exchange(opened_, nullptr);
    trayOpen_ = opens;
}

void SimulatedDrive::lock(bool locked) {
    std::scoped_lock lock(changing_);
    trayLocked_ = locked;
}

// Reservations are counted. The first takes the lock file, further ones only add to the count, and
// the last release gives up both the lock file and the opened image. A release without a
// reservation is ignored.
void SimulatedDrive::reserve(bool reserved) {
    std::shared_ptr<const ShelfDisc> before;
    std::scoped_lock lock(changing_);
    if (!reserved) {
        if (reservations_ == 0 || --reservations_ > 0) return;
        reservation_ = HostFile();
        before = std::exchange(opened_, nullptr);
        return;
    }
    if (reservations_ == 0) {
        HostFile file(
            ::open((shelf_.notes() / "lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0666));
        // LOCK_NB makes a held lock fail at once instead of waiting. The file stays local until
        // the lock is won, so a refusal leaves reservation_ and the count as they were.
        if (faults_.get().heldByOther || ::flock(file.descriptor(), LOCK_EX | LOCK_NB) != 0)
            throw Failure(Result::busy, "another program uses the unit");
        reservation_ = std::move(file);
        // Whoever is still opening an image has begun before, and its file may be another by now.
        ++insertions_;
    }
    ++reservations_;
}

// Also used when the same disc was written, erased or closed, so it leaves discs_ alone; those who
// exchange the disc count that themselves.
void SimulatedDrive::inserted() {
    std::scoped_lock lock(changing_);
    ++insertions_;
    opened_.reset();
    trayOpen_ = false;
}

void SimulatedDrive::insertBlank(Medium medium, int layers, std::uint32_t capacity) {
    // The shelf changes before insertions_ does. The other way round, a reader could note the new
    // number, still find the old disc and keep it as the opened one.
    shelf_.insertBlank(medium, layers, capacity);
    ++discs_;
    inserted();
}

void SimulatedDrive::insertImage(const std::filesystem::path& image,
                                 const std::function<bool()>& isStillWanted, bool isBorrowed) {
    faults_.beforeLooking(image);
    // Opened only as a trial: if this throws, the shelf still has the disc from before. It may
    // take long, which is why the caller is asked afterwards whether the image is still wanted.
    ImageFile readable(image);
    if (isStillWanted && !isStillWanted()) throw Failure(Result::cancelled);
    shelf_.insertImage(image, isBorrowed);
    ++discs_;
    inserted();
}

// Does the steps of inserted() by hand, because that would also close the tray.
bool SimulatedDrive::takeOutBorrowed() {
    std::shared_ptr<const ShelfDisc> before;
    std::scoped_lock lock(changing_);
    if (!shelf_.takeOutBorrowed()) return false;
    ++discs_;
    ++insertions_;
    before = std::exchange(opened_, nullptr);
    return true;
}

bool SimulatedDrive::changeDisc(std::span<const Medium> media, std::uint32_t blocks) {
    if (!unit_.changesDiscs) return false;
    // An image, whose disk may sleep, is never blank.
    const Disc now = shelf_.imagePath().empty() ? shelf_.current().disc : Disc();
    // The right disc may lie in an open tray, so keeping it includes loading it.
    const auto stays = [&] {
        move(MoveDisc::load);
        return true;
    };
    const bool isOfThese = std::ranges::find(media, now.medium) != media.end();
    // Without a size, any blank disc of the wanted media will do. With a size, only the best
    // choice below counts, so a larger blank that is already in gets exchanged.
    if (blocks == 0 && now.blank() && isOfThese) return stays();
    // Whatever the recording before needed.
    const BlankMedium best = blankFor(media, blocks);
    if (best.blocks == 0) return false;
    if (now == blankDisc(best.medium, best.layers, 0)) return stays();
    insertBlank(best.medium, best.layers, 0);
    return true;
}

// Looks at the shelf anew even while an image is kept open, so the answer can differ from that of
// discToRead(), which describes the opened image.
Disc SimulatedDrive::disc() {
    if (status() != UnitStatus::ready) throw Failure(Result::notReady);
    return readShelf()->disc;
}

Disc SimulatedDrive::discToRead() {
    if (status() != UnitStatus::ready) throw Failure(Result::notReady);
    const std::shared_ptr<const ShelfDisc> opened = openedDisc();
    if (opened->lost) throw *opened->lost;
    faults_.beforeLooking(opened->path);
    // An open file can still be read after its name is gone, so the path is opened again to notice
    // that.
    if (opened->image) requireImage(opened->path);
    return opened->disc;
}

/// Takes as long as the disk of the image does.
ShelfDisc SimulatedDrive::current() const {
    faults_.beforeLooking(imagePath());
    ShelfDisc current = shelf_.current();
    if (current.image) current.disc.fingerprint = fingerprintOf(*current.image, current.disc);
    return current;
}

std::shared_ptr<const ShelfDisc> SimulatedDrive::readShelf() {
    // Noted before the slow look, which runs without the lock. If it is 5 here and 6 afterwards,
    // the caller still gets what was found, but it is not kept for other readers.
    const unsigned insertions = insertions_;
    const auto current = std::make_shared<ShelfDisc>(this->current());
    Disc& disc = current->disc;
    disc.incomplete = faults_.get().discIncomplete;
    // One whose only session was never closed lists no tracks, but is not blank either.
    if (disc.incomplete && disc.blank()) disc.state = DiscState::closed;
    const std::scoped_lock lock(changing_);
    // Meanwhile there may be another disc.
    if (insertions == insertions_ && reservations_ > 0 && !opened_ && current->image)
        opened_ = current;
    return current;
}

bool SimulatedDrive::isYetToOpen() {
    const std::scoped_lock lock(changing_);
    return reservations_ > 0 && !opened_;
}

std::shared_ptr<const ShelfDisc> SimulatedDrive::openedDisc() {
    const auto opened = [this] {
        const std::scoped_lock lock(changing_);
        return opened_;
    };
    // The lock is released before readShelf(), which takes it itself. Without a reservation
    // nothing is kept, so each call comes to that slower path.
    if (const auto known = opened()) return known;
    const auto found = readShelf();
    // Another thread may have been first.
    const auto known = opened();
    return known ? known : found;
}

// The caller shares ownership, so an image stays open until its read is over even if another
// thread ejects it meanwhile.
std::shared_ptr<ImageFile> SimulatedDrive::imageToRead() {
    if (tray() == TrayState::open) throw Failure::whileReading(Result::notReady);
    const std::shared_ptr<const ShelfDisc> opened = openedDisc();
    if (opened->lost) throw *opened->lost;
    if (!opened->image) throw Failure::whileReading(Result::readFailed, "the disc is blank");
    return opened->image;
}

void SimulatedDrive::readUntilStopped(const Track& track, std::uint32_t block,
                                      std::span<std::byte> into, const std::stop_token& stop) {
    faults_.beforeReading(static_cast<std::uint32_t>(into.size() / blockSize(track.audio)), stop);
    imageToRead()->read(track, block, into);
}

TrackForm SimulatedDrive::formOf(const Track& track) {
    return imageToRead()->formOf(track);
}

void SimulatedDrive::readRaw(std::uint32_t block, std::span<std::byte> into) {
    faults_.beforeReading(static_cast<std::uint32_t>(into.size() / kAudioBlock), {});
    imageToRead()->readRaw(block, into);
}

void SimulatedDrive::refuseChanged() {
    imageToRead()->refuseChanged();
}

void SimulatedDrive::check(Progress& progress) {
    imageToRead()->check(progress);
}

std::shared_ptr<const void> SimulatedDrive::awaitTurn(Progress& progress) {
    faults_.awaitOther(progress);
    // Holds nothing for the caller; the unit is only taken by the Turn inside the job itself.
    return nullptr;
}

void SimulatedDrive::write(Recording& recording, const WriteOptions& options, Progress& progress) {
    const Turn turn(*this, progress);
    // Ejecting or exchanging the disc raises discs_, so from here on a difference means that the
    // disc being written has left. markDamaged() relies on the same number later.
    recorded_ = discs_.load();
    const auto isStillIn = [this] { return recorded_ == discs_; };
    const ShelfDisc current = shelf_.current();
    if (current.disc.state == DiscState::closed) throw Failure(Result::notBlank);
    // Wraps the sources in the caller's own recording, where the wrappers remain afterwards. Only
    // the last track of a unit that passes for real announces the closing.
    for (NewTrack& each : recording.tracks)
        each.blocks = std::make_unique<FaultySource>(
            faults_, each, current.disc.family(), progress,
            unit_.passesForReal && &each == &recording.tracks.back());
    progress.begin(Stage::writing, recording.total());
    // A mere test leaves the fate alone, so a failed one does not count as begun below and is not
    // reported as withdrawn.
    if (!(options.flags & kTestOnly)) progress.setFate(DiscFate::begun);
    try {
        writeInto(shelf_.folder(),
                  [&] { shelf_.record(current, recording, options, isStillIn, progress); });
    } catch (const Failure& failure) {
        // Even a locked tray can be forced open.
        std::scoped_lock lock(changing_);
        trayOpen_ = trayOpen_ || failure.result == Result::discGone;
        const bool isBegun = progress.state().fate == DiscFate::begun;
        if (isBegun && !trayOpen_ && isWithdrawn(current.disc)) progress.setWithdrawn();
        throw;
    }
    // For a disc that has left, inserted() would wrongly shut the tray or drop the image of its
    // successor.
    if (isStillIn()) inserted();
}

void SimulatedDrive::erase(const Disc& meant, bool quick, Progress& progress) {
    const Turn turn(*this, progress);
    const auto find = [&] {
        ShelfDisc found = this->current();
        if (!isSameDisc(found.disc, meant)) throw Failure(Result::discGone, "another disc is in");
        return found;
    };
    ShelfDisc current = find();
    if (!traits(current.disc.medium).rewritable || current.foreign)
        throw Failure(Result::notPossible, "not a disc that can be erased");
    // The disc may have been exchanged during a wait, so it is looked up and compared with the
    // meant one again.
    if (progress.awaitGoAhead(Stage::erasing)) current = find();
    constexpr std::uint32_t kSteps = 1000;
    progress.begin(Stage::erasing, kSteps);
    progress.setFate(DiscFate::erasing);
    for (std::uint32_t step = 0; step < kSteps; ++step) {
        if (!quick)
            faults_.beforeWriting(current.disc.capacity / kSteps, current.disc.family(), progress);
        progress.advance(1);
    }
    // The shelf is touched only after the last step, so a failure in the loop leaves the image as
    // it was, with the fate still at erasing.
    shelf_.erase(current);
    inserted();
    progress.setFate(DiscFate::erased);
}

void SimulatedDrive::markDamaged() {
    // Somebody may have put another image in.
    if (recorded_ == discs_) shelf_.markDamaged();
}

void SimulatedDrive::close(Progress& progress) {
    const Turn turn(*this, progress);
    const ShelfDisc current = shelf_.current();
    if (current.disc.state != DiscState::appendable) throw Failure(Result::notPossible);
    progress.begin(Stage::closing, 0);
    // Set before the shelf is changed, so that a failure in closing is seen as one of a disc
    // already begun.
    progress.setFate(DiscFate::begun);
    shelf_.close(current);
    inserted();
}

}  // namespace tovan::recorder
