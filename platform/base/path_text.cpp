/*
 * Cuts paths apart and puts them together as plain text. First rootLength() measures the part that
 * is never cut, then trimmed() drops separators behind it, and nameIn() takes what follows the
 * last one. The public functions build on these three, so a change to what counts as a root
 * reaches them all. Two further functions compare and clean single names.
 */
#include "platform/base/path_text.h"

#include <unicode/normalizer2.h>
#include <unicode/unistr.h>

#include <algorithm>

#include "platform/base/text.h"

namespace tovan {
namespace {

constexpr std::u16string_view kSeparators = u"\\/";

bool isSeparator(char16_t c) {
    return kSeparators.find(c) != kSeparators.npos;
}

// For "\\nas\my.share\a" the server ends at 5 and the share at 14, which is the result. "C:\a"
// gives 3, "C:" 2, "\a" 1 and "a" 0. A missing separator is npos, which min() turns into the end
// of the path.
std::size_t rootLength(std::u16string_view path) {
    if (path.starts_with(u"\\\\")) {
        const std::size_t server = std::min(path.find_first_of(kSeparators, 2), path.size());
        return std::min(path.find_first_of(kSeparators, server + 1), path.size());
    }
    const std::size_t drive = path.size() >= 2 && path[1] == u':' ? 2 : 0;
    return drive + (drive < path.size() && isSeparator(path[drive]));
}

/// Without the separators at its end, but never less than the root.
std::u16string_view trimmed(std::u16string_view path) {
    // Where there are only separators, npos + 1 wraps to 0 and the root decides: "\" stays. "C:\"
    // would shrink to 2 units, but its root holds it at 3.
    return path.substr(0, std::max(path.find_last_not_of(kSeparators) + 1, rootLength(path)));
}

// The root limits the start as well, so "C:a" gives "a" and a bare share gives an empty name
// rather than the share's.
std::u16string_view nameIn(std::u16string_view path) {
    path = trimmed(path);
    return path.substr(std::max(path.find_last_of(kSeparators) + 1, rootLength(path)));
}

std::u16string dotted(std::u16string_view wanted) {
    return std::u16string(wanted.empty() || wanted.starts_with(u'.') ? u"" : u".").append(wanted);
}

}  // namespace

std::u16string fileName(std::u16string_view path) {
    return std::u16string(nameIn(path));
}

std::u16string parentFolder(std::u16string_view path) {
    // Only the length is needed, as the name is the end of the trimmed path. The second trimming
    // removes the separators before it: "C:\a\\b\" becomes "C:\a\\", then "C:\a".
    const std::size_t name = nameIn(path).size();
    if (name == 0) return {};
    return std::u16string(trimmed(path.substr(0, trimmed(path).size() - name)));
}

std::u16string joinPath(std::u16string_view folder, std::u16string_view name) {
    if (folder.empty()) return std::u16string(name);
    // A name of nothing but separators becomes empty, since min() catches npos.
    name.remove_prefix(std::min(name.find_first_not_of(kSeparators), name.size()));
    return std::u16string(folder).append(isSeparator(folder.back()) ? u"" : u"\\").append(name);
}

std::u16string extension(std::u16string_view path) {
    const std::u16string found = typeExtension(path);
    // An extension as long as the whole name starts at its first character, as in ".profile", and
    // so is none.
    return found.size() == nameIn(path).size() ? u"" : found;
}

std::u16string typeExtension(std::u16string_view path) {
    const std::u16string_view name = nameIn(path);
    // Otherwise the last dot of ".." would pass for an extension.
    if (name == u"." || name == u"..") return {};
    return std::u16string(name.substr(std::min(name.rfind(u'.'), name.size())));
}

bool hasExtension(std::u16string_view path, std::u16string_view wanted) {
    return equalIgnoringCase(typeExtension(path), dotted(wanted));
}

std::u16string withExtension(std::u16string_view path, std::u16string_view wanted) {
    // The extension is cut by its length from the end, so no separator may follow it.
    path = trimmed(path);
    return std::u16string(path.substr(0, path.size() - extension(path).size())) + dotted(wanted);
}

std::u16string nameKey(std::u16string_view name) {
    UErrorCode error = U_ZERO_ERROR;
    const icu::Normalizer2* const decomposer = icu::Normalizer2::getNFDInstance(error);
    if (U_FAILURE(error)) return toLower(name);
    // The first argument says that no zero ends the text, which a view does not promise. ICU reads
    // the characters in place, so `name` must last through the call. "Ö" becomes O and U+0308,
    // which toLower() turns into o and U+0308.
    const icu::UnicodeString letters =
        decomposer->normalize({false, name.data(), static_cast<std::int32_t>(name.size())}, error);
    if (U_FAILURE(error)) return toLower(name);
    return toLower({letters.getBuffer(), static_cast<std::size_t>(letters.length())});
}

std::u16string validFileName(std::u16string_view name) {
    std::u16string valid(name);
    std::erase_if(valid, [](char16_t letter) {
        return letter < u' ' || kInvalidInFileNames.find(letter) != kInvalidInFileNames.npos;
    });
    return valid;
}

}  // namespace tovan
