#pragma once

#include <memory>
#include <vector>

#include "launcher/dialogs/options/option_page.h"
#include "launcher/foundation/ref_ptr.h"
#include "platform/controls/tree_view.h"

namespace tovan::launcher {

class Config;
class TaskMgr;

/// The preferences: a tree of the launcher's pages and those of its plug-ins, and the selected page
/// beside it. They are stored when DoModal() answers IDOK.
class OptionDlg final : public CDialogImpl {
  public:
    OptionDlg();

  private:
    const MessageMap& messages() const override;
    void OnInitDialog();
    void OnSelChanged(const NMTREEVIEW& change);
    Answer OnPageCommand(int id, int code, HWND control);
    void OnRestoreDefaults();
    void OnClose(int button);
    Answer OnDestroy();

    TreeView tree() const;
    void addOwnPages();
    void addPluginPages();
    HTREEITEM add(std::unique_ptr<OptionPage> page, HTREEITEM parent);
    void closePages(bool save);

    ref_ptr<Config> config_;
    ref_ptr<TaskMgr> tasks_;
    std::vector<std::unique_ptr<OptionPage>> pages_;
    /// The current task's page; none for a task without any.
    HTREEITEM start_;
    bool closed_ = false;
};

}  // namespace tovan::launcher
