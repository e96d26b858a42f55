#include "platform/drawing/qt_application.h"

#include <QGuiApplication>
#include <clocale>
#include <mutex>

namespace tovan {

void ensureQtApplication() {
    static std::once_flag made;
    std::call_once(made, [] {
        if (QCoreApplication::instance()) return;
        static int count = 3;
        static char name[] = "suite";
        static char option[] = "-platform";
        static char platform[] = "offscreen";
        static char* arguments[] = {name, option, platform, nullptr};
        // Never destroyed: fonts that live until the end of the program need it.
        new QGuiApplication(count, arguments);
        // Numbers in files keep their decimal point, whatever the user's language is.
        std::setlocale(LC_NUMERIC, "C");
    });
}

}  // namespace tovan
