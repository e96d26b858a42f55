#pragma once

#include "launcher/hubapi/interfaces/hub_strings.h"

/// The texts of the language library, launcher/language. Those that skins can name have their names
/// in suite_ids.cpp.
namespace tovan::launcher::text {

// What the launcher shares with its plug-ins is text::k... here as well.
using namespace hub_text;

// The frame and its menu
inline constexpr int kMenuViewHidePane = 169;
inline constexpr int kMenuViewShowPane = 170;
inline constexpr int kUnnamedProject = 1308;  ///< %1: its task
inline constexpr int kOptions = 1317;
inline constexpr int kTipOptions = 1132;  ///< %1: the product
inline constexpr int kTipHelp = 1133;
inline constexpr int kTipTutorial = 1266;
inline constexpr int kTipSwitchToMini = 1292;
inline constexpr int kTipSwitchToFull = 1296;
inline constexpr int kTipMinimize = 1294;
inline constexpr int kTipMaximize = 1334;
inline constexpr int kTipRestore = 1333;
inline constexpr int kTipClose = 1295;
inline constexpr int kTipZemboLogo = 1365;

// Why the program cannot start or stop
inline constexpr int kEngineFailed = 1119;        ///< %1 and %2: the product
inline constexpr int kEngineRefusedStart = 1307;  ///< %1: the product
inline constexpr int kTooManyTasks = 1140;
inline constexpr int kDriveAddedWhileBusy = 1218;
inline constexpr int kSuspendRefused = 1225;  ///< %1: the product
inline constexpr int kLogOffRefused = 1241;
inline constexpr int kCloseRefused = 40037;  ///< %1: the product

// Buttons
inline constexpr int kButtonCancel = 1041;
inline constexpr int kButtonDone = 1043;
inline constexpr int kButtonDiscLabeler = 1044;
inline constexpr int kButtonMakeAnother = 1045;
inline constexpr int kButtonExplain = 1049;
inline constexpr int kButtonOpen = 1122;
inline constexpr int kButtonRetry = 1064;
inline constexpr int kButtonBrowse = 1071;
inline constexpr int kButtonNewProject = 1136;
inline constexpr int kDontShowAgain = 1067;

// Categories and the task list
inline constexpr int kCategoryHome = 1053;
inline constexpr int kCategoryAudio = 1139;
inline constexpr int kCategoryData = 1143;
inline constexpr int kCategoryCopy = 1068;
inline constexpr int kCategoryBackup = 1144;
inline constexpr int kCategoryPhoto = 1222;
inline constexpr int kCategoryVideo = 1070;
inline constexpr int kCategoryTools = 1069;
inline constexpr int kTipCategoryHome = 1178;
inline constexpr int kTipCategoryAudio = 1174;
inline constexpr int kTipCategoryData = 1175;
inline constexpr int kTipCategoryCopy = 1173;
inline constexpr int kTipCategoryBackup = 1176;
inline constexpr int kTipCategoryPhoto = 1316;
inline constexpr int kTipCategoryVideo = 1172;
inline constexpr int kTipCategoryTools = 1177;
inline constexpr int kGuideTitle = 1052;  ///< %1: the category
inline constexpr int kTipMoreCategories = 40016;
inline constexpr int kMoreCategories = 40017;

// Home and the other pages
inline constexpr int kWelcome = 40022;
inline constexpr int kApplicationsTask = 40023;
inline constexpr int kResourcesTask = 40024;
inline constexpr int kApplicationsTitle = 40025;
inline constexpr int kApplicationsGroup = 40029;
inline constexpr int kUtilitiesGroup = 40028;
inline constexpr int kGettingStarted = 1055;
inline constexpr int kGettingStartedStep1 = 1057;
inline constexpr int kGettingStartedStep2 = 1079;
inline constexpr int kGettingStartedStep3 = 1080;
inline constexpr int kQuickLinks = 1056;
inline constexpr int kQuickStart = 1267;
inline constexpr int kTipsTitle = 1058;
inline constexpr int kTipBack = 1141;
inline constexpr int kTipForward = 1142;
inline constexpr int kTipHome = 1268;
inline constexpr int kLoading = 1230;  ///< The program adds the dots.

// Projects
inline constexpr int kOpenProjectTitle = 1121;
inline constexpr int kFilterKnownFiles = 1299;
inline constexpr int kFilterProjects = 1123;
inline constexpr int kAskSaveProject = 1216;  ///< %1: its file, or the task
inline constexpr int kTaskIsRunning = 1219;   ///< %1: the file, %2: the task
inline constexpr int kForTasks = 42123;       ///< %1: a file that is no project
inline constexpr int kNotAProject = 1244;     ///< %1: the file, %2: the product

// The destination bar
inline constexpr int kDestinationSelection = 1051;
inline constexpr int kAreaProgress = 1061;
inline constexpr int kAreaPlayback = 1263;
inline constexpr int kTipEjectTray = 1134;
inline constexpr int kNoRecorder = 1120;
inline constexpr int kUnpluggedDrive = 42000;  ///< %1: its name
inline constexpr int kFixedDrive = 1107;       ///< %1: "C:"
/// The destination box calls removable drives so, too.
inline constexpr int kNetworkDrive = 1193;
inline constexpr int kRemovableDrive = 1305;
inline constexpr int kClickActionButton = 1138;
inline constexpr int kCancelAction = 1110;
inline constexpr int kCannotCancel = 1164;
inline constexpr int kDriveUsedByTask = 1221;       ///< %1: its name
inline constexpr int kDriveKeptByQuestion = 41894;  ///< %1: its name
inline constexpr int kDiscAwaited = 42116;          ///< %1: the name of who is to read it
inline constexpr int kDriveBusy = 1315;

// What is in the drive
inline constexpr int kReadingDisc = 40021;
inline constexpr int kDiscClosed = 1126;
inline constexpr int kDiscAppendable = 1094;
inline constexpr int kUsedForGood = 41968;  ///< %1: a size

// How much fits
inline constexpr int kInsertDisc = 1030;
inline constexpr int kSpaceHeading = 1104;
inline constexpr int kSpaceFree = 1097;      ///< %1: a size or a duration
inline constexpr int kSpaceExceeded = 1105;  ///< %1: a size or a duration
inline constexpr int kSpaceTotal = 1106;
inline constexpr int kCdsNeeded = 1101;
inline constexpr int kDvdsNeeded = 1102;
inline constexpr int kDoubleLayerDvdsNeeded = 1103;
inline constexpr int kBdsNeeded = 1346;
inline constexpr int kHdDvdsNeeded = 1366;

// Kinds of recordable media
inline constexpr int kMediumNone = 1283;

// Asking for a disc; %1 is the drive, unless a comment says otherwise
inline constexpr int kInsertBlankCd = 1032;
inline constexpr int kInsertBlankDvd = 1033;
inline constexpr int kInsertBlankDisc = 1034;
inline constexpr int kInsertDoubleLayer = 1198;
inline constexpr int kInsertDoubleLayerPlus = 1312;
inline constexpr int kInsertDoubleLayerMinus = 1313;
inline constexpr int kInsertWriteOnce = 1335;  ///< %1: the kind, %2: the drive
inline constexpr int kInsertErasable = 1037;
inline constexpr int kInsertOpenDisc = 1038;
inline constexpr int kInsertOpenDiscOrBd = 1361;
inline constexpr int kInsertOpenDiscOrHd = 1369;
inline constexpr int kInsertOpenDiscOrBdOrHd = 1371;
inline constexpr int kInsertRecordedDisc = 1074;
inline constexpr int kInsertSourceDisc = 1075;
inline constexpr int kDriveRecords = 1338;  ///< %1: the kinds
inline constexpr int kNoteNoDiscFound = 1363;

// Progress
inline constexpr int kWorking = 1062;        ///< The program adds the dots.
inline constexpr int kCancelling = 1112;     ///< The program adds the dots.
inline constexpr int kAwaitsAnswer = 42120;  ///< The program adds the dots.

// When a task is complete
inline constexpr int kTaskComplete = 1116;  ///< %1: the task
inline constexpr int kMiniComplete = 1248;
inline constexpr int kDoneText = 1114;
inline constexpr int kMakeAnotherText = 1246;
inline constexpr int kMakeLabel = 1115;  ///< %1: the brand

// When a task fails
inline constexpr int kShowDetails = 1065;
inline constexpr int kHideDetails = 1066;
inline constexpr int kButtonRetryText = 1117;
inline constexpr int kButtonCancelText = 1118;
inline constexpr int kButtonBack = 41645;
inline constexpr int kFailedPreparing = 42010;
inline constexpr int kFailedErasing = 42011;
inline constexpr int kFailedReading = 42012;
inline constexpr int kFailedWriting = 42013;
inline constexpr int kFailedClosing = 42014;
inline constexpr int kFailedVerifying = 42015;
inline constexpr int kFailureReason = 42016;     ///< %1: one of the reasons
inline constexpr int kFailureDrive = 42017;      ///< %1: its name
inline constexpr int kFailureFile = 42018;       ///< %1: its path
inline constexpr int kFailureBlock = 42019;      ///< %1: its number, %2: how many there are
inline constexpr int kFailureFolder = 42020;     ///< %1: its path
inline constexpr int kFailureTechnical = 42021;  ///< %1: in English
inline constexpr int kFailureReasons = 42030;    ///< and on, in the order of failure_details.cpp

// What is wrong with a file
inline constexpr int kColumnFile = 1188;
inline constexpr int kColumnReason = 1189;

// Names for what has none, and labels
inline constexpr int kUnknownAlbum = 1204;
inline constexpr int kUnknownGenre = 1205;

// The file view
inline constexpr int kColumnName = 1145;
inline constexpr int kColumnPath = 1146;
inline constexpr int kColumnSize = 1147;
inline constexpr int kColumnType = 1148;
inline constexpr int kColumnModified = 1149;
inline constexpr int kTipFolderBack = 1150;
inline constexpr int kTipFolderUp = 1155;
inline constexpr int kMenuOpenFolder = 1158;
inline constexpr int kMenuAddFiles = 40034;
inline constexpr int kMenuAddFolder = 40035;
inline constexpr int kMenuNewFolder = 1154;
inline constexpr int kMenuRemove = 1151;
inline constexpr int kMenuRename = 1160;
inline constexpr int kMenuPaste = 1161;
inline constexpr int kAddFilesTitle = 40038;
inline constexpr int kAddFolderTitle = 40036;
inline constexpr int kFileViewFileOfType = 1152;  ///< %1: the extension
inline constexpr int kAlreadyOnDisc = 1156;
inline constexpr int kBootImageName = 1179;
inline constexpr int kBootImageType = 1180;
inline constexpr int kNameEmpty = 1224;
inline constexpr int kNameTaken = 1223;  ///< %1: the old name
inline constexpr int kRemoveTitle = 1184;
inline constexpr int kAskRemove = 1191;
inline constexpr int kReplaceFileTitle = 1169;
inline constexpr int kAskReplaceFile = 1168;
inline constexpr int kMergeFolderTitle = 1195;
inline constexpr int kAskMergeFolder = 1194;
inline constexpr int kButtonMerge = 41112;
inline constexpr int kButtonMergeAll = 41113;
inline constexpr int kButtonLeaveOut = 41125;
inline constexpr int kNameClashTitle = 1171;
inline constexpr int kNameClash = 1170;

// The audio finder
inline constexpr int kQuickFind = 1088;
inline constexpr int kTipQuickFindExpand = 40014;
inline constexpr int kTipQuickFindCondense = 40015;
inline constexpr int kButtonQuickFindAdd = 1127;
inline constexpr int kTipQuickFindAddMusic = 1233;
inline constexpr int kTipQuickFindPreview = 1236;
inline constexpr int kButtonQuickFindScan = 1128;
inline constexpr int kTipQuickFindScan = 1235;
inline constexpr int kButtonRefreshLibrary = 1331;
inline constexpr int kTipRefreshLibrary = 1332;
inline constexpr int kAskFirstScan = 1227;
inline constexpr int kAskFirstLibraryScan = 40041;
inline constexpr int kInsertAudioCd = 1031;
inline constexpr int kDiscWithoutMusic = 41833;
inline constexpr int kImageWithoutMusic = 41849;  ///< %1: its name
inline constexpr int kFinderEmpty = 1200;
inline constexpr int kLibraryEmpty = 1337;
inline constexpr int kFinderLoading = 1201;
inline constexpr int kColumnLength = 1199;
inline constexpr int kMenuAddToProject = 1207;
inline constexpr int kMenuPlay = 1208;
inline constexpr int kTipFinderLocation = 1234;
inline constexpr int kLocationAllFiles = 1213;
inline constexpr int kLocationArtists = 1210;
inline constexpr int kLocationAlbums = 1209;
inline constexpr int kLocationGenres = 1211;
inline constexpr int kLocationPlaylists = 1212;
inline constexpr int kLocationDrive = 1214;     ///< %1: "(D:)"
inline constexpr int kFinderFileOfType = 1303;  ///< %1: the extension

// The player
inline constexpr int kTipPlay = 1250;
inline constexpr int kTipPause = 1258;
inline constexpr int kTipStop = 1257;
inline constexpr int kTipPrevious = 1255;
inline constexpr int kTipNext = 1256;
inline constexpr int kTipMute = 1252;
inline constexpr int kTipUnmute = 1304;
inline constexpr int kTipVolume = 1254;
inline constexpr int kNowPlaying = 1286;
inline constexpr int kNothingPlaying = 1249;
inline constexpr int kPlayerTitle = 1287;
inline constexpr int kPlayerAlbum = 1288;
inline constexpr int kPlayerArtist = 1289;
inline constexpr int kPlayerElapsed = 1290;
inline constexpr int kFilterMusic = 1306;          ///< A description, followed by kPatternAllFiles.
inline constexpr int kCannotPlay = 1262;           ///< %1: the file or track
inline constexpr int kCannotPlayProtected = 1302;  ///< %1: the same
inline constexpr int kFileNotFound = 1269;         ///< %1: the file
inline constexpr int kNoProgramForFile = 1228;

// The small window
inline constexpr int kTipChooseTask = 1260;
inline constexpr int kStillRunning = 41646;    ///< %1: the task
inline constexpr int kSeveralRunning = 41647;  ///< %1: one of them, %2: how many others
inline constexpr int kTipMiniTaskSelectBack = 1293;
inline constexpr int kTipMiniPlayer = 1259;
inline constexpr int kTipMiniOpenMusic = 1253;

// Disc lookup
inline constexpr int kAskSubmitDisc = 1311;
inline constexpr int kColumnTrackTitle = 1309;
inline constexpr int kColumnTrackArtist = 1310;

// Erasing
inline constexpr int kDiscNamed = 41837;     ///< %1: its name
inline constexpr int kSessionCount = 41838;  ///< %1: more than one
inline constexpr int kEraseRefused = 41841;
inline constexpr int kEraseOverdue = 41842;

// The media test
inline constexpr int kMediaTestNoDisc = 1347;
inline constexpr int kMediaTestDiscFull = 1348;
inline constexpr int kMediaTestRunning = 1355;
inline constexpr int kMediaTestGood = 1350;
inline constexpr int kMediaTestSlow = 1351;
inline constexpr int kMediaTestBad = 1352;
inline constexpr int kMediaTestUnknown = 1353;
inline constexpr int kMediaTestAdvice = 1356;
inline constexpr int kMediaTestFailed = 1354;
inline constexpr int kMediaTestStopping = 41877;
inline constexpr int kMediaTestStopped = 41878;

// About
inline constexpr int kAboutTitle = 1089;
inline constexpr int kCreditsTitle = 1339;
inline constexpr int kAboutComponent = 1096;
inline constexpr int kAboutVersion = 1124;
inline constexpr int kAboutBuild = 1125;
inline constexpr int kAboutRights = 1130;

}  // namespace tovan::launcher::text
