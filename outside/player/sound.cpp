#include "outside/player/sound.h"

#include <algorithm>

#include "outside/player/audio_player.h"
#include "outside/recorder/qv_library.h"
#include "platform/base/com_error.h"
#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/system/folders.h"

namespace tovan::player {
namespace {

constexpr std::u16string_view kTrackScheme = u"wmpcd://";

class FileSound final : public Sound {
  public:
    explicit FileSound(std::u16string_view path) : reader_(codecs_, path) {
        require(bool(reader_));
    }

    SoundInfo info() override {
        const AudioTags tags = reader_.tags();
        return {reader_.properties().samples, tags.title, tags.artist, tags.album};
    }
    std::size_t read(std::span<StereoSample> into) override {
        // A gap is heard, and the song goes on. One without an end is none.
        constexpr std::size_t kLongestGap = 5 * kSamplesPerSecond;
        bool isDamaged = false;
        const auto count = reader_.read(into, &isDamaged);
        require(count.has_value());
        // Damaged reads in a row add up, and a good one starts again from 0. With reads of one
        // second each, four damaged ones pass and the fifth throws.
        missing_ = isDamaged ? missing_ + *count : 0;
        require(missing_ < kLongestGap);
        return *count;
    }
    void seek(std::uint64_t sample) override { require(reader_.seek(sample)); }

  private:
    // Looks at the thread's last error, so no other system call should come between the one that
    // failed and this.
    static void require(bool done) {
        if (done) return;
        throw _com_error(GetLastError() == ERROR_FILE_ENCRYPTED ? play_error::kProtected[0]
                                                                : play_error::kUnreadable);
    }

    // Must stay above reader_, which is built from it and has to be destroyed first.
    const AudioCodecs codecs_;
    AudioReader reader_;
    std::size_t missing_ = 0;
};

void require(recorder::Result result) {
    if (result != recorder::Result::done) throw _com_error(play_error::kUnreadable);
}

/// The drives are those that the disc engine has found.
recorder::Disc discIn(char16_t drive) {
    recorder::Disc disc;
    require(qv(library::readDisc, qv(library::unitOfLetter, drive), disc));
    return disc;
}

class TrackSound final : public Sound {
  public:
    TrackSound(char16_t drive, std::size_t number) {
        const recorder::Disc disc = discIn(drive);
        // Tracks count from 1. Zero is caught before `number - 1` could wrap, and a negative
        // number from a URL has become a huge one here, which the second test catches. Data tracks
        // are refused too.
        if (number < 1 || number > disc.tracks.size() || !disc.tracks[number - 1].audio) {
            throw _com_error(play_error::kUnreadable);
        }
        track_ = recorder::heardTrack(disc, number - 1);
        album_ = recorder::shownText(disc).title;
        // Comes last because a constructor that throws runs no destructor: if a later step failed,
        // the reader would stay open.
        require(qv(library::openReader, qv(library::unitOfLetter, drive), reader_));
    }
    ~TrackSound() override { qv(library::closeReader, reader_); }

    SoundInfo info() override {
        const recorder::CdText& text = recorder::shownText(track_);
        return {length(), text.title, text.performer, album_};
    }

    std::size_t read(std::span<StereoSample> into) override {
        const auto block = static_cast<std::uint32_t>(next_ / kSamplesPerCdFrame);
        // The subtraction cannot wrap, since seek() and read() keep next_ within the track. At its
        // end this gives 0 blocks.
        const std::size_t blocks =
            std::min<std::size_t>(into.size() / kSamplesPerCdFrame, track_.length - block);
        if (blocks == 0) return 0;
        into = into.first(blocks * kSamplesPerCdFrame);
        require(qv(library::readSound, reader_, track_.start + block, into));
        // A seek may have led into the middle of a block.
        const std::size_t before = next_ % kSamplesPerCdFrame;
        std::shift_left(into.begin(), into.end(), static_cast<std::ptrdiff_t>(before));
        next_ += into.size() - before;
        return into.size() - before;
    }
    void seek(std::uint64_t sample) override { next_ = std::min(sample, length()); }

  private:
    std::uint64_t length() const { return std::uint64_t{track_.length} * kSamplesPerCdFrame; }

    recorder::Track track_;
    std::u16string album_;
    recorder::Reader reader_{};
    std::uint64_t next_ = 0;
};

}  // namespace

bool isTrack(std::u16string_view url) {
    return url.starts_with(kTrackScheme);
}

std::unique_ptr<Sound> openSound(std::u16string_view url) {
    if (!isTrack(url)) {
        if (!GetFileAttributes(url)) throw _com_error(play_error::kMissing);
        return std::make_unique<FileSound>(url);
    }
    // Of "D/3", the letter is at 0 and the number starts at 2, after the slash.
    const std::u16string_view place = url.substr(kTrackScheme.size());
    return std::make_unique<TrackSound>(place.at(0), wcstol(place.substr(2)));
}

std::u16string trackUrl(char16_t drive, int number) {
    return format(u"%s%s/%d", kTrackScheme, std::u16string(1, drive), number);
}

// Where there is any audio, data tracks are counted as well, so that the numbers stay those of the
// disc.
int countTracks(char16_t drive) {
    const recorder::Disc disc = discIn(drive);
    return disc.hasAudio() ? static_cast<int>(disc.tracks.size()) : 0;
}

}  // namespace tovan::player
