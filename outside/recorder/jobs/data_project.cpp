/*
 * Turns a tree of files into a recording for a disc or an image. A project that goes on with a
 * disc is tied to a session by continueSession() and then filled by importSession(), in that
 * order, since the tie needs an empty tree. The recording functions work out a place, lay out the
 * tree for it and take the recording from that layout. The layout reads the tree through
 * TreeInUse, and a change made meanwhile goes to a copy.
 */
#include "outside/recorder/jobs/data_project.h"

#include <algorithm>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/data/disc_identity.h"
#include "outside/recorder/data/iso_import.h"
#include "outside/recorder/images/raw_block.h"
#include "platform/system/pending_answer.h"

namespace tovan::recorder {

namespace {

/// Units read ahead, and then fail at the very end of a CD that was recorded track by track.
std::uint32_t paddingOn(const Disc& disc) {
    constexpr std::uint32_t kCdPadding = 150;
    return disc.family() == Family::cd ? kCdPadding : 0;
}

// Wraps data blocks of 2048 bytes into raw ones of 2352 that carry their block number. The number
// goes up with each block given out, so this has to be read once, from front to back.
class XaBlocks : public BlockSource {
  public:
    /// `first` is where they will lie.
    XaBlocks(std::unique_ptr<BlockSource> data, std::uint32_t first)
        : data_(std::move(data)), next_(first) {}

    void read(std::span<std::byte> into) override {
        // The caller counts in raw blocks: 4704 bytes asked for are 2 blocks, so 4096 bytes of
        // data are read.
        buffer_.resize(into.size() / kAudioBlock * kDataBlock);
        data_->read(buffer_);
        for (std::size_t at = 0; at < buffer_.size(); at += kDataBlock) {
            encodeForm1Block(next_++, std::span<std::byte, kDataBlock>(&buffer_[at], kDataBlock),
                             into.first<kAudioBlock>());
            into = into.subspan(kAudioBlock);
        }
    }

