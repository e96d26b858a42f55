/*
 * Runs the application object on a desktop in memory: with a skin that fails to load, with the
 * mutex of the first instance and with a message box that names no owner. A box holds up its
 * caller until it is answered, so desktop.then() has to be given the answer beforehand.
 */
#include "launcher/skin/skin_app.h"

#include <gmock/gmock.h>

#include "launcher/skin/message_box.h"
#include "launcher/skin/xml_skin.h"
#include "launcher/testing/suite_texts.h"
#include "platform/testing/temporary_folder.h"
#include "platform/window/keys.h"
#include "platform/window/memory_desktop.h"
#include "platform/window/testing/test_window.h"

namespace tovan::launcher {
namespace {

TEST(SkinApp, SaysThatItsSkinIsMissing) {
    struct Broken : TovanSkinApp {
        Broken() : TovanSkinApp(u"Broken") {}
        bool LoadSkin() override {
            // The folder holds no package, so Load() throws and the next line is not reached. The
            // guard in InitInstance() hands the error to the reporter of the constructor, which
            // shows it in a box.
            XMLSkin(TemporaryFolder().path(u""), true).Load(u"Mavelin");
            return true;
        }
    };
    const SuiteTexts texts;
    MemoryDesktop desktop;
    Broken app;
    std::vector<std::u16string> shown;
    desktop.then([&] {
        for (HWND part = GetFirstChild(GetActiveWindow()); part; part = GetNextSibling(part)) {
            shown.push_back(GetWindowText(part));
        }
        desktop.tap(VK_RETURN);
    });
    EXPECT_FALSE(app.InitInstance());
    // 7500 is skin_error::kSkinNotLoaded.
    EXPECT_THAT(shown, testing::Contains(LoadString(7500)));
}

TEST(SkinApp, IsTheFirstInstanceOnlyOnce) {
    auto first = TovanSkinApp::CreateInstanceMutex(u"First instance");
    EXPECT_TRUE(first);
    EXPECT_FALSE(TovanSkinApp::CreateInstanceMutex(u"First instance"));
    EXPECT_TRUE(TovanSkinApp::CreateInstanceMutex(u"Another program"));
    // The name is taken only as long as its holder lives.
    first.reset();
    EXPECT_TRUE(TovanSkinApp::CreateInstanceMutex(u"First instance"));
}

TEST(SkinApp, OwnsMessageBoxesWithoutAnOwner) {
    const SuiteTexts texts;
    MemoryDesktop desktop;
    const TestWindow frame(popup({0, 0, 800, 600}));
    TovanSkinApp app(u"Test");
    app.SetMainWindow(frame);
    // Without an active window, ShowMessageBox() has to fall back on the main window set above.
    SetActiveWindow({});
    desktop.then([&] {
        EXPECT_EQ(GetOwner(GetActiveWindow()), frame.window);
        EXPECT_EQ(GetWindowText(GetActiveWindow()), u"Mavelin");
        desktop.tap(VK_RETURN);
    });
    EXPECT_EQ(ShowMessageBox(u"Go on?", MB_YESNO), IDYES);
}

}  // namespace
}  // namespace tovan::launcher
