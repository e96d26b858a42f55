/*
 * Runs the display-sample program against a real X server and checks what it shows, what it asks
 * of other clients and how it ends. The parameterised test plays the same steps first on a
 * MemoryDesktop, whose pictures then serve as the expected ones. Other tests connect through xcb
 * and play a compositor, a clipboard owner or a window manager. There the order matters: the
 * server is up first, then the role is taken and confirmed by a round trip, and only then does the
 * sample start, so that it finds the role filled from its first request on.
 */
#include <gmock/gmock.h>
#include <xcb/shape.h>

#include "platform/base/path_text.h"
#include "platform/display/testing/sample_frame.h"
#include "platform/display/testing/x_server.h"
#include "platform/drawing/color.h"
#include "platform/system/modules.h"
#include "platform/system/processes.h"
#include "platform/window/memory_desktop.h"
#include "platform/window/message_loop.h"

namespace tovan::display {
namespace {

/// What a person does, on the desktop in memory and on a real display.
struct Step {
    const char* name;
    std::function<void(MemoryDesktop&)> inMemory;
    // The same act in the words that XServer::use takes. Whoever changes one of the two has to
    // change the other, or the pictures no longer agree.
    const char* onDisplay;
};

// Each step starts from what the one before has left, so their order counts. The picture after
// step i is expected[i + 1], as expected[0] is taken before any of them.
const Step kSteps[] = {
    {"click and type",
     [](MemoryDesktop& screen) {
         screen.click({300, 200});
         screen.type(u"Hi!");
     },
     "mousemove 300 200 click 1 type Hi!"},
    {"open the menu",
     [](MemoryDesktop& screen) {
         screen.click({330, 180}, MouseButton::right);
     },
     "mousemove 330 180 click 3"},
    {"close it by a click beside the program",
     [](MemoryDesktop& screen) {
         screen.click({500, 350});
     },
     "mousemove 500 350 click 1"},
    {"drag the frame",
     [](MemoryDesktop& screen) {
         screen.moveMouse({200, 92});
         // Handed over before the button goes down, so that the move and the release are there for
         // the drag that press() begins. The frame goes 40 to the left and 32 up.
         screen.then([&] {
             screen.moveMouse({160, 60});
             screen.release();
         });
         screen.press();
     },
     "mousemove 200 92 mousedown 1 mousemove 160 60 mouseup 1"},
};

// The sample has to lie in the same folder as this test's own program.
Process startSample() {
    return CreateProcess(joinPath(parentFolder(GetModuleFileName()), u"display-sample"), {});
}

// The parameter is the scale, given alike to the desktop in memory and to the X server.
struct Display : testing::TestWithParam<double> {};

TEST_P(Display, ShowsAndAnswersLikeTheDesktopInMemory) {
    constexpr SIZE kSize{600, 400};
    // As the X server has it.
    setSysColor(SysColor::background, RGB(0, 0, 0));
    std::vector<Bitmap> expected;
    {
        // Lives only in this block: desktop and frame are gone before the real server starts.
        MemoryDesktop screen(kSize, GetParam());
        const SampleFrame frame;
        // Handles the messages that wait since the frame was made, before the first picture is
        // taken.
        MessageLoop::pump(0);
        expected.push_back(screen.picture());
        for (const Step& step : kSteps) {
            step.inMemory(screen);
            expected.push_back(screen.picture());
        }
    }

    const XServer server(kSize, GetParam());
    const Process sample = startSample();
    // No input goes out before the sample shows its first picture, as there might be no window yet
    // to receive it.
    ASSERT_TRUE(server.comesToShow(expected[0]));
    for (std::size_t i = 0; i < std::size(kSteps); ++i) {
        server.use(kSteps[i].onDisplay);
        // Waits for each picture before the next step. The first that does not come ends the test,
        // since all later ones build on it.
        ASSERT_TRUE(server.comesToShow(expected[i + 1])) << kSteps[i].name;
    }
    server.use("key Escape");
    sample.wait();
    // The sample ends with 0 when its display goes away, as a test below expects, so 7 tells an
    // end by the key from that one.
    EXPECT_EQ(sample.exitCode(), 7);
}

// Names must be unique within a suite: a third scale would need a name of its own here.
INSTANTIATE_TEST_SUITE_P(AtScale, Display, testing::Values(1, 1.25),
                         [](const auto& scale) { return scale.param == 1 ? "Plain" : "Fraction"; });

// Replies and events of xcb are allocated with malloc and belong to the caller. A null one stays
// null, which the loops below take as their end.
template <class Reply>
std::unique_ptr<Reply, decltype(&std::free)> own(Reply* reply) {
    return {reply, &std::free};
}

TEST(Displays, ThatComposeWindowsFindNoShapeToCutThemTo) {
    const XServer server({600, 400}, 1);
    const std::unique_ptr<xcb_connection_t, decltype(&xcb_disconnect)> connection(
        xcb_connect(nullptr, nullptr), &xcb_disconnect);
    xcb_connection_t* const compositor = connection.get();
    const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(compositor)).data->root;
    const xcb_window_t sign = xcb_generate_id(compositor);
    xcb_create_window(compositor, 0, sign, root, 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY,
                      XCB_COPY_FROM_PARENT, 0, nullptr);
    // Whoever owns this selection counts as the compositor of screen 0. Owning it is enough for
    // the sample; nothing is composed here.
    constexpr std::string_view kName = "_NET_WM_CM_S0";
    const auto name = own(xcb_intern_atom_reply(
        compositor, xcb_intern_atom(compositor, false, kName.size(), kName.data()), nullptr));
    xcb_set_selection_owner(compositor, sign, name->atom, XCB_CURRENT_TIME);
    // Moves the mouse there and asks the server which child of the root is under it, XCB_NONE for
    // the bare root. The answer respects the shape that a window has for input, not only its
    // rectangle.
    const auto windowAt = [&](POINT at) {
        server.use("mousemove " + std::to_string(at.x) + " " + std::to_string(at.y));
        return own(xcb_query_pointer_reply(compositor, xcb_query_pointer(compositor, root),
                                           nullptr))
            ->child;
    };
    // Answered once the server knows of the compositor.
    windowAt({});

