#pragma once

#include <string>

#include "engine/interfaces/ostrel_lib.h"
#include "engine/interfaces/refused_image.h"
#include "plugins/framework/task_host.h"

/// The recorder whose discs are image files. `drive` is a drive of either engine, or null.
namespace tovan::plugin {

bool isSimulated(IUnknown* drive);
DiscForm discForm(IUnknown* drive);
/// Chooses the words for whatever a task says of the disc in that drive.
PluginHost aboutDiscIn(const PluginHost& host, IUnknown* drive);
/// Whether it is the only drive. Then images take the place of discs in all that the user sees.
bool hasOnlyImages(Ostrel::IEngineQv& engine);
/// Whether what is recorded there is a disc, to which nothing can be added once it is closed.
bool closesDiscs(IUnknown* drive);
/// Where its discs are made, as users read it.
std::u16string shownImageFolder();
/// For the complete pane: where the disc just recorded lies. Empty for a real drive.
std::u16string imageNote(const PluginHost& host, IUnknown* drive);
/// For the error pane, when the disk of the images is full. Else empty.
std::u16string imageFailure(const PluginHost& host, IUnknown* drive, HRESULT code);
/// For task_error::noAnswer: what did not answer, and what the user can do about it.
Failure silentDrive(const PluginHost& host, IUnknown* drive);
/// Which file of an image cannot be used, why, and what its user can do.
std::u16string imageTrouble(const PluginHost& host, const UnusableFile& file,
                            std::u16string_view image);
/// Why a task could not read the disc in a drive: what is said of real ones, or what is wrong with
/// the image. Nobody can clean that.
std::u16string readFailure(const PluginHost& host, IUnknown* drive, IUnknown* task,
                           std::u16string ofDisc);
/// Why the image that was just made could not be verified: that it is gone, or does not hold what
/// it should, and how it is called now. Empty for a real drive.
std::u16string imageNotVerified(const PluginHost& host, IUnknown* drive, HRESULT code);
struct RoomForCopy {
    LONG neededKB = 0;
    LONG missingKB = 0;
    /// The folder of the disc images, as users read it, when its disk is the one that is too full.
    std::u16string imageFolder = {};
};
/// For a copy whose original is first read into that folder. A simulated recorder makes a file of
/// the new disc as well, maybe on another disk.
RoomForCopy roomForCopy(IUnknown* recorder, std::u16string_view stagingFolder, LONG discKB);

/// Whether the user has yet to choose an image for such a drive, as after each recording.
bool lacksImage(const ComPtr<Ostrel::IDriveQv>& drive);
/// The image that is in such a drive; empty for a real one.
std::u16string chosenImage(IUnknown* drive);
/// The same, or the folder in which there will be one.
std::u16string imagePlace(IUnknown* drive);

}  // namespace tovan::plugin
