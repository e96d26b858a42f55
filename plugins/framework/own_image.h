#pragma once

#include "engine/interfaces/refused_image.h"
#include "plugins/framework/turn.h"

namespace tovan::plugin {

/// Why a task's image is not in the drive.
struct ImageAbsence {
    /// Without a text when the user has given up, who needs none.
    Failure failure;
    /// Whether there is no such image any more, so that another must be chosen.
    bool isFinal = false;
};

/// Of an image that the engine has refused with that code.
ImageAbsence absenceOf(const PluginHost& host, HRESULT code, const UnusableFile& file,
                       const std::u16string& image);

/// What the drive does with a task's image once the task has let go of it.
enum class AfterRun {
    keepsImage,
    /// The task has only read it, and no other has anything to do with it.
    returnsImage,
};

/// The disc image that a task reads or adds to. All tasks share the simulated recorder, and each
/// puts its own image in; so what is in the drive may be another task's. Real discs belong to no
/// task and stay where they are: of them this knows nothing, and all is well.
class OwnImage {
  public:
    /// With a setting the image is still the task's after the program's next start.
    explicit OwnImage(const TaskHost& host,
                      std::optional<PluginSetting<std::u16string>> remembered = {},
                      AfterRun afterRun = AfterRun::keepsImage);

    /// What is in the drive now is the task's. Without an image there, the task has none.
    void keep(IUnknown* drive);
    void set(std::u16string_view path);
    void forget() { set({}); }
    /// Empty for none.
    std::u16string path() const;
    /// Or on its tray.
    bool isIn(IUnknown* drive) const;

    /// Before the task works with it: waits for the image's disk and then for the task's turn at
    /// the drive, and at all `others` that it needs, opens the image anew, and puts it in. Panes
    /// say what it waits for, and there the user can give up; then the drive keeps what is in it.
    /// Nothing once there is something to work with; else the task holds none of these places.
    std::optional<ImageAbsence> putIn(IUnknown* drive, std::vector<SharedPlace> others = {}) const;
    /// Has the bar name it when somebody comes to the task, which is not at work: puts it in,
    /// unless another task works with the drive, and lets go of that.
    void show(IUnknown* drive) const;

  private:
    const TaskHost& host_;
    std::optional<PluginSetting<std::u16string>> remembered_;
    AfterRun afterRun_;
    /// The host's, since the letter of its disk may change.
    std::string image_;
};

/// Before a run reads a disc that its user has chosen, in that image if it is one: waits for the
/// task's turn at the drive, and puts the image in. Why there is nothing to read; `changed` when
/// another task has left its own disc there, so that it no longer `isChosen`.
std::optional<Failure> bringDisc(const TaskHost& host, IUnknown* drive, const OwnImage& image,
                                 const std::function<bool()>& isChosen, const Failure& changed);

}  // namespace tovan::plugin