    const Process sample = startSample();
    ASSERT_TRUE(server.comesToPaint({300, 200}));
    const xcb_window_t frame = windowAt({300, 200});
    ASSERT_NE(frame, XCB_NONE);
    const auto shape = own(xcb_shape_query_extents_reply(
        compositor, xcb_shape_query_extents(compositor, frame), nullptr));
    // Set if a client has given the window a bounding shape, which would cut off its picture too.
    EXPECT_FALSE(shape->bounding_shaped);
    // Its corners are round for the mouse all the same.
    EXPECT_EQ(windowAt(SampleFrame::kPlace.origin()), XCB_NONE);
    server.use("mousemove 300 200 click 1 key Escape");
    sample.wait();
}

TEST(Displays, LeaveTheOwnerOfTheClipboardAloneUntilSomebodyPastes) {
    const XServer server({600, 400}, 1);
    // An owner that never answers.
    const std::unique_ptr<xcb_connection_t, decltype(&xcb_disconnect)> connection(
        xcb_connect(nullptr, nullptr), &xcb_disconnect);
    xcb_connection_t* const owner = connection.get();
    const xcb_window_t window = xcb_generate_id(owner);
    xcb_create_window(owner, 0, window, xcb_setup_roots_iterator(xcb_get_setup(owner)).data->root,
                      0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY, XCB_COPY_FROM_PARENT, 0, nullptr);
    // The server handles the requests of one connection in order. When this answer is here, all
    // earlier requests are done and the events sent before it have arrived.
    const auto sync = [&] {
        constexpr std::string_view kName = "CLIPBOARD";
        auto* const answer = xcb_intern_atom_reply(
            owner, xcb_intern_atom(owner, false, kName.size(), kName.data()), nullptr);
        const xcb_atom_t clipboard = answer->atom;
        std::free(answer);
        return clipboard;
    };
    // The first call yields the atom; the second makes sure that the selection has its owner
    // before the sample starts.
    xcb_set_selection_owner(owner, window, sync(), XCB_CURRENT_TIME);
    sync();

    const Process sample = startSample();
    ASSERT_TRUE(server.comesToPaint({300, 200}));
    server.use("mousemove 300 200 click 1 key Escape");
    sample.wait();
    // The sample has ended, so after this any request it made for the clipboard is in the queue
    // that the loop empties.
    sync();
    while (xcb_generic_event_t* const event = xcb_poll_for_event(owner)) {
        EXPECT_NE(event->response_type, XCB_SELECTION_REQUEST);
        std::free(event);
    }
}

/// A window manager that knows nothing but to show and to minimise windows.
class WindowManager {
  public:
    // Redirection turns each wish of a program to map a window into an event for this client. It
    // has to be in place before the sample starts, or its window would appear without asking.
    WindowManager() {
        constexpr std::uint32_t kEvents =
            XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT | XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY;
        xcb_change_window_attributes(display(), root_, XCB_CW_EVENT_MASK, &kEvents);
        const xcb_window_t sign = xcb_generate_id(display());
        xcb_create_window(display(), 0, sign, root_, 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY,
                          XCB_COPY_FROM_PARENT, 0, nullptr);
        // Programs look for the sign on the root and then on the window it names, which must name
        // itself.
        for (const xcb_window_t window : {root_, sign})
            set(window, "_NET_SUPPORTING_WM_CHECK", XCB_ATOM_WINDOW, sign);
        // Answered once the server has done it.
        atom("WM_STATE");
    }

