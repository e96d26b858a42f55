#include "platform/controls/internal/custom_draw.h"

namespace tovan {

CustomDraw::CustomDraw(DC& dc, const RECT& area, Ask ask)
    : dc_(dc), area_(area), ask_(std::move(ask)), answer_(tell(CDDS_PREPAINT, {.rect = area})) {}

CustomDraw::~CustomDraw() {
    if (answer_ & CDRF_NOTIFYPOSTPAINT) tell(CDDS_POSTPAINT, {.rect = area_});
}

LRESULT CustomDraw::tell(DrawStage stage, const Item& item) {
    NMCUSTOMDRAW record;
    record.drawStage = stage;
    record.dc = &dc_;
    record.rect = item.rect;
    record.item = item.number;
    record.itemState = item.state;
    record.itemParam = item.param;
    return ask_(record);
}

}  // namespace tovan
