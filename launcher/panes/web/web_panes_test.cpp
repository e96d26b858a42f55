/*
 * Drives the web panes in a whole launcher on a test desktop and checks where their browsers end
 * up. WebPanes gives access to a pane's browser and its address; PluginPage adds a plug-in whose
 * object records what it is told. The tests cover home and its buttons, help, retrying, redirect
 * pages, contrast, plug-in notifications, repeated failures and the loading label. The last test
 * needs no launcher and checks the links in the shipped pages.
 */
#include <regex>

#include "launcher/panes/web/task_web.h"
#include "launcher/testing/pane_scene.h"
#include "platform/system/host_folders.h"
#include "platform/testing/desktop_opener.h"
#include "platform/window/scroll_bar.h"

namespace tovan::launcher {
namespace {

using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;

class WebPanes : public PaneScene {
  protected:
    // A missing pane or one of another kind makes the cast to a reference throw, which fails the
    // test.
    TaskWeb& pane(std::u16string_view id) const { return dynamic_cast<TaskWeb&>(*find(id)); }
    std::string location(std::u16string_view id) const {
        BSTR address;
        pane(id).browser().get_LocationURL(&address);
        return toUtf8(address.str());
    }

    DesktopOpener opener;
};

constexpr std::u16string_view kWelcome = u"taskWelcomeWeb";

TEST_F(WebPanes, HomeSaysWhereDiscsGoAndLeadsToTheHelpAndBack) {
    // Each language gets a start of its own, since the pages lie in a folder per language.
    for (const std::string language : {"DEU", "ENU"}) {
        start(fromUtf8(language));
        EXPECT_THAT(location(kWelcome), EndsWith(language + "\\welcome_offline.htm"));
        EXPECT_THAT(text(u"welcome.imageNote.stxt"), HasSubstr("~/Disc Images"));
        // Nothing has been visited before the first page, so there is no way back.
        EXPECT_FALSE(IsWindowEnabled(at(u"welcome.back.btn")));
        MoveWindow(launcher->suite().fullFrameWindow(), {0, 0, 900, 600});

        EXPECT_EQ(GetPlace(at(u"taskWelcome")).top, 0);
        // A last position of 0 means that the page fits into the small frame without scrolling.
        EXPECT_FALSE(GetScrollInfo(GetFirstChild(GetFirstChild(at(kWelcome)))).lastPos());
        SetFocus(at(kWelcome));
        // The first Tab inside the page reaches its help link, which Return then follows.
        desktop().tap(VK_TAB);
        keep("home-small");
        desktop().tap(VK_RETURN);
        EXPECT_THAT(location(kWelcome), EndsWith("HM_helpcenter.html"));
        // Both sides must agree: DEU is in the address for German, and not in it for English.
        EXPECT_EQ(location(kWelcome).find("DEU") != std::string::npos, language == "DEU");
        keep("help");
    }
    // Goes on with the launcher of the last round, whose history now holds the welcome page and
    // the help page.
    click(u"welcome.back.btn");
    EXPECT_THAT(location(kWelcome), EndsWith("welcome_offline.htm"));
    click(u"welcome.fwd.btn");
    EXPECT_THAT(location(kWelcome), EndsWith("HM_helpcenter.html"));
    click(u"welcome.home.btn");
    EXPECT_THAT(location(kWelcome), EndsWith("welcome_offline.htm"));
}

TEST_F(WebPanes, HelpOpensInTheUsersLanguage) {
    start(u"DEU");
    tasks().sendCommand(CT_Help);
    EXPECT_TRUE(opener.opens("Help/DEU/OZTHome.chm/index.html"));
    // Help by command opens outside the pane and is not the page that the link leads to.
    EXPECT_THAT(opener.opened(), testing::Not(HasSubstr("HM_helpcenter")));
}

TEST_F(WebPanes, TheRetryAddressGoesHomeOnline) {
    start();
    pane(kWelcome).Navigate(u"C:\\nowhere.html");
    // The pane posts the failure to itself, so the offline page comes only once messages have been
    // handled.
    desktop().passTime(1);
    EXPECT_THAT(location(kWelcome), EndsWith("\\welcome_err_not_connected.htm"));

    // Set by hand, so that the check below proves that the retry has switched it back.
    pane(kWelcome).browser().put_Offline(true);
    SetFocus(at(kWelcome));
    desktop().tap(VK_TAB);
    // Follows the page's retry link. TaskWeb cancels that navigation and asks the parent for home,
    // which then loads with the offline mode off.
    desktop().tap(VK_RETURN);
    EXPECT_THAT(location(kWelcome), EndsWith("welcome_offline.htm"));
    // Starts as true, so a call that writes nothing cannot pass for success.
    VARIANT_BOOL offline = true;
    pane(kWelcome).browser().get_Offline(&offline);
    EXPECT_FALSE(offline);
    EXPECT_EQ(opener.opened(), "");
}

TEST_F(WebPanes, ARedirectPageAsksForItsLinkWhenItIsFirstActivated) {
    start();
    FullTaskElement resources;
    resources.linkKey = u"Resources";
    // The page is made on its own, without the launcher activating it, so the calls below are its
    // first activations.
    const auto made = tasks().shell().taskView->CreatePane(u"taskRedirectPage");
    TaskWeb& page = pane(u"taskRedirectPage");
    page.TaskObject::Attach(&resources);
    struct Watcher {
        // Cancels each navigation after noting its address, so nothing is fetched from the web.
        void note(std::u16string_view address, VARIANT_BOOL* cancel) {
            asked.push_back(toUtf8(address));
            *cancel = true;
        }
        std::vector<std::string> asked;
        WebBrowserEvent events{this, onEvent(DWebBrowserEvents2::BeforeNavigate2, &Watcher::note)};
    } watcher;
    // A second sink beside the pane's own; both hear the same browser.
    ASSERT_EQ(watcher.events.advise(&page.browser()), S_OK);

    page.OnActivate();
    // Must add nothing to the list: the first call has used up the flag that leads home.
    page.OnActivate();
    EXPECT_THAT(watcher.asked, ElementsAre(HasSubstr("&type=Resources&")));
    // The pane goes while the local task element that it was given still exists.
    tasks().shell().taskView->DestroyPane(made);
}

TEST_F(WebPanes, PagesFollowStrongContrasts) {
    // The scheme is set in the preparation step that is handed to start().
    start(u"ENU", [] { setColorScheme(ColorScheme::highContrastDark); });
    keep("home-contrast");
    const MemoryDC screen(desktop().picture());
    EXPECT_EQ(screen.GetPixel(ClientToScreen(at(kWelcome), POINT{4, 4})), RGB(0, 0, 0));
    // Put back, so that later tests do not run in high contrast.
    setColorScheme(ColorScheme::standard);
}

/// A task of a plug-in that is nothing but a page.
struct WebTask final : ComObject<IPluginWebWindow, IPluginTask, IPluginCmdTarget> {
    HRESULT SetTaskWebBrowser(IUnknown* given) override {
        browser = ComPtr(given).query<IWebBrowser2>();
        return S_OK;
    }
    HRESULT NotifyTask(TaskNotifyType type, const VARIANT&, LONG*) override {
        notifications.push_back(type);
        return S_OK;
    }
    HRESULT NotifyUIChange(UIChangeNotifyType) override { return S_OK; }
    HRESULT SetTaskID(const GUID&) override { return S_OK; }
    HRESULT ExecCmd(CmdType command, const VARIANT&, LONG* answer) override {
        *answer += command;
        return S_OK;
    }

