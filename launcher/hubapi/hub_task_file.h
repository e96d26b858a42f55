#pragma once

#include "launcher/hubapi/interfaces/app_interfaces.h"
#include "launcher/projects/legacy_task_file.h"
#include "platform/com/object.h"

namespace tovan::launcher {

/// A job file of an older recording program, for the plug-in that imports it.
class HubTaskFile final : public ComObject<IHubTaskFile> {
  public:
    HRESULT Load(std::u16string_view path) override;
    HRESULT GetIndexItem(LONG index, IndexItemStringType item, BSTR* value) override;
    HRESULT GetIndexItemLong(LONG index, IndexItemLongType item, LONG* value) override;
    HRESULT get_IndexItemCount(LONG* count) override;
    HRESULT GetItem(ItemStringType item, BSTR* value) override;
    HRESULT GetItemLong(ItemLongType item, LONG* value) override;
    HRESULT get_JobType(JobFileType* type) override;

  private:
    LegacyTaskFile file_;
};

}  // namespace tovan::launcher
