/*
 * Drives both lookup dialogs on a desktop in memory, with fakes in place of the engine's disc
 * objects. A modal dialog blocks its caller, so each test queues its steps with desktop.then()
 * before it opens the dialog; the steps run while the dialog is up and have to close it in the
 * end. What the submission dialog sends lands in Submission::heard, and the tests compare that
 * list, the dialog's result or the texts of the cells.
 */
#include <gmock/gmock.h>

#include "launcher/dialogs/lookup/multiple_disc_match_dlg.h"
#include "launcher/dialogs/lookup/submit_disc_dlg.h"
#include "launcher/testing/dialog_scene.h"
#include "launcher/testing/suite_texts.h"
#include "platform/base/format.h"
#include "platform/com/object.h"
#include "platform/controls/list_box.h"
#include "platform/window/input.h"
#include "platform/window/keys.h"

namespace tovan::launcher {
namespace {

// The two types are deduced apart, so a plain 3 or u"Ann" can be assigned to a LONG or a BSTR
// without a cast.
template <class Value, class Given>
HRESULT give(Value* to, Given value) {
    *to = value;
    return S_OK;
}

struct Matches : ComObject<Ostrel::IMatchedDiscs> {
    HRESULT get_Count(LONG* count) override { return give(count, 3); }
    HRESULT GetDiscTitle(LONG i, BSTR* title) override {
        return give(title, format(u"Disc %d", i));
    }
    HRESULT GetDiscArtist(LONG, BSTR* artist) override { return give(artist, u"Ann"); }
    HRESULT SelectDisc(LONG) override { return S_OK; }
};

// The setters all write to one list, so the order of the calls is checked along with their texts.
// Only a track's title carries its number: 2 and "Coda" give "2 Coda", while the artist follows
// bare.
struct Submission : ComObject<Ostrel::ISubmitDiscQv> {
    using Text = std::u16string_view;

    HRESULT SetDiscTitle(Text title) override { return hear(title); }
    HRESULT SetDiscArtist(Text artist) override { return hear(artist); }
    HRESULT SetDiscGenre(Text id) override { return hear(id); }
    HRESULT SetTrackTitle(LONG n, Text title) override { return hear(format(u"%d %s", n, title)); }
    HRESULT SetTrackArtist(LONG, Text artist) override { return hear(artist); }
    HRESULT GetGenreCount(LONG* count) override { return give(count, 1); }
    HRESULT GetGenre(LONG, BSTR* name, BSTR* id) override {
        *name = u"Jazz";
        return give(id, u"g7");
    }
    HRESULT GetTrackCount(LONG* count) override { return give(count, tracks); }
    HRESULT Submit() override { return result; }
    HRESULT hear(Text text) {
        heard.push_back(toUtf8(text));
        return S_OK;
    }

    // Read when the dialog fills its list, so a test has to set it before submit().
    LONG tracks = 2;
    HRESULT result = S_OK;
    std::vector<std::string> heard;
};

class DiscLookup : public testing::Test {
  protected:
    enum { kTitle = 160, kArtist = 161, kTracks = 163 };

    int submit(std::function<void()> steps) {
        desktop.then(std::move(steps));
        return SubmitDiscDlg(submission).DoModal({});
    }
    static ListView tracks() { return ListView(control(kTracks)); }
    // The cell's rectangle is relative to the list, while the click needs a point on the screen;
    // it lands 10 pixels inside the corner.
    void clickCell(int item, int column) {
        const RECT cell = tracks().subItemRect(item, column, LVIR_LABEL).value();
        desktop.click(ClientToScreen(tracks(), cell.origin() + POINT{10, 10}));
    }
    void fill(int id, std::u16string_view text) {
        focusDialogControl(control(id));
        desktop.type(text);
    }

