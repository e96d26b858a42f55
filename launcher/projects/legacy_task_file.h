#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "launcher/hubapi/interfaces/job_file_types.h"

namespace tovan::launcher {

struct LegacyJobItem {
    std::u16string source;
    /// On the disc. "*.*" at its end stands for all that the source folder holds.
    std::u16string destination;

    friend bool operator==(const LegacyJobItem&, const LegacyJobItem&) = default;
};

struct LegacyNumberedText {
    DWORD number = 0;
    std::u16string text;
};

/// The CD-Text of a disc or a track.
struct LegacyTexts {
    std::u16string title;
    std::u16string performer;
    std::u16string composer;

    friend bool operator==(const LegacyTexts&, const LegacyTexts&) = default;
};

struct LegacyTrackDetails {
    LegacyTexts texts;
    LegacyTexts japaneseTexts;
    /// In seconds.
    LONG preGap = 0;
    std::u16string isrc;
};

/// What a job file holds.
struct LegacyJob {
    JobFileType type = JFT_Unknown;
    std::vector<LegacyJobItem> items;
    /// By the index of the item.
    std::vector<LegacyTrackDetails> trackDetails;
    /// Three lines; see SplitTextLines().
    std::u16string discText;
    std::u16string japaneseDiscText;
    std::u16string discUpc;
    std::u16string volumeLabel;
    /// The boot image, or the image that the job records.
    std::u16string bootablePath;
    bool bootable = false;

    // Only Bexo has these.
    std::u16string name;
    DWORD version = 0;
    std::vector<LegacyNumberedText> numberedTexts;
};

/// Reads the job files of the maker's older recording programs, Bexo 6 and 7 and Ulvar 4, so that
/// they can be imported. Their texts are UTF-8 where they read as that, else Windows-1252.
class LegacyTaskFile {
  public:
    /// After a failure the job is empty and of unknown type.
    bool Load(std::u16string_view path);

    const LegacyJob& job() const { return job_; }
    JobFileType jobType() const { return job_.type; }

    int GetIndexItemCount() const { return static_cast<int>(job_.items.size()); }
    bool HasTrackDetails() const { return !job_.trackDetails.empty(); }
    // Null when there is none.
    const LegacyJobItem* GetItemStrings(int index) const;
    const LegacyTrackDetails* GetItemDetails(int index) const;

    /// Only one of the two is filled, the Japanese one if the job has it.
    struct DiscTexts {
        LegacyTexts texts;
        LegacyTexts japaneseTexts;
    };
    DiscTexts GetDiscTexts() const;

    /// Title, performer and composer, parted by CR LF. The first two count only with their line
    /// end.
    static LegacyTexts SplitTextLines(std::u16string_view text);

  private:
    LegacyJob job_;
};

}  // namespace tovan::launcher
