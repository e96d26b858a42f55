/*
 * Takes a recording from the button to its end, with another run of the engine whenever the songs
 * have to be looked at again. StartBurn() claims the drive and checks the songs, record() hands
 * the usable ones to the engine, and the engine reports its own check of the files in events.
 * OnFileCheckEnd() decides whether the run goes on; if it cancels with looksAgain_ set, finish()
 * begins the next run instead of closing the recording. refused_ gathers unusable songs until
 * giveUpRefused() takes them off the disc, and leftOut_ keeps the account for the user.
 */
#include "plugins/audio/core/recording/burn_flow.h"

#include <set>

#include "engine/interfaces/engine_values.h"
#include "engine/interfaces/task_errors.h"
#include "launcher/hubapi/interfaces/added_properties.h"
#include "launcher/hubapi/interfaces/pane_flags.h"
#include "platform/base/text.h"
#include "platform/system/shown_path.h"
#include "plugins/audio/resource_ids.h"
#include "plugins/audio/settings/settings.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::brantor {
namespace {

using plugin::Failure;
using AudioEvents = Ostrel::IAudioTaskQvEvents;
using PlaylistEvents = Ostrel::IPlaylistTaskQvEvents;

constexpr std::u16string_view kChecking = u"audioTask.progress.checking.estr";
/// A text of the launcher; %1: how many
constexpr int kAndMore = 41884;

/// The small window has no list of them.
std::u16string whereTracksAre(const plugin::TaskHost& host) {
    VARIANT_BOOL isMini = false;
    host.functions().get_MiniMode(&isMini);
    return isMini ? u"\n\n" + host.skinText(u"audioTask.inFullWindow.estr") : u"";
}

}  // namespace

// script() is called while the members after run_ do not exist yet. It may read host_ at once, but
// whatever else it needs has to wait in lambdas until a run calls them.
BurnFlow::BurnFlow(const plugin::TaskHost& host, ComPtr<Ostrel::IEngineQv> engine,
                   Compilation& disc, TrackList& list, BusyState& busy, Owner owner)
    : host_(host),
      engine_(std::move(engine)),
      disc_(disc),
      list_(list),
      busy_(busy),
      owner_(std::move(owner)),
      leftOut_(host),
      run_(host, disc.engineTask(), script()),
      audioEvents_(this, onEvent(AudioEvents::OnFileCheckBegin, &BurnFlow::OnFileCheckBegin),
                   onEvent(AudioEvents::OnFileCheckProgress, &BurnFlow::OnFileCheckProgress),
                   onEvent(AudioEvents::OnNormalizeProgress, &BurnFlow::OnFileCheckProgress),
                   onEvent(AudioEvents::OnFileCheckInError, &BurnFlow::OnFileCheckInError),
                   onEvent(AudioEvents::OnFileCheckEnd, &BurnFlow::OnFileCheckEnd)),
      playlistEvents_(
          this, onEvent(PlaylistEvents::OnFileCheckStart, &BurnFlow::OnFileCheckBegin),
          onEvent(PlaylistEvents::OnFileCheckProgress, &BurnFlow::OnPlaylistCheckProgress),
          onEvent(PlaylistEvents::OnFileError, &BurnFlow::OnFileError),
          onEvent(PlaylistEvents::OnFileCheckEnd, &BurnFlow::OnFileCheckEnd)) {
    audioEvents_.advise(disc.engineTask());
    playlistEvents_.advise(disc.engineTask());
}

// goesOn also clears looksAgain_ when the pane is aborted, so that finish() closes the recording
// instead of beginning another run.
plugin::RunScript BurnFlow::script() {
    return {.records = true,
            .prompt = {.noWritableMedia = host_.ownText(text::kNoWritableMedia)},
            .progress = [this](const auto& progress) { return disc_.describe(progress, tracks_); },
            .completion = [this] { return completion(); },
            .failure = [this](HRESULT code, bool atStart) { return failure(code, atStart); },
            .goesOn =
                [this](HRESULT) { return looksAgain_ = looksAgain_ && !host_.panes().isAborted(); },
            .ended = [this](plugin::Outcome outcome) { finish(outcome); }};
}

void BurnFlow::StartBurn(const std::vector<std::u16string>& leftOut) {
    if (isRunning()) return;
    if (list_.tracksOnDisc().empty()) {
        host_.messageBox(list_.tracks().empty()
                             ? host_.skinText(u"audioTask.message.nothingToBurn.estr")
                             : noFilesText());
        return;
    }
    const std::u16string destination = host_.get(TPST_CurrentPath);
    const auto drive = destination.empty() ? nullptr : findDrive(*engine_, VARIANT(destination));
    // The question comes before begin(), so a No leaves the drive unclaimed and the account of the
    // last recording untouched.
    if ((plugin::closesDiscs(drive.get()) && !confirmClosing()) || !run_.begin(drive)) return;
    leftOut_.begin(leftOut);
    findings_.clear();
    owner_.changed();
    checkSongs();
}

