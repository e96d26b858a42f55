/*
 * Brings additions from dialogs, the clipboard, a drop, a project or a CD into the list one after
 * the other. What add() accepts waits in waiting_ until addNext() finds nothing running, locks
 * busy_ and starts a TrackAdder; finishAdding() reports, unlocks and calls addNext() again. Tracks
 * of CDs leave the adder as mere paths, go through staged_ and return to the head of the queue as
 * files. Looks at the songs have a queue of their own, which goes first.
 */
#include "plugins/audio/core/adding/track_adding.h"

#include "platform/shell/data_object.h"
#include "plugins/audio/core/adding/file_dialogs.h"
#include "plugins/audio/core/adding/problem_reports.h"
#include "plugins/audio/plugin.h"

namespace tovan::brantor {
namespace {

/// Tracks that need no sorting out.
TrackAdder::Source sourceOf(std::vector<Track> tracks) {
    return [tracks = std::move(tracks)](BackgroundWork::Owner&) { return Gathered{tracks}; };
}

}  // namespace

TrackAdding::TrackAdding(const plugin::TaskHost& host, Compilation& disc, TrackList& list,
                         BusyState& busy, const BurnFlow& burn, Owner owner)
    : host_(host),
      disc_(disc),
      list_(list),
      busy_(busy),
      burn_(burn),
      owner_(std::move(owner)),
      staged_(host, Plugin::instance().engine(), disc.kind().holdsFiles(),
              [this](std::vector<Track> tracks) { addExtracted(std::move(tracks)); }),
      songs_(host, disc, list, busy,
             {.mayChange = [this] { return keepsStill(); },
              .changed = [this](bool ofProject) { owner_.changed(ofProject); }}) {}

// songs_ asks this as its mayChange. A negative item means that no label is being edited; rows
// that changed during an edit or under a dialog would do so beneath the user's hands.
bool TrackAdding::keepsStill() const {
    return !isRunning() && !burn_.isRunning() && host_.get(TPLT_DialogShowing) == DLG_None &&
           list_.view().list().labelEdit().item < 0;
}

// From where

void TrackAdding::AddFiles(std::u16string_view addList, int position) {
    std::vector<Track> given = SplitList(addList);
    if (given.empty()) return;
    // The rules are worked out here, in the window's thread, and go along as a copy, because the
    // source runs in the background, away from disc_ and list_.
    add({[given = std::move(given), rules = disc_.rules(list_.tracks().size())](
             BackgroundWork::Owner& owner) { return gather(given, rules, owner.stopToken()); },
         position});
}

void TrackAdding::BrowseAndAddFiles() {
    AddFiles(joinList(chooseMusic(host_, disc_.kind(), disc_.accepted())));
}

void TrackAdding::browseAndAddFolder() {
    AddFiles(chooseMusicFolder(host_, disc_.kind()));
}

void TrackAdding::PasteFiles(int position) {
    ComPtr<IDataObject> data;
    if (FAILED(OleGetClipboard(&data))) return;
    // Without a selection this is -1, a row that the list doesn't have, so TrackAdder puts the
    // files at the end. A drop below the last row ends up there in the same way.
    if (position == kAtEnd) position = list_.view().list().nextItem(-1, LVNI_SELECTED);
    AddFiles(joinList(filesIn(*data)), position);
}

void TrackAdding::OnDrop(IDataObject& data, POINT at) {
    AddFiles(addListOf(data), list_.view().list().hitTest(at).item);
}

void TrackAdding::addProject(ProjectRows rows, ProjectEnded ended) {
    // A pointer to the list that owns only a fresh token. The next project replaces it, by which
    // weak pointers to this one expire although the list itself lives on.
    project_ = {std::make_shared<char>(), &list_};
    add({.source = [rows = std::move(rows)](
                       BackgroundWork::Owner& owner) { return Gathered{.tracks = rows(owner)}; },
         .projectEnded = std::move(ended)});
}

void TrackAdding::lookAtSongs(std::function<void()> done) {
    // addNext() calls this again when it is free.
    if (isRunning()) return waitingLooks_.push_back(std::move(done));
    songs_.lookNow([this, done = std::move(done)](bool waited) {
        owner_.UpdateControls();
        if (waited) done();
        addNext();
    });
}

// One after the other

void TrackAdding::add(Addition addition) {
    if (burn_.isRunning()) {
        return void(host_.messageBox(host_.skinText(u"audioTask.message.addWhileRecording.estr")));
    }
    waiting_.push_back(std::move(addition));
    addNext();
}

void TrackAdding::addNext() {
    // busy_ is still locked while finishAdding() shows its report, though adder_ is gone by then.
    // So an addition that arrives meanwhile only waits.
    const bool isFree = !isRunning() && !burn_.isRunning() && !busy_.isLocked();
    if (isFree && !waitingLooks_.empty()) {
        const auto done = std::move(waitingLooks_.front());
        waitingLooks_.pop_front();
        lookAtSongs(done);
    } else if (isFree && !waiting_.empty()) {
        auto [source, position, projectEnded] = std::move(waiting_.front());
        waiting_.pop_front();
        busy_.lock(true);
        // Has to be settled before projectEnded is moved into the callback below.
        const auto from = projectEnded ? TrackList::From::project : TrackList::From::user;
        adder_.emplace(host_, list_, disc_.kind().readsTags(), from, std::move(source), position,
                       [this, ended = std::move(projectEnded)](TrackAdder::Result result) {
                           finishAdding(std::move(result), ended);
                       });
    }
    owner_.UpdateControls();
}

void TrackAdding::finishAdding(TrackAdder::Result result, const ProjectEnded& projectEnded) {
    // Ends the object that is calling. projectEnded stays valid, because TrackAdder::finish()
    // calls a copy of its callback, which holds it.
    adder_.reset();
    // What was added on its way belongs to it: they have been told that none of it will be there.
    if (result.isGivenUp && !projectEnded)
        std::erase_if(waiting_, [](const Addition& each) { return !each.projectEnded; });
    // It is about to be told.
    if (projectEnded) {
        list_.forgetTakenOut();
        songs_.searchOnce();
    }
    // What was kept of an unsaved project meanwhile may have a part of them.
    if (result.cancelled && !projectEnded && host_.get(TPBT_Modified))
        host_.set(TPBT_Modified, true);
    owner_.changed(!projectEnded && result.added > 0);
    // Still running, or a closing launcher would take the windows away behind the box.
    const std::weak_ptr<const TrackList> project = project_;
    reportProblems(host_, result, disc_.accepted(),
                   projectEnded ? TrackList::From::project : TrackList::From::user, project);
    busy_.lock(false);
    // Another one may have been opened meanwhile.
    if (projectEnded && !project.expired()) projectEnded(!result.cancelled);
    // Goes before addNext(), so that the CD's tracks get ahead of the additions that wait.
    if (!result.cancelled && !result.cdTracks.empty()) extract(std::move(result.cdTracks));
    addNext();
}

// Tracks of CDs

/// One drive after the other.
void TrackAdding::extract(std::vector<std::u16string> cdTracks) {
    const auto format = disc_.formatOfCdTracks();
    if (!format) return;
    // With tracks on D and E, those on D are staged now and those on E wait at the head as paths.
    // The files from D are later put in front of them, so D's rows come first; then the paths pass
    // through finishAdding() and get here again.
    if (const auto later = takeThoseOfOtherDrives(cdTracks); !later.empty()) {
        waiting_.push_front(
            {[later](BackgroundWork::Owner&) { return Gathered{.cdTracks = later}; }});
    }
    staged_.stage(cdTracks, *format);
}

void TrackAdding::addExtracted(std::vector<Track> tracks) {
    busy_.show();
    if (tracks.empty()) {
        // What came next would cover the error pane, or go on against the user's Cancel.
        waiting_.clear();
    } else {
        waiting_.push_front({sourceOf(std::move(tracks))});
    }
    // Also after a Cancel, as looks that wait for their turn haven't been cleared.
    addNext();
}

}  // namespace tovan::brantor
