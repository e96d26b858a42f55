/*
 * Switches a thread between its own stack and stacks mapped for coroutines, by means of ucontext.
 * Each switch has two halves: move() saves the state of the stack that is left and jumps, and
 * arrive() restores that of the stack that is entered. resume() and suspend() pair them in
 * opposite directions, while begin() only arrives at its start and only leaves at its end.
 */
#include "platform/window/internal/coroutine.h"

#include <cxxabi.h>
#include <sanitizer/asan_interface.h>
#include <sys/mman.h>

#include <bit>
#include <cstdint>
#include <cstring>
#include <new>
#include <utility>

#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/common_interface_defs.h>
#endif
#ifdef __SANITIZE_THREAD__
#include <sanitizer/tsan_interface.h>
#endif

namespace tovan {

namespace {

constexpr std::size_t kStackSize = 8 << 20;
/// Below the stack, so that one that grows too large ends the program at once.
constexpr std::size_t kGuardSize = 64 << 10;

}  // namespace

StackMemory::StackMemory() {
    void* const memory = mmap(nullptr, kGuardSize + kStackSize, PROT_READ | PROT_WRITE,
                              MAP_PRIVATE | MAP_ANONYMOUS | MAP_STACK | MAP_NORESERVE, -1, 0);
    if (memory == MAP_FAILED) throw std::bad_alloc();
    memory_ = static_cast<std::byte*>(memory);
    mprotect(memory_, kGuardSize, PROT_NONE);
}

StackMemory::StackMemory(StackMemory&& other) noexcept
    : memory_(std::exchange(other.memory_, nullptr)) {}

StackMemory& StackMemory::operator=(StackMemory&& other) noexcept {
    // The old mapping goes to the other object, whose destructor unmaps it.
    std::swap(memory_, other.memory_);
    return *this;
}

StackMemory::~StackMemory() {
    if (!memory_) return;
    // AddressSanitizer would take the next mapping at this address for what lay on the stack.
    ASAN_UNPOISON_MEMORY_REGION(bottom(), size());
    munmap(memory_, kGuardSize + kStackSize);
}

std::byte* StackMemory::bottom() const {
    return memory_ + kGuardSize;
}

std::size_t StackMemory::size() const {
    return kStackSize;
}

Coroutine::Coroutine(StackMemory stack, std::function<void()> work)
    : stack_(std::move(stack)), work_(std::move(work)) {
    own_.bottom = stack_.bottom();
    own_.size = stack_.size();
    // makecontext() may only change a context that getcontext() has filled.
    getcontext(&own_.context);
    own_.context.uc_stack.ss_sp = stack_.bottom();
    own_.context.uc_stack.ss_size = stack_.size();
    // With no context to follow, a return from begin() would end the thread, so its last step is a
    // switch away.
    own_.context.uc_link = nullptr;
    // makecontext() passes nothing wider than an int.
    const auto address = std::bit_cast<std::uint64_t>(this);
    // The address is stored here in two halves, so the object must stay where it is:
    // 0x7f1234567890 travels as 0x7f12 and 0x34567890.
    makecontext(&own_.context, reinterpret_cast<void (*)()>(&Coroutine::begin), 2,
                static_cast<unsigned>(address >> 32), static_cast<unsigned>(address));
#ifdef __SANITIZE_THREAD__
    own_.fiber = __tsan_create_fiber(0);
#endif
}

Coroutine::~Coroutine() {
#ifdef __SANITIZE_THREAD__
    __tsan_destroy_fiber(own_.fiber);
#endif
}

void Coroutine::begin(unsigned high, unsigned low) {
    auto& self = *std::bit_cast<Coroutine*>(std::uint64_t{high} << 32 | low);
    // On this first arrival the saved errors are all null, so the work starts with no exception in
    // flight, whatever the resumer is handling.
    arrive(self.own_, self.resumer_);
    self.work_();
    // What it has captured goes while its stack is still there.
    self.work_ = nullptr;
    // Set before the switch, as nothing runs on this stack after it.
    self.isOver_ = true;
    move(self.own_, self.resumer_, true);
}

void Coroutine::resume() {
    move(resumer_, own_);
    arrive(resumer_, own_);
}

void Coroutine::suspend() {
    move(own_, resumer_);
    arrive(own_, resumer_);
}

void Coroutine::move(Place& from, Place& to, [[maybe_unused]] bool forEver) {
    // The C++ runtime keeps these per thread, not per stack. Without the copy, work that suspends
    // inside a catch block would mix its exceptions with the resumer's.
    std::memcpy(from.errors.data(), abi::__cxa_get_globals(), sizeof from.errors);
#ifdef __SANITIZE_ADDRESS__
    // Null tells AddressSanitizer that this stack is not coming back, so that it frees the fake
    // stack.
    __sanitizer_start_switch_fiber(forEver ? nullptr : &from.fakeStack, to.bottom, to.size);
#endif
#ifdef __SANITIZE_THREAD__
    from.fiber = __tsan_get_current_fiber();
    __tsan_switch_to_fiber(to.fiber, 0);
#endif
    // Returns only when another move() switches back to this place.
    swapcontext(&from.context, &to.context);
}

void Coroutine::arrive(Place& at, [[maybe_unused]] Place& from) {
#ifdef __SANITIZE_ADDRESS__
    // Also reports the bounds of the stack just left. That is how resumer_ gets the ones that
    // suspend() needs; the constructor sets only those of own_.
    __sanitizer_finish_switch_fiber(at.fakeStack, &from.bottom, &from.size);
#endif
    std::memcpy(abi::__cxa_get_globals(), at.errors.data(), sizeof at.errors);
}

}  // namespace tovan
