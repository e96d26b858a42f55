#pragma once

#include "engine/interfaces/image_medium.h"
#include "plugins/copy/burn_image/image_list.h"
#include "plugins/copy/caddeck_lib.h"
#include "plugins/copy/common/copy_task.h"
#include "plugins/copy/common/disc_summary.h"
#include "plugins/copy/common/image_recording.h"
#include "plugins/framework/image_watch.h"

namespace tovan::caddeck {

/// The image that the user has chosen, and the disc that it makes.
struct ChosenImage {
    std::u16string path;
    /// Not before its disk and the engine have answered.
    bool isKnown = false;
    /// None for what cannot be recorded.
    SpaceNeeded space;
    DiscContent content;
    /// For whose sake it cannot be.
    UnusableFile culprit;

    bool isReady() const { return space.kilobytes > 0; }
};

/// Records an image file.
class BurnImagePage final : public CopyTaskUIBase {
  public:
    static constexpr GUID kClassId = kBurnImageClass;
    static constexpr std::u16string_view kWindowClass = kBurnImageWindow;

    explicit BurnImagePage(std::u16string_view taskWindowName);

  private:
    void setSeen(bool isSeen) override;
    void OnDestinationChanged() override { OnDrivesChanged(); }
    void OnDrivesChanged() override;
    bool OnCommand(int id, int code, HWND control) override;
    bool OnToolTipGetText(NMTTDISPINFO& request) const override { return tray_.answer(request); }

    void Go() override;
    void again() override;
    void Finish() override;
    void LoadImageFile(std::u16string_view path) override;
    HWND initialFocus() const override;
    std::u16string_view helpTopic() const override {
        return u"imagefiles.chm::/kt_image_burn_intro.html";
    }
    std::u16string_view tutorial() const override { return u"Burn_image.htm"; }

    void record(std::u16string image);
    void OnEnd(Outcome outcome);
    void showImage();
    void learn(LONG videoKB);
    void describe() const;
    void showRecorder() const;
    void showPlan() const;
    std::u16string plan() const;

    ImageList images_;
    const HWND browseButton_;
    const TrayButton tray_;
    /// Only asked about images, so the recording's own is left alone.
    const ComPtr<IImageMediumQv> inspector_;
    ImageRecording recording_;
    const DriveWatch watch_;
    plugin::ImageWatch imageWatch_{host_, [this] { showImage(); }};
    BackgroundQuestion facts_;
    /// All that page, gauge and the line beside the big button say of an image.
    ChosenImage image_;
    /// Only the last one counts.
    int looks_ = 0;
};

using BurnImage = CopyTask<IBurnImage, BurnImagePage>;

}  // namespace tovan::caddeck
