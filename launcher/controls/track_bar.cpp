/*
 * Draws a system track bar over the skin. The superclassed control reports its drawing stages by
 * NM_CUSTOMDRAW, which is reflected back to this class; the handler first asks for a report on
 * each part, then paints the skin's background before the system draws that part.
 */
#include "launcher/controls/track_bar.h"

#include "platform/controls/control_styles.h"
#include "platform/controls/track_bar.h"

namespace tovan::launcher {

WNDCLASSEX& TovanXMLTrackBar::windowClass() const {
    static WNDCLASSEX kind = superclass(u"XMLTrackBar", u"msctls_trackbar32");
    return kind;
}

DWORD TovanXMLTrackBar::defaultStyle() const {
    return XMLControl::defaultStyle() | TBS_NOTICKS;
}

const MessageMap& TovanXMLTrackBar::messages() const {
    static const MessageMap map({onReflectedNotify(NM_CUSTOMDRAW, &TovanXMLTrackBar::OnCustomDraw)},
                                XMLControl::messages());
    return map;
}

Answer TovanXMLTrackBar::OnCustomDraw(NMCUSTOMDRAW& draw) {
    // Without this answer the control reports no single parts, and OnItemPrePaint is never
    // reached.
    if (draw.drawStage == CDDS_PREPAINT) return CDRF_NOTIFYITEMDRAW;
    if (draw.drawStage == CDDS_ITEMPREPAINT) return OnItemPrePaint(draw);
    return passOn();
}

/// The skin goes under each part but the thumb, which lies on the channel.
LRESULT TovanXMLTrackBar::OnItemPrePaint(NMCUSTOMDRAW& draw) {
    if (draw.item != TBCD_THUMB) DrawBackground(*draw.dc, draw.rect);
    return CDRF_DODEFAULT;
}

}  // namespace tovan::launcher
