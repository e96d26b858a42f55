/*
 * Turns the text of a cue sheet into a disc layout, and a disc back into such text. The reader
 * takes one line at a time and gathers tracks as entries. These get their place on the disc when
 * the next FILE line or the end of the sheet shows where the last of them ends, so endFile() has
 * to run before the file at hand is replaced. Each placed track adds pieces, which tie blocks of
 * the disc to bytes of a file. The writer goes the other way with a single file, in which times
 * count from the beginning of the disc.
 */
#include "outside/recorder/images/cue_sheet.h"

#include <algorithm>
#include <cstdio>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/images/layout.h"
#include "outside/recorder/images/raw_block.h"
#include "outside/recorder/images/text_packs.h"
#include "platform/base/text.h"

namespace tovan::recorder {

namespace {

// A block takes size bytes in the file, and its data begins after header bytes. MODE2/2352 has 16
// bytes of sync and header and 8 of subheader, so 24; MODE2/2336 lacks the first 16 and keeps 8.
struct Mode {
    std::string_view name;
    bool audio;
    std::uint32_t size;
    std::uint32_t header;
};

constexpr Mode kModes[] = {
    {"AUDIO", true, 2352, 0},       {"MODE1/2048", false, 2048, 0}, {"MODE1/2352", false, 2352, 16},
    {"MODE2/2048", false, 2048, 0}, {"MODE2/2336", false, 2336, 8}, {"MODE2/2352", false, 2352, 24},
};

// A quote would end the word early for nextWord(), and a line break would turn the rest into a
// command of its own, so each becomes an apostrophe.
std::string quoted(const std::u16string& text) {
    std::string result = toUtf8(text);
    std::ranges::replace_if(
        result, [](char c) { return c == '"' || c == '\n' || c == '\r'; }, '\'');
    return '"' + result + '"';
}

// The inverse of blocks(): 9235 blocks are 123 seconds and 10 frames, so 02:03:10. Minutes may
// grow beyond two digits; the largest 32-bit count still fits the buffer.
std::string time(std::uint32_t blocks) {
    char text[16];
    std::snprintf(text, sizeof text, "%02u:%02u:%02u", blocks / 75 / 60, blocks / 75 % 60,
                  blocks % 75);
    return text;
}

std::string texts(const CdText& text, const std::string& indent) {
    std::string lines;
    const auto add = [&](const char* name, const std::u16string& value) {
        if (!value.empty()) lines += indent + name + " " + quoted(value) + "\n";
    };
    add("TITLE", text.title);
    add("PERFORMER", text.performer);
    add("SONGWRITER", text.composer);
    return lines;
}

// Takes a word off the front of the line. A closing quote goes with it, and min() covers a quote
// that is never closed. An empty result means the end of the line or an empty pair of quotes.
std::string_view nextWord(std::string_view& line) {
    line.remove_prefix(std::min(line.find_first_not_of(" \t\r"), line.size()));
    const bool quotes = line.starts_with('"');
    if (quotes) line.remove_prefix(1);
    const std::string_view word = line.substr(0, line.find_first_of(quotes ? "\"" : " \t\r"));
    line.remove_prefix(std::min(word.size() + quotes, line.size()));
    return word;
}

std::optional<std::uint32_t> blocks(std::string_view text) {
    unsigned minutes = 0, seconds = 0, frames = 0;
    if (std::sscanf(std::string(text).c_str(), "%4u:%2u:%2u", &minutes, &seconds, &frames) != 3)
        return std::nullopt;
    return (minutes * 60 + seconds) * 75 + frames;
}

/// Puts together what the lines tell. Times in a sheet count from the beginning of the file that
/// was named last, and a file may hold one track or all.
class SheetReader {
  public:
    explicit SheetReader(const std::filesystem::path& folder) : folder_(folder) {}

    std::optional<CueSheet> read(std::string_view text) {
        // With the byte order mark left in, the first command would be an unknown word and be
        // skipped.
        if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
        while (!text.empty()) {
            std::string_view line = text.substr(0, text.find('\n'));
            text.remove_prefix(std::min(line.size() + 1, text.size()));
            if (line.find('\0') != std::string_view::npos || !readLine(line)) return std::nullopt;
        }
        // No FILE line follows the last file, so its tracks are placed here.
        if (!endFile() || sheet_.disc.tracks.empty()) return std::nullopt;
        finish();
        return std::move(sheet_);
    }

