#pragma once

#include <functional>

#include "platform/controls/list_box.h"
#include "platform/window/message_loop.h"

namespace tovan {

/// The list that a combo box opens. It floats beside the box and never takes the keyboard; what it
/// asks of its parent, such as drawing an item, goes to the box.
class DropDown final : public CWindowImpl {
  public:
    /// `closed` hears that the user has clicked an item (true) or something else (false).
    DropDown(HWND comboBox, DWORD listStyle, std::function<void(bool chosen)> closed);

    const ListBox& list() const { return list_; }
    /// Of all items so many are seen at once as there is room for.
    void open(SIZE room);
    void close();
    bool isOpen() const { return outside_.has_value(); }

  private:
    const MessageMap& messages() const override;
    WNDCLASSEX& windowClass() const override;
    DWORD defaultStyle() const override { return WS_POPUP | WS_CLIPCHILDREN; }

    /// The window is needed again.
    void dismiss() { closed_(false); }
    void paint(DC* given);
    void itemClicked() { closed_(true); }
    LRESULT stayInactive() { return MA_NOACTIVATE; }
    LRESULT askBox(const MSG& question);
    void closeForPress(const MSG& message);

    const HWND comboBox_;
    const std::function<void(bool)> closed_;
    ListBox list_;
    /// While the list is open.
    std::optional<MessageFilter> outside_;
};

}  // namespace tovan
