#include "launcher/suite_skin/suite_skin.h"

#include "launcher/suite_skin/suite_ids.h"

namespace tovan::launcher {
namespace {

SuiteSkin* mainSkin = nullptr;

}  // namespace

SuiteSkin::SuiteSkin(std::u16string_view folder) : HubSkin(folder, true) {
    for (const auto& [name, number] : suiteCommandIds()) commandIds_.emplace(name, number);
    for (const auto& [name, number] : suiteTextIds()) stringIds_.emplace(name, number);
    mainSkin = this;
}

SuiteSkin::~SuiteSkin() {
    if (mainSkin == this) mainSkin = nullptr;
}

SuiteSkin* GetMainSkin() {
    return mainSkin;
}

XMLNode SuiteSkin::GetCategoryTypeNode(std::u16string_view type) const {
    // Plug-ins name the type, so it is no part of the path.
    for (const XMLNode& known :
         GetDocument().selectNodes(u"//TovanSkinDefinition/categoryTypes/*")) {
        if (known.name() == type) return known;
    }
    return {};
}

}  // namespace tovan::launcher