// Songs refused by the check are given up first, so that tracks_, read after it, no longer holds
// them. The missing ones go into leftOut_ even if nothing remains to record.
void BurnFlow::record() {
    giveUpRefused();
    tracks_ = list_.tracksOnDisc();
    for (const MissingSong& song : list_.missingSongs()) leftOut_.addMissing(song);
    if (tracks_.empty()) {
        leftOut_.tell(noFilesText());
        return run_.fail(task_error::discRefused);
    }
    const HRESULT prepared = resultOf([&] { disc_.prepare(tracks_); });
    if (FAILED(prepared)) return run_.fail(prepared);
    run_.start(SDTT_Write);
}

bool BurnFlow::confirmClosing() const {
    // The engine is about to refuse it, or else fills a larger disc to its rim.
    if (host_.get(kIsOverfull) || !host_.get(setting::kWarnAudioCDClosed)) return true;
    VARIANT_BOOL dontAsk = false;
    // Preset to No: should the dialog fail without an answer, the recording does not begin.
    AskDlgResult answer = ADR_No;
    host_.nameButtons(host_.verbs(hub_text::kVerbRecord));
    host_.dialogs().ShowAskDlg(host_.appName(),
                               host_.skinText(u"audioTask.message.warnAudiocdClosed.estr"),
                               ADT_ShowDontAsk | ADT_YesNo, &dontAsk, &answer);
    if (dontAsk) host_.set(setting::kWarnAudioCDClosed, false);
    return answer != ADR_No;
}

plugin::Completion BurnFlow::completion() const {
    std::u16string remark = joined({leftOut_.damaged(), disc_.remark(tracks_)}, u"\n");
    if (!remark.empty()) remark.insert(0, 1, u'\n');
    if (leftOut_.empty()) {
        const auto texts = plugin::aboutDiscIn(host_, recorder().get());
        return {texts.hubText(hub_text::kDiscReady) + remark, CFT_ShowDiscLabeler};
    }
    return {leftOut_.account() + remark, CFT_ShowDiscLabeler | CFT_Incomplete};
}

ComPtr<Ostrel::IDriveQv> BurnFlow::recorder() const {
    return valueOf(ComPtr(&run_.discTask()), &Ostrel::IDiscTaskQv::get_Drive);
}

// Without a wait since checkSongs() the files count as unchanged and nothing is looked up.
// Otherwise either a changed file or a returned song is enough: false and true give true. If one
// of the two has no answer, neither has the whole.
std::optional<bool> BurnFlow::isOutdated() {
    if (host_.waits() == waits_) return false;
    const auto isChanged = disks_.await([findings = findings_] { return areOutdated(findings); });
    const auto isAnyBack = leftOut_.isAnyBack();
    return isChanged && isAnyBack ? std::optional(*isChanged || *isAnyBack) : std::nullopt;
}

void BurnFlow::lookAgain() {
    // Takes back what OnFileCheckEnd() has set to keep the disc in between the runs.
    run_.discTask().put_EjectWhenDone(true);
    if (run_.begin(recorder())) lookAtSongs();
}

void BurnFlow::lookAtSongs() {
    const bool wasAnyBack = leftOut_.wasAnyBack();
    leftOut_.beginAgain();
    if (!wasAnyBack) return checkSongs();
    // What was away is on no disc before the list has it again.
    owner_.lookAtSongs(
        [this](bool waited) { waited ? checkSongs() : run_.fail(task_error::discRefused); });
}

void BurnFlow::finish(plugin::Outcome outcome) {
    // The exchange clears the flag, so one request leads to one more run. To the owner the
    // recording goes on meanwhile: changed() is not called, and refused_ stays filled for
    // record().
    if (std::exchange(looksAgain_, false)) return lookAgain();
    giveUpRefused();
    // The account of the disc has named it.
    if (outcome == plugin::Outcome::completed) list_.forgetTakenOut();
    busy_.show();
    owner_.changed();
}

void BurnFlow::giveUpRefused() {
    if (refused_.empty()) return;
    list_.giveUp(std::exchange(refused_, {}));
    disc_.UpdateUsedSize();
}

