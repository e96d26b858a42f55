/*
 * Answers for a plug-in's skin from its own package and turns to the main skin for colours,
 * bitmaps, buttons, fonts and texts that are missing there. A look-up runs through Search, which
 * remembers why the first attempt failed and logs it if the second fails too. Categories, tasks
 * and mini tasks are read from the plug-in's own document alone and cached by name. Windows are
 * first asked of the plug-in itself.
 */
#include "launcher/core/plugins/plugin_skin.h"

#include "launcher/core/plugins/plugin.h"
#include "launcher/core/task_window/xml_plugin_task_window.h"
#include "launcher/foundation/log.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/suite_skin/suite_skin.h"

namespace tovan::launcher {
namespace {

/// A look-up in a plug-in's own package first and then in the main skin.
class Search {
  public:
    // Keeps views, not copies, so a Search must not outlive the name it was given. It is meant for
    // a single look-up.
    Search(std::u16string_view kind, std::u16string_view name) : kind_(kind), name_(name) {}

    /// Empty when that fails in any way.
    template <class Get>
    auto own(const Get& get) -> decltype(get()) {
        try {
            return get();
        } catch (const XMLElementNotFoundException& missing) {
            // Kept rather than logged, because a default in the main skin makes it harmless. Other
            // exceptions leave no story.
            story_ = format(u"Could not load %s %s in %s", kind_, name_, missing.where());
        } catch (...) {
            // A damaged one is replaced like a missing one.
        }
        return {};
    }

    template <class Found>
    Found inMainSkin(Found (XMLSkin::*get)(std::u16string_view)) {
        try {
            // Call this only when mainSkin() is not null. Just the missing element is logged and
            // turned into E_FAIL; other exceptions pass through. No return follows the handler,
            // since fail() does not come back.
            return (mainSkin()->*get)(name_);
        } catch (const XMLElementNotFoundException& missing) {
            fail(format(u" and no default in %s", missing.where()));
        }
    }

    [[noreturn]] void fail(const std::u16string& ending) const {
        // The two halves form one line: for a colour named Frame, "Could not load Color Frame in
        // ..." is followed by " and no default in ...".
        logLine(story_ + ending);
        throw _com_error(E_FAIL);
    }

