#include "launcher/skin/skin_app.h"

#include "platform/window/error_guard.h"

namespace tovan::launcher {
namespace {

TovanSkinApp* current = nullptr;

}  // namespace

TovanSkinApp::TovanSkinApp(std::u16string name) : name_(std::move(name)) {
    current = this;
}

TovanSkinApp::~TovanSkinApp() {
    if (current == this) current = nullptr;
}

bool TovanSkinApp::InitInstance() {
    return guarded(
        [this] {
            PreInit();
            return LoadSkin();
        },
        false);
}

bool TovanSkinApp::IsFirstInstance() {
    if (!instance_) {
        auto mutex = std::make_unique<NamedMutex>(name_);
        if (*mutex && !mutex->existed()) instance_ = std::move(mutex);
    }
    return instance_ != nullptr;
}

TovanSkinApp& GetSkinApp() {
    if (current) return *current;
    static TovanSkinApp plain(u"");
    return plain;
}

}  // namespace tovan::launcher
