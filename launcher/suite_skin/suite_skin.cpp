#include "launcher/suite_skin/suite_skin.h"

#include "launcher/suite_skin/suite_ids.h"
#include "platform/base/format.h"

namespace tovan {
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
    return SelectSingleNode(format(u"//TovanSkinDefinition/categoryTypes/%s", type));
}

}  // namespace tovan
