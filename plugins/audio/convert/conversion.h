#pragma once

#include <map>
#include <set>
#include <span>

#include "plugins/audio/convert/new_folders.h"
#include "plugins/audio/convert/source_disc.h"
#include "plugins/audio/settings/encoder_settings.h"
#include "plugins/framework/engine_run.h"
#include "plugins/framework/own_image.h"

namespace tovan::brantor {

/// The disc that is converted, as its user has seen it.
struct DiscToConvert {
    ComPtr<Ostrel::IDriveQv> drive;
    /// That holds it; without a path for a real one.
    plugin::OwnImage image;
    std::optional<SourceDisc> disc;
    /// What is there by now.
    std::function<std::optional<SourceDisc>()> readAgain;
};

/// Has the engine save tracks of a CD as files, and tells the user how that goes.
class Conversion {
  public:
    Conversion(const plugin::TaskHost& host, std::function<void(plugin::Outcome)> ended);

    /// Converts the tracks with these numbers into the folder, which is made if need be, but only
    /// on the disk of the one that was chosen.
    HRESULT start(const DiscToConvert& original, std::span<const LONG> numbers,
                  const std::u16string& chosen, std::u16string folder);
    bool isRunning() const { return run_.isRunning(); }

  private:
    using Events = Ostrel::IExtractTrackTaskQvEvents;
    enum class Fate {
        converted,
        /// Its user did not want to replace what has its name.
        kept,
        /// The run has failed or was stopped before.
        missing,
    };
    struct File {
        BSTR path;
        /// About, by the bit rate. Without one it is at most that.
        LONG kilobytes = 0;
        Fate fate = Fate::missing;
    };

    plugin::RunScript script(std::function<void(plugin::Outcome)> ended);
    /// False when the run has ended over it.
    bool makeOutputFolder(const std::u16string& chosen);
    void addTracks(const SourceDisc& disc, std::span<const LONG> numbers);
    std::vector<File> files() const;
    std::vector<File> filesThatAre(Fate fate) const;

    void OnFileReplace(std::u16string_view path, LONG collisions, LONG* result);
    void askToReplace(std::u16string_view path, LONG collisions, LONG* result);
    void OnExtractTrackStart(LONG index);
    plugin::Completion completion() const;
    std::u16string finishedPart() const;
    ComPtr<Ostrel::IDriveQv> drive() const;
    std::u16string whyUnreadable() const;
    std::u16string unreadableText() const;
    std::optional<plugin::Failure> failure(HRESULT code) const;
    std::u16string noRoomText() const;
    /// For the files that are still to be made.
    LONG missingKB() const;

    const plugin::TaskHost& host_;
    const ComPtr<Ostrel::IExtractTrackTaskQv> task_;
    std::u16string folder_;
    std::shared_ptr<const NewFolders> newFolders_;
    /// Those that their user did not want to replace.
    std::set<std::u16string, std::less<>> kept_;
    /// How long the tracks are, by their positions.
    std::map<LONG, LONG> seconds_;
    EncoderSettings encoder_;
    bool isFromFinerSound_ = false;
    plugin::ProgressText progress_;
    plugin::EngineRun<Ostrel> run_;
    EventSink<Events> events_;
};

}  // namespace tovan::brantor