    // Blocks until a window asks to be mapped, and grants it.
    void awaitWindow() {
        show(awaitEvent<xcb_map_request_event_t>(XCB_MAP_REQUEST, [](const auto&) {
                 return true;
             }).window);
    }

    /// Lets the program hear that its window is minimised, but not look before that is over.
    void minimizeForAMoment() {
        const xcb_atom_t request = atom("WM_CHANGE_STATE");
        const xcb_window_t window =
            awaitEvent<xcb_client_message_event_t>(XCB_CLIENT_MESSAGE, [&](const auto& message) {
                return message.type == request;
            }).window;
        // Until the server is released it serves this connection alone. The sample gets the events
        // of both changes, but whatever it asks about them is answered when the window is already
        // back.
        xcb_grab_server(display());
        set(window, "WM_STATE", atom("WM_STATE"), kIconic);
        xcb_unmap_window(display(), window);
        show(window);
        xcb_ungrab_server(display());
        xcb_flush(display());
    }

    /// As when the user goes to another program.
    void takeKeyboard() {
        // The first constant is only what the focus would revert to. The second is the new focus:
        // no window holds the keyboard, and keys go to where the mouse is.
        xcb_set_input_focus(display(), XCB_INPUT_FOCUS_NONE, XCB_INPUT_FOCUS_POINTER_ROOT,
                            XCB_CURRENT_TIME);
        xcb_flush(display());
    }

    /// A window calls for its user's attention.
    void awaitCall() {
        awaitEvent<xcb_client_message_event_t>(
            XCB_CLIENT_MESSAGE, [this](const auto& message) { return isCall(message); });
    }

    /// Whether one has called again since.
    bool hasNewCall() {
        // Takes events out of the queue without waiting for more, so it answers for the sample's
        // whole life only once that has ended.
        while (const auto any = own(xcb_poll_for_event(display()))) {
            if (isCall(reinterpret_cast<const xcb_client_message_event_t&>(*any))) return true;
        }
        return false;
    }

  private:
    static constexpr std::uint32_t kNormal = 1;
    static constexpr std::uint32_t kIconic = 3;
    static constexpr std::uint32_t kAdd = 1;

    xcb_connection_t* display() const { return connection_.get(); }

    // The top bit marks an event that a client has sent, as these are: 161 & 0x7F is 33,
    // XCB_CLIENT_MESSAGE.
    bool isCall(const xcb_client_message_event_t& message) const {
        return (message.response_type & 0x7F) == XCB_CLIENT_MESSAGE &&
               message.type == atom("_NET_WM_STATE") && message.data.data32[0] == kAdd &&
               message.data.data32[1] == atom("_NET_WM_STATE_DEMANDS_ATTENTION");
    }

