#include <gmock/gmock.h>

#include "launcher/core/plugins/plugin.h"
#include "launcher/core/plugins/plugin_skin.h"
#include "launcher/core/testing/bare_launcher.h"
#include "launcher/skin/color_element.h"
#include "platform/window/testing/test_window.h"

namespace tovan::launcher {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class PluginLoading : public testing::Test {
  protected:
    ~PluginLoading() override {
        RegistryKey::open(Hive::localMachine, uR"(SOFTWARE\Zembo)").deleteTree(u"Mavelin33");
    }

    static void enter(std::u16string_view key, std::u16string_view name, const auto& value) {
        const std::u16string path = uR"(SOFTWARE\Zembo\Mavelin33\)" + std::u16string(key);
        ASSERT_TRUE(RegistryKey::create(Hive::localMachine, path).set(name, value));
    }

    /// A skin-only plug-in "Links" with the tasks "open", "run", "hidden" and "lost".
    void enterLauncherPlugin() {
        writeZip(folder.host() / "Links.skn", {{"Skin.xml", R"(
            <TovanSkinDefinition>
              <categories><tools type="Tools"/></categories>
              <tasks><link category="tools"/></tasks>
              <open cmdTask="link"/> <run cmdTask="link"/>
              <hidden cmdTask="link"/> <lost cmdTask="link"/>
            </TovanSkinDefinition>)"}});
        enter(u"Plugins", u"Links", u"");
        enter(u"Launchers\\Links", u"SkinPath", folder.path(u"Links.skn"));
        for (const std::u16string task : {u"open", u"run", u"hidden"}) {
            enter(u"Launchers\\Links\\" + task, u"ProcessCreate", u"C:\\tool");
            enter(u"Launchers\\Links\\" + task, u"RestoreAtClose", DWORD{1});
        }
        enter(u"Launchers\\Links\\open", u"ShellExecute", u"C:\\page.htm");
        enter(u"Launchers\\Links\\hidden", u"HideTask", DWORD{1});
        enter(u"Launchers\\Links\\lost", u"ProcessCreateUsingAppPaths", u"missing.exe");
    }

    MemoryDesktop desktop;
    TemporaryFolder folder;
};

TEST_F(PluginLoading, GoesThroughTheListAndCallsAPluginInOrder) {
    enterLauncherPlugin();
    enter(u"Plugins", u"No.Such", u"");
    ScriptedPlugin plugin;
    constexpr UINT kProgress = WM_USER + 1;
    std::vector<std::pair<std::u16string, LPARAM>> progress;
    TestWindow splash(popup({0, 0, 10, 10}), [&](const MSG& m) {
        if (m.message == kProgress) {
            progress.emplace_back(BSTR::read(reinterpret_cast<char16_t*>(m.wparam)), m.lparam);
        }
        return passOn();
    });
    const BareLauncher launcher(splash, kProgress);

    EXPECT_THAT(progress, ElementsAre(testing::Pair(u"Scripted", MAKELONG(3, 3))));
    EXPECT_THAT(plugin.calls,
                testing::ElementsAreArray(
                    {"SetHubApp", "GetPluginInfo", "InitInstance ENU", "GetSkinInfo", "GetMap 0",
                     "GetMap 1", "GetMap 2", "QueryLoadTask burn", "GetTaskID burn",
                     "QueryLoadTask rip", "GetTaskID rip", "QueryLoadTask copy", "GetTaskID copy",
                     "QueryLoadTask tool", "GetOptionsWindowCount"}));
    EXPECT_EQ(launcher.tasks->plugins().all().size(), 2U);
    EXPECT_THAT(launcher.log(), HasSubstr("Plugin No.Such was not loaded."));
    EXPECT_THAT(launcher.log(), HasSubstr("Plugin Scripted was loaded."));
}

TEST_F(PluginLoading, FindsTheProgramOfEachLauncherTask) {
    enterLauncherPlugin();
    const BareLauncher launcher;
    const Plugin* const links = launcher.tasks->plugins().FindByRegistryName(u"LINKS");
    ASSERT_TRUE(links);
    ASSERT_EQ(links->tasks().size(), 2U);

    // All of them name one definition, and each keeps what is its own.
    const FullTaskElement& open = *links->FindTaskByWindowName(u"open");
    const FullTaskElement& run = *links->FindTaskByWindowName(u"run");
    EXPECT_NE(open.guid, run.guid);
    EXPECT_EQ(open.launch.target, u"C:\\page.htm");
    EXPECT_FALSE(open.launch.createProcess || open.launch.restoreAtClose);
    EXPECT_EQ(run.launch.target, u"C:\\tool");
    EXPECT_TRUE(run.launch.createProcess && run.launch.restoreAtClose);
    EXPECT_THAT(launcher.log(),
                HasSubstr("Could not resolve command line target. Unloading task lost."));
}

TEST_F(PluginLoading, EndsOnceWhatItLeavesOut) {
    const struct {
        std::string_view skin;
        VARIANT_BOOL initOk;
        std::string logged;
    } cases[] = {
        {ScriptedPlugin::kSkin, VARIANT_BOOL(std::int16_t{1}), "Plugin elected to not load"},
        {"<broken", true, "Error reading or loading plugin skin file for {5C21"},
        {"<a task='none'/>", true, "Error in skin file for none task!"},
        {"<tasks><t string='Burn' category='none'/></tasks><a task='t'/>", true,
         "Task \"Burn\" does not have an assocated category!"},
        {"<categories><c tooltip='gone'/></categories><tasks><t category='c'/></tasks><a "
         "task='t'/>",
         true, "All tasks failed to load."},
        {"<categories><c/></categories><tasks><t category='c' priority='x'/></tasks><a task='t'/>",
         true, "Error in skin file for t task!"},
    };
    for (const auto& [skin, initOk, logged] : cases) {
        ScriptedPlugin plugin(skin);
        plugin.initOk = initOk;
        {
            const BareLauncher launcher;
            EXPECT_TRUE(launcher.tasks->plugins().all().empty()) << logged;
            EXPECT_THAT(launcher.log(), HasSubstr(logged));
            EXPECT_EQ(plugin.calls.back(), "ExitInstance");
        }
        EXPECT_EQ(std::ranges::count(plugin.calls, "ExitInstance"), 1) << logged;
    }
}

TEST_F(PluginLoading, ReadsDefinitionsWithTheirDefaults) {
    ScriptedPlugin plugin(R"(
        <colors><red.eclr red="255" green="0" blue="0" alpha="128"/></colors>
        <categories>
          <own type="Audio" menuString="&amp;Sound (F2) "/> <plain type="Video"/>
        </categories>
        <tasks>
          <one category="plain"/>
          <one string="Burn" category="own" priority="5"/>
          <two string="gone" category="plain" addQuickLink="false" linkText="Rip"/>
        </tasks>
        <miniTasks>
          <red button="b" fullTask="a" color="red.eclr" template="DISCTASK"/>
          <pale button="b" fullTask="b" color="gone.eclr"/>
          <buttonless fullTask="a"/> <stray button="b" fullTask="A"/>
        </miniTasks>
        <a task="one" miniTask="red"/> <b task="two" miniTask="pale"><image/></b>
        <c miniTask="buttonless"/> <d miniTask="stray"/>)");
    plugin.texts.push_back(u"&Sound (F2) ");
    const BareLauncher launcher;
    const FullTaskElement& a = *launcher.tasks->GetFullTaskElement(plugin[u"a"].id);
    const FullTaskElement& b = *launcher.tasks->GetFullTaskElement(plugin[u"b"].id);

    EXPECT_EQ(std::tie(a.priority, a.longName, a.linkText), std::tuple(105, u"Burn", u"Burn"));
    EXPECT_EQ(std::tie(b.priority, b.displayName, b.linkText), std::tuple(100, u"", u""));
    EXPECT_TRUE(a.categoryBackground && !b.categoryBackground);
    EXPECT_EQ(a.category->GetDisplayString(), u"Sound");
    EXPECT_EQ(b.category->GetDisplayString(), u"Video");
    EXPECT_EQ(b.category->GetColor(), RGB(1, 2, 3));
    EXPECT_FALSE(b.category->GetIcon());

    EXPECT_EQ(launcher.tasks->plugins().all()[0]->miniTasks().size(), 2U);
    EXPECT_EQ(a.miniTask->color, RGB(255, 0, 0));
    EXPECT_FALSE(a.miniTask->isDiscTask);
    EXPECT_EQ(b.miniTask->color, 0U);

    EXPECT_EQ(a.skin->GetColor(u"plugin.back.eclr")->rgb(), RGB(1, 2, 3));
    EXPECT_THROW(a.skin->GetColor(u"none.eclr"), _com_error);
    EXPECT_THAT(launcher.log(),
                testing::ContainsRegex("Could not load Color none.eclr in .* and no default in"));
}

TEST_F(PluginLoading, PutsOptionPagesIntoTheirCategoriesAndPassesRequestsOn) {
    ScriptedPlugin plugin;
    plugin.optionPages = {{u"burn", 1}, {u"nowhere", 9}, {u"Audio", 5}, {u"rip", 1}};
    const BareLauncher launcher;
    TaskMgr& tasks = *launcher.tasks;
    std::vector<LONG> pages;
    for (const auto* page : tasks.FindCategoryTasks(u"Audio")->optionPages) {
        pages.push_back(page->dialogId);
    }
    EXPECT_THAT(pages, ElementsAre(3, 1, 4));

    plugin.calls.clear();
    tasks.SetLong(prop::kOptionPageId, 3);
    tasks.SetBool(prop::kSaveOptions, true);
    tasks.SetString(prop::kCommandTask, u"tool");
    using enum PluginRequest;
    for (const auto request : {initOptionPage, closeOptionPage, executeCommandTask}) {
        tasks.NotifyPlugin(plugin.registryName(), request);
    }
    EXPECT_THAT(plugin.calls,
                ElementsAre("InitOptionDlg 3", "CloseOptionDlg 3 save", "ExecPluginCommand tool"));
}

}  // namespace
}  // namespace tovan::launcher
