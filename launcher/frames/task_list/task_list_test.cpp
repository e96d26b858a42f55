/*
 * Checks the task list and its narrow strip from the outside: clicks and keys go into a desktop in
 * memory, and the results are read back from window places, the focus, the current task and the
 * calls that a scripted plug-in has noted. The layout and animation tests at the top work on plain
 * numbers and need no launcher. Some tests also keep a picture, which takes no part in their
 * expectations here.
 */
#include <gmock/gmock.h>

#include "launcher/core/config/config.h"
#include "launcher/core/tasks/command_tasks.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/frames/full/suite_frame.h"
#include "launcher/frames/full/suite_view.h"
#include "launcher/frames/task_list/category_list.h"
#include "launcher/frames/task_list/task_list_view.h"
#include "launcher/frames/task_view.h"
#include "launcher/hubcontrols/hub_category.h"
#include "launcher/hubcontrols/hub_more_tab.h"
#include "launcher/testing/box_reader.h"
#include "launcher/testing/running_launcher.h"
#include "launcher/testing/scripted_plugin.h"
#include "platform/testing/colors.h"
#include "platform/testing/pictures.h"
#include "platform/testing/wait_until.h"
#include "platform/window/input.h"
#include "platform/window/paint.h"

namespace tovan::launcher {
namespace {

using testing::Contains;
using testing::HasSubstr;

TEST(CategoryLayout, ShowsThePageOfTheOpenCategory) {
    // Seven categories, each a header of 23 except the open one at index 3, which wants 60.
    const LONG heights[] = {23, 23, 23, 60, 23, 23, 23};
    struct Case {
        LONG height;
        std::size_t shown, first, end;
        std::optional<std::size_t> up, down;
    };
    // At 160 the seven fall into pages 0 to 2, 3 alone and 4 to 6. The down target is the first
    // category beyond the page, the up target the first of the page before: from page 3 up leads
    // to 0, not 2. A height of 10 holds not even a header, yet one category is shown.
    const Case cases[] = {
        {300, 3, 0, 7, {}, {}}, {160, 0, 0, 3, {}, 3}, {160, 3, 3, 4, 0, 4},
        {160, 6, 4, 7, 3, {}},  {10, 0, 0, 1, {}, 1},
    };
    for (const Case& c : cases) {
        const CategoryPage page = layOutPage(heights, c.shown, {200, c.height}, 23, {});
        EXPECT_EQ(std::tie(page.firstVisible, page.endVisible, page.upTarget, page.downTarget),
                  std::tie(c.first, c.end, c.up, c.down))
            << c.height << ' ' << c.shown;
        // The up tab takes its room only when there is something above, which moves the first
        // category from 25 to 53.
        EXPECT_EQ(page.places.front().top, c.up ? 53 : 25);
    }
    EXPECT_TRUE(layOutPage({}, 0, {200, 300}, 23, {}).places.empty());
}

TEST(CategoryLayout, EveryAnimationEndsAtItsTarget) {
    constexpr RECT kTarget{0, 100, 50, 200};
    // Category 1 is the one that opens. With a growth of 77 it starts 23 high instead of 100,
    // category 0 stands still and category 2 starts 77 higher; a growth of 0 has them all in place
    // from the start.
    for (const LONG growth : {0, 1, 9, 77}) {
        CategorySlideAnimation animation(1, growth);
        EXPECT_EQ(animation.current(0, kTarget), kTarget);
        EXPECT_EQ(animation.current(1, kTarget).height(), 100 - growth);
        EXPECT_EQ(animation.current(2, kTarget), kTarget.movedBy(0, -growth));
        // Eight steps must be enough whatever the growth.
        for (int step = 0; step < 8; ++step) animation.advance();
        EXPECT_FALSE(animation.running());
        EXPECT_EQ(animation.current(1, kTarget), kTarget);
        EXPECT_EQ(animation.alpha(1), 255);
    }
}

struct TaskListTest : testing::Test {
    SuiteFrame& frame() const { return *launcher.suite().fullFrame(); }
    TaskListView& list() const { return frame().view().taskList(); }
    HubCategory& category(std::u16string_view name) const {
        return *list().FindCategoryByName(name);
    }
    bool isCurrent(std::u16string_view task) {
        return launcher.tasks().IsCurrentTask(plugin[task].id);
    }

