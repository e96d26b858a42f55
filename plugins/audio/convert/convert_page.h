#pragma once

#include "plugins/audio/convert/conversion.h"
#include "plugins/audio/convert/output_folder.h"
#include "plugins/audio/convert/source_drive.h"
#include "plugins/audio/convert/source_list.h"

namespace tovan::brantor {

/// All that the convert task is while its window stands: it shows the CD in the chosen drive, and
/// follows when that changes.
class ConvertPage {
  public:
    explicit ConvertPage(const plugin::TaskHost& host);

    const SourceDrive& source() const { return source_; }
    const SourceList& list() const { return list_; }

    void NewProject();
    void OnSourceSelChange();
    /// With the tray of the drive, or from the images.
    void chooseDisc();
    /// Another task has taken a drive, or let go of one.
    void OnDriveUseChanged();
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
    /// An image: other tasks put it out, as they record in its drive and choose their own.
    bool keepsDisc() const { return !image_.path().empty(); }
    void FillTrackList();
    /// Waits for the task's turn at the drive, if another one has it.
    void listImage(const plugin::OwnImage& chosen);
    /// What the page shows: also an image without music. Empty for a real disc, and until the user
    /// has chosen one.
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
    /// That holds it.
    plugin::OwnImage image_{host_};
    EventSink<Events> events_;
};

}  // namespace tovan::brantor
