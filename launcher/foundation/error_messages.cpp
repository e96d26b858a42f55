#include "launcher/foundation/error_messages.h"

#include <charconv>
#include <vector>

#include "launcher/foundation/errors.h"
#include "launcher/foundation/paths.h"
#include "platform/base/text.h"
#include "platform/system/files.h"
#include "platform/system/folders.h"

namespace tovan::launcher {
namespace {

constexpr std::u16string_view kFolders[] = {u"Error Strings", u"ErrorMessages"};
constexpr std::u16string_view kLanguage = u"ENU";
constexpr std::u16string_view kGeneralFile = u"HighLevelErrMessages.txt";
constexpr int kFurtherCauses = -901;

/// Without a mark at its start the text has the high bytes first.
std::u16string decode(std::span<const std::byte> bytes) {
    constexpr char16_t kMark = u'\uFEFF';
    const auto unit = [&](std::size_t at, bool lowFirst) {
        const auto first = std::to_integer<unsigned>(bytes[at]);
        const auto second = std::to_integer<unsigned>(bytes[at + 1]);
        return static_cast<char16_t>(lowFirst ? second << 8 | first : first << 8 | second);
    };
    const bool lowFirst = bytes.size() > 1 && unit(0, true) == kMark;
    std::u16string text;
    for (std::size_t at = 0; at + 1 < bytes.size(); at += 2) text += unit(at, lowFirst);
    if (text.starts_with(kMark)) text.erase(0, 1);
    return text;
}

void skipSpace(std::u16string_view& text) {
    while (!text.empty() && isSpace(text.front())) text.remove_prefix(1);
}

std::u16string_view takeWord(std::u16string_view& text) {
    skipSpace(text);
    std::size_t length = 0;
    while (length < text.size() && !isSpace(text[length])) ++length;
    const std::u16string_view word = text.substr(0, length);
    text.remove_prefix(length);
    return word;
}

int readCode(std::u16string_view word) {
    if (!word.starts_with(u'x') && !word.starts_with(u'X')) return wcstol(word);
    const std::string digits = toUtf8(word.substr(1));
    std::uint32_t code = 0;
    std::from_chars(digits.data(), digits.data() + digits.size(), code, 16);
    return static_cast<int>(code);
}

}  // namespace

std::u16string findErrorMessage(std::span<const std::byte> file, int code) {
    const std::u16string text = decode(file);
    for (std::u16string_view line : split(text, u"\r\n\u2028")) {
        if (readCode(takeWord(line)) != code) continue;
        takeWord(line);
        skipSpace(line);
        return std::u16string(line);
    }
    return {};
}

ErrorMessages::ErrorMessages(std::u16string_view programFolder) {
    for (const std::u16string_view name : kFolders) {
        const std::u16string folder = CombinePath(programFolder, name);
        if (folder_.empty() && GetFileAttributes(folder)) folder_ = CombinePath(folder, kLanguage);
    }
}

std::u16string ErrorMessages::findIn(std::u16string_view file, int code) const {
    if (folder_.empty() || file.empty()) return {};
    auto content = readFile(CombinePath(folder_, file));
    if (!content) content = readFile(CombinePath(CombinePath(folder_, u"Win"), file));
    return content ? findErrorMessage(*content, code) : std::u16string();
}

std::u16string ErrorMessages::find(std::string_view domain, int code) const {
    std::u16string first;
    std::u16string others;
    for (const std::u16string_view file : errorDomain(domain).files) {
        const std::u16string text = findIn(file, code);
        if (text.empty()) continue;
        if (first.empty()) {
            first = text;
        } else {
            others += (others.empty() ? u"\"" : u", \"") + text + u'"';
        }
    }
    if (others.empty()) return first;
    return first + u" (" + findGeneral(kFurtherCauses, u"possible other causes are ") + others +
           u')';
}

std::u16string ErrorMessages::findGeneral(int code, std::u16string_view fallback) const {
    const std::u16string text = findIn(kGeneralFile, code);
    return text.empty() ? std::u16string(fallback) : text;
}

}  // namespace tovan::launcher
