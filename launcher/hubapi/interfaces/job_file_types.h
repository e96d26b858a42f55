/*
 * Names the kinds of job file and the keys for the texts and numbers in them, some per indexed
 * item and some for the job as a whole. Each enum counts on its own, so a bare 3 is a track title
 * in one and a disc title in another.
 */
#pragma once

#include "platform/base/types.h"

/// What the job files of older recording programs hold.
namespace tovan {

enum JobFileType : LONG {
    JFT_Unknown = 0,
    JFT_Bexo_CDAudioHDD = 1,
    JFT_Bexo_MP3AudioHDD = 2,
    JFT_Bexo_Data = 3,
    JFT_Bexo_Image = 4,
    JFT_Bexo_DataArchive = 5,
    JFT_Ulvar_Data = 6,
    JFT_Ulvar_Audio = 7,
    JFT_Ulvar_Image = 8,
    JFT_Ulvar_Copy = 9,
    JFT_Ulvar_Video = 10,
    JFT_Ulvar_Unsupported = 11,
};

// The JPN keys lie 4 above their plain ones, as 3 and 7 for the title.
enum IndexItemStringType : LONG {
    IIST_SourceFilePath = 1,
    IIST_MediaFilePath = 2,
    IIST_TrackTitle = 3,
    IIST_TrackComposer = 4,
    IIST_TrackPerformer = 5,
    IIST_TrackISRC = 6,
    IIST_TrackTitleJPN = 7,
    IIST_TrackComposerJPN = 8,
    IIST_TrackPerformerJPN = 9,
};

enum IndexItemLongType : LONG {
    /// In seconds; -1 when the job has no details of its tracks.
    IILT_TrackPreGap = 1,
};

// Here the JPN keys lie only 3 above, as 3 and 6 for the title, so no offset serves both enums.
enum ItemStringType : LONG {
    IST_VolumeLabel = 1,
    IST_BootablePath = 2,
    IST_DiscTitle = 3,
    IST_DiscComposer = 4,
    IST_DiscPerformer = 5,
    IST_DiscTitleJPN = 6,
    IST_DiscComposerJPN = 7,
    IST_DiscPerformerJPN = 8,
    IST_DiscUPC = 9,
    IST_ImagePath = 10,
};

enum ItemLongType : LONG {
    ILT_DiscBootable = 1,
};

}  // namespace tovan
