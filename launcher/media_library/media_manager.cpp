/*
 * Runs the media-library server on a thread of its own and passes requests to it as messages to a
 * window that lives there. Adding and removing listeners waits for the answer, while listings are
 * posted and reported to the listeners on the bridge's thread. Methods that begin with wt_ run on
 * that thread, so the server, query and listener list need no lock. The queue of announced ids has
 * one, as it is filled from other threads. Start() comes first and Exit() ends the thread and
 * joins it.
 */
#include "launcher/media_library/media_manager.h"

#include <future>

#include "launcher/foundation/log.h"
#include "platform/com/event_source.h"
#include "platform/window/message_loop.h"
#include "platform/window/run_aside.h"

namespace tovan::launcher {
namespace {

using namespace ternic;

/// The launcher does without a library that fails.
template <class Work>
HRESULT logFailure(std::u16string_view what, Work work) {
    // Whatever the work's failure was, the caller sees E_FAIL and the log names the place.
    if (SUCCEEDED(resultOf(work))) return S_OK;
    LogMessage(u"MM Error: %s", what);
    return E_FAIL;
}

}  // namespace

HRESULT MediaManagerListener::OnMediaNotify(LONG mediaId) {
    // Held through the call, so that attach(nullptr) waits for a notification under way and later
    // ones no longer reach the bridge.
    const std::scoped_lock lock(attaching_);
    return resultOf([&] {
        if (bridge_) bridge_->EnqueueMediaId(mediaId);
    });
}

void MediaManagerListener::attach(MediaManager* bridge) {
    const std::scoped_lock lock(attaching_);
    bridge_ = bridge;
}

// The launcher's side

HRESULT MediaManager::Start(std::u16string lcid) {
    std::promise<MessageWindow*> opening;
    std::promise<void> ending;
    const std::shared_future<MessageWindow*> opened = opening.get_future().share();
    ended_ = ending.get_future().share();
    auto serve = [this, lcid = std::move(lcid), opening = std::move(opening),
                  ending = std::move(ending)]() mutable {
        CoInitialize();
        // Created on this thread so that its messages are handled here. It is a local, so the
        // pointer given out below holds only while this function runs.
        MessageWindow requests;
        const bool isOpen = SUCCEEDED(wt_InitMediaMgr(lcid));
        opening.set_value(isOpen ? &requests : nullptr);
        // Returns once Exit() has posted the quit message.
        if (isOpen) MessageLoop::run();
        LogMessage(u"Stopping MediaManager thread");
        wt_Shutdown();
        LogMessage(u"Calling CoUninitialize for MediaManager Thread");
        CoUninitialize();
        LogMessage(u"CoUninitialize is finished");
        ending.set_value();
    };
    // Without a thread there is nothing to wait for, and Exit() later finds nothing to join.
    if (FAILED(resultOf([&] { thread_ = std::thread(std::move(serve)); }))) return E_FAIL;
    runAside([opened] { opened.wait(); });
    requests_ = opened.get();
    // After a failed opening the thread still has to be joined, which Exit() does even with no
    // request window.
    return requests_ ? S_OK : E_FAIL;
}

void MediaManager::Exit() {
    if (!thread_.joinable()) return;
    LogMessage(u"Entering MediaManager::Exit");
    if (requests_) {
        // Here and now: their owners may go while messages are dispatched below.
        call([this] { return wt_RemoveAllListeners(), S_OK; });
        // Cleared before the thread ends, so that later requests are refused instead of posted to
        // a window that is going away.
        std::exchange(requests_, nullptr)->post([] { PostQuitMessage(0); });
    }
    // Waits aside first, because join() by itself would block this thread for the whole shutdown.
    runAside([ended = ended_] { ended.wait(); });
    thread_.join();
    LogMessage(u"Exiting MediaManager::Exit");
}

HRESULT MediaManager::call(const std::function<HRESULT()>& request) {
    if (!requests_) return E_FAIL;
    const auto reply = std::make_shared<std::promise<HRESULT>>();
    std::future<HRESULT> result = reply->get_future();
    // The request can be captured by reference because this call blocks until it has run. The
    // reply is shared, so the promise outlives this frame while it is being set. Called on the
    // bridge's own thread, this would wait for itself.
    requests_->post([&request, reply] { reply->set_value(resultOf(request)); });
    return result.get();
}

HRESULT MediaManager::AddListener(MediaManagerListener* listener) {
    return listener ? call([&] { return wt_AddListener(*listener); }) : E_FAIL;
}

HRESULT MediaManager::RemoveListener(MediaManagerListener* listener) {
    return listener ? call([&] { return wt_RemoveListener(*listener); }) : E_FAIL;
}

void MediaManager::postListing(void (MediaManager::*request)()) {
    if (!requests_) return;
    // Counted before posting, so IsBusy() holds from the moment a request is made until it has
    // been served, even if it fails.
    ++busy_;
    requests_->post([this, request] {
        resultOf([&] { (this->*request)(); });
        --busy_;
    });
}

void MediaManager::RequestAllPaths() {
    postListing(&MediaManager::wt_GetAllPaths);
}

void MediaManager::EnqueueMediaId(LONG id) {
    const std::scoped_lock lock(queueing_);
    ids_.push_back(id);
    postListing(&MediaManager::wt_ResolveMediaIds);
}

void MediaManager::ShowOptionsDlg(HWND owner) {
    logFailure(u"ShowOptionsDlg catch.", [&] {
        return makeLibraryObject<IOptions>(kOptionsClass)->showDialog(owner.lparam());
    });
}

// The server's side

HRESULT MediaManager::wt_InitMediaMgr(std::u16string_view lcid) {
    return logFailure(u"wt_InitMediaMgr catch 1.", [&] {
        CheckError(makeLibraryObject<ILanguage>(kLanguageClass)->setLanguage(lcid));
        server_ = makeLibraryObject<IServer>(kServerClass);
        query_.emplace(*server_);
    });
}

HRESULT MediaManager::wt_AddListener(MediaManagerListener& listener) {
    // Adding a listener twice succeeds without advising it again, which would overwrite the cookie
    // needed to remove it.
    if (std::ranges::count(listeners_, &listener, &ComPtr<MediaManagerListener>::get)) return S_OK;
    // Attached before advising, so that an announcement arriving at once finds the bridge; undone
    // below if advising fails.
    listener.attach(this);
    const HRESULT result =
        AtlAdvise(query_->eventSource(), &listener, idOf<IRyxTernicEvents>, &listener.cookie_);
    SUCCEEDED(result) ? void(listeners_.emplace_back(&listener)) : listener.attach(nullptr);
    return result;
}

HRESULT MediaManager::wt_RemoveListener(MediaManagerListener& listener) {
    // Keeps the listener alive until the end, as the list may hold the last reference.
    const ComPtr<MediaManagerListener> kept(&listener);
    if (!std::erase(listeners_, kept)) return E_FAIL;
    // Comes before unadvising, so announcements stop reaching the bridge even if the server
    // refuses.
    listener.attach(nullptr);
    return logFailure(u"wt_RemoveListener catch.", [&] {
        return AtlUnadvise(query_->eventSource(), idOf<IRyxTernicEvents>, listener.cookie_);
    });
}

void MediaManager::wt_RemoveAllListeners() {
    LogMessage(u"Removing all listeners");
    // Walks a copy, because each removal erases from the list itself.
    for (const auto& listener : std::vector(listeners_)) {
        logFailure(u"wt_RemoveAllListeners catch 1.", [&] { return wt_RemoveListener(*listener); });
    }
}

void MediaManager::wt_GetAllPaths() {
    MediaManagerListener::Paths paths;
    logFailure(u"wt_GetAllPaths catch.", [&] { paths = query_->audioPaths(); });
    // A failed listing is reported too, as an empty one, so listeners get an answer either way.
    tell(paths);
}

void MediaManager::wt_ResolveMediaIds() {
    std::unique_lock lock(queueing_);
    const std::vector<LONG> ids = std::exchange(ids_, {});
    // Released before the server is asked, so that announcements are not held up by slow answers.
    lock.unlock();
    if (ids.empty()) return;

    MediaManagerListener::Paths paths;
    for (auto id = ids.rbegin(); id != ids.rend(); ++id) {
        // Caught for each id, so one that fails costs only its own path.
        logFailure(u"wt_ResolveMediaIds catch.", [&] {
            if (const auto path = query_->audioPath(*id)) paths.push_back(*path);
        });
    }
    tell(paths);
}

void MediaManager::tell(const MediaManagerListener::Paths& paths) const {
    for (const auto& listener : listeners_) listener->OnPaths(paths);
}

void MediaManager::wt_Shutdown() {
    // The query closes its connection while the server is still held.
    query_.reset();
    server_ = nullptr;
    LogMessage(u"Finished Shutting down MediaManager objects");
}

}  // namespace tovan::launcher
