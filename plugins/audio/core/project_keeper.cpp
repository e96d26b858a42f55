/*
 * Begins, saves and opens the project of a disc, and keeps its folder, the task file and the
 * modified mark in step. Saving first lets the list and the copy to be written follow the project
 * to its folder. Opening reads the file at once, but presents the songs through TrackAdding, which
 * calls finishOpening() at the end. Until then isOpening() is true and saving is refused.
 */
#include "plugins/audio/core/project_keeper.h"

#include <algorithm>

#include "launcher/hubapi/interfaces/new_project.h"
#include "platform/base/path_text.h"
#include "platform/system/shown_path.h"
#include "plugins/audio/core/tracks/silent_songs.h"
#include "plugins/audio/project/song_search.h"
#include "plugins/framework/passing_question.h"
#include "plugins/framework/time_stamps.h"

namespace tovan::brantor {

ProjectKeeper::ProjectKeeper(const plugin::TaskHost& host, Compilation& disc, TrackList& list,
                             TrackAdding& adding, Owner owner)
    : host_(host), disc_(disc), list_(list), adding_(adding), owner_(std::move(owner)) {
    SetDefaultTaskFile();
}

void ProjectKeeper::SetDefaultTaskFile() const {
    host_.set(TPST_TaskFile, plugin::MakeProjectFileName(disc_.kind().projectName));
}

void ProjectKeeper::NewProject() {
    host_.panes().hide();
    list_.clear();
    folder_.clear();
    SetDefaultTaskFile();
    owner_.changed();
}

void ProjectKeeper::beginAfterEmptied() {
    host_.ui().SendTaskCmd(kProjectEmptied);
    NewProject();
}

bool ProjectKeeper::canSaveAll() const {
    if (list_.savableTracks().size() == list_.tracks().size()) return true;
    host_.messageBox(host_.skinText(u"audioTask.message.save.StagedFiles.estr"));
    return false;
}

bool ProjectKeeper::maySave() const {
    // The file would have a part of them, and keep it if the user cancels the rest.
    if (isOpening() || adding_.isAdding()) {
        host_.messageBox(host_.skinText(isOpening() ? u"audioTask.message.save.stillOpening.estr"
                                                    : u"audioTask.message.save.stillAdding.estr"));
        return false;
    }
    const std::size_t savable = list_.savableTracks().size();
    // All savable passes without a word, none savable is refused with a message: canSaveAll() does
    // both. Of 5 tracks with 3 savable, the user decides.
    if (savable == 0 || savable == list_.tracks().size()) return canSaveAll();
    return host_.messageBox(host_.skinText(u"audioTask.message.save.withoutCdTracks.estr"),
                            MB_OKCANCEL | MB_ICONQUESTION,
                            {host_.skinText(u"audioTask.button.saveOthers.estr")}) == IDOK;
}

bool ProjectKeeper::SaveProject(std::u16string_view path, const Compilation::Rows& typed) {
    std::vector<Track> savable = list_.savableTracks(typed);
    const bool lacksTracks = savable.size() < list_.tracks().size();
    // An empty list may be saved, as 0 < 0 is false. A list whose tracks are all unsavable may
    // not, as the file would hold nothing of it.
    if (isOpening() || (lacksTracks && savable.empty())) return false;
    const SongPlaces places = songPlaces(host_);
    // The old folder is taken out while the new one goes in, as both calls below need the two.
    const std::u16string before = std::exchange(folder_, places.project);
    settleWithProject(savable, before, places.project);
    list_.settleWithProject(before, places.project);
    AudioProjectFile project = disc_.toProject(savable);
    project.places = places;
    if (!project.Save(path)) return false;
    // Those could still be lost.
    if (lacksTracks) host_.set(TPBT_Modified, true);
    return true;
}

bool ProjectKeeper::LoadProject(std::u16string_view path) {
    // Read before NewProject(), so that a damaged file leaves the present list as it is.
    const auto saved = read(path);
    if (!saved) {
        host_.messageBox(host_.skinText(u"audioTask.message.damagedProject.estr", nameToOpen()),
                         MB_OK | MB_ICONERROR);
        return false;
    }
    NewProject();
    folder_ = songPlaces(host_).project;
    host_.set(kIsOpeningProject, true);
    // Shared, as the lambdas may outlive this call: the first writes it, and the second reads it
    // at the end.
    const auto hasMoved = std::make_shared<bool>(false);
    const auto presentRows = [=, this, rowsOf = disc_.fromProject(*saved),
                              today = songPlaces(host_)](BackgroundWork::Owner& owner) {
        const std::vector<Track> before = rowsOf(*saved);
        std::vector<Track> rows = before;
        const auto isBesideMeant = [&] {
            // Once it is saved here, nobody has to be asked again.
            *hasMoved = true;
            const auto ask = [this, then = saved->places, today] {
                return isMusicBesideMeant(then, today);
            };
            // Without an answer the music beside the project is not taken to be meant.
            return owner.ask(ask).value_or(false);
        };
        followProject(rows, saved->places, today, isBesideMeant, owner.stopToken());
        // What a disk that sleeps has of it, the list finds out when it is open.
        findMovedFiles(rows, today, kPatience, owner.stopToken(), kPatience);
        for (std::size_t row = 0; row < rows.size(); ++row) {
            const std::u16string& path = rows[row].path;
            // A path that just follows the project from its saved folder to today's does not count
            // as moved. Another new path does, and so does an outdated mark of a file that is
            // still in place.
            const bool hasComeAlong =
                path == placeWithProject(before[row].path, saved->places.project, today.project);
            *hasMoved |=
                (path != before[row].path && !hasComeAlong) ||
                (!rows[row].isFolder && isOutdated(before[row].file.mark, rows[row].file.mark));
        }
        *hasMoved |= std::ranges::any_of(rows, hasLostSongs);
        // Made after the search, from the rows as it has left them.
        const SilentSongs silent(rows);
        for (Track& row : rows) silent.note(row);
        return rows;
    };
    adding_.addProject(presentRows, [=, this](bool opened) { finishOpening(opened, *hasMoved); });
    // Says that opening has begun; finishOpening() hears how it went.
    return true;
}

bool ProjectKeeper::isMusicBesideMeant(const SongPlaces& then, const SongPlaces& today) const {
    const plugin::PassingQuestion passing(host_, [this] { return isOpening(); });
    // The button texts go with Yes and No in this order, so IDYES is the music beside the project.
    return host_.messageBox(host_.skinText(u"audioTask.message.otherMusic.estr",
                                           shownPath(today.project), shownPath(then.project)),
                            MB_YESNO | MB_ICONQUESTION,
                            {host_.skinText(u"audioTask.button.musicBeside.estr"),
                             host_.skinText(u"audioTask.button.musicBefore.estr")}) == IDYES;
}

std::u16string ProjectKeeper::nameToOpen() const {
    const std::u16string file = host_.get(kProjectFile);
    return file.empty() ? host_.skinText(disc_.kind().id(u"name.estr")) : shownName(file);
}

void ProjectKeeper::finishOpening(bool opened, bool hasMoved) {
    // Cleared first, so that owner_.opened() finds a project that can be saved.
    host_.set(kIsOpeningProject, false);
    // Its file still names the old places, or songs that have left their folders.
    if (opened && hasMoved) {
        host_.set(TPBT_Modified, true);
        list_.leaveOlderProject();
    }
    if (opened) return owner_.opened();
    // The next save would else put an empty list in the place of the project.
    NewProject();
    host_.ui().SendTaskCmd(kProjectNotOpened);
}

std::optional<AudioProjectFile> ProjectKeeper::read(std::u16string_view path) const {
    const auto signature = disc_.kind().signature;
    // Without the service an older job goes to Load() like a newer file.
    const auto job = AudioProjectFile::isOlderJob(path) ? host_.service<IHubTaskFile>() : nullptr;
    return job ? AudioProjectFile::import(*job, path, signature)
               : AudioProjectFile::Load(path, signature);
}

}  // namespace tovan::brantor
