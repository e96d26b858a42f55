#include "launcher/core/web_links.h"

#include <cctype>

#include "launcher/core/config/config.h"
#include "launcher/core/suite.h"
#include "launcher/dialogs/dialog_helpers.h"
#include "launcher/foundation/paths.h"
#include "launcher/foundation/texts.h"
#include "platform/base/format.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/shell/execute.h"
#include "platform/system/folders.h"
#include "platform/system/shown_path.h"
#include "platform/window/message_loop.h"
#include "platform/window/window_object.h"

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

void tellPagesNotShown(std::u16string_view folder) {
    ShowAppMessageBox(FormatMessage(LoadResString(kPagesNotShown), {shownPath(folder)}),
                      MB_ICONWARNING);
}

/// xdg-open may try browsers for seconds before it fails. This hidden window polls for that, and
/// the object goes with it.
class ViewerWatch final : public CWindowImpl {
  public:
    static void start(HWND parent, Process viewer, std::u16string folder) {
        auto watch = std::make_unique<ViewerWatch>();
        watch->viewer_ = std::move(viewer);
        watch->folder_ = std::move(folder);
        if (watch->create({.parent = parent})) SetTimer(*watch.release(), 1, kPollMilliseconds);
    }

  private:
    static constexpr DWORD kPollMilliseconds = 100;
    /// A failure after that is the end of a browser that has shown the page.
    static constexpr std::chrono::seconds kPatience{15};

    DWORD defaultStyle() const override { return WS_CHILD; }
    const MessageMap& messages() const override {
        static const MessageMap map{on<WM_TIMER>(&ViewerWatch::OnTimer)};
        return map;
    }
    void OnFinalMessage(HWND) override { delete this; }

    void OnTimer() {
        const std::optional<int> code = viewer_.exitCode();
        if (!code && std::chrono::steady_clock::now() < deadline_) return;
        const std::u16string folder = folder_;
        DestroyWindow(hwnd());
        if (code.value_or(0) != 0) tellPagesNotShown(folder);
    }

    Process viewer_;
    std::u16string folder_;
    const std::chrono::steady_clock::time_point deadline_ =
        std::chrono::steady_clock::now() + kPatience;
};

/// As HtmlHelp() names pages.
bool showPage(const std::u16string& folder, const std::u16string& page) {
    const HWND frame = findSuite() ? GetSuite().fullFrameWindow() : HWND();
    Process viewer;
    if (!HtmlHelp(page, frame ? &viewer : nullptr)) {
        tellPagesNotShown(folder);
        return false;
    }
    if (viewer) ViewerWatch::start(frame, std::move(viewer), folder);
    return true;
}

}  // namespace

bool ShowHelpTopic(std::u16string_view topic) {
    const std::u16string folder = folderForUser(Config::GetSharedHelpFolder(), kMainHelpFile);
    const std::u16string page =
        topic.starts_with(kMainHelpFile)
            ? CombinePath(folder, topic)
            : format(u"%s::/redirect.1.html#its:%s", CombinePath(folder, kMainHelpFile), topic);
    return showPage(folder, page);
}

bool ShowTutorial(std::u16string_view path) {
    const std::u16string page = fileName(path);
    const std::u16string folder = folderForUser(parentFolder(path), page);
    return showPage(folder, format(u"%s::/%s", folder, page));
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
