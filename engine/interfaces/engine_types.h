#pragma once

#include <type_traits>

#include "codec/encoder_choice.h"
#include "platform/base/flags.h"

/// The numbers that the disc engine and its clients exchange. Projects and settings hold many of
/// them.
namespace tovan {

// --- Drives and discs ---

/// How the recording library reaches the drives.
enum QvDriverType : LONG {
    PDT_Unknown = 0,
    PDT_QvHelp = 2,
    PDT_ASPI = 3,
    PDT_SPTI = 86,
    PDT_IMAPI2 = 92,
};

enum DriveDescriptionType : LONG {
    DDT_Default = 0,
    DDT_TypeOnly = 1,
    DDT_VendorModel = 2,
    DDT_ModelOnly = 3,
};

enum DefaultMediaSizeType : LONG {
    DMST_CD_KB = 1,
    /// In seconds.
    DMST_CD_Time = 2,
    DMST_DVD_KB = 3,
    DMST_DVD9_KB = 4,
    DMST_BD_KB = 5,
    DMST_HD_KB = 6,
};

enum DisplayMediaSpeedsType : LONG { DST_CD = 1, DST_DVD = 2, DST_BD = 3, DST_HD = 4 };

enum TrayStateType : LONG { TST_Unknown = 1, TST_Closed = 2, TST_Open = 3 };

/// What to find out about a disc.
enum DiscInfoType : DWORD {
    /// What is known already, if the disc has been read.
    DIT_Normal = 0,
    DIT_ReadTrackInfo = 1,
    DIT_ReadPregap = 2,
    DIT_ReadNow = 4,
    /// Also its titles, from the network.
    DIT_Lookup = 8,
};
template <>
inline constexpr bool isFlags<DiscInfoType> = true;

enum MediaLogicalType : LONG {
    MLT_NoMedia = 0,
    MLT_Blank = 1,
    MLT_None = 2,
    MLT_Data = 3,
    MLT_DataAppendable = 4,
    MLT_Audio = 5,
    MLT_CDExtra = 6,
    MLT_MixedMode = 7,
    MLT_VideoCD = 8,
    MLT_DVDVideo = 9,
    MLT_Packet = 10,
    MLT_Backup = 11,
    MLT_Other = 19,
    /// Takes files like any other drive.
    MLT_ZelWritable = 22,
};

enum MediaPhysicalType : DWORD {
    MPT_None = 0,
    MPT_CDR = 0x2,
    MPT_CDRW = 0x4,
    MPT_DVDMR = 0x200,
    MPT_DVDMRW = 0x400,
    MPT_DVDPR = 0x800,
    MPT_DVDPRW = 0x1000,
    MPT_DVDPR9 = 0x2000,
    MPT_DVDRAM = 0x4000,
    MPT_DVDR9 = 0x8000,
    MPT_BDRE = 0x10000,
    MPT_BDR = 0x20000,
    MPT_BD = 0x40000,
    MPT_BDROM = 0x80000,
    MPT_HDR = 0x200000,
    MPT_HDROM = 0x400000,
};
template <>
inline constexpr bool isFlags<MediaPhysicalType> = true;

/// What a disc must be, all of it. The values for Blu-ray discs differ between the engines and
/// stand with them.
enum NeedMediaType : DWORD {
    NMT_CD = 0x1,
    NMT_DVD = 0x2,
    /// Any kind.
    NMT_DISC = 0x4,
    NMT_DVDR = 0x8,
    NMT_DVDPR = 0x10,
    NMT_DVDAO = 0x20,
    NMT_BLANK = 0x40,
    NMT_APPEND = 0x80,
    NMT_ERASABLE = 0x100,
    /// Leave an open tray open.
    NMT_NOCLOSE = 0x400,
    NMT_AUDIO = 0x800,
    NMT_FINALIZABLE = 0x1000,
    NMT_RW = 0x2000,
    NMT_AO = 0x4000,
    NMT_NONBLANK = 0x8000,
    NMT_DVD9 = 0x10000,
    NMT_SINGLELAYER = 0x20000,
    NMT_DVDPlus = 0x40000,
    NMT_DVDMinus = 0x80000,
    NMT_HDR = 0x2000000,
    NMT_HD = 0x4000000,
};
template <>
inline constexpr bool isFlags<NeedMediaType> = true;

enum TrackType : LONG { TT_Audio = 0, TT_Data = 1 };

// --- Files ---

enum FileAttributeType : DWORD {
    FAT_Directory = 1,
    /// Recorded by an earlier session.
    FAT_OnDisc = 2,
    /// Has no file on the computer.
    FAT_Virtual = 128,
};
template <>
inline constexpr bool isFlags<FileAttributeType> = true;

/// The answer to a question whether something shall be replaced.
enum ReplaceResultType : LONG { RRT_Yes = 1, RRT_YesToAll = 2, RRT_No = 3, RRT_Cancel = 4 };

/// What is wrong with a file that shall be recorded.
enum FileErrorType : LONG {
    FET_BusyFile = 1,
    FET_MissingFile = 2,
    FET_InvalidFileName = 3,
    FET_FileNameTooLong = 4,
    /// For the file system of the disc.
    FET_FileTooLarge = 5,
    /// While it was recorded.
    FET_ChangedFile = 6,
    FET_FileTooLargeForDisc = 20,
    /// What was on it is not gone for good.
    FET_DiskNotConnected = 21,
    /// Its user may have taken it out of the project before.
    FET_TakenOut = 22,
    /// It is mounted, but keeps whoever looks there waiting.
    FET_DiskSilent = 23,
    /// Something else has its name by now.
    FET_Replaced = 24,
    /// Of a folder that its user has taken out of the project: something has come into it since.
    FET_TakenOutHasNews = 25,
    FET_BadAudioFile = 30,
    FET_ProtectedAudioFile = 31,
    FET_NoAudioFile = 32,
    FET_DamagedAudioFile = 33,
};

// --- Tasks ---

/// What a task does with a disc; several are done one after the other.
enum StartDiscTaskType : DWORD {
    SDTT_None = 0,
    SDTT_Read = 1,
    SDTT_Write = 2,
    SDTT_Test = 4,
    SDTT_VerifyDataOnly = 8,
};
template <>
inline constexpr bool isFlags<StartDiscTaskType> = true;

/// What a job is at, as the Phase of a task's progress tells it.
enum class JobPhase : LONG {
    none = 0,
    leadIn = 5,
    writing = 6,
    leadOut = 7,
    erasing = 11,
    /// For another drive to finish, since only one writes or erases at a time.
    waiting = 12,
    /// For a drive that does not go on.
    stalled = 13,
    /// The recording has broken off, and its disc is made blank again.
    withdrawing = 14,
};

enum ToolTaskType : LONG {
    TTT_None = 0,
    TTT_QuickErase = 1,
    TTT_FullErase = 2,
    TTT_Finalize = 3,
    TTT_MediaTest = 4,
};

/// How well a disc can be written, as far as a test tells.
enum MediaTestResult : LONG { MTR_Unknown = 0, MTR_Good = 2, MTR_Slow = 3, MTR_Bad = 4 };

enum FileSystemTypeQv : DWORD {
    FST_ISO9660L3 = 2,
    FST_ISO9660L2Relaxed = 4,
    FST_UDF102 = 8,
    FST_UDF250 = 128,
    FST_UDF260 = 256,
    FST_Joliet = 1024,
};
template <>
inline constexpr bool isFlags<FileSystemTypeQv> = true;

enum RecordModeType : DWORD {
    RMT_Mode1 = 1,
    RMT_Mode2XA = 2,
    RMT_DiscAtOnce = 4,
    RMT_TrackAtOnce = 8,
    RMT_OpenDisc = 16,
    RMT_CloseDisc = 32,
};
template <>
inline constexpr bool isFlags<RecordModeType> = true;

enum BootImageType : LONG {
    BIT_None = 0,
    BIT_Floppy144 = 2,
    BIT_Floppy288 = 4,
    BIT_HardDrive = 8,
    BIT_NoEmulation = 16,
};

enum FileImageType : LONG { FIT_Invalid = 0, FIT_GI = 1, FIT_ISO = 2, FIT_BinCue = 4 };

/// Where files that a scan has found stand on the disc.
enum ScanFlagType : DWORD {
    SFT_FoldersByCategory = 0,
    SFT_KeepPathStructure = 16,
    SFT_CopyStructureFromSource = 32,
};
template <>
inline constexpr bool isFlags<ScanFlagType> = true;

enum AudioFileType : LONG {
    AFT_Unknown = 0,
    AFT_MP3 = 3,
    AFT_WAV = 4,
    AFT_WMA = 5,
    AFT_M4A = 8,
    AFT_OGG = 12,
    AFT_AAC = 13,
    AFT_AC3 = 14,
    AFT_FLAC = 15,
};

enum TrackTagType : LONG {
    TTG_Title = 1,
    TTG_Artist = 2,
    TTG_Album = 3,
    TTG_Genre = 4,
    TTG_Year = 5
};

/// The one choice that Quillet offers for a track that is saved to a file.
enum ExtractType : LONG {
    ET_Wav = 1,
    ET_Mp3_96 = 2,
    ET_Mp3_128 = 3,
    ET_Mp3_192 = 4,
    ET_Mp3_256 = 5,
    ET_Mp3_320 = 6,
    ET_Mp3_VBR_Poor = 7,
    ET_Mp3_VBR_Good = 8,
    ET_Mp3_VBR_Better = 9,
    ET_Mp3_VBR_Best = 10,
    ET_Mp3_VBR_Perfect = 11,
};

}  // namespace tovan
