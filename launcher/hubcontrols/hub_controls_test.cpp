/*
 * Exercises the controls in a skinned window on a simulated desktop, and the destination list and
 * text fitting directly. Most window tests build a Scene from skin markup, act through clicks,
 * keys, messages or methods, and then compare pixels, selections or what a Heard noted at the
 * parent. Scene supplies a white ground and plain red and blue pictures, so that one pixel tells
 * which part was painted. A Heard has to be declared after its Scene, because it must put the old
 * window procedure back while the window still exists.
 */
#include <gmock/gmock.h>

#include "launcher/controls/controls_skin.h"
#include "launcher/hubapi/interfaces/drive_box_messages.h"
#include "launcher/hubapi/interfaces/task_types.h"
#include "launcher/hubcontrols/bit_budget.h"
#include "launcher/hubcontrols/drive_combo_box.h"
#include "launcher/hubcontrols/frame.h"
#include "launcher/hubcontrols/help_tip.h"
#include "launcher/hubcontrols/hub_button.h"
#include "launcher/hubcontrols/hub_category.h"
#include "launcher/testing/skin_scene.h"
#include "launcher/testing/suite_texts.h"
#include "platform/com/object.h"
#include "platform/shell/drag_drop.h"
#include "platform/window/input.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {
namespace {

using testing::ElementsAre;
using testing::Pair;

constexpr COLORREF kRed = RGB(255, 0, 0);
constexpr COLORREF kBlue = RGB(0, 0, 255);
constexpr COLORREF kWhite = RGB(255, 255, 255);

// Eight pixels each way in one colour, so a picture drawn unscaled at the corner covers 0 to 7.
std::string square(const std::string& color) {
    return "<svg xmlns='http://www.w3.org/2000/svg' width='8' height='8'>"
           "<rect width='8' height='8' fill='" +
           color + "'/></svg>";
}

struct Scene : SkinScene<UIControlsSkin> {
    explicit Scene(const std::string& windows)
        : SkinScene(
              "<colors><white red='255' green='255' blue='255'/>"
              // As a system's colour comes.
              "<iconcomboboxHighlight.eclr red='0' green='0' blue='255' alpha='0'/></colors>"
              "<bitmaps><red file='red.svg'/><blue file='blue.svg'/></bitmaps>"
              "<window bkgndColor='white'>" +
                  windows + "</window>",
              {300, 200}, {{"red.svg", square("#f00")}, {"blue.svg", square("#00f")}}) {}

    /// Whether any pixel in that part of the window is not white.
    bool inked(HWND window, const RECT& part) {
        // Paints what is still pending, or the picture would show an earlier state.
        UpdateWindow(frame);
        const MemoryDC screen(desktop.picture(window));
        for (LONG y = part.top; y < part.bottom; ++y) {
            for (LONG x = part.left; x < part.right; ++x) {
                if (screen.GetPixel({x, y}) != kWhite) return true;
            }
        }
        return false;
    }
};

/// Notes the commands and notifications that a window gets: who sent them, and their code.
class Heard final : public WindowProcedure {
  public:
    // Takes the window's procedure over and keeps the former one, which handle() calls and the
    // destructor puts back.
    explicit Heard(HWND window) : window_(window), rest_(SetWindowProcedure(window, this)) {}
    ~Heard() { SetWindowProcedure(window_, rest_); }

    // In the order of arrival, with a sender listed once for each message.
    std::vector<HWND> from(int code) const {
        std::vector<HWND> senders;
        for (const auto& [sender, said] : all_) {
            if (said == code) senders.push_back(sender);
        }
        return senders;
    }

  private:
    LRESULT handle(HWND window, UINT message, WPARAM wparam, LPARAM lparam) override {
        if (message == WM_COMMAND) all_.emplace_back(HWND::from(lparam), HIWORD(wparam));
        // The cast is made for all messages, but the header is read only for WM_NOTIFY, where
        // lparam does point to one.
        if (const auto* header = reinterpret_cast<const NMHDR*>(lparam); message == WM_NOTIFY) {
            all_.emplace_back(header->hwndFrom, header->code);
        }
        // Passed on in any case, so that listening does not change how the window behaves.
        return rest_->handle(window, message, wparam, lparam);
    }

