/*
 * Drives an optical recorder with SCSI commands through the SG_IO call of Linux. Each command goes
 * through send(), which repeats it while the unit is only busy for now, and returns the unit's
 * complaint or nothing. On top of that, ask() turns a failure into an answer of zeros, which the
 * methods that use it read as "not there", and order() turns it into a Failure. Long work such as
 * erasing goes on in the unit after its command has returned, and shareOfWork() tells how far it
 * is.
 */
#include "outside/recorder/drives/mmc.h"

#include <scsi/sg.h>
#include <sys/ioctl.h>

#include <algorithm>
#include <array>
#include <thread>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/drives/burn_media.h"
#include "platform/base/text.h"

namespace tovan::recorder {

namespace {

constexpr std::uint32_t kTestUnitReady = 0x00;
constexpr std::uint32_t kRequestSense = 0x03;
constexpr std::uint32_t kFormatUnit = 0x04;
constexpr std::uint32_t kStartStopUnit = 0x1B;
constexpr std::uint32_t kPreventAllowRemoval = 0x1E;
constexpr std::uint32_t kRead10 = 0x28;
constexpr std::uint32_t kWrite10 = 0x2A;
constexpr std::uint32_t kSynchronizeCache = 0x35;
constexpr std::uint32_t kReadSubChannel = 0x42;
constexpr std::uint32_t kReadToc = 0x43;
constexpr std::uint32_t kGetConfiguration = 0x46;
constexpr std::uint32_t kReadDiscInformation = 0x51;
constexpr std::uint32_t kReadTrackInformation = 0x52;
constexpr std::uint32_t kModeSelect10 = 0x55;
constexpr std::uint32_t kModeSense10 = 0x5A;
constexpr std::uint32_t kCloseTrackSession = 0x5B;
constexpr std::uint32_t kSendCueSheet = 0x5D;
constexpr std::uint32_t kBlank = 0xA1;
constexpr std::uint32_t kWrite12 = 0xAA;
constexpr std::uint32_t kReadDiscStructure = 0xAD;
constexpr std::uint32_t kSetCdSpeed = 0xBB;
constexpr std::uint32_t kReadCd = 0xBE;
/// Of READ CD: sync, headers, data, EDC and parity.
constexpr std::uint32_t kWholeBlock = 0xF8;

// Sense keys, and additional sense codes.
constexpr int kRecoveredError = 1;
constexpr int kNotReady = 2;
constexpr int kUnitAttention = 6;
constexpr int kBecomingReady = 0x04;
constexpr int kMediumChanged = 0x28;
constexpr int kMediumNotPresent = 0x3A;

/// How a new disc is formatted, without testing all its blocks.
struct NewFormat {
    Medium medium;
    /// Of the command itself.
    std::uint32_t how;
    // Goes into byte 1 of the parameter list, beside the bit for returning at once.
    std::uint8_t options = 0;
    // Zero means a format by number of blocks, where format() fills in the size that it is given.
    std::uint8_t type = 0;
};

constexpr std::uint32_t kByDescriptor = 0x11, kForgetDefects = 0x08;
constexpr std::uint8_t kOptionsValid = 0x80, kNoCertification = 0x20;
/// Only the beginning is waited for. The unit goes on in its idle moments.
constexpr std::uint8_t kInBackground = 0x26;
// format() uses the entry that it finds without asking whether there is one, so a medium has to be
// listed here before it may be formatted.
constexpr NewFormat kNewFormats[] = {
    {Medium::dvdRam, kByDescriptor | kForgetDefects, kOptionsValid | kNoCertification},
    {Medium::dvdPlusRw, kByDescriptor, 0, kInBackground},
    {Medium::bdRe, kByDescriptor, kOptionsValid},
};

constexpr std::chrono::milliseconds kTimeout = std::chrono::seconds(90);
/// A slow unit writes a lead-in or a lead-out for minutes.
constexpr std::chrono::milliseconds kWriteTimeout = std::chrono::minutes(10);
/// Of a command that is sent again by who waits for room.
constexpr std::chrono::milliseconds kTimeoutOfOneTry = std::chrono::minutes(3);
/// Some answer only when all of the disc is erased, though they were asked not to wait for that.
constexpr std::chrono::milliseconds kEraseTimeout = std::chrono::hours(2);
/// The longest answer that fits the low byte of a CDB's allocation length.
constexpr std::uint32_t kAnswer = 252;

// The high byte comes first: 0x01 0x2C is 300. Both bytes must be within the span.
int word(std::span<const std::uint8_t> bytes, std::size_t at) {
    return bytes[at] << 8 | bytes[at + 1];
}

Sense senseOf(std::uint8_t command, const std::array<std::uint8_t, 32>& data) {
    constexpr int kDescriptorFormat = 0x72;
    // Sense data comes in two layouts. The mask drops the lowest bit, which tells a deferred error
    // from a current one, so 0x72 and 0x73 both count as the descriptor layout. The other layout
    // has the same three values at bytes 2, 12 and 13.
    if ((data[0] & 0x7E) == kDescriptorFormat)
        return {command, static_cast<std::uint8_t>(data[1] & 0xF), data[2], data[3]};
    return {command, static_cast<std::uint8_t>(data[2] & 0xF), data[12], data[13]};
}

bool movesBlocks(std::uint8_t command) {
    return command == kRead10 || command == kReadCd || command == kWrite10 || command == kWrite12;
}

// Flushing the cache counts as writing, because the unit may still have a whole buffer to put on
// the disc.
bool isWriting(std::uint8_t command) {
    return command == kWrite10 || command == kWrite12 || command == kSynchronizeCache;
}

bool changesDisc(std::uint8_t command) {
    return isWriting(command) || command == kBlank || command == kFormatUnit ||
           command == kSendCueSheet || command == kCloseTrackSession;
}

// Not the same division as in changesDisc(): a cue sheet must not be repeated after a reset, yet
// it gets the ordinary 90 seconds, as it is only handed over.
std::chrono::milliseconds timeoutOf(std::uint8_t command) {
    const bool erases = command == kBlank || command == kFormatUnit;
    const bool writes = isWriting(command) || command == kCloseTrackSession;
    return erases ? kEraseTimeout : writes ? kWriteTimeout : kTimeout;
}

// A changed medium counts as gone too, since the disc that the command was meant for is no longer
// there.
bool isDiscGone(const Sense& sense) {
    return sense.asc == kMediumNotPresent || sense.asc == kMediumChanged;
}

bool isBecomingReady(const Sense& sense) {
    return sense.key == kNotReady && sense.asc == kBecomingReady;
}

bool isWorthRepeating(const Sense& sense) {
    // It was meant for the disc from before, and after a reset the unit has forgotten its cue
    // sheet.
    if (sense.key == kUnitAttention && changesDisc(sense.command)) return false;
    // A read must not go on in another disc.
    const bool reads = sense.command == kRead10 || sense.command == kReadCd;
    // A unit attention reports an event in place of carrying out the command, and is cleared by
    // being reported, so the same command can succeed the next time.
    if (sense.key == kUnitAttention) return !reads || sense.asc != kMediumChanged;
    // Whoever asks whether the unit is ready wants to know.
    return isBecomingReady(sense) && sense.command != kTestUnitReady;
}

/// `read` sends the command for one run of blocks.
void readInRuns(std::uint32_t block, std::span<std::byte> into, std::size_t size, auto read) {
    // What every adapter moves at once.
    constexpr std::size_t kMostBytes = 64 << 10;
    while (!into.empty()) {
        // Blocks of 2048 bytes go 32 at a time and blocks of 2352 bytes 27 at a time, so the count
        // fits the one byte that the callers have for it. The span must hold whole blocks: a
        // smaller rest would give a count of 0, and the loop would not end.
        const auto count = static_cast<std::uint32_t>(std::min(into.size(), kMostBytes) / size);
        if (const auto sense = read(block, count, into.first(count * size))) {
            throw Failure::whileReading(isDiscGone(*sense) ? Result::discGone : Result::readFailed,
                                        "near block " + std::to_string(block), *sense);
        }
        block += count;
        into = into.subspan(count * size);
    }
}

/// `page` is the mode page of capabilities and mechanical status.
void readCapabilities(std::span<const std::uint8_t> page, bool holdsOtherDisc, UnitTraits& traits) {
    constexpr int kCdR = 0x01, kCdRw = 0x02, kTestWrite = 0x04, kDvdR = 0x10;
    constexpr int kAccurateStream = 0x02;
    // The list of profiles has already said what the unit writes. This page only takes abilities
    // away again, and adds none.
    const int writes = page[3];
    if (!(writes & kCdR)) traits.writes &= ~std::uint32_t{kWritesCdR};
    if (!(writes & kCdRw)) traits.writes &= ~std::uint32_t{kWritesCdRw};
    if (!(writes & kDvdR)) traits.writes &= ~std::uint32_t{kWritesDvdMinusR | kWritesDvdMinusRw};
    traits.testsWriting = writes & kTestWrite;
    traits.readsSoundExactly = page[5] & kAccurateStream;
    traits.bufferKilobytes = word(page, 12);
    // With a DVD or the like in the unit, the speeds listed here are not taken for those of a CD,
    // and cdSpeeds stays empty.
    if (holdsOtherDisc) return;
    // Byte 1 counts what follows the first two bytes. The end is cut to what was received, and
    // only whole descriptors are taken: a length of 42 gives an end of 44, and so the three at 32,
    // 36 and 40.
    const std::size_t end = std::min<std::size_t>(page[1] + 2, page.size());
    for (std::size_t descriptor = 32; descriptor + 4 <= end; descriptor += 4)
        traits.cdSpeeds.push_back(word(page, descriptor + 2));
}

}  // namespace

// Returns nothing on success. `from` is sent if it is not empty, otherwise `into` is filled; with
// both empty no data moves. Without `waits` the command is sent just once, and the caller has to
// deal with a busy unit.
std::optional<Sense> Mmc::send(Cdb cdb, std::span<std::byte> into, std::span<const std::byte> from,
                               bool waits) const {
    // Each byte of a CDB is the low one of its number.
    Bytes bytes(cdb.begin(), cdb.end());
    const auto timeout = waits ? timeoutOf(bytes[0]) : kTimeoutOfOneTry;
    // Limits the repeating only. Each try has the full timeout for itself, so one that starts
    // shortly before the deadline can make the call last about twice as long.
    const auto deadline = std::chrono::steady_clock::now() + timeout;
    const std::span<const std::byte> moved = from.empty() ? into : from;
    for (;;) {
        // Cleared for each try, so that no complaint from the last one is taken for a new one.
        std::array<std::uint8_t, 32> data{};
        sg_io_hdr_t request{.interface_id = 'S',
                            .dxfer_direction = moved.empty()  ? SG_DXFER_NONE
                                               : from.empty() ? SG_DXFER_FROM_DEV
                                                              : SG_DXFER_TO_DEV,
                            .cmd_len = static_cast<unsigned char>(bytes.size()),
                            .mx_sb_len = data.size(),
                            .dxfer_len = static_cast<unsigned>(moved.size()),
                            .dxferp = const_cast<std::byte*>(moved.data()),
                            .cmdp = bytes.data(),
                            .sbp = data.data(),
                            .timeout = static_cast<unsigned>(timeout.count())};
        // The command did not get through, so there is no sense data. With key and code at 0, this
        // counts neither as a missing disc nor as a busy unit, but as a plain failure.
        if (::ioctl(device_.get(), SG_IO, &request) != 0) return Sense{bytes[0]};
        const Sense sense = senseOf(bytes[0], data);
        // With a recovered error the unit has complained, but it has done the work.
        const bool succeeded = !(request.info & SG_INFO_CHECK) || sense.key == kRecoveredError;
        // Adapters can lose blocks without a word. Other answers are as long as they are.
        if (succeeded && request.resid > 0 && movesBlocks(bytes[0])) return Sense{bytes[0]};
        if (succeeded) return std::nullopt;
        const bool isOver = !waits || std::chrono::steady_clock::now() > deadline;
        if (isOver || !isWorthRepeating(sense)) return sense;
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    }
}

// A failure gives zeros throughout, even if part of an answer had arrived. A short answer has
// zeros at its end, as the buffer starts out cleared. So callers can read any byte within `size`,
// but cannot tell a failure from a true zero.
Mmc::Bytes Mmc::ask(Cdb cdb, std::size_t size) const {
    Bytes answer(size);
    return send(cdb, std::as_writable_bytes(std::span(answer))) ? Bytes(size) : answer;
}

// The answer has a header of 8 bytes, then the feature's number, a byte with its version, the
// length of its data, and the data from byte 12 on.
Mmc::Feature Mmc::feature(std::uint32_t number) const {
    constexpr std::uint32_t kOnlyThis = 2;
    constexpr std::size_t kData = 12;
    const Bytes answer =
        ask({kGetConfiguration, kOnlyThis, number >> 8, number, 0, 0, 0, 0, kAnswer, 0}, kAnswer);
    // The unit's own length is not relied on beyond the bytes that were asked for.
    const std::size_t length = std::min<std::size_t>(answer[kData - 1], kAnswer - kData);
    // A unit without this feature leaves the place empty. For feature 0 a failed answer passes
    // this test, but its length of 0 still gives no data.
    if (word(answer, 8) != static_cast<int>(number)) return {};
    // The version is in bits 2 to 5: 0x0B gives 2.
    return {answer[kData - 2] >> 2 & 0xF, {answer.data() + kData, answer.data() + kData + length}};
}

UnitTraits Mmc::traits() const {
    constexpr std::uint32_t kProfileList = 0x000, kCdMastering = 0x02E, kSerialNumber = 0x108;
    constexpr int kIsCurrent = 0x01, kSessionAtOnce = 0x20;
    UnitTraits unit;
    bool holdsOtherDisc = false;
    const Bytes profiles = feature(kProfileList).data;
    // Four bytes for each profile: its number in two, then a byte whose lowest bit marks the one
    // that fits the disc now in the unit.
    for (std::size_t at = 0; at + 4 <= profiles.size(); at += 4) {
        const MediaProfile& profile = mediaProfile(word(profiles, at));
        unit.writes |= profile.ability;
        if (profiles[at + 2] & kIsCurrent)
            holdsOtherDisc |= recorder::traits(profile.medium).family > Family::cd;
    }
    const Bytes mastering = feature(kCdMastering).data;
    unit.writesSessionAtOnce = !mastering.empty() && (mastering[0] & kSessionAtOnce);
    const Bytes serial = feature(kSerialNumber).data;
    // The text ends at the first zero byte, or with the data if there is none.
    unit.identity.key = trim(fromUtf8(std::string(serial.begin(), std::ranges::find(serial, 0))));

    constexpr std::uint32_t kNoBlockDescriptors = 0x08, kCapabilities = 0x2A;
    const Bytes modes =
        ask({kModeSense10, kNoBlockDescriptors, kCapabilities, 0, 0, 0, 0, 0, kAnswer, 0}, kAnswer);
    // Bytes 6 and 7 of the header give the length of block descriptors, which a unit may send
    // although it was asked not to. At most 8 bytes are skipped, so the page always starts within
    // the answer.
    const auto page = std::span(modes).subspan(8 + std::min(word(modes, 6), 8));
    // The upper two bits are flags and not part of the page's number: 0xAA is page 0x2A as well. A
    // failed answer has 0 here, and the traits stay as the profiles gave them.
    if ((page[0] & 0x3F) == kCapabilities) readCapabilities(page, holdsOtherDisc, unit);
    return unit;
}

void Mmc::preventRemoval(bool prevented) const {
    if (const auto sense = send({kPreventAllowRemoval, 0, 0, 0, prevented, 0}))
        throw Failure(Result::notPossible, "the tray's lock does not answer", *sense);
}

void Mmc::moveTray(MoveDisc move) const {
    constexpr std::uint32_t kEject = 2, kLoad = 3;
    const auto sense = send({kStartStopUnit, 0, 0, 0, move == MoveDisc::eject ? kEject : kLoad, 0});
    // Some units complain of an empty tray, after they have closed it.
    if (sense && sense->asc != kMediumNotPresent)
        throw Failure(Result::notPossible, "the tray does not move", *sense);
}

bool Mmc::closesTray() const {
    constexpr std::uint32_t kRemovableMedium = 0x003;
    constexpr int kLoads = 0x10;
    // Version 0 had no bit for that.
    const auto [version, data] = feature(kRemovableMedium);
    // A unit that does not answer counts as one that closes its tray, since feature() then gives
    // version 0.
    return version == 0 || data.empty() || (data[0] & kLoads);
}

void Mmc::readData(std::uint32_t block, std::span<std::byte> into) const {
    readInRuns(block, into, kDataBlock, [&](std::uint32_t at, std::uint32_t count, auto run) {
        return send({kRead10, 0, at >> 24, at >> 16, at >> 8, at, 0, 0, count, 0}, run);
    });
}

void Mmc::readRaw(std::uint32_t block, std::span<std::byte> into) const {
    readInRuns(block, into, kAudioBlock, [&](std::uint32_t at, std::uint32_t count, auto run) {
        return send({kReadCd, 0, at >> 24, at >> 16, at >> 8, at, 0, 0, count, kWholeBlock, 0, 0},
                    run);
    });
}

// Any other value, and also a failed answer, counts as not protected.
bool Mmc::isCopyProtected() const {
    constexpr std::uint32_t kCopyrightInformation = 1, kSize = 8;
    constexpr int kScrambled = 1;
    const Bytes answer =
        ask({kReadDiscStructure, 0, 0, 0, 0, 0, 0, kCopyrightInformation, 0, kSize, 0, 0}, kSize);
    return answer[4] == kScrambled;
}

std::string Mmc::code(std::uint32_t format, int track, std::size_t length) const {
    constexpr std::uint32_t kSubQ = 0x40, kSize = 24, kIsValid = 0x80;
    const Bytes answer = ask(
        {kReadSubChannel, 0, kSubQ, format, 0, 0, static_cast<std::uint32_t>(track), 0, kSize, 0},
        kSize);
    // `length` may be at most 15, as the answer ends after 24 bytes.
    const std::string text(&answer[9], &answer[9] + length);
    // A code with other characters was misread, and none is better than a wrong one.
    const bool sound = std::ranges::all_of(text, [](unsigned char c) { return std::isalnum(c); });
    // Zeros stand for no code.
    return (answer[8] & kIsValid) && sound && text != std::string(length, '0') ? text : "";
}

std::string Mmc::upc() const {
    constexpr std::uint32_t kCatalogNumber = 2;
    return code(kCatalogNumber, 0, 13);
}

std::string Mmc::isrc(int track) const {
    constexpr std::uint32_t kRecordingCode = 3;
    return code(kRecordingCode, track, 12);
}

// Takes the index from the position data that the disc carries beside each block. Where neither
// block gives a position, the answer is 1, the index of a track's main part.
int Mmc::indexOf(std::uint32_t block) const {
    constexpr std::uint32_t kFormattedQ = 2, kQSize = 16;
    constexpr int kPosition = 1;
    // One block in a hundred carries a code in the place of its position: the one before stands in.
    for (const std::uint32_t at : {block, block - 1}) {
        const Bytes answer =
            ask({kReadCd, 0, at >> 24, at >> 16, at >> 8, at, 0, 0, 1, kWholeBlock, kFormattedQ, 0},
                kAudioBlock + kQSize);
        // The unit appends these bytes to the block itself, which is read but not used.
        const auto q = std::span(answer).subspan(kAudioBlock);
        // The index has a decimal digit in each half of the byte: 0x12 is 12, not 18.
        if ((q[0] & 0xF) == kPosition) return (q[2] >> 4) * 10 + (q[2] & 0xF);
    }
    return 1;
}

// `failure` is what the caller gets unless the unit says that the disc is missing or changed,
// which goes before any other result.
void Mmc::order(Result failure, Cdb cdb, std::span<const std::byte> from) const {
    if (const auto sense = send(cdb, {}, from))
        throw Failure(isDiscGone(*sense) ? Result::discGone : failure, "the unit refuses", *sense);
}

// Asks the unit to return before the work is done, so a normal return only means that erasing has
// begun. shareOfWork() tells when it has ended.
void Mmc::blank(bool quick) const {
    constexpr std::uint32_t kReturnAtOnce = 0x10, kMinimal = 0x01;
    const std::uint32_t how = kReturnAtOnce | (quick ? kMinimal : 0);
    order(Result::writeFailed, {kBlank, how, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0});
}

Mmc::Bytes Mmc::discInformation() const {
    constexpr std::uint32_t kSize = 34;
    return ask({kReadDiscInformation, 0, 0, 0, 0, 0, 0, 0, kSize, 0}, kSize);
}

Medium Mmc::medium() const {
    // The header alone is enough: its bytes 6 and 7 hold the profile of the disc in the unit.
    constexpr std::uint32_t kSize = 8;
    return mediaProfile(word(ask({kGetConfiguration, 0, 0, 0, 0, 0, 0, 0, kSize, 0}, kSize), 6))
        .medium;
}

bool Mmc::hasOpenSession() const {
    constexpr int kIncomplete = 1, kDamaged = 2;
    // Bits 2 and 3 hold the state of the last session: 0x06 gives 1, an incomplete one. A failed
    // answer gives 0 and so no open session.
    const int lastSession = discInformation()[2] >> 2 & 3;
    return lastSession == kIncomplete || lastSession == kDamaged;
}

Mmc::BackgroundFormat Mmc::backgroundFormat() const {
    return static_cast<BackgroundFormat>(discInformation()[7] & 3);
}

// Sends a header of 4 bytes and one descriptor of 8. `blocks` counts only for media that are not
// formatted in the background.
void Mmc::format(Medium medium, std::uint32_t blocks) const {
    constexpr std::uint8_t kReturnAtOnce = 0x02, kDescriptorSize = 8;
    const NewFormat& format = *std::ranges::find(kNewFormats, medium, &NewFormat::medium);
    std::array<std::uint8_t, 4 + kDescriptorSize> list{};
    list[1] = kReturnAtOnce | format.options;
    list[3] = kDescriptorSize;
    if (format.type == kInBackground) {
        // All ones in place of a number of blocks stand for as much as the disc holds.
        std::fill_n(&list[4], 4, std::uint8_t{0xFF});
        // The type has the upper six bits of its byte, so 0x26 is sent as 0x98.
        list[8] = kInBackground << 2;
        list[11] = backgroundFormat() == BackgroundFormat::ended;
    } else {
        // The high byte goes first: 0x00230540 becomes 00 23 05 40.
        for (int i = 0; i < 4; ++i) list[4 + i] = static_cast<std::uint8_t>(blocks >> (24 - 8 * i));
        // The middle one of three bytes for the block's length: 2048 is 0x000800, so the other two
        // stay 0.
        list[10] = kDataBlock >> 8;
    }
    order(Result::writeFailed, {kFormatUnit, format.how, 0, 0, 0, 0},
          std::as_bytes(std::span(list)));
}

void Mmc::endBackgroundFormat() const {
    constexpr std::uint32_t kReturnAtOnce = 1, kSession = 2;
    // Only a running format is stopped, as there would be nothing to close otherwise.
    if (backgroundFormat() != BackgroundFormat::running) return;
    order(Result::writeFailed, {kCloseTrackSession, kReturnAtOnce, kSession, 0, 0, 0, 0, 0, 0, 0});
    // The command returns at once, so the unit gets a second before it is first asked whether it
    // has finished.
    do {
        std::this_thread::sleep_for(std::chrono::seconds(1));
    } while (shareOfWork());
}

// Nothing means that the unit is ready; a number is its share of the work done so far. Loops must
// test whether there is a value and not the value itself, because 0 means busy too. A complaint
// other than being busy ends the wait with a Failure.
std::optional<double> Mmc::shareOfWork() const {
    constexpr std::uint32_t kSize = 18, kIsValid = 0x80;
    constexpr double kWhole = 0x10000;
    // send() does not repeat this command for a busy unit, or the call would come back only when
    // the work is over.
    const auto sense = send({kTestUnitReady, 0, 0, 0, 0, 0});
    if (!sense) return std::nullopt;
    if (!isBecomingReady(*sense))
        throw Failure(isDiscGone(*sense) ? Result::discGone : Result::writeFailed,
                      "the disc is not ready", *sense);
    const Bytes told = ask({kRequestSense, 0, 0, 0, kSize, 0}, kSize);
    // The share is in parts of 65536: 0x8000 is a half. Without the valid bit the unit is busy but
    // does not say how far it is.
    return told[15] & kIsValid ? word(told, 16) / kWhole : 0;
}

void Mmc::setWriteSpeed(int kilobytes) const {
    constexpr std::uint32_t kFastest = 0xFFFF;
    // Zero or less asks for the fastest, and so does anything too large for the two bytes.
    const std::uint32_t speed =
        kilobytes > 0 ? std::min<std::uint32_t>(kilobytes, kFastest) : kFastest;
    // A unit that refuses keeps a speed of its own.
    send({kSetCdSpeed, 0, kFastest >> 8, kFastest, speed >> 8, speed, 0, 0, 0, 0, 0, 0});
}

// Has to come before sendCueSheet(), as a unit takes a cue sheet only when it is set to write a
// session at once.
void Mmc::selectSessionAtOnce(const SessionParameters& parameters) const {
    constexpr std::uint32_t kPageFormat = 0x10, kHeader = 8, kPageLength = 0x32;
    constexpr std::uint8_t kWriteParameters = 0x05, kSessionAtOnce = 0x02, kTestWrite = 0x10,
                           kUnderrunFree = 0x40, kNextSessionAllowed = 0xC0, kXaSession = 0x20,
                           kUsualPause = 150;
    // A mode header that stays zero, then the page with its two leading bytes: 60 bytes in all.
    std::array<std::uint8_t, kHeader + 2 + kPageLength> list{};
    const auto page = std::span(list).subspan(kHeader);
    page[0] = kWriteParameters;
    page[1] = kPageLength;
    page[2] = kSessionAtOnce | (parameters.tests ? kTestWrite : 0) |
              (parameters.survivesUnderruns ? kUnderrunFree : 0);
    page[3] = parameters.leavesOpen ? kNextSessionAllowed : 0;
    page[8] = parameters.isXa ? kXaSession : 0;
    page[15] = kUsualPause;
    order(Result::notPossible, {kModeSelect10, kPageFormat, 0, 0, 0, 0, 0, 0, list.size(), 0},
          std::as_bytes(std::span(list)));
}

// The start is a negative block, as the lead-in lies before block 0.
std::int32_t Mmc::leadInStart() const {
    constexpr std::uint32_t kAsTime = 2, kAtip = 4, kSize = 28;
    // Its times count down from 100 minutes.
    constexpr int kEarliestMinute = 90, kBlockZero = 450'150;
    const Bytes atip = ask({kReadToc, kAsTime, kAtip, 0, 0, 0, 0, 0, kSize, 0}, kSize);
    // Also catches a failed answer, whose minute is 0.
    if (atip[8] < kEarliestMinute) throw Failure(Result::notPossible, "no lead-in for CD-Text");
    // A start at 97:15:17 is frame 437642 at 75 frames a second, and so block -12508.
    return static_cast<std::int32_t>(CdTime{atip[8], atip[9], atip[10]}.blocks()) - kBlockZero;
}

std::int32_t Mmc::nextWritable() const {
    constexpr std::uint32_t kByNumber = 1, kInvisibleTrack = 0xFF, kSize = 28;
    const Bytes track =
        ask({kReadTrackInformation, kByNumber, 0, 0, 0, kInvisibleTrack, 0, 0, kSize, 0}, kSize);
    // The four bytes make a signed number, since writing can start before block 0: FF FF FF 6A is
    // -150. A failed answer gives 0.
    return word(track, 12) << 16 | word(track, 14);
}

void Mmc::sendCueSheet(std::span<const std::byte> sheet) const {
    const auto size = static_cast<std::uint32_t>(sheet.size());
    order(Result::notPossible, {kSendCueSheet, 0, 0, 0, 0, 0, size >> 16, size >> 8, size, 0},
          sheet);
}

void Mmc::write(std::int32_t block, std::uint32_t count, std::span<const std::byte> bytes) const {
    // A negative block goes out as its two's complement, so -150 is sent as FF FF FF 6A.
    const auto at = static_cast<std::uint32_t>(block);
    // Unlike tryToWrite(), this waits within send() while the unit is busy, and throws once the
    // time for writing is over.
    order(Result::writeFailed,
          {kWrite10, 0, at >> 24, at >> 16, at >> 8, at, 0, count >> 8, count, 0}, bytes);
}

// False means that the unit is busy and has not taken the blocks, so the caller has to offer the
// same ones again. `blocks` must hold whole data blocks, as the count is rounded down.
bool Mmc::tryToWrite(std::uint32_t block, std::span<const std::byte> blocks, bool fast) const {
    constexpr std::uint32_t kStreaming = 0x80;
    const auto count = static_cast<std::uint32_t>(blocks.size() / kDataBlock);
    const auto sense = fast ? send({kWrite12, 0, block >> 24, block >> 16, block >> 8, block, 0, 0,
                                    count >> 8, count, kStreaming, 0},
                                   {}, blocks, false)
                            : send({kWrite10, 0, block >> 24, block >> 16, block >> 8, block, 0,
                                    count >> 8, count, 0},
                                   {}, blocks, false);
    // With only one try, a unit attention is not repeated but ends the writing here.
    if (sense && !isBecomingReady(*sense))
        throw Failure(isDiscGone(*sense) ? Result::discGone : Result::writeFailed,
                      "near block " + std::to_string(block), *sense);
    return !sense;
}

void Mmc::synchronizeCache() const {
    order(Result::writeFailed, {kSynchronizeCache, 0, 0, 0, 0, 0, 0, 0, 0, 0});
    // Some units answer early, and are not ready for minutes. Then they tell of a failure.
    while (shareOfWork()) std::this_thread::sleep_for(std::chrono::milliseconds(50));
    std::array<std::byte, 34> information;
    // Through send() and not discInformation(), whose zeros would hide that the unit refuses.
    if (const auto sense =
            send({kReadDiscInformation, 0, 0, 0, 0, 0, 0, 0, information.size(), 0}, information))
        throw Failure(Result::writeFailed, "the session is not closed", *sense);
}

}  // namespace tovan::recorder
