/*
 * Keeps a text on the disk for the next start: what earlier sessions left unconfirmed, followed by
 * what this one adds. Each change of the news computes this session's part afresh and stores both;
 * tell() shows the earlier part and drops it once confirmed. After close() or stop(), changes of
 * the news no longer reach the file.
 */
#include "launcher/core/tasks/untold_news.h"

#include <utility>

#include "launcher/core/tasks/late_dialog.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/places.h"
#include "launcher/foundation/texts.h"
#include "platform/base/format.h"
#include "platform/base/path_text.h"
#include "platform/system/folders.h"

namespace tovan::launcher {
namespace {

// Of the language library.
constexpr int kNotRead = 41107;

/// Milliseconds. One thing that is over is often followed by the next.
constexpr DWORD kSoon = 500;

std::u16string fileOfNews() {
    return joinPath(GetAppDataFolder(), u"Untold news");
}

}  // namespace

// Members are made in the order of their declaration: file_ before the text read from it, and the
// subscription last, when all that OnNewsChange() uses is there.
UntoldNews::UntoldNews(TaskMgr& tasks)
    : tasks_(tasks),
      file_(fileOfNews()),
      ofEarlierSessions_(file_.before()),
      listening_(tasks.news().add(*this)) {}

void UntoldNews::OnNewsChange() {
    if (isClosed_) return;
    // A crash may follow at once.
    if (const std::u16string news = ofThisSession(); !news.empty()) return store(news);
    // Only an empty text waits. Further changes within the 500 ms share one timer, and the text is
    // computed when it fires.
    if (std::exchange(isWaiting_, true)) return;
    if (!later_) later_.emplace();
    later_->later(kSoon, [this] {
        isWaiting_ = false;
        if (!isClosed_) store(ofThisSession());
    });
}

void UntoldNews::close() {
    store(ofThisSession());
    awaitDisk();
    isClosed_ = true;
}

void UntoldNews::stop() {
    // An empty part for this session still leaves the earlier, unconfirmed text in the file.
    if (!isClosed_) store({});
    isClosed_ = true;
}

std::u16string UntoldNews::ofThisSession() const {
    std::u16string all;
    const auto add = [&](const GUID& task, std::u16string_view name, std::u16string_view text) {
        const FullTaskElement* const element = tasks_.GetFullTaskElement(task);
        if (!element || text.empty()) return;
        // With the display name "Copy" and the work "Holiday", the entry starts with "Copy
        // (Holiday): ".
        const std::u16string whose =
            name.empty() ? element->displayName : format(u"%s (%s)", element->displayName, name);
        const std::u16string news = format(u"\n\n%s: %s", whose, text);
        // Who has not confirmed it may have the same task tell it again.
        const bool isKnown = (ofEarlierSessions_ + all).find(news) != news.npos;
        if (!isKnown) all += news;
    };
    for (const auto& [task, text] : tasks_.news().unseen()) add(task, {}, text);
    for (const TaskNews::Work& work : tasks_.news().unfinishedWork()) {
        if (const int text = textAboutStop(work.cost, StoppedBy::logOff))
            add(work.task, work.name, LoadResString(text));
    }
    return all;
}

void UntoldNews::tell() {
    if (ofEarlierSessions_.empty()) return;
    const std::u16string text = LoadResString(kNotRead) + ofEarlierSessions_;
    // The end of the program closes the box too.
    if (askLate({.text = text}, MB_OK | MB_ICONINFORMATION) != IDOK) return;
    ofEarlierSessions_.clear();
    if (!isClosed_) store(ofThisSession());
}

}  // namespace tovan::launcher
