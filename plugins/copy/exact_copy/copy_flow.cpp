#include "plugins/copy/exact_copy/copy_flow.h"

#include "engine/interfaces/disc_reading.h"
#include "plugins/copy/common/original.h"
#include "plugins/framework/turn.h"

namespace tovan::caddeck {
namespace {

constexpr CompleteFlagType kAfterCopy = CFT_ShowMakeAnother | CFT_ShowDiscLabeler;

}  // namespace

CopyFlow::CopyFlow(const TaskHost& host, Hooks hooks)
    : host_(host),
      hooks_(std::move(hooks)),
      staged_(host, originals_, afterword(), std::bind_front(&CopyFlow::readsOriginal, this),
              std::bind_front(&CopyFlow::OnEnd, this)),
      direct_(host, originals_, afterword(), std::bind_front(&CopyFlow::readsOriginal, this),
              std::bind_front(&CopyFlow::OnEnd, this)),
      raw_(host, originals_, kAfterCopy, std::bind_front(&CopyFlow::OnEnd, this)) {}

Afterword CopyFlow::afterword() {
    return {kAfterCopy, [this] { return remark_; }};
}

void CopyFlow::start(const Drive& source, const Drive& recorder) {
    if (!source || !recorder) {
        Finish();
        host_.messageBox(host_.hubText(hub_text::kNoDriveChosen));
        return;
    }
    if (!takeTurn(source, recorder)) return;
    source_ = source;
    originals_.begin();
    host_.set(TPBT_Running, true);
    lock(true);
    if (hooks_.beforeCopy) hooks_.beforeCopy(source);
    startFittingKind(recorder);
    lock(false);
}

bool CopyFlow::takeTurn(const Drive& source, const Drive& recorder) {
    std::vector places{plugin::placeOf(host_, recorder.get())};
    if (!staged_.hasImage()) places.push_back(plugin::placeOf(host_, source.get()));
    host_.set(TPBT_Running, true);
    const plugin::Turn turn = plugin::takeTurn(host_, std::move(places));
    host_.set(TPBT_Running, false);
    if (plugin::isTaken(turn)) return true;
    host_.panes().hide();
    // Nothing is left that would offer to record an image that has been read.
    if (turn == plugin::Turn::givenUp) Finish();
    return false;
}

void CopyFlow::lock(bool locked) const {
    host_.set(TPBT_EnableActionBtn, !locked);
    host_.set(TPBT_LockTaskUI, locked);
    host_.set(TPLT_Cursor, locked ? CT_Busy : CT_Normal);
}

bool CopyFlow::goesThroughImage(const Drive& source, const Drive& recorder) const {
    return source == recorder || host_.get(setting::kStagedCopy);
}

void CopyFlow::startFittingKind(const Drive& recorder) {
    if (staged_.hasImage()) {
        staged_.recordAgain(recorder);
    } else if (raw_.suits(source_, recorder)) {
        label_ = DiscLabel::of(discIn(source_));
        raw_.start(source_, recorder);
    } else if (goesThroughImage(source_, recorder)) {
        staged_.start(source_, recorder);
    } else {
        direct_.start(source_, recorder);
    }
}

bool CopyFlow::readsOriginal() {
    const Disc disc = discIn(source_);
    label_ = DiscLabel::of(disc);
    remark_ = remarkOnCopyOf(host_, disc);
    return mayReadOriginal(host_, source_);
}

void CopyFlow::OnEnd(Outcome outcome) {
    const Disc& original = originals_.current();
    // One that nothing tells from others cannot be asked for.
    const bool isKnown = mayBeSameDisc(original.get(), original.get());
    if (outcome == Outcome::completed && isKnown) copied_ = original;
    hooks_.ended(outcome);
}

void CopyFlow::Finish() {
    originals_.forget();
    copied_ = {};
    staged_.Finish();
    direct_.Finish();
}

}  // namespace tovan::caddeck
