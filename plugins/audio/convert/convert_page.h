#pragma once

#include "plugins/audio/convert/conversion.h"
#include "plugins/audio/convert/output_folder.h"
#include "plugins/audio/convert/source_drive.h"
#include "plugins/audio/convert/source_list.h"
#include "plugins/framework/source_image.h"

namespace tovan::brantor {

/// All that the convert task is while its window stands: it shows the CD in the chosen drive, and
/// follows when that changes.
class ConvertPage {
  public:
    explicit ConvertPage(const plugin::TaskHost& host);

    const SourceDrive& source() const { return source_; }
    const SourceList& list() const { return list_; }

    /// The user comes to the page, or leaves it.
    void setSeen(bool isSeen);
    void NewProject();
    void OnSourceSelChange();
    /// With the tray of the drive, or from the images.
    void chooseDisc();
    /// Another task has taken a drive or let go of one, or there is news of the image. What the
    /// task is at work on stays.
    void refresh();
    void browse();
    HRESULT StartConvert();
    /// Where the files will go, and what the big button will do.
    void showPlan() const;
    /// Only the latter.
    void showStatus() const;

  private:
    using Drive = Ostrel::IDriveQv;
    using Events = Ostrel::IEngineQvEvents;

    void OnNewMedia(Drive* drive);
    void OnDiscChanged(Drive* drive);
    void OnEnd(plugin::Outcome outcome);
    /// From the page's own image, or what is in a real drive. What cannot be known now may be what
    /// was listed.
    std::optional<SourceDisc> discFor(const ComPtr<Drive>& drive) const;
    void FillTrackList();
    /// At the big button, when no track of the image is listed. False when there are none to
    /// convert yet, which the user knows.
    bool listImage();
    /// Its path. Empty for a real drive, and until the user has chosen one.
    std::u16string image() const;
    std::u16string hint() const;
    std::u16string status() const;

    const plugin::TaskHost& host_;
    SourceDrive source_;
    const SourceList list_;
    OutputFolder output_;
    Conversion conversion_;
    /// Whose disc is listed.
    ComPtr<Drive> drive_;
    std::optional<SourceDisc> disc_;
    plugin::SourceImage image_{host_, {u"ConvertedImage"}, [this] { refresh(); }};
    EventSink<Events> events_;
};

}  // namespace tovan::brantor
