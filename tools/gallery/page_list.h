#pragma once

#include "platform/controls/list_box.h"

namespace tovan::gallery {

/// A list box that draws its rows itself: on the dark frame, and the chosen one with a mark.
class PageList final : public CWindowImpl {
  public:
    ListBox rows() const { return ListBox(hwnd()); }

  private:
    WNDCLASSEX& windowClass() const override;
    DWORD defaultStyle() const override;
    const MessageMap& messages() const override;

    void measure(MEASUREITEMSTRUCT& row);
    void draw(const DRAWITEMSTRUCT& row);
};

}  // namespace tovan::gallery
