#pragma once

#include <array>
#include <optional>

#include "codec/encoder_choice.h"
#include "plugins/framework/plugin_host.h"

namespace tovan::brantor {

/// The numbers are stored.
enum class EncoderKind : LONG { ac3, aac, flac, mp3, mp3Vbr, mp3Pro, mp3ProVbr, ogg, wav, wma };

/// Into which format, and how well, the user wants tracks of a CD converted.
struct EncoderSettings {
    /// In kbit/s, by quality; 0 for a step that the kind doesn't have.
    using Ladder = std::array<LONG, 5>;

    /// What is stored, or the nearest that can be had here.
    static EncoderSettings Load(const plugin::PluginHost& host);
    void save(const plugin::PluginHost& host) const;
    /// With the quality that was last chosen for the kind, or else suits it.
    static EncoderSettings lastOf(const plugin::PluginHost& host, EncoderKind kind);
    /// For lastOf().
    void keepQuality(const plugin::PluginHost& host) const;

    /// "MP3"; also the extension of its files.
    std::u16string_view GetTypeName() const;
    EncoderType GetEngineEncoderType() const;
    EncoderQuality GetQualityFlags() const;
    /// None for a kind that loses nothing.
    std::optional<Ladder> GetBitrateLadder() const;
    /// 0 without a ladder.
    LONG rate() const;
    /// "High (256 kbit/s)". What is read from a CD made of finer sound is no longer lossless.
    std::u16string qualityText(const plugin::PluginHost& host, bool isFromFinerSound = false) const;

    friend bool operator==(const EncoderSettings&, const EncoderSettings&) = default;

    EncoderKind kind = EncoderKind::mp3;
    /// From 0, the best, to 4.
    int quality = 1;
};

/// Whether the engine can encode it.
bool isAvailable(EncoderKind kind);

/// The line for the progress pane while that track is converted.
std::u16string FormatConvertStatus(const plugin::PluginHost& host, std::u16string_view track,
                                   const EncoderSettings& encoder, bool isFromFinerSound = false);

}  // namespace tovan::brantor
