#include "launcher/core/tasks/untold_news.h"

#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/kept_text.h"
#include "launcher/foundation/log.h"
#include "launcher/foundation/places.h"
#include "launcher/foundation/texts.h"
#include "launcher/hubapi/interfaces/added_properties.h"
#include "launcher/skin/centered_message_box.h"
#include "platform/base/format.h"
#include "platform/base/path_text.h"
#include "platform/system/folders.h"

namespace tovan::launcher {
namespace {

// Of the language library.
constexpr int kNotRead = 41107;

std::u16string fileOfNews() {
    return joinPath(GetAppDataFolder(), u"Untold news");
}

}  // namespace

UntoldNews::UntoldNews() : ofEarlierSessions_(readKeptText(fileOfNews()).value_or(u"")) {}

void UntoldNews::keep(TaskMgr& tasks) {
    ofThisSession_.clear();
    const auto add = [&](const GUID& task, std::u16string_view text) {
        const FullTaskElement* const element = tasks.GetFullTaskElement(task);
        if (!element || text.empty()) return;
        const std::u16string news = format(u"\n\n%s: %s", element->displayName, text);
        // Who has not confirmed it may have the same task tell it again.
        const bool isKnown = (ofEarlierSessions_ + ofThisSession_).find(news) != news.npos;
        if (!isKnown) ofThisSession_ += news;
    };
    const TaskNews& news = tasks.news();
    for (const TaskNews::Item& item : news.items()) {
        // The last word may vanish from the screen before anybody has read it to its end.
        const bool isHeard = item.isRead && item.kind != TaskNews::Kind::lastWord;
        // Who closes the program could have gone there; who logs off may not even see the mark.
        const bool isPassedOver = item.isSuccess() && !news.isSessionEnding();
        if (item.kind != TaskNews::Kind::question && !isHeard && !isPassedOver)
            add(item.task, item.text);
    }
    for (const GUID& task : news.unfinishedTasks()) {
        const int text = textAboutStop(news.stopCost(task), StoppedBy::logOff);
        if (text && !tasks.GetTaskUI(task)->GetBool(kTellsWhenCutOff))
            add(task, LoadResString(text));
    }
    store();
}

void UntoldNews::forget() {
    ofThisSession_.clear();
    store();
}

void UntoldNews::tell() {
    if (ofEarlierSessions_.empty()) return;
    const std::u16string text = LoadResString(kNotRead) + ofEarlierSessions_;
    // The end of the program closes the box too.
    if (ShowAppMessageBox(text, MB_ICONWARNING) != IDOK) return;
    ofEarlierSessions_.clear();
    store();
}

void UntoldNews::store() const {
    const std::u16string told = ofEarlierSessions_ + ofThisSession_;
    if (told.empty()) {
        DeleteFile(fileOfNews());
    } else if (!keepText(fileOfNews(), told)) {
        LogMessage(u"What nobody has read could not be kept:%s", told);
    }
}

}  // namespace tovan::launcher
