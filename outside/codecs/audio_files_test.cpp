/*
 * Tests how sound files are read and written through AudioReader, AudioWriter and AudioCodecs,
 * largely against ffmpeg and ffprobe, which the shell must be able to find. A test makes a sound
 * with makeSound or holdTone, or has run call ffmpeg, then gets samples back through decode and
 * compares them exactly or with areLike. Damage is made by changing the bytes of a good file;
 * expectFailure then checks both the failure and the last error. The files lie in a folder of the
 * fixture, which GoogleTest builds anew for each test.
 */
#include <gmock/gmock.h>

#include <cmath>
#include <cstring>
#include <functional>
#include <numeric>
#include <sstream>

#include "codec/audio.h"
#include "codec/testing/installed_codecs.h"
#include "platform/base/locale.h"
#include "platform/testing/bad_sector.h"
#include "platform/testing/full_disk.h"
#include "platform/testing/temporary_folder.h"

namespace tovan {
namespace {

using namespace std::literals;
using testing::HasSubstr;
using Sound = std::vector<StereoSample>;

// The Cyrillic title doesn't fit into Latin-1, and the equals sign in the album is also what
// separates name and value in Vorbis comments.
const AudioTags kTags{.title = u"Дорога 二",
                      .artist = u"Björk & Søn",
                      .album = u"Best = of",
                      .genre = u"Polka",
                      .year = u"1987"};

/// Different on both sides and never the same twice.
Sound makeSound(int samples) {
    Sound sound(samples);
    for (int i = 0; i < samples; ++i) {
        // The pitch rises steadily, from about 140 Hz to about 326 Hz after three seconds, so that
        // a piece from the wrong place doesn't match by chance.
        const double phase = i * (0.02 + i * 1e-7);
        sound[i] = {static_cast<std::int16_t>(9000 * std::sin(phase) + i % 7),
                    static_cast<std::int16_t>(7000 * std::sin(1.5 * phase) - i % 5)};
    }
    return sound;
}

/// A part of a long note.
Sound holdTone(int start, int samples) {
    Sound sound(samples);
    for (int i = 0; i < samples; ++i) {
        // The angle depends on the place in the whole note: holdTone(100, n) gives just what
        // holdTone(0, 100 + n) has from sample 100 on.
        const auto level = static_cast<std::int16_t>(9000 * std::sin(0.05 * (start + i)));
        sound[i] = {level, level};
    }
    return sound;
}

/// Some decoders add noise of their own. A shift by one sample is more.
bool areLike(std::span<const StereoSample> a, std::span<const StereoSample> b, double noise = 100) {
    const auto difference = [](StereoSample a, StereoSample b) {
        return std::abs(a.left - b.left) + std::abs(a.right - b.right);
    };
    // The sum runs over the length of a, so b must be at least as long; an empty a counts as
    // alike. In a held tone a shift by one sample costs on average about 9000 * 0.05 * 2 / pi =
    // 286 on each side, 573 together, which is well above the limits of 100 and 200 in use.
    const double sum =
        std::transform_reduce(a.begin(), a.end(), b.begin(), 0.0, std::plus(), difference);
    return sum <= noise * static_cast<double>(a.size());
}

class AudioFiles : public testing::Test {
  protected:
    // Writes in two parts, so that the seam between two calls is tested as well. The last error
    // has to survive the end of the writer, since callers read it after this returns.
    bool encode(std::u16string_view name, EncoderType type, const Sound& sound) {
        AudioWriter writer(codecs_, folder_.path(name), {type, QUALITY_BETTER}, kTags);
        const auto half = std::span(sound).first(sound.size() / 2);
        return writer.write(half) && writer.write(std::span(sound).subspan(half.size())) &&
               writer.finish();
    }

    /// All of a file; nothing when that fails.
    std::optional<Sound> decode(std::u16string_view name) {
        AudioReader reader(codecs_, folder_.path(name));
        // Room for one sample more than promised, or a file that yields too many would go
        // unnoticed in the comparison below.
        Sound sound(reader.properties().samples + 1);
        const auto count = reader.read(sound);
        if (!count) return std::nullopt;
        EXPECT_EQ(*count, reader.properties().samples);
        sound.resize(*count);
        return sound;
    }

    /// Runs a program in the test's folder and answers with what it prints.
    std::string run(const std::string& command) {
        const std::string inFolder = "cd " + folder_.host().native() + " && " + command;
        std::string output;
        FILE* const pipe = popen(inFolder.c_str(), "r");
        // Reads to the end before pclose, as the program could otherwise break off at a closed
        // pipe. Error messages aren't caught here, only standard output.
        for (int c; (c = std::fgetc(pipe)) != EOF;) output += static_cast<char>(c);
        EXPECT_EQ(pclose(pipe), 0) << command;
        return output;
    }

    void expectFailure(const std::string& name, DWORD error) {
        // Clears what an earlier call has left, or a stale error could pass for the expected one.
        SetLastError(ERROR_SUCCESS);
        EXPECT_FALSE(decode(fromHostName(name))) << name;
        EXPECT_EQ(GetLastError(), error) << name;
    }

