/*
 * Converts chosen tracks of a CD or disc image into encoded files, with the engine's extract task
 * doing the work and run_ handling start, failure and end. First the disc and folder are checked,
 * then the tracks are handed over; while the engine works, its events set the progress and ask
 * about files in the way. The closing texts are built from files(), which derives each file's fate
 * from the engine's saved flag and the refusals in kept_. Those texts also rest on encoder_ and
 * seconds_, so addTracks() renews all three for every run.
 */
#include "plugins/audio/convert/conversion.h"

#include <algorithm>
#include <utility>

#include "engine/interfaces/engine_values.h"
#include "engine/interfaces/new_files.h"
#include "engine/interfaces/task_errors.h"
#include "launcher/hubapi/interfaces/pane_flags.h"
#include "launcher/hubapi/interfaces/replace_answer.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/chosen_folders.h"
#include "platform/system/folders.h"
#include "platform/system/shown_path.h"
#include "platform/window/background_question.h"
#include "plugins/audio/resource_ids.h"
#include "plugins/audio/settings/encoder_settings.h"
#include "plugins/framework/disk_question.h"
#include "plugins/framework/engine_facts.h"
#include "plugins/framework/engine_object.h"
#include "plugins/framework/file_names.h"
#include "plugins/framework/files.h"
#include "plugins/framework/run_texts.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::brantor {
namespace {

using plugin::Failure;

/// The skin's question for what is no ordinary file; empty for one that is.
std::u16string_view specialPrompt(std::u16string_view path) {
    plugin::lookAt(path);
    // A path whose attributes cannot be read counts as ordinary.
    const DWORD attributes = GetFileAttributes(path).value_or(0);
    // Tested first, so a read-only folder gets the question about folders.
    if (attributes & FILE_ATTRIBUTE_DIRECTORY) return u"convertTask.replacefolderprompt.estr";
    if (attributes & FILE_ATTRIBUTE_READONLY) return u"convertTask.replacerreadonlyfileprompt.estr";
    return {};
}

}  // namespace

Conversion::Conversion(const plugin::TaskHost& host, std::function<void(plugin::Outcome)> ended)
    : host_(host),
      task_(plugin::createEngineObject<Ostrel::IExtractTrackTaskQv>(Ostrel::kExtractTrackTaskQv)),
      run_(host, task_.get(), script(std::move(ended))),
      events_(this, onEvent(Events::OnFileReplace, &Conversion::OnFileReplace),
              onEvent(Events::OnExtractTrackStart, &Conversion::OnExtractTrackStart)) {
    CheckError(events_.advise(task_.get()));
}

// The callbacks hold this, so the object must stay where it is for as long as run_ may call them.
plugin::RunScript Conversion::script(std::function<void(plugin::Outcome)> ended) {
    return {.stopRule = PSFT_KeepsFinished,
            .progress = [this](const plugin::Progress&) { return progress_; },
            .completion = [this] { return completion(); },
            .failure = [this](HRESULT code, bool) { return failure(code); },
            .otherFailure = hub_text::kReadingFailed,
            .otherFailureButtons = EFT_ShowCancel | EFT_ShowAdvanced,
            .finishedPart = [this] { return finishedPart(); },
            .ended =
                [this, ended = std::move(ended)](plugin::Outcome outcome) {
                    // Let go before the caller hears of the end. If ended() began another run, a
                    // reset after it would take away the folders of that one.
                    newFolders_.reset();
                    ended(outcome);
                }};
}

// The start

HRESULT Conversion::start(const DiscToConvert& original, std::span<const LONG> numbers,
                          const std::u16string& chosen, std::u16string folder) {
    // S_FALSE means that nothing was started. Once run_.begin() has succeeded, each such return
    // comes after run_.fail() has been given the reason.
    if (isRunning()) return S_FALSE;
    if (!run_.begin(original.drive)) return S_FALSE;
    const std::u16string image = original.image.path();
    // An empty image path means a real drive, whose description goes into the text; otherwise the
    // image is named.
    if (!original.disc) {
        const auto facts = plugin::factsOf<Ostrel>(original.drive, host_.language());
        run_.fail({image.empty()
                       ? host_.hubText(hub_text::kNotAnAudioCd, facts.description)
                       : host_.skinText(u"convertTask.simulated.nomusic.estr", shownName(image)),
                   Failure::kMessageBox});
        return S_FALSE;
    }
    folder_ = std::move(folder);
    // Without numbers no folder is made and none is set in addTracks(). failure() has a text for a
    // run without tracks.
    if (!numbers.empty() && !makeOutputFolder(chosen)) return S_FALSE;
    // The numbers were chosen from the disc as it was first read, so it is read again and
    // compared; on another disc they would mean other tracks.
    const auto whyNot =
        plugin::bringDisc(host_, original.drive.get(), original.image,
                          [&] { return original.readAgain() == original.disc; },
                          {host_.skinText(u"convertTask.changed.estr"), Failure::kMessageBox});
    if (whyNot) {
        run_.fail(*whyNot);
        return S_FALSE;
    }
    progress_ = {host_.skinText(u"convertTask.convertingtracks.estr")};
    return run_.start([&] {
        addTracks(*original.disc, numbers);
        return run_.discTask().Start(SDTT_Write);
    });
}

