#include <gmock/gmock.h>

#include "launcher/controls/timecode/timecode_edit.h"
#include "launcher/controls/timecode/timecode_text.h"
#include "launcher/foundation/seconds_arithmetic.h"
#include "launcher/skin/drag_data.h"
#include "launcher/testing/control_scene.h"

namespace tovan::launcher {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Key;

constexpr UINT kChanged = CTimeCodeEditCtrl::kValueChanged;

struct TimecodeScene : ControlScene {
    TimecodeScene()
        : ControlScene(
              "<timeCodeEditCtrl id='it' style='0x10' allowDragDrop='true' width='160' "
              "height='30'/>"
              "<pushButton id='next' tabstop='true' offsetLeft='200' width='9' height='9'/>"
              "<timecodeStaticText id='text' XMLString='00:00:02:00' offsetTop='100' width='160' "
              "height='30'/>") {
        edit.SetValue(Seconds(3661), TC_25);
        SetFocus(edit);
    }
    void tab(int times) {
        while (times-- > 0) desktop.tap(VK_TAB);
    }
    CTimeCodeEditCtrl& edit = get<CTimeCodeEditCtrl>();
};

TEST(TimecodeEdit, CorrectsAFieldAndTellsOnceWhenItIsLeft) {
    TimecodeScene scene;
    EXPECT_THAT(scene.edit.GetFields(), ElementsAre(1, 1, 1, 0));
    EXPECT_EQ(GetWindowText(GetFocus()), u"01");
    scene.tab(3);
    scene.desktop.type(u"30");
    EXPECT_EQ(GetFocus(), scene.frame[u"next"]);
    EXPECT_EQ(scene.desktop.beeps(), 1);
    EXPECT_THAT(scene.edit.GetFields(), ElementsAre(1, 1, 1, 24));
    EXPECT_THAT(scene.parent.heard(), ElementsAre(Key(kChanged)));
    EXPECT_NEAR(scene.edit.GetValue().GetSeconds(), 3661.96, 5e-6);

    scene.tab(5);
    EXPECT_EQ(GetFocus(), scene.frame[u"next"]);
    EXPECT_THAT(scene.parent.heard(), IsEmpty());
}

TEST(TimecodeEdit, CountsByArrowKeysAndTellsAtEnter) {
    TimecodeScene scene;
    scene.desktop.tap(VK_UP);
    EXPECT_EQ(GetWindowText(GetFocus()), u"02");
    scene.tab(1);
    EXPECT_THAT(scene.parent.heard(), IsEmpty());
    scene.desktop.type(u"7");
    scene.desktop.tap(VK_RETURN);
    EXPECT_THAT(scene.parent.heard(), ElementsAre(Key(kChanged)));
    EXPECT_THAT(scene.edit.GetFields(), ElementsAre(2, 7, 1, 0));
    scene.tab(3);
    EXPECT_THAT(scene.parent.heard(), IsEmpty());
}

TEST(TimecodeEdit, KeepsItsTimeInAnotherMode) {
    TimecodeScene scene;
    scene.edit.SetFields({0, 0, 1, 20});
    scene.edit.SetMode(TC_30);
    EXPECT_THAT(scene.edit.GetFields(), ElementsAre(0, 0, 1, 24));
}

TEST(TimecodeEdit, ShowsNoTimeBeforeZeroAsOneAfterIt) {
    TimecodeScene scene;
    scene.edit.SetValue(Seconds(-3661));
    EXPECT_EQ(GetWindowText(GetFocus()), u"");
}

TEST(TimecodeEdit, RefusesWhatIsNoTime) {
    TimecodeScene scene;
    const std::u16string files[] = {u"C:\\a.wav"};
    Drag ofFiles(makeDataObject({}, files), DROPEFFECT_COPY);
    EXPECT_EQ(ofFiles.move({3, 3}, 0), DROPEFFECT_NONE);
    EXPECT_EQ(ofFiles.move({4, 3}, 0), DROPEFFECT_NONE);
    Drag ofWords(makeDataObject(u"soon", {}), DROPEFFECT_COPY);
    EXPECT_EQ(ofWords.move({3, 3}, 0), DROPEFFECT_COPY);
    EXPECT_EQ(ofWords.drop({3, 3}, 0), DROPEFFECT_NONE);
    EXPECT_THAT(scene.edit.GetFields(), ElementsAre(1, 1, 1, 0));
    EXPECT_THAT(scene.parent.heard(), IsEmpty());
}

TEST(TimecodeText, IsDraggedIntoAnEditControl) {
    TimecodeScene scene;
    scene.desktop.then([&] {
        scene.desktop.moveMouse({3, 3});
        scene.desktop.release();
    });
    scene.drag({10, 110}, {40, 110});
    EXPECT_THAT(scene.edit.GetFields(), ElementsAre(0, 0, 2, 0));
    EXPECT_THAT(scene.parent.heard(), ElementsAre(Key(kChanged)));
}

TEST(TimecodeText, HandsItsTimeOverAtADoubleClick) {
    TimecodeScene scene;
    std::vector<double> times;
    scene.parent.answers = [&](const MSG& message) {
        if (message.message == TovanTimecodeStaticText::kTimeChosen)
            times.push_back(takeValue(static_cast<LPARAM>(message.wparam)));
        return passOn();
    };
    scene.desktop.doubleClick({10, 110});
    SetWindowText(scene.frame[u"text"], u"soon");
    scene.desktop.doubleClick({90, 110});
    EXPECT_THAT(times, ElementsAre(Seconds(u"00:00:02:00", TC_30).GetSeconds()));
    EXPECT_EQ(scene.desktop.beeps(), 1);
}

TEST(TimecodeText, HandsItsTimeOverByKeyboardIfItIsATabStop) {
    ControlScene scene(
        "<pushButton id='first' tabstop='true'/><timecodeStaticText style='0x10000' "
        "XMLString='00:00:00:00' width='160' height='30'/>");
    int times = 0;
    scene.parent.answers = [&](const MSG& message) {
        if (message.message == TovanTimecodeStaticText::kTimeChosen)
            times += takeValue(static_cast<LPARAM>(message.wparam)) == 0;
        return passOn();
    };
    SetFocus(scene.frame[u"first"]);
    scene.desktop.tap(VK_TAB);
    scene.desktop.tap(VK_SPACE);
    EXPECT_EQ(times, 1);
}

TEST(SecondsArithmetic, KeepsTheLeftTolerance) {
    const Seconds sum = Seconds(10, 0.5) + Seconds(2, 0.01);
    EXPECT_EQ(sum.GetSeconds(), 12);
    EXPECT_EQ(sum.tolerance(), 0.5);
}

}  // namespace
}  // namespace tovan::launcher
