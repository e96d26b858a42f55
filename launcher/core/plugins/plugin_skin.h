#pragma once

#include <vector>

#include "launcher/core/tasks/task_element.h"
#include "launcher/suite_skin/hub_skin.h"

namespace tovan::launcher {

class Plugin;

/// A plug-in's skin. What its package lacks comes from the main skin, its windows may be the
/// plug-in's own, and it defines the plug-in's tasks and categories.
class PluginSkin : public HubSkin {
  public:
    struct ToolTipEntry {
        /// Of an element.
        std::u16string id;
        std::u16string text;
    };

    PluginSkin(std::u16string_view folder, Plugin* plugin, bool addSkinsFolder)
        : HubSkin(folder, addSkinsFolder), plugin_(plugin) {}

    // What the plug-in says about the ids and names in its skin; `type` is an XMLMapType.
    void AddCommandMapEntry(LONG type, std::u16string_view id, int command);
    void AddMapEntry(LONG type, std::u16string_view id, std::u16string_view text);
    const std::vector<ToolTipEntry>& toolTips() const { return toolTips_; }

    // What both skins lack is logged and thrown as E_FAIL. While there is no main skin yet, a
    // missing element is null instead.
    ref_ptr<ColorElement> GetColor(std::u16string_view name) override;
    ref_ptr<BitmapElement> GetBitmap(std::u16string_view name) override;
    ref_ptr<ButtonElement> GetButton(std::u16string_view name) override;
    ref_ptr<FontElement> GetFont(std::u16string_view name) override;
    std::u16string GetString(std::u16string_view key) override;
    std::u16string GetRequiredString(std::u16string_view key) override;
    int GetStringID(std::u16string_view text) override;

    /// What stands directly in the root: the windows of tasks, among other things.
    std::vector<XMLNode> topElements() const;
    /// The one of these with that name, or none.
    XMLNode windowElement(std::u16string_view name) const;
    ref_ptr<XMLWindow> CreateXMLWindow(XMLWindow& parent, const XMLNode& node, int id) override;

    // Each definition is read at its first use; null for a name that has none.
    ref_ptr<CategoryElement> GetCategory(std::u16string_view name);
    ref_ptr<FullTaskElement> GetTask(std::u16string_view name);
    ref_ptr<MiniTaskElement> GetMiniTask(std::u16string_view name);
    // Each reads the definition anew and puts it in the place of the one that was served so far.
    ref_ptr<CategoryElement> LoadCategory(std::u16string_view name);
    ref_ptr<FullTaskElement> LoadTask(std::u16string_view name);
    ref_ptr<MiniTaskElement> LoadMiniTask(std::u16string_view name);

  private:
    template <class Value>
    using ByName = std::map<std::u16string, Value, std::less<>>;

    std::u16string textOr(std::u16string (XMLSkin::*fromMainSkin)(std::u16string_view),
                          std::u16string_view key);
    template <class Element>
    ref_ptr<Element> loadInto(ByName<ref_ptr<Element>>& cache, std::u16string_view section,
                              std::u16string_view name);

    Plugin* const plugin_;
    std::vector<ToolTipEntry> toolTips_;
    ByName<std::u16string> stringMap_;
    ByName<ref_ptr<CategoryElement>> categoryCache_;
    ByName<ref_ptr<FullTaskElement>> taskCache_;
    ByName<ref_ptr<MiniTaskElement>> miniTaskCache_;
};

}  // namespace tovan::launcher