    MemoryDesktop desktop;
    SuiteTexts texts;
    ComPtr<Submission> submission = makeObject<Submission>();
};

TEST_F(DiscLookup, MatchesCountFromOne) {
    MultipleDiscMatchDlg dialog(makeObject<Matches>());
    desktop.then([&] {
        // Row 2 shows the third match, as rows count from 0 and matches from 1. Down then goes
        // from the preselected row 0 to row 1, which is match 2.
        EXPECT_EQ(ListBox(control(152)).text(2), u"Disc 3 - Ann");
        desktop.tap(VK_DOWN);
        desktop.tap(VK_RETURN);
    });
    EXPECT_EQ(dialog.DoModal({}), IDOK);
    EXPECT_EQ(dialog.chosenMatch(), 2);
}

TEST_F(DiscLookup, TracksFollowTheDiscsArtistUnlessTheyWereEdited) {
    const int result = submit([&] {
        fill(kArtist, u"Ann");
        // Leaving the artist field gives both tracks "Ann". This first click only selects the
        // second row, so F2 has to open its title.
        clickCell(1, 0);
        desktop.tap(VK_F2);
        desktop.type(u"Coda");
        desktop.tap(VK_TAB);
        desktop.type(u"Guest");
        keepDialogPicture(desktop, "submit");
        // Without a title nothing is sent.
        clickOn(desktop, control(IDOK));
        EXPECT_THAT(submission->heard, testing::IsEmpty());
        // The refused OK has put the focus into the title field, so this becomes the title.
        desktop.type(u"Live");
        fill(kArtist, u"Bob");
        desktop.tap(VK_RETURN);
    });
    EXPECT_EQ(result, IDOK);
    // The first track still had "Ann" and went over to "Bob"; the second kept its own "Guest".
    EXPECT_THAT(submission->heard,
                testing::ElementsAre("Bob", "Live", "g7", "1 Track 1", "Bob", "2 Coda", "Guest"));
}

TEST_F(DiscLookup, AFailedSubmissionIsToldAndLosesNothing) {
    submission->result = E_FAIL;
    EXPECT_EQ(submit([&] {
                  fill(kArtist, u"Ann");
                  fill(kTitle, u"Live");
                  // Enter does not return before the message box is closed, so the Escape that
                  // closes it has to be queued first.
                  desktop.then([&] { desktop.tap(VK_ESCAPE); });
                  desktop.tap(VK_RETURN);
                  EXPECT_EQ(GetWindowText(control(kTitle)), u"Live");
                  desktop.tap(VK_ESCAPE);
              }),
              IDCANCEL);
}

TEST_F(DiscLookup, ACellIsEditedFromTheSecondClickOn) {
    // Enough rows for the list to scroll, which the wheel needs further down.
    submission->tracks = 40;
    submit([&] {
        clickCell(0, 0);
        EXPECT_EQ(GetFocus(), tracks());
        clickCell(0, 1);
        const HWND field = GetFocus();
        EXPECT_EQ(GetWindowText(field), u"Unknown artist");
        desktop.type(u"Dropped");
        desktop.tap(VK_ESCAPE);

        // Row 0 is still selected and was clicked last, so one click is enough here. Delete
        // empties the field, and "Track 1" comes back.
        clickCell(0, 0);
        desktop.tap(VK_DELETE);
        clickCell(1, 0);
        EXPECT_EQ(tracks().itemText(0, 0), u"Track 1");
        EXPECT_EQ(tracks().itemText(0, 1), u"Unknown artist");

        clickCell(1, 1);
        desktop.type(u"Kept");
        desktop.turnWheel(-2);
        // The editing goes on while the field is hidden: scrolled back, the same window has the
        // focus and still holds "Kept".
        EXPECT_FALSE(IsWindowVisible(field));
        desktop.turnWheel(2);
        EXPECT_EQ(GetFocus(), field);
        desktop.tap(VK_RETURN);
        EXPECT_EQ(tracks().itemText(1, 1), u"Kept");
        // No cell is being edited any more, so this Escape reaches the dialog and closes it.
        desktop.tap(VK_ESCAPE);
    });
}

}  // namespace
}  // namespace tovan::launcher
