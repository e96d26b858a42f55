#include "outside/recorder/drives/burn_session.h"

#include <libburn/libburn.h>

#include <algorithm>
#include <deque>
#include <thread>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/data/volume_head.h"
#include "outside/recorder/drives/burn_media.h"
#include "outside/recorder/drives/burn_tools.h"
#include "outside/recorder/drives/feed.h"
#include "outside/recorder/images/text_packs.h"

namespace tovan::recorder {

using namespace burn;

namespace {

/// libburn repeats a write that was refused for a new disc. One that takes its blocks in order
/// refuses that again, but one that takes them anywhere would get all the rest. So once a unit has
/// kept libburn waiting, this looks for such a disc before there is any more to write.
class WatchedBlocks : public BlockSource {
  public:
    WatchedBlocks(BlockSource& blocks, const BurnTarget& target)
        : blocks_(blocks), target_(target) {}

    void read(std::span<std::byte> into) override {
        // The slowest recording takes a run of blocks in less, and no disc is changed so fast.
        constexpr std::chrono::milliseconds kLongWrite(300);
        if (Clock::now() - lastRead_ > kLongWrite) refuseOverwritable();
        blocks_.read(into);
        lastRead_ = Clock::now();
    }

  private:
    using Clock = std::chrono::steady_clock;

    void refuseOverwritable() const {
        const Medium now = target_.device.recorder().medium();
        if (now != target_.before.medium && traits(now).overwritable)
            throw Failure(Result::discGone, "another disc has come in");
    }

    BlockSource& blocks_;
    const BurnTarget& target_;
    Clock::time_point lastRead_ = Clock::now();
};

/// Lends a track's blocks to libburn's writing thread, and keeps why they ended too early.
class LentBlocks {
  public:
    LentBlocks(burn_drive* drive, BlockSource& blocks, std::uint64_t size)
        : drive_(drive), blocks_(blocks), size_(size) {}

    /// This must outlive it.
    Owned<burn_source, burn_source_free> lend() {
        auto* const source = static_cast<burn_source*>(std::calloc(1, sizeof(burn_source)));
        if (!source) throw std::bad_alloc();
        source->refcount = 1;
        source->version = 1;
        source->read_xt = [](burn_source* from, unsigned char* into, int size) {
            return of(from).read(into, size);
        };
        source->get_size = [](burn_source* from) { return static_cast<off_t>(of(from).size_); };
        // What lies beyond the blocks libburn fills with zeros.
        source->set_size = [](burn_source* from, off_t size) {
            of(from).size_ = static_cast<std::uint64_t>(size);
            return 1;
        };
        source->free_data = [](burn_source*) {};
        source->cancel = [](burn_source*) { return 1; };
        source->data = this;
        return Owned<burn_source, burn_source_free>(source);
    }

    // Once the thread has ended.
    void throwIfFailed() const {
        if (failure_) std::rethrow_exception(failure_);
    }
    bool isUsedUp() const { return left_ == 0; }

  private:
    static LentBlocks& of(burn_source* source) { return *static_cast<LentBlocks*>(source->data); }

    int read(unsigned char* into, int size) {
        const std::size_t count = std::min(left_, static_cast<std::uint64_t>(size));
        try {
            blocks_.read({reinterpret_cast<std::byte*>(into), count});
        } catch (...) {
            failure_ = std::current_exception();
            // Or it would go on with zeros, and close the disc as if all were well.
            burn_drive_cancel(drive_);
            return -1;
        }
        left_ -= count;
        return static_cast<int>(count);
    }

    burn_drive* const drive_;
    BlockSource& blocks_;
    std::uint64_t size_;
    std::uint64_t left_ = size_;
    std::exception_ptr failure_;
};

/// One session, as libburn takes it.
class Session {
  public:
    /// `blocks` gives those of all the tracks.
    Session(burn_drive* drive, std::span<const NewTrack> tracks, BlockSource& blocks)
        : drive_(drive), tracks_(tracks), settings_(burn_write_opts_new(drive)) {
        const Owned<burn_session, burn_session_free> session(burn_session_create());
        burn_disc_add_session(disc_.get(), session.get(), BURN_POS_END);
        for (const NewTrack& each : tracks) addTrack(session.get(), each, blocks);
    }