  private:
    // What the lines say of a track until endFile() copies it to the disc. Lines about it count
    // only up to the next FILE line.
    struct Entry {
        Track track;
        const Mode* mode = nullptr;
        // In blocks from the beginning of the file.
        std::optional<std::uint32_t> pause;
        std::optional<std::uint32_t> start;
        std::optional<std::uint32_t> leadOut;
        /// Silence that the file does not hold.
        std::uint32_t silence = 0;

        std::uint32_t first() const { return pause.value_or(start.value_or(0)); }
    };

    /// False for a line that makes the whole sheet worthless; unknown words do not.
    bool readLine(std::string_view line) {
        struct Word {
            std::string_view name;
            bool (SheetReader::*read)(std::string_view line);
        };
        static constexpr Word kWords[] = {
            {"FILE", &SheetReader::readFile},
            {"TRACK", &SheetReader::readTrack},
            {"INDEX", &SheetReader::readIndex},
            {"PREGAP", &SheetReader::readSilence},
            {"FLAGS", &SheetReader::readFlags},
            {"ISRC", &SheetReader::readIsrc},
            {"CATALOG", &SheetReader::readUpc},
            {"TITLE", &SheetReader::readText<&CdText::title>},
            {"PERFORMER", &SheetReader::readText<&CdText::performer>},
            {"SONGWRITER", &SheetReader::readText<&CdText::composer>},
            {"CDTEXTFILE", &SheetReader::readPacks},
            {"REM", &SheetReader::readRemark},
        };
        const std::string_view name = nextWord(line);
        const auto word = std::ranges::find(kWords, name, &Word::name);
        return word == std::end(kWords) || (this->*word->read)(line);
    }

    bool readFile(std::string_view line) {
        const std::string_view name = nextWord(line);
        const std::string_view type = nextWord(line);
        // Must come before file_, dataAt_ and dataEnd_ change, as the waiting tracks are measured
        // and placed with them.
        if (!endFile()) return false;
        file_ = std::make_shared<HostFile>(HostFile::open(folder_ / name));
        if (!*file_) return false;
        dataAt_ = 0;
        dataEnd_ = file_->size();
        return type == "BINARY" || (type == "WAVE" && skipWaveHeader());
    }

    /// Sound of a CD may also come as a file that players know.
    bool skipWaveHeader() {
        // Chunks begin after the 12 bytes of the RIFF header.
        std::uint64_t at = 12;
        while (at + 8 <= dataEnd_) {
            std::array<std::uint8_t, 8> header{};
            file_->read(at, std::as_writable_bytes(std::span(header)));
            const std::uint32_t size =
                header[4] | header[5] << 8 | header[6] << 16 | std::uint32_t{header[7]} << 24;
            at += 8;
            if (std::equal(header.begin(), header.begin() + 4, "data")) {
                // A size beyond the end of the file is cut to what is there. Rounding up to whole
                // blocks may then put dataEnd_ past that end: 2353 bytes of sound count as 4704,
                // two blocks.
                dataAt_ = at;
                // The last block is filled up.
                dataEnd_ = at + (std::min<std::uint64_t>(dataEnd_ - at, size) + kAudioBlock - 1) /
                                    kAudioBlock * kAudioBlock;
                return true;
            }
            // Chunks are padded to an even length, so one of 5 bytes moves on by 6. The sum has 64
            // bits because a size may be close to 4 GiB.
            at += std::uint64_t{size} + size % 2;
        }
        return false;
    }

    bool readTrack(std::string_view line) {
        nextWord(line);
        const auto mode = std::ranges::find(kModes, nextWord(line), &Mode::name);
        if (mode == std::end(kModes) || !file_) return false;
        Entry entry;
        entry.mode = mode;
        entry.track.audio = mode->audio;
        entry.track.session = session_;
        entries_.push_back(std::move(entry));
        return true;
    }

