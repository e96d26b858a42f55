#pragma once

#include "platform/window/background_work.h"
#include "plugins/framework/task_host.h"

namespace tovan::brantor {

/// Looks, in the background, for songs that nothing can play: they are empty or cut off, or hold no
/// sound. What no codec here knows, and what is protected, another player may still play. When
/// there are any, the user decides whether to record them all the same.
class DamagedSongsCheck {
  public:
    /// `goesOn` hears how many percent are done, and can end it. `done` hears whether to record: a
    /// failure says why not.
    DamagedSongsCheck(const plugin::TaskHost& host, std::vector<std::u16string> songs,
                      std::function<bool(int percent)> goesOn, std::function<void(HRESULT)> done);

  private:
    void look(BackgroundWork::Owner& owner, const std::vector<std::u16string>& songs);
    void finish(const BackgroundWork::Outcome& outcome);
    bool confirm() const;

    const plugin::TaskHost& host_;
    const std::function<bool(int percent)> goesOn_;
    const std::function<void(HRESULT)> done_;
    std::vector<std::u16string> damaged_;
    BackgroundWork work_;
};

}  // namespace tovan::brantor
