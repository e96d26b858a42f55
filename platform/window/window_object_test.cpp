/*
 * Tests how objects get in front of a window, answer for it and leave again, including objects
 * that are deleted while one of their messages is handled. The test object adds one to whatever
 * the procedure behind it answers, so a reply shows how many objects it has passed. A count of
 * living objects shows whether each was destroyed.
 */
#include "platform/window/window_object.h"

#include <gmock/gmock.h>

#include "platform/window/testing/test_window.h"

namespace tovan {
namespace {

constexpr UINT WM_ASK = WM_USER + 1;
constexpr UINT WM_END_OBJECT = WM_USER + 2;

// Shared by all tests here, so each must leave it at 0 for the next.
int living = 0;

class Object : public CWindowImpl {
  public:
    Object() { ++living; }
    ~Object() override { --living; }

    std::vector<int> commands;

  private:
    const MessageMap& messages() const override {
        static const MessageMap map{
            onMessage(WM_ASK, &Object::ask),
            onMessage(WM_END_OBJECT, &Object::end),
            onReflected<WM_COMMAND>(&Object::command),
        };
        return map;
    }
    LRESULT ask() { return 1 + callReplaced(); }
    void end() { delete this; }
    Answer command(int id, int code, HWND) {
        commands.push_back(id);
        // The id is noted either way; a code other than 0 leaves the answer to the default.
        return code ? passOn() : Answer(5);
    }
};

TEST(WindowObject, StandsInFrontOfAWindowAndGivesItBack) {
    TestWindow window(popup({0, 0, 10, 10}),
                      [](const MSG& m) { return m.message == WM_ASK ? Answer(10) : passOn(); });
    Object object;
    EXPECT_TRUE(object.subclass(window));
    // The window's own 10, plus one from the object.
    EXPECT_EQ(SendMessage(window, WM_ASK), 11);
    EXPECT_EQ(CWindowImpl::of<Object>(window), &object);
    {
        Object above;
        above.subclass(window);
        // Two objects in a row: 10 + 1 + 1.
        EXPECT_EQ(SendMessage(window, WM_ASK), 12);
        // Not while another one stands in front of it.
        EXPECT_FALSE(object.unsubclass());
    }
    // This works now because the destructor of the upper object has put this one back in front.
    EXPECT_EQ(object.unsubclass(), window);
    EXPECT_EQ(SendMessage(window, WM_ASK), 10);
}

TEST(WindowObject, IsMadeByItsWindowAndGoesWithIt) {
    // Static, because the registered class goes on pointing to it after this test.
    static ObjectMaker<Object> maker;
    WNDCLASSEX kind{.className = u"Makes objects", .procedure = &maker};
    RegisterClassEx(kind);
    const HWND window = CreateWindowEx({.className = kind.className, .style = WS_POPUP});
    EXPECT_EQ(living, 1);
    // The default procedure answers 0, to which the object adds one.
    EXPECT_EQ(SendMessage(window, WM_ASK), 1);
    DestroyWindow(window);
    EXPECT_EQ(living, 0);
}

TEST(WindowObject, MayEndInTheMiddleOfAMessage) {
    TestWindow frame(popup({0, 0, 10, 10}));
    auto* object = new Object;
    const HWND window = object->create({.parent = frame});
    // The handler deletes the object, whose destructor destroys the window, all before this call
    // returns.
    SendMessage(window, WM_END_OBJECT);
    EXPECT_FALSE(IsWindow(window));
    EXPECT_EQ(living, 0);

    // By the procedure that it has replaced, as a plug-in's page ends with its dialog.
    auto above = std::make_unique<Object>();
    TestWindow below(popup({0, 0, 10, 10}), [&](const MSG& m) {
        // The object is deleted while its own handle() waits for this procedure, so handle() must
        // not touch it afterwards.
        if (m.message == WM_NCDESTROY) above.reset();
        return passOn();
    });
    above->subclass(below);
    DestroyWindow(below);
    EXPECT_EQ(living, 0);
}

class Reflecting : public CWindowImpl {
  private:
    DWORD defaultStyle() const override { return WS_POPUP; }
    const MessageMap& messages() const override {
        static const MessageMap map{reflectNotifications()};
        return map;
    }
};

TEST(Reflection, BringsNotificationsBackToTheirControl) {
    Reflecting parent;
    parent.create({});
    Object control;
    control.create({.parent = parent});
    // A notification names its sender by the handle in lparam, which is how the parent finds the
    // control.
    const LPARAM sender = control.hwnd().lparam();
    EXPECT_EQ(SendMessage(parent, WM_COMMAND, 3, sender), 5);
    // What the control leaves is answered by its default, under the number that the parent got.
    EXPECT_EQ(SendMessage(parent, WM_COMMAND, MAKELONG(4, 1), sender), 0);
    EXPECT_THAT(control.commands, testing::ElementsAre(3, 4));
    MemoryDC dc(SIZE{1, 1});
    // Asking the parent for a colour must give the same brush as asking the control itself.
    EXPECT_EQ(SendMessage(parent, WM_CTLCOLORSTATIC, dc.handle().wparam(), sender),
              SendMessage(control, WM_CTLCOLORSTATIC, dc.handle().wparam(), sender));
}

}  // namespace
}  // namespace tovan
