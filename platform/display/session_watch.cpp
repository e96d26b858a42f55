#include "platform/display/session_watch.h"

#include <QEvent>
#include <QEventLoop>
#include <QGuiApplication>
#include <QSessionManager>

#include "platform/display/end_of_session.h"

namespace tovan::display {

SessionWatch::SessionWatch(std::shared_ptr<MessageQueue> program) : program_(std::move(program)) {
    qGuiApp->installEventFilter(this);
    const auto answer = [this](QSessionManager& session) {
        // The program may have to ask its user first; its windows stay alive meanwhile.
        constexpr int kRefused = 1;
        QEventLoop waiting;
        askToEnd(*program_, [&](bool mayEnd) {
            QMetaObject::invokeMethod(
                &waiting, [&, mayEnd] { waiting.exit(mayEnd ? 0 : kRefused); },
                Qt::QueuedConnection);
        });
        if (waiting.exec() == kRefused) session.cancel();
    };
    connect(qGuiApp, &QGuiApplication::commitDataRequest, this, answer, Qt::DirectConnection);
}

bool SessionWatch::eventFilter(QObject* receiver, QEvent* event) {
    // Everybody has agreed, and the session ends.
    if (event->type() == QEvent::Quit) endProgram(*program_);
    return event->type() == QEvent::Quit || QObject::eventFilter(receiver, event);
}

}  // namespace tovan::display
