/*
 * Checks the small dialogs on a desktop in memory: that templates match between languages and have
 * room for their texts, which answers the replace question gives, and how the about box is laid
 * out. Dialogs that wait for an answer are driven by steps given to desktop.then() beforehand, and
 * each such step has to close its dialog or the test would not go on.
 */
#include <gmock/gmock.h>

#include "launcher/dialogs/about_dlg.h"
#include "launcher/dialogs/dialog_templates.h"
#include "launcher/dialogs/file_replace.h"
#include "launcher/testing/dialog_scene.h"
#include "launcher/testing/suite_texts.h"
#include "platform/window/keys.h"

namespace tovan::launcher {
namespace {

// The desktop is declared first, so it exists before the texts are set up and is still there when
// they are taken down.
class SmallDialogs : public testing::Test {
  protected:
    MemoryDesktop desktop;
    SuiteTexts texts;
};

// Adds no handling of its own, so a template can be shown just as it is designed.
class BareDialog final : public CDialogImpl {
  public:
    using CDialogImpl::CDialogImpl;
};

/// What a label or a button needs for its text, with the mark of a check box or a button's margins.
SIZE neededBy(HWND control) {
    // A label wraps unless it has SS_CENTERIMAGE, which keeps a static control to one line. For
    // other controls 24 is added to the width: a button text of 60 needs 84.
    const bool isLabel = equalIgnoringCase(GetClassName(control), u"STATIC");
    const bool wraps = isLabel && !(GetWindowStyle(control) & SS_CENTERIMAGE);
    const RECT text = MemoryDC().MeasureText(GetWindowText(control), GetClientRect(control),
                                             wraps ? DT_WORDBREAK : DT_SINGLELINE);
    return {text.width() + (isLabel ? 0 : 24), text.height()};
}

TEST_F(SmallDialogs, AreTheSameInEveryLanguageAndCutNoTextOff) {
    using namespace dialog;
    // The English library is only looked up, while the German one is loaded here and therefore
    // freed at the end.
    const HMODULE english = GetModuleHandle(u"MainrENU.dll");
    const HMODULE german = LoadLibrary(u"MainrDEU.dll");
    for (const UINT id :
         {kOptions, kGeneralOptions, kAdvancedOptions, kFileList, kErase, kAbout, kDiscMatches,
          kSubmitDisc, kInternetOptions, kFileReplace, kOpenSave, kNewFolder}) {
        std::map<HMODULE, std::vector<int>> controls;
        for (const HMODULE language : {english, german}) {
            BareDialog dialog(language, id);
            ShowWindow(dialog.create({}), Show::show);
            keepDialogPicture(
                desktop, "template-" + std::to_string(id) + (language == german ? "-DEU" : "-ENU"));
            for (HWND each = GetFirstChild(dialog); each; each = GetNextSibling(each)) {
                // Recorded before the test below can skip the control, so that controls without a
                // text or a size are compared between the languages too. The lists must agree in
                // order as well, not only in their ids.
                controls[language].push_back(GetDlgCtrlID(each));
                const RECT place = GetPlace(each);
                if (place.empty() || GetWindowText(each).empty()) continue;
                SCOPED_TRACE(toUtf8(GetWindowText(each)));
                // Cutting the place down to the client area changes nothing only if the control
                // lies wholly inside.
                EXPECT_EQ(place.intersected(GetClientRect(dialog)), place);
                EXPECT_LE(neededBy(each).cx, place.width());
                EXPECT_LE(neededBy(each).cy, place.height());
            }
        }
        EXPECT_EQ(controls[german], controls[english]) << id;
    }
    FreeLibrary(german);
}

TEST_F(SmallDialogs, NothingButItsButtonReplacesAFile) {
    // Only a click on 142 or 143 may lead to a replacement. Enter means No, and even a bare IDOK
    // command, which no listed button stands for, has to count as Cancel.
    const std::pair<std::function<void()>, ReturnType> ways[] = {
        {[&] { clickOn(desktop, control(142)); }, RT_Yes},
        {[&] { clickOn(desktop, control(143)); }, RT_YesToAll},
        {[&] { desktop.tap(VK_RETURN); }, RT_No},
        {[&] { desktop.tap(VK_ESCAPE); }, RT_Cancel},
        {[&] { SendMessage(GetActiveWindow(), WM_COMMAND, IDOK); }, RT_Cancel},
    };
    for (const auto& [way, answer] : ways) {
        // Given before ask(), which returns only when the dialog has been answered.
        desktop.then([&, way = way] {
            keepDialogPicture(desktop, "replace");
            way();
        });
        EXPECT_EQ(FileReplace({.text = u"“Notes & more.txt” already exists. Replace it?"}).ask({}),
                  answer);
    }
}

TEST_F(SmallDialogs, ButtonsOfTheReplaceQuestionCloseUpToTheRight) {
    desktop.then([&] {
        EXPECT_EQ(GetWindowText(GetActiveWindow()), u"File");
        // Without Cancel, control 139 takes over its place, and 142 follows with a gap below 16,
        // so that the hidden 143 leaves no hole between them. A hidden control still has a place
        // to compare with.
        EXPECT_EQ(GetPlace(control(139)), GetPlace(control(IDCANCEL)));
        EXPECT_LT(GetPlace(control(139)).left - GetPlace(control(142)).right, 16);
        EXPECT_FALSE(IsWindowVisible(control(143)));
        clickOn(desktop, control(142));
    });
    EXPECT_EQ(FileReplace({.titleId = 1188, .showApplyAll = false, .showCancel = false}).ask({}),
              RT_Yes);
}

TEST_F(SmallDialogs, TheAboutBoxShowsItsTextBelowThePictureAndKeepsTheCredits) {
    AboutDlg about;
    about.SetText(u"Mavelin\r\nVersion 3.3\r\n\r\nComponent: Audio");
    std::u16string credits;
    desktop.then([&] {
        keepDialogPicture(desktop, "about");
        // The dialog is as wide as its picture and the text begins at the picture's lower edge, so
        // 440 and 112 are the size of the picture.
        EXPECT_EQ(GetClientRect(about).right, 440);
        EXPECT_EQ(GetPlace(control(137)).top, 112);
        // These steps must be given before the double click is sent, because SendMessage() comes
        // back only after the credits box has closed. The Escape in here closes the credits, and
        // the one after the message closes the first box.
        desktop.then([&] {
            credits = GetWindowText(control(137));
            desktop.tap(VK_ESCAPE);
        });
        SendMessage(about, WM_LBUTTONDBLCLK, MK_CONTROL);
        desktop.tap(VK_ESCAPE);
    });
    EXPECT_EQ(about.DoModal({}), IDCANCEL);
    // The role, the dash and the line end show that credits() has split an entry and put it
    // together again.
    EXPECT_THAT(toUtf8(credits), testing::HasSubstr("Recording - libburn\r\n"));
}

}  // namespace
}  // namespace tovan::launcher
