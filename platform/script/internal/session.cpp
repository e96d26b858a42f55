#include "platform/script/internal/session.h"

#include <utility>

#include "platform/script/internal/budgeted.h"
#include "platform/script/internal/script_error.h"

namespace tovan::script {
namespace {

constexpr std::size_t kMostBytes = std::size_t{256} << 20;

constexpr int kDeepestRecursion = 1000;

thread_local Session* current = nullptr;

}  // namespace

CurrentSession::CurrentSession(Session& session) : outer_(std::exchange(current, &session)) {}
CurrentSession::~CurrentSession() {
    current = outer_;
}

Session& session() {
    return *current;
}

void noticeInterrupt() {
    if (session().interrupted) throw Interruption();
}

Override<int> deeper() {
    int& depth = session().depth;
    if (depth >= kDeepestRecursion) fail(Fault::tooDeep);
    return {depth, depth + 1};
}

void takeMemory(std::size_t bytes) {
    if (!current) return;
    if (bytes > kMostBytes - current->usedBytes)
        fail(Fault::outOfMemory, descriptionOf(Detail::memoryLimit));
    current->usedBytes += bytes;
}

void giveBackMemory(std::size_t bytes) noexcept {
    if (current) current->usedBytes -= std::min(bytes, current->usedBytes);
}

}  // namespace tovan::script
