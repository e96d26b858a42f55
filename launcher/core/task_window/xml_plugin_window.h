#pragma once

#include "launcher/hubapi/interfaces/plugin_interfaces.h"
#include "launcher/skin/xml_window_impl.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {

/// A skinned window that belongs to an object of a plug-in, which sees each of its messages first.
class XMLPluginWindow : public XMLWindowImpl {
  public:
    /// `name` is the tag that the plug-in has made the object for.
    XMLPluginWindow(const ComPtr<IUnknown>& object, XMLSkin* skin, std::u16string name);
    ~XMLPluginWindow() override;

    /// Null when the object is no such window.
    const ComPtr<IPluginXMLWindow>& pluginWindow() const { return plugin_; }
    const std::u16string& windowName() const { return name_; }

  protected:
    WNDCLASSEX& windowClass() const override { return class_; }
    const MessageMap& messages() const override;

    /// For a message map: offers the plug-in every message that comes this far.
    static MessageMap::Entry pluginFirst();
    /// Passes on what the plug-in leaves.
    Answer offerToPlugin(const MSG& message);

  private:
    WNDCLASSEX GetWndClassInfo() const;
    bool PreTranslateMessage(MSG& message) const;

    const ComPtr<IPluginXMLWindow> plugin_;
    const ComPtr<IPluginPreTranslateMessage> preTranslate_;
    const std::u16string name_;
    mutable WNDCLASSEX class_;
    std::optional<MessageFilter> filter_;
};

}  // namespace tovan::launcher
