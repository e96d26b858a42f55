#pragma once

#include "engine/interfaces/refused_image.h"
#include "platform/system/file_stamp.h"
#include "platform/window/background_question.h"
#include "platform/window/message_window.h"
#include "plugins/framework/task_host.h"

namespace tovan::plugin {

/// Has a page follow the disc image that it tells of, since other programs download, replace and
/// delete images: looks at its files every few seconds while the page is on the screen and at rest.
class ImageWatch {
  public:
    ImageWatch(const TaskHost& host, std::function<void()> changed);

    /// With a look right now.
    void begin();
    void pause();
    /// The image, and the file for whose sake it cannot be used, if any. The first look after
    /// either has changed is news, for the files may have changed again while the page was reading
    /// them. So is the first answer of a disk that has given none: then no file is to blame.
    void follow(std::u16string_view image, bool isUsable = true, const UnusableFile& culprit = {});

  private:
    using Stamps = std::vector<std::optional<FileStamp>>;

    void look();
    void take(Stamps now);

    const TaskHost& host_;
    const std::function<void()> changed_;
    std::vector<std::u16string> files_;
    FileTrouble trouble_ = FileTrouble::none;
    std::optional<Stamps> seen_;
    BackgroundQuestion disk_;
    std::optional<MessageWindow> clock_;
};

}  // namespace tovan::plugin
