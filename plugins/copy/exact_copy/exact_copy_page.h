#pragma once

#include "plugins/copy/caddeck_lib.h"
#include "plugins/copy/common/copy_task.h"
#include "plugins/copy/common/original.h"
#include "plugins/copy/exact_copy/copy_flow.h"
#include "plugins/copy/exact_copy/drive_choice.h"
#include "plugins/copy/script/copy_script.h"
#include "plugins/copy/settings.h"

namespace tovan::caddeck {

/// Copies a disc, with one drive or with two.
class ExactCopyPage final : public CopyTaskUIBase {
  public:
    static constexpr GUID kClassId = kExactCopyClass;
    static constexpr std::u16string_view kWindowClass = kExactCopyWindow;

    explicit ExactCopyPage(std::u16string_view taskWindowName);

  private:
    void setSeen(bool isSeen) override;
    void OnMiniMode(bool isMini) override;
    void OnOptionsClosed() override { refresh(); }
    void OnDestinationChanged() override { refresh(); }
    void OnDrivesChanged() override { refresh(); }
    bool OnCommand(int id, int code, HWND control) override;
    bool OnToolTipGetText(NMTTDISPINFO& request) const override;

    void Go() override;
    void again() override;
    void Finish() override;
    void makeLabel() override;
    void chooseOriginal() override;
    HWND initialFocus() const override { return drives_.sourceTray().hwnd(); }
    std::u16string_view helpTopic() const override { return u"copy.chm::/kt_copy_copying.html"; }
    std::u16string_view tutorial() const override;

    void NewProject();
    void refresh();
    void showGauge(const DiscSummary& original) const;
    std::u16string plan(const DiscSummary& original) const;

    DriveChoice drives_;
    Original original_{host_, setting::kCopiedImage, [this] { refresh(); }};
    /// What the present copy needs, or the last.
    SpaceNeeded copied_;
    CopyScript script_{host_};
    CopyFlow flow_;
    const DriveWatch watch_;
};

using ExactCopy = CopyTask<IExactCopy, ExactCopyPage>;

}  // namespace tovan::caddeck
