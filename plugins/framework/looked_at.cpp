#include "plugins/framework/looked_at.h"

namespace tovan::plugin {
namespace {

/// By the question of this thread.
thread_local LookedAt* looked = nullptr;

}  // namespace

void lookAt(std::u16string_view path) {
    if (looked) looked->set(path);
}

LookedAt::Turn::Turn(LookedAt& place) {
    looked = &place;
}

LookedAt::Turn::~Turn() {
    looked = nullptr;
}

std::u16string LookedAt::path() const {
    const std::scoped_lock lock(changing_);
    return path_;
}

void LookedAt::set(std::u16string_view path) {
    const std::scoped_lock lock(changing_);
    path_ = path;
}

}  // namespace tovan::plugin
