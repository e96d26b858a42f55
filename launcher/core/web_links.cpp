/*
 * Hands paths and addresses to the desktop to open, and builds the web addresses from what the
 * suite and its configuration say. ShellOpen() does the opening and picks the message for a
 * failure; openWebLink() only puts the configuration's switch in front of it. BuildRedirectURL()
 * and retryOnlineAddress() return text and open nothing, so a caller has to pass the result on.
 */
#include "launcher/core/web_links.h"

#include <cctype>

#include "launcher/core/config/config.h"
#include "launcher/core/suite.h"
#include "launcher/core/tasks/late_dialog.h"
#include "launcher/foundation/paths.h"
#include "launcher/foundation/texts.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/shell/execute.h"
#include "platform/system/shown_path.h"

namespace tovan::launcher {
namespace {

/// %1: the file.
constexpr int kNoProgramFor = 41116;

/// Percent-encoding (RFC 3986), so that no value can add a parameter.
std::u16string queryValue(std::u16string_view text) {
    // Works on UTF-8 bytes, not characters: "&" becomes %26 and "é" becomes %C3%A9. The byte is
    // unsigned, as std::isalnum() requires, and the test against 0x80 keeps the locale from
    // letting other letters through.
    std::u16string encoded;
    for (const unsigned char byte : toUtf8(text)) {
        const bool unreserved = byte < 0x80 && (std::isalnum(byte) || byte == '-' || byte == '.' ||
                                                byte == '_' || byte == '~');
        encoded += unreserved ? std::u16string(1, byte) : format(u"%%%02X", byte);
    }
    return encoded;
}

}  // namespace

void tellNoProgram() {
    tellLate(LoadResString(text::kNoProgramForFile), MB_ICONERROR);
}

void ShellOpen(std::u16string_view pathOrUrl) {
    // The closure holds the name, not the caller's view, because the failure may be reported long
    // after this call has returned.
    const auto tellOfFile = [name = shownName(pathOrUrl)] {
        tellLate(FormatMessage(LoadResString(kNoProgramFor), {name}), MB_ICONERROR);
    };
    const bool isAddress = pathOrUrl.find(u"://") != pathOrUrl.npos;
    openOrTell(findFullFrameWindow(), u"open", pathOrUrl, {},
               isAddress ? std::function<void()>(tellNoProgram) : tellOfFile);
}

void openWebLink(std::u16string_view address) {
    if (!GetSuite().GetConfig()->GetDisableWebLinks()) ShellOpen(address);
}

std::u16string BuildRedirectURL(std::u16string_view linkType) {
    const Suite& suite = GetSuite();
    const auto config = suite.GetConfig();
    if (linkType == u"Main" && config->GetOfflineWelcome()) {
        return config->localPage(u"welcome_offline.htm");
    }
    // The site's address goes in as it is, since encoding would destroy its colon and slashes.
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
