#pragma once

#include "plugins/framework/size_watch.h"

namespace tovan::plugin {

/// A field with a path, which is shortened in the middle as far as the field's width asks for it.
class PathField {
  public:
    explicit PathField(HWND field) : field_(field) {}

    /// Without a path the field says something else.
    void show(std::u16string_view path, std::u16string_view otherwise = {});

  private:
    void fit() const;

    const HWND field_;
    std::u16string path_;
    const SizeWatch watch_{field_, [this] { fit(); }};
};

}  // namespace tovan::plugin
