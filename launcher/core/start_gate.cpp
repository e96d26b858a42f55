#include "launcher/core/start_gate.h"

#include <condition_variable>
#include <mutex>

namespace tovan::launcher {
namespace {

std::mutex changing;
std::condition_variable_any opened;
bool isShut = false;

}  // namespace

StartGate::StartGate() {
    const std::scoped_lock lock(changing);
    isShut = true;
}

StartGate::~StartGate() {
    const std::scoped_lock lock(changing);
    isShut = false;
    opened.notify_all();
}

void StartGate::wait(const std::stop_token& stop) {
    std::unique_lock lock(changing);
    opened.wait(lock, stop, [] { return !isShut; });
}

}  // namespace tovan::launcher