    void setOptions(const WriteOptions& options, const Disc& before, bool last) {
        // The head of a disc is always checked: without it, nothing else can be found.
        constexpr int kFirstUncheckedBlock = 32;
        const auto has = [&](WriteFlag flag) { return (options.flags & flag) != 0; };
        burn_write_opts* const settings = settings_.get();
        // A DVD-RW that was erased quickly takes one session, and is closed with it.
        const bool staysOpen = !before.overwritable && traitsOfDisc(drive_).staysOpen;
        burn_write_opts_set_multi(settings, staysOpen && (!last || !has(kCloseDisc)));
        burn_write_opts_set_underrun_proof(settings, has(kSurviveUnderruns));
        burn_write_opts_set_simulate(settings, has(kTestOnly));
        burn_write_opts_set_stream_recording(settings, has(kFastBluRay) ? kFirstUncheckedBlock : 0);
        if (before.overwritable)
            burn_write_opts_set_start_byte(settings,
                                           off_t{before.nextWritable} * off_t{kDataBlock});
    }

    void setTexts(const Recording& recording) {
        constexpr std::size_t kPack = 18;
        Disc described{.text = recording.text, .japanese = recording.japanese};
        for (const NewTrack& each : tracks_) described.tracks.push_back(each.track);
        if (!described.hasAudio()) return;
        std::string packs = writeTextPacks(described);
        if (!packs.empty() && burn_write_opts_set_leadin_text(
                                  settings_.get(), reinterpret_cast<unsigned char*>(packs.data()),
                                  static_cast<int>(packs.size() / kPack), 0) != 1)
            throw Failure(Result::notPossible, "the CD-Text is refused");
        std::string upc = recording.upc;
        if (upc.empty()) return;
        burn_write_opts_set_mediacatalog(settings_.get(),
                                         reinterpret_cast<unsigned char*>(upc.data()));
        burn_write_opts_set_has_mediacatalog(settings_.get(), 1);
    }

    /// Takes the first of these that unit and disc allow.
    void setWriteType(const std::vector<burn_write_types>& types) {
        char reasons[BURN_REASONS_LEN] = "";
        for (const burn_write_types type : types) {
            burn_write_opts_set_write_type(
                settings_.get(), type, type == BURN_WRITE_SAO ? BURN_BLOCK_SAO : BURN_BLOCK_MODE1);
            if (burn_precheck_write(settings_.get(), disc_.get(), reasons, 1) == 1) return;
        }
        throw Failure(Result::notPossible, reasons);
    }

    /// `done` blocks were written before this session.
    void write(BurnTurn& turn, std::uint64_t done) {
        burn_disc_write(settings_.get(), disc_.get());
        follow(turn, done);
        for (const LentBlocks& each : lent_) each.throwIfFailed();
        turn.progress().throwIfCancelled();
        if (burn_drive_wrote_well(drive_) != 1 ||
            !std::ranges::all_of(lent_, &LentBlocks::isUsedUp))
            turn.fail(Result::writeFailed);
    }

  private:
    void addTrack(burn_session* session, const NewTrack& each, BlockSource& blocks) {
        const Owned<burn_track, burn_track_free> track(burn_track_create());
        const Track& facts = each.track;
        const int mode = !facts.audio ? BURN_MODE1
                                      : BURN_AUDIO | (facts.preEmphasis ? BURN_PREEMPHASIS : 0) |
                                            (facts.copyPermitted ? BURN_COPY : 0);
        burn_track_define_data(track.get(), 0, 0, 1, mode);
        if (std::string isrc = facts.isrc;
            !isrc.empty() && burn_track_set_isrc_string(track.get(), isrc.data(), 0) <= 0)
            throw Failure(Result::notPossible, "not an ISRC: " + facts.isrc);
        if (facts.pregap > 0) burn_track_set_index(track.get(), 0, 0, 0);
        if (facts.pregap > 0 || !each.form.indexes.empty())
            burn_track_set_index(track.get(), 1, facts.pregap, 0);
        for (int index = 2; const std::uint32_t block : each.form.indexes)
            burn_track_set_index(track.get(), index++, facts.pregap + block, 0);
        lent_.emplace_back(drive_, blocks, std::uint64_t{each.total()} * blockSize(facts.audio));
        burn_track_set_source(track.get(), lent_.back().lend().get());
        burn_session_add_track(session, track.get(), BURN_POS_END);
    }

