/*
 * Puts FFmpeg's input and output on top of the suite's File, and turns FFmpeg's error codes into
 * CodecResult exceptions. FFmpeg calls the static read, write and seek with the MediaFile as their
 * first argument. They can't throw through C code, so a failure of the disk is stored in
 * `failure_`, and check() throws it once control is back. The rest are helpers for sound forms,
 * converters and corrected bytes.
 */
#include "outside/codecs/media.h"

#include <algorithm>

#include "codec/codecs.h"

namespace tovan::codecs {
namespace {

constexpr int kBuffer = 64 << 10;

CodecResult resultOf(int error) {
    switch (error) {
        case AVERROR(ENOMEM):
            return CodecResult::outOfMemory;
        case AVERROR_DEMUXER_NOT_FOUND:
        case AVERROR_DECODER_NOT_FOUND:
        case AVERROR_PATCHWELCOME:
            return fileFailure(ERROR_NOT_SUPPORTED);
        default:
            return fileFailure(ERROR_INVALID_DATA);
    }
}

}  // namespace

int checkMedia(int result) {
    if (result < 0) throw resultOf(result);
    return result;
}

SoundForm cdForm() {
    return {AV_SAMPLE_FMT_S16, kSamplesPerSecond, AV_CHANNEL_LAYOUT_STEREO};
}

SoundForm exactForm(int rate) {
    return {AV_SAMPLE_FMT_FLT, rate, AV_CHANNEL_LAYOUT_STEREO};
}

// Rounds up: 1000 samples at 48,000 Hz are 918.75 at 44,100 Hz and count as 919.
std::int64_t atRate(int to, std::int64_t samples, int from) {
    return av_rescale_rnd(samples, to, from, AV_ROUND_UP);
}

Converter openConverter(SoundForm from, SoundForm to) {
    SwrContext* converter = nullptr;
    checkMedia(swr_alloc_set_opts2(&converter, &to.speakers, to.format, to.rate, &from.speakers,
                                   from.format, from.rate, 0, nullptr));
    // Owned from here on, so that the checks below may throw without a leak.
    Converter owner(converter);
    // This and the matrix must be set before swr_init(), which works out the mix.
    checkMedia(av_opt_set_double(converter, "rematrix_maxval", 1, 0));
    if (from.speakers.nb_channels == 1 && to.speakers.nb_channels == 2) {
        // Both sides get the sound as loud as it is.
        constexpr double whole[] = {1, 1};
        checkMedia(swr_set_matrix(converter, whole, 1));
    }
    checkMedia(swr_init(converter));
    return owner;
}

// Copies just the overlap of both ranges. Eight bytes at 100 and a read from 104 on put the last
// four of them at the front of `read`; without an overlap nothing happens.
void CorrectedBytes::applyTo(std::span<std::uint8_t> read, std::int64_t from) const {
    const std::int64_t begin = std::max(at, from);
    const std::int64_t end = std::min(at + std::ssize(bytes), from + std::ssize(read));
    if (begin < end) std::copy_n(&bytes[begin - at], end - begin, &read[begin - from]);
}

MediaFile::MediaFile(File& file, For use, ByteRange part) : file_(file), part_(part) {
    if (!file || !file.seek(part.begin)) throw fileFailure(GetLastError());
    auto* buffer = static_cast<std::uint8_t*>(made(av_malloc(kBuffer)));
    const bool writing = use == For::writing;
    // FFmpeg keeps `this` for its callbacks, so the object must stay where it is.
    context_ = avio_alloc_context(buffer, kBuffer, writing, this, writing ? nullptr : &read,
                                  writing ? &write : nullptr, &seek);
    // The context takes over the buffer only if it comes into being.
    if (!context_) av_free(buffer);
    made(context_);
}

MediaFile::~MediaFile() {
    // Asks the context for its buffer, because FFmpeg may have replaced the first one. Nothing is
    // flushed here, so a writer must do that before.
    av_free(context_->buffer);
    avio_context_free(&context_);
}

int MediaFile::check(int result) const {
    // Comes first, since FFmpeg may report a failed disk as something else, or even as success.
    if (failure_ != ERROR_SUCCESS) throw fileFailure(failure_);
    return checkMedia(result);
}

std::size_t MediaFile::readAt(std::int64_t at, std::span<std::uint8_t> into) const {
    const bool isThere = avio_seek(context_, at, SEEK_SET) >= 0;
    // A place that can't be reached, or the end of the file, counts as no bytes; check() then
    // throws only if the disk failed.
    const int count = isThere ? avio_read(context_, into.data(), static_cast<int>(into.size())) : 0;
    check(0);
    return static_cast<std::size_t>(std::max(count, 0));
}

std::vector<std::uint8_t> MediaFile::bytesAt(std::int64_t at, std::int64_t count) const {
    const std::int64_t before = avio_tell(context_);
    std::vector<std::uint8_t> bytes(static_cast<std::size_t>(count));
    // Near the end of the file the answer is shorter than `count`.
    bytes.resize(readAt(at, bytes));
    avio_seek(context_, before, SEEK_SET);
    return bytes;
}

int MediaFile::failed() {
    // Must follow the failed call directly, before another one changes the last error.
    failure_ = GetLastError();
    return AVERROR(EIO);
}

int MediaFile::read(void* self, std::uint8_t* into, int size) {
    auto& media = *static_cast<MediaFile*>(self);
    if (media.failure_ != ERROR_SUCCESS) return AVERROR(EIO);
    const auto at = static_cast<std::int64_t>(media.file_.position().value_or(0));
    // Leaves no room at or behind the end of the part, so the read gives 0 bytes and FFmpeg hears
    // of the end there.
    const auto room = std::span(into, std::clamp<std::int64_t>(media.part_.end - at, 0, size));
    const auto count = media.file_.read(std::as_writable_bytes(room));
    if (!count) return media.failed();
    // Corrections count from the beginning of the file, not of the part, and so does `at`.
    media.corrected_.applyTo(room.first(*count), at);
    // FFmpeg doesn't take 0 for the end; it needs this code.
    return *count ? static_cast<int>(*count) : AVERROR_EOF;
}

int MediaFile::write(void* self, std::uint8_t* data, int size) {
    auto& media = *static_cast<MediaFile*>(self);
    if (media.failure_ != ERROR_SUCCESS) return AVERROR(EIO);
    return media.file_.write(std::as_bytes(std::span(data, size))) ? size : media.failed();
}

/// A failure is no reason to give up: damaged files send their readers to places that don't exist.
std::int64_t MediaFile::seek(void* self, std::int64_t offset, int whence) {
    const auto& media = *static_cast<MediaFile*>(self);
    const auto& [begin, end] = media.part_;
    if (whence & AVSEEK_SIZE) {
        const auto size = media.file_.size();
        // The size is that of the part, even where its end lies beyond the file's.
        return size ? std::min(static_cast<std::int64_t>(*size), end) - begin : AVERROR(EINVAL);
    }
    // FFmpeg itself makes all places count from the beginning.
    const bool isThere = (whence & ~AVSEEK_FORCE) == SEEK_SET && media.file_.seek(begin + offset);
    // To FFmpeg the part begins at 0: if it begins at byte 1000, a seek to 20 goes to 1020 in the
    // file and answers 20.
    return isThere ? offset : AVERROR(EINVAL);
}

}  // namespace tovan::codecs
