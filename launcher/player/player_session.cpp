/*
 * Runs playback for the player's own list, for tasks and for quick finds, and keeps record of who
 * asked. A request stops what was playing, claims the drive if it needs one, hands the music to
 * the host and then calls begin(), which notes source and owner. From there the player's events
 * drive everything: the source decides whether an end means the next song, a question to the task
 * or a full stop. OnStopped() takes the state back to idle, and listeners are told after each
 * change.
 */
#include "launcher/player/player_session.h"

#include <algorithm>

#include "engine/interfaces/engine_values.h"
#include "launcher/core/disk_wait.h"
#include "launcher/core/tasks/late_dialog.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/core/web_links.h"
#include "launcher/foundation/log.h"
#include "launcher/foundation/other_programs.h"
#include "launcher/foundation/paths.h"
#include "launcher/foundation/texts.h"
#include "launcher/hubapi/interfaces/hub_strings.h"
#include "launcher/player/player_strings.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/path_text.h"
#include "platform/system/folders.h"
#include "platform/system/shown_path.h"

namespace tovan::launcher {
namespace {

/// From the end of a task's file until the task is asked for the next.
constexpr DWORD kBeforeNext = 100;

/// Leaves the playing to another program. It follows from a click.
void OpenWithShell(std::u16string_view path) {
    const auto isThere =
        awaitDisk([file = std::u16string(path)] { return GetFileAttributes(file).has_value(); });
    // Without an answer from the disk nothing is opened and nothing is said.
    if (!isThere) return;
    if (*isThere) {
        ShellOpen(path);
    } else if (!hasExtension(path, u"cda")) {
        // Only an ordinary file is reported as missing. For a CD track that is not found, the
        // program for .cda files is opened without a path.
        tellLate(LoadResString(text::kColumnReason) + u" - " +
                 LoadResString(hub_text::kFileMissing));
    } else if (!OpenWithAssociatedProgram(u".cda")) {
        tellNoProgram();
    }
}

std::u16string trackName(int number) {
    return FormatMessage(LoadResString(text::kPlayerTrack), {FormatNumberForLocale(number)});
}

std::u16string nameOf(std::u16string_view path) {
    // Negative means that the path is no CD track. Zero passes for a track elsewhere but has no
    // number to show, so the file's name is used.
    const int track = GetCdTrackNumber(path);
    return track > 0 ? trackName(track) : shownName(path);
}

}  // namespace

PlayerSession::PlayerSession(TaskMgr& tasks)
    : tasks_(tasks),
      events_(this, onEvent(Events::PlayStateChange, &PlayerSession::OnPlayStateChange),
              onEvent(Events::CurrentItemChange, &PlayerSession::OnCurrentItemChange),
              onEvent(Events::Error, &PlayerSession::OnPlayerError),
              onEvent(Events::MediaError, &PlayerSession::OnMediaError)) {
    // Without a player the session still comes into being, and the failure is only logged.
    if (!host_.Create() || FAILED(events_.advise(host_.GetControl().get()))) {
        LogMessage(u"There is no audio player.");
    }
    // The subscriptions are kept in the last member, which is destroyed first, before the members
    // that their callbacks use.
    subscriptions_.push_back(host_.addListener(*this));
    subscriptions_.push_back(tasks.AddPropChangeListener(*this));
    subscriptions_.push_back(tasks.AddTaskWindowNotify(*this));
    subscriptions_.push_back(thePlayer.set(*this));
}

HubPlayControl* PlayerSession::playControl() const {
    return owner_ ? tasks_.GetPlayControl(*owner_) : tasks_.GetCurrentPlayControl();
}

LONG PlayerSession::send(CmdType command) {
    // The id is copied because the command may stop the playback, and OnStopped() clears owner_
    // while the call is still running.
    return owner_ ? tasks_.sendCommand(GUID(*owner_), command) : tasks_.sendCommand(command);
}

void PlayerSession::begin(PlaySource source, const GUID& owner) {
    source_ = source;
    owner_ = owner;
    // Each playback owes its task one notice of the stop, so the flag starts anew here.
    ownerKnowsOfStop_ = false;
    OnCurrentItemChange();
}

void PlayerSession::tellListeners() const {
    listeners_.forEach([](PlayerListener& each) { each.OnPlayerChange(); });
}

// The player's own list

void PlayerSession::PlayFiles(std::vector<std::u16string> paths) {
    // Comes before the new question is asked, since OnStopped() drops the one that is open.
    stop();
    askedBy_ = kLauncherItself;
    // Taken now, as the paths are moved into the question just below.
    std::u16string first = paths.empty() ? u"" : nameOf(paths.front());
    opening_.ask(
        [paths = std::move(paths)] { return findPlayableMusic(paths); },
        [this, first = std::move(first)](const PlayableMusic& music) { play(music, first); });
    // Nothing plays yet, but isOpening() has changed and the windows show it.
    tellListeners();
}

void PlayerSession::play(const PlayableMusic& music, std::u16string_view firstGiven) {
    // The own list holds one drive, that of the first CD track in it. If a task has that drive,
    // nothing of the list is played, not even its ordinary files.
    const auto onDisc = std::ranges::find_if(music.songs, IsCdRomPath);
    if (onDisc != music.songs.end() && !claimForOwnList(GetPathRoot(*onDisc))) {
        tellListeners();
        return tellWhyTaken(GetPathRoot(*onDisc));
    }
    std::vector<std::u16string> missing;
    for (const std::u16string& song : music.songs) {
        if (!host_.AddToPlaylist(song)) missing.push_back(trackName(GetCdTrackNumber(song)));
    }
    const bool hasMusic = host_.PlaylistCount() > 0;
    if (hasMusic) {
        // Busy already: a Stop button that is disabled for a moment loses its click.
        source_ = PlaySource::ownList;
        host_.AttachPlaylist();
        // As source_ is already set, playOwnList() finds the session busy and does not claim the
        // drive a second time.
        playOwnList();
        for (std::u16string& track : missing) skipped_.add(std::move(track));
    } else {
        stop();
    }
    const std::u16string news = describeLeftOut(music);
    // What was left out explains the silence better than a general failure, so only one of the two
    // is told. An empty.m3u leaves nothing out and gets the general sentence with its own name.
    if (!news.empty()) {
        tell(news);
    } else if (!hasMusic) {
        tell(playErrorText(E_FAIL, firstGiven));
    }
}

bool PlayerSession::claimForOwnList(const std::u16string& root) {
    // The user may have gone on to another task by now.
    return disc_.claim(tasks_.GetTaskUI(TaskMgr::GetMiniAudioTaskId()), root);
}

void PlayerSession::playOwnList() {
    askedBy_ = kLauncherItself;
    // After a stop the drive has been released but its root is remembered, so it must be claimed
    // again. When a paused list goes on, the session is still busy and holds it.
    const bool needsDrive = !isBusy() && !disc_.root().empty();
    if (needsDrive && !claimForOwnList(disc_.root())) {
        tellWhyTaken(disc_.root());
    } else if (SUCCEEDED(host_.Play())) {
        begin(PlaySource::ownList, TaskMgr::GetMiniAudioTaskId());
    } else {
        stop();
    }
}

// What tasks ask for

void PlayerSession::OnTaskNotify(const GUID&, PropBag&, PropertyId id) {
    // While nothing has an owner, playControl() is that of the active task, so a change of task
    // changes what the windows show.
    if (id == prop::kActive) tellListeners();
}

void PlayerSession::OnPropChange(NotifierType kind, const GUID& task, PropBag& bag, PropertyId id) {
    using namespace play_prop;
    if (kind != NotifierType::playControl) return;
    const bool ofTask = id == kFile || id == kTitledFile;
    // Other properties of the play control start nothing; the windows just read them again.
    if (!ofTask && id != kQuickFindFile && id != kQuickFindCDTrack) return tellListeners();

    // Taken first: the task that is told of the stop may change its properties.
    const std::u16string path = bag.GetString(Property<BSTR>(id));
    const TrackInfo given =
        id == kTitledFile
            ? TrackInfo{bag.GetString(kTitle), bag.GetString(kAlbum), bag.GetString(kArtist)}
            : TrackInfo();
    stop();
    askedBy_ = task;
    if (GetCdTrackNumber(path) >= 0 ? PlayCdTrack(task, path) : PlayFile(path)) {
        // Set after stop(), which clears it, and before begin(), which describes the current media
        // with it.
        given_ = given;
        begin(ofTask ? PlaySource::task : PlaySource::quickFind, task);
    } else if (ofTask) {
        // It takes its file for playing once this call has returned.
        later_.post([this, task] {
            // Something else may have begun before this message arrives, and then the task's
            // command would come in the middle of it.
            if (!isBusy()) tasks_.sendCommand(task, CT_PlayStopped);
        });
    }
}

bool PlayerSession::PlayFile(std::u16string_view path) {
    // With an older player another program does the playing. The answer is false, since this
    // session has nothing to steer or to stop.
    if (!IsVersion9OrLater()) {
        OpenWithShell(path);
    } else if (FAILED(host_.PlayFile(path))) {
        ShowPlaybackError(nullptr, nameOf(path));
    } else {
        return true;
    }
    return false;
}

bool PlayerSession::PlayCdTrack(const GUID& task, std::u16string_view path) {
    if (!IsVersion9OrLater()) {
        OpenWithShell(path);
    } else if (!disc_.claim(tasks_.GetTaskUI(task), GetPathRoot(path))) {
        tellWhyTaken(GetPathRoot(path));
    } else if (FAILED(host_.PlayCdTrack(disc_.root(), GetCdTrackNumber(path)))) {
        ShowPlaybackError(nullptr, nameOf(path));
    } else {
        return true;
    }
    return false;
}

// What the player reports

void PlayerSession::OnPlayStateChange(PlayState state) {
    const bool ended = state == PlayState::mediaEnded;
    // The end of one song in the own list is no end of the playback, so only the stopped state
    // counts there.
    if (source_ == PlaySource::ownList) {
        if (state == PlayState::stopped) return OnStopped(false);
    } else if (isBusy() && (ended || state == PlayState::stopped)) {
        // A task's file may be followed by another, so the session stays busy until askForNext()
        // has had its answer. The owner still hears of the stop at once.
        if (ended) later_.later(kBeforeNext, [this] { askForNext(); });
        tellOwnerStopped();
    }
    tellListeners();
}

void PlayerSession::askForNext() {
    // Somebody has stopped it, or asked for something else, in the meantime.
    if (!isBusy() || host_.GetPlayState() != PlayState::stopped) return;
    // A quick find has no successor and ends here. A task that answers 0 has no further file
    // either.
    if (source_ != PlaySource::task || !send(CT_PlayNextEOM)) stop();
}

void PlayerSession::tellOwnerStopped() {
    // The flag is raised before the command goes out. The end of a file and the stop after it, or
    // a stop caused by the command itself, thus give a single notice.
    if (source_ == PlaySource::task && !std::exchange(ownerKnowsOfStop_, true)) {
        send(CT_PlayStopped);
    }
}

void PlayerSession::OnStopped(bool emptied) {
    opening_.drop();
    // The owner must be told while source_ and owner_ are still set, as both decide whether and to
    // whom the command goes.
    tellOwnerStopped();
    // An emptied list will not be played again, so the drive is forgotten; otherwise its root
    // stays for the next Play.
    emptied ? disc_.forget() : disc_.release();
    source_ = PlaySource::none;
    owner_.reset();
    given_ = {};
    // Last, so that listeners find the session idle and its fields already cleared.
    OnCurrentItemChange();
}

void PlayerSession::OnCurrentItemChange() {
    const auto media = host_.GetCurrentMedia();
    info_ = media ? std::optional(describe(media)) : std::nullopt;
    tellListeners();
}

TrackInfo PlayerSession::describe(const ComPtr<IWMPMedia>& media) const {
    // A title from the task settles it, even if album and artist are blank. Otherwise CD data
    // comes first, the player's own attributes fill the gaps, and the last resort is a name such
    // as "Track 2" or that of the media.
    if (!given_.title.empty()) return given_;
    const int number = GetCdTrackNumber(valueOf(media, &IWMPMedia::get_sourceURL));
    TrackInfo info = number > 0 && !disc_.root().empty() ? disc_.infoOf(number) : TrackInfo();
    const auto fillIn = [&](std::u16string& text, std::u16string_view attribute) {
        BSTR value;
        if (text.empty() && SUCCEEDED(media->getItemInfo(attribute, &value))) text = value;
    };
    fillIn(info.title, u"Title");
    fillIn(info.album, u"WM/AlbumTitle");
    fillIn(info.artist, u"Author");
    if (!info.title.empty()) return info;
    info.title = number > 0 ? trackName(number) : valueOf(media, &IWMPMedia::get_name).str();
    return info;
}

std::u16string PlayerSession::nameToTell(const ComPtr<IWMPMedia>& media) const {
    const BSTR path = valueOf(media, &IWMPMedia::get_sourceURL);
    // A file is named as the user sees it on the disk, not by the title in its tags.
    return GetCdTrackNumber(path) > 0 ? describe(media).title : shownName(path);
}

void PlayerSession::OnPlayerError() {
    // With an empty list there is no song to name, so it ends without a message.
    if (valueOf(host_.GetCurrentPlaylist(), &IWMPPlaylist::get_count) == 0) return stop();
    const auto errors = host_.GetError();
    ComPtr<IWMPErrorItem> first;
    if (valueOf(errors, &IWMPError::get_errorCount) > 0) errors->get_item(0, &first);
    ShowPlaybackError(first, nameToTell(host_.GetCurrentMedia()));
}

void PlayerSession::OnMediaError(IWMPMedia* media) {
    const auto list = host_.GetCurrentPlaylist();
    const LONG count = valueOf(list, &IWMPPlaylist::get_count);
    // The failing song is still counted here. With others left it is removed and gathered for a
    // common message; a lone one ends the playback with a message of its own.
    if (count > 1) {
        skipped_.add(nameToTell(ComPtr(media)));
        list->removeItem(media);
    } else if (count == 1) {
        ShowPlaybackError(valueOf(ComPtr(media).query<IWMPMedia2>(), &IWMPMedia2::get_error),
                          nameToTell(ComPtr(media)));
    }
}

void PlayerSession::ShowPlaybackError(const ComPtr<IWMPErrorItem>& error,
                                      std::u16string_view song) {
    // The sentence is put together before stop() ends the playback that it is about. askedBy_
    // outlives the stop, so the message still reaches whoever asked.
    const std::u16string message =
        playErrorText(valueOf(error, &IWMPErrorItem::get_errorCode), song);
    stop();
    tell(message);
}

void PlayerSession::tell(std::u16string_view text) const {
    tellLate({.task = askedBy_, .text = std::u16string(text)});
}

void PlayerSession::tellWhyTaken(const std::u16string& drive) const {
    // The check may run after this call has returned, so it copies the drive's name instead of
    // referring to it.
    const auto isTaken = [&tasks = tasks_, drive] { return tasks.FindPathOwner(drive) != nullptr; };
    tellLate({.task = askedBy_, .text = tasks_.whyDriveIsTaken(drive), .matters = isTaken});
}

}  // namespace tovan::launcher
