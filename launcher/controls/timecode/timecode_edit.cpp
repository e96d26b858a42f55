#include "launcher/controls/timecode/timecode_edit.h"

#include <algorithm>
#include <utility>

#include "launcher/skin/drag_data.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"
#include "launcher/skin/xml_window_factory.h"
#include "platform/base/format.h"
#include "platform/controls/control_styles.h"
#include "platform/controls/edit.h"
#include "platform/window/input.h"
#include "platform/window/message_loop.h"
#include "platform/window/paint.h"
#include "platform/window/window_font.h"

namespace tovan::launcher {
namespace {

const XMLWindowFactoryImpl<CTimeCodeEditCtrl> timeCodeEditCtrlFactory(u"timeCodeEditCtrl");

constexpr LONG kSpinWidth = 15;
/// Room for the caret, and for digits that are wider than a zero.
constexpr LONG kFieldMargins = 4;

/// The numbers of a timecode; one without hours has fewer. Nothing when it has none at all,
/// or a sign, for which there is no field.
std::optional<CTimeCodeEditCtrl::Fields> numbersIn(std::u16string_view timecode) {
    if (timecode.starts_with(u'-')) return std::nullopt;
    std::optional<CTimeCodeEditCtrl::Fields> numbers;
    bool inNumber = false;
    for (const char16_t letter : timecode) {
        const bool digit = letter >= u'0' && letter <= u'9';
        if (digit && !inNumber) {
            const auto before = numbers.value_or(CTimeCodeEditCtrl::Fields{});
            numbers = {before[1], before[2], before[3], 0};
        }
        if (digit) numbers->back() = numbers->back() * 10 + (letter - u'0');
        inNumber = digit;
    }
    return numbers;
}

}  // namespace

/// Knows only the window, which may end while a drag still holds the target.
class CTimeCodeEditCtrl::DropTarget final : public ComObject<IDropTarget> {
  public:
    explicit DropTarget(HWND window) : window_(window) {}

    HRESULT DragEnter(IDataObject* data, DWORD keys, POINT screen, DWORD* effect) override {
        accepts_ = data && DataObjectHasTimecode(*data, false);
        return DragOver(keys, screen, effect);
    }

    HRESULT DragOver(DWORD, POINT, DWORD* effect) override {
        *effect = accepts_ ? DROPEFFECT_COPY : DROPEFFECT_NONE;
        return S_OK;
    }

    HRESULT DragLeave() override { return S_OK; }

    HRESULT Drop(IDataObject* data, DWORD, POINT, DWORD* effect) override {
        *effect = DROPEFFECT_NONE;
        auto* const control = of<CTimeCodeEditCtrl>(window_);
        if (!control || !data) return S_OK;
        try {
            const auto time = ReadTimecodeFromDataObject(*data, control->mode_, false);
            if (!time) return S_OK;
            control->SetValue(*time);
        } catch (...) {
            return E_UNEXPECTED;
        }
        control->OnFieldChanged(0, true);
        *effect = DROPEFFECT_COPY;
        return S_OK;
    }

  private:
    const HWND window_;
    bool accepts_ = false;
};

WNDCLASSEX& CTimeCodeEditCtrl::kind() {
    static WNDCLASSEX kind = controlClass<CTimeCodeEditCtrl>(u"TimeCodeEditCtrl");
    return kind;
}

const MessageMap& CTimeCodeEditCtrl::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&CTimeCodeEditCtrl::OnCreate),
            on<WM_DESTROY>(&CTimeCodeEditCtrl::OnDestroy),
            on<WM_SIZE>(&CTimeCodeEditCtrl::OnSize),
            on<WM_SETFOCUS>(&CTimeCodeEditCtrl::OnSetFocus),
            on<WM_ENABLE>(&CTimeCodeEditCtrl::OnEnable),
            on<WM_COMMAND>(&CTimeCodeEditCtrl::OnFieldSetFocus),
            on<WM_VSCROLL>(&CTimeCodeEditCtrl::OnVScroll),
            on<CTimeEditImpl::kCommitted>(&CTimeCodeEditCtrl::OnFieldChanged),
        },
        XMLControlImpl::messages());
    return map;
}

// Creation

CTimeCodeEditCtrl::~CTimeCodeEditCtrl() {
    OnDestroy();
}

