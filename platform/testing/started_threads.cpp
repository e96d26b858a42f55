#include "platform/testing/started_threads.h"

#include <dlfcn.h>

#include <memory>
#include <thread>

namespace tovan {
namespace {

thread_local std::size_t started = 0;

using State = std::unique_ptr<std::thread::_State>;
using Start = void(std::thread*, State, void (*)());

}  // namespace

std::size_t startedThreads() {
    return started;
}

/// In the place of std::thread::_M_start_thread() of the standard library, through which all its
/// threads begin. The sanitizers have pthread_create() for themselves.
__attribute__((visibility("default"))) void
startThread(std::thread* thread, State state, void (*depend)()) __asm__(
    "_ZNSt6thread15_M_start_threadESt10unique_ptrINS_6_StateESt14default_deleteIS1_EEPFvvE");

void startThread(std::thread* thread, State state, void (*depend)()) {
    static const auto original = reinterpret_cast<Start*>(dlsym(
        RTLD_NEXT,
        "_ZNSt6thread15_M_start_threadESt10unique_ptrINS_6_StateESt14default_deleteIS1_EEPFvvE"));
    ++started;
    original(thread, std::move(state), depend);
}

}  // namespace tovan
