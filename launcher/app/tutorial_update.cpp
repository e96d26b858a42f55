/*
 * Copies two template files to their final names and, within one marked block of each, keeps only
 * the lines whose page or script exists in the same folder. rebuild reads a template, passes its
 * text through rewritten and replaces the result file; the two Update functions differ only in the
 * Template and the LineRule they hand it. updateAllTutorials runs both for the folder itself and
 * for the folders directly below it.
 */
#include "launcher/app/tutorial_update.h"

#include <functional>
#include <sstream>

#include "platform/base/code_page.h"
#include "platform/base/path_text.h"
#include "platform/system/files.h"
#include "platform/system/folders.h"

namespace tovan::launcher {
namespace {

/// A file with a block of lines that depend on what is installed.
struct Template {
    std::u16string_view source;
    std::u16string_view result;
    std::string_view beginMarker;
    std::string_view endMarker;
    /// Lines at the block's beginning that stay in any case.
    int fixedLines;
};

constexpr Template kTopics{u"tutorial_notgenerated.js", u"tutorial.js", "// [topic array]",
                           "// [end topic array]", 1};
constexpr Template kScripts{u"Tutorial_intro_notgenerated.htm", u"Tutorial_intro.htm",
                            "[Begin Script Include]", "[End Script Include]", 0};

/// What stands in the place of a line of the block; nothing drops it.
using LineRule = std::function<std::optional<std::string>(const std::string& line)>;

bool contains(std::string_view line, std::string_view part) {
    return line.find(part) != line.npos;
}

// A marker counts wherever it stands in a line, and both marker lines are themselves kept. The
// order of the checks sees to that: the end marker is tested before the rule, the begin marker
// after the line is written. With fixedLines 1 the first line of the block passes and the rule
// starts at the second. Each line kept ends in CR LF, whatever it ended in before.
std::string rewritten(const std::string& text, const Template& file, const LineRule& rule) {
    enum { before, inside, after } place = before;
    int fixedLines = file.fixedLines;
    std::string result;
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);) {
        if (line.ends_with('\r')) line.pop_back();
        if (place == inside && contains(line, file.endMarker)) place = after;
        const bool ruled = place == inside && fixedLines-- <= 0;
        if (const auto kept = ruled ? rule(line) : line) result += *kept + "\r\n";
        if (place == before && contains(line, file.beginMarker)) place = inside;
    }
    return result;
}

bool rebuild(std::u16string_view folder, const Template& file, const LineRule& rule) {
    const auto source = readFile(joinPath(folder, file.source));
    if (!source) return false;
    const std::string text =
        rewritten({reinterpret_cast<const char*>(source->data()), source->size()}, file, rule);
    return replaceFile(joinPath(folder, file.result), std::as_bytes(std::span(text)));
}

/// What stands between the first two quotation marks.
std::string ExtractQuoted(std::string_view text) {
    const std::size_t open = text.find('"');
    const std::size_t close = open == text.npos ? open : text.find('"', open + 1);
    return close == text.npos ? "" : std::string(text.substr(open + 1, close - open - 1));
}

bool TopicFileExists(std::u16string_view folder, std::string_view name) {
    return !name.empty() && GetFileAttributes(joinPath(folder, fromAnsi(name)));
}

bool ScriptSourceExists(std::u16string_view folder, std::string_view line) {
    if (!contains(line, "<script language=") || !contains(line, "src=")) return true;
    // Searching from src= on skips the quoted language, so language="JavaScript" src="a.js" yields
    // a.js.
    return TopicFileExists(folder, ExtractQuoted(line.substr(line.find("src="))));
}

}  // namespace

bool UpdateTutorialTopics(std::u16string_view folder) {
    int count = 0;
    // A number is taken only for a page that exists: if the second of three is missing, the others
    // get 0 and 1, without a gap.
    return rebuild(folder, kTopics, [&](const std::string& line) -> std::optional<std::string> {
        const std::string page = ExtractQuoted(line);
        if (!TopicFileExists(folder, page)) return std::nullopt;
        return "    myArray[" + std::to_string(count++) + "] = \"" + page + '"';
    });
}

bool UpdateTutorialScripts(std::u16string_view folder) {
    return rebuild(folder, kScripts, [&](const std::string& line) {
        return ScriptSourceExists(folder, line) ? std::optional(line) : std::nullopt;
    });
}

bool updateAllTutorials(const std::u16string& folder) {
    bool isDone = UpdateTutorial(folder);
    for (const FileEntry& entry : readFolder(folder).value_or(std::vector<FileEntry>())) {
        // &= does not short-circuit, so after a failure in one folder the next are still rebuilt.
        if (entry.isFolder()) isDone &= UpdateTutorial(joinPath(folder, entry.name));
    }
    return isDone;
}

}  // namespace tovan::launcher
