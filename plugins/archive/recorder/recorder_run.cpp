/*
 * Carries one recording at a time from its choices to its end. While choices_ holds a value a run
 * is going and the getters answer from it; otherwise they turn to the launcher and the stored
 * settings. begin() fills it, and every way to finish goes through end(), which empties it. The
 * panes are shown before that, since the texts of a success still read the choices.
 */
#include "plugins/archive/recorder/recorder_run.h"

#include "engine/interfaces/awaited_file.h"
#include "launcher/hubapi/interfaces/pane_flags.h"
#include "platform/base/text.h"
#include "platform/base/time.h"
#include "platform/system/shown_path.h"
#include "platform/window/message_loop.h"
#include "plugins/archive/settings.h"
#include "plugins/archive/texts.h"
#include "plugins/framework/disk_question.h"
#include "plugins/framework/places.h"

namespace tovan::ferrow {

void RecorderRun::begin(RunChoices choices) {
    // Emptied first, so that layout() and verifies() below read the settings and not the choices
    // of an earlier run. Both are filled before they are stored, which their dereferences rely on.
    choices_.reset();
    choices.layout = choices.layout.value_or(layout());
    choices.verifies = choices.verifies.value_or(verifies());
    choices_ = std::move(choices);
    movedAt_ = GetTickCount();
    isStopped_ = false;
    problems_.clear();
    if (isUnattended()) problems_.stopAsking();
    pane_.emplace(
        host_, [this] { discTask_->Cancel(); }, [this] { return awaitedFile(discTask_.get()); });
    waitFor(std::nullopt);
    if (hooks_.SetRunState) hooks_.SetRunState(true);
}

std::u16string RecorderRun::destination() const {
    // An empty destination follows the launcher's current path at each call, even during a run.
    return choices_ && !choices_->destination.empty() ? choices_->destination
                                                      : host_.get(TPST_CurrentPath);
}

ScanFlagType RecorderRun::layout() const {
    return choices_ ? *choices_->layout
                    : static_cast<ScanFlagType>(host_.get(setting::kArchiveFileOption));
}

bool RecorderRun::verifies() const {
    return choices_ ? *choices_->verifies : host_.get(setting::dataVerify(host_));
}

bool RecorderRun::isOnDisc() const {
    return plugin::IsOpticalDrive(destination());
}

plugin::Turn RecorderRun::takeTurn(plugin::SharedPlace place) {
    const plugin::Turn turn = plugin::takeTurn(host_, {place});
    if (!plugin::isTaken(turn)) return turn;
    // The run may have ended during the wait; then the caller gets givenUp although the turn was
    // taken.
    return keeps(std::move(place.path)) ? turn : plugin::Turn::givenUp;
}

std::optional<plugin::ImageAbsence> RecorderRun::putIn(const plugin::OwnImage& image,
                                                       IUnknown* drive) {
    auto whyNot = image.putIn(drive);
    if (whyNot || keeps(plugin::placeOf(host_, drive).path)) return whyNot;
    return plugin::ImageAbsence{plugin::Failure::givenUp()};
}

/// Its project may have been given up while it waited.
bool RecorderRun::keeps(std::u16string place) {
    // Without a run end() is already past, so a path that arrives now has to be released here or
    // it would stay in use.
    if (isRunning())
        takenPlace_ = std::move(place);
    else
        host_.ui().UnusePath(place);
    return isRunning();
}

bool RecorderRun::showStep(const plugin::ProgressText& text, LONG percent, LONG secondsLeft,
                           std::u16string_view folder) {
    const plugin::ProgressText named{host_.phrased(text.status), text.details, text.status};
    if (pane_) {
        const std::u16string awaited = awaitedFile(discTask_.get());
        pane_->showStep(named, percent, secondsLeft, awaited.empty() ? folder : awaited);
        // Copied, so that movedAt() still answers once end() has dropped the pane.
        movedAt_ = pane_->movedAt();
    } else {
        host_.panes().showProgress(named, percent, secondsLeft);
    }
    return isStopped();
}

void RecorderRun::end() {
    // Taking the choices out first makes a second call do nothing, and the hooks below already
    // find isRunning() false.
    if (!std::exchange(choices_, std::nullopt)) return;
    pane_.reset();
    host_.ui().UnusePath(std::exchange(takenPlace_, {}));
    if (hooks_.SetRunState) hooks_.SetRunState(false);
    if (hooks_.OnRunFinished) hooks_.OnRunFinished();
}

void RecorderRun::endQuietly() {
    host_.panes().hide();
    end();
}

void RecorderRun::fail(plugin::Failure failure, HRESULT code, IUnknown* error) {
    if (failure.buttons == plugin::Failure::kMessageBox) {
        endQuietly();
        // Nobody waits until it is read, and the owner may end meanwhile.
        runOnOwnStack([host = host_, text = failure.text] { host.messageBox(text); });
        return;
    }
    failure.text = host_.phrased(failure.text);
    failure.explainCode = kExplainRecording;
    failure.code = code;
    failure.error = ComPtr(error);
    // The hook gets the text already phrased, with code and error, and runs before end(), while
    // the run's choices can still be read.
    if (hooks_.OnFailure) failure.reports = hooks_.OnFailure(failure);
    host_.panes().showError(failure);
    end();
}

void RecorderRun::succeed(const std::u16string& whole, std::vector<std::u16string> notes) {
    complete(whole, std::move(notes), CFT_ShowDone);
    end();
}

void RecorderRun::endWithNothingNew(const std::u16string& whole, const std::u16string& rest) {
    // Both say since when.
    if (choices_) choices_->changedSince.clear();
    // With problems, complete() puts their account in place of `whole`, so `rest` goes along as a
    // note.
    succeed(whole, problems_.isAny() ? std::vector{rest} : std::vector<std::u16string>());
}

void RecorderRun::complete(const std::u16string& whole, std::vector<std::u16string> notes,
                           CompleteFlagType buttons) const {
    const bool isWhole = !problems_.isAny();
    const std::vector<std::u16string> chosen = scope();
    // Both inserts go to the front, so the later one leads: with whole "W", scope "S" and note "N"
    // the pane reads W, S, N. After an account, its own line break adds an empty line.
    notes.insert(notes.begin(), chosen.begin(), chosen.end());
    notes.insert(notes.begin(), isWhole ? whole : problems_.account() + u'\n');
    plugin::Completion pane{host_.phrased(joined(notes, u"\n")),
                            isWhole ? buttons : buttons | CFT_Incomplete};
    if (hooks_.OnSuccess) pane.reports = hooks_.OnSuccess(pane);
    host_.panes().showComplete(pane);
}

std::vector<std::u16string> RecorderRun::scope() const {
    if (!choices_) return {};
    std::vector<std::u16string> lines;
    const auto add = [&](int line, const std::u16string& chosen) {
        if (!chosen.empty()) lines.push_back(host_.ownText(line, chosen));
    };
    add(text::kSourceIs, shownPath(choices_->source));
    add(text::kOnlyKinds, choices_->kinds);
    add(text::kOnlyChanges, choices_->changedSince);
    return lines;
}

}  // namespace tovan::ferrow
