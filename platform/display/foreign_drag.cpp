/*
 * Carries a drag from another program over to the thread that owns the target window, and brings
 * that target's last answer back. The display's side calls move, drop and wanted; what touches the
 * program's Drag is packed into closures that ask queues for the program's thread. Both sides meet
 * in one Visit, which the closures hold too, so queued work still finds it after the ForeignDrag
 * is gone.
 */
#include "platform/display/foreign_drag.h"

#include <atomic>

#include "platform/base/format.h"
#include "platform/dialogs/message_box.h"
#include "platform/display/foreign_data.h"
#include "platform/resources/standard_texts.h"
#include "platform/system/path_list.h"
#include "platform/window/internal/window_thread.h"

namespace tovan::display {

namespace {

void tellLeftOut(HWND window, const std::vector<std::u16string>& addresses) {
    constexpr std::size_t kMostShown = 10;
    const std::size_t shown = std::min(addresses.size(), kMostShown);
    std::u16string text = standardText(StandardText::notDropped) + u'\n';
    for (std::size_t i = 0; i < shown; ++i) text += u'\n' + addresses[i];
    // With 13 addresses, 10 are listed and the last line counts 3. With 10 or fewer the difference
    // is 0 and the line is left out.
    if (const auto more = static_cast<int>(addresses.size() - shown)) {
        text += u'\n' + FormatMessage(standardText(StandardText::andMore), {format(u"%d", more)});
    }
    MessageBox(window, text, {}, MB_ICONWARNING);
}

}  // namespace

struct ForeignDrag::Visit {
    HWND window;
    /// Only touched by the program's thread. A target may run messages, among them the end of this.
    std::shared_ptr<Drag> drag;
    ForeignData data;
    /// Until the program has looked at it, it is taken for welcome: a quick drop would be lost.
    std::atomic<bool> wanted = true;
    std::atomic<POINT> place;
    std::atomic<DWORD> keys = 0;
    /// The program has been asked and not answered yet.
    std::atomic<bool> asked = false;
};

ForeignDrag::ForeignDrag(HWND window, const QMimeData& data)
    : program_(queueOf(window)), visit_(std::make_shared<Visit>()), data_(&data) {
    visit_->window = window;
    const auto begin = [this] {
        fetch();
        move(visit_->place, visit_->keys);
    };
    // Queued, so the event that began the drag is answered before the source is asked for data.
    // The listener is the call's context: if the drag ends first, the call is dropped with it. The
    // move is repeated because earlier ones stopped at the unread data.
    QMetaObject::invokeMethod(&listener_, begin, Qt::QueuedConnection);
}

void ForeignDrag::fetch() {
    const QMimeData* const data = std::exchange(data_, nullptr);
    if (!data) return;
    ask([read = ForeignData::read(*data)](Visit& visit) {
        visit.data = read;
        visit.drag = std::make_shared<Drag>(
            makeDataObject(read.text, fromHostPaths(read.hostPaths)), DROPEFFECT_COPY);
    });
}

ForeignDrag::~ForeignDrag() {
    ask([](Visit& visit) { visit.drag.reset(); });
}

void ForeignDrag::move(POINT screen, DWORD keys) {
    visit_->place = screen;
    visit_->keys = keys;
    if (data_ || visit_->asked.exchange(true)) return;
    ask([](Visit& visit) {
        // Cleared before the place is read: a move that comes during the target's answer then
        // queues a new question instead of getting lost.
        visit.asked = false;
        const auto drag = visit.drag;
        if (drag) visit.wanted = drag->move(visit.place, visit.keys) != DROPEFFECT_NONE;
    });
}

void ForeignDrag::drop(POINT screen, DWORD keys) {
    // The button may be let go before the queued reading has run.
    fetch();
    ask([screen, keys](Visit& visit) {
        const auto drag = visit.drag;
        if (!drag) return;
        const bool taken = drag->drop(screen, keys) != DROPEFFECT_NONE;
        // Without paths the target can have taken nothing but the text, so no addresses are
        // reported as left out.
        const bool takenAsText = taken && visit.data.hostPaths.empty();
        if (!visit.data.others.empty() && !takenAsText)
            tellLeftOut(visit.window, visit.data.others);
    });
}

bool ForeignDrag::wanted() const {
    return visit_->wanted;
}

void ForeignDrag::ask(std::function<void(Visit&)> work) {
    if (program_) program_->callLater([visit = visit_, work = std::move(work)] { work(*visit); });
}

}  // namespace tovan::display