    /// Until the writing thread has ended; nothing may be thrown before that.
    void follow(BurnTurn& turn, std::uint64_t done) {
        constexpr std::chrono::milliseconds kPollInterval(50);
        // A thread that libburn has refused to start never tells of its end.
        constexpr std::chrono::seconds kLongestIdle(60);
        std::chrono::milliseconds idle{};
        for (bool ended = false; idle < kLongestIdle; std::this_thread::sleep_for(kPollInterval)) {
            turn.poll();
            ended |= turn.takeWriterEnded();
            burn_progress now{};
            if (burn_drive_get_status(drive_, &now) == BURN_DRIVE_IDLE) {
                if (ended) return;
                idle += kPollInterval;
            }
            std::uint64_t blocks = done + static_cast<std::uint64_t>(std::max(now.sector, 0));
            for (const NewTrack& each :
                 tracks_.first(std::min<std::size_t>(now.track, tracks_.size())))
                blocks += each.total();
            turn.progress().setDone(std::max<std::uint64_t>(blocks, turn.progress().state().done));
            if (turn.progress().cancelled()) burn_drive_cancel(drive_);
        }
    }

    burn_drive* const drive_;
    const std::span<const NewTrack> tracks_;
    std::deque<LentBlocks> lent_;
    const Owned<burn_disc, burn_disc_free> disc_{burn_disc_create()};
    const Owned<burn_write_opts, burn_write_opts_free> settings_;
};

std::vector<burn_write_types> writeTypes(const WriteOptions& options, const Disc& before,
                                         bool firstSession) {
    const bool atOnce = firstSession && !before.overwritable && !(options.flags & kTrackAtOnce);
    const auto [wished, other] = atOnce ? std::pair(BURN_WRITE_SAO, BURN_WRITE_TAO)
                                        : std::pair(BURN_WRITE_TAO, BURN_WRITE_SAO);
    // A CD's tracks have been laid out for their write type.
    return before.family() == Family::cd ? std::vector{wished} : std::vector{wished, other};
}

/// Whether nothing but blocks has to go to the disc. A DVD-RW may first have to be made longer.
bool takesBlocksAnywhere(const BurnTarget& target, const Recording& recording) {
    const Disc& before = target.before;
    if (!before.overwritable || before.medium != Medium::dvdMinusRw) return before.overwritable;
    int readable = 0;
    return burn_get_read_capacity(target.drive, &readable, 0) == 1 &&
           std::int64_t{before.nextWritable} + recording.total() <= readable;
}

/// libburn repeats a command that was refused for a new disc, and goes on there. Only discs on
/// which any block can be written take that.
void writeAnywhere(BlockWriter& writer, const Disc& disc, const Recording& recording, Feed& feed,
                   BurnTurn& turn) {
    // What every adapter moves at once. Some units write nothing less, so the last run is filled
    // up.
    constexpr std::uint32_t kRun = 32;
    std::uint32_t block = disc.nextWritable;
    std::vector<std::byte> run;
    for (const NewTrack& each : recording.tracks) {
        for (std::uint32_t done = 0; done < each.total(); done += kRun) {
            const std::uint32_t count = std::min(kRun, each.total() - done);
            run.assign(std::min(kRun, disc.capacity - block) * kDataBlock, std::byte{});
            feed.read(std::span(run).first(count * kDataBlock));
            write(writer, block, run, turn);
            block += count;
            turn.progress().advance(count);
        }
    }
    writer.flush();
}

void writeSessions(BurnTarget& target, const std::shared_ptr<const Beginning>& beginning,
                   const Recording& recording, const WriteOptions& options, Feed& feed,
                   BurnTurn& turn) {
    const Disc& before = target.before;
    const bool tests = options.flags & kTestOnly;
    Progress& progress = turn.progress();
    WatchedBlocks blocks(feed, target);
    std::uint64_t done = 0;
    for (std::span<const NewTrack> left(recording.tracks); !left.empty();) {
        const auto end = std::ranges::find_if(left, [&](const NewTrack& each) {
            return each.track.session != left[0].track.session;
        });
        const std::span tracks(left.begin(), end);
        left = left.subspan(tracks.size());
        Session session(target.drive, tracks, blocks);
        session.setOptions(options, before, left.empty());
        // They stand with the first session, and are refused with any other.
        if (done == 0) session.setTexts(recording);
        session.setWriteType(writeTypes(options, before, done == 0));
        burn_drive_set_speed(target.drive, 0, kilobytesPerSecond(options.speed, before.family()));
        progress.throwIfCancelled();
        if (!tests && done == 0) target.beginWriting(beginning, progress);
        if (!tests) progress.setFate(DiscFate::begun);
        session.write(turn, done);
        for (const NewTrack& each : tracks) done += each.total();
        progress.setDone(done);
    }
}

/// Exchanges the first blocks of a disc for those in `head`.
class HeadlessBlocks : public BlockSource {
  public:
    HeadlessBlocks(std::unique_ptr<BlockSource> blocks, std::span<std::byte> head)
        : blocks_(std::move(blocks)), left_(head) {}

