/*
 * Sends Qt's drag, mouse and key events to a Frame and checks what reaches the window side: the
 * files that a drop target receives, the active window and what the drag's source is answered. The
 * fixture joins one TestWindow, one Frame and one DisplayServer through a shared DisplayState,
 * which the tests also set and read themselves. Drops are looked at after MessageLoop::pump, and
 * work left to the display after QCoreApplication::processEvents, since both arrive through
 * queues. Some tests go through ScreenDesktop instead, to see the same state as the program does.
 */
#include "platform/display/frame.h"

#include <gmock/gmock.h>

#include <QClipboard>
#include <QGuiApplication>
#include <future>

#include "platform/display/screen_desktop.h"
#include "platform/drawing/qt_application.h"
#include "platform/testing/wait_until.h"
#include "platform/window/input.h"
#include "platform/window/memory_desktop.h"
#include "platform/window/testing/test_window.h"

/// The display's side, fed with what Qt would tell.
namespace tovan::display {
namespace {

using testing::ElementsAre;

// A drop target that agrees to everything and keeps the files of the last drop. It leaves the
// effect as it was given, so the answer to the source is the frame's own.
class Shelf final : public ComObject<IDropTarget> {
  public:
    HRESULT DragEnter(IDataObject*, DWORD, POINT, DWORD*) override { return S_OK; }
    HRESULT DragOver(DWORD, POINT, DWORD*) override { return S_OK; }
    HRESULT DragLeave() override { return S_OK; }
    HRESULT Drop(IDataObject* data, DWORD, POINT, DWORD*) override {
        files = filesIn(*data);
        return S_OK;
    }

    std::vector<std::u16string> files;
};

/// Hands its addresses over only when asked, as another program does.
class Source final : public QMimeData {
  public:
    explicit Source(QByteArray addresses) : addresses_(std::move(addresses)) {}
    QStringList formats() const override { return {"text/uri-list"}; }

    // Counts how often the data was really read; mutable because Qt reads through a const method.
    mutable int questions = 0;

  private:
    QVariant retrieveData(const QString& format, QMetaType) const override {
        ++questions;
        return hasFormat(format) ? QVariant(addresses_) : QVariant();
    }

    const QByteArray addresses_;
};

// A base class, so that the Qt application exists before the members of Frames are made.
struct WithQt : testing::Test {
    WithQt() { ensureQtApplication(); }
};

// The members depend on those above them: the server on the state, the frame on the window and the
// server. The drop target is registered when all of them exist and revoked before the first of
// them goes.
struct Frames : WithQt {
    Frames() { RegisterDragDrop(window, shelf.get()); }
    ~Frames() override { RevokeDragDrop(window); }

    /// What the source is answered.
    template <class Event>
    Qt::DropAction tell(const Source& source, Qt::DropActions offered = Qt::CopyAction) {
        Event event(QPoint(50, 50), offered, &source, Qt::LeftButton, Qt::NoModifier);
        QCoreApplication::sendEvent(&frame, &event);
        // An event that was not accepted can still carry an action, so that one counts as a
        // refusal.
        return event.isAccepted() ? event.dropAction() : Qt::IgnoreAction;
    }

