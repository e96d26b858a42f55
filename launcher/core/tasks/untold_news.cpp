#include "launcher/core/tasks/untold_news.h"

#include "launcher/core/tasks/task_mgr.h"
#include "launcher/dialogs/centered_message_box.h"
#include "launcher/foundation/kept_text.h"
#include "launcher/foundation/log.h"
#include "launcher/foundation/paths.h"
#include "launcher/foundation/places.h"
#include "launcher/foundation/texts.h"
#include "platform/system/folders.h"

namespace tovan::launcher {
namespace {

// Of the language library.
constexpr int kNotRead = 41107;
constexpr int kCutOff = 41108;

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
        // The last word may vanish from the screen before anybody has read it to its end.
        const bool isHeard = item.isRead && item.kind != TaskNews::Kind::lastWord;
        if (item.kind != TaskNews::Kind::question && !isHeard) add(item.task, item.text);
    }
    for (const GUID& task : news.unfinishedTasks()) add(task, LoadResString(kCutOff));
    // A refused end of the session has left what was still open then.
    if (told.empty()) return news.isSessionEnding() ? forgetUntoldNews() : void();
    if (!keepText(fileOfNews(), told))
        LogMessage(u"What nobody has read could not be kept:%s", told);
}

void forgetUntoldNews() {
    DeleteFile(fileOfNews());
}

void tellUntoldNews() {
    const auto told = readKeptText(fileOfNews());
    if (!told) return;
    ShowAppMessageBox(LoadResString(kNotRead) + *told, MB_ICONWARNING);
    forgetUntoldNews();
}

}  // namespace tovan::launcher
