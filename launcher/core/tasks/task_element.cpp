#include "launcher/core/tasks/task_element.h"

#include <algorithm>
#include <limits>

#include "launcher/core/plugins/plugin_skin.h"
#include "launcher/foundation/log.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/suite_skin/suite_skin.h"

namespace tovan::launcher {
namespace {

/// Lifts the tasks of plug-ins above the launcher's own.
constexpr int kPriorityBase = 100;

/// The text that an attribute names; empty when either is missing.
std::u16string textOf(XMLSkin* skin, const XMLAttributeParser& attributes,
                      std::u16string_view attribute) {
    const std::u16string key = attributes.GetString(attribute);
    return skin && !key.empty() ? skin->findString(key) : u"";
}

ref_ptr<CategoryElement> categoryOf(const FullTaskElement& task, std::u16string_view name) {
    auto* const skin = dynamic_cast<PluginSkin*>(task.skin);
    if (!skin || name.empty()) return nullptr;
    try {
        if (auto category = skin->GetCategory(name)) return category;
        LogMessage(u"Task \"%s\" does not have an assocated category!", task.displayName);
    } catch (...) {
        // The skin has logged which text it lacks.
    }
    return nullptr;
}

}  // namespace

void TaskElement::Load(XMLSkin* owner, const XMLAttributeParser&) {
    skin = owner;
}

XMLSkin* TaskElement::skinOrMain() const {
    return skin ? skin : mainSkin();
}

void FullTaskElement::Load(XMLSkin* owner, const XMLAttributeParser& attributes) {
    TaskElement::Load(owner, attributes);
    ReadAttributes(attributes);
    category = categoryOf(*this, attributes.GetString(u"category"));
    loaded = category || !owner;
}

void FullTaskElement::ReadAttributes(const XMLAttributeParser& attributes) {
    const auto text = [&](std::u16string_view attribute, const std::u16string& fallback = {}) {
        const std::u16string found = textOf(skinOrMain(), attributes, attribute);
        return found.empty() ? fallback : found;
    };
    displayName = text(u"string");
    longName = text(u"longName", displayName);
    description = text(u"description");
    action = attributes.GetString(u"action");
    menuText = text(u"menuString");
    menuToolText = text(u"menuToolString");
    buttonId = attributes.GetString(u"button");
    constexpr int kHighest = std::numeric_limits<int>::max() - kPriorityBase;
    priority = std::min(attributes.GetInt(u"priority"), kHighest) + kPriorityBase;
    dontDrawBackground = attributes.GetBool(u"dontDrawBackgrnd");
    // For a task that has buttons beside its title, and so shows that itself.
    noBackground = attributes.GetBool(u"ownTitle");

    addQuickLink = attributes.GetBool(u"addQuickLink", true);
    if (!addQuickLink) return;
    smallIconId = attributes.GetString(u"smallIco");
    linkText = text(u"linkText", displayName);
    quickLinkTask = attributes.GetString(u"quickLinkIncrementTask");
}

std::u16string FullTaskElement::actionText() const {
    return mainSkin()->findString(action.empty() ? u"start" : action);
}

void MiniTaskElement::Load(XMLSkin* owner, const XMLAttributeParser& attributes) {
    TaskElement::Load(owner, attributes);
    buttonId = attributes.GetString(u"button");
    loaded = !buttonId.empty();
    if (!loaded) return;
    toolTip = textOf(owner, attributes, u"tooltip");
    openFileToolTip = textOf(owner, attributes, u"openFileTooltip");
    fullTask = attributes.GetString(u"fullTask");
    if (owner) color = owner->readColor(attributes, u"color").value_or(0);
    isDiscTask = attributes.GetString(u"template") == u"discTask";
}

ref_ptr<ButtonElement> MiniTaskElement::GetButton() const {
    return skinOrMain() ? skinOrMain()->findButton(buttonId) : nullptr;
}

}  // namespace tovan::launcher
