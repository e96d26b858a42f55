#pragma once

#include <optional>

#include "plugins/audio/convert/source_disc.h"
#include "plugins/framework/task_host.h"

namespace tovan::brantor {

/// Where converted tracks go: a folder of the user's choice, and in it one for artist and album.
class OutputFolder {
  public:
    /// Begins where the last conversion went.
    explicit OutputFolder(const plugin::TaskHost& host);

    /// The folder itself when the user wants none for artist and album.
    std::u16string GetAlbumFolder(const std::optional<SourceDisc>& disc) const;
    /// In the launcher's destination box.
    void ShowDestination(const std::optional<SourceDisc>& disc) const;
    void BrowseForOutputFolder();
    void SaveLastUsedPath() const;

  private:
    const plugin::TaskHost& host_;
    std::u16string base_;
};

}  // namespace tovan::brantor
