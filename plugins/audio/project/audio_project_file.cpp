/*
 * Turns an audio project into bytes and back, and builds one from a job of an older program. Save
 * gathers the header, the pairs of texts and then optional sections in one buffer before it
 * touches the disk. Load walks the same bytes with a single ByteReader and judges only at the end
 * whether any read has failed. The sections carry no index, so both must go through them in the
 * same order. Several fields share one text record by way of joinFields and splitFields.
 */
#include "plugins/audio/project/audio_project_file.h"

#include <algorithm>
#include <ranges>

#include "launcher/hubapi/interfaces/app_interfaces.h"
#include "platform/base/byte_reader.h"
#include "platform/base/code_page.h"
#include "platform/base/format.h"
#include "platform/base/path_text.h"
#include "platform/base/text_boundaries.h"
#include "platform/system/files.h"
#include "plugins/audio/dialogs/cd_properties.h"
#include "plugins/framework/disc_time.h"

namespace tovan::brantor {
namespace {

// Load refuses no version. The number only selects how texts are decoded, so a version 3 would be
// read like 2.
constexpr std::uint32_t kVersion = 2;
constexpr std::uint32_t kFirstWideVersion = 2;
// Each of these introduces an optional section, which isNext looks for. Projects on disk contain
// them, so a value has to keep its meaning and the layout behind it.
constexpr std::uint32_t kMarksFollow = 0xFAFAAFB0;
constexpr std::uint32_t kChoicesFollow = 0xFAFAAFB1;
constexpr std::uint32_t kFilesFollow = 0xFAFAAFB2;
constexpr std::uint32_t kTypedFollow = 0xFAFAAFB3;
constexpr std::uint32_t kTimesFollow = 0xFAFAAFB4;
constexpr std::uint32_t kFoldersFollow = 0xFAFAAFB5;
constexpr std::uint32_t kPlacesFollow = 0xFAFAAFB6;
constexpr std::uint32_t kOffersFollow = 0xFAFAAFB7;
constexpr std::uint32_t kTagsFollow = 0xFAFAAFB8;
constexpr std::uint32_t kAlbumsFollow = 0xFAFAAFB9;
constexpr std::uint32_t kFlagsFollow = 0xFAFAAFBA;
constexpr std::uint32_t kSongsOfTextsFollow = 0xFAFAAFBB;
constexpr std::uint32_t kLengthsFollow = 0xFAFAAFBC;
/// Beside the fields, for an entry that tells them.
constexpr std::uint32_t kTellsTyped = 1u << 31;
// Save and Load both walk this list, so its order is the order in the file. The same goes for the
// fields of a mark below.
constexpr auto kPlaces = {&SongPlaces::project, &SongPlaces::home, &SongPlaces::music};
constexpr auto kMarkFields = {&SongMark::bytes, &SongMark::sampleEnd, &SongMark::sample};
/// Each is a bit, from the lowest on.
constexpr auto kFlags = {&AudioProjectFile::Entry::isMoved, &AudioProjectFile::Entry::isLost,
                         &AudioProjectFile::Entry::hasOnlyTags};
/// Behind those: its mark is that of a song whose place another row has.
constexpr std::uint32_t kIsAway = 1u << kFlags.size();
/// In bytes; records are shorter.
constexpr std::uint32_t kRecordLimit = 4096;
// That is 2047 characters or 4094 bytes, just below the 4096 at which ReadStringRecord gives up a
// text.
constexpr std::size_t kLongestText = kRecordLimit / sizeof(char16_t) - 1;
/// A broken bar and a word joiner.
constexpr std::u16string_view kOwnBar = u"¦\u2060";

std::u16string replaced(std::u16string_view text, std::u16string_view what,
                        std::u16string_view with) {
    std::u16string result(text);
    // The search goes on behind the inserted text, so a replacement that contained the searched
    // text would not be replaced again.
    for (std::size_t at = 0; (at = result.find(what, at)) != result.npos; at += with.size())
        result.replace(at, what.size(), with);
    return result;
}

// Appends the value as it lies in memory, with as many bytes as its type has. The types of the
// stored fields are thus part of the format: a wider one would shift everything behind it for
// Load.
template <class Number>
void writeNumber(std::vector<std::byte>& out, Number number) {
    std::ranges::copy(std::as_bytes(std::span(&number, 1)), std::back_inserter(out));
}

void WriteInt32(std::vector<std::byte>& out, std::uint32_t number) {
    writeNumber(out, number);
}

/// The whole characters that `length` has room for.
std::u16string_view beginning(std::u16string_view text, std::size_t length) {
    // Asking for the boundary before `length + 1` lets the cut fall at `length` itself if a
    // character ends there, and earlier if it would split one.
    return text.size() > length ? text.substr(0, previousCharacter(text, length + 1)) : text;
}

void WriteStringRecord(std::vector<std::byte>& out, std::u16string text) {
    // ReadStringRecord fails the whole file for a null character, so none may get into it.
    std::erase(text, u'\0');
    const auto bytes = std::as_bytes(std::span(beginning(text, kLongestText)));
    WriteInt32(out, static_cast<std::uint32_t>(bytes.size()));
    std::ranges::copy(bytes, std::back_inserter(out));
}

std::u16string ReadStringRecord(ByteReader& in, std::uint32_t version) {
    const auto bytes = in.take(in.read<std::uint32_t>());
    // The bytes are already taken here, so a text that is too long is lost, but the next record is
    // still read from its proper start. This alone does not fail the reader.
    if (bytes.empty() || bytes.size() >= kRecordLimit) return {};
    // Sized for UTF-16, where an odd last byte is ignored. The ANSI branch replaces the whole
    // text.
    std::u16string text(bytes.size() / 2, u'\0');
    if (version >= kFirstWideVersion) {
        std::memcpy(text.data(), bytes.data(), text.size() * 2);
    } else {
        const std::string_view narrow(reinterpret_cast<const char*>(bytes.data()), bytes.size());
        text = fromAnsi(narrow);
    }
    // A length that survived with zeros behind it ends up here. If the length is zero too, the
    // text is merely empty, and isWhole has to notice.
    if (text.find(u'\0') != text.npos) in.fail();
    return text;
}

bool isNext(ByteReader& in, std::uint32_t signature) {
    // The attempt is made on a copy. If another section or the end of the file comes next, `in`
    // stays where it was and has not failed, which is what makes each section optional.
    ByteReader part = in;
    if (part.read<std::uint32_t>() != signature) return false;
    in = part;
    return true;
}

bool hasChoices(const AudioProjectFile::Entry& entry) {
    return !entry.chosenPath.empty() || !entry.leftOut.empty();
}

void writeChoices(std::vector<std::byte>& out, const AudioProjectFile::Entry& entry) {
    WriteStringRecord(out, entry.chosenPath);
    WriteInt32(out, static_cast<std::uint32_t>(entry.leftOut.size()));
    // The types of both numbers have to match what readChoices reads, as nothing in the file tells
    // their size.
    for (const auto& [path, stamp] : entry.leftOut) {
        WriteStringRecord(out, path);
        writeNumber(out, stamp.bytes);
        writeNumber(out, stamp.lastWrite);
    }
}

void readChoices(ByteReader& in, std::uint32_t version, AudioProjectFile::Entry& entry) {
    entry.chosenPath = ReadStringRecord(in, version);
    // Testing the reader as well ends the loop soon after the data does, even if a damaged count
    // claims billions.
    for (auto left = in.read<std::uint32_t>(); in && left > 0; --left) {
        // A path that occurs twice gets one element, with the stamp that was read last.
        FileStamp& stamp = entry.leftOut[ReadStringRecord(in, version)];
        stamp.bytes = in.read<std::uint64_t>();
        stamp.lastWrite = in.read<FILETIME>();
    }
}

// The bits follow the order of kFlags: 1 for isMoved, 2 for isLost, 4 for hasOnlyTags, and 8 for a
// mark that is away. A moved row with only tags gives 1 + 4 = 5, and 13 if its mark is away too.
// New flags have to leave these values alone.
std::uint32_t flagsOf(const AudioProjectFile::Entry& entry) {
    std::uint32_t flags = entry.mark.isAway ? kIsAway : 0;
    for (std::uint32_t bit = 1; const auto flag : kFlags) {
        if (entry.*flag) flags |= bit;
        bit <<= 1;
    }
    return flags;
}

void setFlags(std::uint32_t flags, AudioProjectFile::Entry& entry) {
    // This has to come before the loop, which shifts the flags away. Bits above it are ignored.
    entry.mark.isAway = flags & kIsAway;
    for (const auto flag : kFlags) {
        entry.*flag = flags & 1;
        flags >>= 1;
    }
}

/// Of a file that was being written when the power failed, a part may be zeros, which read as empty
/// texts.
bool isWhole(const AudioProjectFile& project) {
    using Entry = AudioProjectFile::Entry;
    const bool isAudioCd = project.signature == AudioProjectFile::Signature::audioCd;
    // Of an audio CD, the first tells of the disc and all others name a song.
    const auto songs = project.entries | std::views::drop(1);
    return std::ranges::none_of(project.entries, &std::u16string::empty, &Entry::second) &&
           !(isAudioCd && std::ranges::any_of(songs, &std::u16string::empty, &Entry::first));
}

// Jobs of older programs

std::u16string itemOf(IHubTaskFile& job, LONG index, IndexItemStringType item) {
    BSTR text;
    job.GetIndexItem(index, item, &text);
    return text.str();
}

/// The older programs mark a folder whose all is meant.
std::u16string mediaPathOf(IHubTaskFile& job, LONG index) {
    constexpr std::u16string_view kEverything = u"*.*";
    std::u16string path = itemOf(job, index, IIST_MediaFilePath);
    // "C:\m\*.*" becomes "C:\m\" here and "C:\m" in the next step.
    if (path.ends_with(kEverything)) path.resize(path.size() - kEverything.size());
    if (path.ends_with(u'\\')) path.pop_back();
    return path;
}

std::u16string discRecordOf(IHubTaskFile& job) {
    std::vector<std::u16string> fields;
    // The order is that of the fields in the record, which splitFields gives back by position
    // only.
    for (const auto item : {IST_DiscTitle, IST_DiscPerformer, IST_DiscComposer, IST_DiscTitleJPN,
                            IST_DiscPerformerJPN, IST_DiscComposerJPN, IST_DiscUPC}) {
        BSTR text;
        job.GetItem(item, &text);
        fields.push_back(text.str());
    }
    return joinFields(fields);
}

std::u16string trackRecordOf(IHubTaskFile& job, LONG index) {
    std::vector<std::u16string> fields;
    for (const auto item :
         {IIST_TrackTitle, IIST_TrackPerformer, IIST_TrackComposer, IIST_TrackTitleJPN,
          IIST_TrackPerformerJPN, IIST_TrackComposerJPN, IIST_TrackISRC}) {
        fields.push_back(itemOf(job, index, item));
    }
    LONG seconds = 0;
    job.GetIndexItemLong(index, IILT_TrackPreGap, &seconds);
    // The job gives seconds and the record holds blocks, so the limits are applied before the
    // conversion.
    seconds = std::clamp(seconds, 0, TrackProperties::kLongestPregap);
    fields.push_back(format(u"%d", plugin::SecondsToBlocks(seconds)));
    return joinFields(fields);
}

}  // namespace

bool AudioProjectFile::Save(std::u16string_view path) const {
    std::vector<std::byte> out;
    WriteInt32(out, static_cast<std::uint32_t>(signature));
    WriteInt32(out, kVersion);
    WriteInt32(out, static_cast<std::uint32_t>(entries.size()));
    for (const Entry& entry : entries) {
        WriteStringRecord(out, entry.first);
        WriteStringRecord(out, entry.second);
    }
    // A section is left out if no entry needs it, but once it is there, it has a value for each
    // entry, including the empty ones. Load relies on that, as it assigns the values by position.
    if (std::ranges::any_of(entries, [](const Entry& each) { return bool(each.mark); })) {
        WriteInt32(out, kMarksFollow);
        for (const Entry& entry : entries) {
            for (const auto field : kMarkFields) writeNumber(out, entry.mark.*field);
        }
    }
    if (std::ranges::any_of(entries, hasChoices)) {
        WriteInt32(out, kChoicesFollow);
        for (const Entry& entry : entries) writeChoices(out, entry);
    }
    if (std::ranges::any_of(entries, [](const Entry& each) { return each.mark.file != 0; })) {
        WriteInt32(out, kFilesFollow);
        for (const Entry& entry : entries) writeNumber(out, entry.mark.file);
    }
    // 0 is a valid answer, namely that nothing was typed. The top bit tells it from an entry that
    // doesn't know: the first is stored as 0x80000000, the second as 0.
    if (std::ranges::any_of(entries, [](const Entry& each) { return each.typed.has_value(); })) {
        WriteInt32(out, kTypedFollow);
        for (const Entry& entry : entries)
            WriteInt32(out, entry.typed ? *entry.typed | kTellsTyped : 0);
    }
    if (std::ranges::any_of(entries, [](const Entry& each) { return each.mark.lastWrite != 0; })) {
        WriteInt32(out, kTimesFollow);
        for (const Entry& entry : entries) writeNumber(out, entry.mark.lastWrite);
    }
    if (std::ranges::any_of(entries, [](const Entry& each) { return each.mark.folder != 0; })) {
        WriteInt32(out, kFoldersFollow);
        for (const Entry& entry : entries) writeNumber(out, entry.mark.folder);
    }
    // These belong to the project, so there are three texts here however many entries it has.
    if (places != SongPlaces()) {
        WriteInt32(out, kPlacesFollow);
        for (const auto place : kPlaces) WriteStringRecord(out, places.*place);
    }
    if (!std::ranges::all_of(entries, &std::u16string::empty, &Entry::offeredPath)) {
        WriteInt32(out, kOffersFollow);
        for (const Entry& entry : entries) WriteStringRecord(out, entry.offeredPath);
    }
    if (!std::ranges::all_of(entries, &std::u16string::empty, &Entry::tags)) {
        WriteInt32(out, kTagsFollow);
        for (const Entry& entry : entries) WriteStringRecord(out, entry.tags);
    }
    if (!std::ranges::all_of(entries, &std::u16string::empty, &Entry::album)) {
        WriteInt32(out, kAlbumsFollow);
        for (const Entry& entry : entries) WriteStringRecord(out, entry.album);
    }
    // flagsOf serves as the condition too, as any bit that is set makes its result true.
    if (std::ranges::any_of(entries, flagsOf)) {
        WriteInt32(out, kFlagsFollow);
        for (const Entry& entry : entries) WriteInt32(out, flagsOf(entry));
    }
    if (std::ranges::any_of(entries, [](const Entry& each) { return each.songOfTexts != 0; })) {
        WriteInt32(out, kSongsOfTextsFollow);
        for (const Entry& entry : entries) writeNumber(out, entry.songOfTexts);
    }
    if (std::ranges::any_of(entries, [](const Entry& each) { return each.length != 0; })) {
        WriteInt32(out, kLengthsFollow);
        for (const Entry& entry : entries) writeNumber(out, entry.length);
    }
    // Until here nothing has been written, and the only result is that of this call.
    return replaceFile(path, out);
}

std::optional<AudioProjectFile> AudioProjectFile::Load(std::u16string_view path,
                                                       Signature signature) {
    const auto bytes = readFile(path);
    if (!bytes) return std::nullopt;
    ByteReader in(*bytes);
    if (in.read<Signature>() != signature) return std::nullopt;
    const auto version = in.read<std::uint32_t>();
    AudioProjectFile project{signature};
    for (auto left = in.read<std::uint32_t>(); in && left > 0; --left) {
        // Braces guarantee that the first text is read before the second. As arguments of a
        // function call, the two reads could happen in either order.
        project.entries.push_back({ReadStringRecord(in, version), ReadStringRecord(in, version)});
    }
    // From here on the order has to be that of Save. A section that came too early would match
    // none of the later tests, and it and all behind it would go unread without an error.
    if (isNext(in, kMarksFollow)) {
        for (Entry& entry : project.entries) {
            for (const auto field : kMarkFields) entry.mark.*field = in.read<std::uint64_t>();
        }
    }
    if (isNext(in, kChoicesFollow)) {
        for (Entry& entry : project.entries) readChoices(in, version, entry);
    }
    if (isNext(in, kFilesFollow)) {
        for (Entry& entry : project.entries) entry.mark.file = in.read<std::uint64_t>();
    }
    if (isNext(in, kTypedFollow)) {
        for (Entry& entry : project.entries) {
            const auto typed = in.read<std::uint32_t>();
            // Without the top bit `typed` stays empty, which is also its state if the section is
            // missing.
            if (typed & kTellsTyped) entry.typed = typed & ~kTellsTyped;
        }
    }
    if (isNext(in, kTimesFollow)) {
        for (Entry& entry : project.entries) entry.mark.lastWrite = in.read<FILETIME>();
    }
    if (isNext(in, kFoldersFollow)) {
        for (Entry& entry : project.entries) entry.mark.folder = in.read<std::uint64_t>();
    }
    if (isNext(in, kPlacesFollow)) {
        for (const auto place : kPlaces) project.places.*place = ReadStringRecord(in, version);
    }
    if (isNext(in, kOffersFollow)) {
        for (Entry& entry : project.entries) entry.offeredPath = ReadStringRecord(in, version);
    }
    if (isNext(in, kTagsFollow)) {
        for (Entry& entry : project.entries) entry.tags = ReadStringRecord(in, version);
    }
    if (isNext(in, kAlbumsFollow)) {
        for (Entry& entry : project.entries) entry.album = ReadStringRecord(in, version);
    }
    if (isNext(in, kFlagsFollow)) {
        for (Entry& entry : project.entries) setFlags(in.read<std::uint32_t>(), entry);
    }
    if (isNext(in, kSongsOfTextsFollow)) {
        for (Entry& entry : project.entries) entry.songOfTexts = in.read<std::uint64_t>();
    }
    if (isNext(in, kLengthsFollow)) {
        for (Entry& entry : project.entries) entry.length = in.read<LONG>();
    }
    // No read above was checked by itself. A failure in any of them shows here, and isWhole then
    // looks for texts that zeros have emptied.
    return in && isWhole(project) ? std::optional(std::move(project)) : std::nullopt;
}

bool AudioProjectFile::isOlderJob(std::u16string_view path) {
    return hasExtension(path, u"qvj");
}

std::optional<AudioProjectFile> AudioProjectFile::import(IHubTaskFile& job,
                                                         std::u16string_view path,
                                                         Signature signature) {
    // The results of the calls below are not looked at. A type that none of them sets stays
    // unknown, and the job is refused.
    JobFileType type = JFT_Unknown;
    LONG count = 0;
    job.Load(path);
    job.get_JobType(&type);
    job.get_IndexItemCount(&count);
    const bool isAudioCd = type == JFT_Bexo_CDAudioHDD || type == JFT_Ulvar_Audio;
    // Any known type other than the two above counts as a jukebox job, and each kind is only
    // accepted for its own signature.
    if (type == JFT_Unknown || isAudioCd != (signature == Signature::audioCd)) return std::nullopt;

    AudioProjectFile project{signature};
    // The first entry of an audio CD describes the disc and has no path, just as in a saved
    // project.
    if (isAudioCd) project.AddEntry({}, discRecordOf(job));
    for (LONG index = 0; index < count; ++index) {
        project.AddEntry(itemOf(job, index, IIST_SourceFilePath),
                         isAudioCd ? trackRecordOf(job, index) : mediaPathOf(job, index));
    }
    return project;
}

std::u16string joinFields(std::vector<std::u16string> fields) {
    // This comes before the measuring, since each bar grows from one character to two.
    for (std::u16string& field : fields) field = replaced(field, u"|", kOwnBar);
    const auto lengthWith = [&](std::size_t longest) {
        // Starts with one character per field, for the bar behind it.
        std::size_t length = fields.size();
        for (const std::u16string& field : fields) length += std::min(field.size(), longest);
        return length;
    };
    // One common limit is lowered until the record fits, so short fields stay whole. With 3001,
    // 3000, 8, 12 and 3 characters and three empty fields, bars and short fields need 31, which
    // leaves 2016 and a limit of 1008 for the two long ones.
    std::size_t longest = kLongestText;
    while (lengthWith(longest) > kLongestText) --longest;

    std::u16string record;
    for (const std::u16string& field : fields) record.append(beginning(field, longest)) += u'|';
    return record;
}

std::vector<std::u16string> splitFields(std::u16string_view record, std::size_t count) {
    std::vector<std::u16string> fields;
    // Each field ends with a bar, so whatever stands behind the last one is dropped: "a|b" gives
    // only "a".
    for (std::size_t end; (end = record.find(u'|')) != record.npos; record.remove_prefix(end + 1)) {
        fields.push_back(replaced(record.substr(0, end), kOwnBar, u"|"));
    }
    if (fields.empty()) fields.emplace_back(record);
    // Missing fields become empty and surplus ones are dropped, so callers may index up to `count`
    // whatever the file held.
    fields.resize(count);
    return fields;
}

}  // namespace tovan::brantor
