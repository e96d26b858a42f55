/*
 * Builds a modal box from a type, a text and names, and gives back the id of the answer that ended
 * it. The constructor settles what Enter and Esc answer and what the buttons are called; start()
 * then measures the text, derives the size of the box from it and creates the controls. askWhile()
 * adds a condition that a timer asks again and again, and showError() puts the text of an
 * exception into a box. The parts lean on each other: escapeOf() on the order of the ids in a row,
 * and the places of the buttons on the common width of questions.
 */
#include "platform/dialogs/message_box.h"

#include <algorithm>
#include <atomic>
#include <optional>
#include <vector>

#include "platform/base/debug.h"
#include "platform/controls/button.h"
#include "platform/controls/static_text.h"
#include "platform/dialogs/message_box_buttons.h"
#include "platform/dialogs/question_ground.h"
#include "platform/dialogs/system_icon.h"
#include "platform/drawing/dc.h"
#include "platform/resources/standard_texts.h"
#include "platform/window/desktop.h"
#include "platform/window/error_guard.h"
#include "platform/window/input.h"
#include "platform/window/work_area.h"

namespace tovan {

namespace {

constexpr LONG kMargin = 24;
constexpr LONG kIconSize = 32;
constexpr LONG kIconGap = 16;
/// Lines that are easy to read.
constexpr LONG kTextWidth = 400;
constexpr LONG kMinimumWidth = 320;
/// Of all that have a choice. When one follows the other, no button may come to the place of
/// another one.
constexpr LONG kQuestionWidth = kMargin + kIconSize + kIconGap + kTextWidth + kMargin;
constexpr SIZE kButton{88, 30};
constexpr LONG kButtonGap = 8;
constexpr LONG kButtonPadding = 16;
constexpr LONG kOptionHeight = 24;
constexpr LONG kOptionGap = 12;
constexpr int kOptionId = 100;
constexpr LONG kFooterMargin = 16;
constexpr LONG kFooterHeight = kButton.cy + 2 * kFooterMargin;
constexpr WPARAM kPollTimer = 1;
// How long a box may outlast its question, roughly, since tick() asks no more often than this.
constexpr DWORD kPollMilliseconds = 100;

struct ButtonSet {
    UINT type;
    std::vector<int> ids;
};
// The ids stand from left to right. escapeOf() takes the last one for the way out, and buttonsOf()
// falls back on the first row, so neither order can change without them.
const ButtonSet kButtonSets[] = {
    {MB_OK, {IDOK}},
    {MB_OKCANCEL, {IDOK, IDCANCEL}},
    {MB_ABORTRETRYIGNORE, {IDABORT, IDRETRY, IDIGNORE}},
    {MB_YESNOCANCEL, {IDYES, IDNO, IDCANCEL}},
    {MB_YESNO, {IDYES, IDNO}},
};

// The reference points into the static table, so callers may keep it. A type without a row gets
// the single OK button.
const std::vector<int>& buttonsOf(UINT type) {
    const auto set = std::ranges::find(kButtonSets, type & MB_TYPEMASK, &ButtonSet::type);
    return set == std::end(kButtonSets) ? kButtonSets[0].ids : set->ids;
}

using Names = std::initializer_list<std::u16string_view>;

// Counts the buttons of the set, not the help button. MB_YESNO with only {u"Replace"} has one
// name, so it is not a pair of verbs, and neither is a pair with an empty name.
bool hasTwoVerbs(UINT type, Names names) {
    return buttonsOf(type).size() == 2 && names.size() == 2 &&
           std::ranges::none_of(names, &std::u16string_view::empty);
}

/// The answer of Esc and of the close button. A bare "Yes" or "No" does not tell which is harmless.
std::optional<int> escapeOf(UINT type, Names names) {
    const std::vector<int>& ids = buttonsOf(type);
    // Comes first, as it has to win over the second verb, which the next line would choose.
    if (type & kEscapeIsFirstButton) return ids.front();
    // MB_OK gives IDOK and MB_OKCANCEL gives IDCANCEL. MB_YESNO without names and
    // MB_ABORTRETRYIGNORE pass none of these tests and end up without an answer.
    if (hasTwoVerbs(type, names) || ids.size() == 1 || ids.back() == IDCANCEL) return ids.back();
    return {};
}

/// The answer of Enter.
int defaultOf(UINT type, Names names) {
    // For two verbs escapeOf() always has a value, so it can be dereferenced here. MB_DEFBUTTON2
    // and MB_DEFBUTTON3 have no say in this case.
    if (hasTwoVerbs(type, names) && !(type & kEnterAgrees)) return *escapeOf(type, names);
    const std::vector<int>& ids = buttonsOf(type);
    // Turns the flag into an index: 0x100 / 0x100 is 1 and 0x200 / 0x100 is 2. The next line caps
    // it, so MB_DEFBUTTON3 with two buttons means the second.
    const std::size_t wanted = (type & MB_DEFMASK) / MB_DEFBUTTON2;
    return ids[std::min(wanted, ids.size() - 1)];
}

std::u16string nameOf(int button) {
    if (button == IDHELP) return standardText(StandardText::help);
    // The standard texts are numbered like the buttons.
    return standardText(StandardText(static_cast<int>(StandardText::ok) + button - IDOK));
}

// An empty icon makes start() leave out the column for it, and the text begins at the margin.
Icon iconOf(UINT type) {
    switch (type & MB_ICONMASK) {
        case MB_ICONERROR:
            return LoadIcon(SystemIcon::error);
        case MB_ICONQUESTION:
            return LoadIcon(SystemIcon::question);
        case MB_ICONWARNING:
            return LoadIcon(SystemIcon::warning);
        case MB_ICONINFORMATION:
            return LoadIcon(SystemIcon::information);
        default:
            return {};
    }
}

// A text of 50 needs 50 + 32 = 82 and gets the usual 88; one of 80 gets 112.
LONG widthOf(std::u16string_view name) {
    const LONG text = MemoryDC().MeasureText(name, {}, DT_SINGLELINE).width();
    return std::max(kButton.cx, text + 2 * kButtonPadding);
}

// Has no controls and no size, since both depend on the text; start() adds them.
const DialogTemplate kEmptyDialog{.style = WS_POPUP | WS_CAPTION | WS_SYSMENU};

/// Text on paper, beside an icon, and the buttons in a row below.
class MessageBoxDialog final : public CDialogImpl {
  public:
    MessageBoxDialog(std::u16string_view text, std::u16string_view caption, UINT type, Names names,
                     MessageBoxOption* option)
        : CDialogImpl(kEmptyDialog),
          text_(text),
          caption_(caption),
          type_(type),
          option_(option),
          escape_(escapeOf(type, names)),
          default_(defaultOf(type, names)) {
        // Names are handed out from left to right. Where they run out, or one is empty, the
        // standard name steps in: {u"Replace"} on MB_YESNO gives "Replace" and "&No".
        auto name = names.begin();
        for (const int id : buttonsOf(type)) {
            std::u16string own(name != names.end() ? *name++ : u"");
            if (own.empty()) own = nameOf(id);
            buttons_.push_back({id, own, widthOf(own)});
        }
        // Added after the set, so it stands rightmost, takes none of the given names and has no
        // part in what Enter and Esc mean.
        if (type & MB_HELP) buttons_.push_back({IDHELP, nameOf(IDHELP), widthOf(nameOf(IDHELP))});
    }

