#include "launcher/core/tasks/task_mgr.h"
#include "launcher/hubapi/hub_task_ui.h"
#include "plugins/archive/testing/all_tasks_scene.h"

namespace tovan::ferrow {
namespace {

using Files = std::set<std::string>;
using recorder::Medium;

struct PacketWriting : AllTasksScene {
    explicit PacketWriting(std::u16string language = u"ENU")
        : AllTasksScene(kZelTaskClass, std::move(language)) {}

    void insert(Medium medium) {
        launcher.insert({medium});
        settle();
    }
    void insertFormatted() {
        insert(Medium::dvdPlusRw);
        click(u"zelTask.format.button");
        ASSERT_TRUE(said({"formatted and ready"}));
    }
    HWND dropWindow() const { return control(u"zeltask.dropwnd.ctrl"); }
};

TEST_F(PacketWriting, DroppedFilesAreRecordedWhileTheWindowWaits) {
    insertFormatted();
    keep("packet-writing");
    const HWND task = GetParent(dropWindow());
    setFaults({.stallsAfter = 1});
    drop({file("a.txt", "one"), file("b.txt", "two")}, dropWindow());
    EXPECT_FALSE(IsWindowEnabled(task));
    EXPECT_EQ(pane(), DLG_Progress);
    setFaults({});

    EXPECT_EQ(finish(), DLG_None);
    EXPECT_TRUE(IsWindowEnabled(task));
    EXPECT_TRUE(said({}));
    EXPECT_EQ(filesOn(discImage()), (Files{"a.txt=one", "b.txt=two"}));

    // Formatting again would lose them; finishing does not.
    boxes.willPress({IDNO});
    click(u"zelTask.format.button");
    click(u"zelTask.makecompatible.button");
    EXPECT_TRUE(said({"erases all files", "ordinary data disc"}));
    EXPECT_EQ(filesOn(discImage()), (Files{"a.txt=one", "b.txt=two"}));
}

TEST_F(PacketWriting, ABlankDiscIsFormattedOnRequestAndGetsNoFiles) {
    insert(Medium::dvdPlusRw);
    boxes.willPress({IDNO, IDYES});
    drop({file("a.txt", "one")}, dropWindow());
    EXPECT_TRUE(said({"only after it has been formatted"}));
    EXPECT_EQ(discImage(), u"");

    drop({file("a.txt", "one")}, dropWindow());
    EXPECT_TRUE(said({"only after it has been formatted", "formatted and ready"}));
    ASSERT_NE(discImage(), u"");
    EXPECT_EQ(filesOn(discImage()), Files());
}

TEST_F(PacketWriting, ADiscThatCannotBeFormattedIsTold) {
    insert(Medium::dvdPlusR);
    click(u"zelTask.format.button");
    EXPECT_TRUE(said({"could not be formatted"}));
    EXPECT_FALSE(ui().GetBool(TPBT_Running));
}

TEST_F(PacketWriting, TheSmallWindowTakesFilesToo) {
    insertFormatted();
    ASSERT_TRUE(launcher.tasks().ActivateMiniTask(kZelTaskClass));
    settle();
    const HWND small = control(u"zelMini.dropwnd.ctrl");
    keep("packet-writing-mini", GetTopLevelWindow(small));
    drop({file("a.txt", "one")}, small);
    finish();
    EXPECT_EQ(filesOn(discImage()), Files{"a.txt=one"});
}

struct GermanPacketWriting : PacketWriting {
    GermanPacketWriting() : PacketWriting(u"DEU") {}
};

TEST_F(GermanPacketWriting, HasItsOwnWords) {
    keep("packet-writing-DEU");
    EXPECT_EQ(text(u"zelTask.format.button"), "Disc formatieren");
}

}  // namespace
}  // namespace tovan::ferrow