  private:
    const std::unique_ptr<BlockSource> data_;
    std::uint32_t next_;
    std::vector<std::byte> buffer_;
};

void makeXa(NewTrack& track, std::uint32_t first) {
    track.form.mode2 = true;
    track.blocks = std::make_unique<XaBlocks>(std::move(track.blocks), first);
}

bool takesXa(Drive& drive, const Disc& disc) {
    // A blank disc is settled first, so its last track is not asked for.
    return disc.family() == Family::cd && (disc.blank() || drive.formOf(disc.tracks.back()).mode2);
}

}  // namespace

DataProject::TreeInUse::TreeInUse(DataProject& project) : project_(project) {
    std::scoped_lock lock(project.changing_);
    tree_ = project.tree_;
}

// Giving back the project's present tree under the lock keeps its count steady while
// treeToChange() decides. A replaced tree is left to the member's own destructor, which runs after
// the lock is released.
DataProject::TreeInUse::~TreeInUse() {
    std::scoped_lock lock(project_.changing_);
    // One that was replaced meanwhile takes its time to go, and nobody has to wait for that.
    if (tree_ == project_.tree_) tree_.reset();
}

// The caller holds the lock, and uses the result no longer than that. A count of 1 is the project
// alone; with one TreeInUse it is 2, so the first change makes a copy and later ones go straight
// into that.
FileTree& DataProject::treeToChange() {
    if (tree_.use_count() > 1) tree_ = std::make_shared<FileTree>(tree_->copy());
    return *tree_;
}

Result DataProject::continueSession(const std::shared_ptr<Drive>& drive, int track) {
    const Disc disc = drive->disc();
    const auto count = static_cast<int>(disc.tracks.size());
    if (track < 0 || track > count || count == 0) return Result::invalid;
    // With 3 tracks, 0 picks index 2 and 2 picks index 1.
    const Track& session = disc.tracks[static_cast<std::size_t>((track ? track : count) - 1)];
    // Whoever reads UDF would go on seeing the old files only.
    if (session.audio || disc.files.video || disc.files.udf) return Result::notPossible;
    std::scoped_lock lock(changing_);
    if (!tree_->root().empty()) return Result::exists;
    continued_ = drive;
    session_ = session;
    disc_ = disc;
    return Result::done;
}

Result DataProject::importSession() {
    std::scoped_lock lock(changing_);
    if (!session_) return Result::invalid;
    const Reserved reserved(*continued_);
    const BrokenFiles broken = BrokenFiles::on(*continued_, *session_, paddingOn(disc_));
    // What the import returns is a temporary that lives until this statement ends, so fillTree()
    // can work with the bare pointer.
    fillTree(recorder::importSession(*continued_, *session_).get(), disc_, broken, treeToChange());
    return Result::done;
}

Place DataProject::placeOn(const Disc& disc) const {
    Place place;
    place.block = disc.nextWritable;
    place.padding = paddingOn(disc);
    place.disc = continued_;
    place.session = session_;
    return place;
}

DataImage DataProject::build(const DataOptions& options, const Place& place,
                             const std::stop_token& stop, const DiskLooks& looks) {
    // Windows ask for the tree meanwhile, and the disks of its files may not answer.
    const TreeInUse tree(*this);
    return DataImage(*tree, options, place, stop, looks);
}

/// The ISO library cannot be interrupted while it lays out an image, which takes seconds for many
/// files. So a job that is cancelled leaves that to end by itself.
DataImage DataProject::buildUnlessCancelled(const DataOptions& options, const Place& place,
                                            const Progress& progress) {
    constexpr std::chrono::milliseconds kPollInterval(10);
    // The work may outlast this call, so it keeps the project alive by `self` and has copies of
    // the options and the place. This needs a project that a shared_ptr owns.
    PendingAnswer<DataImage> image(
        [=, self = shared_from_this(), stop = progress.stopToken(), looks = progress.looks()] {
            return self->build(options, place, stop, looks);
        },
        kPollInterval);
    while (!image.await(kPollInterval)) progress.throwIfCancelled();
    return image.take();
}

std::uint64_t DataProject::revision() {
    std::scoped_lock lock(changing_);
    return tree_->revision();
}

std::uint32_t DataProject::blocksNeeded(const DataOptions& options) {
    return build(options, placeOn(disc_)).blocks();
}

Recording DataProject::recordingFor(Drive& drive, const DataOptions& options, Progress& progress,
                                    const WriteOptions& writing) {
    const Disc disc = targetOf(drive, writing);
    if (disc.state == DiscState::closed) throw Failure(Result::notBlank);
    // A tied project that is given another drive does not count as continuing, and is then refused
    // because session_ is set, even if the disc is blank.
    const bool continues = session_ && continued_.get() == &drive;
    const bool isExpected = continues ? isSameDisc(disc, disc_) : disc.blank() && !session_;
    if (!isExpected) throw Failure(continues ? Result::discGone : Result::notBlank);
    const Place place = placeOn(disc);
    Recording recording = buildUnlessCancelled(options, place, progress).recording(progress);
    if (options.isXa && takesXa(drive, disc)) {
        makeXa(recording.tracks.front(), place.block);
        // Folders that are made later need the same raw form, numbered from where the given track
        // starts. A null answer is passed on as it is.
        recording.mended = [mended = std::move(recording.mended)](std::shared_ptr<DiscReader> disc,
                                                                  const Track& track) {
            std::unique_ptr<Recording> folders = mended(std::move(disc), track);
            if (folders) makeXa(folders->tracks.front(), track.start);
            return folders;
        };
    }
    return recording;
}

Recording DataProject::recordingForImage(const DataOptions& options, Progress& progress) {
    if (session_) throw Failure(Result::notPossible, "part of the files is on another disc");
    return buildUnlessCancelled(options, {}, progress).recording(progress);
}

}  // namespace tovan::recorder
