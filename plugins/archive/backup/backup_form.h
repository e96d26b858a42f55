#pragma once

#include "platform/controls/list_view.h"
#include "platform/controls/tool_tip.h"
#include "plugins/archive/backup/schedules/schedules.h"

namespace tovan::ferrow {

/// The controls in which a backup is chosen, with the launcher's destination box and the repeat of
/// the schedule panel.
class BackupForm {
  public:
    explicit BackupForm(const plugin::TaskHost& host);
    ~BackupForm();

    static BackupRecord defaults();
    BackupRecord BuildRecord() const;
    Repeat repeat() const;
    void ApplyRecord(const BackupRecord& record, Repeat repeat);
    /// One of schedule_messages.h.
    LRESULT tellPanel(UINT message, LPARAM argument = 0) const;

    void BrowseSource();
    void browseDestination();
    /// Says what the launcher's button will do.
    void showStatus() const;
    /// After its width has changed.
    void fit() const;

    void takeAllFiles(bool all) const;
    void RefreshCustomExtensionsRow() const;
    /// A click on the list while it is disabled chooses the kind of file that it hits.
    void pressAt(POINT screen);
    void releaseAt(POINT screen);

  private:
    void FillFileTypeList() const;
    void addRow(const Category& category) const;
    void placeTips() const;
    FileTypes checkedTypes() const;
    void showDestination(const std::u16string& path) const;
    bool isOnDisabledList(POINT screen) const;

    const plugin::TaskHost& host_;
    const ListView list_;
    const ToolTip tips_;
    std::u16string source_;
    bool isPressedInList_ = false;
};

}  // namespace tovan::ferrow
