#pragma once

#include <functional>
#include <map>
#include <span>

#include "platform/formats/playlist.h"
#include "plugins/audio/core/tracks/add_list.h"
#include "plugins/audio/core/tracks/track_texts.h"
#include "plugins/audio/project/audio_project_file.h"
#include "plugins/audio/settings/encoder_settings.h"
#include "plugins/framework/run_texts.h"

namespace tovan {
struct IHubDiscLabeler;
}

namespace tovan::brantor {

struct Column {
    enum Field { title, name, length, performer, composer, pregap, isrc, size, path };

    Field field;
    std::u16string_view titleId;
    /// Its part of the list's width.
    int percent;
};

/// What tells an audio CD from a jukebox disc, as far as that is data.
struct DiscKind {
    /// The ids of its controls and texts in the skin begin with it.
    std::u16string_view skinName;
    std::span<const Column> columns;
    bool isAudioCD;
    BitbudgetStyleType budget;
    AudioProjectFile::Signature signature;
    /// Begins the name that is proposed for a project.
    std::u16string_view projectName;
    /// Remembers where music was last looked for.
    std::u16string_view musicFolderSetting;
    std::u16string_view helpTopic;
    std::u16string_view tutorial;

    // What that means to those who show, add and record its rows.
    /// They are files and folders, copied as they are; else they are tracks of sound.
    bool holdsFiles() const { return !isAudioCD; }
    bool numbersRows() const { return isAudioCD; }
    /// For CD-Text.
    bool readsTags() const { return isAudioCD; }
    /// Their texts and pregaps.
    bool editsRows() const { return isAudioCD; }

    std::u16string id(std::u16string_view rest) const {
        return std::u16string(skinName).append(u".").append(rest);
    }
};

/// The compilation of music for a disc, which is a task of the engine. Its rows are those of the
/// TrackList, and nobody else changes them.
class Compilation {
  public:
    using Tracks = std::span<const Track>;

    virtual ~Compilation() = default;
    virtual const DiscKind& kind() const = 0;

    // Rows

    virtual TypeMask accepted() const = 0;
    virtual AddRules rules(std::size_t rows) const = 0;
    /// Fills in what the engine finds out. False when it has become a problem instead of a row.
    virtual bool insert(int row, Track& track, Problems& problems) = 0;
    /// Puts files into a row that is a folder. Like insert(), it waits for no disk: see
    /// findForDisc().
    virtual void fill(const Track& /*folder*/, std::span<const Track::Content>, Problems&) {}
    /// The files in such a row.
    virtual std::vector<Track::Content> filesIn(const Track& /*folder*/) const { return {}; }
    virtual void takeOut(const Track& /*folder*/, std::span<const Track::Content>) {}
    /// For a row whose texts or file have changed. Of a folder, its `contents` are those files.
    virtual void update(int row, const Track& track) = 0;
    virtual void erase(int row) = 0;
    virtual void move(int from, int to) = 0;
    /// Also forgets what belongs to the disc as a whole.
    virtual void clear() = 0;
    /// After any number of those: tells the launcher how much room the disc takes.
    virtual void UpdateUsedSize() = 0;
    /// Of so many rows, as many are ready to be recorded.
    virtual void UpdateMiniTaskText(int /*rows*/, int /*ready*/) const {}

    /// Of the disc as a whole.
    virtual bool hasOwnTexts() const { return false; }
    /// Of a row, as the list shows them and the disc gets them.
    virtual CdText textsOf(const Track& track, bool doubleByte) const {
        return track.texts.shown(doubleByte);
    }

    using Rows = std::map<int, Track>;
    using Edits = std::map<int, TrackEdit>;
    /// Lets the user edit the disc and these rows, whose files may change meanwhile. `change` gets
    /// what was typed when that is anything.
    virtual void editProperties(const Rows&, const std::function<void(const Edits&)>& /*change*/) {}
    /// By what stands in its fields just now. toProject() writes what else does.
    virtual Edits typedEdits() const { return {}; }
    /// Into what the tracks of a CD are converted; nothing when the user won't have that.
    virtual std::optional<EncoderSettings> formatOfCdTracks() = 0;

    // Recording

    virtual IUnknown* engineTask() const = 0;
    virtual void prepare(Tracks tracks) = 0;
    /// Of the contents of a row's folder, those that the disc lacks.
    virtual std::vector<Track::Content> gapsIn(const Track& /*folder*/) const { return {}; }
    /// Those that the engine records without looking into them. Each once, however often it is on
    /// the disc.
    virtual std::vector<Track::Content> uncheckedFiles(Tracks) const { return {}; }
    /// By path: what the check of the files has found to be of no use.
    using RefusedSongs = std::map<std::u16string, SongState>;
    /// Whether anything else is left to record.
    virtual bool hasUsableFiles(Tracks tracks, const RefusedSongs& refused) const = 0;
    virtual plugin::ProgressText describe(const plugin::Progress& progress,
                                          Tracks tracks) const = 0;
    virtual std::u16string tooLargeText(bool atStart) const = 0;
    /// What the user should know about the disc that has been recorded; mostly nothing.
    virtual std::u16string remark(Tracks) const { return {}; }
    virtual void label(IHubDiscLabeler& labeler, Tracks tracks) const = 0;

    // Files

    virtual AudioProjectFile toProject(Tracks tracks) const = 0;
    /// Tells the rows, which are still to be added. It looks at their files, so it is to run in the
    /// background, with the paths that lead to them today.
    using ProjectRows = std::vector<Track> (*)(const AudioProjectFile&);
    /// The rest the disc, an empty one, keeps.
    virtual ProjectRows fromProject(const AudioProjectFile& project) = 0;
    /// Songs that are missing now are in it too. Entries without a length still need their tags.
    virtual std::vector<PlaylistEntry> toPlaylist(Tracks tracks) const = 0;
};

}  // namespace tovan::brantor
