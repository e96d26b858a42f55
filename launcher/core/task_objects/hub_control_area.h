#pragma once

#include <vector>

#include "launcher/core/tasks/prop_change_notifier.h"
#include "launcher/foundation/ref_ptr.h"
#include "launcher/hubapi/interfaces/task_ui_interfaces.h"
#include "platform/com/object.h"
#include "platform/window/procedure.h"

namespace tovan::launcher {

/// Each holds the node of the entry that it is about.
namespace area_prop {

inline constexpr Property<BSTR> kAdded{-1000};
inline constexpr Property<BSTR> kVisibilityChanged{-999};
inline constexpr Property<BSTR> kSelected{-998};

}  // namespace area_prop

/// A task's own controls in the strip at the bottom of the full view, which offers them by name in
/// its selector. Their windows are made when they are first needed, and belong to the view.
class HubControlArea final : public ComObject<IHubControlArea2>, public PropChangeNotifier {
  public:
    struct Entry {
        std::u16string name;
        /// An element below the root of the plug-in's skin.
        std::u16string node;
        /// That element's, once the window is made.
        std::u16string id;
        ControlAreaStyleType flags = CAST_None;
        HWND window;
        GUID guid;
    };

    HRESULT Add(std::u16string_view node, std::u16string_view name,
                ControlAreaStyleType flags) override;
    HRESULT Show(std::u16string_view node, VARIANT_BOOL show) override;
    HRESULT GetInterface(std::u16string_view node, ComPtr<IUnknown>* object) override;
    HRESULT FindChildXMLWindow(std::u16string_view node, std::u16string_view windowId, GUID id,
                               ComPtr<IUnknown>* object) override;
    HRESULT Select(std::u16string_view node) override;

    // For the launcher itself
    NotifierType GetNotifierType() const override { return NotifierType::controlArea; }

    /// In the order in which they are shown.
    const std::vector<ref_ptr<Entry>>& entries() const { return entries_; }
    // Null when there is none.
    Entry* GetEntryAt(int index) const;
    /// The first with that node, in any case.
    Entry* FindEntry(std::u16string_view node) const;
    Entry* FindEntryByGuid(const GUID& guid) const;

    /// Throws E_POINTER when the skin lacks the entry's element.
    void ShowEntry(const GUID& guid, bool show);

  private:
    void CreateEntryWindow(Entry& entry) const;

    std::vector<ref_ptr<Entry>> entries_;
};

}  // namespace tovan::launcher
