/*
 * Turns errors into sentences by looking their codes up in text files. The constructor settles on
 * one language folder; after that each lookup goes from the domain to its list of file names, to a
 * path, to the line with the code. Only the folder is remembered, so the files are read anew for
 * every message. The functions for whole messages add the header, the code and the file name, and
 * fall back on built-in words where the files say nothing.
 */
#include "launcher/foundation/error_messages.h"

#include <algorithm>
#include <array>
#include <vector>

#include "launcher/foundation/error_map_file.h"
#include "launcher/foundation/mofs/file_spec.h"
#include "launcher/foundation/places.h"
#include "launcher/foundation/texts.h"
#include "launcher/foundation/wait_cursor.h"
#include "platform/base/format.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/folders.h"

namespace tovan::launcher {
namespace {

// In order of preference. The names with ".lnk" are shortcuts to a folder that lies elsewhere.
constexpr std::u16string_view kFolders[] = {u"Error Strings", u"Error Strings.lnk",
                                            u"ErrorMessages", u"ErrorMessages.lnk"};
constexpr std::u16string_view kEnglish = u"ENU";
/// The text of the language library that names the folder of its error texts.
constexpr int kLanguageFolder = 41700;

/// Empty when there is none. This runs while an error is reported, so it must not raise another.
std::u16string existingFolder(std::u16string_view path) {
    try {
        const mofs::FileSpec folder(path);
        if (!folder.Exists()) return {};
        return folder.IsAlias() ? folder.ResolveAlias().GetPath() : folder.GetPath();
    } catch (const BR_X&) {
        return {};
    }
}

// The English folder is returned without a look whether it exists. If it doesn't, the later search
// for files simply finds none.
std::u16string languageFolderIn(std::u16string_view folder) {
    const std::u16string language = LoadResString(kLanguageFolder);
    const std::u16string translated = joinPath(folder, language);
    if (!language.empty() && GetFileAttributes(translated)) return translated;
    return joinPath(folder, kEnglish);
}

constexpr std::u16string_view kCommon = u"TovanCommonErrMessages.txt";
constexpr std::u16string_view kFiles = u"MOFSErrMessages.txt";
constexpr std::u16string_view kSystem = u"OSErrMessages.txt";
constexpr std::u16string_view kDrives = u"SCSIErrMessages.txt";

struct MessageFiles {
    ErrorDomain domain;
    /// The likeliest first.
    std::array<std::u16string_view, 5> names;
};

// Rows with fewer than five names end in empty ones, which FindMessageFile() answers with an empty
// path. A domain without a row has no texts at all.
constexpr MessageFiles kMessageFiles[] = {
    {"ASer", {u"AS_ErrorMessages.txt"}},
    {"BRer", {u"BRErrMessages.txt"}},
    {"DVer", {u"DVDErrMessages.txt", kCommon, kSystem, kDrives, kFiles}},
    {"MFer", {kCommon, kFiles, kSystem, kDrives}},
    {"OSer", {kSystem, kDrives, kCommon}},
    {"TVer", {kCommon, kFiles, kSystem, kDrives}},
    {"SOer", {kCommon, kFiles, kSystem, kDrives}},
    {"HLer", {u"HighLevelErrMessages.txt"}},
    {"FoAt", {u"FontDefinition.txt"}},
};

/// The text of each of the domain's files that knows the code.
std::vector<std::u16string> textsFor(const CErrorMessageFinder& finder, int code,
                                     ErrorDomain domain) {
    const auto* files = std::ranges::find(kMessageFiles, domain, &MessageFiles::domain);
    // Leaves before the wait cursor is made, as there is nothing to read.
    if (files == std::end(kMessageFiles)) return {};
    const CWaitCursor waiting;
    std::vector<std::u16string> texts;
    for (const std::u16string_view name : files->names) {
        const std::u16string path = finder.FindMessageFile(name);
        if (!path.empty()) texts.push_back(finder.FindInFile(code, path));
    }
    // A file that doesn't know the code gives an empty text. Without this step it could come out
    // as the main message or as an empty pair of quotes among the other causes.
    std::erase(texts, u"");
    return texts;
}

}  // namespace

CErrorMessageFinder::CErrorMessageFinder() : CErrorMessageFinder(GetProgramFolder()) {}

// The first folder that exists is final, even if it turns out to hold no messages. With none,
// folder_ stays empty and every lookup falls through to the built-in words.
CErrorMessageFinder::CErrorMessageFinder(std::u16string_view programFolder) {
    for (const std::u16string_view name : kFolders) {
        const std::u16string folder = existingFolder(joinPath(programFolder, name));
        if (folder.empty()) continue;
        folder_ = languageFolderIn(folder);
        break;
    }
}

std::u16string CErrorMessageFinder::GetExceptionMessage(const BR_X& error) const {
    // Such a text is a whole message already, so it gets neither header nor code.
    if (error.HasText()) return error.GetText();
    std::u16string text =
        PrependHeader(GetMessage(error.GetCode(), error.GetDomain(), error.GetText()));
    // For code 5 of "OSer" this adds " (OSErr, 5)", so that the cause can be told even when the
    // words are general.
    text += format(u" (%s, %d)", DomainTag(error.GetDomain()), error.GetCode());
    if (!error.GetFileName().empty()) text += format(u" (%s)", error.GetFileName());
    return text;
}

std::u16string CErrorMessageFinder::GetStdExceptionMessage(const std::exception& error) const {
    return PrependHeader(fromUtf8(error.what()));
}

std::u16string CErrorMessageFinder::GetUnknownErrorMessage() const {
    return PrependHeader(GetMessage(kUnknownErrorText, kHighLevelDomain));
}

// Tries the system's words for the code, then the description that the error carries, then the
// text for unknown errors. There is no header, and the code is in hexadecimal, as in "(comError,
// 80004005)".
std::u16string CErrorMessageFinder::GetComErrorMessage(const _com_error& error) const {
    std::u16string text = AMGetErrorText(error.Error());
    if (text.empty()) text = error.Description();
    if (text.empty()) text = GetMessage(kUnknownErrorText, kHighLevelDomain);
    return format(u"%s (comError, %x)", text, error.Error());
}

std::u16string CErrorMessageFinder::GetMessage(int code, ErrorDomain domain,
                                               std::u16string_view ownText) const {
    if (const auto known = GetAllMessages(code, domain)) return *known;
    if (!ownText.empty()) return std::u16string(ownText);
    // Asks GetFirstMessage() and not this function again, which would never end when the files
    // have no text for unknown errors either.
    return GetFirstMessage(kUnknownErrorText, kHighLevelDomain, u"Unknown error");
}

// The texts keep the order of the domain's file names. Two of them become: Access denied.
// (possible other causes are "Drive in use.")
std::optional<std::u16string> CErrorMessageFinder::GetAllMessages(int code,
                                                                  ErrorDomain domain) const {
    const std::vector<std::u16string> texts = textsFor(*this, code, domain);
    if (texts.empty()) return std::nullopt;
    if (texts.size() == 1) return texts.front();

    std::u16string others =
        GetFirstMessage(kFurtherCausesText, kHighLevelDomain, u"possible other causes are ");
    for (std::size_t i = 1; i < texts.size(); ++i) {
        others += format(i == 1 ? u"\"%s\"" : u", \"%s\"", texts[i]);
    }
    return format(u"%s (%s)", texts.front(), others);
}

std::u16string CErrorMessageFinder::GetFirstMessage(int code, ErrorDomain domain,
                                                    std::u16string_view fallback) const {
    const std::vector<std::u16string> texts = textsFor(*this, code, domain);
    return texts.empty() ? std::u16string(fallback) : texts.front();
}

// The header brings its own space at the end. One from the files does so too, because
// FindMessage() keeps the spaces at the end of a line.
std::u16string CErrorMessageFinder::PrependHeader(std::u16string_view text) const {
    constexpr std::u16string_view kHeader = u"Could not complete the last command because:  ";
    return GetFirstMessage(kMessageHeaderText, kHighLevelDomain, kHeader).append(text);
}

std::u16string CErrorMessageFinder::FindMessageFile(std::u16string_view name) const {
    if (folder_.empty() || name.empty()) return {};
    // The language folder goes before its "Win" subfolder, and the first entry with the name
    // decides. A directory with that name counts as no file.
    for (const std::u16string& folder : {folder_, joinPath(folder_, u"Win")}) {
        const std::u16string path = joinPath(folder, name);
        if (const auto attributes = GetFileAttributes(path)) {
            return *attributes & FILE_ATTRIBUTE_DIRECTORY ? std::u16string() : path;
        }
    }
    return {};
}

std::u16string CErrorMessageFinder::FindInFile(int code, std::u16string_view path) {
    return CErrorMapFile(path).FindMessage(code);
}

}  // namespace tovan::launcher
