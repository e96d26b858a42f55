#include "platform/display/display_loss.h"

#include <dlfcn.h>

#include <QString>
#include <csignal>

namespace tovan::display {
namespace {

std::function<void()> whenLost;
QtMessageHandler usualHandler = nullptr;

/// Qt has no hook for this. But under X and Wayland alike it says so before it exits.
void watchMessages(QtMsgType type, const QMessageLogContext& context, const QString& text) {
    usualHandler(type, context, text);
    if (text.contains(u"connection broke") || text.contains(u"Wayland connection experienced")) {
        whenLost();
    }
}

/// Qt loads libICE where there may be a session manager. Null brings its own handler back.
void setIceErrorHandler(void (*handler)(void*)) {
    void* const library = dlopen("libICE.so.6", RTLD_LAZY | RTLD_NOLOAD);
    if (!library) return;
    using Set = void* (*)(void (*)(void*));
    if (const auto set = reinterpret_cast<Set>(dlsym(library, "IceSetIOErrorHandler")))
        set(handler);
    dlclose(library);
}

}  // namespace

DisplayLoss::DisplayLoss(std::function<void()> lost) {
    whenLost = std::move(lost);
    usualHandler = qInstallMessageHandler(watchMessages);
    setIceErrorHandler([](void*) { whenLost(); });
    // Writing to the broken connection only fails. SIG_IGN would be inherited by other programs.
    std::signal(SIGPIPE, [](int) {});
}

DisplayLoss::~DisplayLoss() {
    setIceErrorHandler(nullptr);
    qInstallMessageHandler(nullptr);
    whenLost = nullptr;
}

}  // namespace tovan::display
