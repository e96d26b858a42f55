#pragma once

#include <stop_token>

#include "engine/interfaces/ostrel_lib.h"
#include "plugins/framework/own_image.h"

namespace tovan::plugin {

/// The disc image that a page reads: which one it is, and what it holds. Both are values of that
/// page alone, and are learned from the file. The recorder only borrows the image for a run, so
/// nothing that happens there changes what the page says.
class SourceImage {
  public:
    using Drive = ComPtr<Ostrel::IDriveQv>;
    using Disc = ComPtr<Ostrel::IDiscQv>;

    /// The setting keeps it from one start of the program to the next.
    SourceImage(const TaskHost& host, PluginSetting<std::u16string> remembered)
        : host_(host), remembered_(remembered), own_(host) {
        own_.set(host.get(remembered));
    }

    /// Has the user choose one, and tells them why it cannot be used. False when they choose none:
    /// then the page keeps what it has.
    bool choose(const Drive& recorder);
    /// For a page that has none yet: makes that its own which lies in the recorder, unless another
    /// task uses that. True when there is an image now that was never read.
    bool takeUp(const Drive& recorder);
    /// Learns what is in the file by now. Messages are dispatched while its disk takes its time.
    void read(const Drive& recorder);
    void forget();

    /// For a run.
    const OwnImage& own() const { return own_; }
    /// Empty for none.
    std::u16string path() const { return own_.path(); }
    /// Whether it is that recorder which borrows it.
    bool isFor(const Drive& recorder) const;
    /// None for a file that cannot be used, or as long as that is not known.
    Disc disc() const { return content_ ? content_->disc : nullptr; }
    bool isKnown() const { return content_.has_value(); }
    /// For whose sake it cannot be used.
    UnusableFile culprit() const { return content_ ? content_->unusable : UnusableFile(); }

  private:
    struct Content {
        Disc disc;
        UnusableFile unusable;
        HRESULT result = S_OK;
    };

    static Content contentOf(const Drive& recorder, const std::u16string& image,
                             const std::stop_token& stop);
    std::u16string askForFile() const;
    /// A pane says what the task waits for, and there the user can give up.
    Content readForUser(const Drive& recorder, const std::u16string& image) const;
    void take(const Drive& recorder, std::u16string_view image);

    const TaskHost& host_;
    const PluginSetting<std::u16string> remembered_;
    OwnImage own_;
    /// Null until the image from the last start is needed.
    Drive recorder_;
    std::optional<Content> content_;
    bool isAskedFor_ = false;
    /// Until the page has another image.
    std::stop_source reading_;
};

}  // namespace tovan::plugin
