#include "outside/recorder/drives/sound_reader.h"

#include <cdio/paranoia/cdda.h>
#include <cdio/paranoia/paranoia.h>

#include <algorithm>
#include <cstring>
#include <optional>
#include <utility>

#include "outside/recorder/base/blocks.h"
#include "outside/recorder/base/failure.h"

namespace tovan::recorder {

namespace {

constexpr int kTries = 20;

using ReadAudio = decltype(cdrom_drive_t::read_audio);

/// The library calls the two functions below without context.
thread_local struct {
    ReadAudio readAudio = nullptr;
    std::stop_token stop;
    bool skipped = false;
} reading;

void note(long, paranoia_cb_mode_t what) {
    if (what == PARANOIA_CB_SKIP) reading.skipped = true;
}

/// The library's own repeats heed no stop, and a unit may take seconds for each.
long readUnlessStopped(cdrom_drive_t* drive, void* into, lsn_t block, long count) {
    constexpr int kRepeats = 8;
    for (int i = 0; i < kRepeats && !reading.stop.stop_requested(); ++i) {
        const long done = reading.readAudio(drive, into, block, count);
        if (done > 0) return done;
        // What lies before a scratch may be sound.
        count = std::max(count * 3 / 4, 1L);
    }
    return -1;
}

}  // namespace

struct SoundReader::Parts {
    cdrom_drive_t* drive = nullptr;
    cdrom_paranoia_t* paranoia = nullptr;
    ReadAudio readAudio = nullptr;
    std::optional<std::uint32_t> next;
    /// Where the sound ends that is being read.
    std::uint32_t end = 0;
};

SoundReader::SoundReader(const std::string& device, std::vector<Track> tracks)
    : tracks_(std::move(tracks)), parts_(std::make_unique<Parts>()) {
    parts_->drive = cdio_cddap_identify(device.c_str(), CDDA_MESSAGE_FORGETIT, nullptr);
    if (!parts_->drive || cdio_cddap_open(parts_->drive) != 0) {
        if (parts_->drive) cdio_cddap_close(parts_->drive);
        throw Failure::whileReading(Result::readFailed, "no sound from " + device);
    }
    // As MMC has it. Else the byte order is guessed from the sound, and wrongly for noise.
    parts_->drive->bigendianp = 0;
    parts_->drive->error_retry = false;
    parts_->readAudio = std::exchange(parts_->drive->read_audio, readUnlessStopped);
    parts_->paranoia = cdio_paranoia_init(parts_->drive);
    cdio_paranoia_modeset(parts_->paranoia, PARANOIA_MODE_FULL ^ PARANOIA_MODE_NEVERSKIP);
}

SoundReader::~SoundReader() {
    if (!parts_->paranoia) return;
    cdio_paranoia_free(parts_->paranoia);
    cdio_cddap_close(parts_->drive);
}

void SoundReader::seek(std::uint32_t block) {
    parts_->next.reset();
    std::uint32_t end = block;
    for (const Track& track : tracks_)
        if (track.audio && track.start - track.pregap <= end) end = std::max(end, track.end());
    if (end == block ||
        cdio_paranoia_seek(parts_->paranoia, static_cast<std::int32_t>(block), SEEK_SET) < 0)
        throw Failure::whileReading(Result::readFailed, "no sound at " + std::to_string(block));
    // Left to itself it reads ahead into the gap between sessions, and never gets out of data.
    cdio_paranoia_set_range(parts_->paranoia, block, end - 1);
    parts_->end = end;
}

void SoundReader::read(std::uint32_t block, std::span<std::byte> into,
                       const std::stop_token& stop) {
    reading = {parts_->readAudio, stop};
    for (; !into.empty(); into = into.subspan(kAudioBlock), parts_->next = ++block) {
        if (parts_->next != block || block == parts_->end) seek(block);
        const std::int16_t* const samples =
            cdio_paranoia_read_limited(parts_->paranoia, note, kTries);
        if (!samples || reading.skipped) {
            parts_->next.reset();
            throw Failure::whileReading(Result::readFailed, "the sound is damaged");
        }
        std::memcpy(into.data(), samples, kAudioBlock);
    }
}

}  // namespace tovan::recorder
