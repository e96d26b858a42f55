#include <algorithm>
#include <charconv>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/images/cue_files.h"
#include "outside/recorder/images/cue_line.h"
#include "outside/recorder/images/cue_sheet.h"
#include "outside/recorder/images/cue_texts.h"
#include "outside/recorder/images/layout.h"
#include "outside/recorder/images/raw_block.h"
#include "outside/recorder/joined_sounds.h"
#include "platform/base/code_page.h"
#include "platform/base/text.h"
#include "platform/system/paths.h"

/// Reads a cue sheet in two steps: its lines, then the places of its tracks.

namespace tovan::recorder {

namespace {

using Text = std::u16string_view;

/// With the mark by which DOS ends a text.
constexpr Text kCommentMarks = u";#/\x1A";
/// readSheetTexts() reads the first four; the others are not recorded.
constexpr Text kTextCommands[] = {u"TITLE",    u"PERFORMER", u"SONGWRITER", u"COMPOSER",
                                  u"ARRANGER", u"MESSAGE",   u"GENRE",      u"DISC_ID",
                                  u"UPC_EAN",  u"TOC_INFO1", u"TOC_INFO2",  u"SIZE_INFO"};

/// Each track may have one of its own, and its pause another.
constexpr std::size_t kMostFiles = 200;

struct Mode {
    Text name;
    std::uint32_t size;
    /// What precedes the 2048 bytes of data.
    std::uint32_t header = 0;
    bool audio = false;
    bool mode2 = false;
};

constexpr Mode kModes[] = {
    {u"AUDIO", kAudioBlock, 0, true},
    {u"MODE1/2048", kDataBlock},
    {u"MODE1/2352", kAudioBlock, kRawHeader},
    // Nothing of mode 2 is left in such a file.
    {u"MODE2/2048", kDataBlock},
    {u"MODE2/2336", kAudioBlock - kRawHeader, kSubHeader, false, true},
    {u"MODE2/2352", kAudioBlock, kRawHeader + kSubHeader, false, true},
};

void require(bool holds) {
    if (!holds) throw Failure(Result::damagedImage);
}

std::uint32_t numberBelow(std::uint32_t limit, Text word) {
    const std::string digits = toUtf8(word);
    std::uint32_t number = 0;
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
    require(error == std::errc() && end == digits.data() + digits.size() && number < limit);
    return number;
}

std::uint32_t blocksOf(Text time) {
    const auto parts = split(time, u":");
    require(parts.size() == 3);
    return CdTime{numberBelow(10'000, parts[0]), numberBelow(60, parts[1]),
                  numberBelow(kCdFramesPerSecond, parts[2])}
        .blocks();
}

/// What follows FILE: a name, with quotes around it or without, and its type.
struct NamedFile {
    explicit NamedFile(Text line) {
        line = trim(line);
        const std::size_t typeAt = line.find_last_of(u" \t\"") + 1;
        type = toUpper(line.substr(typeAt));
        name = rest(line.substr(0, typeAt));
    }

    bool isSound() const { return type != u"BINARY" && type != u"MOTOROLA"; }
    std::optional<std::filesystem::path> findIn(const std::filesystem::path& folder) const {
        return (isSound() ? findCueSound : findCueFile)(folder, name);
    }

    Text name;
    std::u16string type;
};

/// Blocks of a file that belong to one index of a track.
struct Run {
    std::uint32_t index = 0;
    ImagePiece piece;
    /// Further blocks of the file, which stand for the gap before the next session.
    std::uint32_t gap = 0;
};

struct SheetTrack {
    Track track;
    const Mode* mode = nullptr;
    /// Silence that no file holds.
    std::uint32_t pregap = 0;
    std::uint32_t postgap = 0;
    std::vector<Run> runs;
};

/// What the lines say.
struct SheetLines {
    Disc disc;
    std::vector<SheetTrack> tracks;
    std::string packs;
    bool tellsItsEnd = false;
};

class LineReader {
  public:
    explicit LineReader(const std::filesystem::path& folder) : folder_(folder) {}

    SheetLines read(Text sheet) {
        for (const Text line : split(sheet, u"\r\n")) readLine(line);
        lines_.tellsItsEnd = files_.size() == 1 && files_.front().tellsItsEnd();
        joinRecordings();
        joinSounds();
        for (const SheetFile& file : files_) giveBlocks(file, &file == &files_.back());
        readPacks();
        return std::move(lines_);
    }

  private:
    /// An INDEX line. Times count from the beginning of the file that was named last.
    struct Mark {
        std::size_t track;
        std::uint32_t index;
        std::uint32_t block;
        std::optional<std::uint32_t> leadOut;
    };

    /// What a FILE line names, or the sound of several that follow each other at once.
    struct SheetFile {
        /// Of what is no song.
        std::shared_ptr<ImageBytes> blocks;
        bool holdsData = false;
        /// They may end within a block.
        std::vector<std::shared_ptr<Song>> songs;
        std::vector<Mark> marks;

        std::shared_ptr<ImageBytes> bytes() const { return blocks ? blocks : soundBytes(songs); }
        bool tellsItsEnd() const { return !marks.empty() && marks.back().leadOut.has_value(); }
    };

    void readLine(Text line) {
        static constexpr std::pair<Text, void (LineReader::*)(Text)> kCommands[] = {
            {u"FILE", &LineReader::readFile},
            {u"TRACK", &LineReader::readTrack},
            {u"INDEX", &LineReader::readIndex},
            {u"PREGAP", &LineReader::readGap<&SheetTrack::pregap>},
            {u"POSTGAP", &LineReader::readGap<&SheetTrack::postgap>},
            {u"FLAGS", &LineReader::readFlags},
            {u"ISRC", &LineReader::readIsrc},
            {u"CATALOG", &LineReader::readUpc},
            {u"CDTEXTFILE", &LineReader::readPacksFile},
            {u"REM", &LineReader::readRemark},
        };
        require(line.find(u'\0') == Text::npos);
        const std::u16string name = toUpper(nextWord(line));
        for (const auto& [command, read] : kCommands)
            if (command == name) return (this->*read)(line);
        // A misspelt command would change the disc.
        require(name.empty() || kCommentMarks.find(name[0]) != Text::npos ||
                std::ranges::count(kTextCommands, name) > 0);
    }

    SheetTrack& current() {
        require(!lines_.tracks.empty());
        return lines_.tracks.back();
    }

    [[noreturn]] static void refuse(const std::filesystem::path& file, Result why) {
        Failure failure(why, file);
        failure.file = file;
        throw failure;
    }

    void readFile(Text line) {
        require(files_.size() < kMostFiles);
        const NamedFile named(line);
        const auto path = named.findIn(folder_);
        if (!path) {
            const Origin missing = originOf(placeOfCueFile(folder_, named.name));
            refuse(missing.file, whyNoImage(missing, Result::noImage));
        }
        HostFile file = openImageFile(*path);
        if (named.isSound()) {
            files_.push_back({.songs = {openSong(*path, std::move(file))}});
            lines_.disc.fromFinerSound |= files_.back().songs[0]->isFinerThanCd();
        } else {
            const bool holdsData = named.type == u"BINARY";
            const auto open = holdsData ? plainBytes : swappedBytes;
            files_.push_back({open(*path, std::move(file)), holdsData});
        }
    }

    static std::shared_ptr<Song> openSong(const std::filesystem::path& path, HostFile file) {
        try {
            return std::make_shared<Song>(AudioCodecs(), fromHostPath(path.native()),
                                          std::move(file));
        } catch (const Failure& failure) {
            refuse(path, failure.result);
        }
    }

    void readTrack(Text line) {
        // A disc's tracks count from 1.
        require(numberBelow(100, nextWord(line)) == lines_.tracks.size() + 1);
        const auto mode = std::ranges::find(kModes, toUpper(nextWord(line)), &Mode::name);
        require(mode != std::end(kModes));
        lines_.tracks.push_back({{.session = session_, .audio = mode->audio}, mode});
    }

    void readIndex(Text line) {
        require(!files_.empty() && (current().mode->audio || files_.back().holdsData));
        const std::uint32_t index = numberBelow(100, nextWord(line));
        files_.back().marks.push_back({lines_.tracks.size() - 1, index, blocksOf(nextWord(line))});
    }

    template <std::uint32_t SheetTrack::*Gap>
    void readGap(Text line) {
        current().*Gap = blocksOf(nextWord(line));
    }

    void readFlags(Text line) {
        Track& track = current().track;
        for (const Text flag : split(line, kBlanks)) {
            track.copyPermitted |= equalIgnoringCase(flag, u"DCP");
            track.preEmphasis |= equalIgnoringCase(flag, u"PRE");
        }
    }

    void readIsrc(Text line) {
        std::string& isrc = current().track.isrc = toUtf8(toUpper(nextWord(line)));
        std::erase(isrc, '-');
        if (!isIsrc(isrc)) isrc.clear();
    }

    void readUpc(Text line) {
        constexpr std::size_t kUpcA = 12;
        std::string& upc = lines_.disc.upc = toUtf8(nextWord(line));
        if (upc.size() == kUpcA) upc.insert(0, 1, '0');
        if (!isUpc(upc)) upc.clear();
    }

    void readPacksFile(Text line) { packsFile_ = line; }

    void readPacks() {
        const auto path =
            packsFile_.empty() ? std::nullopt : findCueFile(folder_, rest(packsFile_));
        if (path) lines_.packs = recorder::readText(*path).value_or("");
    }

    void readRemark(Text line) {
        const std::u16string name = toUpper(nextWord(line));
        const Text value = nextWord(line);
        if (name == u"SESSION") session_ = std::max(session_, parseNumber(value).value_or(1));
        if (name == u"LEAD-OUT" && !files_.empty() && !files_.back().marks.empty())
            files_.back().marks.back().leadOut = blocksOf(value);
    }

    /// Has files sound without a seam. Their lengths hold from then on.
    void joinRecordings() {
        for (std::size_t i = 0; i < files_.size(); ++i) {
            require(!files_[i].marks.empty());
            if (i == 0 || !goesOn(files_[i - 1], files_[i])) continue;
            Song& before = *files_[i - 1].songs.front();
            Song& song = *files_[i].songs.front();
            const MeasuredSound next{.file = song.facts(), .followsAtOnce = true};
            if (samplesGoOn({before.facts()}, next)) song.goOnFrom(before);
        }
    }

    /// Where music goes on in the next file, even a part of a block that is silent is heard as a
    /// click. The next file's beginning takes its place.
    void joinSounds() {
        std::vector<SheetFile> joined;
        for (SheetFile& file : std::exchange(files_, {})) {
            const Mark first = file.marks.front();
            if (first.block > 0) file.marks.insert(file.marks.begin(), {first.track, 0, 0});
            if (joined.empty() || !leadsInto(joined.back(), file)) {
                joined.push_back(std::move(file));
                continue;
            }
            SheetFile& before = joined.back();
            const std::uint32_t begin = blocksIn(before.bytes()->size());
            for (Mark mark : file.marks) {
                mark.block += begin;
                if (mark.leadOut) *mark.leadOut += begin;
                before.marks.push_back(mark);
            }
            before.songs.push_back(std::move(file.songs.front()));
        }
        files_ = std::move(joined);
    }

    bool leadsInto(const SheetFile& file, const SheetFile& next) const {
        if (!goesOn(file, next)) return false;
        const std::uint64_t size = file.bytes()->size();
        const std::uint32_t begin = blocksIn(size);
        // A file that was cut off stays one by itself. What begins with the last block of the next
        // must not lose that to the file before.
        return file.marks.back().block <= begin &&
               begin + next.marks.back().block < blocksIn(size + next.bytes()->size());
    }

    /// Whether both are songs without a gap between them.
    bool goesOn(const SheetFile& file, const SheetFile& next) const {
        if (file.songs.empty() || next.songs.empty() || file.tellsItsEnd() || next.tellsItsEnd())
            return false;
        const std::size_t last = file.marks.back().track;
        const std::size_t first = next.marks.front().track;
        const SheetTrack& ends = lines_.tracks[last];
        const SheetTrack& begins = lines_.tracks[first];
        return ends.track.session == begins.track.session &&
               (first == last || ends.postgap + begins.pregap == 0);
    }

    /// The last one is filled up.
    static std::uint32_t blocksIn(std::uint64_t sound) {
        return static_cast<std::uint32_t>((sound + kAudioBlock - 1) / kAudioBlock);
    }

    /// Of a file that ends before the sheet does. Nearly every song is as long as its header
    /// promises, even if it was cut off, so the sheet was made for another one. Raw blocks promise
    /// nothing, and are more often cut off than beside a wrong sheet.
    static Result whyTooShort(const SheetFile& file) {
        return file.songs.empty() ? Result::imageCut : Result::sheetMismatch;
    }

    /// Gives every block of the file to a track.
    void giveBlocks(const SheetFile& file, bool isLast) {
        const std::shared_ptr<ImageBytes> bytes = file.bytes();
        const auto requireReached = [&](bool isReached) {
            if (!isReached) refuse(bytes->originAt(bytes->size()).file, whyTooShort(file));
        };
        std::uint64_t at = 0;
        for (auto mark = file.marks.begin(); mark != file.marks.end(); ++mark) {
            const Mode& mode = *lines_.tracks[mark->track].mode;
            const bool endsFile = mark + 1 == file.marks.end();
            // Data that ends within a block was truncated.
            if (endsFile)
                requireReached(at < bytes->size() &&
                               (mode.audio || (bytes->size() - at) % mode.size == 0));
            const std::uint32_t next =
                endsFile ? mark->block + blocksFrom(at, bytes->size(), mode) : mark[1].block;
            // Between two files a lead-out tells its own length, and not a place.
            const std::uint32_t end = endsFile && !isLast ? next : mark->leadOut.value_or(next);
            requireReached(!endsFile || end <= next);
            require(mark->block <= end && end <= next);
            const std::uint32_t gap = endsFile ? 0 : next - end;
            const ImagePiece piece{0, next - gap - mark->block, bytes, at, mode.size, mode.header};
            lines_.tracks[mark->track].runs.push_back({mark->index, piece, gap});
            at += std::uint64_t{next - mark->block} * mode.size;
        }
    }

    /// The last block of sound is filled up.
    static std::uint32_t blocksFrom(std::uint64_t at, std::uint64_t size, const Mode& mode) {
        const std::uint64_t blocks = (size - at + mode.size - 1) / mode.size;
        require(blocks < INT32_MAX);
        return static_cast<std::uint32_t>(blocks);
    }

    const std::filesystem::path& folder_;
    SheetLines lines_;
    /// The last one holds. Finding a file takes a look at all that lie beside it.
    Text packsFile_;
    int session_ = 1;
    std::vector<SheetFile> files_;
};

/// Lays the tracks on a disc, one behind the other.
class Placer {
  public:
    CueSheet place(SheetLines lines) {
        Disc& disc = sheet_.disc = std::move(lines.disc);
        disc.medium = Medium::cdR;
        disc.state = DiscState::closed;
        require(!lines.tracks.empty());
        for (const SheetTrack& each : lines.tracks) addTrack(each);
        disc.capacity = std::max(traits(disc.medium).blocks, disc.used());
        sheet_.tellsItsEnd = lines.tellsItsEnd;
        return std::move(sheet_);
    }

  private:
    void addTrack(const SheetTrack& from) {
        Disc& disc = sheet_.disc;
        Track track = from.track;
        TrackForm form{from.mode->mode2};
        // Most sheets leave out what lies between sessions. The pause before a session is no part
        // of it: its file system counts on beginning at that very block.
        const bool opens = disc.sessions() != track.session && end_ == disc.used();
        if (opens) end_ = nextSessionAfter(disc);
        const std::uint32_t first = end_;
        if (!opens || (track.audio && disc.tracks.empty()))
            addPiece({.count = from.pregap, .size = from.mode->size});

        std::uint32_t index = 0;
        for (const Run& run : from.runs) {
            require(run.index == 0 ? index == 0 : run.index == ++index && run.piece.count > 0);
            if (index == 1) track.start = end_;
            if (index > 1) form.indexes.push_back(end_ - track.start);
            if (index > 0 || track.audio || !opens) addPiece(run.piece);
        }
        require(index > 0);
        addPiece({.count = from.postgap, .size = from.mode->size});
        track.pregap = track.start - first;
        track.length = end_ - track.start;
        end_ += from.runs.back().gap;
        disc.tracks.push_back(std::move(track));
        sheet_.forms.push_back(std::move(form));
    }

    void addPiece(ImagePiece piece) {
        require(std::uint64_t{end_} + piece.count < INT32_MAX);
        piece.first = std::exchange(end_, end_ + piece.count);
        if (piece.count > 0) sheet_.pieces.push_back(std::move(piece));
    }

    CueSheet sheet_;
    std::uint32_t end_ = 0;
};

std::size_t countMissingFiles(Text sheet, const std::filesystem::path& folder) {
    std::size_t files = 0;
    std::size_t missing = 0;
    for (Text line : split(sheet, u"\r\n")) {
        if (!equalIgnoringCase(nextWord(line), u"FILE")) continue;
        if (++files > kMostFiles) break;
        missing += !NamedFile(line).findIn(folder);
    }
    return missing;
}

}  // namespace

std::optional<CueSheet> readCueSheet(std::string_view bytes, const std::filesystem::path& folder) {
    // Text never begins like that, as other images do. Guessing their encoding would take long.
    if (bytes.starts_with('\0')) return std::nullopt;
    try {
        const std::u16string sheet =
            fromAnsi(bytes, [&](Text text) { return countMissingFiles(text, folder); });
        SheetLines lines = LineReader(folder).read(sheet);
        const std::string packs = std::move(lines.packs);
        CueSheet read = Placer().place(std::move(lines));
        readSheetTexts(sheet, bytes, packs, read.disc);
        return read;
    } catch (const Failure& failure) {
        if (!failure.file.empty()) throw;
        return std::nullopt;
    }
}

}  // namespace tovan::recorder
