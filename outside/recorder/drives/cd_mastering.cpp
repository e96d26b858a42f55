/*
 * Burns a recording to a CD session by session, telling the unit the layout of a session before
 * sending its blocks. masterCd() places the tracks in a copy of the disc's description, splits
 * them into sessions and hands these in turn to a SessionWriter. That selects the write mode,
 * sends a cue sheet, then any lead-in text, the pause and the tracks, in the order and forms that
 * the sheet has announced. One running address, next_, ties these steps together, so none may be
 * left out or moved.
 */
#include "outside/recorder/drives/cd_mastering.h"

#include <algorithm>

#include "outside/recorder/drives/burn_media.h"
#include "outside/recorder/drives/feed.h"
#include "outside/recorder/images/layout.h"
#include "outside/recorder/images/raw_block.h"
#include "outside/recorder/images/text_packs.h"

namespace tovan::recorder {

namespace {

/// How the blocks of a track are announced and sent.
struct DataForm {
    std::uint8_t sent;
    /// Of the lead-in and lead-out beside it, which the unit makes itself.
    std::uint8_t generated;
    std::size_t bytes;
};

// Audio is asked for first, so a track marked as audio keeps that form whatever its mode2 flag
// says. Mode 1 goes out as bare payload, mode 2 as the raw block less its header.
DataForm formOf(const NewTrack& each) {
    constexpr DataForm kAudio{0x00, 0x01, kAudioBlock};
    constexpr DataForm kMode1{0x10, 0x14, kDataBlock};
    constexpr DataForm kXa{0x20, 0x24, kAudioBlock - kRawHeader};
    return each.track.audio ? kAudio : each.form.mode2 ? kXa : kMode1;
}

// A view of one session, not a copy: both spans have the same length, and an index means the same
// track in both. The strings stay empty unless the session opens the disc.
struct MasteredSession {
    std::span<const NewTrack> tracks;
    /// The same tracks, where they will lie.
    std::span<const Track> placed;
    int firstNumber = 1;
    std::string upc;
    std::string textPacks;

    // Signed, because the pause is subtracted from it: a first track at block 0 without a pregap
    // begins at 0, and its pause lies below zero.
    std::int32_t begin() const {
        return static_cast<std::int32_t>(placed.front().start - placed.front().pregap);
    }
};

class MmcCueSheet {
  public:
    explicit MmcCueSheet(const MasteredSession& session) {
        constexpr int kWithCdText = 0x40, kLeadOut = 0xAA;
        addUpc(session.upc);
        const NewTrack& first = session.tracks.front();
        // Block -kSessionPause comes out as time 00:00:00, since addPoint() adds the pause back.
        // The flag for CD-Text goes into this lead-in row alone.
        addPoint(first, 0, 0,
                 formOf(first).generated | (session.textPacks.empty() ? 0 : kWithCdText),
                 -kSessionPause);
        // The pause before a session counts towards its first track, which so gets an index 0 even
        // without a pregap of its own.
        for (std::size_t i = 0; i < session.tracks.size(); ++i)
            addTrack(session.tracks[i], session.placed[i],
                     session.firstNumber + static_cast<int>(i), i == 0 ? kSessionPause : 0);
        const NewTrack& last = session.tracks.back();
        addPoint(last, kLeadOut, 1, formOf(last).generated, session.placed.back().end());
    }

    std::span<const std::byte> bytes() const { return std::as_bytes(std::span(rows_)); }

  private:
    /// What a row tells: the low half of its first byte.
    enum Adr { kPosition = 1, kCatalog = 2, kIsrc = 3 };

    static int controlOf(const Track& track) {
        // The flags fill the high half of a row's first byte and leave the low half to Adr. A data
        // track that may be copied gives 0x40 | 0x20 = 0x60, so its position rows begin with 0x61.
        constexpr int kPreEmphasis = 0x10, kCopyPermitted = 0x20, kData = 0x40;
        return (track.audio ? (track.preEmphasis ? kPreEmphasis : 0) : kData) |
               (track.copyPermitted ? kCopyPermitted : 0);
    }

    // Fills a row with zeros up to eight bytes, or cuts it there, so the next row starts in its
    // place whatever the text.
    void add(std::initializer_list<std::int64_t> bytes, std::string_view text = {}) {
        constexpr std::size_t kRow = 8;
        const std::size_t end = rows_.size() + kRow;
        for (const std::int64_t each : bytes) rows_ += static_cast<char>(each);
        rows_.append(text).resize(end);
    }

    void addUpc(std::string_view upc) {
        if (upc.empty()) return;
        // A code of 13 digits is split into 7 and 6, with a zero behind the second part. With
        // fewer than 7 characters the second substr() would throw.
        add({kCatalog}, upc.substr(0, 7));
        add({kCatalog}, upc.substr(7));
    }

    void addPoint(const NewTrack& each, int number, int index, int form, std::int64_t block) {
        const auto [minutes, seconds, frames] =
            CdTime::ofBlocks(static_cast<std::uint32_t>(block + kSessionPause));
        add({controlOf(each.track) | kPosition, number, index, form, 0, minutes, seconds, frames});
    }