bool Conversion::makeOutputFolder(const std::u16string& chosen) {
    using Made = std::shared_ptr<const NewFolders>;
    // The question holds copies of both paths and nothing of this object. It checks the folder
    // that was chosen, but creates folder_.
    const auto made = plugin::DiskQuestion(host_).await([chosen, folder = folder_] {
        plugin::lookAt(chosen);
        const bool isWithoutDisk = stateOfFolder(chosen) == FolderState::disconnected;
        return isWithoutDisk ? Made() : std::make_shared<const NewFolders>(folder);
    });
    newFolders_ = made.value_or(nullptr);
    if (newFolders_) return true;
    // Two failures look alike in newFolders_ and are told apart here: made holds a null pointer if
    // the chosen folder is disconnected, and is empty if await() brought no answer.
    if (made)
        run_.fail(
            {host_.hubText(hub_text::kFolderDisconnected, shownPath(chosen)), Failure::kMayRetry});
    else
        run_.fail(task_error::replaceRefused);
    return false;
}

void Conversion::addTracks(const SourceDisc& disc, std::span<const LONG> numbers) {
    // Loaded once for the run, so that file names, progress and size estimates go by the same
    // settings.
    encoder_ = EncoderSettings::Load(host_);
    isFromFinerSound_ = disc.isFromFinerSound;
    // The engine's task is used again for each run and would otherwise still hold the tracks of
    // the last one.
    CheckError(task_->ClearTracks());
    kept_.clear();
    seconds_.clear();
    if (!numbers.empty()) CheckError(task_->put_OutputDirectory(folder_));
    // Goes through the disc and not through the numbers, so files come in disc order, a number
    // given twice adds one track, and a number the disc lacks adds none.
    for (const SourceTrack& track : disc.tracks) {
        if (std::ranges::find(numbers, track.number) == numbers.end()) continue;
        const std::u16string name = format(u"%s.%s", track.label, encoder_.GetTypeName());
        // The position belongs to the disc, while the engine's index counts the added tracks: with
        // tracks 3 and 5 chosen, indexes 0 and 1 have positions 2 and 4. Tags and seconds_ go by
        // position.
        const LONG position = track.number - 1;
        seconds_[position] = track.seconds;
        // The name is cleaned after it is put together, since a label may contain characters that
        // no file name can have.
        CheckError(task_->AddTrack(plugin::RemoveInvalidFileNameChars(name), position,
                                   encoder_.GetEngineEncoderType(), encoder_.GetQualityFlags()));
        for (const auto& [tag, text] : track.tags) {
            CheckError(task_->SetTrackTag(position, tag, text));
        }
    }
}

// Asks the engine anew at each call, so the result is right during a run as well as after it. The
// files come in the order of the engine's index.
std::vector<Conversion::File> Conversion::files() const {
    std::vector<File> all;
    for (LONG index = 0; index < valueOf(task_, &Ostrel::IExtractTrackTaskQv::get_TrackCount);
         ++index) {
        File& file = all.emplace_back();
        LONG position = 0;
        EncoderType encoder{};
        EncoderQuality quality{};
        VARIANT_BOOL isSaved;
        task_->GetTrack(index, &file.path, &position, &encoder, &quality, &file.kilobytes,
                        &isSaved);
        // The saved flag comes first. A file is missing if it was neither saved nor refused, which
        // during a run includes the ones still to come.
        file.fate = isSaved                           ? Fate::converted
                    : kept_.contains(file.path.str()) ? Fate::kept
                                                      : Fate::missing;
        constexpr LONG kBitsPerByte = 8;
        // With a known rate the size is worked out from the length: 240 seconds at 128 kilobits
        // make 240 * 128 / 8 = 3840 KB. Otherwise the engine's own figure stays.
        const auto seconds = seconds_.find(position);
        if (encoder_.rate() > 0 && seconds != seconds_.end())
            file.kilobytes = seconds->second * encoder_.rate() / kBitsPerByte;
    }
    return all;
}

