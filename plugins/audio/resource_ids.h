/*
 * Names the numbers for the commands, strings, icons and dialogs of the audio plugin. Each
 * namespace counts for itself, so a number says nothing without its kind: 101 is a string as well
 * as a dialog, and 120 a string as well as an icon.
 */
#pragma once

namespace tovan::brantor {

/// What the buttons of the skin post.
namespace command {

inline constexpr int kBrowse = 2001;
inline constexpr int kNewProject = 2002;
inline constexpr int kRemove = 2003;
inline constexpr int kMoveUp = 2004;
inline constexpr int kMoveDown = 2005;
inline constexpr int kProperties = 2006;
inline constexpr int kSave = 2007;
inline constexpr int kEject = 2008;
inline constexpr int kSaveAsPlaylist = 2009;
inline constexpr int kCheckAll = 2012;
inline constexpr int kUncheckAll = 2013;

}  // namespace command

/// The strings of the language library.
namespace text {

inline constexpr int kTipSourceDrive = 100;
inline constexpr int kTipAddMusic = 101;
inline constexpr int kTipRemove = 102;
inline constexpr int kTipMoveUp = 103;
inline constexpr int kTipMoveDown = 104;
inline constexpr int kTipProperties = 105;
inline constexpr int kTipNewAudioCD = 107;
inline constexpr int kQualityLossless = 108;
// Takes the place of kQualityLossless for kinds without a bit rate when the source was made of
// finer sound; see EncoderSettings::qualityText().
inline constexpr int kQualityOfCd = 109;
// %1: the bit rate
inline constexpr int kQualityBest = 112;
// Serves two steps, the qualities 1 and 2, which the user can tell apart by the bit rate in the
// text.
inline constexpr int kQualityHigh = 113;
inline constexpr int kQualityNormal = 114;
inline constexpr int kQualityLow = 115;
inline constexpr int kAskReplace = 116;  ///< %1: the file
inline constexpr int kEncoderLink = 118;
inline constexpr int kTipNewJukebox = 119;
inline constexpr int kTipSaveAudioCD = 120;
inline constexpr int kTipSaveJukebox = 121;
inline constexpr int kTipSaveAsPlaylist = 122;
inline constexpr int kChooseMusicFolder = 123;
inline constexpr int kAmountDone = 124;      ///< %1 of %2 as sizes, %3 of %4 files
// The quality is itself one of the texts above, already filled in.
inline constexpr int kConvertStatus = 1144;  ///< %1: the track, %2: the format, %3: the quality
inline constexpr int kTrackTab = 1146;
// The numbers don't rise steadily here, so look through the whole list before adding one.
inline constexpr int kTracksTab = 1153;  ///< %1: how many
inline constexpr int kAlbumTab = 1147;
inline constexpr int kAddFiles = 1148;
inline constexpr int kAddFolder = 1149;
inline constexpr int kTipCheckAll = 1150;
inline constexpr int kTipUncheckAll = 1151;
inline constexpr int kTipReadDiscAgain = 1152;
inline constexpr int kNoWritableMedia = 1283;

}  // namespace text

namespace icon {

inline constexpr int kAudioFile = 120;
inline constexpr int kPlaying = 121;
inline constexpr int kFolder = 122;

}  // namespace icon

namespace dialog {

inline constexpr int kCDProperties = 101;
inline constexpr int kAudioCDOptions = 102;
inline constexpr int kNormalizeOptions = 103;
inline constexpr int kQuickFindOptions = 104;
inline constexpr int kEncoderOptions = 105;
inline constexpr int kTrackEdit = 106;
inline constexpr int kAlbumEdit = 107;

}  // namespace dialog
}  // namespace tovan::brantor
