#pragma once

#include <functional>

#include "platform/drawing/dc.h"
#include "platform/window/notifications.h"

namespace tovan {

/// Painting with the owner's help (NM_CUSTOMDRAW). The owner is told of every stage that it wants
/// to know, may choose font and colours on the DC, and may paint in the control's place.
class CustomDraw {
  public:
    /// Sends the record to the owner: `[this](auto& record) { return notify(NM_CUSTOMDRAW, record);
    /// }`
    using Ask = std::function<LRESULT(NMCUSTOMDRAW&)>;

    CustomDraw(DC& dc, const RECT& area, Ask ask);
    ~CustomDraw();
    CustomDraw(const CustomDraw&) = delete;
    CustomDraw& operator=(const CustomDraw&) = delete;

    struct Item {
        RECT rect;
        WPARAM number = 0;
        /// Of ItemDrawState.
        UINT state = 0;
        LPARAM param = 0;
    };
    /// Calls `paint` unless the owner has painted the item.
    template <class Paint>
    void paintItem(const Item& item, Paint paint) {
        if (answer_ & CDRF_SKIPDEFAULT) return;
        if (!(answer_ & CDRF_NOTIFYITEMDRAW)) return paint();
        const auto saved = dc_.save();
        const LRESULT answer = tell(CDDS_ITEMPREPAINT, item);
        if (!(answer & CDRF_SKIPDEFAULT)) paint();
        if (answer & CDRF_NOTIFYPOSTPAINT) tell(CDDS_ITEMPOSTPAINT, item);
    }

  private:
    LRESULT tell(DrawStage stage, const Item& item);

    DC& dc_;
    const RECT area_;
    const Ask ask_;
    LRESULT answer_;
};

}  // namespace tovan
