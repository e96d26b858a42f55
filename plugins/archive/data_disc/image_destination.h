#pragma once

#include "plugins/archive/host_api/older_host.h"
#include "plugins/framework/file_dialog.h"

namespace tovan::ferrow {

/// The image file that a project can be recorded to in place of a disc.
class ImageDestination {
  public:
    explicit ImageDestination(const OlderHost& host) : host_(host) {}

    /// Whether this edition of the product offers images.
    bool IsImageMode() const { return host_.product(u"CreateDataImage") == u"1"; }
    /// Whether it is what the destination box shows.
    bool isCurrent() const;
    const std::u16string& path() const { return path_; }
    FileImageType type() const;

    /// Makes a file with a new name the destination, without a question.
    void propose();
    /// Lets the user choose; false when nothing was chosen.
    bool SelectImageFile();
    /// Before it is written. A consent to replace the file holds for one recording.
    bool mayBeWritten() const;
    void clear() { path_.clear(); }

  private:
    std::u16string newPath() const;
    plugin::FileDialog saveDialog() const;
    void SetSelectedImage(std::u16string_view path, bool overwrite) const;

    const OlderHost& host_;
    std::u16string path_;
};

}  // namespace tovan::ferrow
