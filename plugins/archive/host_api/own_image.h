#pragma once

#include "plugins/archive/host_api/older_host.h"
#include "plugins/archive/settings.h"

namespace tovan::ferrow {

/// The disc that a task has made or continued last, where discs are images. All tasks share that
/// recorder, and whatever they do there takes the disc of another out. Does nothing for real discs.
class OwnImage {
  public:
    OwnImage(const OlderHost& host, setting::PluginSetting<std::u16string> known)
        : host_(host), known_(std::move(known)) {}

    /// What is in the recorder now is the task's.
    void keep() const;
    bool isIn() const;
    void forget() const { host_.set(known_, u""); }
    /// In place of what is there now. Nothing happens while that is in use, nor when the image has
    /// gone.
    void putBack() const;

  private:
    const OlderHost& host_;
    const setting::PluginSetting<std::u16string> known_;
};

}  // namespace tovan::ferrow
