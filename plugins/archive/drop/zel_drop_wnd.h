#pragma once

#include "plugins/archive/ferrow_lib.h"
#include "plugins/framework/plugin_task.h"

namespace tovan::ferrow {

/// An area of the skin on which files are dropped; the task registers a FileDropTarget on it.
class ZelDropWnd final
    : public ComObject<IZelDropWnd, plugin::PluginXMLWindowImpl, IPluginXMLWindow> {
  public:
    using Interface = IZelDropWnd;
    static constexpr GUID kClassId = kZelDropWndClass;

  private:
    std::u16string_view windowClassName() const override { return kZelDropWindow; }
    const MessageMap& messages() const override;

    Answer OnSize();
};

}  // namespace tovan::ferrow
