/*
 * Turns an entry into what the list shows and sorts by. Cell texts are made one at a time on
 * request, while sort keys are made for a whole folder in one go and in the order of the entries,
 * so that an entry's place also finds its key. The entry of the boot image is built here from a
 * path on the computer.
 */
#include "launcher/file_view/entry.h"

#include "launcher/foundation/paths.h"
#include "launcher/foundation/texts.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/base/path_text.h"
#include "platform/base/sort_key.h"
#include "platform/base/text.h"
#include "platform/shell/file_info.h"
#include "platform/system/folders.h"
#include "platform/system/shown_path.h"
#include "platform/window/background_question.h"

namespace tovan::launcher::file_view {

// A name that is nothing but its extension counts as having no ending. ValidateNewName refuses a
// new name that equals this value.
std::u16string Entry::ending() const {
    const std::u16string last = extension(name);
    return isFolder() || last == name ? u"" : last;
}

std::optional<Entry> bootImageEntry(std::u16string_view path) {
    if (path.empty()) return std::nullopt;
    Entry entry{.kind = Entry::Kind::bootImage,
                .name = LoadResString(text::kBootImageName),
                .sourcePath = std::u16string(path)};
    const auto found = askAwakeDisk([source = entry.sourcePath] { return FindFiles(source); });
    // Without an answer from the disk the entry still stands, with size and time at 0. It takes an
    // answer that finds no file to give nothing.
    if (!found) return entry;
    if (found->empty()) return std::nullopt;
    entry.size = found->front().size;
    entry.lastWrite = found->front().lastWrite;
    return entry;
}

std::u16string GetTypeText(const Entry& entry) {
    if (entry.isBootImage()) return LoadResString(text::kBootImageType);
    if (entry.isFolder()) return SHGetFileInfo(entry.name, FILE_ATTRIBUTE_DIRECTORY).typeName;
    // Recorded and missing files skip the system's type name and get the text made from their
    // extension, as do files whose type the system has no name for.
    if (!entry.onDisc && !entry.isMissing) {
        const std::u16string known = SHGetFileInfo(entry.name, FILE_ATTRIBUTE_NORMAL).typeName;
        if (!known.empty()) return known;
    }
    return FormatMessage(LoadResString(text::kFileViewFileOfType),
                         {toUpper(GetFileExtension(entry.name))});
}

std::u16string cellText(const Entry& entry, Column column) {
    switch (column) {
        case Column::name:
            return entry.name;
        case Column::size:
            return entry.isFolder() ? u"" : formatBytes(entry.size);
        case Column::type:
            return GetTypeText(entry);
        case Column::path:
            if (entry.onDisc) return LoadResString(text::kAlreadyOnDisc);
            return entry.sourcePath.empty() ? u"" : shownPath(entry.sourcePath);
        case Column::modified:
            return formatFileTime(entry.lastWrite);
    }
    return {};
}

std::vector<SortKey> sortKeys(std::span<const Entry> entries, Column column) {
    std::vector<SortKey> keys;
    keys.reserve(entries.size());
    PathSortKeys ofPath;
    for (const Entry& entry : entries) {
        // The fields not used by the column stay equal, so isFile decides first and the column's
        // field second. As false comes before true, a folder precedes a file of 0 bytes, and files
        // of 10 and 20 bytes follow in that order.
        SortKey& key = keys.emplace_back(SortKey{.isFile = !entry.isFolder()});
        if (column == Column::name) key.text = ofPath(entry.name);
        if (column == Column::size) key.number = entry.size;
        if (column == Column::type) key.text = sortKey(GetTypeText(entry));
        if (column == Column::path) key.text = ofPath(entry.sourcePath);
        if (column == Column::modified) key.number = entry.lastWrite;
    }
    return keys;
}

// Blanks and dots behind may be mixed: " new . ." becomes "new". A name of dots alone becomes
// empty, which ValidateNewName refuses.
std::u16string trimmedName(std::u16string_view typed) {
    while (typed.starts_with(u' ')) typed.remove_prefix(1);
    while (typed.ends_with(u' ') || typed.ends_with(u'.')) typed.remove_suffix(1);
    return std::u16string(typed);
}

}  // namespace tovan::launcher::file_view
