/*
 * Shows a text, a thin line or an icon, chosen by the type in the style. paint() fills the ground
 * first and then branches on that type; for text, textFormat() turns the styles into drawing
 * flags. Without SS_NOTIFY the control lets the mouse through, so clicked() sends its command only
 * for controls that have this style.
 */
#include <utility>

#include "platform/controls/control.h"
#include "platform/controls/static_text.h"

namespace tovan {

namespace {

class StaticControl final : public Control {
  public:
    using Control::Control;

  private:
    const MessageMap& messages() const override;
    void paint(DC& dc) override;

    // One number and not a set of flags: compare it with ==, while has() tests the style bits
    // beside it.
    DWORD type() const { return style() & SS_TYPEMASK; }
    unsigned textFormat() const;
    void paintIcon(DC& dc) const;

    HICON setIcon(WPARAM icon, LPARAM);
    HICON iconHandle() const { return icon_.handle(); }
    Answer hitTest();
    void clicked();
    LRESULT wantedKeys() const { return DLGC_STATIC; }

    Icon icon_;
};

const ControlClass<StaticControl> kStaticClass({
    .className = u"STATIC",
    .style = CS_HREDRAW | CS_VREDRAW,
});

const MessageMap& StaticControl::messages() const {
    static const MessageMap map(
        {
            on<WM_NCHITTEST>(&StaticControl::hitTest),
            on<WM_LBUTTONUP>(&StaticControl::clicked),
            on<WM_GETDLGCODE>(&StaticControl::wantedKeys),
            on<STM_SETICON>(&StaticControl::setIcon),
            on<STM_GETICON>(&StaticControl::iconHandle),
        },
        commonMessages());
    return map;
}

void StaticControl::paint(DC& dc) {
    const RECT area = client();
    paintGround(dc, area, WM_CTLCOLORSTATIC);
    if (type() == SS_ICON) return paintIcon(dc);
    if (type() == SS_ETCHEDHORZ) {
        dc.FillRect({area.left, area.top, area.right, area.top + 1},
                    GetSysColor(SysColor::light3d));
        return;
    }
    dc.DrawText(text(), area, textFormat());
}

unsigned StaticControl::textFormat() const {
    unsigned format = DT_WORDBREAK;
    if (type() == SS_LEFTNOWORDWRAP) format = 0;
    // Replaces what the type has chosen, so it has to stand before the lines that add flags.
    if (has(SS_ENDELLIPSIS)) format = DT_SINGLELINE | DT_END_ELLIPSIS;
    if (has(SS_CENTERIMAGE)) format |= DT_SINGLELINE | DT_VCENTER;
    if (type() == SS_CENTER) format |= DT_CENTER;
    if (type() == SS_RIGHT) format |= DT_RIGHT;
    if (has(SS_NOPREFIX)) format |= DT_NOPREFIX;
    if (!showsMnemonics()) format |= DT_HIDEPREFIX;
    return format;
}

void StaticControl::paintIcon(DC& dc) const {
    const RECT area = client();
    const SIZE size = icon_.picture().size();
    POINT at;
    // An icon of 32 in an area of 40 starts at 4; a larger one gets a negative start and is cut on
    // both sides.
    if (has(SS_CENTERIMAGE)) at = {(area.right - size.cx) / 2, (area.bottom - size.cy) / 2};
    dc.DrawBitmap(at, icon_.picture());
}

HICON StaticControl::setIcon(WPARAM icon, LPARAM) {
    const Icon before = std::exchange(icon_, Icon(HICON::from(icon)));
    redraw();
    return before.handle();
}

Answer StaticControl::hitTest() {
    // HTTRANSPARENT hands the mouse to the window below, such as the parent. ToolTipControl asks
    // for this answer to find the tool of a label.
    return has(SS_NOTIFY) ? passOn() : Answer(HTTRANSPARENT);
}

void StaticControl::clicked() {
    command(STN_CLICKED);
}

}  // namespace

}  // namespace tovan
