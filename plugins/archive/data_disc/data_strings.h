#pragma once

/// The texts of the data disc task in the plug-in's language library.
namespace tovan::ferrow::data_text {

// The project
inline constexpr int kTipAboutLabel = 103;
inline constexpr int kDragFilesHere = 149;
inline constexpr int kNotAllAdded = 301;
inline constexpr int kNotAdded = 304;
inline constexpr int kNotAddedOne = 449;
inline constexpr int kNameTaken = 306;
inline constexpr int kActionTitle = 3;
inline constexpr int kNothingYet = 302;
inline constexpr int kScanFailed = 305;
inline constexpr int kEmptyProject = 307;

// Further sessions
inline constexpr int kAskAppend = 96;     ///< %1: the drive
inline constexpr int kAskContinue = 316;  ///< %1: the disc
inline constexpr int kVerbNewDisc = 317;
/// %1: how many files, %2: the disc, %3: their paths
inline constexpr int kNotOnNewDisc = 431;
inline constexpr int kNotOnNewDiscOne = 432;  ///< %1: its path, %2: the disc
inline constexpr int kContinuesDisc = 318;    ///< %1: the disc
inline constexpr int kDiscChanged = 319;      ///< %1: the disc
inline constexpr int kOtherDiscShown = 390;   ///< %1: the disc
inline constexpr int kFormerDiscStays = 391;  ///< %1: the disc before
inline constexpr int kOtherFolder = 392;      ///< %1: its path
inline constexpr int kOutdatedEdits = 338;
inline constexpr int kOutdatedEdit = 450;
inline constexpr int kAskReplaceRecorded = 387;     ///< %1: how many files, %2: their paths
inline constexpr int kAskReplaceRecordedOne = 388;  ///< %1: its path
inline constexpr int kAskRecordAgain = 420;         ///< %1: how many files, %2: their paths
inline constexpr int kAskRecordAgainOne = 421;      ///< %1: its path
inline constexpr int kVerbRecordAgain = 422;
inline constexpr int kVerbRemoveToo = 423;
inline constexpr int kAskKeepOnDisc = 437;     ///< %1: how many files, %2: their paths
inline constexpr int kAskKeepOnDiscOne = 438;  ///< %1: its path
inline constexpr int kVerbRemoveFromDisc = 439;
inline constexpr int kDvdStaysOpen = 156;  ///< %1: the product
inline constexpr int kAskRecordOpenDvd = 157;

// Images
inline constexpr int kSaveImageTitle = 77;
inline constexpr int kImageFilters[] = {97, 99, 98, 100};
inline constexpr int kImageName = 101;
inline constexpr int kFolderNotWritable = 102;  ///< %1: the product

// Booting
inline constexpr int kNoBootImageYet = 18;
inline constexpr int kChooseBootImageFirst = 19;  ///< %1: the product
inline constexpr int kFloppyUnreadable = 20;      ///< %1: the device
inline constexpr int kReadingFloppy = 21;
inline constexpr int kBootImageTitle = 22;
inline constexpr int kBootImageFilter = 23;
inline constexpr int kAskStopReading = 90;
inline constexpr int kNoRoomForFloppy = 310;
inline constexpr int kBootImageUnreadable = 311;
inline constexpr int kBootImageNoHardDisk = 312;
inline constexpr int kBootImageStartsNothing = 313;
inline constexpr int kBootImageGone = 314;  ///< %1: its path

}  // namespace tovan::ferrow::data_text
