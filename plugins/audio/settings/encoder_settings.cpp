/*
 * Keeps the user's choice of encoder and translates it for the engine and the screen. The table
 * kEncoders, with an EncoderKind as its index, answers for the type, the name and the bit rates.
 * Load() and lastOf() make sure that the kind and quality they return fit the tables; the methods
 * that use `quality` as an index don't check it again.
 */
#include "plugins/audio/settings/encoder_settings.h"

#include "platform/base/format.h"
#include "platform/com/activation.h"
#include "plugins/audio/plugin.h"
#include "plugins/audio/resource_ids.h"

namespace tovan::brantor {
namespace {

using plugin::PluginSetting;
using Ladder = EncoderSettings::Ladder;

// MP3 at quality 1, which is 256 kbit/s in its ladder.
constexpr EncoderSettings kDefault;
constexpr PluginSetting<LONG> kKind{u"EncoderType", static_cast<LONG>(kDefault.kind)};
constexpr PluginSetting<LONG> kQuality{u"EncoderQuality", kDefault.quality};
/// Follows from the other two, and is only written.
constexpr PluginSetting<LONG> kRate{u"EncoderQualityRate"};

struct Encoder {
    std::u16string_view name;
    EncoderType type;
    std::optional<Ladder> ladder;
    // Must be a step that the ladder has, as lastOf() falls back on it unchecked. AC3 has 0 at
    // index 2 and so uses 1.
    int usualQuality = 2;
    bool isVariable = false;
};

constexpr Ladder kMp3Ladder{320, 256, 192, 128, 96};
// Has the qualities 0, 2 and 4; isStepOf() refuses 1 and 3 because their rate is 0.
constexpr Ladder kThreeSteps{128, 0, 96, 0, 64};

/// In the order of EncoderKind.
constexpr Encoder kEncoders[] = {
    {u"AC3", ENCODER_AC3, Ladder{384, 256, 0, 192, 128}, 1},
    {u"AAC", ENCODER_ACC, kThreeSteps},
    {u"FLAC", ENCODER_FLAC, std::nullopt, 0},
    {u"MP3", ENCODER_MP3, kMp3Ladder},
    {u"MP3", ENCODER_MP3, kMp3Ladder, 2, true},
    {u"MP3", ENCODER_MP3PRO, Ladder{96, 80, 64, 56, 48}},
    {u"MP3", ENCODER_MP3PRO, Ladder{150, 132, 105, 77, 60}, 2, true},
    {u"OGG", ENCODER_OGG, kMp3Ladder},
    {u"WAV", ENCODER_WAV, std::nullopt, 0},
    {u"WMA", ENCODER_WMA, kThreeSteps},
};

struct Step {
    EncoderQuality flag;
    int text;
};

// The index is the quality, so there must be as many steps as a Ladder has rates.
constexpr Step kSteps[] = {
    {QUALITY_BEST, text::kQualityBest}, {QUALITY_BETTER, text::kQualityHigh},
    {QUALITY_GOOD, text::kQualityHigh}, {QUALITY_NORMAL, text::kQualityNormal},
    {QUALITY_POOR, text::kQualityLow},
};

const Encoder& encoderOf(EncoderKind kind) {
    return kEncoders[static_cast<LONG>(kind)];
}

// "EncoderQuality3" for mp3. A change in the order of EncoderKind would give kinds each other's
// stored quality.
std::u16string ownQualityOf(EncoderKind kind) {
    return format(u"%s%d", kQuality.name, static_cast<LONG>(kind));
}

bool isStepOf(const EncoderSettings& encoder) {
    // The range comes first, since rate() uses the quality as an index. A kind without a ladder
    // has rate 0 and is never a step, which sends it through lastOf() to its usual quality 0.
    const bool isStep = encoder.quality >= 0 && encoder.quality < std::ssize(kSteps);
    return isStep && encoder.rate() != 0;
}

}  // namespace

bool isAvailable(EncoderKind kind) {
    const EncoderType type = encoderOf(kind).type;
    if (type == ENCODER_MP3 || type == ENCODER_WAV) return true;
    if (!Plugin::instance().GetAudioCodecsInstalled()) return false;
    ComPtr<Ostrel::IExtractTrackTaskQv2> task;
    // Stays true if the task can't be created, so the kind then counts as available.
    VARIANT_BOOL available = true;
    if (SUCCEEDED(CoCreateInstance(Ostrel::kExtractTrackTaskQv, &task))) {
        task->IsEncoderAvailable(type, &available);
    }
    return available;
}

EncoderSettings EncoderSettings::Load(const plugin::PluginHost& host) {
    const LONG number = host.get(kKind);
    // Checked before the number becomes an index into kEncoders.
    if (number < 0 || number >= std::ssize(kEncoders)) return kDefault;
    const bool available = isAvailable(EncoderKind{number});
    // The stored quality is kept when the kind is replaced: WMA at 4 becomes MP3 at 4, which is 96
    // kbit/s. If the kind lacks that step, lastOf() decides.
    const EncoderSettings stored{available ? EncoderKind{number} : kDefault.kind,
                                 host.get(kQuality)};
    return isStepOf(stored) ? stored : lastOf(host, stored.kind);
}

void EncoderSettings::save(const plugin::PluginHost& host) const {
    host.set(kKind, static_cast<LONG>(kind));
    host.set(kQuality, quality);
    host.set(kRate, rate());
    // Stored for this kind as well, so that the user finds it again after trying another kind.
    keepQuality(host);
}

EncoderSettings EncoderSettings::lastOf(const plugin::PluginHost& host, EncoderKind kind) {
    const int usual = encoderOf(kind).usualQuality;
    const EncoderSettings last{kind, host.get(PluginSetting<LONG>{ownQualityOf(kind), usual})};
    return isStepOf(last) ? last : EncoderSettings{kind, usual};
}

void EncoderSettings::keepQuality(const plugin::PluginHost& host) const {
    host.set(PluginSetting<LONG>{ownQualityOf(kind)}, quality);
}

std::u16string_view EncoderSettings::GetTypeName() const {
    return encoderOf(kind).name;
}

EncoderType EncoderSettings::GetEngineEncoderType() const {
    return encoderOf(kind).type;
}

EncoderQuality EncoderSettings::GetQualityFlags() const {
    const DWORD variable = encoderOf(kind).isVariable ? DWORD{QUALITY_ENABLE_VBR} : 0;
    return EncoderQuality{kSteps[quality].flag | variable};
}

std::optional<Ladder> EncoderSettings::GetBitrateLadder() const {
    return encoderOf(kind).ladder;
}

LONG EncoderSettings::rate() const {
    // The quality must be from 0 to 4 if there is a ladder.
    const auto ladder = GetBitrateLadder();
    return ladder ? (*ladder)[static_cast<std::size_t>(quality)] : 0;
}

std::u16string EncoderSettings::qualityText(const plugin::PluginHost& host,
                                            bool isFromFinerSound) const {
    if (GetBitrateLadder()) return host.ownText(kSteps[quality].text, rate());
    return host.ownText(isFromFinerSound ? text::kQualityOfCd : text::kQualityLossless);
}

std::u16string FormatConvertStatus(const plugin::PluginHost& host, std::u16string_view track,
                                   const EncoderSettings& encoder, bool isFromFinerSound) {
    return host.ownText(text::kConvertStatus, track, encoder.GetTypeName(),
                        encoder.qualityText(host, isFromFinerSound));
}

}  // namespace tovan::brantor
