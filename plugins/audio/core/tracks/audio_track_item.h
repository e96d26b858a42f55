#pragma once

#include <optional>

#include "platform/system/folders.h"
#include "plugins/audio/core/tracks/cd_text.h"
#include "plugins/audio/settings/encoder_settings.h"

namespace tovan::brantor {

/// What tells one disc from the next, however much they look alike.
struct DiscIdentity {
    /// Of a simulated drive, and when that was written; nothing while its disk is late to tell.
    std::u16string image;
    std::optional<FILETIME> lastWrite;
    /// In blocks.
    std::vector<LONG> trackLengths;

    /// Whether they differ in anything that is known of both.
    bool isOther(const DiscIdentity& disc) const {
        const bool isWrittenAnew = lastWrite && disc.lastWrite && lastWrite != disc.lastWrite;
        return isWrittenAnew || image != disc.image || trackLengths != disc.trackLengths;
    }
    /// Whether they are the same for certain.
    bool isSame(const DiscIdentity& disc) const {
        return !isOther(disc) && (image.empty() || (lastWrite && disc.lastWrite));
    }
};

/// A track of an audio CD that waits in a temporary file, which goes with it.
struct AudioTrackItem {
    AudioTrackItem() = default;
    AudioTrackItem(const AudioTrackItem&) = delete;
    AudioTrackItem& operator=(const AudioTrackItem&) = delete;
    ~AudioTrackItem() {
        if (!stagedPath.empty()) DeleteFile(stagedPath);
    }

    /// "D:\Track05.cda"
    std::u16string sourcePath;
    std::u16string stagedPath;
    EncoderSettings format;
    /// From 0.
    LONG trackIndex = 0;
    DiscIdentity disc;
    std::u16string lookupTitle;
    std::u16string lookupArtist;
    std::u16string lookupGenre;
    std::u16string lookupYear;
    std::u16string albumTitle;
    CdTexts trackCDText;
    CdTexts discCDText;
};

struct StagedTags {
    std::u16string title;
    std::u16string album;
    std::u16string artist;
    std::u16string genre;
    std::u16string year;
};

inline StagedTags PickStagedTags(const AudioTrackItem& item) {
    const auto block = blockForUser(item.trackCDText);
    const CdText& own = item.trackCDText.*block;
    if (!own.title.empty()) return {own.title, (item.discCDText.*block).title, own.performer};
    return {item.lookupTitle, item.albumTitle, item.lookupArtist, item.lookupGenre,
            item.lookupYear};
}

/// What its row begins with.
inline CdTexts textsOf(const AudioTrackItem& item) {
    CdTexts texts = item.trackCDText;
    texts.western = texts.western.orElse({item.lookupTitle, item.lookupArtist});
    return texts;
}

}  // namespace tovan::brantor