    HWND window_;
    WNDPROC rest_;
    std::vector<std::pair<HWND, int>> all_;
};

TEST(IconComboBox, IsALabelUntilThereIsAChoice) {
    Scene scene("<iconComboBox id='it' icon='red' width='100' height='30'/>");
    const ComboBox box(scene.frame[u"it"]);
    // Near the right edge of a box 100 wide, where the red icon is expected.
    constexpr POINT kOnIcon{94, 15};
    // With a single item neither the click nor F4 may open the list, though the click still gives
    // the focus.
    box.select(box.addString(u"One"));
    scene.desktop.click({10, 10});
    scene.desktop.tap(VK_F4);
    EXPECT_EQ(GetFocus(), box);
    EXPECT_FALSE(box.isDropped());
    EXPECT_EQ(scene.colorAt(box, kOnIcon), kWhite);

    // Makes twelve items in all, which the list below has to show without scrolling.
    for (int i = 0; i < 11; ++i) box.addString(u"More");
    EXPECT_EQ(GetClientRect(box).height(), 30);
    EXPECT_EQ(scene.colorAt(box, kOnIcon), kRed);
    EXPECT_EQ(scene.colorAt(box, {50, 0}), kBlue) << "its frame";
    scene.desktop.click({10, 10});
    EXPECT_TRUE(box.isDropped());
    EXPECT_GE(GetWindowRect(FindWindow(u"ComboLBox")).height(), 12 * box.itemHeight());

    scene.desktop.tap(VK_ESCAPE);
    EnableWindow(box, false);
    EXPECT_EQ(scene.colorAt(box, kOnIcon), kWhite);
}

TEST(ChoiceTabs, AreAClickAwayUntilTheyNeedAList) {
    Scene scene("<choiceTabs id='it' width='200' height='30'/>");
    const ComboBox box(scene.frame[u"it"]);
    for (const auto* item : {u"One", u"Two"}) box.addString(item);
    box.select(0);
    const Heard heard(GetParent(box));
    // At 190 of 200 the click lands on the second of two tabs.
    scene.desktop.click(ClientToScreen(box, {190, 10}));
    EXPECT_EQ(box.selected(), 1);
    scene.desktop.tap(VK_F4);
    EXPECT_FALSE(box.isDropped());
    scene.desktop.tap(VK_UP);
    EXPECT_EQ(box.selected(), 0);
    // One from the click and one from the Up key; select() before them was not heard.
    EXPECT_EQ(heard.from(CBN_SELCHANGE).size(), 2u);

    // A hundred letters do not fit into 200 pixels, so the click that chose a tab above now opens
    // a list.
    box.addString(std::u16string(100, u'x'));
    scene.desktop.click(ClientToScreen(box, {190, 10}));
    EXPECT_TRUE(box.isDropped());
}

// Runs the filter over a fixed set: D and F record, E only reads, and F alone handles DVD. D
// appears among the disks as well, as a CD-ROM, which must not bring it in as a hard disk.
std::vector<std::pair<std::u16string, int>> pathsAndData(const DestinationFilter& filter) {
    const DestinationSources sources{
        .drives = {{{u"D", u"D:\\", 0}, u"abc Writer", true, false},
                   {{u"E", u"E:\\", 1}, u"Reader", false, false},
                   {{u"F", u"F:\\", 2}, u"ABC DVD", true, true}},
        .disks = {{u'C', DRIVE_FIXED}, {u'D', DRIVE_CDROM}, {u'G', DRIVE_REMOTE}},
        .before = {{u"A", u"a"}},
        .after = {{u"B", u"b"}}};
    std::vector<std::pair<std::u16string, int>> rows;
    for (const auto& row : listDestinations(sources, filter)) rows.emplace_back(row.path, row.data);
    return rows;
}

TEST(Destinations, FollowTheFilter) {
    // An optical drive carries its own index as data. The other rows count down from -3 in the
    // order in which they are listed, so b is -4 after a alone, but -6 once two disks stand
    // between them.
    const auto a = Pair(u"a", -3);
    const auto b = Pair(u"b", -4);
    const auto d = Pair(u"D:\\", 0);
    const auto f = Pair(u"F:\\", 2);
    EXPECT_THAT(pathsAndData({.browse = true}), ElementsAre(a, d, f, b, Pair(u"BROWSE", -5)));
    EXPECT_THAT(pathsAndData({.recorderOnly = false}), ElementsAre(a, d, Pair(u"E:\\", 1), f, b));
    EXPECT_THAT(pathsAndData({.dvdOnly = true}), ElementsAre(a, f, b));
    EXPECT_THAT(pathsAndData({.opticalDrives = false, .hardDrives = true}),
                ElementsAre(a, Pair(u"C:\\", -4), Pair(u"G:\\", -5), Pair(u"b", -6)));
    // The pattern is held against the whole name without regard to case: with the star it drops
    // both recorders, "abc dvd" drops F, and a bare "abc" matches neither.
    EXPECT_THAT(pathsAndData({.deviceExcludes = u"ABC*"}), ElementsAre(a, b));
    EXPECT_THAT(pathsAndData({.deviceExcludes = u"abc dvd"}), ElementsAre(a, d, b));
    EXPECT_THAT(pathsAndData({.deviceExcludes = u"abc"}), ElementsAre(a, d, f, b));
}

TEST(Destinations, NameADiskAsTheDesktopDoes) {
    const SuiteTexts texts;
    const auto rows = listDestinations({.disks = {{u'C', DRIVE_FIXED}}}, {.hardDrives = true});
    EXPECT_EQ(rows.at(0).text, u"Hard disk (/)");
}

TEST(DriveComboBox, SaysThatThereIsNoRecorder) {
    const SuiteTexts texts;
    Scene scene("<driveComboBox id='it' width='200' height='30'/>");
    const auto& box = *scene.frame.child<DriveComboBox>(u"it");
    // The scene has no drives, so the placeholder is the chosen row. It has a text to show but no
    // path to give.
    EXPECT_EQ(box.items().itemData(box.items().selected()), Destination::kPlaceholder);
    EXPECT_NE(GetWindowText(box), u"");
    EXPECT_EQ(SendMessage(box, drive_box::kGetItemPath, 0), 0);
}

TEST(DriveComboBox, InvitesToChooseOnlyWhereThereIsAChoice) {
    Scene scene(
        "<driveComboBox id='it' browse='true' hardDrives='true' width='200' height='30'/>"
        "<driveComboBox id='single' width='200' height='30'/>");
    const auto tipOf = [&](std::u16string_view id) {
        auto& box = *scene.frame.child<DriveComboBox>(id);
        box.SetToolTipText(u"Choose");
        // Asks as a tool tip control would, by sending the box a request that it fills in.
        NMTTDISPINFO tip{{box, box.hwnd().wparam(), TTN_GETDISPINFO}};
        SendMessage(box, WM_NOTIFY, tip.idFrom, reinterpret_cast<LPARAM>(&tip));
        return tip.text;
    };
    EXPECT_EQ(tipOf(u"it"), u"Choose");
    EXPECT_EQ(tipOf(u"single"), u"");
}

TEST(DriveComboBox, KeepsFolderAndChoiceOverARefillAndStaysInsideBuffers) {
    Scene scene("<driveComboBox id='it' browse='true' hardDrives='true' width='200' height='30'/>");
    auto& box = *scene.frame.child<DriveComboBox>(u"it");
    SendMessage(box, drive_box::kSetBrowsedPath, 0, reinterpret_cast<LPARAM>(u"C:\\old"));
    box.SetBrowsedPath(u"C:\\srv\\discs");
    EXPECT_EQ(GetWindowText(box), u"/srv/discs");
    // There is one browsed folder at a time, so the second has replaced the first.
    EXPECT_FALSE(box.SelectPath(u"C:\\old"));
    // Paths are compared without regard to case.
    EXPECT_TRUE(box.SelectPath(u"c:\\"));
    DriveComboBox::RefreshAll();
    EXPECT_EQ(box.GetSelectedPath(), u"C:\\");

    // Filled with x, so that a missing terminator would show up in the comparisons.
    std::vector<char16_t> buffer(drive_box::kPathBuffer, u'x');
    const auto into = reinterpret_cast<LPARAM>(buffer.data());
    // The twelve characters of the path and the terminator.
    EXPECT_EQ(SendMessage(box, drive_box::kGetItemPath, 0, into), 13);
    EXPECT_EQ(std::u16string(buffer.data()), u"C:\\srv\\discs");
    // 303 characters are more than the buffer takes, and the answer is 0 instead of a cut path.
    box.SetBrowsedPath(u"C:\\" + std::u16string(300, u'a'));
    EXPECT_EQ(SendMessage(box, drive_box::kGetItemPath, 0, into), 0);
    // Here the size comes with the message: room for 5 means four characters and the terminator.
    SendMessage(box, drive_box::kGetBrowsedPath, 5, into);
    EXPECT_EQ(std::u16string(buffer.data()), u"C:\\a");
}

TEST(DriveComboBox, ShowsTheEndOfANameThatIsTooLong) {
    struct Box : DriveComboBox {
        using DriveComboBox::fitText;
    };
    const Scene scene("");
    const Box box;
    const MemoryDC dc;
    const auto fitted = [&](std::u16string_view room) {
        // The room is given as a text whose width it has, which keeps the test independent of the
        // font.
        return box.fitText(dc, u"Maker Writer 2", dc.GetTextExtent(room).cx);
    };
    EXPECT_EQ(fitted(u"Maker Writer 2"), u"Maker Writer 2");
    EXPECT_EQ(fitted(u"...Writer 2"), u"...Writer 2");
    // Even where the dots themselves do not fit, they are what remains.
    EXPECT_EQ(fitted(u"."), u"...");
}

TEST(DriveComboBox, LinkedBoxesShareTheirChoice) {
    const std::string rest = " browse='true' hardDrives='true' width='90' height='30'/>";
    Scene scene("<driveComboBox id='primary'" + rest +
                "<driveComboBox id='linked' link='true' boundLeft='primary'" + rest +
                "<driveComboBox id='alone' boundLeft='linked'" + rest);
    auto* primary = scene.frame.child<DriveComboBox>(u"primary");
    auto& linked = *scene.frame.child<DriveComboBox>(u"linked");
    auto& alone = *scene.frame.child<DriveComboBox>(u"alone");
    // Its rows are one further down than those of the others.
    primary->SetBrowsedPath(u"C:\\srv");
    const Heard heard(scene.frame);

    SetFocus(linked);
    scene.desktop.tap(VK_END);
    EXPECT_EQ(primary->GetSelectedPath(), u"BROWSE");
    EXPECT_EQ(alone.GetSelectedPath(), u"C:\\");
    // The linked partner reports its change to the parent as well, and before the box that had the
    // key.
    EXPECT_THAT(heard.from(CBN_SELCHANGE), ElementsAre(primary->hwnd(), linked.hwnd()));

    primary->SelectPath(u"C:\\");
    EXPECT_EQ(linked.GetSelectedPath(), u"C:\\");

    // The remaining box must still work once its partner is gone.
    scene.frame.removeChildWindow(primary);
    EXPECT_TRUE(linked.SelectPath(u"BROWSE"));
}

TEST(HubCategory, ChoosesATaskByItsCommand) {
    const Scene scene("");
    const TaskListStyle style;
    const GUID second{2};
    std::vector<GUID> chosen;
    HubCategory category(style, {.items = {{GUID{1}}, {second}}},
                         [&](const GUID& task) { chosen.push_back(task); });
    category.create({.parent = scene.frame});
    // These are the commands 99, 101 and 102: one before the first task, the second task, and one
    // past the last. The category stays collapsed, so commands do not need visible rows.
    for (const int index : {-1, 1, 2}) {
        SendMessage(category, WM_COMMAND,
                    static_cast<WPARAM>(HubCategory::kFirstTaskCommand + index));
    }
    EXPECT_EQ(chosen, std::vector{second});
}

TEST(BitBudget, FillsItsShareOfTheRing) {
    Scene scene(
        "<bitBudget id='it' image='blue' imageFill='red' imageOver='blue' innerRadius='20' "
        "width='100'"
        " height='100'/>");
    auto& gauge = *scene.frame.child<BitBudget>(u"it");
    // Against the clock from three, and then the hole.
    const auto filled = [&] {
        std::string marks;
        // The middle of each quarter, at 45, 135, 225 and 315 degrees, and a point about 7 from
        // the centre, well inside the inner radius of 20.
        for (const POINT at : {POINT{75, 25}, {25, 25}, {25, 75}, {75, 75}, {55, 45}}) {
            marks += scene.colorAt(gauge, at) == kRed ? 'x' : '-';
        }
        return marks;
    };
    // 25 percent is 90 degrees and passes the first point; 70 percent is 252 and passes three. 101
    // is out of range and leaves the 25 before it standing.
    const std::pair<unsigned, std::string> steps[] = {{1, "-----"},  {25, "x----"},  {101, "x----"},
                                                      {70, "xxx--"}, {100, "xxxx-"}, {0, "-----"}};
    for (const auto& [percent, marks] : steps) {
        SendMessage(gauge, BitBudget::kSetPercent, percent);
        EXPECT_EQ(filled(), marks) << percent;
    }

    // A need above 100 percent brings up the blue imageOver.
    gauge.showNeed(101);
    EXPECT_EQ(scene.colorAt(gauge, {75, 25}), kBlue);

    gauge.SetPercent(25);
    // The centre moves to 100, 100. The first point is then at 45 degrees, inside the filled
    // quarter; the second is at about 108 degrees, just beyond it.
    MoveWindow(gauge, {0, 0, 200, 200});
    EXPECT_EQ(scene.colorAt(gauge, {150, 50}), kRed);
    EXPECT_EQ(scene.colorAt(gauge, {75, 25}), kBlue);
}

TEST(HubTovanButton, WearsItsOverlayWhileItIsEnabled) {
    Scene scene("<hubTovanButton id='it' dontProcessButtonProperties='1' width='30' height='30'/>");
    auto& button = *scene.frame.child<HubTovanButton>(u"it");
    button.SetOverlayImage(scene.skin.GetBitmap(u"red"));
    EXPECT_EQ(scene.colorAt(button, {4, 4}), kRed);
    // Outside the eight pixels of the picture, which shows that it is not stretched over the
    // button.
    EXPECT_NE(scene.colorAt(button, {12, 12}), kRed);
    EnableWindow(button, false);
    EXPECT_NE(scene.colorAt(button, {4, 4}), kRed);
}

TEST(Frame, PassesCommandsOnAndLetsItsParentColourOrPaintIt) {
    Scene scene(
        "<frame id='sunken' width='100' height='100'>"
        "<pushButton id='button' width='20' height='20'/></frame>"
        "<frame id='bare' noFrame='true' boundLeft='sunken' width='50' height='50'/>");
    const HWND sunken = scene.frame[u"sunken"];
    const Heard heard(scene.frame);
    scene.desktop.click({10, 10});
    // Code 0 is a click. The sender is still the button, not the frame that passed the command on.
    EXPECT_THAT(heard.from(0), ElementsAre(scene.frame[u"button"]));
    // No edge and no ground of its own, so the white of the window shows through.
    EXPECT_FALSE(scene.inked(scene.frame[u"bare"], {0, 0, 50, 50}));

    SendMessage(sunken, Frame::kSetBrushColor, kBlue);
    EXPECT_EQ(scene.colorAt(sunken, {50, 50}), kBlue);
    SendMessage(sunken, Frame::kSetOwnerPaint, true);
    // Paints at once, so the notification has arrived before the check.
    RedrawWindow(sunken, nullptr, RDW_INVALIDATE | RDW_UPDATENOW);
    EXPECT_THAT(heard.from(FN_PAINT), ElementsAre(sunken));
}

TEST(TrackInfoText, StacksItsLinesFromTheTopAndCutsEachByItself) {
    Scene scene(
        "<trackinfotext id='it' transparent='true' textAlign='left' width='100'"
        " height='120'/>");
    const HWND label = scene.frame[u"it"];
    const LONG line = MemoryDC().GetTextMetrics().height;
    SetWindowText(label, u"A title that is much too long for its line\n\nAB");
    // The long title fills its line up to the right edge but does not wrap: the empty second line
    // stays blank, and the short third one has ink at its left.
    EXPECT_TRUE(scene.inked(label, {70, 0, 100, line}));
    EXPECT_FALSE(scene.inked(label, {0, line, 100, 2 * line}));
    EXPECT_TRUE(scene.inked(label, {0, 2 * line, 30, 3 * line}));
    EXPECT_FALSE(scene.inked(label, {0, 3 * line, 100, 120}));
}

// Accepts everything and does nothing; the test needs an object that can be registered.
struct NoDrops final : ComObject<IDropTarget> {
    HRESULT DragEnter(IDataObject*, DWORD, POINT, DWORD*) override { return S_OK; }
    HRESULT DragOver(DWORD, POINT, DWORD*) override { return S_OK; }
    HRESULT DragLeave() override { return S_OK; }
    HRESULT Drop(IDataObject*, DWORD, POINT, DWORD*) override { return S_OK; }
};

TEST(CHelpTip, ShowsATextThatWasSetEarlyAndTakesDrops) {
    Scene scene("");
    const auto target = makeObject<NoDrops>();
    CHelpTip tip;
    tip.SetText(u"Drop files here");
    tip.Create({10, 10, 110, 60}, scene.frame);
    tip.SetDropTarget(target.get());
    EXPECT_EQ(GetWindowText(tip), u"Drop files here");
    // Close to the lower right corner of a hint 100 by 50, away from both the text and the border.
    EXPECT_EQ(scene.colorAt(tip, {95, 45}), GetSysColor(SysColor::infoBackground));
    // The refusal proves that SetDropTarget had registered the window.
    EXPECT_EQ(RegisterDragDrop(tip, target.get()), DRAGDROP_E_ALREADYREGISTERED);
}

}  // namespace
}  // namespace tovan::launcher
