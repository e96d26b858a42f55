#pragma once

#include <optional>
#include <string>

#include "engine/interfaces/disc_fate.h"
#include "engine/interfaces/engine_types.h"
#include "plugins/framework/task_host.h"

/// What all plug-ins say of drives, progress and failures, as functions of values.
namespace tovan::plugin {

struct DriveFacts {
    std::u16string path;
    /// In the user's language.
    std::u16string description;
    /// Empty unless another program has the drive.
    std::u16string busyProgram;
    MediaPhysicalType writes = MPT_None;
    /// The kind of the disc that is in, if that is blank.
    MediaPhysicalType blankDisc = MPT_None;
    DiscForm form = DiscForm::real;
};

struct Progress {
    LONG percent = 0;
    LONG secondsLeft = 0;
    JobPhase phase = JobPhase::none;
    /// Files or tracks where the engine counts them, else sectors.
    LONG current = 0;
    LONG total = 0;
    LONG currentKB = 0;
    LONG totalKB = 0;
    /// Or the track; from 1.
    LONG currentFile = 0;
    /// In hundredths of the medium's single speed; 0 when unknown.
    LONG currentSpeed = 0;
    LONG targetSpeed = 0;
    /// Of what the drive works on.
    DiscForm form = DiscForm::real;

    bool isWriting() const {
        const bool isDone = totalKB != 0 && currentKB == totalKB;
        return !isDone && (phase == JobPhase::leadIn || phase == JobPhase::writing);
    }
};

/// Says what a drive does to a disc before its first block and after its last, where that is what
/// it does.
void tellWorkBesideWriting(const PluginHost& host, const Progress& progress, DiscFate fate,
                           ProgressText& step);
/// Whether the user may stop a recording at that point, and what that costs.
ProgressScreenFlagType stopRule(const Progress& progress, DiscFate fate);
/// A text of hub_text about a recording that has failed or was stopped. Most speak of a disc that
/// may be unusable; of one on which nothing was recorded, this tells whether it is as good as
/// before or has lost its content.
/// Without a fate, the run only reads its disc.
std::u16string endOfRecording(const PluginHost& host, int text, DiscForm form,
                              std::optional<DiscFate> fate);
/// The chosen and the actual speed, each behind a line break; empty for an image file, and when the
/// product hides them.
std::u16string speedLines(const PluginHost& host, const Progress& progress);

/// What the user should know of the CD-Text that a task has recorded; mostly nothing. The client
/// may know of a text that the task has not even got, as it could not be written.
std::u16string changedTextsNote(const PluginHost& host, IUnknown& task,
                                std::u16string_view unwritable = {});

/// Every reason has one.
std::u16string fileErrorText(const PluginHost& host, FileErrorType reason);
/// When a run has failed for the folder into which it saves: why that takes no more files, and what
/// its user can do. Else empty.
std::u16string folderTrouble(const PluginHost& host, IUnknown* task);
/// Whether it is the user's own decision that a task ends with this code.
bool isCancellation(HRESULT code);
/// For the codes that mean the same in every task.
std::optional<Failure> commonFailure(const PluginHost& host, HRESULT code, const DriveFacts& drive,
                                     std::optional<DiscFate> fate);

}  // namespace tovan::plugin
