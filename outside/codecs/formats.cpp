/*
 * Holds the fixed table of file formats, each with its class id, extension, names and, if it can
 * be written, the FFmpeg settings for that. Registration and the creation of codecs both go
 * through this one table, so a new entry reaches both. The arrays in front of it are shared by
 * several formats and have one value for each step of quality.
 */
#include "outside/codecs/formats.h"

namespace tovan::codecs {

// The span points to static data, so callers may keep it, and pointers into it, for as long as the
// library is loaded.
std::span<const Format> formats() {
    // Index 0 is the best quality. The third step, for example, means 192,000 bits a second here,
    // 2 in `kLameSteps` and 6 in `kVorbisSteps`.
    static constexpr std::array<int, 5> kMusicRates{320'000, 256'000, 192'000, 128'000, 96'000};
    // Neighbouring steps may share a rate: the first two both give 128,000.
    static constexpr std::array<int, 5> kSmallRates{128'000, 128'000, 96'000, 96'000, 64'000};
    // On LAME's scale a smaller number is better, on that of Vorbis a larger one, so one array
    // rises and the other falls.
    static constexpr std::array<float, 5> kLameSteps{0, 1, 2, 5, 7};
    static constexpr std::array<float, 5> kVorbisSteps{9, 8, 6, 4, 2};

    // An entry without an Encoding leaves the optional empty, and fields that aren't named keep
    // the defaults of the struct. Class ids must stay unique, as a search finds the first match.
    // They must also stay the same: unregistering walks this table and wouldn't reach what was
    // installed under an earlier id.
    static constexpr Format all[] = {
        {"{0C1C2B0E-5B0B-4B43-9C2A-6E6F0B6F7A01}"_guid, u"mp3", u"MP3",
         // Older players know no later version of these tags.
         Encoding{.encoder = "libmp3lame",
                  .container = "mp3",
                  .options = "id3v2_version=3",
                  .bitRates = kMusicRates,
                  .variable = kLameSteps}},
        {"{0C1C2B0E-5B0B-4B43-9C2A-6E6F0B6F7A02}"_guid, u"wav", u"WAV",
         Encoding{.encoder = "pcm_s16le", .container = "wav"}},
        {"{0C1C2B0E-5B0B-4B43-9C2A-6E6F0B6F7A03}"_guid, u"wma", u"Windows Media Audio",
         Encoding{.encoder = "wmav2",
                  .container = "asf",
                  .bitRates = kSmallRates,
                  .leadIn = 2048,
                  .leadOut = 2048}},
        {"{0C1C2B0E-5B0B-4B43-9C2A-6E6F0B6F7A04}"_guid, u"ogg", u"Ogg Vorbis",
         Encoding{.encoder = "libvorbis",
                  .container = "ogg",
                  .bitRates = kMusicRates,
                  .variable = kVorbisSteps,
                  .alwaysVariable = true}},
        // The bare stream would keep neither its length nor its tags.
        {"{0C1C2B0E-5B0B-4B43-9C2A-6E6F0B6F7A05}"_guid, u"aac", u"AAC",
         // Its edit list is exact to the sample only in this unit. The usual "twoloop" is better
         // only below 64 kbit/s, and turns the beginning of a held note into noise.
         Encoding{.encoder = "aac",
                  .container = "ipod",
                  .options = "movie_timescale=44100",
                  .encoderOptions = "aac_coder=fast",
                  .bitRates = kSmallRates,
                  .runsUp = true}},
        {"{0C1C2B0E-5B0B-4B43-9C2A-6E6F0B6F7A06}"_guid, u"ac3", u"AC3",
         Encoding{.encoder = "ac3",
                  .container = "ac3",
                  .bitRates = {384'000, 256'000, 256'000, 192'000, 128'000},
                  .leadOut = 256,
                  .tagsInFront = true}},
        {"{0C1C2B0E-5B0B-4B43-9C2A-6E6F0B6F7A07}"_guid, u"flac", u"FLAC",
         Encoding{.encoder = "flac", .container = "flac"}},
        {"{0C1C2B0E-5B0B-4B43-9C2A-6E6F0B6F7A08}"_guid, u"m4a", u"M4A AAC"},
        {"{0C1C2B0E-5B0B-4B43-9C2A-6E6F0B6F7A09}"_guid, u"mpa", u"MPEG audio"},
        {"{0C1C2B0E-5B0B-4B43-9C2A-6E6F0B6F7A0A}"_guid, u"mpga", u"MPEG audio"},
        {"{0C1C2B0E-5B0B-4B43-9C2A-6E6F0B6F7A0B}"_guid, u"oga", u"Ogg audio"},
        {"{0C1C2B0E-5B0B-4B43-9C2A-6E6F0B6F7A0C}"_guid, u"opus", u"Opus"},
        {"{0C1C2B0E-5B0B-4B43-9C2A-6E6F0B6F7A0D}"_guid, u"aiff", u"AIFF"},
        {"{0C1C2B0E-5B0B-4B43-9C2A-6E6F0B6F7A0E}"_guid, u"aif", u"AIFF"},
    };
    return all;
}

}  // namespace tovan::codecs
