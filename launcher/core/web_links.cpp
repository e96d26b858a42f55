#include "launcher/core/web_links.h"

#include <cctype>

#include "launcher/core/config/config.h"
#include "launcher/core/suite.h"
#include "launcher/dialogs/dialog_helpers.h"
#include "launcher/foundation/paths.h"
#include "launcher/foundation/texts.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/shell/execute.h"
#include "platform/system/folders.h"
#include "platform/system/shown_path.h"

namespace tovan::launcher {
namespace {

/// Of the language library. %1: the folder.
constexpr int kPagesNotShown = 41104;

/// Percent-encoding (RFC 3986), so that no value can add a parameter.
std::u16string queryValue(std::u16string_view text) {
    std::u16string encoded;
    for (const unsigned char byte : toUtf8(text)) {
        const bool unreserved = byte < 0x80 && (std::isalnum(byte) || byte == '-' || byte == '.' ||
                                                byte == '_' || byte == '~');
        encoded += unreserved ? std::u16string(1, byte) : format(u"%%%02X", byte);
    }
    return encoded;
}

/// English pages stand in a shared folder, their translations below that. The one for the user, if
/// it has that page.
std::u16string folderForUser(const std::u16string& english, std::u16string_view page) {
    const Suite* const suite = findSuite();
    if (!suite || !suite->GetConfig()) return english;
    const std::u16string translated = CombinePath(english, suite->GetConfig()->GetBuildLang());
    return GetFileAttributes(CombinePath(translated, page)) ? translated : english;
}

HWND frame() {
    return findSuite() ? GetSuite().fullFrameWindow() : HWND();
}

/// As HtmlHelp() names pages.
void showPage(const std::u16string& folder, const std::u16string& page) {
    HtmlHelp(frame(), page, [folder] {
        ShowAppMessageBox(FormatMessage(LoadResString(kPagesNotShown), {shownPath(folder)}),
                          MB_ICONWARNING);
    });
}

}  // namespace

void ShellOpen(std::u16string_view pathOrUrl) {
    openOrTell(frame(), u"open", pathOrUrl, {},
               [] { CenteredMsgBox(text::kNoProgramForFile, MB_ICONERROR); });
}

void openWebLink(std::u16string_view address) {
    if (!GetSuite().GetConfig()->GetDisableWebLinks()) ShellOpen(address);
}

void ShowHelpTopic(std::u16string_view topic) {
    const std::u16string folder = folderForUser(Config::GetSharedHelpFolder(), kMainHelpFile);
    const std::u16string page =
        topic.starts_with(kMainHelpFile)
            ? CombinePath(folder, topic)
            : format(u"%s::/redirect.1.html#its:%s", CombinePath(folder, kMainHelpFile), topic);
    showPage(folder, page);
}

void ShowTutorial(std::u16string_view path) {
    const std::u16string page = fileName(path);
    const std::u16string folder = folderForUser(parentFolder(path), page);
    showPage(folder, format(u"%s::/%s", folder, page));
}

std::u16string BuildRedirectURL(std::u16string_view linkType) {
    const Suite& suite = GetSuite();
    const auto config = suite.GetConfig();
    if (linkType == u"Main" && config->GetOfflineWelcome()) {
        return config->localPage(u"welcome_offline.htm");
    }
    return format(u"%s/links.aspx?PROD=25&LANG=%s&type=%s&EXTEND1=%s&TLA=%s&sysl=%s",
                  config->webSite(), queryValue(config->GetBuildLang()), queryValue(linkType),
                  queryValue(config->GetProductName()), queryValue(suite.GetLinkTag()),
                  suite.GetUserLangIdString());
}

std::u16string retryOnlineAddress() {
    return GetSuite().GetConfig()->webSite() + u"/retryonlineconnecthome/";
}

std::u16string GetCompanionProgramPath(int kind) {
    return kind == kMediaLibraryProgram ? findAppPath(u"Ternic.exe").program : std::u16string();
}

}  // namespace tovan::launcher
