/*
 * Reads and writes the history of one project file as blank-separated notes, and changes it when
 * the file gets a new version, moves, or gives its place to a look-alike. Versions stand with the
 * newest last, which is what decides whether a disc is up to date. Names in `discs` belong to the
 * file's present place; leave() hands them on to `earlier` under the old path, so that a disc is
 * still known to have the file there.
 */
#include "engine/disclib/file_history.h"

#include <algorithm>
#include <cstdlib>

#include "platform/base/format.h"
#include "platform/base/text.h"

namespace tovan::engine {
namespace {

// Splits the notes, so nothing inside one may contain a blank. Paths can, which is why notes()
// exchanges their blanks before writing them.
constexpr std::u16string_view kBetween = u" ";
constexpr char16_t kNumberMark = u'#';
constexpr char16_t kReplaceableMark = u'!';
constexpr char16_t kDiscMark = u'*';
/// Before a disc and the path that the file had there.
constexpr char16_t kEarlierMark = u'<';
/// What stands for a blank in that path: no name has it.
constexpr char16_t kBlank = u'/';
constexpr std::u16string_view kRecordedMark = u"+";
constexpr std::u16string_view kOnLastDiscMark = u"&";
constexpr char16_t kIdentityMark = u'=';
constexpr std::u16string_view kMistakableMark = u"~";

std::u16string exchanged(std::u16string_view path, char16_t before, char16_t now) {
    std::u16string result(path);
    std::ranges::replace(result, before, now);
    return result;
}

}  // namespace

FileHistory::FileHistory(std::u16string_view notes) {
    for (const std::u16string_view note : split(notes, kBetween)) {
        if (note.starts_with(kNumberMark))
            number = parseNumber(note.substr(1)).value_or(0);
        else if (note.starts_with(kReplaceableMark))
            replaceable_.emplace(note.substr(1));
        else if (note.starts_with(kDiscMark))
            discs.emplace(note.substr(1));
        else if (const std::size_t path = note.find(u'\\');
                 note.starts_with(kEarlierMark) && path != note.npos)
            earlier[exchanged(note.substr(path), kBlank, u' ')].emplace(note.substr(1, path - 1));
        else if (note.starts_with(kIdentityMark))
            identity = std::strtoull(toUtf8(note.substr(1)).c_str(), nullptr, 16);
        else if (note == kMistakableMark)
            isMistakable_ = true;
        else if (note == kRecordedMark)
            wasRecorded = true;
        else if (note == kOnLastDiscMark)
            isOnLastDisc = true;
        else if (!note.empty())
            versions_.emplace_back(note);
    }
}

std::u16string FileHistory::notes() const {
    std::vector<std::u16string> notes;
    if (number) notes.push_back(kNumberMark + format(u"%d", number));
    if (identity) notes.push_back(kIdentityMark + format(u"%x", identity));
    if (isMistakable_) notes.emplace_back(kMistakableMark);
    if (wasRecorded) notes.emplace_back(kRecordedMark);
    if (isOnLastDisc) notes.emplace_back(kOnLastDiscMark);
    for (const std::u16string& version : replaceable_) notes.push_back(kReplaceableMark + version);
    for (const std::u16string& disc : discs) notes.push_back(kDiscMark + disc);
    // One note for each disc and place: disc 5 with `\my pics\a.jpg` becomes `<5\my/pics\a.jpg`.
    // The first backslash ends the name of the disc when this is read again.
    for (const auto& [path, names] : earlier)
        for (const std::u16string& disc : names)
            notes.push_back(kEarlierMark + disc + exchanged(path, u' ', kBlank));
    // Written in their order, so that the last version read is the newest again.
    notes.insert(notes.end(), versions_.begin(), versions_.end());
    return joined(notes, kBetween);
}

bool FileHistory::holds(const std::u16string& version) const {
    return std::ranges::count(versions_, version) > 0;
}

// Such a history can be dropped, since the entry itself tells its version. The identity is not
// compared: the file list keeps it among its choices.
bool FileHistory::holdsOnly(const std::u16string& version) const {
    return !number && !wasRecorded && !isOnLastDisc && !isMistakable_ && discs.empty() &&
           earlier.empty() && replaceable_.empty() && versions_.size() == 1 && newest() == version;
}

std::u16string FileHistory::newest() const {
    return versions_.empty() ? u"" : versions_.back();
}

// Going back to an older version moves it to the end: A, B, C go on with B as A, C, B. What was
// agreed held for the former newest version, so it is dropped.
void FileHistory::goOnWith(const std::u16string& version) {
    if (newest() == version) return;
    std::erase(versions_, version);
    versions_.push_back(version);
    replaceable_.clear();
}

void FileHistory::goOnWithAnother(const std::u16string& path) {
    isMistakable_ = true;
    leave(path);
    replaceable_.clear();
}

void FileHistory::leave(const std::u16string& path) {
    // merge() leaves names behind that the place already had, hence the clear() after it. Without
    // discs no empty place is made.
    if (!discs.empty()) earlier[path].merge(discs);
    discs.clear();
}

void FileHistory::forgetWhereGone(const DiscNames& disc, const std::u16string& path,
                                  const VersionAt& versionAt) {
    if (!holds(versionAt(path))) takeNames(discs, disc);
    for (auto& [place, names] : earlier)
        if (!holds(versionAt(place))) takeNames(names, disc);
    std::erase_if(earlier, [](const auto& each) { return each.second.empty(); });
}

bool FileHistory::wasRecordedOn(const DiscNames& disc) const {
    return std::ranges::any_of(disc,
                               [&](const std::u16string& name) { return discs.contains(name); });
}

// For a mistakable file an equal version proves nothing, so the disc must be among `discs` as
// well.
bool FileHistory::isOn(const DiscNames& disc, const std::u16string& version) const {
    return version == newest() && (!isMistakable_ || wasRecordedOn(disc));
}

void FileHistory::agreeToReplaceAll() {
    replaceable_.insert(versions_.begin(), versions_.end());
    replaceable_.erase(newest());
}

DiscNames takeNames(DiscNames& discs, const DiscNames& names) {
    DiscNames taken;
    // Extracting a name that is not there gives an empty node, and inserting that does nothing.
    // The result is thus what both sets share.
    for (const std::u16string& name : names) taken.insert(discs.extract(name));
    return taken;
}

}  // namespace tovan::engine
