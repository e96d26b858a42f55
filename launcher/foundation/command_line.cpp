#include "launcher/foundation/command_line.h"

#include "launcher/foundation/paths.h"
#include "platform/base/text.h"
#include "platform/system/folders.h"
#include "platform/system/pending_answer.h"
#include "platform/system/processes.h"
#include "platform/system/volumes.h"

namespace tovan::launcher {
namespace {

constexpr std::u16string_view kFileList = u"FileList";

/// A drive for discs counts without a disc too.
bool isFile(const std::u16string& word) {
    if (word.starts_with(u'/')) return false;
    const bool isDrive = RemoveTrailingBackslash(word).size() == 2;
    return GetFileAttributes(word) || (isDrive && GetDriveType(word) == DRIVE_CDROM);
}

bool isPath(std::u16string_view word) {
    return !word.starts_with(u'/') && word.find_first_of(u":/\\") != word.npos;
}

}  // namespace

void CCmdParser::Parse(std::u16string_view commandLine) {
    for (const std::u16string& word : splitCommandLine(commandLine)) {
        const auto answer = askAwakeDisk([word] { return isFile(word); });
        // A path whose disk sleeps is a file, while a bare word is rather a switch on a busy
        // computer. The rest may lie there too, and is not waited for.
        if (answer.value_or(isPath(word))) switches_[std::u16string(kFileList)].push_back(word);
        if (!answer) break;
    }
    for (const std::u16string_view piece : split(commandLine, u"/")) {
        const std::vector<std::u16string_view> words = split(piece, u" ");
        if (words.empty()) continue;
        Values& values = switches_[std::u16string(words.front())];
        values.insert(values.end(), words.begin() + 1, words.end());
    }
}

bool CCmdParser::HasSwitch(std::u16string_view name) const {
    return name == kFileList ? !FindSwitch(name).empty() : switches_.contains(name);
}

const CCmdParser::Values& CCmdParser::FindSwitch(std::u16string_view name) const {
    static const Values none;
    const auto found = switches_.find(name);
    return found == switches_.end() ? none : found->second;
}

}  // namespace tovan::launcher
