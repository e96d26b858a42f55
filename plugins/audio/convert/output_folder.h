#pragma once

#include <optional>

#include "plugins/audio/convert/source_disc.h"
#include "plugins/audio/settings/music_folder.h"
#include "plugins/framework/task_host.h"

namespace tovan::brantor {

/// Where converted tracks go: a folder of the user's choice, and in it one for artist and album.
class OutputFolder {
  public:
    /// Begins where the last conversion went.
    explicit OutputFolder(const plugin::TaskHost& host);

    /// That folder, or the usual one for music.
    std::u16string base() const { return chosen_.empty() ? musicFolder() : chosen_; }
    /// The folder itself when the user wants none for artist and album.
    std::u16string GetAlbumFolder(const std::optional<SourceDisc>& disc) const;
    /// In the launcher's destination box.
    void ShowDestination(const std::optional<SourceDisc>& disc) const;
    void BrowseForOutputFolder();
    void SaveLastUsedPath() const;

  private:
    const plugin::TaskHost& host_;
    /// Until the user chooses a folder, it is that for music, wherever that is by then.
    std::u16string chosen_;
};

}  // namespace tovan::brantor
