#include "outside/recorder/drives/burn_session.h"

#include <libburn/libburn.h>

#include <algorithm>
#include <exception>
#include <memory>
#include <mutex>
#include <thread>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/drives/burn_library.h"
#include "outside/recorder/drives/burn_media.h"
#include "outside/recorder/images/text_packs.h"

namespace tovan::recorder {

using namespace burn;

namespace {

constexpr int kBufferedBlocks = 16 * 1024;

template <auto Release>
struct Releases {
    void operator()(auto* object) const { Release(object); }
};

/// Lends a track's blocks to libburn, and keeps why they ended too early.
class LentBlocks {
  public:
    LentBlocks(BlockSource& blocks, std::uint64_t size) : blocks_(blocks), size_(size) {}

    /// The caller owns it, and this must outlive it.
    burn_source* lend() {
        auto* const source = static_cast<burn_source*>(std::calloc(1, sizeof(burn_source)));
        if (!source) throw std::bad_alloc();
        source->refcount = 1;
        source->version = 1;
        source->read_xt = [](burn_source* from, unsigned char* into, int size) {
            return of(from).read(into, size);
        };
        source->get_size = [](burn_source* from) { return static_cast<off_t>(of(from).size_); };
        source->set_size = [](burn_source*, off_t) { return 1; };
        source->free_data = [](burn_source*) {};
        source->cancel = [](burn_source*) { return 1; };
        source->data = this;
        return source;
    }

    void throwIfFailed() const {
        std::scoped_lock lock(changing_);
        if (failure_) std::rethrow_exception(failure_);
    }

  private:
    static LentBlocks& of(burn_source* source) { return *static_cast<LentBlocks*>(source->data); }

    int read(unsigned char* into, int size) {
        if (given_ >= size_) return 0;
        try {
            blocks_.read({reinterpret_cast<std::byte*>(into), static_cast<std::size_t>(size)});
        } catch (...) {
            std::scoped_lock lock(changing_);
            failure_ = std::current_exception();
            return -1;
        }
        given_ += static_cast<std::uint64_t>(size);
        return size;
    }

