#pragma once

#include "engine/disclib/tracks_to_files_job.h"
#include "engine/tasks/disc_task.h"
#include "platform/system/target_folder.h"

namespace tovan::engine {

/// Saves tracks of an audio disc as files of any kind, with their titles. A file that exists is
/// replaced only when a client says so, and only by a whole one.
class ExtractTrackTaskQv
    : public Task<Build::ExtractTrackTaskQv, Build::IExtractTrackTaskQvEvents> {
  public:
    HRESULT ClearTracks() override;
    HRESULT get_TrackCount(LONG* count) override;
    HRESULT put_OutputDirectory(std::u16string_view folder) override;

    // The one engine's clients choose an encoder and its quality, and give tags.
    HRESULT AddTrack(std::u16string_view fileName, LONG position, EncoderType encoder,
                     EncoderQuality quality);
    HRESULT GetTrack(LONG index, BSTR* path, LONG* position, EncoderType* encoder,
                     EncoderQuality* quality, LONG* kilobytes, VARIANT_BOOL* extracted);
    HRESULT SetTrackTag(LONG position, TrackTagType tag, std::u16string_view text);
    HRESULT IsEncoderAvailable(EncoderType encoder, VARIANT_BOOL* available);

    // The other's take one of a few types.
    HRESULT AddTrack(std::u16string_view fileName, LONG position, ExtractType type);
    HRESULT GetTrack(LONG index, BSTR* path, LONG* position, ExtractType* type, LONG* kilobytes,
                     VARIANT_BOOL* extracted);

  private:
    struct Entry {
        /// As the client wants it; empty when any name will do.
        std::u16string wantedPath;
        /// Where it goes; empty until that is settled, as clients delete what is not saved.
        std::u16string path;
        LONG position = 0;
        EncoderChoice choice;
        AudioTags tags;
        LONG kilobytes = 0;
        bool isLeftOut = false;
        /// The client has agreed to lose what has its name.
        bool replaces = false;
        bool isSaved = false;
    };

    MediaRequirement neededMedia(StartDiscTaskType what) override;
    std::unique_ptr<Job> makeJob(StartDiscTaskType phase) override;

    /// What only the disk of the new files can tell or do.
    template <class Question>
    auto askFolder(Question question) const {
        return askDisk(folder_.empty() ? unnamedFolder_ : folder_, std::move(question),
                       task_error::outputSilent);
    }

    HRESULT add(std::u16string_view fileName, LONG position, EncoderChoice choice);
    const Entry* find(LONG index) const;
    recorder::Track trackOf(const Entry& entry) const;
    AudioTags tagsOf(const Entry& entry) const;
    void estimateSizes();
    /// What counts of the size that a file is expected to have.
    using Need = LONG (*)(LONG estimated, EncoderChoice choice);
    bool hasRoomIn(const std::u16string& folder, Need need) const;
    void chooseFolder();
    void choosePaths();
    /// Its file is there.
    HRESULT finish(Entry& entry, const std::u16string& path);

    std::vector<Entry> entries_;
    std::u16string folder_;
    /// For files that the client has not named.
    std::u16string unnamedFolder_;
    /// Where the files of this run go.
    std::optional<TargetFolder> target_;
};

}  // namespace tovan::engine
