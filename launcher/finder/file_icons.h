#pragma once

#include <map>

#include "launcher/finder/file_list_item.h"
#include "platform/drawing/image_list.h"

namespace tovan::launcher {

/// The pictures of a list's rows. The desktop is asked once for each kind of row and type of file.
class FileIcons {
  public:
    const ImageList& images() const { return images_; }
    /// In the place of the desktop's.
    void set(FileListItem::Kind kind, const Icon& icon);
    /// -1 for none.
    int imageOf(const FileListItem& row);

  private:
    ImageList images_{SIZE{16, 16}};
    std::map<FileListItem::Kind, int> ofKinds_;
    std::map<std::u16string, int> ofTypes_;
};

}  // namespace tovan::launcher
