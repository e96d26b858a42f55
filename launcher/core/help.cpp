#include "launcher/core/help.h"

#include "launcher/core/config/config.h"
#include "launcher/core/suite.h"
#include "launcher/core/tasks/late_dialog.h"
#include "launcher/foundation/texts.h"
#include "platform/base/format.h"
#include "platform/base/path_text.h"
#include "platform/shell/execute.h"
#include "platform/system/folders.h"
#include "platform/system/shown_path.h"

namespace tovan::launcher {
namespace {

/// Of the language library. %1: the folder.
constexpr int kPagesNotShown = 41104;

/// English pages stand in a shared folder, their translations below that. The one for the user, if
/// it has that page.
std::u16string folderForUser(const std::u16string& english, std::u16string_view page) {
    const Suite* const suite = findSuite();
    if (!suite || !suite->GetConfig()) return english;
    const std::u16string translated = joinPath(english, suite->GetConfig()->GetBuildLang());
    return GetFileAttributes(joinPath(translated, page)) ? translated : english;
}

/// As HtmlHelp() names pages.
void showPage(const std::u16string& folder, const std::u16string& page) {
    HtmlHelp(findFullFrameWindow(), page, [folder] {
        tellLate(FormatMessage(LoadResString(kPagesNotShown), {shownPath(folder)}), MB_ICONWARNING);
    });
}

}  // namespace

void ShowHelpTopic(std::u16string_view topic) {
    const std::u16string folder = folderForUser(Config::GetSharedHelpFolder(), kMainHelpFile);
    const std::u16string page =
        topic.starts_with(kMainHelpFile)
            ? joinPath(folder, topic)
            : format(u"%s::/redirect.1.html#its:%s", joinPath(folder, kMainHelpFile), topic);
    showPage(folder, page);
}

void ShowTutorial(std::u16string_view path) {
    const std::u16string page = fileName(path);
    const std::u16string folder = folderForUser(parentFolder(path), page);
    showPage(folder, format(u"%s::/%s", folder, page));
}

}  // namespace tovan::launcher
