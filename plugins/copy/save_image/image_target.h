#pragma once

#include <optional>

#include "platform/system/chosen_folders.h"
#include "platform/window/background_question.h"
#include "plugins/copy/common/engine_objects.h"
#include "plugins/framework/path_field.h"

namespace tovan::caddeck {

/// The file that an image will be saved as. What its user has chosen stays until an image is saved
/// there, whatever becomes of a run; until then nothing is proposed in its place. No file that
/// exists is replaced unless the user has agreed.
class ImageTarget {
  public:
    /// `changed` is called when its disk was unplugged, or is back.
    ImageTarget(const TaskHost& host, std::function<void()> changed);

    /// Empty until renew() is called.
    const std::u16string& path() const { return path_; }
    FileImageType type() const;
    bool isConnected() const { return state_ != FolderState::disconnected; }

    /// Whenever disks may have come or gone. A name that nobody has chosen leaves one that has.
    void follow();
    /// For the next image: what was chosen, or else a name with the present time, in the folder
    /// that was last used.
    void renew();
    /// An image is there now. The name stays until renew().
    void useUp() { chosen_.reset(); }
    /// Asks the disk for the path to use(), with a number if such a file has turned up that the
    /// user was not asked about. For the background.
    std::function<std::u16string()> findFreePath() const;
    void use(std::u16string path);
    void browse();
    /// In the window, and in the launcher's destination box.
    void show();

  private:
    struct Choice {
        std::u16string path;
        bool mayReplace = false;
    };

    std::u16string proposal() const;
    std::u16string ask(const std::u16string& proposed) const;
    std::u16string objectionTo(std::u16string_view folder) const;
    void take(FolderState state);
    void name(std::u16string path);

    const TaskHost& host_;
    const std::function<void()> changed_;
    plugin::PathField field_;
    std::u16string path_;
    std::optional<Choice> chosen_;
    FolderState state_ = FolderState::there;
    BackgroundQuestion disk_;
};

}  // namespace tovan::caddeck