    void addTrack(const NewTrack& each, const Track& placed, int number, std::int64_t morePause) {
        if (const std::string_view isrc = placed.isrc; placed.audio && !isrc.empty()) {
            // The track number takes a second byte here, which leaves six for text: twelve
            // characters fill two rows exactly.
            add({controlOf(placed) | kIsrc, number}, isrc.substr(0, 6));
            add({controlOf(placed) | kIsrc, number}, isrc.substr(6));
        }
        const int form = formOf(each).sent;
        // A later track that starts at 1000 with a pregap of 150 gets its index 0 at 850. Without
        // any pause the row is left out.
        if (const std::int64_t pause = placed.pregap + morePause)
            addPoint(each, number, 0, form, placed.start - pause);
        addPoint(each, number, 1, form, placed.start);
        // These positions count from index 1, not from the pregap: with a start of 1000, offsets
        // 300 and 750 become index 2 at 1300 and index 3 at 1750.
        for (int index = 2; const std::uint32_t block : each.form.indexes)
            addPoint(each, number, index++, form, placed.start + block);
    }

    std::string rows_;
};

/// The R-W sub-channels hold six bits of a pack in each of their bytes.
std::vector<std::byte> subChannelsOf(std::string_view packs) {
    std::vector<std::byte> bytes;
    // Three bytes become four, so the length must be divisible by three. The bytes 0x80 0x01 0x00
    // give 0x20 0x00 0x04 0x00.
    for (; !packs.empty(); packs.remove_prefix(3)) {
        std::uint32_t bits = 0;
        for (const char each : packs.substr(0, 3))
            bits = bits << 8 | static_cast<std::uint8_t>(each);
        for (const int shift : {18, 12, 6, 0})
            bytes.push_back(static_cast<std::byte>(bits >> shift & 0x3F));
    }
    return bytes;
}

class SessionWriter {
  public:
    SessionWriter(const Mmc& unit, BlockSource& blocks, BurnTurn& turn)
        : unit_(unit), blocks_(blocks), turn_(turn) {}

    void write(const MasteredSession& session, SessionParameters parameters) {
        parameters.isXa = std::ranges::any_of(session.tracks, [](auto& t) { return t.form.mode2; });
        isTest_ = parameters.tests;
        unit_.selectSessionAtOnce(parameters);
        next_ = session.begin() - kSessionPause;
        // Units differ in whether they count the pause.
        if (session.begin() > 0) {
            // For a session that begins at 12000, the unit may answer 12000 or that less the
            // pause. Any other answer is refused before the cue sheet goes out, while the unit
            // does not yet wait for blocks.
            const std::int32_t writable = unit_.nextWritable();
            if (writable != next_ && writable != session.begin())
                throw Failure(Result::writeFailed, "the session would not lie where its files say");
        }
        // Without text the lead-in starts where it ends, so writeLeadIn() sends nothing and does
        // not divide by the size of an empty text.
        const std::int32_t leadIn = session.textPacks.empty() ? next_ : unit_.leadInStart();
        unit_.sendCueSheet(MmcCueSheet(session).bytes());
        try {
            writeLeadIn(leadIn, subChannelsOf(session.textPacks));
            writePause(formOf(session.tracks.front()));
            for (const NewTrack& each : session.tracks)
                writeTrack(each, &each == &session.tracks.back());
        } catch (...) {
            // A cancelled job comes here too. giveUp() swallows its own Failure, so the caller
            // gets the first error.
            giveUp();
            throw;
        }
        unit_.synchronizeCache();
    }

  private:
    /// What every adapter moves at once, in blocks of any kind.
    static constexpr std::uint32_t kRun = 26;

    void send(std::uint32_t count, std::span<const std::byte> bytes) {
        turn_.poll();
        turn_.progress().throwIfCancelled();
        // Set before the write, so a disc counts as begun even if that write fails. A cancel
        // noticed above leaves the fate as it was.
        if (!isTest_) turn_.progress().setFate(DiscFate::begun);
        unit_.write(next_, count, bytes);
        next_ += static_cast<std::int32_t>(count);
    }

    /// CD-Text, over and over.
    void writeLeadIn(std::int32_t from, std::span<const std::byte> text) {
        constexpr std::size_t kSubChannelBytes = 96;
        constexpr std::int32_t kLeadInRun = 320;
        std::size_t at = 0;
        // Steps back to the start of the lead-in and keeps the old address as its end. A stretch
        // of 700 blocks goes out as 320, 320 and 60, and the text runs on across these borders.
        for (const std::int32_t end = std::exchange(next_, from); next_ < end;) {
            const std::uint32_t count = std::min(kLeadInRun, end - next_);
            buffer_.resize(count * kSubChannelBytes);
            for (std::byte& each : buffer_) each = text[at++ % text.size()];
            send(count, buffer_);
        }
    }

    void writePause(const DataForm& form) {
        for (std::uint32_t done = 0; done < kSessionPause; done += kRun) {
            const std::uint32_t count = std::min(kRun, kSessionPause - done);
            // A mere resize() would leave bytes of the CD-Text in the buffer.
            buffer_.assign(count * form.bytes, std::byte{});
            send(count, buffer_);
        }
    }