    // Members are built in this order and destroyed in the reverse one, so the codecs are
    // installed before codecs_ exists and for as long as it does.
    const InstalledCodecs installed_;
    const AudioCodecs codecs_;
    const TemporaryFolder folder_;
};

// Shared by the tests that go through the encoders. The endings are capitals here and small
// letters elsewhere, so both spellings have to be understood.
constexpr struct {
    EncoderType type;
    std::u16string_view name;
    /// Whether the file keeps the exact length.
    bool exact = true;
} kEncoders[] = {{ENCODER_MP3, u"a.MP3"},  {ENCODER_WAV, u"a.WAV"}, {ENCODER_WMA, u"a.WMA", false},
                 {ENCODER_OGG, u"a.OGG"},  {ENCODER_ACC, u"a.AAC"}, {ENCODER_AC3, u"a.AC3", false},
                 {ENCODER_FLAC, u"a.FLAC"}};

TEST_F(AudioFiles, OfEveryEncoderOpenInOtherPrograms) {
    const Sound sound = makeSound(3 * kSamplesPerSecond + 1234);
    for (const auto& [type, name, exact] : kEncoders) {
        ASSERT_TRUE(encode(name, type, sound)) << GetLastError();
        const std::string found =
            run("ffprobe -v error -of default=nw=1 -show_entries "
                "format=duration:stream=sample_rate,channels:format_tags:stream_tags " +
                toHostName(name));
        // The first letter of each tag name is left out, because it may be a capital or not:
        // "itle=" fits both "title=" and "Title=".
        for (const char* line :
             {"sample_rate=44100\n", "channels=2\n", "itle=Дорога 二\n", "rtist=Björk & Søn\n",
              "lbum=Best = of\n", "enre=Polka\n", "ate=1987\n"}) {
            EXPECT_THAT(found, HasSubstr(line)) << toHostName(name);
        }
        // Skips the nine characters of "duration=". The sound has 3 * 44100 + 1234 = 133534
        // samples, which last 3.028 seconds.
        const double seconds = std::stod(found.substr(found.find("duration=") + 9));
        EXPECT_NEAR(seconds, 3.028, exact ? 0.05 : 0.12) << toHostName(name);

        const auto decoded = decode(name);
        ASSERT_TRUE(decoded) << toHostName(name);
        const bool lossless = type == ENCODER_WAV || type == ENCODER_FLAC;
        // Each condition binds only the encoders it concerns: the length those marked as exact,
        // the next one, sample for sample, WAV and FLAC.
        EXPECT_TRUE(!exact || decoded->size() == sound.size()) << toHostName(name);
        EXPECT_TRUE(!lossless || *decoded == sound) << toHostName(name);
        EXPECT_EQ(AudioReader(codecs_, folder_.path(name)).tags().year, u"1987");
    }
}

TEST_F(AudioFiles, OfEveryEncoderKeepTheirLastNote) {
    constexpr std::size_t kEnd = kSamplesPerSecond / 20;
    constexpr std::size_t kMostSilence = kSamplesPerSecond / 10;
    // 40 * 2048 samples are 80 full AAC frames of 1024. The additions go 0, 204, 1000 and, with
    // one more full frame, 880 samples beyond that, so an encoder that drops an unfinished frame
    // at the end is found out.
    for (const int inLastFrame : {0, 204, 1000, 1904}) {
        const Sound sound = holdTone(0, 40 * 2048 + inLastFrame);
        const std::size_t from = sound.size() - kEnd;
        for (const auto& [type, name, exact] : kEncoders) {
            SCOPED_TRACE(toHostName(name) + " with " + std::to_string(inLastFrame));
            ASSERT_TRUE(encode(name, type, sound));
            const Sound decoded = decode(name).value();
            // Nothing in such a file says that its sound comes later.
            const std::size_t delay = type == ENCODER_AC3 ? 256 : 0;
            // Has to stop the test when it fails: areLike reads the decoded sound up to from +
            // delay + kEnd, which is just sound.size() + delay.
            ASSERT_GE(decoded.size(), sound.size() + delay);
            EXPECT_LE(decoded.size(), sound.size() + kMostSilence);
            constexpr double kNoise = 200;
            EXPECT_TRUE(areLike(std::span(sound).subspan(from),
                                std::span(decoded).subspan(from + delay), kNoise));
        }
    }
}

TEST_F(AudioFiles, AreDecodedAsOtherProgramsDo) {
    constexpr const char* kFiles[] = {"-ar 48000 a.mp3",
                                      "-ar 22050 -c:a libvorbis a.ogg",
                                      "-ar 96000 -sample_fmt s32 a.flac",
                                      "-ar 32000 -c:a wmav2 a.wma",
                                      "-ar 48000 a.m4a",
                                      "-ar 8000 -ac 1 a.wav",
                                      "-ar 48000 -ac 6 a.ac3",
                                      "-c:a pcm_f32le b.wav",
                                      "-c:a pcm_s24le c.wav",
                                      "-f adts a.aac"};
    // The tones differ between the sides, so swapped channels show.
    run("ffmpeg -v error -f lavfi -i 'aevalsrc=0.3*sin(900*t*t)|0.2*sin(700*t*t):d=2.345' "
        "-c:a pcm_s24le source.wav");
    for (const std::string file : kFiles) {
        run("ffmpeg -v error -i source.wav " + file);
        // The last word is the name of the file, here and in the tables of later tests: "-ar 48000
        // a.mp3" gives "a.mp3".
        const std::string name = file.substr(file.rfind(' ') + 1);
        // One channel goes to both sides as loud as it is, and six are mixed within full scale.
        const std::string sides =
            name == "a.wav" ? "-af 'pan=stereo|c0=c0|c1=c0'" : "-ac 2 -rematrix_maxval 1";
        run("ffmpeg -v error -y -i " + name + " " + sides + " -ar 44100 -f f32le exact");
        const std::string bytes = folder_.read("exact");
        std::vector<float> exact(bytes.size() / sizeof(float));
        std::memcpy(exact.data(), bytes.data(), bytes.size());
        Sound expected;
        // A level of 1.0 would give 32768, one too many for 16 bits, but the source stays at 0.3
        // of full scale, near 9830.
        const auto nearest = [](float level) {
            return static_cast<std::int16_t>(std::lrint(level * 32768));
        };
        for (std::size_t i = 0; i < exact.size(); i += 2)
            expected.push_back({nearest(exact[i]), nearest(exact[i + 1])});

        const auto decoded = decode(fromHostName(name));
        ASSERT_TRUE(decoded) << name << GetLastError();
        EXPECT_NEAR(decoded->size(), 2.345 * kSamplesPerSecond, 3000) << name;
        // The lengths may differ by what encoders add, within 3000 samples or 68 milliseconds of
        // 2.345 seconds. As far as both sounds reach, the samples have to be equal, without any
        // allowance for noise.
        const std::size_t common = std::min(decoded->size(), expected.size());
        EXPECT_TRUE(std::equal(decoded->begin(), decoded->begin() + common, expected.begin()))
            << name;
    }
}

TEST_F(AudioFiles, LeaveOutTheSilenceThatEncodersAdd) {
    std::filesystem::copy(FIXTURES "/silence_told_by_tag.m4a", folder_.host() / "a.m4a");
    EXPECT_EQ(decode(u"a.m4a").value().size(), 10000u);
    // Its edit list leaves out the silence as well, but in milliseconds.
    std::filesystem::copy(FIXTURES "/cut_told_by_tag.m4a", folder_.host() / "b.m4a");
    // A millisecond is about 44 samples, so the edit list alone couldn't give this exact count;
    // the tag has to decide.
    EXPECT_EQ(decode(u"b.m4a").value().size(), 9236u);

    const Sound sound = makeSound(50'000);
    ASSERT_TRUE(encode(u"one.mp3", ENCODER_MP3, sound));
    EXPECT_EQ(decode(u"one.mp3").value().size(), sound.size());
    // The header of joined files tells only of the first, and there are tags in the middle.
    run("cat one.mp3 one.mp3 > two.mp3");
    EXPECT_EQ(decode(u"two.mp3").value().size(), 2 * sound.size());
}

TEST_F(AudioFiles, CutFromOneRecordingLeaveNoSeams) {
    // Two of them end with a few samples in a packet of their own.
    constexpr int kEnds[] = {40 * 1024 + 33, 80 * 1024 + 61, 2 * kSamplesPerSecond};
    constexpr std::pair<std::u16string_view, const char*> kFiles[] = {
        {u"a.m4a", "-c:a aac"},
        {u"b.m4a", "-c:a aac -movie_timescale 600"},
        {u"c.m4a", "-c:a alac"},
        {u"d.mp4", "-c:a libmp3lame"}};
    const Sound held = holdTone(0, kEnds[2]);
    ASSERT_TRUE(encode(u"all.wav", ENCODER_WAV, held));
    // The parts have 40993, 40988 and 6219 samples. The first two are 40 frames of 1024 and 33 or
    // 28 samples more, which are easily lost with the last packet.
    for (int start = 0; const int end : kEnds) {
        std::string command = "ffmpeg -v error -y -i all.wav";
        // One run makes all four files. The trimmed sound would keep its old times, so asetpts
        // lets each part begin at zero, and -y replaces the files of the round before.
        for (const auto& [name, options] : kFiles)
            command +=
                " -b:a 256k "s + options + " -af atrim=start_sample=" + std::to_string(start) +
                ":end_sample=" + std::to_string(end) + ",asetpts=PTS-STARTPTS " + toHostName(name);
        run(command);
        for (const auto& [name, options] : kFiles) {
            const Sound part = decode(name).value_or(Sound());
            ASSERT_EQ(part.size(), end - start) << options;
            // The next part begins right behind these samples, so a loss or a shift here would be
            // heard as a seam.
            const auto last = std::span(part).last(1000);
            EXPECT_TRUE(areLike(last, std::span(held).subspan(end - last.size()))) << options;
        }
        start = end;
    }
}

TEST_F(AudioFiles, ConvertedToAacLeaveNoSeams) {
    // The tone begins at the angles 5, 6, 7 and 8, so its first sample is about -8630, -2515, 5913
    // or 8904. The jump out of silence is different each time.
    for (const int start : {100, 120, 140, 160}) {
        const Sound held = holdTone(start, 50'020);
        AudioWriter writer(codecs_, folder_.path(u"a.m4a"), {ENCODER_ACC, QUALITY_NORMAL}, {});
        ASSERT_TRUE(writer.write(held) && writer.finish());
        // The duration is in the track's own units, so 50020 means that a unit is one sample and
        // that neither delay nor padding is counted.
        EXPECT_EQ(run("ffprobe -v error -of csv=p=0 -show_entries stream=duration_ts a.m4a"),
                  "50020\n");
        const Sound decoded = decode(u"a.m4a").value();
        ASSERT_EQ(decoded.size(), held.size());
        // Compares in short pieces, because a click of a few milliseconds would vanish in the
        // average of the whole sound.
        for (int at = 0; at < 2000; at += 100)
            EXPECT_TRUE(areLike(std::span(decoded).subspan(at, 100), std::span(held).subspan(at)))
                << at << " after " << start;
    }
}

TEST_F(AudioFiles, ArePlayedAsTheirEditListSays) {
    const Sound sound = makeSound(50'000);
    ASSERT_TRUE(encode(u"all.wav", ENCODER_WAV, sound));
    // The offset makes both files begin with an empty edit of half a second. Such a pause isn't
    // played: the sound is expected back without silence in front.
    run("ffmpeg -v error -itsoffset 0.5 -i all.wav -c:a alac late.m4a -c:a alac cut.m4a");
    EXPECT_TRUE(decode(u"late.m4a") == sound);

    // A pause of half a second, and what follows it.
    std::string cut = folder_.read("cut.m4a");
    // Behind the name stand four bytes of version and flags, four with the number of edits and the
    // first edit of twelve, hence 24. The eight bytes written there are the second edit's
    // duration, 0x3E8 = 1000 units of a millisecond, and its start, 0x1388 = 5000 samples. One
    // second from there ends at 5000 + 44100 = 49100.
    const std::size_t second = cut.find("elst") + 24;
    folder_.write("cut.m4a", cut.replace(second, 8, "\0\0\3\xE8\0\0\x13\x88"s));
    EXPECT_TRUE(decode(u"cut.m4a") == Sound(sound.begin() + 5000, sound.begin() + 49'100));
}

TEST_F(AudioFiles, JoinedMp3FilesAreWholeWhateverTheirRates) {
    run("ffmpeg -v error -f lavfi -i sine=d=60 long.mp3 -t 3 -ar 22050 low.mp3 -t 3 end.mp3");
    // At 22050 Hz an MP3 frame holds 576 samples instead of 1152, so neither the rate nor the
    // frame length of the first file may be applied to the next. The second number is the sum of
    // the lengths in seconds.
    for (const auto& [parts, seconds] :
         {std::pair("long.mp3 end.mp3", 63), std::pair("end.mp3 low.mp3", 6),
          std::pair("low.mp3 long.mp3", 63)}) {
        run("cat "s + parts + " > joined.mp3");
        EXPECT_NEAR(decode(u"joined.mp3").value_or(Sound()).size(), seconds * kSamplesPerSecond,
                    kSamplesPerSecond / 10)
            << parts;
        // The length told for information must be one that can be reached: a seek to one second
        // before it and a read from there have to succeed.
        AudioReader reader(codecs_, folder_.path(u"joined.mp3"), AudioReader::For::information);
        Sound last(kSamplesPerSecond);
        EXPECT_TRUE(reader.seek(reader.properties().samples - last.size()) && reader.read(last))
            << parts;
    }
}

TEST_F(AudioFiles, JoinedMp3FilesLoseNothingToTheTagsBetweenThem) {
    const Sound sound = makeSound(50'000);
    ASSERT_TRUE(encode(u"one.mp3", ENCODER_MP3, sound));
    const std::string one = folder_.read("one.mp3");
    // An APEv2 item: its size 0x0F80 = 3968, its flags, its name with a zero behind it and then
    // the 3968 bytes of its value.
    const std::string items = "\x80\x0F\0\0\0\0\0\0Comment\0"s + std::string(3968, 'x');
    // Makes a header or footer of 32 bytes. The size in it counts the items and the footer but not
    // the header: 16 + 3968 + 32 = 4016.
    const auto mark = [&](char flags) {
        const auto size = static_cast<std::uint16_t>(items.size() + 32);
        return "APETAGEX\xD0\x07\0\0"s + static_cast<char>(size) + static_cast<char>(size >> 8) +
               "\0\0\1\0\0\0\0\0\0"s + flags + std::string(8, '\0');
    };
    // The top byte of the flags tells the marks apart: 0x80 says that the tag has a header, 0x20
    // that this mark is the header itself. A lone footer has neither.
    const std::pair<const char*, std::string> tags[] = {
        {"with both marks", mark('\xA0') + items + mark('\x80')},
        {"with a footer", items + mark(0)}};
    for (const auto& [kind, tag] : tags) {
        folder_.write("joined.mp3", one + tag + one + tag);
        EXPECT_EQ(decode(u"joined.mp3").value_or(Sound()).size(), 2 * sound.size()) << kind;
    }
}

TEST_F(AudioFiles, OfUnusualMakeAreReadInFull) {
    run("ffmpeg -v error -f lavfi -i sine=d=2 a.flac -ar 48000 b.flac a.ogg a.oga a.opus a.aiff");
    run("ffmpeg -v error -f lavfi -i sine=d=3 b.ogg && cat a.ogg b.ogg > chained.ogg");
    run("cat a.ogg a.ogg > twice.ogg");
    // As from the middle of a broadcast.
    run("ffmpeg -v error -f lavfi -i anoisesrc=d=9 c.ogg && "
        "ffmpeg -v error -copyts -ss 4 -i c.ogg -c copy radio.ogg");
    // Twenty bursts of noise a second, each with a sharp onset. At such places a Vorbis encoder
    // may change between short and long blocks, and both sizes have to be counted rightly.
    run("ffmpeg -v error -f lavfi -i "
        "'aevalsrc=0.8*random(0)*exp(-60*mod(t\\,0.05)):d=3:s=44100' -ac 2 drums.ogg");
    // As long as a real ID3v1 tag, 128 bytes. FLAC files don't normally have one, yet it mustn't
    // count as damage.
    const std::string id3v1 = "TAG" + std::string(125, ' ');
    for (const char* name : {"a.flac", "b.flac"}) folder_.write(name, folder_.read(name) + id3v1);
    // Expected seconds and the allowed difference in samples. radio.ogg keeps the times of its
    // source, about 4 to 9 seconds, so its length is 5 and not the 9 that its last time stamp
    // says; where the cut falls is uncertain by up to a second.
    const std::tuple<std::u16string_view, int, int> cases[] = {
        {u"a.flac", 2, 0},    {u"b.flac", 2, 0},         {u"a.oga", 2, 0},
        {u"a.opus", 2, 1},    {u"a.aiff", 2, 0},         {u"chained.ogg", 5, 0},
        {u"twice.ogg", 4, 0}, {u"radio.ogg", 5, 44'100}, {u"drums.ogg", 3, 0}};
    for (const auto& [name, seconds, slack] : cases)
        EXPECT_NEAR(decode(name).value_or(Sound()).size(), seconds * kSamplesPerSecond, slack)
            << toHostName(name);

    // What ffmpeg hears in the broadcast is the measure for its exact length, alone and with three
    // seconds of another file behind it.
    run("ffmpeg -v error -i radio.ogg -ac 2 radio.wav && cat radio.ogg b.ogg > recorded.ogg");
    const std::size_t heard = decode(u"radio.wav").value().size();
    EXPECT_EQ(decode(u"radio.ogg").value().size(), heard);
    EXPECT_EQ(decode(u"recorded.ogg").value().size(), heard + 3 * kSamplesPerSecond);
    // Whoever records a broadcast gets headers, then what is just being sent, up to any byte.
    const std::string sent = folder_.read("c.ogg");
    // Pages count from zero, and each begins with "OggS": findPage(0) is the beginning of the
    // file, findPage(2) the first page behind the headers.
    const auto findPage = [&](int number) {
        std::size_t at = 0;
        while (number-- > 0) at = sent.find("OggS", at + 1);
        return at;
    };
    // The two pages of headers, then the stream from its sixth page on, as if the pages between
    // had been missed.
    const std::string live = sent.substr(0, findPage(2)) + sent.substr(findPage(5));
    // The second link breaks off 900 bytes into a page. That rest is to be ignored, so the sound
    // must be the same as with a cut right before that page.
    folder_.write("live.ogg", live + sent.substr(0, findPage(4) + 900));
    folder_.write("whole.ogg", live + sent.substr(0, findPage(4)));
    EXPECT_EQ(decode(u"live.ogg").value_or(Sound()), decode(u"whole.ogg").value());

    const Sound whole = decode(u"chained.ogg").value();
    AudioReader reader(codecs_, folder_.path(u"chained.ogg"));
    // The first link has 88200 samples, so the first two places lie in the second link and the
    // last one leads back into the first.
    for (const int place : {150'000, 200'000, 5'000}) {
        Sound some(400);
        ASSERT_TRUE(reader.seek(place) && reader.read(some));
        EXPECT_TRUE(std::equal(some.begin(), some.end(), whole.begin() + place)) << place;
    }

    // As dictation machines write them, and FLAC in Ogg.
    for (const auto& [name, codec] :
         {std::pair(u"ima.wav", "adpcm_ima_wav"), {u"ms.wav", "adpcm_ms"}, {u"b.oga", "flac"}}) {
        SCOPED_TRACE(codec);
        run("ffmpeg -v error -f lavfi -i sine=d=300 -ar 22050 -c:a "s + codec + " " +
            toHostName(name));
        const Sound all = decode(name).value();
        // Seeks through five minutes at once. The last second has to be the same as when
        // everything before it is decoded too.
        AudioReader recording(codecs_, folder_.path(name));
        Sound end(kSamplesPerSecond);
        ASSERT_TRUE(recording.seek(all.size() - end.size()));
        EXPECT_EQ(recording.read(end), end.size());
        EXPECT_TRUE(std::equal(end.begin(), end.end(), all.end() - end.size()));
    }

    std::string chain = folder_.read("chained.ogg");
    // Eight other bytes of the same length leave all sizes right, but the checksum of their Ogg
    // page no longer fits.
    folder_.write("damaged.ogg", chain.replace(chain.size() - 3000, 8, "damaged!"));
    expectFailure("damaged.ogg", ERROR_INVALID_DATA);
}

TEST_F(AudioFiles, ChainedInOggAreHeardAsTheirLinksAre) {
    run("ffmpeg -v error -f lavfi -i 'aevalsrc=0.3*sin(900*t*t)|0.2*sin(700*t*t):d=2.345:s=48000' "
        "-ar 44100 a.ogg -ar 22050 -ac 1 low.ogg b.opus -c:a flac c.oga");
    const std::string vorbis = folder_.read("a.ogg");
    // Headers without any sound: its first two pages.
    folder_.write("none.ogg", vorbis.substr(0, vorbis.find("OggS", vorbis.find("OggS", 4) + 4)));
    folder_.write("tag", "TAG" + std::string(125, ' '));

    // Opens for information, so the length is asked for without decoding the file here.
    const auto lengthOf = [&](std::u16string_view name) {
        AudioReader reader(codecs_, folder_.path(name), AudioReader::For::information);
        return reader.properties().samples;
    };
    for (const std::string links : {"a.ogg a.ogg a.ogg", "a.ogg low.ogg b.opus c.oga",
                                    "none.ogg b.opus none.ogg a.ogg tag none.ogg"}) {
        SCOPED_TRACE(links);
        run("cat " + links + " > chain.ogg");
        // The measure is each link decoded by itself, one after the other. Links without sound and
        // the tag between them add nothing.
        Sound expected;
        std::istringstream names(links);
        for (std::string name; names >> name;) {
            if (name == "none.ogg" || name == "tag") continue;
            const Sound link = decode(fromHostName(name)).value();
            expected.insert(expected.end(), link.begin(), link.end());
        }
        EXPECT_TRUE(decode(u"chain.ogg") == expected);
        EXPECT_EQ(lengthOf(u"chain.ogg"), expected.size());
        AudioReader reader(codecs_, folder_.path(u"chain.ogg"));
        // Each link has about 103414 samples, so the 4000 from 100000 on run across the border
        // between the first two that have sound. Going there from near the end also tests a step
        // back.
        for (const std::size_t place : {expected.size() - 5000, std::size_t{100'000}}) {
            Sound some(4000);
            ASSERT_TRUE(reader.seek(place) && reader.read(some));
            EXPECT_TRUE(areLike(some, std::span(expected).subspan(place))) << place;
        }
    }

    // At another rate than that of a CD, they are converted as one.
    run("cat b.opus b.opus b.opus > chain.ogg && ffmpeg -v error -i b.opus -f f32le part && "
        "cat part part part | ffmpeg -v error -f f32le -ar 48000 -ac 2 -i - -ar 44100 all.wav");
    const Sound chain = decode(u"chain.ogg").value();
    const Sound all = decode(u"all.wav").value();
    // Links converted one by one could each round their length and leave a seam. The measure is
    // therefore three decoded parts, joined first and converted together. The last 100 samples are
    // left out below, where converters may end differently.
    ASSERT_EQ(chain.size(), all.size());
    EXPECT_TRUE(std::equal(chain.begin(), chain.end() - 100, all.begin()));
}

TEST_F(AudioFiles, ChainedInOggAreDamagedIfAnyLinkIs) {
    run("ffmpeg -v error -f lavfi -i anoisesrc=d=5:a=0.3:seed=1 a.ogg -ar 48000 b.opus");
    const std::string whole = folder_.read("a.ogg");
    const std::string other = folder_.read("b.opus");
    const std::string cut = whole.substr(0, whole.size() * 2 / 3);
    std::string spoilt = whole;
    spoilt.replace(spoilt.size() / 2, 8, "damaged!");
    std::string withoutHeader = whole;
    // The first page has 28 bytes of its own before its packet, a byte and the word "vorbis". From
    // byte 30 on, that word is lost from its second letter.
    withoutHeader.replace(30, 8, "damaged!");
    for (const std::string& link : {cut, spoilt, withoutHeader}) {
        // The bad link stands first, in the middle and last, so that good sound before or behind
        // it can't hide it.
        for (const std::string& chain : {link + other, other + link + other, other + link}) {
            folder_.write("chain.ogg", chain);
            expectFailure("chain.ogg", ERROR_INVALID_DATA);
        }
    }
}

TEST_F(AudioFiles, OfBigEndianSamplesAreNoNoise) {
    const Sound sound = makeSound(50'000);
    // Puts the highest byte first: big(16, 2) gives 0 and 16. A negative sample is widened with
    // set bits, of which the lowest two bytes are still right.
    const auto big = [](std::size_t number, int bytes = 4) {
        std::string text;
        while (bytes-- > 0) text += static_cast<char>(number >> 8 * bytes);
        return text;
    };
    std::string samples;
    for (const StereoSample each : sound) samples += big(each.left, 2) + big(each.right, 2);
    // The 36 bytes besides the samples are "WAVE" with 4, the format with 8 + 16 and the head of
    // the data with 8. One second takes 44100 * 4 = 176400 bytes.
    const std::string rifx = "RIFX" + big(samples.size() + 36) + "WAVEfmt " + big(16) + big(1, 2) +
                             big(2, 2) + big(44'100) + big(176'400) + big(4, 2) + big(16, 2) +
                             "data" + big(samples.size()) + samples;
    folder_.write("big.wav", rifx);
    EXPECT_TRUE(decode(u"big.wav") == sound);
    folder_.write("cut.wav", rifx.substr(0, rifx.size() / 2));
    expectFailure("cut.wav", ERROR_INVALID_DATA);
}

TEST_F(AudioFiles, ThatAreDamagedNeverPassAsWhole) {
    const Sound sound = makeSound(3 * kSamplesPerSecond);
    for (const auto& [type, name, exact] : kEncoders) {
        ASSERT_TRUE(encode(name, type, sound));
        const std::string whole = folder_.read(toHostName(name));
        folder_.write("cut" + toHostName(name), whole.substr(0, whole.size() * 2 / 3));
        expectFailure("cut" + toHostName(name), ERROR_INVALID_DATA);
    }
    // Its header was written before its length was known.
    run("ffmpeg -v error -i a.FLAC -f flac - > piped.flac");
    // A pipe can't be rewound to fill in the length. The whole file must be read in spite of that,
    // and the cut one still be recognised, though no count tells what is lacking.
    const std::string piped = folder_.read("piped.flac");
    EXPECT_TRUE(decode(u"piped.flac") == sound);
    folder_.write("piped.flac", piped.substr(0, piped.size() * 2 / 3));
    expectFailure("piped.flac", ERROR_INVALID_DATA);
    // These three have checksums over their frames or pages, so eight wrong bytes can't go
    // unnoticed.
    for (const char* name : {"a.FLAC", "a.OGG", "a.AC3"}) {
        std::string damaged = folder_.read(name);
        damaged.replace(damaged.size() / 2, 8, "\x55\xAA\x01\xFF\x13\x37\x42\x99");
        folder_.write("damaged", damaged);
        std::filesystem::rename(folder_.host() / "damaged", folder_.host() / name);
        expectFailure(name, ERROR_INVALID_DATA);
    }
}

/// Where a file has silence in place of damaged sound, in seconds.
struct Missing {
    double from = 0;
    // Zero means that nothing is missing, both in what a case expects and in what is measured.
    double to = 0;
};

TEST_F(AudioFiles, LackOnlyWhatIsDamaged) {
    run("ffmpeg -v error -f lavfi -i 'aevalsrc=0.3*sin(900*t*t)|0.2*sin(700*t*t):d=9' source.wav");
    std::string garbage;
    // A fixed series of numbers, so each run meets the same bytes. The upper eight bits are taken
    // of each, and the arithmetic wraps at 32 bits.
    for (std::uint32_t random = 1; garbage.size() < 2500;)
        garbage += static_cast<char>((random = random * 1664525 + 1013904223) >> 24);
    // An ID3v2.3 tag whose size has seven bits to a byte: 0x10 * 128 = 2048. Its content of set
    // bits resembles the beginnings of MP3 frames, so it has to be skipped by its size.
    const std::string tag = "ID3\3\0\0\0\0\x10\0"s + std::string(2048, '\xFF');
    using Change = std::function<void(std::string&)>;
    // Keeps the length of the file, so that what follows stays in its place; insert moves it
    // instead.
    const Change overwrite = [&](std::string& file) {
        file.replace(file.size() / 2, garbage.size(), garbage);
    };
    const Change overwriteTwice = [&](std::string& file) {
        overwrite(file);
        file.replace(file.size() / 3, 600, garbage, 0, 600);
    };
    const Change insert = [&](std::string& file) { file.insert(file.size() / 2, garbage); };
    const Change insertTag = [&](std::string& file) {
        file.insert(file.find("\xFF\xFB", file.size() / 2), tag);
    };
    const Change cut = [](std::string& file) { file.resize(file.size() * 2 / 3); };
    const Change cutLastFrame = [](std::string& file) { file.resize(file.size() - 100); };
    const Change breakFirstFrame = [&](std::string& file) {
        file.replace(file.find("mdat") + 4, 300, garbage, 0, 300);
    };
    // The word "moov" has its size in four bytes before it, and in front of those the sound ends.
    // 104 bytes back are thus the last 100 of the sound, provided that the index stands behind it.
    const Change breakLastFrame = [&](std::string& file) {
        file.replace(file.rfind("moov") - 104, 100, garbage, 0, 100);
    };
    const Change wrap = [&](std::string& file) {
        file = tag + "junk" + file + std::string(900, '\0') + "TAG" + std::string(125, ' ');
    };

    // The silence may not begin before most.from nor end after most.to. At 128 kbit/s the middle
    // of nine seconds is 4.5, and 2500 bytes last 0.16 seconds, hence 4.4 to 4.8. Inserted bytes
    // take no time of their own and cost less. Where the bit rate varies, the middle of the file
    // isn't that of the sound, and the range is wider.
    const struct {
        std::string_view file;
        Change change;
        Missing most;
    } cases[] = {{"a.mp3", overwrite, {4.4, 4.8}},
                 {"a.mp3", overwriteTwice, {2.9, 4.8}},
                 {"a.mp3", insert, {4.4, 4.6}},
                 {"a.mp3", insertTag, {}},
                 {"a.mp3", cut, {5.9, 9}},
                 {"a.mp3", cutLastFrame, {}},
                 {"a.mp3", wrap, {}},
                 {"-q:a 2 a.mp3", overwrite, {3, 6}},
                 {"-ar 48000 a.mp3", overwrite, {4.4, 4.8}},
                 {"-write_xing 0 a.mp3", overwrite, {4.4, 4.8}},
                 {"-write_xing 0 a.mp3", cutLastFrame, {}},
                 {"-c:a mp2 a.mpa", overwrite, {4.4, 4.8}},
                 {"-f adts a.aac", overwrite, {4.4, 4.8}},
                 {"-f adts a.aac", cutLastFrame, {}},
                 {"a.ac3", overwrite, {4.4, 4.8}},
                 {"a.m4a", overwrite, {4.2, 4.8}},
                 {"a.m4a", breakFirstFrame, {0, 0.03}},
                 {"a.m4a", breakLastFrame, {}},
                 {"-movflags faststart a.m4a", cut, {5.8, 9}},
                 {"a.ogg", overwrite, {3, 6}},
                 {"a.flac", overwrite, {4, 5}},
                 {"a.flac", insert, {4, 5}},
                 {"a.flac", cut, {5.5, 9}},
                 {"a.wma", overwrite, {4.2, 4.9}}};
    for (int number = 0; const auto& [file, change, most] : cases) {
        SCOPED_TRACE(std::to_string(number++) + ": " + std::string(file));
        run("ffmpeg -v error -y -i source.wav " + std::string(file));
        const std::string name(file.substr(file.rfind(' ') + 1));
        const Sound whole = decode(fromHostName(name)).value();
        std::string bytes = folder_.read(name);
        change(bytes);
        folder_.write(name, bytes);

        AudioReader reader(codecs_, folder_.path(fromHostName(name)));
        // Damage mustn't change the length, or all that follows would be shifted. Where no silence
        // is expected, one MP3 frame of 1152 samples may be lost from the length instead.
        EXPECT_NEAR(reader.properties().samples, whole.size(), most.to == 0 ? 1152 : 0);
        Sound heard(whole.size());
        Missing missing;
        constexpr std::size_t kStep = kSamplesPerSecond / 100;
        for (std::size_t at = 0; at + kStep <= heard.size(); at += kStep) {
            bool isDamaged = false;
            // With a place for isDamaged the read goes on over damaged sound and reports it;
            // decode passes none and fails at the same spot.
            ASSERT_TRUE(reader.read(std::span(heard).subspan(at, kStep), &isDamaged));
            if (!isDamaged) continue;
            // The first damaged step of 10 milliseconds sets the beginning, and each further one
            // moves the end. Good sound between two damaged places is therefore inside the range.
            if (missing.to == 0) missing.from = double(at) / kSamplesPerSecond;
            missing.to = double(at + kStep) / kSamplesPerSecond;
        }
        EXPECT_GE(missing.from, most.from);
        EXPECT_LE(missing.to, most.to);
        EXPECT_EQ(missing.to > 0, most.to > 0);
        // Decoders need a moment to get going again.
        const auto isWhole = [&](double from, double to) {
            // A range that ends before it begins becomes empty, and areLike accepts that. This
            // happens in front of damage at the very start, and also when nothing is missing.
            const auto begin = static_cast<std::size_t>(from * kSamplesPerSecond);
            const auto count =
                static_cast<std::size_t>(std::max(to - from, 0.0) * kSamplesPerSecond);
            return areLike(std::span(whole).subspan(begin, count), std::span(heard).subspan(begin));
        };
        EXPECT_TRUE(isWhole(0, missing.from - 0.05));
        // When nothing is missing this compares 0.15 to 8.9 seconds. When the end is missing, the
        // cap at 8.9 leaves nothing to compare.
        EXPECT_TRUE(isWhole(std::min(missing.to + 0.15, 8.9), 8.9));
    }
}

TEST_F(AudioFiles, WhoseSoundNeverArrivedAreDamaged) {
    run("ffmpeg -v error -f lavfi -i 'anoisesrc=d=12:a=0.3:seed=1' -ac 2 -ar 44100 source.wav");
    // Not all tell in front how long they are.
    constexpr std::string_view kFiles[] = {"a.mp3",
                                           "-write_xing 0 b.mp3",
                                           "-f adts a.aac",
                                           "a.ac3",
                                           "a.flac",
                                           "-f flac - > b.flac",
                                           "a.ogg",
                                           "a.opus",
                                           "-movflags faststart a.m4a",
                                           "a.wma"};
    std::string garbage;
    // The changes take up to half of a file from this or from the zeros, which have the same
    // length. A filler that is too short would make the file shorter as well.
    for (std::uint32_t random = 1; garbage.size() < 1 << 20;)
        garbage += static_cast<char>((random = random * 1664525 + 1013904223) >> 24);
    const std::string zeros(garbage.size(), '\0');
    const std::string restOfCluster(30'000, '\0');
    const std::string id3v1 = "TAG" + std::string(125, ' ');
    // Where sound is lost, as seen from the last second of the file: lost there, lost only before
    // it, or not at all.
    enum class Lost { nothing, middle, end };
    // A change gets the original size, as the file grows or shrinks under it. Counts that reach
    // beyond the end of the file are cut off there by replace.
    const struct {
        std::string_view name;
        std::function<void(std::string& file, std::size_t size)> change;
        Lost lost;
    } cases[] = {
        {"zeros at the end",
         [&](auto& file, auto size) { file.replace(size * 2 / 3, size, zeros, 0, size / 3); },
         Lost::end},
        {"zeros before a tag",
         [&](auto& file, auto size) { file.replace(size / 2, size, zeros, 0, size / 2) += id3v1; },
         Lost::end},
        {"other bytes at the end",
         [&](auto& file, auto size) { file.replace(size / 2, size, garbage, 0, size / 2); },
         Lost::end},
        {"zeros in the middle",
         [&](auto& file, auto size) { file.replace(size / 3, size / 3, zeros, 0, size / 3); },
         Lost::middle},
        {"the rest of a cluster", [&](auto& file, auto) { file += restOfCluster; }, Lost::nothing},
        {"a tag and the rest of a cluster",
         [&](auto& file, auto) { file += id3v1 + restOfCluster; }, Lost::nothing}};
    for (const std::string_view file : kFiles) {
        run("ffmpeg -v error -i source.wav " + std::string(file));
        const std::string name(file.substr(file.rfind(' ') + 1));
        const std::u16string path = folder_.path(fromHostName(name));
        const std::string whole = folder_.read(name);
        const std::uint64_t samples = AudioReader(codecs_, path).properties().samples;
        EXPECT_NEAR(samples, 12 * kSamplesPerSecond, kSamplesPerSecond / 10) << name;
        for (const auto& [damage, change, lost] : cases) {
            SCOPED_TRACE(name + " with " + std::string(damage));
            std::string changed = whole;
            change(changed, whole.size());
            folder_.write(name, changed);
            // Zeros and a tag behind the complete sound are no damage: the file decodes, and its
            // length stays within 10 milliseconds.
            if (lost == Lost::nothing) {
                EXPECT_NEAR(decode(fromHostName(name)).value_or(Sound()).size(), samples,
                            kSamplesPerSecond / 100);
                continue;
            }
            expectFailure(name, ERROR_INVALID_DATA);

            // Some aren't even opened.
            AudioReader reader(codecs_, path, AudioReader::For::information);
            if (!reader) continue;
            // The length still covers the sound that never arrived, so a player would show the
            // full time.
            EXPECT_NEAR(reader.properties().samples, samples, kSamplesPerSecond / 2);
            Sound last(kSamplesPerSecond);
            bool isDamaged = false;
            EXPECT_TRUE(reader.seek(reader.properties().samples - last.size()) &&
                        reader.read(last, &isDamaged));
            // The last second is marked only if the loss reaches it. Damage in the middle mustn't
            // spoil sound that arrived behind it.
            EXPECT_EQ(isDamaged, lost == Lost::end);
        }
    }
}

TEST_F(AudioFiles, OfOldProgramsKeepTheirUmlauts) {
    run("ffmpeg -v error -f lavfi -i sine=d=1 -id3v2_version 0 old.mp3 "
        "-metadata title='Gr#n, gr#n' -metadata artist=Fischer-Ch#re old.wav");
    std::string wave = folder_.read("old.wav");
    // The byte 0xF6 is ö in Latin-1, while on the command line it would have been UTF-8 with two
    // bytes. One byte for another keeps all sizes right. Samples with the same byte change too,
    // but only tags are read here.
    std::ranges::replace(wave, '#', '\xF6');
    folder_.write("old.wav", wave);
    // An ID3v1 tag by hand: "TAG", 30 bytes of title up to 33, 30 of artist, and zeros up to its
    // fixed 128 bytes.
    std::string tag = "TAGGr\xF6n, gr\xF6n";
    tag.resize(33);
    tag += "Fischer-Ch\xF6re";
    tag.resize(128);
    folder_.write("old.mp3", folder_.read("old.mp3") + tag);
    for (const std::u16string_view name : {u"old.mp3", u"old.wav"}) {
        const AudioTags read = AudioReader(codecs_, folder_.path(name)).tags();
        EXPECT_EQ(read.title, u"Grön, grön") << toHostName(name);
        EXPECT_EQ(read.artist, u"Fischer-Chöre") << toHostName(name);
    }

    // ID3v2, whose texts call themselves Latin-1.
    run("ffmpeg -v error -f lavfi -i sine=d=1 -id3v2_version 0 polish.mp3");
    // The size 0x1D = 29 is that of both frames, 10 + 5 and 10 + 4. The zero before each text
    // declares Latin-1, but the bytes are meant in the Central European code page, where 0xAF is Ż
    // and 0xC6 is Ć.
    folder_.write("polish.mp3",
                  "ID3\3\0\0\0\0\0\x1D"
                  "TIT2\0\0\0\5\0\0\0\xAF\xF3\xB3w"
                  "TPE1\0\0\0\4\0\0\0\xC6ma"s +
                      folder_.read("polish.mp3"));
    // The user's language decides how such bytes are read; as true Latin-1 the artist would be
    // "Æma".
    setUserLocale("pl_PL");
    const AudioTags polish = AudioReader(codecs_, folder_.path(u"polish.mp3")).tags();
    // Set back before the comparisons, so that the locale doesn't reach other tests.
    setUserLocale("");
    EXPECT_EQ(polish.title, u"Żółw");
    EXPECT_EQ(polish.artist, u"Ćma");
}

TEST_F(AudioFiles, SayWhyTheyCannotBeRead) {
    ASSERT_TRUE(encode(u"a.aac", ENCODER_ACC, makeSound(50'000)));
    std::string locked = folder_.read("a.aac");
    // Files with copy protection name their sound "drms" instead. The new name is as long as the
    // old one, so the structure stays intact.
    locked.replace(locked.find("mp4a\0\0\0"), 4, "drms");
    folder_.write("locked.m4p", locked);
    folder_.write("text.mp3", "No music here.");
    // A playlist under the name of a sound. The a.aac that it lists exists and is good, but the
    // reader mustn't follow it.
    folder_.write("list.mp3", "#EXTM3U\n#EXT-X-TARGETDURATION:9\n#EXTINF:9,\na.aac\n");
    folder_.write("text.txt", "No music here.");
    expectFailure("locked.m4p", ERROR_FILE_ENCRYPTED);
    expectFailure("text.mp3", ERROR_INVALID_DATA);
    expectFailure("list.mp3", ERROR_INVALID_DATA);
    // The same content as text.mp3, but here the ending already rules the file out, which is
    // another error.
    expectFailure("text.txt", ERROR_NOT_SUPPORTED);
    expectFailure("missing.mp3", ERROR_FILE_NOT_FOUND);
}

TEST_F(AudioFiles, AskADiskOnceForABadSector) {
    const Sound sound = makeSound(20 * kSamplesPerSecond);
    for (const auto& [type, name, exact] : kEncoders) {
        ASSERT_TRUE(encode(name, type, sound));
        const auto file = folder_.host() / toHostName(name);
        const auto size = static_cast<off_t>(std::filesystem::file_size(file));
        // The first, a middle and the last byte, so that the error comes up at different stages of
        // the reading.
        for (const off_t byte : {off_t{0}, size / 2, size - 1}) {
            SCOPED_TRACE(toHostName(name) + " at " + std::to_string(byte));
            const BadSector sector(file, byte);
            expectFailure(toHostName(name), ERROR_IO_DEVICE);
            // A second attempt would make the user wait for a bad disk again, so the one failed
            // read has to be enough.
            EXPECT_EQ(sector.reads(), 1);
        }
    }
}

TEST_F(AudioFiles, AppearWholeOrNotAtAll) {
    const Sound sound = makeSound(4 * kSamplesPerSecond);
    for (const auto& [type, name, exact] : kEncoders) {
        folder_.write(toHostName(name), "an older file");
        {
            // The disk is full only within this block; the file is compared after it.
            const FullDisk full(30'000);
            EXPECT_FALSE(encode(name, type, sound)) << toHostName(name);
            EXPECT_EQ(GetLastError(), ERROR_DISK_FULL) << toHostName(name);
        }
        {
            // Never finished, so its end has to discard what was written and leave the older file
            // alone.
            AudioWriter cancelled(codecs_, folder_.path(name), {type}, kTags);
            EXPECT_TRUE(cancelled.write(sound));
        }
        EXPECT_EQ(folder_.read(toHostName(name)), "an older file");
    }
    // One file for each encoder and no more: neither the failed nor the cancelled writers leave
    // temporary files behind.
    const auto files = std::filesystem::directory_iterator(folder_.host());
    EXPECT_EQ(std::distance(begin(files), end(files)), std::ssize(kEncoders));
}

TEST_F(AudioFiles, AreReadAndWrittenAsFarAsCodecsAreInstalled) {
    EXPECT_TRUE(codecs_.canDecode(u"M4A"));
    EXPECT_FALSE(codecs_.canDecode(u"MP3PRO"));
    EXPECT_TRUE(codecs_.canEncode(ENCODER_WMA));
    EXPECT_FALSE(codecs_.canEncode(ENCODER_MP3PRO));
    // A writer without a codec is false from the start and sets the error, before anything is
    // written.
    EXPECT_FALSE(AudioWriter(codecs_, folder_.path(u"a.mp3"), {ENCODER_MP3PRO}, {}));
    EXPECT_EQ(GetLastError(), ERROR_NOT_SUPPORTED);
}

TEST_F(AudioFiles, GoOnWhereTheyAreToldTo) {
    constexpr std::pair<std::u16string_view, EncoderType> kCases[] = {
        {u"a.wav", ENCODER_WAV}, {u"a.flac", ENCODER_FLAC}, {u"a.mp3", ENCODER_MP3},
        {u"a.ogg", ENCODER_OGG}, {u"a.m4a", ENCODER_ACC},   {u"a.wma", ENCODER_WMA},
        {u"a.ac3", ENCODER_AC3}};
    for (const auto& [name, type] : kCases) {
        SCOPED_TRACE(toHostName(name));
        ASSERT_TRUE(encode(name, type, makeSound(5 * kSamplesPerSecond)));
        const Sound whole = decode(name).value();
        AudioReader reader(codecs_, folder_.path(name));
        // Goes far ahead, back, ahead again and to the beginning. 150001 lies inside a frame, 241
        // samples into one of 1152 and 497 into one of 1024.
        for (const int place : {150'001, 5'000, 70'000, 0}) {
            SCOPED_TRACE(place);
            ASSERT_TRUE(reader.seek(place));
            Sound rest(whole.size());
            ASSERT_EQ(reader.read(rest), whole.size() - place);
            // The rest of the whole sound comes first, because the buffer behind it is longer and
            // areLike goes by the length of its first argument.
            EXPECT_TRUE(areLike(std::span(whole).subspan(place), rest));
        }
        Sound rest(10);
        // A place behind the end is no failure: the seek succeeds, and the read answers with zero
        // samples instead of nothing.
        ASSERT_TRUE(reader.seek(whole.size() + 1));
        EXPECT_EQ(reader.read(rest), 0u);
    }
}

}  // namespace
}  // namespace tovan