    // To be called before DoModal(): start() sets the timer only when there is a condition by
    // then.
    void closeUnless(std::function<bool()> matters) { matters_ = std::move(matters); }
    bool hasClosedByItself() const { return hasClosedByItself_; }

  private:
    struct NamedButton {
        int id;
        std::u16string name;
        LONG width;
    };

    const MessageMap& messages() const override;

    void start();
    LONG footerWidth() const;
    void addButtons(POINT at);
    HWND add(std::u16string_view kind, std::u16string_view text, DWORD style, const RECT& place,
             int id = 0);
    bool erase(DC& dc);
    HBRUSH colorText(DC& dc, HWND control);
    void cancel();
    void tick();
    void askForHelp() { SendMessage(GetOwner(hwnd()), WM_HELP); }
    Answer ended();

    std::u16string text_;
    std::u16string caption_;
    UINT type_;
    // Belongs to the caller and is written when the window goes, so it has to live until DoModal()
    // has returned. Null when there is nothing to tick.
    MessageBoxOption* option_;
    // Empty when no answer can be taken for the harmless one; cancel() then beeps and the box
    // stays.
    std::optional<int> escape_;
    int default_;
    std::vector<NamedButton> buttons_;
    std::function<bool()> matters_;
    // Tells the IDCANCEL of tick() from one that the user has chosen.
    bool hasClosedByItself_ = false;
};

const MessageMap& MessageBoxDialog::messages() const {
    static const MessageMap map{
        on<WM_INITDIALOG>(&MessageBoxDialog::start),
        on<WM_ERASEBKGND>(&MessageBoxDialog::erase),
        on<WM_CTLCOLORSTATIC>(&MessageBoxDialog::colorText),
        onCommand(IDHELP, &MessageBoxDialog::askForHelp),
        onCommand(IDCANCEL, &MessageBoxDialog::cancel),
        on<WM_TIMER>(&MessageBoxDialog::tick),
        on<WM_DESTROY>(&MessageBoxDialog::ended),
    };
    return map;
}

/// As narrow as can be read well; wider when it would not fit on the screen.
SIZE textSize(std::u16string_view text, const RECT& screen) {
    // What is left for the text beside the footer and four margins. The box itself needs only two
    // of them, so it stays 2 * 24 = 48 lower than the work area.
    const LONG room = screen.height() - kFooterHeight - 4 * kMargin;
    SIZE size;
    // Tries 400, 600, 800 and so on, and keeps the first width at which the text is low enough.
    for (LONG width = kTextWidth; width < screen.width() - 6 * kMargin; width += kTextWidth / 2) {
        size = MemoryDC().MeasureText(text, {0, 0, width, 0}, DT_WORDBREAK | DT_NOPREFIX).size();
        if (size.cy <= room) break;
    }
    // When even the widest was too high, the height is cut, so that the buttons stay on the screen
    // and the end of the text is lost instead.
    return {size.cx, std::min(size.cy, room)};
}

void MessageBoxDialog::start() {
    SetWindowText(hwnd(), caption_);
    if (matters_) SetTimer(hwnd(), kPollTimer, kPollMilliseconds);
    const Icon icon = iconOf(type_);
    const SIZE text = textSize(text_, workAreaOf(GetOwner(hwnd())));
    POINT textAt{kMargin, kMargin};
    LONG height = text.cy;
    if (icon) {
        const RECT place = RECT::at(textAt, {kIconSize, kIconSize});
        StaticText(add(u"STATIC", {}, SS_ICON, place)).setIcon(icon);
        // One or two lines stand beside the middle of the icon.
        textAt = {place.right + kIconGap, kMargin + std::max(0, (kIconSize - text.cy) / 2)};
        // A single line is lower than the icon, and what follows must clear both.
        height = std::max(height, kIconSize);
    }
    add(u"STATIC", text_, SS_LEFT | SS_NOPREFIX, RECT::at(textAt, text));
    LONG width = text.cx;
    if (option_) {
        // In line with the text, not with the icon. The height still lacks the option here; it is
        // added once the place is settled.
        const POINT at{textAt.x, kMargin + height + kOptionGap};
        const LONG wanted = kOptionHeight + widthOf(option_->text);
        add(u"BUTTON", option_->text, WS_TABSTOP | BS_AUTOCHECKBOX,
            RECT::at(at, {wanted, kOptionHeight}), kOptionId);
        CheckDlgButton(hwnd(), kOptionId, option_->checked);
        width = std::max(width, wanted);
        height += kOptionGap + kOptionHeight;
    }

    // A choice gets 24 + 32 + 16 + 400 + 24 = 496 even without an icon or with a short text. The
    // help button counts as a second one.
    const LONG least = buttons_.size() > 1 ? kQuestionWidth : kMinimumWidth;
    const SIZE dialog{std::max({least, textAt.x + width + kMargin, footerWidth()}),
                      height + 2 * kMargin + kFooterHeight};
    SetWindowPos(hwnd(), {}, RECT::at({}, dialog), SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    // The row is flush right. Two buttons of 88 make a footer of 216, so in a box of 496 they
    // begin at 296 and 392, and the last ends at 480, 16 before the edge.
    addButtons({dialog.cx - footerWidth() + kFooterMargin, dialog.cy - kFooterMargin - kButton.cy});
}

LONG MessageBoxDialog::footerWidth() const {
    // The loop adds a gap for each button, one more than there are between them, so one is taken
    // off beforehand.
    LONG width = 2 * kFooterMargin - kButtonGap;
    for (const NamedButton& button : buttons_) width += button.width + kButtonGap;
    return width;
}

void MessageBoxDialog::addButtons(POINT at) {
    for (const NamedButton& button : buttons_) {
        const DWORD kind = button.id == default_ ? BS_DEFPUSHBUTTON : BS_PUSHBUTTON;
        add(u"BUTTON", button.name, WS_TABSTOP | kind, RECT::at(at, {button.width, kButton.cy}),
            button.id);
        at.x += button.width + kButtonGap;
    }
    // What both Enter and Esc answer to a question costs nobody anything.
    if (buttonsOf(type_).size() > 1 && escape_ == default_)
        markHarmless(GetDlgItem(hwnd(), default_));
    // Comes after the loop, because the button has to exist. From here on the space bar presses it
    // as well.
    SetFocus(GetDlgItem(hwnd(), default_));
}

HWND MessageBoxDialog::add(std::u16string_view kind, std::u16string_view text, DWORD style,
                           const RECT& place, int id) {
    return CreateWindowEx({.className = kind,
                           .text = text,
                           .style = WS_CHILD | WS_VISIBLE | style,
                           .x = place.left,
                           .y = place.top,
                           .cx = place.width(),
                           .cy = place.height(),
                           .parent = hwnd(),
                           .id = id});
}

// Returning true tells the system that the ground is done, so that it does not paint its own over
// it.
bool MessageBoxDialog::erase(DC& dc) {
    paintQuestionGround(dc, GetClientRect(hwnd()), kFooterHeight);
    return true;
}

// The null brush leaves the painted ground visible behind the text and the icon.
HBRUSH MessageBoxDialog::colorText(DC& dc, HWND) {
    dc.SetTextColor(GetSysColor(SysColor::windowText));
    return Brush::null().handle();
}

void MessageBoxDialog::cancel() {
    if (escape_) {
        EndDialog(hwnd(), *escape_);
    } else {
        MessageBeep();
    }
}

// Ends with IDCANCEL even if the box has no such button, so callers of askWhile() must expect it
// from any type. The flag is set first, for askWhile() to read after DoModal().
void MessageBoxDialog::tick() {
    if (!matters_ || matters_()) return;
    hasClosedByItself_ = true;
    EndDialog(hwnd(), IDCANCEL);
}

Answer MessageBoxDialog::ended() {
    // A window's children still exist during its WM_DESTROY, so the tick can be read here,
    // whichever way the box was closed.
    if (option_) option_->checked = IsDlgButtonChecked(hwnd(), kOptionId);
    return passOn();
}

}  // namespace

int MessageBox(HWND owner, std::u16string_view text, std::u16string_view caption, UINT type,
               std::initializer_list<std::u16string_view> buttons, MessageBoxOption* option) {
    return MessageBoxDialog(text, caption, type, buttons, option).DoModal(owner);
}

int askWhile(const std::function<bool()>& matters, HWND owner, std::u16string_view text,
             std::u16string_view caption, UINT type,
             std::initializer_list<std::u16string_view> buttons) {
    MessageBoxDialog box(text, caption, type, buttons, nullptr);
    box.closeUnless(matters);
    const int answer = box.DoModal(owner);
    // What takes the place of a box that has closed by itself was not brought about by its user.
    if (box.hasClosedByItself()) comesByItself();
    return answer;
}

void showError(const std::exception_ptr& error) {
    const std::u16string text = errorText(error);
    OutputDebugString(text + u'\n');
    static std::atomic<bool> showing;
    // The desktop is asked first: the other way round the flag would be set and stay so, since End
    // does not exist yet. Whoever finds the flag set leaves without touching it.
    if (!hasDesktop() || showing.exchange(true)) return;
    // Clears the flag also when MessageBox() throws, else no later error would be shown.
    struct End {
        ~End() { showing = false; }
    } const end;
    MessageBox(GetActiveWindow(), text, standardText(StandardText::applicationTitle), MB_ICONERROR);
}

}  // namespace tovan
