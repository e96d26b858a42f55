#pragma once

#include <stop_token>

#include "engine/interfaces/ostrel_lib.h"
#include "plugins/framework/image_watch.h"
#include "plugins/framework/own_image.h"

namespace tovan::plugin {

/// The disc image that a page reads: which one it is, and what it holds. Both are values of that
/// page alone, and are learned from the file, whichever drive is chosen beside it. The simulated
/// recorder only borrows the image for a run, so nothing that happens there changes what the page
/// says.
class SourceImage {
  public:
    using Drive = ComPtr<Ostrel::IDriveQv>;
    using Disc = ComPtr<Ostrel::IDiscQv>;

    /// The setting keeps it from one start of the program to the next. `changed` is called whenever
    /// it is known what is in the file by now, and before its user is told, so that the page says
    /// the same.
    SourceImage(const TaskHost& host, PluginSetting<std::u16string> remembered,
                std::function<void()> changed);

    /// The user comes to the page, or leaves it.
    void setSeen(bool isSeen);
    /// As often as the page shows what it reads from. While that is the simulated recorder and the
    /// page is seen, the file is followed. A page that has none yet takes up the image that lies in
    /// there, unless another task uses that.
    void follow(const Drive& drive);

    /// Has the user choose one, and tells them why it cannot be used. False when they choose none:
    /// then the page keeps what it has.
    bool choose();
    /// Learns what is in the file by now. Messages are dispatched while its disk takes its time.
    void read();
    /// The same for a user who cannot go on before. False when it cannot be used, which has been
    /// told, or when they have given up.
    bool require();
    void forget() { take({}); }

    /// For a run.
    const OwnImage& own() const { return own_; }
    /// Empty for none.
    std::u16string path() const { return own_.path(); }
    /// None for a file that cannot be used, or as long as that is not known.
    Disc disc() const { return content_ ? content_->disc : nullptr; }
    bool isKnown() const { return content_.has_value(); }
    /// Why it cannot be used, and what its user can do. Empty for one that can.
    std::u16string trouble() const { return content_ ? content_->trouble : u""; }

  private:
    struct Content {
        Disc disc;
        UnusableFile unusable;
        std::u16string trouble;
    };

    /// Nothing when nobody waits for it any more.
    std::optional<Content> contentOf(const std::u16string& image,
                                     const std::stop_token& stop) const;
    /// A pane says what the task waits for, and there the user can give up.
    std::optional<Content> readForUser(const std::u16string& image) const;
    void take(std::u16string_view image);
    /// The page shows it from then on, unless it has another image by now.
    void note(const std::u16string& image, Content content);

    const TaskHost& host_;
    const PluginSetting<std::u16string> remembered_;
    const std::function<void()> changed_;
    OwnImage own_;
    ImageWatch watch_;
    bool isSeen_ = false;
    std::optional<Content> content_;
    /// Until the page has another image.
    std::stop_source reading_;
};

}  // namespace tovan::plugin