void CTimeCodeEditCtrl::ReadAttributes(const XMLAttributeParser& attributes) {
    XMLControlImpl::ReadAttributes(attributes);
    XMLSkin& skin = *GetSkin();
    if (const auto name = attributes.GetValue(u"font")) font_ = skin.findFont(*name);
    if (const auto name = attributes.GetValue(u"image")) image_ = skin.findBitmap(*name);
    fontColor_ = skin.readColor(attributes, u"fontColor");
    allowDragDrop_ = attributes.GetBool(u"allowDragDrop");
}

Font CTimeCodeEditCtrl::font() const {
    if (font_ && font_->GetHFont()) return font_->GetHFont();
    const Font outer = GetWindowFont(GetParent(hwnd()));
    return outer ? outer : Font::system();
}

LRESULT CTimeCodeEditCtrl::OnCreate() {
    CreateChildWindows();
    if (allowDragDrop_) RegisterDragDrop(hwnd(), makeObject<DropTarget>(hwnd()).get());
    ModifyStyleEx(hwnd(), 0, WS_EX_CONTROLPARENT);
    int id = GetDlgCtrlID(hwnd());
    const auto make = [&](std::u16string_view className, DWORD style) {
        return CreateWindowEx({.className = className,
                               .style = WS_CHILD | WS_VISIBLE | style,
                               .parent = hwnd(),
                               .id = ++id});
    };
    for (CTimeEditImpl& field : fields_) {
        field.subclass(make(u"EDIT", WS_TABSTOP | ES_NUMBER | ES_CENTER));
        SendMessage(field, WM_SETFONT, font().handle().wparam());
    }
    if (GetWindowStyle(hwnd()) & kWithSpin) {
        // No stop of the Tab key: the arrow keys work in the fields, which commit what they count.
        spin_ = UpDown(make(u"msctls_updown32", UDS_SETBUDDYINT | UDS_ARROWKEYS));
        bindSpin(fields_.front());
    }
    return 0;
}

Answer CTimeCodeEditCtrl::OnDestroy() {
    if (allowDragDrop_) RevokeDragDrop(hwnd());
    return passOn();
}

bool CTimeCodeEditCtrl::AddToolTip() {
    constexpr const char16_t* kUnits[] = {u" hours", u" minutes", u" seconds", u" frames"};
    if (toolTipText_.empty()) return false;
    for (std::size_t i = 0; i < fields_.size(); ++i) {
        const std::u16string text = toolTipText_ + kUnits[i];
        if (!GetToolTipWindow().addTool(TOOLINFO::of(fields_[i], text, hwnd()))) return false;
    }
    return true;
}

// The value

auto CTimeCodeEditCtrl::GetFields() const -> Fields {
    Fields numbers;
    std::ranges::transform(fields_, numbers.begin(), &CTimeEditImpl::number);
    return numbers;
}

void CTimeCodeEditCtrl::SetFields(const Fields& numbers) {
    for (std::size_t i = 0; i < fields_.size(); ++i) fields_[i].show(numbers[i]);
}

Seconds CTimeCodeEditCtrl::GetValue() const {
    const auto [hours, minutes, seconds, frames] = GetFields();
    return Seconds(format(u"%02d:%02d:%02d:%02d", hours, minutes, seconds, frames), mode_);
}

void CTimeCodeEditCtrl::SetValue(const Seconds& value, int mode) {
    if (mode != kSameMode && std::exchange(mode_, mode) != mode) {
        UpdateFrameRate(mode);
        InvalidateBackground();
        InvalidateRect(hwnd());
    }
    const auto numbers = numbersIn(value.ToTimecode(mode_, true));
    SetFields(numbers.value_or(Fields{}));
    if (numbers) return;
    for (const CTimeEditImpl& field : fields_) SetWindowText(field, u"");
}

void CTimeCodeEditCtrl::SetMode(int mode) {
    if (mode != mode_) SetValue(GetValue(), mode);
}

void CTimeCodeEditCtrl::UpdateFrameRate(int mode) {
    constexpr std::pair<int, int> kRates[] = {
        {TC_30, 30}, {TC_2997_DROP, 30}, {TC_2997_NONDROP, 30}, {TC_30_DROP, 30}, {TC_25, 25}};
    for (const auto& [known, rate] : kRates) {
        if (known == mode) fields_.back().maximum = rate - 1;
    }
    if (GetFocus() == fields_.back().hwnd()) bindSpin(fields_.back());
}

// The user

void CTimeCodeEditCtrl::OnSetFocus() {
    SetFocus(fields_.front());
}

