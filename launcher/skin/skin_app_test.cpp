#include "launcher/skin/skin_app.h"

#include <gtest/gtest.h>

#include "launcher/skin/message_box.h"
#include "launcher/testing/suite_texts.h"
#include "platform/window/error_guard.h"
#include "platform/window/keys.h"
#include "platform/window/memory_desktop.h"
#include "platform/window/testing/test_window.h"

namespace tovan::launcher {
namespace {

TEST(SkinApp, ReportsWhatKeepsItFromStarting) {
    struct Broken : TovanSkinApp {
        Broken() : TovanSkinApp(u"Broken") {}
        bool LoadSkin() override { throw std::runtime_error("no skin"); }
    } app;
    std::u16string reported;
    setErrorReporter([&](const std::exception_ptr& error) { reported = errorText(error); });
    EXPECT_FALSE(app.InitInstance());
    EXPECT_EQ(reported, u"no skin");
    EXPECT_EQ(&GetSkinApp(), &app);
}

TEST(SkinApp, IsTheFirstInstanceOnlyOnce) {
    auto first = TovanSkinApp::CreateInstanceMutex(u"First instance");
    EXPECT_TRUE(first);
    EXPECT_FALSE(TovanSkinApp::CreateInstanceMutex(u"First instance"));
    EXPECT_TRUE(TovanSkinApp::CreateInstanceMutex(u"Another program"));
    first.reset();
    EXPECT_TRUE(TovanSkinApp::CreateInstanceMutex(u"First instance"));
}

TEST(SkinApp, OwnsMessageBoxesWithoutAnOwner) {
    const SuiteTexts texts;
    MemoryDesktop desktop;
    const TestWindow frame(popup({0, 0, 800, 600}));
    TovanSkinApp app(u"Test");
    app.SetMainWindow(frame);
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
