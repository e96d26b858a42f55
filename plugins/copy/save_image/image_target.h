#pragma once

#include "plugins/copy/common/engine_objects.h"
#include "plugins/framework/path_field.h"

namespace tovan::caddeck {

/// The file that an image will be saved as. None that exists is replaced unless the user has
/// agreed.
class ImageTarget {
  public:
    explicit ImageTarget(const TaskHost& host);

    /// Empty until one is proposed.
    const std::u16string& path() const { return path_; }
    FileImageType type() const;

    /// A name with the present time, in the folder that was last used.
    void propose();
    /// Asks the disk for the path to use(), with a number if such a file has turned up that the
    /// user was not asked about. For the background.
    std::function<std::u16string()> findFreePath() const;
    void use(std::u16string path);
    void browse();
    /// In the window, and in the launcher's destination box.
    void show();

  private:
    std::u16string ask() const;
    std::u16string objectionTo(std::u16string_view folder) const;

    const TaskHost& host_;
    plugin::PathField field_;
    std::u16string path_;
    bool mayReplace_ = false;
};

}  // namespace tovan::caddeck
