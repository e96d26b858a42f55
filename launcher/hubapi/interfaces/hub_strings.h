#pragma once

/// The launcher's texts that plug-ins fetch with IHubFunctions::GetString. Their inserts are filled
/// with FormatMessage.
namespace tovan::hub_text {

// Buttons
inline constexpr int kButtonOk = 1046;
inline constexpr int kButtonSave = 1063;
inline constexpr int kButtonChoose = 1081;

// Projects
inline constexpr int kPatternAllFiles = 1108;      ///< Only the pattern, without a description.
inline constexpr int kAskOverwrite = 1072;         ///< %1: a file
inline constexpr int kFolderNotWritable = 1181;    ///< %1: the product
inline constexpr int kMayBeSaved = 41126;          ///< %1: a file
inline constexpr int kAskOtherDisk = 41992;        ///< %1: a folder
inline constexpr int kFolderDisconnected = 41993;  ///< %1: the folder
inline constexpr int kDestinationDisconnected = 41991;
inline constexpr int kAskAbandon = 1111;  ///< Both to cancel a task and to discard changes.

// The destination bar
inline constexpr int kTipDrive = 1135;
inline constexpr int kTipCloseTray = 1137;

// What is in the drive
inline constexpr int kNoDisc = 1099;
inline constexpr int kDriveHeldBy = 1095;  ///< %1: a program
inline constexpr int kDataDisc = 1085;     ///< %1: "CD", "DVD", "BD-R" and so on
inline constexpr int kVideoDisc = 1086;    ///< %1: "CD" or "DVD"
inline constexpr int kAudioDisc = 1092;
inline constexpr int kMixedModeDisc = 1093;
inline constexpr int kPacketDisc = 1261;
inline constexpr int kOtherDisc = 1090;
inline constexpr int kIncompleteDisc = 41972;
inline constexpr int kDiscReusable = 41967;
inline constexpr int kDiscUsed = 41969;
inline constexpr int kDiscUnfinished = 41987;
inline constexpr int kSpaceUsed = 1098;  ///< %1: a size or a duration

// Kinds of media
inline constexpr int kMediumCdR = 1282;
inline constexpr int kMediumCdRw = 1275;
inline constexpr int kMediumDvdMinusR = 1276;
inline constexpr int kMediumDvdMinusRw = 1277;
inline constexpr int kMediumDvdMinusRDl = 1314;
inline constexpr int kMediumDvdPlusR = 1278;
inline constexpr int kMediumDvdPlusRw = 1279;
inline constexpr int kMediumDvdPlusRDl = 1280;
inline constexpr int kMediumDvdRam = 1281;
inline constexpr int kMediumBdR = 1343;
inline constexpr int kMediumBdRe = 1342;
inline constexpr int kMediumHdDvdR = 1367;
inline constexpr int kMediumOther = 41834;

// Asking for a disc; %1 is the drive, unless a comment says otherwise
inline constexpr int kDiscIncompatible = 1029;
inline constexpr int kInsertBlankOrErasable = 1297;  ///< %1: the kind, %2: the drive
inline constexpr int kInsertBlankOfKind = 1344;      ///< %1: the kind, %2: the drive
inline constexpr int kInsertOneOf = 1284;            ///< %2: the kinds that it records
inline constexpr int kWrongDvdFamily = 1285;         ///< %1, %2: "-" and "+"; %3: the drive
inline constexpr int kInsertOtherKind = 1039;        ///< No insert: some callers show it as it is.
inline constexpr int kInsertAppendable = 1036;

// What is wrong with the disc in the drive; %1 is its medium
inline constexpr int kDiscNotBlank = 1362;
inline constexpr int kDiscUnsuitable = 41830;
inline constexpr int kDiscNotErasable = 41831;
inline constexpr int kDiscNotAppendable = 41832;
inline constexpr int kDiscTooSmallToErase = 41843;
inline constexpr int kDiscOfSameSet = 41865;

// Erasing
inline constexpr int kAskErase = 1082;
inline constexpr int kAskFullErase = 1247;
inline constexpr int kEraseFailed = 1113;
inline constexpr int kEraseOtherDisc = 41839;
inline constexpr int kEraseInterrupted = 41844;

// Progress
inline constexpr int kTimeLeft = 1042;
inline constexpr int kPleaseWait = 1196;
inline constexpr int kReachingFiles = 41835;
inline constexpr int kDiskMaySleep = 41836;
inline constexpr int kPreparingDisc = 41862;
inline constexpr int kLeaveDiscIn = 41864;
inline constexpr int kBlankingAgain = 41974;
inline constexpr int kLeaveInUntilBlank = 41975;
inline constexpr int kRecording = 1197;
inline constexpr int kFinishing = 41863;
inline constexpr int kSaving = 1300;
inline constexpr int kScanning = 1202;             ///< The program adds the dots.
inline constexpr int kRecordingNamedTrack = 1054;  ///< %1: its name, %2 of %3
inline constexpr int kRecordingTrack = 40031;      ///< %1 of %2
inline constexpr int kWaitingForOtherDrive = 41965;
inline constexpr int kOneDriveAtATime = 41966;
inline constexpr int kWaitingForDrive = 41970;
inline constexpr int kAmountDone = 1271;  ///< %1 of %2 as sizes, %3 of %4 in sectors
inline constexpr int kActualSpeed = 1272;
inline constexpr int kActualSpeedUnknown = 1298;
inline constexpr int kTargetSpeed = 1273;

// When a task is complete
inline constexpr int kDiscReady = 1237;
inline constexpr int kSavedCompletely = 1301;
inline constexpr int kDoubleLayerLeftOpen = 1240;

// When a task fails
inline constexpr int kTaskStopped = 42125;
inline constexpr int kNoDriveChosen = 1167;
inline constexpr int kDriveInUseBy = 1217;  ///< %1: the drive, %2: a task or a program
inline constexpr int kDriveUnavailable = 40020;
inline constexpr int kDiscInUse = 41840;
inline constexpr int kSourceGone = 41872;
inline constexpr int kImageChanged = 41873;
inline constexpr int kDriveSilent = 41846;
inline constexpr int kDriveGone = 41870;
inline constexpr int kDiscProtected = 41871;
inline constexpr int kDiscRemoved = 1076;
inline constexpr int kDiscSwapped = 41973;
inline constexpr int kRecordingFailed = 1083;
inline constexpr int kWriteFailed = 1084;  ///< %1: the product
inline constexpr int kRecordingStopped = 41822;
// The same before the first block. %1: one of the two that follow them.
inline constexpr int kStoppedBefore = 41829;
inline constexpr int kFailedBefore = 41962;
inline constexpr int kWriteFailedBefore = 42140;
inline constexpr int kDiscRemovedBefore = 41963;
inline constexpr int kDriveGoneBefore = 41964;
inline constexpr int kDiscRemovedWhileRead = 42112;
inline constexpr int kDriveGoneWhileRead = 42113;
inline constexpr int kContentLost = 41959;
inline constexpr int kDiscUnchanged = 41960;
inline constexpr int kDiscStillBlank = 41961;
inline constexpr int kDiscUnusable = 40026;
inline constexpr int kTracksUnreadable = 1336;
inline constexpr int kReadingFailed = 40030;
inline constexpr int kNotAnAudioCd = 40039;       ///< %1: the drive
inline constexpr int kNotEnoughDiskSpace = 1073;  ///< %1: the size needed, %2: what is missing
inline constexpr int kDiscTooSmall = 1192;        ///< %1: the size of the project
inline constexpr int kProjectTooLarge = 1270;     ///< %1: the size of the project
inline constexpr int kTooLargeForDisc = 41890;
inline constexpr int kNothingToRecord = 1229;  ///< %1: the kind of project
inline constexpr int kAskSkipBdVerify = 40040;
inline constexpr int kNoProgramForFile = 1228;

// What is wrong with a file
inline constexpr int kFileBusy = 1182;
inline constexpr int kFileMissing = 1183;
inline constexpr int kFileNameTooLong = 1185;
inline constexpr int kFileTooLarge = 1186;
inline constexpr int kFileNameInvalid = 1187;
inline constexpr int kFileNameTooLongForDisc = 41800;
inline constexpr int kFileLargerThanDisc = 41801;
inline constexpr int kAudioUnreadable = 41802;
inline constexpr int kAudioProtected = 41803;
inline constexpr int kFileIsNoAudio = 41804;
inline constexpr int kAudioDamaged = 41805;
inline constexpr int kFileUnreadable = 41806;
inline constexpr int kFileChanged = 41807;
inline constexpr int kDiskNotConnected = 41808;

// The simulated recorder
inline constexpr int kDiscIsImage = 41810;  ///< %1: its path
inline constexpr int kChooseDiscImage = 41811;
inline constexpr int kDiscImageFilter = 41812;
inline constexpr int kNoImageChosen = 41818;

// What becomes of texts on their way to CD-Text
inline constexpr int kTextUnwritable = 41874;  ///< %1: the text
inline constexpr int kTextShortened = 41875;   ///< %1: the text
inline constexpr int kTextRespelled = 41876;   ///< %1: the text, %2: its spelling

// Names for what has none, and labels
inline constexpr int kDefaultVolumeLabel = 1162;
inline constexpr int kDefaultDiscTitle = 1242;
inline constexpr int kTrackNumber = 1215;
inline constexpr int kUnknownArtist = 1206;
inline constexpr int kFileCount = 1238;
inline constexpr int kFolderCount = 1239;

// The file view
inline constexpr int kDropFilesHere = 1153;

}  // namespace tovan::hub_text