    void writeTrack(const NewTrack& each, bool isLast) {
        const std::uint32_t checkedEnd = each.total() - (isLast ? kRunOutBlocks : kTrackGap);
        for (std::uint32_t done = 0; done < each.total(); done += kRun) {
            const std::uint32_t count = std::min(kRun, each.total() - done);
            buffer_.resize(count * each.bytesPerBlock());
            blocks_.read(buffer_);
            for (std::uint32_t i = 0; each.form.mode2 && i < count; ++i)
                dropHeader(i, done + i >= each.track.pregap && done + i < checkedEnd);
            send(count, std::span(buffer_).first(count * formOf(each).bytes));
            // Lead-in and pause are not counted, as the total set in masterCd() is that of the
            // recording.
            turn_.progress().advance(count);
        }
    }

    /// Of a block in the buffer. The unit makes its EDC anew, which would hide any damage.
    void dropHeader(std::size_t index, bool checks) {
        const auto raw = std::span(buffer_).subspan(index * kAudioBlock, kAudioBlock);
        if (checks && isDamagedForm1(raw))
            throw Failure::whileReading(Result::readFailed, "a damaged block of mode 2");
        // Packs the blocks together in place, which needs them in rising order: block 1 moves
        // right behind the shortened block 0, and no target reaches a block still to be moved.
        std::ranges::copy(raw.subspan(kRawHeader), &buffer_[index * (kAudioBlock - kRawHeader)]);
    }

    /// Else the unit waits for the rest for ever.
    void giveUp() const noexcept {
        try {
            unit_.synchronizeCache();
        } catch (const Failure&) {
        }
    }

    const Mmc& unit_;
    BlockSource& blocks_;
    BurnTurn& turn_;
    bool isTest_ = false;
    std::int32_t next_ = 0;
    std::vector<std::byte> buffer_;
};

/// `planned` ends with the tracks of the recording, and must outlive the sessions.
std::vector<MasteredSession> sessionsOf(const Recording& recording, const Disc& planned) {
    std::vector<MasteredSession> sessions;
    const std::size_t before = planned.tracks.size() - recording.tracks.size();
    for (std::span<const NewTrack> tracks(recording.tracks); !tracks.empty();) {
        const std::span placed = std::span(planned.tracks).last(tracks.size());
        // Tracks of one session must stand together for this. If a disc with 3 tracks gets 2 more
        // in one session, the count is 2 and the first number 5 - 2 + 1 = 4.
        const std::size_t count = std::ranges::count(placed, placed[0].session, &Track::session);
        sessions.push_back({tracks.first(count), placed.first(count),
                            static_cast<int>(planned.tracks.size() - placed.size() + 1)});
        tracks = tracks.subspan(count);
    }
    // The codes and texts of a disc stand with its first session.
    if (before > 0) return sessions;
    MasteredSession& opening = sessions.front();
    Disc described{.text = recording.text, .japanese = recording.japanese};
    described.tracks.assign(opening.placed.begin(), opening.placed.end());
    // Asks the opening session alone: if that holds just data, no texts are written, even with
    // audio in a later one.
    if (described.hasAudio()) opening.textPacks = writeTextPacks(described);
    opening.upc = recording.upc;
    return sessions;
}

}  // namespace

void masterCd(BurnTarget& target, Recording& recording, const WriteOptions& options,
              BurnTurn& turn) {
    const Disc& before = target.before;
    const Mmc unit = target.unit();
    const auto has = [&](WriteFlag flag) { return (options.flags & flag) != 0; };
    Disc planned = before;
    // Raised in the copy, so the real capacity can still tell an overburn: with room for 1000
    // blocks, 50 more allowed and 1020 used, the disc is closed even without kCloseDisc.
    planned.capacity += options.overburn;
    placeTracks(planned, recording);
    const std::vector<MasteredSession> sessions = sessionsOf(recording, planned);
    const bool isOverburned = planned.used() > before.capacity;

    // Has to come before the feed reads: it wraps the source of the first track and keeps the
    // first bytes as they pass.
    const auto beginning = Beginning::of(recording, before);
    Feed feed(recording, options, turn.progress());
    feed.fill();
    unit.setWriteSpeed(kilobytesPerSecond(options.speed, Family::cd));
    turn.progress().begin(Stage::writing, recording.total());
    // A unit that has its cue sheet expects the blocks.
    if (!has(kTestOnly)) target.beginWriting(beginning, turn.progress());
    SessionWriter writer(unit, feed, turn);
    for (const MasteredSession& session : sessions) {
        // Earlier sessions are left open so that the next can follow.
        const bool closes = &session == &sessions.back() && (has(kCloseDisc) || isOverburned);
        writer.write(session, {.tests = has(kTestOnly),
                               .survivesUnderruns = has(kSurviveUnderruns),
                               .leavesOpen = !closes});
        // A session that was only tried has no next.
        if (has(kTestOnly)) return;
    }
}

}  // namespace tovan::recorder