// Codes without a text here give nothing, such as discRefused, before which record() has told the
// user itself. A failed read gets a text only if leftOut_ knows the song, and only that failure
// offers a retry.
std::optional<Failure> BurnFlow::failure(HRESULT code, bool atStart) const {
    const ErrorFlagType buttons = atStart ? Failure::kMessageBox : EFT_ShowCancel;
    if (code == task_error::doesNotFit)
        return Failure{disc_.tooLargeText(atStart) + whereTracksAre(host_), buttons};
    if (code == task_error::nothingToWrite) return Failure{noFilesText(), buttons};
    const auto& [song, why] = leftOut_.lost();
    if (code != task_error::readFailed || song.empty()) return std::nullopt;
    return Failure{host_.skinText(u"audioTask.message.songLost.estr", song, why),
                   Failure::kMayRetry};
}

std::u16string BurnFlow::noFilesText() const {
    std::u16string text = host_.skinText(u"audioTask.message.noFilesToBurn.estr",
                                         host_.skinText(disc_.kind().id(u"disc.name.estr")));
    auto missing = list_.missingSongs();
    // Their user could have recorded those.
    std::erase_if(missing,
                  [](const MissingSong& song) { return song.state == SongState::replaced; });
    // A set, so that songs from the same place count once: five songs from three places give the
    // first place in sort order and a 2 for the others.
    std::set<std::u16string> places;
    for (const MissingSong& song : missing) places.insert(placeText(host_, song));
    if (!places.empty()) text += u'\n' + *places.begin();
    if (places.size() > 1) text += u'\n' + host_.hubText(kAndMore, places.size() - 1);
    return text;
}

std::u16string BurnFlow::discUnchanged() const {
    return plugin::isSimulated(recorder().get()) ? u"" : host_.hubText(hub_text::kDiscUnchanged);
}

void BurnFlow::checkSongs() {
    // Noted before the check, so that a wait during it counts for isOutdated() too.
    waits_ = host_.waits();
    tracks_ = list_.tracksOnDisc();
    songCheck_.emplace(
        host_, disc_, tracks_, leftOut_, findings_, refused_,
        [this](int percent, std::u16string_view awaited) {
            // showStep() says whether to cancel, as its use for *cancel shows; here the answer is
            // turned round.
            return !run_.showStep({host_.skinText(kChecking)}, percent, 0, awaited);
        },
        [this](HRESULT result) { FAILED(result) ? run_.fail(result) : record(); });
}

// The check of the files

void BurnFlow::OnFileCheckBegin() {
    run_.showStep({host_.skinText(kChecking)});
}

void BurnFlow::OnFileCheckProgress(LONG percent, LONG /*secondsLeft*/, VARIANT_BOOL* cancel) {
    // How long the whole run will take, nobody knows yet.
    *cancel = run_.showStep({host_.skinText(kChecking)}, percent);
}

void BurnFlow::OnPlaylistCheckProgress(LONG percent, VARIANT_BOOL* cancel) {
    OnFileCheckProgress(percent, 0, cancel);
}

void BurnFlow::OnFileCheckInError(std::u16string_view path, FileErrorType reason, VARIANT_BOOL*) {
    // leftOut_ hears of each reported file, refused_ only of those whose state is not
    // SongState::there; a path reported twice keeps its first state.
    leftOut_.add(path, reason);
    if (const SongState state = stateAfter(reason); state != SongState::there)
        refused_.emplace(path, state);
}

void BurnFlow::OnFileError(FileErrorType reason, Ostrel::IFileInfoQv* file, VARIANT_BOOL* cancel) {
    OnFileCheckInError(valueOf(ComPtr(file), &Ostrel::IFileInfoQv::get_SourcePath), reason, cancel);
}

// The question has three outcomes. True goes on only if isOutdated() gives false; if that gives
// true, the songs are looked at again, and if it gives nothing, the recording ends. False ends it
// as well. No answer at all counts as outdated and leads to another look. When no usable file
// remains, there is a notice instead of the question.
void BurnFlow::OnFileCheckEnd(VARIANT_BOOL* cancel) {
    leftOut_.beginRecording();
    bool begins = false;
    if (!leftOut_.empty() && !disc_.hasUsableFiles(tracks_, refused_)) {
        leftOut_.tell(joined({noFilesText(), discUnchanged()}, u"\n"));
        looksAgain_ = false;
    } else {
        const std::optional<bool> goesOn = leftOut_.ask();
        const std::optional<bool> isOutdated =
            goesOn == true ? this->isOutdated() : !goesOn.has_value();
        looksAgain_ = isOutdated == true;
        begins = goesOn == true && isOutdated == false;
    }
    *cancel = !begins;
    // The disc stays in for the next run.
    if (looksAgain_) run_.discTask().put_EjectWhenDone(false);
}

}  // namespace tovan::brantor
