#pragma once

#include <ucontext.h>

#include <array>
#include <cstddef>
#include <functional>

namespace tovan {

/// Memory for a stack, as large as a thread's. Only what is used of it takes room.
class StackMemory {
  public:
    StackMemory();
    StackMemory(StackMemory&& other) noexcept;
    StackMemory& operator=(StackMemory&& other) noexcept;
    ~StackMemory();

    std::byte* bottom() const;
    std::size_t size() const;

  private:
    std::byte* memory_;
};

/// Work that can stop in the middle, with all its calls, and go on later: an asymmetric coroutine
/// on a stack of its own. It stays on one thread.
class Coroutine {
  public:
    /// Nothing may be thrown out of the work.
    Coroutine(StackMemory stack, std::function<void()> work);
    Coroutine(const Coroutine&) = delete;
    Coroutine& operator=(const Coroutine&) = delete;
    /// What is still on the stack is dropped without its destructors.
    ~Coroutine();

    /// Returns when the work suspends itself or is over.
    void resume();
    /// Called by the work.
    void suspend();
    bool isOver() const { return isOver_; }
    StackMemory takeStack() { return std::move(stack_); }

  private:
    /// A stack that is left for a while, and what the runtime knows about it.
    struct Place {
        ucontext_t context{};
        /// The errors that are being handled there, as <cxxabi.h> keeps them for a thread.
        std::array<void*, 2> errors{};
        // For the sanitizers
        const void* bottom = nullptr;
        std::size_t size = 0;
        void* fakeStack = nullptr;
        void* fiber = nullptr;
    };

    static void begin(unsigned high, unsigned low);
    static void move(Place& from, Place& to, bool forEver = false);
    static void arrive(Place& at, Place& from);

    StackMemory stack_;
    std::function<void()> work_;
    Place own_;
    Place resumer_;
    bool isOver_ = false;
};

}  // namespace tovan