    ComPtr<IWebBrowser2> browser;
    std::vector<TaskNotifyType> notifications;
};

struct PluginPage : WebPanes {
    void open(const std::function<void()>& prepare = {}) {
        // The plug-in's object has to be in place before the launcher starts.
        plugin[u"rip"].ownObject = task.query<IUnknown>();
        start(u"ENU", prepare);
        EXPECT_TRUE(tasks().ActivateTask(plugin[u"rip"].id));
    }
    void navigate(std::u16string_view address) {
        // Takes the way of a plug-in: the changed property reaches TaskWeb::OnPropChange(), which
        // navigates.
        tasks().GetCurrentTaskUI()->SetPropertyString(TPST_NavigateToURL, address);
        desktop().passTime(1);
    }
    // Relies on the order in which TaskWeb::OnCreate() makes the children: first the browser's
    // host, then the label.
    HWND label() const { return GetNextSibling(GetFirstChild(at(u"taskWeb"))); }

    const ComPtr<WebTask> task = makeObject<WebTask>();
};

TEST_F(PluginPage, HearsOfItsLifeAndAnswersCommands) {
    open();
    EXPECT_EQ(task->browser.get(), &pane(u"taskWeb").browser());
    // The 100 goes in as the first answer, and the plug-in adds the command to it.
    EXPECT_EQ(tasks().sendCommand(CT_New, {}, 100), 100 + CT_New);
    select(plugin[u"burn"].id);
    // Selecting another task has only deactivated the page; the end of the launcher destroys its
    // window and brings TNT_UnloadTask.
    launcher.reset();
    EXPECT_THAT(task->notifications,
                ElementsAre(TNT_LoadTask, TNT_Activate, TNT_Deactivate, TNT_UnloadTask));
}

TEST_F(PluginPage, ThreeFailuresShowTheOfflinePageAndTheFourthDoesNot) {
    open();
    // Failures one to three find a count of 0, 1 and 2 and are replaced. The fourth finds 3 and
    // resets it, so the fifth is replaced again.
    for (const bool replaced : {true, true, true, false, true}) {
        // A good page before each failure shows that success does not reset the count, and gives
        // the fourth failure a known page to stay on.
        navigate(launcher->config().localPage(u"welcome_offline.htm"));
        navigate(u"ftp://www.zembo.example/");
        EXPECT_THAT(location(u"taskWeb"),
                    EndsWith(replaced ? "\\err_not_connected.htm" : "welcome_offline.htm"));
    }
    EXPECT_FALSE(IsWindowVisible(label()));
    keep("offline");
}

TEST_F(PluginPage, WithoutTheOfflinePageItGoesOnLoading) {
    // With the setting on, the posted failure leads nowhere, so the label stays and its timer runs
    // on.
    open([] { writeSetting(setting::kDisableOfflinePage, true); });
    navigate(u"ftp://www.zembo.example/");
    // The dots start at three, drop to none and grow again, one step per half second. Spaces fill
    // the text up to three places, so they count in the comparison.
    for (const std::u16string dots : {u"...", u"   ", u".  ", u".. ", u"..."}) {
        EXPECT_EQ(GetWindowText(label()), u"Loading" + dots);
        desktop().passTime(500);
    }
    keep("loading");
    // For a page that is missing, the browser has one of its own.
    navigate(u"C:\\nowhere.html");
    // The browser's own error page completes a navigation, and that hides the label.
    EXPECT_FALSE(IsWindowVisible(label()));
}

TEST(ShippedPages, LinkOnlyToWhatExists) {
    // The colon is shut out, so addresses with a scheme do not match and only relative links are
    // checked. The delimiter re is needed because the pattern itself contains a bracket followed
    // by a quote.
    const std::regex link(R"re(href="([^":]*)")re");
    int links = 0;
    for (const char* folder : {"Html", "Zembo Shared/9.0/Help"}) {
        for (const auto& entry :
             std::filesystem::recursive_directory_iterator(programFolder() / folder)) {
            if (!entry.is_regular_file()) continue;
            std::ifstream file(entry.path());
            const std::string page(std::istreambuf_iterator<char>(file), {});
            for (std::sregex_iterator at(page.begin(), page.end(), link), end; at != end; ++at) {
                // File names hold plain spaces: "a%20b.htm" is looked up as "a b.htm", relative to
                // the folder of the page.
                const auto target = std::regex_replace(at->str(1), std::regex("%20"), " ");
                EXPECT_TRUE(exists(entry.path().parent_path() / target)) << entry << target;
                ++links;
            }
        }
    }
    // Without this, the test would also pass if it found no links at all.
    EXPECT_GT(links, 0);
}

}  // namespace
}  // namespace tovan::launcher
