#pragma once

#include "plugins/framework/plugin_host.h"

namespace tovan::caddeck {

/// The temporary image of a copy, which is deleted with this object. Its path is noted in the
/// settings meanwhile, so that a crash does not leave gigabytes behind for good.
class StagedImage {
  public:
    /// Each task has one at a time.
    StagedImage(const plugin::PluginHost& host, std::u16string_view task, std::u16string path);
    ~StagedImage();
    StagedImage(const StagedImage&) = delete;
    StagedImage& operator=(const StagedImage&) = delete;

    const std::u16string& path() const { return path_; }

    /// Deletes what an earlier run of the program has left. Only while no copy runs.
    static void deleteLeftovers(const plugin::PluginHost& host);

  private:
    const plugin::PluginHost& host_;
    const std::u16string note_;
    const std::u16string path_;
};

}  // namespace tovan::caddeck
