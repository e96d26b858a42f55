/*
 * Tests dragging between windows on a desktop in memory, and the data objects, clipboard and file
 * lists that carry the data. Shelf is a target that notes its calls, and Hand a source that goes
 * by the held buttons; the fixture puts them to work on a frame with a list and a row in it. Some
 * tests steer a Drag directly, others go through DoDragDrop with simulated input. The later tests
 * need no windows and check what is copied, shared or refused.
 */
#include "platform/shell/drag_drop.h"

#include <gmock/gmock.h>

#include "platform/window/input.h"
#include "platform/window/memory_desktop.h"
#include "platform/window/testing/test_window.h"

namespace tovan {
namespace {

using testing::ElementsAre;

/// Takes files below a height, and writes down what happens to it.
class Shelf final : public ComObject<IDropTarget> {
  public:
    HRESULT DragEnter(IDataObject*, DWORD, POINT, DWORD*) override {
        notes.push_back(u"enter");
        return S_OK;
    }
    HRESULT DragOver(DWORD, POINT screen, DWORD* effect) override {
        *effect = screen.y < 50 ? DROPEFFECT_NONE : DROPEFFECT_COPY;
        return S_OK;
    }
    HRESULT DragLeave() override {
        notes.push_back(u"leave");
        return S_OK;
    }
    // Leaves the effect as it came in, so the caller gets back all that was allowed.
    HRESULT Drop(IDataObject* data, DWORD, POINT, DWORD*) override {
        for (const auto& file : filesIn(*data)) notes.push_back(file);
        return S_OK;
    }

    std::vector<std::u16string> notes;
};

class Hand final : public ComObject<IDropSource> {
  public:
    // Escape counts before the buttons; otherwise the data is dropped as soon as neither button is
    // held.
    HRESULT QueryContinueDrag(bool escapePressed, DWORD keys) override {
        if (escapePressed) return DRAGDROP_S_CANCEL;
        return keys & (MK_LBUTTON | MK_RBUTTON) ? S_OK : DRAGDROP_S_DROP;
    }
    HRESULT GiveFeedback(DWORD) override { return DRAGDROP_S_USEDEFAULTCURSORS; }
};

// Members are built from the top, each window after its parent, and the constructor's body
// registers the target once all of them exist. They go in reverse, the desktop after its windows.
struct DragDrop : testing::Test {
    DragDrop() { RegisterDragDrop(list, shelf.get()); }

