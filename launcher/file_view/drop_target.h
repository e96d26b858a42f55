#pragma once

#include "launcher/file_view/file_commands.h"
#include "platform/shell/drag_drop.h"

namespace tovan::launcher::file_view {

/// Takes files and folders that are dragged onto the list, and marks the folder they would go to.
class CDropTarget final : public ComObject<IDropTarget> {
  public:
    CDropTarget(const EntryList& list, FileCommands& commands)
        : list_(list), commands_(&commands) {}

    HRESULT Register() { return RegisterDragDrop(list_, this); }
    /// A drag that is under way may keep the object, but reaches the view no more.
    void Revoke();

    HRESULT DragEnter(IDataObject* data, DWORD keys, POINT screen, DWORD* effect) override;
    HRESULT DragOver(DWORD keys, POINT screen, DWORD* effect) override;
    HRESULT DragLeave() override;
    HRESULT Drop(IDataObject* data, DWORD keys, POINT screen, DWORD* effect) override;

  private:
    const EntryList& list_;
    FileCommands* commands_;
    bool accepts_ = false;
};

}  // namespace tovan::launcher::file_view
