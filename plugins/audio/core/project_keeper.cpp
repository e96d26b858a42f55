#include "plugins/audio/core/project_keeper.h"

#include "launcher/hubapi/interfaces/new_project.h"
#include "platform/window/background_question.h"
#include "plugins/framework/files.h"
#include "plugins/framework/time_stamps.h"

namespace tovan::brantor {
namespace {

/// As when the music is on a drive that is not plugged in. One that sleeps is still there.
bool haveAllGone(const AudioProjectFile& project) {
    const auto areGone = [project] {
        bool namesFiles = false;
        for (const auto& [source, rest] : project.entries) {
            if (source.empty()) continue;
            if (plugin::FileExists(source)) return false;
            namesFiles = true;
        }
        return namesFiles;
    };
    return askAwakeDisk(areGone).value_or(false);
}

}  // namespace

ProjectKeeper::ProjectKeeper(const plugin::TaskHost& host, Disc& disc, TrackList& list,
                             TrackAdding& adding, std::function<void()> changed)
    : host_(host), disc_(disc), list_(list), adding_(adding), changed_(std::move(changed)) {
    SetDefaultTaskFile();
}

void ProjectKeeper::SetDefaultTaskFile() const {
    host_.set(TPST_TaskFile, plugin::MakeProjectFileName(disc_.kind().projectName));
}

void ProjectKeeper::NewProject() {
    host_.panes().hide();
    list_.clear();
    hasFile_ = false;
    host_.set(kProjectFileHasMore, false);
    SetDefaultTaskFile();
    changed_();
}

bool ProjectKeeper::canSave() const {
    if (!list_.hasStagedTracks()) return true;
    host_.messageBox(host_.skinText(u"audioTask.message.save.StagedFiles.estr"));
    return false;
}

bool ProjectKeeper::maySave() const {
    return canSave() &&
           (!host_.get(kProjectFileHasMore) ||
            host_.messageBox(host_.skinText(u"audioTask.message.save.missingTracks.estr"),
                             MB_OKCANCEL | MB_ICONWARNING | MB_DEFBUTTON2,
                             {host_.skinText(u"audioTask.button.save.estr")}) == IDOK);
}

bool ProjectKeeper::SaveProject(std::u16string_view path) {
    if (isOpening_ || list_.hasStagedTracks() || !disc_.toProject(list_.tracks()).Save(path)) {
        return false;
    }
    hasFile_ = true;
    host_.set(TPBT_Modified, false);
    return true;
}

bool ProjectKeeper::LoadProject(std::u16string_view path) {
    const auto project = read(path);
    if (!project || haveAllGone(*project)) {
        host_.messageBox(host_.skinText(project ? u"audioTask.message.projectFilesGone.estr"
                                                : u"audioTask.message.damagedProject.estr"),
                         MB_OK | MB_ICONERROR);
        return false;
    }
    NewProject();
    hasFile_ = true;
    isOpening_ = true;
    adding_.addProject(disc_.fromProject(*project),
                       [this](TrackAdding::Opened opened) { finishOpening(opened); });
    return true;
}

void ProjectKeeper::finishOpening(TrackAdding::Opened opened) {
    isOpening_ = false;
    host_.set(kProjectFileHasMore, opened == TrackAdding::Opened::part);
    if (opened != TrackAdding::Opened::nothing) return;
    // The next save would else put what has been found in the place of the whole project.
    NewProject();
    host_.ui().SendTaskCmd(kProjectNotOpened);
}

std::optional<AudioProjectFile> ProjectKeeper::read(std::u16string_view path) const {
    const auto signature = disc_.kind().signature;
    const auto job = AudioProjectFile::isOlderJob(path) ? host_.service<IHubTaskFile>() : nullptr;
    return job ? AudioProjectFile::import(*job, path, signature)
               : AudioProjectFile::Load(path, signature);
}

}  // namespace tovan::brantor
