#pragma once

/// The strings of the language library that backups, scans and recordings use.
namespace tovan::ferrow::text {

inline constexpr int kBackup = 6;

// Scanning
inline constexpr int kScanFound = 62;     ///< %1: files, %2: their size
inline constexpr int kNothingFound = 64;  ///< %1: the categories
inline constexpr int kFolderEmpty = 372;  ///< %1: its path
inline constexpr int kAskReplaceScan = 67;
inline constexpr int kSomeNotFound = 1181;  ///< %1: the product, %2: the categories
inline constexpr int kChooseSource = 76;
inline constexpr int kChooseDestination = 77;

// Discs; %1 of the kinds is a size in megabytes
inline constexpr int kKindCd = 55;
inline constexpr int kKindDvd = 56;
inline constexpr int kKindBd = 1184;
inline constexpr int kKindHd = 1195;
inline constexpr int kNextDisc = 57;    ///< %1 of %2 are done; %3: the kind
inline constexpr int kInsertNext = 58;  ///< %1: the kind
// Disc %1 of %2 has failed; %3: why
inline constexpr int kAskOtherDisc = 248;
inline constexpr int kAskRepeatPart = 249;
inline constexpr int kAskSeveralDiscs = 63;    ///< %1: how many more, %2: the kind
inline constexpr int kAskSeveralImages = 296;  ///< %1: how many, %2: the kind
inline constexpr int kDiscWord = 65;
inline constexpr int kInsertAny = 162;
inline constexpr int kInsertCd = 280;
inline constexpr int kInsertDvd = 281;
inline constexpr int kInsertDvd9 = 282;
inline constexpr int kInsertBd = 283;
inline constexpr int kInsertHd = 284;
inline constexpr int kNoWritableMedia = 1283;
inline constexpr int kAskCloseDoubleLayer = 1183;
inline constexpr int kDiscNotUsable = 200;

// Files that are larger than a disc
inline constexpr int kOversized = 61;
inline constexpr int kOversizedOne = 448;
inline constexpr int kUseDvd9 = 59;
inline constexpr int kUseDvd = 60;
inline constexpr int kUseBd = 1185;
inline constexpr int kUseHd = 1196;

// Copying to a folder; %1 is a file
inline constexpr int kReplaceTitle = 71;
inline constexpr int kAskReplaceFile = 70;     ///< %2: its folder
inline constexpr int kAskReplaceOthers = 380;  ///< %1: the file of which it is the copy
/// The same for a file of another disk that had the path of this one
inline constexpr int kAskReplaceNamesakes = 434;
inline constexpr int kAskReplaceFolder = 72;
inline constexpr int kAskReplaceReadOnly = 73;
inline constexpr int kAskKeepAll = 364;  ///< %1: the destination
inline constexpr int kVerbKeepAll = 365;
inline constexpr int kVerbAskEach = 366;

// Progress and its end
inline constexpr int kRecordingBdRe = 161;
inline constexpr int kCheckingFiles = 201;
inline constexpr int kVerifying = 202;
inline constexpr int kWaitingForDisc = 291;
inline constexpr int kStepOfDisc = 203;  ///< %1: the step, disc %2 of %3
inline constexpr int kAmountDone = 219;  ///< %1 of %2 as sizes, %3 of %4 files
inline constexpr int kSizeDone = 259;    ///< %1 of %2
inline constexpr int kBackupComplete = 82;
inline constexpr int kNothingChanged = 254;      ///< %1: the day
inline constexpr int kNothingElseChanged = 357;  ///< %1: the day
inline constexpr int kKindsWithoutFiles = 430;   ///< %1: the categories
inline constexpr int kVerified = 294;
inline constexpr int kSetIncomplete = 295;  ///< after disc %1 of %2
inline constexpr int kVerifyingStopped = 243;
inline constexpr int kUnpluggedUnverified = 377;
inline constexpr int kCopyStopped = 245;  ///< %1: the folder
inline constexpr int kBdReNotVerified = 244;
inline constexpr int kRestIsSaved = 204;
inline constexpr int kAskLeaveOut = 300;
inline constexpr int kAskLeaveOutOne = 389;
inline constexpr int kSourceIs = 407;     ///< %1: the folder
inline constexpr int kOnlyKinds = 458;    ///< %1: their names
inline constexpr int kOnlyChanges = 459;  ///< %1: since when
inline constexpr int kCopyIsIn = 208;     ///< %1: the folder
inline constexpr int kOtherDiskUnfinished = 473;
inline constexpr int kAllKept = 361;
inline constexpr int kReasonKept = 209;
inline constexpr int kReasonInTheWay = 447;
inline constexpr int kReasonUnreadable = 210;
inline constexpr int kReasonName = 298;
inline constexpr int kReasonChanged = 253;
inline constexpr int kReasonGone = 330;
inline constexpr int kReasonNotFound = 382;
inline constexpr int kReasonSilent = 467;
inline constexpr int kReasonTakenOut = 436;
inline constexpr int kReasonReplaced = 451;
inline constexpr int kReasonHasNews = 452;
// Of a disc that is continued, and has earlier copies
inline constexpr int kAskLeaveAsTheyAre = 445;
inline constexpr int kAskLeaveAsItIs = 446;
inline constexpr int kStaysOne = 385;   ///< %1: its name
inline constexpr int kStaysMany = 415;  ///< %1: how many

// Failures
inline constexpr int kNoFiles = 54;
inline constexpr int kNothingSaved = 324;  ///< %1: the files, with the reasons
inline constexpr int kNotTheLoadedDisc = 308;
inline constexpr int kImageTakesNoMore = 371;  ///< %1: its name
inline constexpr int kVerifyFailed = 66;
inline constexpr int kDestinationFull = 68;      ///< %1: the folder
inline constexpr int kTakesNoFiles = 474;        ///< %1: the folder
inline constexpr int kNoRoomToBegin = 367;       ///< %1: the folder, %2: what is missing there
inline constexpr int kDestinationInTheWay = 69;  ///< %1: the product, %2: the destination
inline constexpr int kInsideSource = 81;
inline constexpr int kDoesNotFit = 88;  ///< %1: a size
inline constexpr int kDataProject = 93;
inline constexpr int kNoFileTypes = 1179;
inline constexpr int kScanFailed = 1180;         ///< %1: the folder
inline constexpr int kFailed = 212;              ///< %1: the destination
inline constexpr int kDestinationMissing = 213;  ///< %1: the folder
inline constexpr int kOnOtherDisk = 406;         ///< %1: the folder
inline constexpr int kSourceOnOtherDisk = 411;   ///< %1: the folder
inline constexpr int kAskDifferentDisk = 427;    ///< %1: the folder
inline constexpr int kDestinationGone = 328;     ///< %1: the folder
inline constexpr int kDestinationLost = 329;     ///< %1: the folder, in the middle of a backup
inline constexpr int kSourceGone = 299;          ///< %1: the folder
inline constexpr int kFolderSilent = 303;        ///< %1: the folder
inline constexpr int kWaitingBackups = 320;      ///< %1: their names
inline constexpr int kGoesOnAfterwards = 331;    ///< %1: the source
inline constexpr int kRecorderMissing = 292;
inline constexpr int kSourceUnreadable = 214;
inline constexpr int kSourceLost = 428;
// Where a disc was to be continued
inline constexpr int kAddingStopped = 325;
inline constexpr int kAddedUnreadable = 326;
inline constexpr int kAddedLost = 429;
inline constexpr int kEarlierFilesStay = 327;
inline constexpr int kNothingNew = 339;
inline constexpr int kNothingElseNew = 384;
inline constexpr int kNoRoomToAppend = 160;
inline constexpr int kFailedFile = 242;   ///< %1: its path
inline constexpr int kLostFile = 383;     ///< %1: its path
inline constexpr int kPathTooLong = 215;  ///< %1: the folder
inline constexpr int kOfSchedule = 217;   ///< %1: its name, %2: what is said
inline constexpr int kRootIsNoDestination = 218;
inline constexpr int kCopyIntoSource = 250;  ///< %1: the folder
// %1: the destination, %2: the other source
inline constexpr int kAskShareDestination = 241;
inline constexpr int kAskShareWithCopies = 375;
inline constexpr int kHoldsOtherCopies = 376;
// The same where it is what the folder %2 held before
inline constexpr int kAskShareRefilled = 478;
inline constexpr int kRefilled = 479;
/// In the place of that source, if it had the path of this one on another disk
inline constexpr int kNamesake = 433;

// The buttons of questions
inline constexpr int kVerbReadHelp = 270;
inline constexpr int kVerbClose = 271;
inline constexpr int kVerbCloseDisc = 272;
inline constexpr int kVerbDelete = 273;
inline constexpr int kVerbBackUpNow = 274;
inline constexpr int kVerbSkip = 275;
inline constexpr int kVerbFormat = 277;
inline constexpr int kVerbAppend = 278;
inline constexpr int kVerbNotNow = 279;

// The backup task's window
inline constexpr int kNoKindChecked = 441;
inline constexpr int kColumnKind = 116;
inline constexpr int kColumnExtensions = 117;
/// The user's own kinds of files, as a schedule keeps them and as the options have them now
inline constexpr int kSavedKinds = 378;
inline constexpr int kOfferedKinds = 379;
inline constexpr int kWillRecord = 220;
inline constexpr int kWillCopy = 221;
inline constexpr int kWillSaveSchedule = 442;
inline constexpr int kNoLongerThere = 399;
inline constexpr int kSourceDisconnected = 471;
inline constexpr int kSourceMissing = 472;
inline constexpr int kNeedsFolder = 386;
inline constexpr int kDateIsToCome = 408;
inline constexpr int kAutorunAction = 1194;
inline constexpr int kAskSkipVerify = 1188;

// Schedules
inline constexpr int kByHand = 125;
inline constexpr int kDaily = 126;
inline constexpr int kWeekly = 127;
inline constexpr int kEveryMinutes = 128;
inline constexpr int kOnlyWithFolder = 440;
inline constexpr int kColumnName = 129;
inline constexpr int kColumnOften = 232;
inline constexpr int kColumnMade = 130;
// How the last backup went: %1 is when it was made, %2 how many files it has left out, and %3 the
// day of %1, or its time if that is today, where the row has no room for both
inline constexpr int kNeverMade = 233;
inline constexpr int kLastMade = 235;
inline constexpr int kLastComplete = 236;
inline constexpr int kLastLacksOne = 237;
inline constexpr int kLastLacksMany = 238;
inline constexpr int kLastFailed = 239;
inline constexpr int kOnlyFailed = 246;
inline constexpr int kLastStopped = 463;
inline constexpr int kOnlyStopped = 464;
// The same once its folders or kinds of files are others than those of all its backups
inline constexpr int kUnmadeSinceChange = 468;
inline constexpr int kFailedSinceChange = 469;
inline constexpr int kStoppedSinceChange = 470;
inline constexpr int kBrokenOff = 358;
inline constexpr int kRunsNow = 425;
inline constexpr int kStepSoFar = 426;          ///< %1: what it does, %2: how many percent
inline constexpr int kAskDeleteSchedule = 147;  ///< %1: its name
inline constexpr int kAskRunSchedule = 148;     ///< %1: its name
inline constexpr int kAskDiscardChanges = 150;
// %1: a schedule that has failed
inline constexpr int kAskDiscardForFailed = 395;
inline constexpr int kAskOpenFailed = 409;
inline constexpr int kVerbOpen = 410;
inline constexpr int kAskSaveChanges = 321;  ///< %1: its name
/// What follows from that; %1: the new folder, %2: the one until now.
inline constexpr int kOtherSource = 336;
inline constexpr int kOtherDestination = 337;
inline constexpr int kOtherRepeat = 443;  ///< %1: as the list says it from now on, %2: until now
inline constexpr int kVerbSaveChanges = 322;
inline constexpr int kVerbOnlyOnce = 323;
inline constexpr int kAskFollowOptions = 400;  ///< %1: the schedule
/// What follows from that
inline constexpr int kOtherLayout = 401;
inline constexpr int kWillVerify = 402;
inline constexpr int kWontVerify = 403;
inline constexpr int kVerbFollowOptions = 404;
inline constexpr int kVerbKeepOptions = 405;
inline constexpr int kAskReplaceSchedule = 335;  ///< %1: its name
inline constexpr int kAskRename = 332;           ///< %1: the schedule, %2: its new name
inline constexpr int kVerbRename = 333;
inline constexpr int kVerbKeepBoth = 334;
inline constexpr int kNoScheduler = 158;
inline constexpr int kMinutesNeedFolder = 159;
inline constexpr int kScheduleNotStored = 222;
inline constexpr int kScheduleNotDeleted = 223;
// When one runs: %1 is its time of day, %2 its day of the week, %3 its minutes
inline constexpr int kAsksDaily = 226;
inline constexpr int kAsksWeekly = 227;
inline constexpr int kRunsEveryMinutes = 228;
inline constexpr int kRunsEachMinute = 374;
/// The first of seven.
inline constexpr int kOnSundays = 260;
// What a choice means; %1: the product
inline constexpr int kRunsByHand = 225;
inline constexpr int kAsksAtThisTime = 229;
inline constexpr int kMissedWaits = 224;
inline constexpr int kRunsByItself = 230;
inline constexpr int kGoesOnAsItWas = 381;  ///< %1: the schedule

}  // namespace tovan::ferrow::text