    BlockSource& blocks_;
    const std::uint64_t size_;
    std::uint64_t given_ = 0;
    mutable std::mutex changing_;
    std::exception_ptr failure_;
};

}  // namespace

BurnSession::BurnSession(burn_drive* drive, const Disc& before, const WriteOptions& options)
    : drive_(drive), before_(before), options_(options) {}

void BurnSession::write(Recording& recording, Progress& progress) {
    progress.begin(Stage::writing, recording.total());
    const std::span tracks(recording.tracks);
    for (std::size_t first = 0; first < tracks.size();) {
        std::size_t end = first + 1;
        while (end < tracks.size() && tracks[end].track.session == tracks[first].track.session)
            ++end;
        writeSession(recording, tracks.subspan(first, end - first), end == tracks.size(), progress);
        first = end;
    }
    if (!(options_.flags & kTestOnly)) writeHead(recording);
}

void BurnSession::writeSession(Recording& recording, std::span<NewTrack> tracks, bool last,
                               Progress& progress) {
    // Until the tracks are gone their buffers may still fill.
    std::vector<std::unique_ptr<LentBlocks>> lent;
    const std::unique_ptr<burn_disc, Releases<burn_disc_free>> disc(burn_disc_create());
    const std::unique_ptr<burn_session, Releases<burn_session_free>> session(burn_session_create());
    burn_disc_add_session(disc.get(), session.get(), BURN_POS_END);

    for (const NewTrack& each : tracks) {
        const std::unique_ptr<burn_track, Releases<burn_track_free>> track(burn_track_create());
        const Track& facts = each.track;
        const auto size = static_cast<int>(blockSize(facts.audio));
        const int mode = !facts.audio ? BURN_MODE1
                                      : BURN_AUDIO | (facts.preEmphasis ? BURN_PREEMPHASIS : 0) |
                                            (facts.copyPermitted ? BURN_COPY : 0);
        burn_track_define_data(track.get(), 0, 0, 1, mode);
        if (facts.isrc.size() == 12) {
            std::string isrc = facts.isrc;
            burn_track_set_isrc_string(track.get(), isrc.data(), 0);
        }
        if (facts.pregap > 0) {
            burn_track_set_index(track.get(), 0, 0, 0);
            burn_track_set_index(track.get(), 1, facts.pregap, 0);
        }
        lent.push_back(std::make_unique<LentBlocks>(
            *each.blocks, std::uint64_t{each.total()} * static_cast<std::uint64_t>(size)));
        const std::unique_ptr<burn_source, Releases<burn_source_free>> blocks(lent.back()->lend());
        const std::unique_ptr<burn_source, Releases<burn_source_free>> buffered(
            burn_fifo_source_new(blocks.get(), size, kBufferedBlocks, 0));
        burn_track_set_source(track.get(), buffered.get());
        burn_session_add_track(session.get(), track.get(), BURN_POS_END);
    }

    const std::unique_ptr<burn_write_opts, Releases<burn_write_opts_free>> settings(
        burn_write_opts_new(drive_));
    const bool overwritable = before_.overwritable;
    burn_write_opts_set_multi(settings.get(),
                              !overwritable && (!last || !(options_.flags & kCloseDisc)));
    burn_write_opts_set_underrun_proof(settings.get(), (options_.flags & kSurviveUnderruns) != 0);
    burn_write_opts_set_simulate(settings.get(), (options_.flags & kTestOnly) != 0);
    burn_write_opts_set_stream_recording(settings.get(), (options_.flags & kFastBluRay) ? 32 : 0);
    if (overwritable)
        burn_write_opts_set_start_byte(settings.get(),
                                       off_t{before_.nextWritable} * off_t{kDataBlock});
    burn_write_opts_set_force(settings.get(), options_.overburn > 0);
    setTexts(settings.get(), recording, tracks);
    const int speed = options_.speed == kFullSpeed
                          ? 0
                          : options_.speed * kilobytesPerSecond(before_.family()) / 100;
    burn_drive_set_speed(drive_, 0, speed);

    char reasons[BURN_REASONS_LEN];
    if (burn_write_opts_auto_write_type(settings.get(), disc.get(), reasons, 0) == BURN_WRITE_NONE)
        throw Failure(Result::notPossible, reasons);
    takeUnitTrouble();
    burn_disc_write(settings.get(), disc.get());
    wait(
        tracks, [&] { std::ranges::for_each(lent, [](auto& each) { each->throwIfFailed(); }); },
        progress);
}

void BurnSession::setTexts(burn_write_opts* settings, const Recording& recording,
                           std::span<const NewTrack> tracks) const {
    if (!tracks.front().track.audio) return;
    Disc described;
    described.text = recording.text;
    described.japanese = recording.japanese;
    for (const NewTrack& each : tracks) described.tracks.push_back(each.track);
    std::string packs = writeTextPacks(described);
    if (!packs.empty())
        burn_write_opts_set_leadin_text(settings, reinterpret_cast<unsigned char*>(packs.data()),
                                        static_cast<int>(packs.size() / 18), 0);
    if (recording.upc.size() == 13) {
        std::string upc = recording.upc;
        burn_write_opts_set_mediacatalog(settings, reinterpret_cast<unsigned char*>(upc.data()));
        burn_write_opts_set_has_mediacatalog(settings, 1);
    }
}

void BurnSession::wait(std::span<const NewTrack> tracks, const std::function<void()>& throwIfFailed,
                       Progress& progress) {
    burn_progress now{};
    bool cancelled = false;
    for (;;) {
        const burn_drive_status status = burn_drive_get_status(drive_, &now);
        if (status == BURN_DRIVE_IDLE) break;
        std::uint64_t done = done_;
        for (int i = 0; i < now.track && i < static_cast<int>(tracks.size()); ++i)
            done += tracks[static_cast<std::size_t>(i)].total();
        progress.setDone(done + static_cast<std::uint64_t>(std::max(now.sector, 0)));
        try {
            throwIfFailed();
            progress.throwIfCancelled();
        } catch (...) {
            if (!cancelled) burn_drive_cancel(drive_);
            cancelled = true;
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    }
    throwIfFailed();
    progress.throwIfCancelled();
    if (burn_drive_wrote_well(drive_) != 1) throwTrouble(Result::writeFailed);
    for (const NewTrack& each : tracks) done_ += each.total();
    progress.setDone(done_);
}

void BurnSession::writeHead(const Recording& recording) {
    if (!recording.head || before_.nextWritable == 0 || !before_.overwritable) return;
    const auto head = recording.head();
    std::vector<char> bytes(head.size());
    std::ranges::transform(head, bytes.begin(), [](std::byte b) { return static_cast<char>(b); });
    if (burn_random_access_write(drive_, 0, bytes.data(), static_cast<off_t>(bytes.size()), 1) != 1)
        throwTrouble(Result::writeFailed);
}

void closeDisc(burn_drive* drive) {
    const std::unique_ptr<burn_write_opts, Releases<burn_write_opts_free>> settings(
        burn_write_opts_new(drive));
    burn_write_opts_set_multi(settings.get(), 0);
    burn_write_opts_set_write_type(settings.get(), BURN_WRITE_TAO, BURN_BLOCK_MODE1);
    if (burn_disc_close_damaged(settings.get(), 1) != 1) throwTrouble(Result::writeFailed);
}

}  // namespace tovan::recorder
