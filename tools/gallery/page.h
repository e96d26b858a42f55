#pragma once

#include <memory>
#include <string_view>

#include "platform/drawing/image_list.h"
#include "platform/window/window_object.h"

namespace tovan::gallery {

/// A page of the gallery: its name, a line that says what to try, and controls. What these tell the
/// page is shown in the frame's status line.
class Page : public CWindowImpl {
  public:
    explicit Page(int number) : number_(number) {}

    void open(HWND frame);

  protected:
    /// Where the controls begin.
    static constexpr LONG kLeft = 24;
    static constexpr LONG kTop = 88;

    const MessageMap& messages() const override;

    /// Makes a control. Its text is the string that has the same number.
    HWND add(std::u16string_view kind, int id, const RECT& place, DWORD style = 0) const;
    /// A title above some controls.
    void addTitle(int id, POINT at) const;

  private:
    WNDCLASSEX& windowClass() const override;
    DWORD defaultStyle() const override { return WS_CHILD | WS_CLIPSIBLINGS | WS_CLIPCHILDREN; }
    /// Makes the page's controls.
    virtual void fill() = 0;

    void created();
    Answer colorText(DC& dc, HWND control);
    void showCommand(int id, int code, HWND control);
    Answer showNotification(int id, NMHDR& record);
    void report(int text, HWND control, int code) const;

    const int number_;
};

/// Small line drawings, each a path on 24 x 24 units.
ImageList drawIcons(std::initializer_list<std::u16string_view> paths);

std::unique_ptr<Page> makeButtonPage();
std::unique_ptr<Page> makeTextPage();
std::unique_ptr<Page> makeListPage();
std::unique_ptr<Page> makeBarPage();
std::unique_ptr<Page> makeDialogPage();
std::unique_ptr<Page> makeColorPage();
std::unique_ptr<Page> makeBrowserPage();

}  // namespace tovan::gallery