    void read(std::span<std::byte> into) override {
        blocks_->read(into);
        const std::size_t held = std::min(into.size(), left_.size());
        std::swap_ranges(left_.begin(), left_.begin() + held, into.begin());
        left_ = left_.subspan(held);
    }

  private:
    const std::unique_ptr<BlockSource> blocks_;
    std::span<std::byte> left_;
};

/// Where blocks can be written again, the first ones come last: they lead to files that would still
/// be missing, or those of an older recording, if this one was stopped.
void holdBackHead(Recording& recording) {
    recording.head = unfinishedHead();
    std::unique_ptr<BlockSource>& blocks = recording.tracks.front().blocks;
    blocks = std::make_unique<HeadlessBlocks>(std::move(blocks), recording.head);
}

}  // namespace

void recordDisc(BurnTarget& target, Recording& recording, const WriteOptions& options,
                BurnTurn& turn) {
    burn_drive* const drive = target.drive;
    const Disc& before = target.before;
    const bool tests = options.flags & kTestOnly;
    if (before.state == DiscState::closed) throw Failure(Result::notBlank);
    if (tests && !traitsOfDisc(drive).takesTestWrites)
        throw Failure(Result::notPossible, "no test write");
    if (recording.total() > before.free) throw Failure(Result::doesNotFit);

    Progress& progress = turn.progress();
    if (before.overwritable && before.nextWritable == 0) holdBackHead(recording);
    const auto beginning = Beginning::of(recording, before);
    Feed feed(recording, options, progress);
    feed.fill();
    if (before.overwritable && formatIfNeeded(target, turn, DiscFate::begun) &&
        recording.total() > freeBlocks(drive))
        throw Failure(Result::doesNotFit);

    progress.begin(Stage::writing, recording.total());
    if (!tests && takesBlocksAnywhere(target, recording)) {
        burn_drive_set_speed(drive, 0, kilobytesPerSecond(options.speed, before.family()));
        const auto writer = target.writer(options.flags & kFastBluRay);
        target.beginWriting(beginning, progress);
        progress.setFate(DiscFate::begun);
        writeAnywhere(*writer, before, recording, feed, turn);
    } else {
        writeSessions(target, beginning, recording, options, feed, turn);
    }
    // These lead to the newest session.
    if (tests || recording.head.empty() || !before.overwritable) return;
    writeHead(target, recording.head, turn);
    if (before.nextWritable == 0) target.setWritten(std::make_shared<Beginning>(0, recording.head));
}

}  // namespace tovan::recorder
