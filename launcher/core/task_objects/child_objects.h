#pragma once

#include <string_view>

#include "platform/com/com_ptr.h"

namespace tovan::launcher {

class XMLWindow;

/// What FindChildXMLWindow hands to a plug-in: the IHubXMLWindow, IHubViewManager or
/// IPluginXMLWindow of the window with that id somewhere in `root`, which itself is "parent".
/// E_FAIL without a root, E_INVALIDARG when there is no such window or object.
HRESULT findChildObject(XMLWindow* root, std::u16string_view windowId, const GUID& id,
                        ComPtr<IUnknown>* object);

}  // namespace tovan::launcher
