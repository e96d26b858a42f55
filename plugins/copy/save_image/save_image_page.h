#pragma once

#include "plugins/copy/caddeck_lib.h"
#include "plugins/copy/common/copy_task.h"
#include "plugins/copy/common/drives.h"
#include "plugins/copy/common/original.h"
#include "plugins/copy/save_image/image_saving.h"
#include "plugins/copy/save_image/image_target.h"
#include "plugins/copy/settings.h"
#include "plugins/framework/image_field.h"

namespace tovan::caddeck {

/// Saves a disc as an image file.
class SaveImagePage final : public CopyTaskUIBase {
  public:
    static constexpr GUID kClassId = kSaveImageClass;
    static constexpr std::u16string_view kWindowClass = kSaveImageWindow;

    explicit SaveImagePage(std::u16string_view taskWindowName);

  private:
    void setSeen(bool isSeen) override;
    void OnDestinationChanged() override;
    void OnDrivesChanged() override;
    bool OnCommand(int id, int code, HWND control) override;
    bool OnToolTipGetText(NMTTDISPINFO& request) const override { return tray_.answer(request); }

    void Go() override;
    void OnEnd(Outcome outcome);
    void Finish() override;
    HWND initialFocus() const override { return tray_.hwnd(); }
    std::u16string_view helpTopic() const override {
        return u"imagefiles.chm::/kt_image_save_intro.html";
    }
    std::u16string_view tutorial() const override { return u"Save_image.htm"; }

    Drive source() const { return selectedDrive(box_); }
    void browse();
    void refresh();
    std::u16string plan(const DiscSummary& original) const;

    const ComboBox box_;
    plugin::ImageField image_;
    const TrayButton tray_;
    Original original_{host_, setting::kSavedImage, [this] { refresh(); }};
    ImageTarget target_;
    ImageSaving saving_;
    const DriveWatch watch_;
};

using SaveImage = CopyTask<ISaveImage, SaveImagePage>;

}  // namespace tovan::caddeck