    // Waits for the server's answer each time, so it also serves to make sure that earlier
    // requests are done.
    xcb_atom_t atom(std::string_view name) const {
        const auto asked = xcb_intern_atom(display(), false, name.size(), name.data());
        return own(xcb_intern_atom_reply(display(), asked, nullptr))->atom;
    }

    void set(xcb_window_t window, std::string_view name, xcb_atom_t type, std::uint32_t value) {
        xcb_change_property(display(), XCB_PROP_MODE_REPLACE, window, atom(name), type, 32, 1,
                            &value);
    }

    // Mapping comes before the focus, which the server refuses to a window that is not viewable.
    // The manager's own mapping is not redirected back to it.
    void show(xcb_window_t window) {
        set(window, "WM_STATE", atom("WM_STATE"), kNormal);
        xcb_map_window(display(), window);
        xcb_set_input_focus(display(), XCB_INPUT_FOCUS_PARENT, window, XCB_CURRENT_TIME);
        xcb_flush(display());
    }

    // Drops all events before the wanted one, and returns a copy, as the original is freed here.
    // Null means that the connection is broken.
    template <class Event, class Condition>
    Event awaitEvent(std::uint8_t kind, Condition isWanted) {
        while (const auto any = own(xcb_wait_for_event(display()))) {
            const auto& event = reinterpret_cast<const Event&>(*any);
            if ((any->response_type & 0x7F) == kind && isWanted(event)) return event;
        }
        throw std::runtime_error("no X server");
    }

    // Has to stay before `root_`, which is read through it during construction.
    const std::unique_ptr<xcb_connection_t, decltype(&xcb_disconnect)> connection_{
        xcb_connect(nullptr, nullptr), &xcb_disconnect};
    const xcb_window_t root_ = xcb_setup_roots_iterator(xcb_get_setup(display())).data->root;
};

TEST(Displays, MayRestoreAWindowBeforeTheProgramKnowsThatItWasMinimized) {
    const XServer server({600, 400}, 1);
    WindowManager manager;
    const Process sample = startSample();
    manager.awaitWindow();
    ASSERT_TRUE(server.comesToPaint({300, 200}));
    // The key makes the sample ask to be minimised, which the manager then waits for.
    server.use("mousemove 300 200 click 1 key Down");
    manager.minimizeForAMoment();
    server.use("key Escape");
    // Escape arrives only if the window has the keyboard again. The limit turns a sample that
    // never hears it into a failure instead of a hang.
    EXPECT_TRUE(sample.wait(std::chrono::seconds(30)));
}

TEST(Displays, AreToldOnceThatAWindowCallsForItsUser) {
    const XServer server({600, 400}, 1);
    WindowManager manager;
    const Process sample = startSample();
    manager.awaitWindow();
    ASSERT_TRUE(server.comesToPaint({300, 200}));
    server.use("mousemove 300 200 click 1");
    manager.takeKeyboard();
    manager.awaitCall();
    server.use("click 1 key Escape");
    EXPECT_TRUE(sample.wait(std::chrono::seconds(30)));
    // Asked after the sample has ended, so that a second call, had there been one, would have been
    // sent.
    EXPECT_FALSE(manager.hasNewCall());
}

TEST(Displays, LetTheProgramEndInOrderWhenTheyGoAway) {
    // Declared outside the block, whose end takes the server away while the sample still runs.
    Process sample;
    {
        const XServer server({600, 400}, 1);
        sample = startSample();
        ASSERT_TRUE(server.comesToPaint({300, 200}));
    }
    sample.wait();
    EXPECT_EQ(sample.exitCode(), 0);
}

// With the platform named, and neither an X display nor a Wayland socket to be found, the sample
// has to give up by itself; wait() has no limit here.
TEST(Displays, ThatAreNotThereAreReported) {
    for (const char* kind : {"xcb", "wayland"}) {
        setenv("QT_QPA_PLATFORM", kind, 1);
        setenv("WAYLAND_DISPLAY", "none", 1);
        unsetenv("DISPLAY");
        const Process sample = startSample();
        sample.wait();
        EXPECT_EQ(sample.exitCode(), EXIT_FAILURE) << kind;
    }
    // Tests that run later in this process get a platform that needs no display.
    setenv("QT_QPA_PLATFORM", "offscreen", 1);
}

}  // namespace
}  // namespace tovan::display
