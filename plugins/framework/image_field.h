#pragma once

#include "plugins/framework/path_field.h"
#include "plugins/framework/task_host.h"

namespace tovan::plugin {

/// Where images take the place of discs, this takes the place of the box in which a task's source
/// drive is chosen. It has the path of the image that the task reads.
class ImageField {
  public:
    ImageField(const TaskHost& host, std::u16string_view xmlId, HWND driveBox);

    /// The path is empty until the user has chosen an image.
    void show(bool onlyImages, std::u16string_view path);

  private:
    const TaskHost& host_;
    const HWND field_;
    const HWND driveBox_;
    PathField path_;
};

}  // namespace tovan::plugin
