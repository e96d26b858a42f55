#include "platform/display/foreign_drag.h"

#include <atomic>

#include "platform/display/clipboard.h"
#include "platform/window/internal/window_thread.h"

namespace tovan::display {

struct ForeignDrag::Visit {
    /// Only touched by the program's thread. A target may run messages, among them the end of this.
    std::shared_ptr<Drag> drag;
    /// Until the program has looked at it, it is taken for welcome: a quick drop would be lost.
    std::atomic<bool> wanted = true;
    std::atomic<POINT> place;
    std::atomic<DWORD> keys = 0;
    /// The program has been asked and not answered yet.
    std::atomic<bool> asked = false;
};

ForeignDrag::ForeignDrag(HWND window, const QMimeData& data)
    : program_(queueOf(window)), visit_(std::make_shared<Visit>()) {
    ask([text = data.text().toStdU16String(), files = filesOf(data)](Visit& visit) {
        visit.drag = std::make_shared<Drag>(makeDataObject(text, files), DROPEFFECT_COPY);
    });
}

ForeignDrag::~ForeignDrag() {
    ask([](Visit& visit) { visit.drag.reset(); });
}

void ForeignDrag::move(POINT screen, DWORD keys) {
    visit_->place = screen;
    visit_->keys = keys;
    if (visit_->asked.exchange(true)) return;
    ask([](Visit& visit) {
        visit.asked = false;
        const auto drag = visit.drag;
        if (drag) visit.wanted = drag->move(visit.place, visit.keys) != DROPEFFECT_NONE;
    });
}

void ForeignDrag::drop(POINT screen, DWORD keys) {
    ask([screen, keys](Visit& visit) {
        if (const auto drag = visit.drag) drag->drop(screen, keys);
    });
}

bool ForeignDrag::wanted() const {
    return visit_->wanted;
}

void ForeignDrag::ask(std::function<void(Visit&)> work) {
    if (program_) program_->callLater([visit = visit_, work = std::move(work)] { work(*visit); });
}

}  // namespace tovan::display