    const std::vector<std::u16string> files{u"C:\\Music\\Über.flac", u"C:\\Music\\Live"};
    const ComPtr<IDataObject> data = makeDataObject(u"Über.flac", files);
    MemoryDesktop screen;
    TestWindow frame{popup({0, 0, 200, 100})};
    TestWindow list{child(frame, {0, 0, 100, 100})};
    TestWindow row{child(list, {0, 0, 100, 20})};
    const ComPtr<Shelf> shelf = makeObject<Shelf>();
};

TEST_F(DragDrop, MeetsTheInnermostTarget) {
    {
        Drag drag(data, DROPEFFECT_COPY | DROPEFFECT_MOVE);
        // The row has no target, so the list around it is found. It is entered, but refuses
        // because 10 is above its limit of 50.
        EXPECT_EQ(drag.move({10, 10}, 0), DROPEFFECT_NONE);
        // This point is in the list but below the row. The target is the same, so no second
        // "enter" is noted.
        EXPECT_EQ(drag.move({10, 60}, 0), DROPEFFECT_COPY);
        // Beyond the list's right edge at 100 there is only the frame, which takes nothing. The
        // list is left here, and the destructor has nobody left to tell.
        EXPECT_EQ(drag.move({150, 60}, 0), DROPEFFECT_NONE);
    }
    EXPECT_THAT(std::exchange(shelf->notes, {}), ElementsAre(u"enter", u"leave"));

    EXPECT_EQ(Drag(data, DROPEFFECT_COPY).drop({10, 60}, 0), DROPEFFECT_COPY);
    // No "leave" follows the files, although the Drag has been destroyed by now.
    EXPECT_THAT(std::exchange(shelf->notes, {}), ElementsAre(u"enter", files[0], files[1]));
    EXPECT_EQ(Drag(data, DROPEFFECT_COPY).drop({10, 10}, 0), DROPEFFECT_NONE);
    EXPECT_THAT(std::exchange(shelf->notes, {}), ElementsAre(u"enter", u"leave"));

    // A disabled frame keeps drops from the list in it, yet the registration stands, as the next
    // line shows.
    EnableWindow(frame, false);
    EXPECT_EQ(Drag(data, DROPEFFECT_COPY).drop({10, 60}, 0), DROPEFFECT_NONE);
    EXPECT_EQ(RegisterDragDrop(list, shelf.get()), DRAGDROP_E_ALREADYREGISTERED);
    EXPECT_EQ(RevokeDragDrop(list), S_OK);
    EXPECT_EQ(RevokeDragDrop(list), DRAGDROP_E_NOTREGISTERED);
}

TEST_F(DragDrop, GoesFromAHeldButtonToWhereItIsReleased) {
    DWORD effect = DROPEFFECT_NONE;
    HRESULT result = S_OK;
    // DoDragDrop is called inside the button message and returns when the drag is over, so press()
    // does too. The steps that move and release the mouse therefore have to be handed to then()
    // before it.
    TestWindow source(child(frame, {100, 0, 200, 100}), [&](const MSG& message) -> Answer {
        if (message.message != WM_LBUTTONDOWN) return passOn();
        result = DoDragDrop(data.get(), makeObject<Hand>().get(), DROPEFFECT_COPY, &effect);
        return 0;
    });
    screen.moveMouse({150, 60});
    screen.then([&] {
        screen.moveMouse({20, 10});
        EXPECT_EQ(screen.cursor().shape(), SystemCursor::no);
        screen.moveMouse({20, 60});
        screen.release();
    });
    screen.press();
    EXPECT_EQ(result, DRAGDROP_S_DROP);
    EXPECT_EQ(effect, DROPEFFECT_COPY);
    EXPECT_EQ(shelf->notes.back(), files[1]);

    screen.moveMouse({150, 60});
    screen.then([&] {
        screen.moveMouse({20, 60});
        screen.tap(VK_ESCAPE);
    });
    screen.press();
    EXPECT_EQ(result, DRAGDROP_S_CANCEL);
    // The first drag left DROPEFFECT_COPY in the variable; a cancelled one has to clear it.
    EXPECT_EQ(effect, DROPEFFECT_NONE);
    EXPECT_EQ(shelf->notes.back(), u"leave");
}

TEST_F(DragDrop, ShowsItsLabelBesideTheMouse) {
    TestWindow source(child(frame, {100, 0, 200, 100}), [&](const MSG& message) -> Answer {
        if (message.message != WM_LBUTTONDOWN) return passOn();
        DWORD effect = DROPEFFECT_NONE;
        return DoDragDrop(data.get(), makeObject<Hand>().get(), DROPEFFECT_COPY, &effect, u"Live");
    });
    // Added to a mouse position, this gives a point inside the label: with the mouse at (20, 30)
    // the label covers (40, 60).
    constexpr POINT kFirst{20, 30};
    constexpr POINT kToLabel{20, 30};
    screen.moveMouse({150, 60});
    screen.then([&] { screen.moveMouse(kFirst); });
    screen.then([&] {
        EXPECT_EQ(GetWindowText(WindowFromPoint(kFirst + kToLabel)), u"Live");
        // The mouse goes to where the label just was. The label has to make way, or it would lie
        // between the mouse and the list and take the place of the drop target.
        screen.moveMouse(kFirst + kToLabel);
    });
    screen.then([&] {
        EXPECT_EQ(GetWindowText(WindowFromPoint(kFirst + kToLabel + kToLabel)), u"Live");
        screen.release();
    });
    screen.press();
    EXPECT_THAT(shelf->notes, ElementsAre(u"enter", files[0], files[1]));
    // The label is gone after the drop, and the list shows again where it was.
    EXPECT_EQ(WindowFromPoint(kFirst + kToLabel + kToLabel), HWND(list));
}

TEST(DataObjects, GiveTheFirstOfTwoSetsInOneFormat) {
    const auto data = makeObject<CDataObjectImpl>();
    const UINT own = RegisterClipboardFormat(u"Own format");
    for (const int value : {1, 2}) {
        const GlobalMemory block = GlobalMemory::allocate(1);
        block.bytes()[0] = std::byte(value);
        data->SetData({.cfFormat = own}, {TYMED_HGLOBAL, block}, false);
        // The block is changed after it was handed over without its ownership. That 1 is read back
        // below shows that the object made a copy.
        block.bytes()[0] = std::byte(9);
    }
    STGMEDIUM medium;
    EXPECT_EQ(data->GetData({.cfFormat = own}, &medium), S_OK);
    EXPECT_EQ(medium.hGlobal.bytes()[0], std::byte(1));
    EXPECT_EQ(data->GetData({.cfFormat = CF_TEXT}, &medium), DV_E_FORMATETC);
    EXPECT_EQ(data->QueryGetData({.cfFormat = own, .dwAspect = 2}), DV_E_DVASPECT);
    EXPECT_EQ(data->QueryGetData({.cfFormat = own, .tymed = TYMED_FILE}), DV_E_TYMED);
    // GetData answered DV_E_FORMATETC for this same format; QueryGetData says more exactly which
    // part does not fit.
    EXPECT_EQ(data->QueryGetData({.cfFormat = CF_TEXT}), DV_E_CLIPFORMAT);

    ComPtr<IEnumFORMATETC> formats;
    ASSERT_EQ(data->EnumFormatEtc(DATADIR_GET, &formats), S_OK);
    // There are two formats, one for each SetData, so three cannot be skipped. The position stays
    // at the start, as Next still finds both below.
    EXPECT_EQ(formats->Skip(3), S_FALSE);
    std::array<FORMATETC, 3> room;
    DWORD fetched = 0;
    // The two wrong calls must not use up formats either.
    EXPECT_EQ(formats->Next(room, nullptr), E_POINTER);
    EXPECT_EQ(formats->Next({}, &fetched), E_INVALIDARG);
    EXPECT_EQ(formats->Next(room, &fetched), S_FALSE);
    EXPECT_EQ(fetched, 2U);
}

TEST(DataObjects, CopyNamesAndPicturesButShareStreams) {
    const auto data = makeObject<CDataObjectImpl>();
    // Hands over the medium with its ownership and reads it back. The calls below each use another
    // kind of medium, so that none is answered with what an earlier one has stored.
    const auto passed = [&](const STGMEDIUM& medium) {
        const FORMATETC format{.cfFormat = CF_TEXT, .tymed = medium.tymed};
        STGMEDIUM copy;
        EXPECT_EQ(data->SetData(format, medium, true), S_OK);
        EXPECT_EQ(data->GetData(format, &copy), S_OK);
        return copy;
    };
    EXPECT_EQ(passed({.tymed = TYMED_FILE, .lpszFileName = u"C:\\a"}).lpszFileName, u"C:\\a");

    const auto stream = CreateStreamOnHGlobal(GlobalMemory::allocate(1));
    EXPECT_EQ(passed({.tymed = TYMED_ISTREAM, .pstm = stream}).pstm.get(), stream.get());

    const Bitmap picture = Bitmap::create({1, 1});
    picture.pixels()[0] = 1;
    const Bitmap copy = passed({.tymed = TYMED_GDI, .hBitmap = picture}).hBitmap;
    // Changing the source afterwards must not show in the copy, whereas the stream above is the
    // very same object.
    picture.pixels()[0] = 2;
    EXPECT_THAT(copy.pixels(), ElementsAre(1U));
}

TEST(Clipboard, IsReadAsDataObject) {
    MemoryDesktop screen;
    ComPtr<IDataObject> data;
    STGMEDIUM medium;
    screen.copyFiles({u"C:\\a.flac"});
    ASSERT_EQ(OleGetClipboard(&data), S_OK);
    EXPECT_THAT(filesIn(*data), ElementsAre(u"C:\\a.flac"));
    EXPECT_EQ(data->GetData({.cfFormat = CF_TEXT}, &medium), DV_E_FORMATETC);
    // Setting text replaces the files, so the new data object no longer has any.
    screen.setClipboardText(u"00:01");
    ASSERT_EQ(OleGetClipboard(&data), S_OK);
    EXPECT_TRUE(filesIn(*data).empty());
    ASSERT_EQ(data->GetData({.cfFormat = CF_TEXT}, &medium), S_OK);
    // Read as a C string, so the block has to hold narrow characters and end with a zero.
    EXPECT_STREQ(reinterpret_cast<const char*>(medium.hGlobal.bytes().data()), "00:01");
}

TEST(FileDrops, ThatAreDamagedHoldNothing) {
    const std::u16string path = u"C:\\a";
    GlobalMemory drop = makeFileDrop({&path, 1});
    // One changed byte near the start, a block of three bytes and no block at all have to give an
    // empty list rather than a read beyond the end.
    drop.bytes()[3] = std::byte(0x7F);
    EXPECT_TRUE(DragQueryFiles(drop).empty());
    EXPECT_TRUE(DragQueryFiles(GlobalMemory::allocate(3)).empty());
    EXPECT_TRUE(DragQueryFiles({}).empty());
}

}  // namespace
}  // namespace tovan