    // Higher indexes need a readable time too, but are not kept. A bad time refuses the sheet
    // here, while in PREGAP it counts as no silence.
    bool readIndex(std::string_view line) {
        if (entries_.empty()) return false;
        const std::string_view index = nextWord(line);
        const auto block = blocks(nextWord(line));
        if (index == "00") entries_.back().pause = block;
        if (index == "01") entries_.back().start = block;
        return block.has_value();
    }

    bool readSilence(std::string_view line) {
        if (entries_.empty()) return false;
        entries_.back().silence = blocks(nextWord(line)).value_or(0);
        return true;
    }

    bool readFlags(std::string_view line) {
        if (entries_.empty()) return false;
        Track& track = entries_.back().track;
        for (std::string_view flag = nextWord(line); !flag.empty(); flag = nextWord(line)) {
            track.copyPermitted |= flag == "DCP";
            track.preEmphasis |= flag == "PRE";
        }
        return true;
    }

    bool readIsrc(std::string_view line) {
        if (entries_.empty()) return false;
        entries_.back().track.isrc = nextWord(line);
        return true;
    }

    bool readUpc(std::string_view line) {
        sheet_.disc.upc = nextWord(line);
        return true;
    }

    template <std::u16string CdText::*Member>
    bool readText(std::string_view line) {
        // Before the first TRACK line a text belongs to the disc, afterwards to the latest track.
        CdText& text = entries_.empty() ? sheet_.disc.text : entries_.back().track.text;
        text.*Member = fromUtf8(nextWord(line));
        return true;
    }

    bool readPacks(std::string_view line) {
        packs_ = recorder::readText(folder_ / nextWord(line)).value_or("");
        return true;
    }

    bool readRemark(std::string_view line) {
        const std::string_view name = nextWord(line);
        const std::string_view value = nextWord(line);
        // Sessions never go back: a lower or unreadable number leaves the current one in force.
        if (name == "SESSION")
            session_ = std::max(session_, parseNumber(fromUtf8(value)).value_or(1));
        if (name == "LEAD-OUT" && !entries_.empty()) entries_.back().leadOut = blocks(value);
        return true;
    }

    /// Where the tracks of a file end is known only when the next file begins.
    bool endFile() {
        // Counted in bytes along the way, because the tracks of a file may differ in block size:
        // 100 blocks of 2048 move it by 204800, whatever follows them.
        std::uint64_t at = dataAt_;
        for (std::size_t i = fileEntry_; i < entries_.size(); ++i) {
            const Entry& entry = entries_[i];
            const std::uint32_t first = entry.first();
            const std::uint32_t size = entry.mode->size;
            std::uint32_t next = first;
            if (i + 1 < entries_.size())
                next = entries_[i + 1].first();
            else if (at < dataEnd_)
                next = first + static_cast<std::uint32_t>((dataEnd_ - at) / size);
            // Once these checks pass, first <= start < end <= next holds, so the subtractions
            // below cannot wrap. If no bytes are left for the last track, next stays at first and
            // the sheet is refused.
            const std::uint32_t end = entry.leadOut.value_or(next);
            if (!entry.start || *entry.start < first || end <= *entry.start || end > next ||
                at + std::uint64_t{end - first} * size > dataEnd_)
                return false;
            addTrack(entry, end - first, at);
            // Blocks between a lead-out and the next track stay a gap on the disc. With a lead-out
            // at 1000 and the next track at 12400, end_ moves on by 11400, and addTrack() then
            // adds no session gap of its own.
            end_ += next - end;
            at += std::uint64_t{next - first} * size;
        }
        fileEntry_ = entries_.size();
        return true;
    }

