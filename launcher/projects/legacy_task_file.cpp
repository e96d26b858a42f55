/*
 * Reads job files of two older formats into one common LegacyJob. Load looks at the first four
 * bytes, reads a matching file whole and gives it to the reader for that format. Both readers take
 * the fields strictly in file order through one ByteReader, so a skip or read of the wrong size
 * shifts everything after it. The reader's failure state is tested at the end, and only a job read
 * without failure is kept for the getters.
 */
#include "launcher/projects/legacy_task_file.h"

#include <algorithm>

#include "platform/base/byte_reader.h"
#include "platform/base/code_page.h"
#include "platform/system/files.h"

/// Both formats are little-endian and end with a trailer word.
namespace tovan::launcher {
namespace {

constexpr std::u16string_view kEverything = u"\\*.*";
/// A word and a block whose meaning nobody knows.
constexpr std::size_t kDiscValueAndBlock = 4 + 256;

std::u16string decode(std::span<const std::byte> bytes) {
    const std::string_view narrow(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    return fromAnsi(narrow.substr(0, narrow.find('\0')));
}

/// Takes what stands before the separator, and the separator, off the text.
std::optional<std::u16string_view> cutAt(std::u16string_view& text, std::u16string_view separator) {
    // Null means that there is no separator, and the text stays whole; a separator at the very
    // start gives an empty front instead.
    const std::size_t place = text.find(separator);
    if (place == text.npos) return std::nullopt;
    const std::u16string_view front = text.substr(0, place);
    text.remove_prefix(place + separator.size());
    return front;
}

// --- Bexo ---

constexpr DWORD kBexoMagic = 0x01D9CB06;
constexpr DWORD kBexoTrailer = 0x1E1A0B4F;
constexpr DWORD kVersionWithNumberedTexts = 300'000'000;
constexpr DWORD kVersionWithDiscDetails = 400'000'000;
constexpr DWORD kLongestBexoString = 2047;

std::u16string bexoString(ByteReader& file) {
    const DWORD length = file.read<DWORD>();
    // Zero is refused too, so an empty text needs a length of at least 1, such as a lone NUL.
    if (length == 0 || length > kLongestBexoString) file.fail();
    return decode(file.take(length));
}

/// A count, and so many records.
template <class Read>
auto bexoList(ByteReader& file, Read read) {
    std::vector<decltype(read())> records;
    // Testing the reader stops a damaged count from adding records long after a read has failed.
    for (DWORD left = file.read<DWORD>(); left > 0 && file; --left) records.push_back(read());
    return records;
}

void adjustBexoPaths(LegacyJobItem& item) {
    auto& [source, destination] = item;
    if (!destination.starts_with(u'\\')) destination.insert(0, 1, u'\\');
    if (const std::size_t place = source.find(kEverything); place != source.npos) {
        source.resize(place);
        destination += kEverything;
    }
    if (source.ends_with(u'\\')) {
        source.pop_back();
        destination += u'\\';
    }
}

void readBexoDiscDetails(ByteReader& file, LegacyJob& job) {
    for (std::u16string* text : {&job.discText, &job.japaneseDiscText, &job.discUpc,
                                 &job.volumeLabel, &job.bootablePath}) {
        *text = bexoString(file);
    }
    job.bootable = file.read<DWORD>() != 0;
    file.skip(kDiscValueAndBlock);
    job.trackDetails = bexoList(file, [&] {
        return LegacyTrackDetails{LegacyTaskFile::SplitTextLines(bexoString(file)),
                                  LegacyTaskFile::SplitTextLines(bexoString(file)),
                                  file.read<LONG>(), bexoString(file)};
    });
}

LegacyJob ReadBexoJob(ByteReader& file) {
    LegacyJob job;
    job.version = file.read<DWORD>();
    job.name = bexoString(file);
    job.type = file.read<JobFileType>();
    file.skip(4);
    // Braces evaluate their initialisers from left to right, so the source is read before the
    // destination; arguments of a function call would have no such order.
    job.items = bexoList(file, [&] { return LegacyJobItem{bexoString(file), bexoString(file)}; });
    if (job.type == JFT_Bexo_MP3AudioHDD || job.type == JFT_Bexo_Data) {
        std::ranges::for_each(job.items, adjustBexoPaths);
    }
    // The blocks exist only from these versions on; in an older file the trailer would be taken
    // for a count.
    if (job.version >= kVersionWithNumberedTexts) {
        job.numberedTexts = bexoList(file, [&] {
            return LegacyNumberedText{file.read<DWORD>(), bexoString(file)};
        });
    }
    if (job.version >= kVersionWithDiscDetails) readBexoDiscDetails(file, job);
    if (file.read<DWORD>() != kBexoTrailer) file.fail();
    return job;
}

// --- Ulvar ---

/// Also its trailer.
constexpr DWORD kUlvarMagic = 0x0455E2CB;
/// A file has that many track records, whatever its count says.
constexpr LONG kUlvarTrackRecords = 99;

// Indexes the table by subtype, so 4 gives data and 5 audio; 0, 2 and everything from 7 up are
// unsupported.
JobFileType ulvarType(DWORD subtype) {
    constexpr JobFileType types[] = {JFT_Ulvar_Unsupported, JFT_Ulvar_Copy, JFT_Ulvar_Unsupported,
                                     JFT_Ulvar_Image,       JFT_Ulvar_Data, JFT_Ulvar_Audio,
                                     JFT_Ulvar_Video};
    return subtype < std::size(types) ? types[subtype] : JFT_Ulvar_Unsupported;
}

std::u16string ulvarString(ByteReader& file) {
    return decode(file.take(file.read<WORD>()));
}

void skipUlvarStrings(ByteReader& file, int count) {
    for (int i = 0; i < count; ++i) file.skip(file.read<WORD>());
}

/// A field counts only when a separator follows it.
std::u16string nextField(std::u16string_view& line) {
    // The bar is looked for in the whole line first, so a comma splits only where no bar is left:
    // a,b|c| gives a,b and then c.
    for (const std::u16string_view separator : {u"|", u","}) {
        if (const auto field = cutAt(line, separator)) return std::u16string(*field);
    }
    line = {};
    return {};
}

void adjustUlvarPaths(LegacyJobItem& item) {
    auto& [source, destination] = item;
    if (destination.ends_with(u'\\')) return;
    if (source.ends_with(u'\\')) {
        destination += u'\\';
        source.pop_back();
    } else if (source.ends_with(u'*') && !destination.ends_with(u'*')) {
        destination += u'\\';
        if (!source.ends_with(kEverything)) return;
        source.resize(source.size() - kEverything.size());
        if (!source.empty()) destination += u"*.*";
    }
}

/// Lines of "destination|source|".
std::vector<LegacyJobItem> ParseFileList(std::u16string_view list) {
    std::vector<LegacyJobItem> items;
    while (!list.empty()) {
        const std::size_t end = std::min(list.find(u'\r'), list.size());
        std::u16string_view line = list.substr(0, end);
        // Steps over the carriage return and the character after it, but not past the end when the
        // last line has neither. A blank line still yields an item with two empty paths.
        list.remove_prefix(std::min(end + 2, list.size()));

        LegacyJobItem& item = items.emplace_back();
        item.destination = nextField(line);
        item.source = nextField(line);
        adjustUlvarPaths(item);
    }
    return items;
}

void readUlvarTracks(ByteReader& file, LegacyJob& job) {
    const LONG count = file.read<LONG>();
    // All 99 records are read to reach the fields behind them, though only the first count of an
    // audio job are kept.
    for (LONG i = 0; i < kUlvarTrackRecords; ++i) {
        LegacyJobItem item{ulvarString(file)};
        LegacyTrackDetails track;
        skipUlvarStrings(file, 1);
        file.skip(4);
        track.isrc = ulvarString(file);
        track.preGap = std::max(file.read<LONG>(), 0);
        file.skip(4);
        track.texts = LegacyTaskFile::SplitTextLines(ulvarString(file));
        file.skip(8);
        skipUlvarStrings(file, 1);
        track.japaneseTexts = LegacyTaskFile::SplitTextLines(ulvarString(file));
        if (i >= count || job.type != JFT_Ulvar_Audio) continue;
        job.items.push_back(std::move(item));
        job.trackDetails.push_back(std::move(track));
    }
}

LegacyJob ReadUlvarJob(ByteReader& file) {
    LegacyJob job{.type = ulvarType(file.read<DWORD>())};
    // Other types end here with only their type set. The trailer is not checked, so Load can still
    // succeed, and its caller must look at the type.
    if (job.type != JFT_Ulvar_Image && job.type != JFT_Ulvar_Data && job.type != JFT_Ulvar_Audio) {
        return job;
    }
    file.skip(4 + kDiscValueAndBlock + 8);
    job.bootablePath = ulvarString(file);
    file.skip(34);
    job.volumeLabel = ulvarString(file);
    skipUlvarStrings(file, 6);
    job.discUpc = ulvarString(file);
    file.skip(18);
    skipUlvarStrings(file, 1);
    file.skip(4);
    job.items = ParseFileList(ulvarString(file));
    readUlvarTracks(file, job);
    job.discText = ulvarString(file);
    skipUlvarStrings(file, 1);
    file.skip(4);
    job.bootable = file.read<DWORD>() != 0;
    file.skip(32);
    skipUlvarStrings(file, 1);
    job.japaneseDiscText = ulvarString(file);
    skipUlvarStrings(file, 6);
    if (file.read<DWORD>() != kUlvarMagic) file.fail();
    return job;
}

/// Every file that the user opens is tried here, disc images too: only jobs are read whole.
bool beginsLikeJob(std::u16string_view path) {
    File file(path, Access::read, Share::read, Disposition::openExisting);
    DWORD magic = 0;
    return file && file.read(std::as_writable_bytes(std::span(&magic, 1))) == sizeof magic &&
           (magic == kBexoMagic || magic == kUlvarMagic);
}

template <class Record>
const Record* recordAt(const std::vector<Record>& records, int index) {
    // The signed size lets a negative index compare properly and give null.
    return index >= 0 && index < std::ssize(records) ? &records[index] : nullptr;
}

}  // namespace

bool LegacyTaskFile::Load(std::u16string_view path) {
    // Cleared first, so a failed load leaves an empty job and not the one before.
    job_ = {};
    const auto content = beginsLikeJob(path) ? readFile(path) : std::nullopt;
    if (!content) return false;
    ByteReader file(*content);
    // beginsLikeJob lets just two magics through, so what is not the first is taken for the
    // second. Reading it here also moves the reader to the first field.
    LegacyJob job = file.read<DWORD>() == kBexoMagic ? ReadBexoJob(file) : ReadUlvarJob(file);
    if (file) job_ = std::move(job);
    return static_cast<bool>(file);
}

const LegacyJobItem* LegacyTaskFile::GetItemStrings(int index) const {
    return recordAt(job_.items, index);
}

const LegacyTrackDetails* LegacyTaskFile::GetItemDetails(int index) const {
    return GetItemStrings(index) ? recordAt(job_.trackDetails, index) : nullptr;
}

// A Japanese text hides the other one, so at most one of the two results is filled.
LegacyTaskFile::DiscTexts LegacyTaskFile::GetDiscTexts() const {
    if (job_.japaneseDiscText.empty()) return {.texts = SplitTextLines(job_.discText)};
    return {.japaneseTexts = SplitTextLines(job_.japaneseDiscText)};
}

// Title and performer count only when a line end follows: Song, Band and Writer on three lines
// fill all fields, while Song alone fills none. The composer needs no line end, and lines after it
// are dropped.
LegacyTexts LegacyTaskFile::SplitTextLines(std::u16string_view text) {
    constexpr std::u16string_view kLineEnd = u"\r\n";
    LegacyTexts texts;
    for (std::u16string* field : {&texts.title, &texts.performer}) {
        const auto line = cutAt(text, kLineEnd);
        if (!line) return texts;
        *field = *line;
    }
    texts.composer = text.substr(0, text.find(kLineEnd));
    return texts;
}

}  // namespace tovan::launcher
