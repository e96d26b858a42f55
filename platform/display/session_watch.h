#pragma once

#include <QObject>
#include <memory>

#include "platform/window/internal/message_queue.h"

namespace tovan::display {

/// Answers the desktop's session manager when the user logs off.
class SessionWatch final : public QObject {
  public:
    explicit SessionWatch(std::shared_ptr<MessageQueue> program);

  private:
    bool eventFilter(QObject* receiver, QEvent* event) override;

    const std::shared_ptr<MessageQueue> program_;
};

}  // namespace tovan::display
