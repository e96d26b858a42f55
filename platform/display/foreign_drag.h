#pragma once

#include <QMimeData>
#include <QPointer>
#include <functional>
#include <memory>

#include "platform/shell/drag_drop.h"
#include "platform/window/internal/message_queue.h"

namespace tovan::display {

/// A drag from another program over a window of this one. It comes on the display's thread and
/// meets the program's targets on theirs. The other program is answered at once, with what the
/// program has said last, and asked for its data only after that: a source that has heard nothing
/// when the button is let go gives the drop up.
class ForeignDrag {
  public:
    ForeignDrag(HWND window, const QMimeData& data);
    ForeignDrag(const ForeignDrag&) = delete;
    ForeignDrag& operator=(const ForeignDrag&) = delete;
    ~ForeignDrag();

    void move(POINT screen, DWORD keys);
    void drop(POINT screen, DWORD keys);
    /// Whether a drop would do something.
    bool wanted() const;

  private:
    struct Visit;
    /// Takes the data from the source, once.
    void fetch();
    /// Does the work on the program's thread.
    void ask(std::function<void(Visit&)> work);

    const std::shared_ptr<MessageQueue> program_;
    std::shared_ptr<Visit> visit_;
    /// Null once it has been read.
    QPointer<const QMimeData> data_;
    QObject listener_;
};

}  // namespace tovan::display
