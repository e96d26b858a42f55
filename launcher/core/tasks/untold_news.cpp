#include "launcher/core/tasks/untold_news.h"

#include "launcher/core/tasks/task_mgr.h"
#include "launcher/dialogs/centered_message_box.h"
#include "launcher/foundation/log.h"
#include "launcher/foundation/paths.h"
#include "launcher/foundation/places.h"
#include "launcher/foundation/texts.h"
#include "platform/system/files.h"
#include "platform/system/folders.h"

namespace tovan::launcher {
namespace {

// Of the language library.
constexpr int kNotRead = 41107;
constexpr int kCutOff = 41108;

/// Holds the text in UTF-16.
std::u16string fileOfNews() {
    return CombinePath(GetAppDataFolder(), u"Untold news");
}

}  // namespace

void keepUntoldNews(TaskMgr& tasks) {
    std::u16string told;
    const auto add = [&](const GUID& task, std::u16string_view text) {
        const FullTaskElement* const element = tasks.GetFullTaskElement(task);
        if (!element || text.empty()) return;
        told.append(u"\n\n").append(element->displayName).append(u": ").append(text);
    };
    const TaskNews& news = tasks.news();
    for (const TaskNews::Item& item : news.items()) {
        if (item.kind != TaskNews::Kind::question && !item.isRead) add(item.task, item.text);
    }
    for (const GUID& task : news.runningTasks()) add(task, LoadResString(kCutOff));
    if (told.empty()) return;
    if (!replaceFile(fileOfNews(), std::as_bytes(std::span(told))))
        LogMessage(u"What nobody has read could not be kept:%s", told);
}

void tellUntoldNews() {
    const auto bytes = readFile(fileOfNews());
    if (!bytes) return;
    const std::u16string told(reinterpret_cast<const char16_t*>(bytes->data()),
                              bytes->size() / sizeof(char16_t));
    ShowAppMessageBox(LoadResString(kNotRead) + told, MB_ICONWARNING);
    DeleteFile(fileOfNews());
}

}  // namespace tovan::launcher
