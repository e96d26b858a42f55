#pragma once

#include "plugins/copy/common/drives.h"
#include "plugins/framework/size_watch.h"

namespace tovan::caddeck {

/// The file that stands for an image of several: "movie.gi" for "movie (2).gi", and the cue sheet
/// beside a ".bin". The path itself when there is no such file.
std::u16string mainFileOf(std::u16string_view path);

/// The box with the images that were last chosen, recorded or saved.
class ImageList {
  public:
    explicit ImageList(const TaskHost& host);

    HWND box() const { return box_; }
    /// The one that the user has chosen, whatever became of it, or else the newest that was still
    /// there. Empty when there is none.
    std::u16string selected() const { return chosen_.empty() ? proposed_ : chosen_; }

    /// For what other tasks have recorded or saved.
    void refresh();
    void OnSelChange();
    void add(std::u16string_view path);
    void browse();

  private:
    void fitRows() const;

    const TaskHost& host_;
    const ComboBox box_;
    std::vector<std::u16string> paths_;
    /// Rows move when the list changes, so none stands for the choice.
    std::u16string chosen_;
    std::u16string proposed_;
    const plugin::SizeWatch watch_{box_, [this] { fitRows(); }};
};

}  // namespace tovan::caddeck
