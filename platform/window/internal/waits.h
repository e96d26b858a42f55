#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "platform/window/internal/coroutine.h"
#include "platform/window/message_record.h"

namespace tovan {

/// What runs on stacks of its own on one thread, and what it waits for. The loops on the thread's
/// ordinary stack resume it, so any of these waits may end before any other.
class Waits {
  public:
    /// Until the work is over or has to wait. See runOnOwnStack().
    void run(std::function<void()> work);
    /// The stack that is in use; null for the ordinary one.
    const Coroutine* stack() const { return running_; }

    /// On a stack of its own: gives the thread back until `done` answers true. False when the
    /// program ends. The thread looks again at `time` even if nothing happens.
    bool until(const std::function<bool()>& done, std::optional<DWORD> time = std::nullopt);

    // For the loops on the ordinary stack

    /// Resumes each whose wait is over; false when there was none.
    bool resume();
    /// When to look again at the latest.
    std::optional<DWORD> nextTime() const;
    /// A place in the order in which waits begin.
    int mark() const { return begun_; }
    /// The program ends, and so does every wait that began after the mark, the newest first.
    void endSince(int mark);

  private:
    struct Wait {
        Coroutine& stack;
        const std::function<bool()>& done;
        const std::optional<DWORD> time;
        const int number;
        bool isCut = false;
    };

    void resume(Coroutine& stack);
    void resume(Wait& wait);

    std::vector<std::unique_ptr<Coroutine>> stacks_;
    std::optional<StackMemory> spare_;
    Coroutine* running_ = nullptr;
    /// From the oldest to the newest.
    std::vector<Wait*> waits_;
    int begun_ = 0;
    bool ends_ = false;
};

}  // namespace tovan