Answer CTimeCodeEditCtrl::OnEnable(bool enabled) {
    for (const CTimeEditImpl& field : fields_) EnableWindow(field, enabled);
    EnableWindow(spin_, enabled);
    InvalidateBackground();
    return passOn();
}

void CTimeCodeEditCtrl::bindSpin(const CTimeEditImpl& field) {
    if (!spin_.hwnd()) return;
    // The arrows write numbers without a leading zero.
    const std::u16string text = GetWindowText(field);
    spin_.setBuddy(field);
    spin_.setRange(0, field.maximum);
    SetWindowText(field, text);
    if (GetFocus() == field.hwnd()) Edit(field.hwnd()).selectAll();
}

Answer CTimeCodeEditCtrl::OnFieldSetFocus(int, int code, HWND window) {
    const auto* field = of<CTimeEditImpl>(window);
    if (code != EN_SETFOCUS || !field) return passOn();
    bindSpin(*field);
    return 0;
}

void CTimeCodeEditCtrl::OnVScroll() {
    pendingChange_ |= std::ranges::any_of(fields_, &CTimeEditImpl::changed);
    SetFields(GetFields());
}

void CTimeCodeEditCtrl::OnFieldChanged(WPARAM next, LPARAM changed) {
    pendingChange_ |= changed != 0;
    if (IsChild(hwnd(), HWND::from(next)) || !std::exchange(pendingChange_, false)) return;
    SetFields(GetFields());
    SendMessage(GetParent(hwnd()), kValueChanged, reinterpret_cast<WPARAM>(this),
                GetDlgCtrlID(hwnd()));
}

// Layout and painting

Answer CTimeCodeEditCtrl::OnSize() {
    layOut();
    return passOn();
}

/// One row in the middle, with room for a separator between the fields.
void CTimeCodeEditCtrl::layOut() {
    MemoryDC dc;
    dc.SelectFont(font());
    const RECT room = clientArea().grownBy(-1, -1);
    const SIZE digits = dc.GetTextExtent(u"00");
    const SIZE size{digits.cx + kFieldMargins, std::min(digits.cy, room.height())};
    const LONG gap = dc.GetTextExtent(u":").cx;
    const LONG spin = spin_.hwnd() ? kSpinWidth : 0;
    POINT at{room.left + (room.width() - 3 * gap - 4 * size.cx - spin - 1) / 2,
             room.top + (room.height() - size.cy) / 2};
    for (const CTimeEditImpl& field : fields_) {
        MoveWindow(field, RECT::at(at, size));
        at.x += size.cx + gap;
    }
    if (spin)
        MoveWindow(spin_, {clientArea().right - spin, 0, clientArea().right, clientArea().bottom});
}

void CTimeCodeEditCtrl::PaintBackground(DC& dc) {
    const bool enabled = IsWindowEnabled(hwnd());
    RECT box = clientArea();
    if (spin_.hwnd()) box.right -= kSpinWidth + 1;
    if (image_) {
        image_->Draw(dc, box);
    } else {
        dc.FillRect(box, bkgndColor_.value_or(GetSysColor(SysColor::window)));
        dc.FrameRect(box, GetSysColor(SysColor::windowText));
    }
    if (!enabled) dc.FillRect(box.grownBy(-1, -1), Brush(SysColor::buttonFace));

    const auto saved = dc.save();
    dc.SelectFont(font());
    dc.SetBkTransparent(true);
    dc.SetTextColor(enabled ? fontColor_.value_or(GetSysColor(SysColor::windowText))
                            : GetSysColor(SysColor::grayText));
    const bool dropFrame = mode_ == TC_2997_DROP || mode_ == TC_30_DROP;
    for (std::size_t i = 0; i + 1 < fields_.size(); ++i) {
        const RECT field = GetPlace(fields_[i]);
        dc.TextOut({field.right, field.top}, dropFrame ? u";" : u":");
    }
}

void CTimeCodeEditCtrl::CopyState(const XMLControlImpl& other) {
    XMLControlImpl::CopyState(other);
    const auto* model = dynamic_cast<const CTimeCodeEditCtrl*>(&other);
    if (!model) return;
    mode_ = model->mode_;
    pendingChange_ = model->pendingChange_;
    font_ = model->font_;
    image_ = model->image_;
    fontColor_ = model->fontColor_;
    allowDragDrop_ = model->allowDragDrop_;
    UpdateFrameRate(mode_);
}

}  // namespace tovan::launcher