std::vector<Conversion::File> Conversion::filesThatAre(Fate fate) const {
    std::vector<File> found = files();
    std::erase_if(found, [&](const File& file) { return file.fate != fate; });
    return found;
}

// While it runs

void Conversion::OnFileReplace(std::u16string_view path, LONG collisions, LONG* result) {
    // A refusal has to be remembered, because the engine only reports such a file as not saved.
    // Cancel is not recorded, so that file counts as missing.
    run_.ask([&] { askToReplace(path, collisions, result); });
    if (*result == RRT_No) kept_.emplace(path);
}

// Ends with exactly one of yes, no or cancel in result. In the message box for a single file,
// whatever is neither yes nor no cancels.
void Conversion::askToReplace(std::u16string_view path, LONG collisions, LONG* result) {
    const std::u16string name = shownName(path);
    // The attributes are asked for through DiskQuestion, with a string of its own because path is
    // only a view of the event's text.
    const auto special = plugin::DiskQuestion(host_).await(
        [file = std::u16string(path)] { return specialPrompt(file); });
    // Without an answer it is unknown what would be replaced, so the conversion is cancelled.
    if (!special) {
        *result = RRT_Cancel;
        return;
    }
    const std::u16string prompt =
        host_.skinText(special->empty() ? u"convertTask.replacefileprompt.estr" : *special,
                       shownPath(parentFolder(path)), name);
    // For several files in the way, one answer can cover them all. It starts as cancel, which
    // holds if the dialog leaves it untouched.
    if (collisions > 1) {
        ReturnType answer = RT_Cancel;
        host_.dialogs().ShowYesToAllDlg(host_.skinText(u"convertTask.confirmreplace.estr"), prompt,
                                        &answer);
        *result = replaceResultOf(answer);
        return;
    }
    // It waits until the user is back in this task.
    const int answer = host_.messageBox(
        special->empty() ? host_.ownText(text::kAskReplace, name) : prompt,
        MB_YESNO | MB_ICONQUESTION, host_.verbs(hub_text::kVerbReplace, hub_text::kVerbKeep));
    *result = answer == IDYES ? RRT_Yes : answer == IDNO ? RRT_No : RRT_Cancel;
}

// The index counts the added tracks from 0: index 1 of 3 files is shown as 2 of 3. An index beyond
// the list makes at() throw.
void Conversion::OnExtractTrackStart(LONG index) {
    const std::vector<File> all = files();
    const BSTR& path = all.at(static_cast<std::size_t>(index)).path;
    progress_ = {host_.skinText(u"convertTask.convertingtrack.estr", index + 1, all.size()),
                 FormatConvertStatus(host_, shownName(withExtension(path, u"")), encoder_,
                                     isFromFinerSound_)};
}

// The end

plugin::Completion Conversion::completion() const {
    // One missing file is enough to make the run incomplete, and the text then counts what is
    // there.
    if (!filesThatAre(Fate::missing).empty()) return {finishedPart(), CFT_Incomplete};
    // Whoever keeps a file has what they asked for.
    const std::size_t kept = filesThatAre(Fate::kept).size();
    // Nothing is missing here, so of 5 files, 0 kept means that all were converted, 2 that the
    // other 3 are new, and 5 that none was written.
    return {host_.skinText(kept == 0               ? u"convertTask.alltracksconverted.estr"
                           : kept < files().size() ? u"convertTask.newTracksConverted.estr"
                                                   : u"convertTask.allKept.estr",
                           shownPath(folder_), kept)};
}

std::u16string Conversion::finishedPart() const {
    const std::size_t converted = filesThatAre(Fate::converted).size();
    const std::size_t kept = filesThatAre(Fate::kept).size();
    // Says that nothing was finished even if files were kept, since those are not the work of this
    // run.
    if (converted == 0) return host_.skinText(u"convertTask.finished.none.estr");
    return host_.skinText(
        kept == 0 ? u"convertTask.finished.some.estr" : u"convertTask.finished.kept.estr",
        shownPath(folder_), converted, files().size(), kept);
}