  private:
    std::u16string_view kind_;
    std::u16string_view name_;
    std::u16string story_;
};

template <class Element, class Own>
ref_ptr<Element> findElement(Search search, ref_ptr<Element> (XMLSkin::*get)(std::u16string_view),
                             const Own& own) {
    auto found = search.own(own);
    // Reads as (found || !mainSkin()) ? found : the main skin's. Before there is a main skin a
    // missing element is therefore null, whereas afterwards one missing from both throws.
    return found || !mainSkin() ? found : search.inMainSkin(get);
}

/// Of several with that name the last one holds.
XMLNode lastNamed(const std::vector<XMLNode>& nodes, std::u16string_view name) {
    const auto found = std::ranges::find(nodes.rbegin(), nodes.rend(), name, &XMLNode::name);
    return found == nodes.rend() ? XMLNode() : *found;
}

}  // namespace

void PluginSkin::AddCommandMapEntry(LONG type, std::u16string_view id, int command) {
    // Numbers under another type are ignored. A repeated id takes the later command, as it does
    // for strings below, while tool tips are appended and keep both entries.
    if (type == XMT_Cmd) commandIds_[std::u16string(id)] = command;
}

void PluginSkin::AddMapEntry(LONG type, std::u16string_view id, std::u16string_view text) {
    if (type == XMT_ToolTip) toolTips_.push_back({std::u16string(id), std::u16string(text)});
    if (type == XMT_String) stringMap_[std::u16string(id)] = text;
}

// Elements and texts

ref_ptr<ColorElement> PluginSkin::GetColor(std::u16string_view name) {
    return findElement({u"Color", name}, &XMLSkin::GetColor,
                       [&] { return HubSkin::GetColor(name); });
}

ref_ptr<BitmapElement> PluginSkin::GetBitmap(std::u16string_view name) {
    return findElement({u"Bitmap", name}, &XMLSkin::GetBitmap,
                       [&] { return HubSkin::GetBitmap(name); });
}

ref_ptr<ButtonElement> PluginSkin::GetButton(std::u16string_view name) {
    return findElement({u"Button", name}, &XMLSkin::GetButton,
                       [&] { return HubSkin::GetButton(name); });
}

ref_ptr<FontElement> PluginSkin::GetFont(std::u16string_view name) {
    return findElement({u"Font", name}, &XMLSkin::GetFont, [&] { return HubSkin::GetFont(name); });
}

std::u16string PluginSkin::GetString(std::u16string_view key) {
    // Differs from GetRequiredString() only in what the main skin is asked; the plug-in's own
    // texts are searched alike.
    return textOr(&XMLSkin::GetString, key);
}

std::u16string PluginSkin::GetRequiredString(std::u16string_view key) {
    return textOr(&XMLSkin::GetRequiredString, key);
}

std::u16string PluginSkin::textOr(std::u16string (XMLSkin::*fromMainSkin)(std::u16string_view),
                                  std::u16string_view key) {
    Search search(u"String", key);
    const auto mapped = stringMap_.find(key);
    // A mapped text comes before the package's own. An empty one counts as missing, and if it was
    // mapped, the package is not tried: the search goes on in the main skin.
    const std::u16string text = mapped != stringMap_.end()
                                    ? mapped->second
                                    : search.own([&] { return HubSkin::GetString(key); });
    if (!text.empty()) return text;
    // Stricter than findElement(): with no main skin to ask, a missing text throws instead of
    // coming back empty.
    if (!mainSkin()) search.fail(u" and the main app skin is not yet loaded");
    return search.inMainSkin(fromMainSkin);
}

int PluginSkin::GetStringID(std::u16string_view text) {
    return mainSkin() ? mainSkin()->GetStringID(text) : 0;
}

// Windows

std::vector<XMLNode> PluginSkin::topElements() const {
    return GetDocument().selectNodes(u"//TovanSkinDefinition/*");
}

XMLNode PluginSkin::windowElement(std::u16string_view name) const {
    return lastNamed(topElements(), name);
}

ref_ptr<XMLWindow> PluginSkin::CreateXMLWindow(XMLWindow& parent, const XMLNode& node, int id) {
    if (!node) throw _com_error(E_POINTER);
    // There are three outcomes. Without an object for this name the skin builds the window itself;
    // an object that lacks IPluginXMLWindow gives no window at all; any other is wrapped in an
    // XMLPluginWindow.
    const ComPtr<IUnknown> object = plugin_ ? plugin_->SetupWindow(node.name()) : nullptr;
    if (!object) return HubSkin::CreateXMLWindow(parent, node, id);
    const auto pluginWindow = object.query<IPluginXMLWindow>();
    if (!pluginWindow) return nullptr;
    if (auto* const task = FindPluginTaskWindow(&parent)) task->AddPluginWindow(pluginWindow);
    const auto window = std::make_shared<XMLPluginWindow>(object, this, node.name());
    return window->CreateFromXML(node, parent, id) ? window : nullptr;
}

// Definitions

template <class Element>
ref_ptr<Element> PluginSkin::loadInto(ByName<ref_ptr<Element>>& cache, std::u16string_view section,
                                      std::u16string_view name) {
    if (name.empty()) return nullptr;
    // The element's tag is the name looked for: a task is a child of //TovanSkinDefinition/tasks
    // that is called like it.
    const XMLNode node =
        lastNamed(GetDocument().selectNodes(format(u"//TovanSkinDefinition/%s/*", section)), name);
    if (!node) return nullptr;
    const auto element = std::make_shared<Element>();
    element->Load(this, XMLAttributeParser(node));
    // Stored only after Load() has returned, so an element that throws there is not cached by this
    // line. An earlier entry is replaced, but whoever holds the old element keeps it.
    return cache[std::u16string(name)] = element;
}

ref_ptr<CategoryElement> PluginSkin::GetCategory(std::u16string_view name) {
    const auto known = categoryCache_.find(name);
    // LoadCategory() reads the document anew, so callers who want the shared element come here.
    // Names that were not found are not remembered and are searched for again. Tasks and mini
    // tasks work the same way.
    return known != categoryCache_.end() ? known->second : LoadCategory(name);
}

ref_ptr<FullTaskElement> PluginSkin::GetTask(std::u16string_view name) {
    const auto known = taskCache_.find(name);
    return known != taskCache_.end() ? known->second : LoadTask(name);
}

ref_ptr<MiniTaskElement> PluginSkin::GetMiniTask(std::u16string_view name) {
    const auto known = miniTaskCache_.find(name);
    return known != miniTaskCache_.end() ? known->second : LoadMiniTask(name);
}

ref_ptr<CategoryElement> PluginSkin::LoadCategory(std::u16string_view name) {
    return loadInto(categoryCache_, u"categories", name);
}

ref_ptr<FullTaskElement> PluginSkin::LoadTask(std::u16string_view name) {
    return loadInto(taskCache_, u"tasks", name);
}

ref_ptr<MiniTaskElement> PluginSkin::LoadMiniTask(std::u16string_view name) {
    return loadInto(miniTaskCache_, u"miniTasks", name);
}

}  // namespace tovan::launcher
