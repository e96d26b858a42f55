#pragma once

#include <QBackingStore>
#include <QDropEvent>
#include <QInputMethodQueryEvent>
#include <QTimer>
#include <QVariantAnimation>
#include <QWindow>
#include <memory>
#include <optional>

#include "platform/display/foreign_drag.h"
#include "platform/display/shown_picture.h"
#include "platform/display/soft_edge.h"

namespace tovan::display {

class DisplayServer;

/// A top-level window of the program as the desktop has it: a plain area that shows the program's
/// last picture and passes on what the user does.
class Frame final : public QWindow {
  public:
    Frame(HWND window, std::shared_ptr<ShownPicture> picture, DisplayServer& server);

    HWND window() const { return window_; }
    /// The one that gets the keys. A compositor gives them to open menus, which never have them.
    HWND keyboardWindow() const { return how_.passive ? how_.owner : window_; }
    const TopLevel& how() const { return how_; }

    /// From now on the window stands like this.
    void stand(const TopLevel& how, QWindow* owner);
    /// Shows what is new in the picture. The first one makes the window appear.
    void refresh();
    /// Leaves it to the desktop to move the window, or to size it by a part of its border.
    void drag(int part, SIZE least, SIZE most);
    void setLeastSize(SIZE least);
    /// Tells the window manager whether the owner waits for this window.
    void setModal(bool modal);
    /// Marks the window in the list of running programs, for a user who is elsewhere.
    void setCalling(bool calls);
    /// The screen looks different, or counts from somewhere else.
    void screenChanged();
    /// Goes for good, once it has faded if it does so.
    void end();

  protected:
    bool event(QEvent* event) override;
    bool nativeEvent(const QByteArray& type, void* event, qintptr* result) override;
    void exposeEvent(QExposeEvent*) override;
    void hideEvent(QHideEvent*) override;
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent*) override { noticePlace(); }
    void moveEvent(QMoveEvent*) override { noticePlace(); }
    void focusInEvent(QFocusEvent*) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void keyReleaseEvent(QKeyEvent* event) override;

  private:
    void followOutline();
    /// Window managers keep a dialog above a window only if that was there first.
    bool awaitsOwner() const;
    void appear();
    void mapWindow();
    void disappear();
    void fade(double from, double to);
    bool hasFixedSize() const { return how_.captioned && !how_.resizable; }
    double fullOpacity() const { return how_.alpha / 255.0; }

    // frame_place.cpp
    void place();
    void limitSize(SIZE least, SIZE most);
    void limitSize();
    void reappear();
    void stateAgreed();
    void noticePlace();
    void checkPlace();
    void tellPlace(const RECT& place, SizeKind extent);

    // frame_painting.cpp
    void paint(QRegion units);
    void paintPicture(QPainter& painter, const QImage& picture, double stretch,
                      const QRegion& pixels);
    void softenEdge(QPainter& painter, const QImage& picture, const QRegion& pixels);
    void cutOff(QPainter& painter, const QRegion& pixels);
    void showComposition(const QString& text);
    void paintComposition(QPainter& painter);

    // frame_input.cpp
    void tellMouse(MouseEvent event, const QSinglePointEvent& from);
    void compose(const QInputMethodEvent& event);
    void answer(QInputMethodQueryEvent& query);
    void followDrag(QDropEvent& event);

    const HWND window_;
    const std::shared_ptr<ShownPicture> picture_;
    DisplayServer& server_;
    TopLevel how_;
    SIZE least_;
    bool modal_ = false;
    bool calling_ = false;
    bool ending_ = false;
    QVariantAnimation fading_;

    /// The desktop may still be on its way to where the program wants the window.
    QTimer settling_;
    bool placeNoticed_ = false;
    /// The window is still maximised, and gets its size when it no longer is: a Wayland compositor
    /// cuts off programs that are quicker.
    bool awaitsState_ = false;
    /// Wayland does not tell when a window is no longer minimised, and programs cannot bring it
    /// back: only a new one comes up.
    bool minimized_ = false;

    QBackingStore store_{this};
    bool translucent_ = false;
    /// Of the outline, for a window of this size in pixels.
    std::vector<EdgePixel> edge_;
    QSize edgeSize_;
    /// What an input method is still working on; the window gets it when it is done.
    Bitmap composition_;

    std::optional<ForeignDrag> drag_;
};

}  // namespace tovan::display
