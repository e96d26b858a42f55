#pragma once

#include "platform/base/hresult.h"

/// What tasks and the engine answer. Clients know these numbers, and have a text for most.
namespace tovan::task_error {

inline constexpr HRESULT startFailed = makeResult(0xE0002001);
/// Something is going on that this would disturb.
inline constexpr HRESULT busy = makeResult(0xE0002003);
inline constexpr HRESULT startRefused = makeResult(0xE0002005);

inline constexpr HRESULT jobFailed = makeResult(0xE0002020);
/// The disc left the drive.
inline constexpr HRESULT discGone = makeResult(0xE0002021);
inline constexpr HRESULT noDrive = makeResult(0xE0002022);
inline constexpr HRESULT doesNotFit = makeResult(0xE0002023);
/// A client had reasons against the disc.
inline constexpr HRESULT discRefused = makeResult(0xE0002024);
/// There is no fitting disc, and nobody brings one.
inline constexpr HRESULT noMedia = makeResult(0xE0002025);
/// Another program uses the drive.
inline constexpr HRESULT driveBusy = makeResult(0xE0002026);
/// What stands for a drive is none.
inline constexpr HRESULT placeholderDrive = makeResult(0xE0002027);
/// A program uses files on the disc.
inline constexpr HRESULT mounted = makeResult(0xE0002028);
inline constexpr HRESULT notBlank = makeResult(0xE0002029);
/// The drive, or the disk of the image in it, has not answered in time.
inline constexpr HRESULT noAnswer = makeResult(0xE000202A);
/// This user may not record with the drive.
inline constexpr HRESULT noPermission = makeResult(0xE000202B);
/// The disc was to be erased for the recording, and its drive has failed to.
inline constexpr HRESULT eraseFailed = makeResult(0xE000202C);
/// It left the drive meanwhile, and has probably lost what was on it.
inline constexpr HRESULT eraseInterrupted = makeResult(0xE000202D);
/// Another disc has come in before, and is unchanged.
inline constexpr HRESULT eraseOtherDisc = makeResult(0xE000202E);
inline constexpr HRESULT writeProtected = makeResult(0xE000202F);
/// The drive does not know such a disc, or not in its state.
inline constexpr HRESULT discUnusable = makeResult(0xE0002030);
/// It was unplugged or switched off.
inline constexpr HRESULT driveGone = makeResult(0xE0002033);
/// What should be recorded is gone, damaged or no longer what was chosen. That was found out before
/// the disc was touched.
inline constexpr HRESULT sourceGone = makeResult(0xE0002032);
/// The image that is copied was written to meanwhile.
inline constexpr HRESULT imageChanged = makeResult(0xE0002034);

inline constexpr HRESULT writeFailed = makeResult(0xE0002101);
inline constexpr HRESULT different = makeResult(0xE0002102);
inline constexpr HRESULT notPossible = makeResult(0xE0002103);
/// A Blu-ray disc shall be copied to its own kind only, and this is the other.
inline constexpr HRESULT needsBdRe = makeResult(0xE0002104);
inline constexpr HRESULT needsBdR = makeResult(0xE0002105);
inline constexpr HRESULT readFailed = makeResult(0xE0002201);
inline constexpr HRESULT diskFullWhileReading = makeResult(0xE0002202);

// Copies and images.
inline constexpr HRESULT unknownContent = makeResult(0xE0002301);
inline constexpr HRESULT protectedDisc = makeResult(0xE0002302);
inline constexpr HRESULT readsNoDvd = makeResult(0xE0002303);
inline constexpr HRESULT blankSource = makeResult(0xE0002304);
inline constexpr HRESULT writesNoDvd = makeResult(0xE0002305);
inline constexpr HRESULT writesNoTwoLayers = makeResult(0xE0002306);
inline constexpr HRESULT writesNoBluRay = makeResult(0xE0002307);
inline constexpr HRESULT writesNoCd = makeResult(0xE0002308);
inline constexpr HRESULT writesNoHdDvd = makeResult(0xE0002309);
inline constexpr HRESULT noPlainData = makeResult(0xE0002321);
inline constexpr HRESULT diskFull = makeResult(0xE0002322);
/// For an image that the task finds a place for itself.
inline constexpr HRESULT noRoomForCopy = makeResult(0xE0002325);
/// An image, or a file that belongs to it, is no such thing or damaged.
inline constexpr HRESULT badImage = makeResult(0xE0002341);
inline constexpr HRESULT noSourceDrive = makeResult(0xE0002361);

// Audio discs.
inline constexpr HRESULT tooManyTracks = makeResult(0xE0002401);
inline constexpr HRESULT noAudioFile = makeResult(0xE0002402);
inline constexpr HRESULT missingAudioFile = makeResult(0xE0002403);

// Tools.
inline constexpr HRESULT unknownTool = makeResult(0xE0002501);
inline constexpr HRESULT noRoomToFinalize = makeResult(0xE0002502);

// Data discs.
inline constexpr HRESULT alreadyLoaded = makeResult(0xE0002604);
/// It is missing or cannot be read.
inline constexpr HRESULT noBootImage = makeResult(0xE0002605);
inline constexpr HRESULT badBootType = makeResult(0xE0002606);
inline constexpr HRESULT nothingToWrite = makeResult(0xE0002607);
inline constexpr HRESULT targetInTheWay = makeResult(0xE0002609);
/// However much room is left there.
inline constexpr HRESULT targetTakesNoFiles = makeResult(0xE000260A);
inline constexpr HRESULT noTemporarySpace = makeResult(0xE0002622);
inline constexpr HRESULT noFilesForImage = makeResult(0xE0002631);
inline constexpr HRESULT noImagePath = makeResult(0xE0002632);
inline constexpr HRESULT imageOfLoadedDisc = makeResult(0xE0002633);
inline constexpr HRESULT imageInTheWay = makeResult(0xE0002634);

// File containers.
inline constexpr HRESULT fileNotFound = makeResult(0xE0002701);
inline constexpr HRESULT noSearch = makeResult(0xE0002702);
inline constexpr HRESULT noMoreFiles = makeResult(0xE0002703);
inline constexpr HRESULT emptyFolder = makeResult(0xE0002704);

// Tracks that are saved as files.
inline constexpr HRESULT noTemporaryName = makeResult(0xE0002801);
inline constexpr HRESULT unreadableTrack = makeResult(0xE0002802);
inline constexpr HRESULT noTracks = makeResult(0xE0002803);
inline constexpr HRESULT noOutputFolder = makeResult(0xE0002804);
inline constexpr HRESULT outputFull = makeResult(0xE0002805);
inline constexpr HRESULT outputInTheWay = makeResult(0xE0002806);
inline constexpr HRESULT replaceRefused = makeResult(0xE0002807);
/// The disk of the files has not answered in time.
inline constexpr HRESULT outputSilent = makeResult(0xE0002808);
/// Nothing is left to do: the client keeps the files that have these names.
inline constexpr HRESULT allKept = makeResult(0xE0002809);

// Playlists.
inline constexpr HRESULT typeNotAccepted = makeResult(0xE0002901);
inline constexpr HRESULT nameExists = makeResult(0xE0002902);

/// There is no component for packet writing.
inline constexpr HRESULT noPacketWriting = makeResult(0xE0003001);

}  // namespace tovan::task_error
