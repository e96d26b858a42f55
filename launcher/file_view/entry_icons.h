#pragma once

#include <map>

#include "launcher/file_view/entry.h"
#include "platform/drawing/image_list.h"

namespace tovan::launcher::file_view {

/// The pictures of the list and of the address box. Those of the desktop join as they are needed.
class EntryIcons {
  public:
    EntryIcons();

    const ImageList& images() const { return images_; }
    int root() const { return root_; }
    int openFolder();
    int of(const Entry& entry);

  private:
    int GetShellIconIndex(int systemIndex, const Icon& icon);

    ImageList images_;
    int root_;
    int boot_;
    int missing_;
    /// Our numbers by those of the system's list.
    std::map<int, int> shellIcons_;
};

}  // namespace tovan::launcher::file_view