    DisplayState state;
    DisplayServer server{state};
    MemoryDesktop desktop;
    TestWindow window{popup({0, 0, 200, 100})};
    Frame frame{window, std::make_shared<ShownPicture>(), server};
    const ComPtr<Shelf> shelf = makeObject<Shelf>();
};

TEST_F(Frames, AnswerADragBeforeTheyReadIt) {
    QByteArray addresses;
    for (int i = 0; i < 10000; ++i) addresses += "file:///music/" + QByteArray::number(i) + "\r\n";
    const Source source(addresses);
    EXPECT_EQ(tell<QDragEnterEvent>(source), Qt::CopyAction);
    EXPECT_EQ(source.questions, 0);
    EXPECT_EQ(tell<QDropEvent>(source), Qt::CopyAction);
    MessageLoop::pump(0);
    ASSERT_EQ(shelf->files.size(), 10000u);
    EXPECT_EQ(shelf->files.back(), u"C:\\music\\9999");
}

// Of three addresses the two local ones arrive, whether written with one slash or three. The one
// on smb has no local path here, so a box names it, with %20 shown as a space.
TEST_F(Frames, TellWhatADropLeavesOut) {
    const Source source("file:/music/a\r\nsmb://nas/My%20music/b\r\nfile:///music/c\r\n");
    std::u16string said;
    desktop.then([&] {
        const HWND box = GetActiveWindow();
        // Gathers the texts of all children, so that the test need not know which of them names
        // the address. Return then closes the box, or the drop would go on waiting for it.
        for (HWND each = GetFirstChild(box); each; each = GetNextSibling(each)) {
            said += GetWindowText(each);
        }
        desktop.tap(VK_RETURN);
    });
    tell<QDragEnterEvent>(source);
    QCoreApplication::processEvents();
    tell<QDropEvent>(source);
    MessageLoop::pump(0);
    EXPECT_THAT(shelf->files, ElementsAre(u"C:\\music\\a", u"C:\\music\\c"));
    EXPECT_NE(said.find(u"smb://nas/My music/b"), said.npos);
}

// A source that hears of a move may delete its files. An offer of only a move is therefore refused
// and nothing reaches the shelf, while an offer of move or copy is answered with copy.
TEST_F(Frames, NeverTellASourceThatItsFilesWereMoved) {
    const Source source("file:///music/a\r\n");
    EXPECT_EQ(tell<QDragEnterEvent>(source, Qt::MoveAction), Qt::IgnoreAction);
    EXPECT_EQ(tell<QDropEvent>(source, Qt::MoveAction), Qt::IgnoreAction);
    MessageLoop::pump(0);
    EXPECT_THAT(shelf->files, ElementsAre());
    // The second drop offers more than its enter event did, so its answer must follow from the
    // offer of the drop itself.
    tell<QDragEnterEvent>(source, Qt::MoveAction);
    EXPECT_EQ(tell<QDropEvent>(source, Qt::MoveAction | Qt::CopyAction), Qt::CopyAction);
}

// The owner is disabled while its dialog is open. When the desktop activates the owner all the
// same, the focus has to end up in the dialog, and the state has to name the dialog as active.
TEST_F(Frames, LeaveTheKeyboardToTheDialogThatTheyWaitFor) {
    CREATESTRUCT owned = popup({20, 20, 120, 80});
    owned.parent = window;
    const TestWindow dialog(owned);
    EnableWindow(window, false);
    const auto show = [&](HWND shown, const TopLevel& how) {
        const auto picture = std::make_shared<ShownPicture>();
        // The empty region is enough: the first put into a ShownPicture copies the whole bitmap
        // because the size is new.
        picture->put(Bitmap::create(how.place.size()), {});
        server.show(shown, how, picture);
    };
    show(window, {.place = GetWindowRect(window), .visible = true, .enabled = false});
    show(dialog, {.place = GetWindowRect(dialog), .visible = true, .owner = window});
    QCoreApplication::processEvents();
    const auto windows = QGuiApplication::allWindows();
    // The dialog is the window with a transient parent, and that parent is the owner.
    QWindow* const above = *std::ranges::find_if(windows, &QWindow::transientParent);
    above->transientParent()->requestActivate();
    QCoreApplication::processEvents();
    // The focus may change some time after the request, so events are handled until it has.
    EXPECT_TRUE(waitUntil([&] {
        QCoreApplication::processEvents();
        return QGuiApplication::focusWindow() == above;
    }));
    EXPECT_EQ(state.get(&DisplayState::Values::active), dialog.window);
}

TEST_F(Frames, AskForNoKeyboardOnceTheirUserHasGoneElsewhere) {
    ScreenDesktop screen(server, state);
    // Between the program's own look and its wish.
    state.set(&DisplayState::Values::isUserElsewhere, true);
    // This names the window as active at once, but the display finds the user elsewhere when it
    // gets to the work, and takes the name back.
    screen.activate(window);
    QCoreApplication::processEvents();
    EXPECT_TRUE(screen.isUserElsewhere());
    EXPECT_EQ(screen.activeWindow(), HWND());
    // They call the program from another one, as by its icon.
    screen.activateForUser(window);
    // The call before has cleared isUserElsewhere, so the same wish now holds.
    screen.activate(window);
    QCoreApplication::processEvents();
    EXPECT_EQ(screen.activeWindow(), window.window);
}

TEST_F(Frames, HaveTheKeyboardBeforeTheyHearOfAClick) {
    // Gives the frame a new standing, presses the left button in it and returns the window that is
    // active right after, without handling further events.
    const auto click = [&](const TopLevel& how) {
        frame.stand(how, nullptr);
        QMouseEvent press(QEvent::MouseButtonPress, QPointF(5, 5), QPointF(5, 5), Qt::LeftButton,
                          Qt::LeftButton, Qt::NoModifier);
        QCoreApplication::sendEvent(&frame, &press);
        return state.get(&DisplayState::Values::active);
    };
    const RECT place = GetWindowRect(window);
    EXPECT_EQ(click({.place = place, .enabled = false}), HWND());
    EXPECT_EQ(click({.place = place}), window.window);
}

TEST_F(Frames, HaveTheKeyboardWhenTheyHearAKey) {
    // Types into the frame as if the user came back from another program, with the given window
    // active before. With none active the frame's own window becomes it; one that the program has
    // chosen stays.
    const auto type = [&](HWND active) {
        state.set(&DisplayState::Values::isUserElsewhere, true);
        state.set(&DisplayState::Values::active, active);
        QKeyEvent press(QEvent::KeyPress, Qt::Key_A, Qt::NoModifier, "a");
        QCoreApplication::sendEvent(&frame, &press);
        EXPECT_FALSE(state.get(&DisplayState::Values::isUserElsewhere));
        return state.get(&DisplayState::Values::active);
    };
    EXPECT_EQ(type({}), window.window);
    const TestWindow next(popup({0, 0, 50, 50}));
    EXPECT_EQ(type(next), next.window) << "the program has asked for that meanwhile";
}

// The server is called directly on this thread, so the window can be looked at without handling
// events first.
TEST_F(Frames, AppearMaximizedWhenTheyWereLeftSo) {
    const auto picture = std::make_shared<ShownPicture>();
    picture->put(Bitmap::create({200, 100}), {});
    server.show(window, {.place = {0, 0, 200, 100}, .extent = SizeKind::maximized, .visible = true},
                picture);
    const auto windows = QGuiApplication::allWindows();
    // The list can also hold windows that are not shown, so the visible one is sought.
    const auto shown = std::ranges::find_if(windows, &QWindow::isVisible);
    ASSERT_NE(shown, windows.end());
    EXPECT_EQ((*shown)->windowStates(), Qt::WindowMaximized);
}

TEST_F(Frames, FetchTheClipboardForWhoPastes) {
    const ScreenDesktop screen(server, state);
    QGuiApplication::clipboard()->setText("Summer");
    // Pasting needs a second thread: fetch waits for a task that this thread runs when it handles
    // events. Waiting for the result here without handling them would never end.
    auto pasted = std::async([&] { return screen.clipboardText(); });
    ASSERT_TRUE(waitUntil([&] {
        QCoreApplication::processEvents();
        return pasted.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
    }));
    EXPECT_EQ(pasted.get(), u"Summer");
    // The clipboard outlives the test, so its text is taken away again.
    QGuiApplication::clipboard()->clear();
}

}  // namespace
}  // namespace tovan::display