    /// Row -1 is the header.
    void click(HWND window, int row = -1) {
        // The header is hit at a height of 16 and row 0 one taskHeight further down, so row 1 lies
        // at twice taskHeight plus 16.
        launcher.desktop.click(
            ClientToScreen(window, {60, (row + 1) * list().style().taskHeight + 16}));
        settle();
    }
    // Gives the slide, and the work that a selection leaves for later, time to finish before the
    // next check.
    static void settle() { MessageLoop::pump(1000); }
    void keep(const std::string& name) {
        UpdateWindow(frame());
        keepPicture(launcher.desktop.picture(frame()), name);
    }

    // Declared before the launcher, so it is there when the launcher starts and goes only after
    // it.
    ScriptedPlugin plugin;
    RunningLauncher launcher;
};

TEST_F(TaskListTest, OpensOneCategoryAtATimeAndReturnsToItsLastTask) {
    HubCategory& audio = category(u"audio");
    HubCategory& copy = category(u"Copy");
    EXPECT_TRUE(category(u"Home").isExpanded());
    click(audio);
    EXPECT_FALSE(category(u"Home").isExpanded());
    EXPECT_EQ(GetPlace(audio).height(), audio.wantedHeight());
    EXPECT_GT(GetPlace(copy).top, GetPlace(audio).bottom);

    click(audio, 1);
    EXPECT_TRUE(isCurrent(u"rip"));
    click(copy);
    // The mark follows the current task, so it has left this category; the next click on the
    // header shows that the category still remembers rip.
    EXPECT_EQ(audio.GetSelectedTaskID(), std::nullopt);
    click(audio);
    EXPECT_TRUE(isCurrent(u"rip"));
    EXPECT_EQ(launcher.suite().GetStartTask(), u"Audio");
    // Activation runs while the frame is marked busy, and that state must have ended.
    EXPECT_TRUE(IsWindowEnabled(frame()));

    list().SetTaskValue(plugin[u"burn"].id, 0);
    list().SetTaskValue(plugin[u"burn"].id, 60);
    list().SetTaskMark(plugin[u"copy"].id, true);
    list().SetTaskValue(plugin[u"copy"].id, 30);
    keep("task-list");
}

TEST_F(TaskListTest, GrowsOnlyWhereAnimationsAreOn) {
    for (const auto& [animated, task, name] :
         {std::tuple(true, u"burn", u"Audio"), std::tuple(false, u"copy", u"Copy")}) {
        launcher.config().SetEnableAnimations(animated);
        ASSERT_TRUE(list().SelectTask(plugin[task].id));
        // Read without settle(), which would let the slide finish and make both cases look alike.
        // With animations on the category is still short of its full height, with them off it has
        // it at once.
        EXPECT_EQ(GetPlace(category(name)).height() < category(name).wantedHeight(), animated);
    }
}

TEST_F(TaskListTest, IsWorkedByKeyboard) {
    MemoryDesktop& desktop = launcher.desktop;
    list().FocusSelectedCategory();
    // End goes to the last row of Home, so that Down has to leave it for the next category.
    desktop.tap(VK_END);
    desktop.tap(VK_DOWN);
    ASSERT_EQ(GetFocus(), category(u"Audio"));
    desktop.tap(VK_RETURN);
    settle();
    desktop.tap(VK_DOWN);
    keep("task-list-focus");
    desktop.tap(VK_SPACE);
    EXPECT_TRUE(isCurrent(u"rip"));

    SetFocus(category(u"Audio"));
    desktop.tap(VK_TAB);
    EXPECT_EQ(GetFocus(), category(u"Copy"));
    // The way back has more stops than the way there: Audio still has the focus after the second
    // press, and Home gets it with the third.
    desktop.tap(VK_TAB, {VK_SHIFT});
    desktop.tap(VK_TAB, {VK_SHIFT});
    EXPECT_EQ(GetFocus(), category(u"Audio"));
    desktop.tap(VK_TAB, {VK_SHIFT});
    EXPECT_EQ(GetFocus(), category(u"Home"));
}

TEST_F(TaskListTest, CarriesOutACommandTaskAndKeepsTheSelection) {
    list().SelectTask(plugin[u"rip"].id);
    click(category(u"Tools"));
    const TaskElement* before = launcher.tasks().GetCurrentTaskElement();
    // Choosing by category and index refuses a command task without running it. SelectTask below
    // does run it, and also returns false, because the task does not become the current one.
    EXPECT_FALSE(list().SelectTaskInCategory(u"Tools", 0));
    EXPECT_THAT(plugin.calls, Not(Contains(HasSubstr("ExecPluginCommand"))));
    EXPECT_FALSE(list().SelectTask(*category(u"Tools").GetItemTaskID(0)));
    EXPECT_THAT(plugin.calls, Contains("ExecPluginCommand tool"));
    EXPECT_EQ(launcher.tasks().GetCurrentTaskElement(), before);
    EXPECT_GT(launcher.config().GetTaskUseCount(u"Toolstool"), 0);
}

TEST_F(TaskListTest, StartsTheProgramOfACommandTaskOrSaysThatItCannot) {
    const auto sign = launcher.folder.host() / "a sign";
    const auto program = launcher.folder.host() / "my program";
    std::filesystem::create_symlink("/usr/bin/touch", program);
    FullTaskElement task;
    task.launch = {.target = launcher.folder.path(u"missing"),
                   .parameters = u'"' + launcher.folder.path(u"a sign") + u'"',
                   .createProcess = true,
                   .minimizeAtLaunch = true};
    BoxReader boxes;
    runCommandTask(launcher.tasks(), task);
    // A failed start gives exactly one message and leaves the frame as it is, although the task
    // asks for it to be minimized.
    EXPECT_EQ(boxes.take().size(), 1u);
    EXPECT_FALSE(IsIconic(frame()));

    task.launch.target = launcher.folder.path(u"my program");
    runCommandTask(launcher.tasks(), task);
    // The program runs in a process of its own, so its file may appear some time after the call
    // returns.
    EXPECT_TRUE(waitUntil([&] { return exists(sign); }));
    EXPECT_TRUE(IsIconic(frame()));
}

TEST_F(TaskListTest, PagesAndFlashesWhatIsOutOfSight) {
    const HWND upTab = GetDlgItem(list(), HubMoreTab::kUp);
    auto& downTab = *CWindowImpl::of<HubMoreTab>(GetDlgItem(list(), HubMoreTab::kDown));
    EXPECT_FALSE(IsWindowVisible(downTab));
    // Room for Home and 50 more, which is too little for Audio, so that Audio lands behind the
    // lower tab.
    MoveWindow(list(),
               RECT::at(GetPlace(list()).origin(), {208, GetPlace(category(u"Home")).bottom + 50}));
    ASSERT_TRUE(IsWindowVisible(downTab));
    EXPECT_FALSE(IsWindowVisible(category(u"Audio")));

    // The button of a hidden category can't be seen flashing, so the tab that leads to it has to
    // flash in its place.
    launcher.tasks().news().tell(plugin[u"rip"].id, TaskNews::Kind::call);
    EXPECT_TRUE(downTab.isFlashing());
    launcher.desktop.passTime(800);
    keep("task-list-more");
    click(downTab);
    // The calling task is taken although it is the second row and has not been selected before;
    // becoming current ends the flashing of both category and tab.
    EXPECT_TRUE(isCurrent(u"rip"));
    EXPECT_FALSE(category(u"Audio").isFlashing());
    EXPECT_FALSE(downTab.isFlashing());

    click(upTab);
    EXPECT_TRUE(category(u"Home").isExpanded() && IsWindowVisible(category(u"Home")));
}

TEST_F(TaskListTest, StartsWhereTheSettingSays) {
    writeSetting(setting::kStartupTask, StringFromGUID2(plugin[u"rip"].id));
    list().SelectStartTask();
    EXPECT_TRUE(isCurrent(u"rip"));
    // A setting that names no task must lead to the first task of Home rather than to an empty
    // frame.
    writeSetting(setting::kStartupTask, u"nonsense");
    list().SelectStartTask();
    EXPECT_EQ(category(u"Home").GetSelectedTaskID(), category(u"Home").GetItemTaskID(0));
}

TEST_F(TaskListTest, TheStripOffersTheTasksInAPopUp) {
    MemoryDesktop& desktop = launcher.desktop;
    CategoryList& strip = frame().view().categoryList();
    // Unlike click() this does not settle, so the pop-up is looked at right after the press.
    const auto press = [&](HWND button) { desktop.click(ClientToScreen(button, {10, 10})); };
    const auto isOpen = [] { return IsWindowVisible(FindWindow(u"TovanCategoryPopup")); };
    const HWND narrow = *list().FindChildWindow(u"switchToCategoryList.btn");
    EXPECT_EQ(GetWindowText(narrow), u"Narrow sidebar");
    press(narrow);
    ASSERT_TRUE(IsWindowVisible(strip));
    const HWND audio = *strip.FindChildWindow(u"button1._categorybtn_");

    press(audio);
    EXPECT_TRUE(isOpen());
    desktop.tap(VK_ESCAPE);
    EXPECT_FALSE(isOpen());
    press(audio);
    desktop.click(ClientToScreen(frame(), {500, 300}));
    EXPECT_FALSE(isOpen());
    press(audio);
    // The third way out after Escape and a click beside it: the desktop asks the window to close,
    // which ends in the same dismissal.
    deliver(CloseEvent{FindWindow(u"TovanCategoryPopup")});
    desktop.passTime(1000);
    EXPECT_FALSE(isOpen());

    press(audio);
    desktop.tap(VK_UP);
    keepPicture(desktop.picture(), "category-list");
    desktop.tap(VK_RETURN);
    EXPECT_TRUE(isCurrent(u"rip"));
    EXPECT_FALSE(isOpen());
    // The pop-up never took the focus for good: after a choice it is at the button that opened it.
    EXPECT_EQ(GetFocus(), audio);

    press(audio);
    click(FindWindow(u"TovanCategoryPopup"), 0);
    EXPECT_TRUE(isCurrent(u"burn"));

    const HWND pointer = *strip.FindChildWindow(u"categoryList.simg");
    // Centres are compared, since the pointer and the button need not be of the same height.
    const LONG middle = (GetPlace(pointer).top + GetPlace(pointer).bottom) / 2;
    EXPECT_TRUE(IsWindowVisible(pointer));
    EXPECT_EQ(middle, (GetPlace(audio).top + GetPlace(audio).bottom) / 2) << "it is current";
}

TEST_F(TaskListTest, TheTaskViewGivesATaskItsTitleBarAndPassesNavigationOn) {
    TaskView& view = frame().view().taskView();
    const HWND title = *view.FindChildWindow(u"taskBarTitle.stxt");
    EXPECT_FALSE(IsWindowVisible(title));
    list().SelectTask(plugin[u"rip"].id);
    const RECT area = GetClientRect(view);
    EXPECT_TRUE(IsWindowVisible(title));
    // The task's window begins right below the title bar and leaves a margin of 2 at the sides and
    // 5 at the bottom.
    EXPECT_EQ(GetPlace(*launcher.tasks().GetTaskWindow(plugin[u"rip"].id)),
              (RECT{2, GetPlace(title).bottom, area.right - 2, area.bottom - 5}));

    view.ShowNavButtons(true);
    view.EnableBack(true);
    launcher.desktop.click(ClientToScreen(*view.FindChildWindow(u"back.btn"), {10, 10}));
    EXPECT_THAT(plugin[u"rip"].commands, Contains(CT_Back));
    EXPECT_EQ(view.CreatePane(u"nothing"), nullptr);
}

TEST(TaskListLook, CutsLongNamesAndKeepsStrongContrasts) {
    // Stands before the launcher, because the list reads its colours from the skin while it is
    // being created.
    const SchemeInForce scheme(ColorScheme::highContrastLight);
    ScriptedPlugin plugin(R"(<categories><audio type="Audio"/></categories><buttons/>
        <tasks><it string="A task whose name is much longer than its row" category="audio"/></tasks>
        <long task="it"/>)");
    plugin.texts = {u"A task whose name is much longer than its row"};
    RunningLauncher launcher;
    TaskListView& list = launcher.suite().fullFrame()->view().taskList();
    ASSERT_TRUE(list.SelectTask(plugin[u"long"].id));
    MessageLoop::pump(1000);
    keepPicture(launcher.desktop.picture(list), "task-list-contrast");
    const TaskListStyle& style = list.style();
    EXPECT_GE(contrast(style.itemTextClr, style.itemBackClr), 4.5);
    EXPECT_GE(contrast(style.itemTextSelClr, style.itemBackSelClr), 4.5);
}

}  // namespace
}  // namespace tovan::launcher
