/*
 * Holds the numbers by which code and resources refer to the same thing: commands posted by the
 * skin, strings of the language library and the dialog of the option page. plugin.cpp ties
 * commands and many of the strings to the names used in the skin, and the option page takes its
 * language names from here. A number has to agree with its resource, so the two must be changed
 * together. Being constexpr, the numbers can stand in constant tables such as kStrings.
 */
#pragma once

namespace tovan::caddeck {

/// What the controls of the skin post.
namespace command {

// Posted by the browse buttons of both the burn page and the save page.
inline constexpr int kBrowse = 2001;
// Shared by the source tray of the exact copy page and the eject button of the save page.
inline constexpr int kSourceTray = 2002;
inline constexpr int kDestinationTray = 2003;
// Its button carries the tip kTipStartOver.
inline constexpr int kNewProject = 2004;
inline constexpr int kChooseScript = 2005;
inline constexpr int kSourceDrive = 2007;

}  // namespace command

/// The strings of the language library.
namespace text {

inline constexpr int kCopy = 154;
// The exact copy task has five strings: this one, the long name, the description, the menu text
// and the mini form. The burn and save tasks have the first four kinds.
inline constexpr int kExactCopy = 155;
inline constexpr int kBurnImage = 156;
inline constexpr int kSaveImage = 157;
inline constexpr int kExactCopyDescription = 158;
inline constexpr int kBurnImageDescription = 159;
inline constexpr int kSaveImageDescription = 160;
inline constexpr int kDefaultImageName = 161;
inline constexpr int kSaveImageStep1 = 162;
inline constexpr int kSaveImageStep2 = 163;
inline constexpr int kSaveImageStep3 = 164;
inline constexpr int kFilterGi = 165;
inline constexpr int kFilterIso = 166;
// Where a note names %1, the caller has to supply that value before the text is shown.
inline constexpr int kFolderUnusable = 167;  ///< %1: the product
inline constexpr int kUnknownContent = 168;
inline constexpr int kProtectedDisc = 169;
inline constexpr int kIsoHoldsNoSound = 170;
inline constexpr int kNoRoomForImage = 171;  ///< %1: its size
inline constexpr int kReadsNoDvd = 172;
inline constexpr int kDiskFull = 173;            ///< %1: the size of the image
inline constexpr int kOriginalUnreadable = 174;  ///< %1: keptOriginal()
inline constexpr int kImageSaved = 175;          ///< %1: its path
inline constexpr int kBurnImageStep1 = 176;
inline constexpr int kBurnImageStep2 = 177;
inline constexpr int kBurnImageStep3 = 178;
// Tip of the list of images, whereas kTipChooseImage belongs to the browse button beside it.
inline constexpr int kChooseImageHint = 179;
inline constexpr int kChooseImageTitle = 180;
inline constexpr int kDiscImages = 181;
inline constexpr int kWritesNoDvd = 182;
inline constexpr int kDiscTooSmallFor = 184;  ///< %1: the size of the image
inline constexpr int kDiscCannotTakeCopy = 185;
inline constexpr int kReading = 188;
inline constexpr int kRecording = 189;
inline constexpr int kExactCopyMenu = 191;
inline constexpr int kSaveImageMenu = 192;
inline constexpr int kBurnImageMenu = 193;
// The language names, from here to kDefaultLanguage, appear in the program's own language: in
// German, kFrench reads "Französisch". Their order in the list comes from kLanguages, which puts
// kDefaultLanguage first although its number is the highest of them.
inline constexpr int kEnglish = 194;
inline constexpr int kFrench = 195;
inline constexpr int kSpanish = 196;
inline constexpr int kItalian = 197;
inline constexpr int kGerman = 198;
inline constexpr int kJapanese = 199;
inline constexpr int kChinese = 200;
inline constexpr int kDefaultLanguage = 201;
inline constexpr int kNoImageChosen = 203;
inline constexpr int kExactCopyLong = 204;
inline constexpr int kSaveImageLong = 205;
inline constexpr int kBurnImageLong = 206;
inline constexpr int kScripts = 207;
inline constexpr int kChooseScriptTitle = 208;
inline constexpr int kScriptFilter = 209;  ///< %1: the product
inline constexpr int kRecordingAndVerifying = 210;
inline constexpr int kVerifying = 211;
inline constexpr int kWritesNoTwoLayers = 220;
inline constexpr int kDiscSmallerThanOriginal = 221;
inline constexpr int kOriginalRead = 222;
inline constexpr int kTipImagePath = 223;
inline constexpr int kVideoDiscTitle = 224;
inline constexpr int kNoTemporaryFile = 225;
inline constexpr int kImageTooLarge = 226;    ///< %1: its size
inline constexpr int kTargetSilent = 227;     ///< %1: the image
inline constexpr int kStagedImageLost = 228;  ///< %1: keptOriginal()
/// %1: the size needed, %2: what is missing, %3: the folder
inline constexpr int kNoRoomForNewImage = 229;
inline constexpr int kCopyStep1 = 500;
inline constexpr int kCopyStep2 = 501;
// The skin knows it as IDS_COPY_STEP2A, next to IDS_COPY_STEP2 for kCopyStep2.
inline constexpr int kCopyStep2OneDrive = 502;  ///< %1: the product
inline constexpr int kNewImage = 506;           ///< %1: its folder
inline constexpr int kCopyStep3 = 503;
inline constexpr int kAskReadTwoLayers = 504;
inline constexpr int kNeedsTwoLayerRecorder = 505;
// The same number as the control CopyOptionPage::kRaw, without conflict: string numbers and
// control ids are looked up separately.
inline constexpr int kTipSaveAs = 1139;
// Used twice, as the tip of the burn page's browse button and as the string IDS_MINI_CHOOSEIMAGE.
inline constexpr int kTipChooseImage = 1140;
inline constexpr int kCannotCopyHere = 1141;
inline constexpr int kTipDrive = 1142;
// This and kOpenTray are registered as strings by name, not in kToolTips, where a control has one
// fixed tip.
inline constexpr int kCloseTray = 1144;
inline constexpr int kOpenTray = 1145;
inline constexpr int kSource = 1147;
inline constexpr int kSourceAndDestination = 1148;
inline constexpr int kDestination = 1149;
// Registered as IDS_EXACTCOPY, without the TASK that marks the name of kExactCopy.
inline constexpr int kExactCopyMini = 1153;
inline constexpr int kTipStartOver = 1154;
inline constexpr int kWritesNoBluRay = 1155;
inline constexpr int kWritesNoCd = 1156;
inline constexpr int kVerifyFailed = 1157;  ///< %1: keptOriginal()
inline constexpr int kDiscTooSmall = 1158;
inline constexpr int kRefusesTwoLayers = 1160;
inline constexpr int kWritesNoHdDvd = 1161;
inline constexpr int kOriginalIsBlank = 1200;
inline constexpr int kVerified = 1201;
inline constexpr int kInsertOriginal = 1202;
inline constexpr int kChooseOriginal = 1203;
inline constexpr int kWillCopyDirectly = 1204;
inline constexpr int kWillCopyStaged = 1205;
inline constexpr int kWillRecord = 1206;  ///< %1: a size
inline constexpr int kWillSave = 1207;    ///< %1: "GI" or "ISO"
inline constexpr int kTrackCount = 1209;  ///< %1: more than one
inline constexpr int kIsoNote = 1210;
// The numbers are not in order here: 1222 stands before 1212 and 1211. Two constants with the same
// number would still compile, so search the whole list before giving out a new one.
inline constexpr int kOnlyGiNote = 1222;
inline constexpr int kNoNewImage = 1212;
inline constexpr int kWillCopyImage = 1211;
inline constexpr int kIsoCannotHoldDisc = 1213;
inline constexpr int kNotVerified = 1214;
inline constexpr int kSessionsJoined = 1215;
inline constexpr int kLayoutNotWritable = 1217;
inline constexpr int kNewDiscIncomplete = 1218;
inline constexpr int kInsertDiscForCopy = 1219;
inline constexpr int kChooseOtherImage = 1220;
inline constexpr int kMayBeReadOriginal = 1221;
inline constexpr int kAskReadIncomplete = 1224;
inline constexpr int kIncompleteLikeOriginal = 1225;
inline constexpr int kOriginalNotClosed = 1226;
inline constexpr int kTooLargeForImage = 1228;
inline constexpr int kOnlyAsGi = 1229;
inline constexpr int kOriginalSwapped = 1232;
inline constexpr int kGoneUnverified = 1233;
inline constexpr int kOriginalUnplugged = 1234;  ///< %1: keptOriginal()
inline constexpr int kOriginalUnchanged = 1235;
inline constexpr int kNewDiscBlank = 1236;
inline constexpr int kMayBeUnreadOriginal = 1237;
inline constexpr int kInsertSameOriginal = 1238;
inline constexpr int kDamagedLikeOriginal = 1239;

}  // namespace text

namespace dialog {

// Equal to text::kReading, which does no harm, as dialogs and strings are different kinds of
// resource with separate numbering.
inline constexpr int kCopyOptions = 188;

}  // namespace dialog
}  // namespace tovan::caddeck