// Taken from the engine's task and not stored here, so it is the drive that the task itself has.
ComPtr<Ostrel::IDriveQv> Conversion::drive() const {
    return valueOf(task_.query<Ostrel::IDiscTaskQv>(), &Ostrel::IDiscTaskQv::get_Drive);
}

std::u16string Conversion::whyUnreadable() const {
    return plugin::readFailure(host_, drive().get(), task_.get(),
                               host_.skinText(u"convertTask.cleandisc.estr"));
}

std::u16string Conversion::unreadableText() const {
    // If not one file was converted, a list of names would help nobody. Otherwise it names just
    // the missing ones, without extension, and leaves out those the user kept.
    if (filesThatAre(Fate::converted).empty())
        return host_.skinText(u"convertTask.errreadingall.estr", whyUnreadable());
    std::vector<std::u16string> names;
    for (const File& file : filesThatAre(Fate::missing))
        names.push_back(shownName(withExtension(file.path, u"")));
    return host_.skinText(u"convertTask.errreadingdisc.estr", joined(names, u", "),
                          whyUnreadable());
}

// Turns the engine's codes into texts about converting. A code without a case gives nothing, and
// for those the script names otherFailure. kMayRetry goes with causes that can pass or be removed,
// such as a folder that does not answer, a source that has gone or a full disk.
std::optional<Failure> Conversion::failure(HRESULT code) const {
    switch (code) {
        case task_error::noTemporaryName:
        case task_error::outputInTheWay:
            return Failure{
                host_.skinText(u"convertTask.badtarget.estr", host_.appName(), shownPath(folder_))};
        case task_error::outputSilent:
            return Failure{host_.skinText(u"convertTask.silenttarget.estr", shownPath(folder_)),
                           Failure::kMayRetry};
        case task_error::readFailed:
        case task_error::badImage:
            return Failure{unreadableText()};
        case task_error::sourceGone:
        case task_error::imageChanged:
            return Failure{whyUnreadable(), Failure::kMayRetry};
        case task_error::noTracks:
            return Failure{host_.skinText(u"convertTask.notracksslected.estr")};
        case task_error::outputFull:
        case task_error::diskFullWhileReading:
            return Failure{noRoomText(), Failure::kMayRetry};
        // The usual texts speak of a disc that is being recorded.
        case task_error::discGone:
            return Failure{plugin::endOfRecording(host_, hub_text::kDiscRemoved,
                                                  plugin::discForm(drive().get()), std::nullopt)};
        case task_error::unreadableTrack:
        case task_error::writeFailed:
            return Failure{host_.hubText(hub_text::kReadingFailed)};
    }
    return std::nullopt;
}

std::u16string Conversion::noRoomText() const {
    // Zero means that the disk gave no answer or that the room seems to suffice, so the text then
    // names no amount.
    const LONG missing = missingKB();
    if (missing == 0) return host_.skinText(u"convertTask.errnospace.estr", shownPath(folder_));
    // The amount for WAV counts as exact and is shown from 1 KB up. Others are estimates, raised
    // to at least 1024 KB: 300 KB missing is shown as 300 for WAV and as 1024 for the rest.
    const bool isExact = encoder_.GetEngineEncoderType() == ENCODER_WAV;
    constexpr LONG kLeastEstimate = 1024;
    return host_.skinText(isExact ? u"convertTask.errspaceneeded.estr"
                          : encoder_.rate() > 0
                              ? u"convertTask.errspaceneeded.about.estr"
                              // How far it gets below the size of the sound, the music decides.
                              : u"convertTask.errspaceneeded.atMost.estr",
                          host_.formatMissingKB(std::max(missing, isExact ? 1 : kLeastEstimate)));
}

// Counts only missing files, as the converted ones already take their room and the kept ones are
// not written.
LONG Conversion::missingKB() const {
    std::vector<NewFile> unsaved;
    for (const File& file : filesThatAre(Fate::missing))
        unsaved.push_back({file.path.str(), file.kilobytes});
    // Works on copies of the folder and the list, so the measuring does not depend on this object.
    // The variable missing stays 0 unless a shortage is written into it.
    const auto measure = [folder = folder_, unsaved] {
        LONG missing = 0;
        plugin::HasFreeDiskSpace(folder, static_cast<LONG>(neededRoomKB(unsaved)), &missing);
        return missing;
    };
    // No answer from the disk becomes 0, which noRoomText() takes as an unknown amount.
    return askAwakeDisk(measure).value_or(0);
}

}  // namespace tovan::brantor