    // The count includes the pause. Say end_ is 1000, PREGAP 150 blocks, the indexes 1000 and
    // 1100, and the end 5000. Silence takes 1000 to 1149 and the file's 4000 blocks follow from
    // 1150. The pregap is 250, the start 1250 and the length 3900.
    void addTrack(const Entry& entry, std::uint32_t count, std::uint64_t at) {
        Disc& disc = sheet_.disc;
        Track track = entry.track;
        // Most sheets leave out what lies between sessions.
        if (!disc.tracks.empty() && disc.sessions() != track.session && end_ == disc.used())
            end_ = nextSessionAfter(disc);
        const std::uint32_t pause = *entry.start - entry.first();
        // The pause before the very first block belongs to every disc and to no file.
        const std::uint32_t silence = disc.tracks.empty() ? 0 : entry.silence;
        if (silence > 0)
            sheet_.pieces.push_back({end_, silence, nothing(), 0, entry.mode->size, 0});
        sheet_.pieces.push_back(
            {end_ + silence, count, file_, at, entry.mode->size, entry.mode->header});
        track.pregap = pause + silence;
        track.start = end_ + track.pregap;
        track.length = count - pause;
        end_ = track.end();
        disc.tracks.push_back(std::move(track));
    }

    // Silence is zero bytes, and /dev/zero yields as many as are asked for.
    static std::shared_ptr<HostFile> nothing() {
        return std::make_shared<HostFile>(HostFile::open("/dev/zero"));
    }

    void finish() {
        Disc& disc = sheet_.disc;
        disc.medium = Medium::cdR;
        // A sheet may describe more blocks than the medium normally has; the capacity then grows
        // to fit.
        disc.capacity = std::max(traits(disc.medium).blocks, disc.used());
        disc.state = DiscState::closed;
        // Waits until the end because the packs are applied to a disc that has all its tracks.
        if (!packs_.empty()) readTextPacks(packs_, disc);
    }

    std::filesystem::path folder_;
    CueSheet sheet_;
    // Those of all files so far; the ones before fileEntry_ are on the disc already.
    std::vector<Entry> entries_;
    /// The first track of the file at hand.
    std::size_t fileEntry_ = 0;
    std::shared_ptr<HostFile> file_;
    std::uint64_t dataAt_ = 0;
    std::uint64_t dataEnd_ = 0;
    // The next free block of the disc, past any gap that a file holds.
    std::uint32_t end_ = 0;
    int session_ = 1;
    std::string packs_;
};

}  // namespace

std::optional<CueSheet> readCueSheet(std::string_view text, const std::filesystem::path& folder) {
    return SheetReader(folder).read(text);
}

// Times are places on the disc, so the named file must hold its blocks from 0 on, gaps between
// sessions included, at 2352 bytes each.
std::string writeCueSheet(const Disc& disc, const std::string& blocks, const std::string& packs) {
    std::string sheet;
    if (!disc.upc.empty()) sheet += "CATALOG " + disc.upc + "\n";
    if (!packs.empty()) sheet += "CDTEXTFILE \"" + packs + "\"\n";
    sheet += texts(disc.text, "");
    sheet += "FILE \"" + blocks + "\" BINARY\n";
    int number = 0;
    int session = 1;
    std::uint32_t end = 0;
    for (const Track& track : disc.tracks) {
        char line[40];
        if (track.session != session) {
            session = track.session;
            std::snprintf(line, sizeof line, "REM SESSION %02d\n", session);
            // The lead-out belongs to the track before, so it must precede the new TRACK line: the
            // reader gives it to its latest entry.
            sheet += "REM LEAD-OUT " + time(end) + "\n" + line;
        }
        end = track.end();
        std::snprintf(line, sizeof line, "  TRACK %02d %s\n", ++number,
                      track.audio ? "AUDIO" : "MODE1/2352");
        sheet += line;
        if (track.copyPermitted || track.preEmphasis)
            sheet += std::string("    FLAGS") + (track.copyPermitted ? " DCP" : "") +
                     (track.preEmphasis ? " PRE" : "") + "\n";
        sheet += texts(track.text, "    ");
        if (!track.isrc.empty()) sheet += "    ISRC " + track.isrc + "\n";
        // A track that starts at 1250 with a pregap of 250 gets INDEX 00 at 00:13:25 and INDEX 01
        // at 00:16:50.
        if (track.pregap > 0) sheet += "    INDEX 00 " + time(track.start - track.pregap) + "\n";
        sheet += "    INDEX 01 " + time(track.start) + "\n";
    }
    // Tells a whole file from one that was cut off.
    return sheet + "REM LEAD-OUT " + time(end) + "\n";
}

}  // namespace tovan::recorder
