#pragma once

#include <QClipboard>
#include <map>

#include "platform/display/display_server.h"
#include "platform/display/foreign_data.h"

namespace tovan::display {

/// The user's display as the program's threads see it: their calls go to the display's own thread,
/// and what they ask is answered by what it has said last. Only who pastes waits for it.
class ScreenDesktop final : public Desktop {
  public:
    ScreenDesktop(DisplayServer& server, DisplayState& state) : server_(server), state_(state) {}

    Screen screen() const override;
    void show(HWND window, const TopLevel& how) override;
    void remove(HWND window) override;
    void raise(HWND window) override;
    void paint(HWND window, const Bitmap& picture, const Region& changed) override;
    void activate(HWND window) override;
    void activateForUser(HWND window) override;
    void callAttention(HWND window) override;
    HWND activeWindow() const override;
    bool isUserElsewhere() const override;
    void grabMouse(HWND window) override;
    bool drag(HWND window, int part, SIZE least, SIZE most) override;
    void setCursor(const Cursor& cursor) override;
    std::u16string clipboardText() const override;
    void setClipboardText(std::u16string_view text) override;
    std::vector<std::u16string> clipboardFiles() const override;
    void beep() override;
    void setCaret(const std::optional<RECT>& caret) override;

    std::vector<Monitor> monitors() const override;
    void setLeastSize(HWND window, SIZE least) override;
    std::u16string primarySelection() const override;
    void setPrimarySelection(std::u16string_view text) override;

  private:
    /// Reading takes the time of the program that has copied, so it waits until somebody pastes.
    ForeignData fetch(QClipboard::Mode which) const;
    /// Has the display's thread do the work, after all that was asked of it before.
    void leave(std::function<void(DisplayServer&)> work);
    std::shared_ptr<ShownPicture> pictureOf(HWND window);

    DisplayServer& server_;
    DisplayState& state_;
    std::mutex changing_;
    std::map<HWND, std::shared_ptr<ShownPicture>> pictures_;
};

}  // namespace tovan::display
