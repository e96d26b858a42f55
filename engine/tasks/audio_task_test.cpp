/*
 * Records audio CDs from sounds that ffmpeg makes and looks at what came out, with the typed tests
 * running once for each engine of BothEngines. The fixture puts a blank CD-R into the drive, and a
 * test adds songs, calls Start and waits until TaskClient has heard the end. CheckClient listens
 * to the check of the files and can spoil a file or swap the disc between that check and the
 * recording. Results are then read from the image in the folder "discs", which bears the title of
 * the disc, so tests that read one turn CD-Text on and set a title first. Listeners have to exist
 * before Start, or they would miss the first events.
 */
#include <cstring>
#include <fstream>

#include "codec/testing/installed_codecs.h"
#include "engine/interfaces/task_errors.h"
#include "engine/interfaces/track_order.h"
#include "engine/testing/test_engine.h"
#include "outside/recorder/testing/programs.h"
#include "platform/base/text.h"
#include "platform/system/host_folders.h"
#include "platform/testing/wait_until.h"

namespace tovan::engine {
namespace {

using recorder::Medium;
using recorder::outputOf;
using testing::ContainsRegex;
using testing::ElementsAre;
using testing::HasSubstr;

/// Writes down what an audio task tells of its files.
template <class Engine>
class CheckClient {
  public:
    using Events = typename Engine::IAudioTaskQvEvents;

    // Subscribes in the body, when all members that the handlers use have been set up.
    explicit CheckClient(IUnknown* task) { CheckError(events_.advise(task)); }

    // Grows over all runs that this client listens to. A test that compares it after a second run
    // needs a new client or has to expect the events of both.
    std::vector<std::string> heard;
    // The answer to the event at the end of the check: true gives up the recording, false goes on
    // without the files that failed.
    bool cancelsAtTheEnd = false;
    // Runs inside the handler, so the task waits for it before it records. What it does to a file
    // or disc thus comes after the check and before the writing. The empty default lets end() call
    // it without a test.
    std::function<void()> atTheEnd = [] {};

  private:
    void begin() { heard.push_back("begin"); }
    // Keeps the number of the reason but not the path, and leaves the answer as the task has set
    // it.
    void error(std::u16string_view, FileErrorType reason, VARIANT_BOOL*) {
        heard.push_back("error " + std::to_string(reason));
    }
    // Notes the event before it calls atTheEnd, so that errors which follow from the change stand
    // behind "end" in the list.
    void end(VARIANT_BOOL* cancel) {
        heard.push_back("end");
        atTheEnd();
        *cancel = cancelsAtTheEnd;
    }
    void normalized(VARIANT_BOOL*) { heard.push_back("normalized"); }
    void cancelled() { heard.push_back("cancelled"); }

    // Declared last, therefore destroyed first: no event can reach a handler whose strings or
    // callback are already gone.
    EventSink<Events> events_{this,
                              onEvent(Events::OnFileCheckBegin, &CheckClient::begin),
                              onEvent(Events::OnFileCheckInError, &CheckClient::error),
                              onEvent(Events::OnFileCheckEnd, &CheckClient::end),
                              onEvent(Events::OnNormalizeEnd, &CheckClient::normalized),
                              onEvent(Events::OnFileCheckCancelled, &CheckClient::cancelled)};
};

/// A client that makes an audio CD from its user's music.
template <class Engine>
class AudioDiscs : public testing::Test {
  protected:
    AudioDiscs() {
        CheckError(CoCreateInstance(Engine::kAudioTaskQv, &audio));
        // Another interface of the same object: tracks are set through `audio`, while the drive
        // and the run belong to `task`.
        task = audio.template query<typename Engine::IDiscTaskQv>();
        task->put_Drive(engine.drive.get());
        engine.insert({Medium::cdR});
    }

    /// Three seconds, as loud as this part of full scale.
    std::u16string tone(const std::string& name, int rate, double peak = 0.25, int pitch = 440,
                        const std::string& coding = {}) {
        const std::string file = (engine.folder.host() / name).native();
        // The same expression serves both channels. std::to_string writes six decimals, so a peak
        // of 1/32768 arrives as 0.000031, which still rounds to one step of 16 bits.
        const std::string wave =
            std::to_string(peak) + "*sin(2*PI*" + std::to_string(pitch) + "*t)";
        // The extension of the file chooses the format, and `coding` stands behind the input so
        // that ffmpeg applies it to the output.
        outputOf("ffmpeg -f lavfi -i \"aevalsrc=" + wave + "|" + wave +
                 ":s=" + std::to_string(rate) +
                 ":d=3\" -metadata title=Song -metadata artist=Anna " + coding + ' ' + file);
        return fromHostPath(file);
    }
    // Appends a track and returns what InsertTrack says, which is where tests see a file refused.
    // The pause is in blocks, 75 to the second, so the default of 150 is two seconds. Without a
    // name the track has an empty Western title but keeps its Japanese one.
    HRESULT add(const std::u16string& file, const std::string& name = {}, LONG pause = 150) {
        ComPtr<typename Engine::ITrackQv> track;
        CheckError(CoCreateInstance(Engine::kTrackQv, &track));
        track->put_FilePath(file);
        track->put_Pregap(pause);
        track->put_ISRC(u"DEABC2612345");
        track->SetCDText(fromUtf8(name), u"Anna Müller", u"");
        track->SetCDTextJPN(u"一曲目", u"山田", u"");
        LONG count = 0;
        audio->get_TrackCount(&count);
        return audio->InsertTrack(count, track.get());
    }

    /// A CD with one file, to which more can be added. Returns its image.
    std::u16string recordOpenDisc(const std::string& file) {
        // The file has its own name as content and lies in the root of the disc. This uses up the
        // disc in the drive, so the caller has to insert another before it records music.
        recorder::Catalog files{};
        recorder::Job job{};
        qv(library::openCatalog, files);
        qv(library::addFile, files, u"\\" + fromUtf8(file),
           fromHostPath(engine.folder.write(file, file).native()));
        qv(library::openJob, job);
        qv(library::record, job, engine.unit, files, recorder::DataOptions{.label = u"Open"},
           recorder::WriteOptions{.flags = recorder::kLeaveOpen});
        recorder::JobState state;
        // The job runs on its own after library::record returns, so its state is asked for until
        // it is done. The job and the catalog are closed only after that.
        EXPECT_TRUE(waitUntil([&] {
            return qv(library::jobState, job, recorder::JobRequest::status, state) ==
                   recorder::Result::done;
        }));
        qv(library::closeJob, job);
        qv(library::closeCatalog, files);
        // The label "Open" names the image.
        return engine.folder.path(u"discs\\Open.iso");
    }

    // Members are built in this order and destroyed in reverse: the codecs are there before the
    // engine starts, and the task is released before the engine goes.
    const InstalledCodecs codecs;
    TestEngine<Engine> engine;
    ComPtr<typename Engine::AudioTaskQv> audio;
    ComPtr<typename Engine::IDiscTaskQv> task;
};
TYPED_TEST_SUITE(AudioDiscs, BothEngines);

// One disc with a lossless, two lossy and an uncompressed file, each of another sample rate, and
// with every kind of text and setting at once. The start positions, texts and flags are read back
// by cd-info and from the cue sheet.
TYPED_TEST(AudioDiscs, AreMadeFromFilesOfAllKinds) {
    ASSERT_EQ(this->add(this->tone("1.flac", 44100), "One"), S_OK);
    ASSERT_EQ(this->add(this->tone("2.mp3", 48000), "Two", 225), S_OK);
    ASSERT_EQ(this->add(this->tone("3.m4a", 32000), "Three", 0), S_OK);
    ASSERT_EQ(this->add(this->tone("4.wav", 96000), "Four"), S_OK);
    this->audio->put_UPC(u"1234567890128");
    this->audio->put_EnableWriteCDText(true);
    this->audio->SetCDText(u"Best", u"Anna Müller", u"J. S. Bach");
    this->audio->SetCDTextJPN(u"日本語の題", u"", u"");
    this->audio->put_EnableNormalize(true);
    this->audio->put_NormalizeLevel(50);
    this->audio->put_EnablePreEmphasis(true);

    TaskClient<TypeParam> client(this->task.get());
    CheckClient<TypeParam> checks(this->audio.get());
    ASSERT_EQ(this->task->Start(SDTT_Write | SDTT_VerifyDataOnly), S_OK);
    client.waitForEnd();
    // SDTT_VerifyDataOnly is asked for along with the writing, yet there is one "start" and one
    // "end" for both.
    EXPECT_THAT(client.heard, ElementsAre("start", "progress", "before end", "complete", "end"));
    EXPECT_THAT(checks.heard, ElementsAre("begin", "end", "normalized"));

    const std::string sheet = (this->engine.folder.host() / "discs/Best").native();
    const std::string info = outputOf("cd-info --no-device-info --cue-file=" + sheet + ".cue");
    EXPECT_THAT(info, HasSubstr("1234567890128"));
    EXPECT_THAT(info, HasSubstr("J. S. Bach"));
    EXPECT_THAT(info, HasSubstr("一曲目"));
    // Tracks padded to four seconds; a pause of three seconds, no pause, and two seconds.
    EXPECT_THAT(info, ContainsRegex("2: 00:09:00  000525 audio"));
    // In blocks, the second track begins at 300 + 225 = 525 and this one at 525 + 300 = 825. The
    // time is two seconds ahead of the block number, since block 0 is 00:02:00: 825 / 75 = 11,
    // shown as 13. The pause before the first track does not move anything.
    EXPECT_THAT(info, ContainsRegex("3: 00:13:00  000825 audio"));
    EXPECT_THAT(info, ContainsRegex("4: 00:19:00  001275 audio"));
    const std::string text = this->engine.folder.read("discs/Best.cue");
    EXPECT_THAT(text, HasSubstr("ISRC DEABC2612345"));
    EXPECT_THAT(text, HasSubstr("FLAGS PRE"));
    // From a quarter of full scale to a half.
    const std::string loudness =
        outputOf("ffmpeg -f s16le -ar 44100 -ac 2 -i " + sheet + ".bin -af volumedetect -f null -");
    // Half of full scale is 20 * log10(0.5) = -6.02 dB. The tone of 440 Hz is low enough for
    // pre-emphasis to leave it nearly as it was.
    EXPECT_THAT(loudness, HasSubstr("max_volume: -6.0 dB"));
}

// Raising has a limit: 0.005 becomes 0.08, which is 16 times as loud and far from the 0.9 that was
// asked for. What is quieter still, at 0.002 or at the last bit, stays as it is. The tone of peak
// 3 is turned down to 0.9, and needs a file of floats because 16 bits end at full scale.
TYPED_TEST(AudioDiscs, BringMusicToOneLevelButNotTheNoiseOfSilence) {
    struct Case {
        double peak;
        double recorded;
        const char* coding = "-c:a pcm_s16le";
    };
    constexpr double kLastBit = 1.0 / 32768;
    const Case cases[] = {{kLastBit, kLastBit},
                          {0.002, 0.002},
                          {0.005, 0.08},
                          {0.25, 0.9},
                          {3, 0.9, "-c:a pcm_f32le"}};
    for (const Case& track : cases) {
        const std::string name = std::to_string(track.peak) + ".wav";
        const auto file = this->tone(name, 44100, track.peak, 440, track.coding);
        ASSERT_EQ(this->add(file, name, 0), S_OK);
    }
    this->audio->put_EnableWriteCDText(true);
    this->audio->SetCDText(u"Levels", u"", u"");
    this->audio->put_EnableNormalize(true);
    this->audio->put_NormalizeLevel(90);
    TaskClient<TypeParam> client(this->task.get());
    ASSERT_EQ(this->task->Start(SDTT_Write), S_OK);
    client.waitForEnd();

    const std::string sound = this->engine.folder.read("discs/Levels.bin");
    constexpr std::size_t kTrack = 4 * 44100 * 4;  // Tracks are padded to four seconds.
    // Has to hold before the loop, which copies from the image without looking at its size. Five
    // tracks of 705,600 bytes make 3,528,000.
    ASSERT_EQ(sound.size(), std::size(cases) * kTrack);
    for (std::size_t at = 0; const Case& track : cases) {
        SCOPED_TRACE(track.peak);
        // Two bytes a sample, with both channels mixed in one list. That does no harm here as both
        // carry the same tone.
        std::vector<std::int16_t> samples(kTrack / 2);
        std::memcpy(samples.data(), &sound[at], kTrack);
        at += kTrack;
        const std::int16_t loudest = std::ranges::max(samples);
        // The allowance is a fiftieth of the expected value. For the track at the last bit this
        // means exactly 1, as 0 or 2 would be a whole step away.
        EXPECT_NEAR(loudest / 32768.0, track.recorded, track.recorded / 50);
        // The tops of the waves are still round.
        const auto flat = std::ranges::count(samples, loudest);
        // A wave that is cut stays at its highest value for a while, so many samples share it. A
        // twentieth is the border. Quiet tracks are exempt, because with so few steps a round top
        // has many equal samples as well.
        EXPECT_TRUE(track.peak < 0.1 || flat < std::ssize(samples) / 20) << flat;
    }
}

/// Tracks that are brought to one level.
template <class Engine>
class AudioLevels : public AudioDiscs<Engine> {
  protected:
    // In samples of one channel, which is how record() returns the sound.
    static constexpr std::size_t kSecond = 44100;

    /// `wave` is a term of the time t, or of the number n of each sample.
    void addSong(const std::string& name, const std::string& wave, const std::string& album = {},
                 std::size_t length = 10 * kSecond) {
        // aevalsrc has no duration here, so it is atrim that ends the file, at exactly `length`
        // samples. Commas in the waves are written with a backslash because a bare one separates
        // filters in ffmpeg's syntax.
        const std::string file = (this->engine.folder.host() / name).native();
        outputOf("ffmpeg -f lavfi -i \"aevalsrc='" + wave + "':s=44100,atrim=end_sample=" +
                 std::to_string(length) + "\" -ac 2 -metadata album=" + album + ' ' + file);
        ASSERT_EQ(this->add(fromHostPath(file), name, 0), S_OK);
    }
    /// The left channel of the disc.
    std::vector<std::int16_t> record() {
        // Records all songs added so far at a level of 90 percent. The image stays in the folder,
        // where loudnessFrom reads it, so this has to run first.
        this->audio->put_EnableWriteCDText(true);
        this->audio->SetCDText(u"Levels", u"", u"");
        this->audio->put_EnableNormalize(true);
        this->audio->put_NormalizeLevel(90);
        TaskClient<Engine> client(this->task.get());
        EXPECT_EQ(this->task->Start(SDTT_Write), S_OK);
        client.waitForEnd();
        const std::string sound = this->engine.folder.read("discs/Levels.bin");
        // A frame has four bytes, two for each channel with the left one first. Ten seconds are
        // 1,764,000 bytes and become 441,000 samples.
        std::vector<std::int16_t> samples(sound.size() / 4);
        for (std::size_t i = 0; i < samples.size(); ++i)
            std::memcpy(&samples[i], &sound[4 * i], sizeof(samples[i]));
        return samples;
    }
    /// Of five seconds from there on, as another program measures it.
    double loudnessFrom(int second) {
        // ebur128 also prints running values, so the last "I:" is taken, which belongs to the
        // summary of the whole five seconds. atof skips the blanks and stops at the unit.
        const std::string told = outputOf(
            "ffmpeg -f s16le -ar 44100 -ac 2 -ss " + std::to_string(second) + " -t 5 -i " +
            (this->engine.folder.host() / "discs/Levels.bin").native() + " -af ebur128 -f null -");
        return std::atof(told.substr(told.rfind("I:") + 2).c_str());
    }
};
TYPED_TEST_SUITE(AudioLevels, BothEngines);

// Loudness counts here, not the highest peak. The speech has a knock of 0.95 in it, and a rule of
// peaks would leave it about as quiet as it was, but it has to come out as loud as the music.
// Every song has an album of its own, so each is brought to the level by itself.
TYPED_TEST(AudioLevels, AreThoseThatPeopleHear) {
    const std::string speech = R"(0.03*(2*random(0)-1)*pow(sin(8*t)\,4))";
    // Lasts 0.03 seconds from second 7, outside the first five seconds that are measured of each
    // track.
    const std::string knock = R"(between(t\,7\,7.03)*0.95*sin(900*t))";
    const std::string music = R"((sin(700*t)+sin(1900*t))*(0.1+0.4*exp(-8*mod(t\,0.5))))";
    this->addSong("interview.wav", speech + '+' + knock, "Radio");
    this->addSong("loud.wav", music, "Party");
    // The same music at a fifth of the volume, 14 dB lower. Both have to end at the same loudness.
    this->addSong("old.wav", "0.2*" + music, "Oldies");
    // Noise of at most one step of 16 bits up or down. It has to come out no louder than it went
    // in.
    this->addSong("silent.wav", "(random(0)-0.5)/16384", "Silence");
    this->addSong("dictaphone.wav", R"(0.008*(2*random(0)-1)*pow(sin(8*t)\,64))", "Notes");
    const std::vector<std::int16_t> sound = this->record();
    const std::size_t track = 10 * this->kSecond;
    ASSERT_EQ(sound.size(), 5 * track);
    for (int second = 0; second < 30; second += 10)
        EXPECT_NEAR(this->loudnessFrom(second), -17, 1) << second;
    const auto [quietest, loudest] = std::ranges::minmax(sound);
    // The signs turn both values into int: std::max needs one type for both, and 32768, the
    // opposite of the lowest sample, does not fit into 16 bits.
    EXPECT_LT(std::max(-quietest, +loudest), 0.91 * 32768) << "nothing is cut";
    EXPECT_LE(std::ranges::max(std::span(sound).subspan(3 * track, track)), 1)
        << "dither stays unheard";
    EXPECT_NEAR(this->loudnessFrom(40), -32, 2) << "as much as hiss allows";
}

/// As in a live album, with a mark right before a beat and one in a hush.
TYPED_TEST(AudioLevels, DoNotChangeWhereARecordingIsCut) {
    // The volume can be read from each sample of these.
    const std::string wave = R"(*(1-2*mod(floor(n/50)\,2)))";
    // 441,601 samples are 751 blocks of 588 and 13 more, so the songs do not end where a block
    // ends. The positions below hold only if one track follows the other without a gap.
    const std::size_t track = 10 * this->kSecond + 601;
    this->addSong("1.wav", "0.03" + wave, "Live", track);
    // Begins with a beat of 0.93 and ends in a hush of 0.001, which the next song goes on with for
    // another 0.2 seconds.
    this->addSong("2.wav", R"(if(lt(t\,0.2)\,0.93\,if(lt(t\,9.8)\,0.03\,0.001)))" + wave, "Live",
                  track);
    this->addSong("3.wav", R"(if(lt(t\,0.2)\,0.001\,0.2))" + wave, "Live", track);
    this->addSong("4.wav", "0.06" + wave, "Studio", track);
    const std::vector<std::int16_t> sound = this->record();
    // Gives the factor by which a sample was made louder: what is on the disc divided by what was
    // in the file. The sign is dropped because the wave jumps between plus and minus.
    const auto volumeAt = [&](std::size_t sample, double recorded) {
        return std::abs(sound.at(sample)) / 32768.0 / recorded;
    };
    // Compares the last sample of the first song with the first one of the second. The beat leaves
    // hardly any room to raise it, so the volume must already be down at the end of the song
    // before, or the cut would be heard.
    EXPECT_NEAR(volumeAt(track, 0.93) / volumeAt(track - 1, 0.03), 1, 0.05);
    const double usual = volumeAt(track / 2, 0.03);
    EXPECT_NE(usual, 1) << "brought to the level";
    // The middle of the second song, away from the beat and the hush. Here and in the third song
    // the factor has to be that of the first, within one percent.
    EXPECT_NEAR(volumeAt(track * 3 / 2, 0.03), usual, usual / 100);
    EXPECT_NEAR(volumeAt(track * 5 / 2, 0.2), usual, usual / 100);
    // This song alone would allow more than the live album does, so it shows that the factor is
    // found for each album and not for the disc.
    EXPECT_GT(volumeAt(track * 7 / 2, 0.06), usual * 1.5) << "another album";
}

TYPED_TEST(AudioLevels, DoNotChangeWhereARecordingIsCutIntoFilesOfOtherKinds) {
    // It grows louder all the time.
    const auto volumeAt = [](std::size_t second) { return 0.01 + 0.002 * second; };
    const std::string files[] = {"1.flac", "2.mp3", "3.ogg", "4.wav"};
    for (std::size_t begin = 0; const std::string& file : files) {
        // The time starts at 0 in each file, so the volume where the file begins is added. The
        // second one starts at 0.01 + 0.002 * 10 = 0.03, just where the first has ended.
        const std::string volume = std::to_string(volumeAt(begin)) + "+0.002*t";
        this->addSong(file, '(' + volume + ")*sin(3000*t)", "Live");
        begin += 10;
    }
    const std::vector<std::int16_t> sound = this->record();
    // Coding must not leave silence at the ends: the four files have to give exactly 40 seconds,
    // or the seconds below would point elsewhere.
    ASSERT_EQ(sound.size(), 40 * this->kSecond);
    // Takes the highest of 441 samples. The tone has almost five waves in this time, so one of
    // their tops is met.
    const auto gainAt = [&](std::size_t second) {
        const auto moment = std::span(sound).subspan(second * this->kSecond, this->kSecond / 100);
        return std::ranges::max(moment) / 32768.0 / volumeAt(second);
    };
    EXPECT_GT(gainAt(5), 2) << "brought to the level";
    // The encoder of MP3 makes room for what it adds.
    for (const std::size_t second : {15, 25, 35})
        EXPECT_NEAR(gainAt(second) / gainAt(5), 1, 0.06) << second;
}

TYPED_TEST(AudioLevels, LeaveTheMusicBesideACrackleAlone) {
    // Every second, at half past, one millisecond of samples that jump between 0.7 and -0.7. They
    // are over twenty times as high as the music.
    const std::string crackles = R"(+0.7*lt(mod(t+0.5\,1)\,0.001)*(1-2*mod(n\,2)))";
    this->addSong("record.wav", "0.03*sin(700*t)" + crackles);
    const std::vector<std::int16_t> sound = this->record();
    // Ten milliseconds hold one whole wave of the music, which takes nine, so its top is found
    // wherever the window begins.
    const auto loudestFrom = [&](double second) {
        const auto from = static_cast<std::size_t>(second * this->kSecond);
        return std::ranges::max(std::span(sound).subspan(from, this->kSecond / 100));
    };
    const double usual = loudestFrom(5);
    EXPECT_GT(usual, 32768 * 0.06) << "brought to the level";
    // This window ends 5 ms before the crackle at 5.5 seconds, and the next begins 6 ms behind its
    // end. The volume may have dipped for the crackle but has to be back by then.
    EXPECT_NEAR(loudestFrom(5.485) / usual, 1, 0.02);
    EXPECT_NEAR(loudestFrom(5.507) / usual, 1, 0.02);
}

TYPED_TEST(AudioDiscs, TurnMusicBeyondFullScaleDownAndLeaveAllElseAsItIs) {
    struct Case {
        const char* name;
        double peak;
        double recorded;
        const char* coding = "-c:a pcm_s16le";
        LONG pause = 0;
    };
    // A live recording of two tracks, another of its kind behind a pause, and other songs.
    constexpr const char* kFloats = "-c:a pcm_f32le";
    const Case cases[] = {
        {"live1.wav", 0.5, 0.25, kFloats},
        {"live2.wav", 2, 1, kFloats},
        {"plain.wav", 0.5, 0.5},
        {"hot.mp3", 1.8, 1, "-b:a 320k"},
        {"soft.mp3", 0.5, 0.5, "-b:a 320k"},
        {"studio.wav", 1.1, 1, kFloats, 150},
        {"exact.wav", 0.7, 0.7, kFloats, 150},
        {"pop.wav", 0.3, 0.3, "-c:a pcm_f32le -af \"aeval='if(lt(n,200),6,val(0))|val(1)'\""},
        {"scaled.wav", 20'000, 1, kFloats}};
    for (const Case& track : cases) {
        const auto file = this->tone(track.name, 44100, track.peak, 440, track.coding);
        ASSERT_EQ(this->add(file, track.name, track.pause), S_OK);
    }
    this->audio->put_EnableWriteCDText(true);
    this->audio->SetCDText(u"Loud", u"", u"");
    TaskClient<TypeParam> client(this->task.get());
    ASSERT_EQ(this->task->Start(SDTT_Write), S_OK);
    client.waitForEnd();

    const std::string sound = this->engine.folder.read("discs/Loud.bin");
    // In bytes, unlike the constant of the same name in AudioLevels.
    constexpr std::size_t kSecond = 44100 * 4;
    for (std::size_t at = 0; const Case& track : cases) {
        SCOPED_TRACE(track.name);
        // The pauses lie in the image as well. 150 blocks are 150 / 75 = 2 seconds, and as the
        // division drops what is left over, a pause in the table has to be of whole seconds.
        at += track.pause / 75 * kSecond;
        // From the middle, without what coding adds where a tone begins.
        std::vector<std::int16_t> samples(kSecond / 2);
        ASSERT_LE(at + 4 * kSecond, sound.size());
        // Copies the second of the four seconds of a track. This also passes over the loud start
        // of pop.wav.
        std::memcpy(samples.data(), &sound[at + kSecond], kSecond);
        at += 4 * kSecond;
        const std::int16_t loudest = std::ranges::max(samples);
        EXPECT_NEAR(loudest / 32768.0, track.recorded, 0.01);
        // The tops of the waves are still round, but for those that every player cuts.
        EXPECT_EQ(std::ranges::count(samples, loudest) > std::ssize(samples) / 20,
                  std::string(track.name) == "hot.mp3");
    }
}

// Pre-emphasis would lift the cymbals from 0.9 to 0.9 * 2.40 = 2.16, so the whole disc is divided
// by that and the quiet song becomes 0.2 / 2.16 = 0.093. The dark disc has no highs to lift, so
// its 0.98 has to stay.
TYPED_TEST(AudioDiscs, MakeRoomForRaisedHighsWithoutChangingTheBalance) {
    struct Song {
        const char* name;
        int pitch;
        double peak;
    };
    struct Case {
        std::u16string title;
        std::array<Song, 2> songs;
        /// What becomes of the first.
        double recorded;
    };
    // Emphasis makes 10 kHz 7.6 dB louder, and leaves the lows as they are.
    const Case cases[] = {
        {u"Bright", {{{"quiet.wav", 100, 0.2}, {"cymbals.wav", 10'000, 0.9}}}, 0.2 / 0.9 / 2.40},
        {u"Dark", {{{"loud.wav", 100, 0.98}, {"bass.wav", 50, 0.5}}}, 0.98}};
    this->audio->put_EnablePreEmphasis(true);
    this->audio->put_EnableWriteCDText(true);
    TaskClient<TypeParam> client(this->task.get());
    // One client hears both runs, so it waits for the first end and then for the second. Tracks
    // are cleared in between, while pre-emphasis and CD-Text stay on.
    for (int runs = 0; const Case& disc : cases) {
        this->engine.insert({Medium::cdR});
        this->audio->ClearTracks();
        this->audio->SetCDText(disc.title, u"", u"");
        for (const Song& song : disc.songs) {
            const auto file = this->tone(song.name, 44100, song.peak, song.pitch);
            ASSERT_EQ(this->add(file, song.name, 0), S_OK);
        }
        ASSERT_EQ(this->task->Start(SDTT_Write), S_OK);
        client.waitForEnd(++runs);
        const std::string sound = this->engine.folder.read("discs/" + toUtf8(disc.title) + ".bin");
        std::vector<std::int16_t> samples(sound.size() / 2);
        std::memcpy(samples.data(), sound.data(), sound.size());
        // Both songs are equally long and have no pause, so the first half of the image is the
        // first song.
        const auto first = std::span(samples).first(samples.size() / 2);
        EXPECT_NEAR(std::ranges::max(first) / 32768.0, disc.recorded, disc.recorded / 50);
        const std::int16_t loudest = std::ranges::max(samples);
        // Something has to come close to full scale, which shows that the disc was not turned down
        // further than needed. The count after it shows that nothing was cut.
        EXPECT_GT(loudest, 32'000);
        EXPECT_LT(std::ranges::count(samples, loudest), std::ssize(samples) / 20);
    }
}

TYPED_TEST(AudioDiscs, KnowTheKindOfEveryFileThatTheyTake) {
    const std::pair<const char*, AudioFileType> cases[] = {
        {"a.oga", AFT_OGG}, {"a.opus", AFT_OGG}, {"a.aiff", AFT_WAV}};
    for (const auto& [name, expected] : cases) {
        LONG length = 0;
        AudioFileType type{};
        // Starts as false, so the test fails if the call does not set it.
        VARIANT_BOOL ok = false;
        this->audio->GetAudioFileInfo(this->tone(name, 48000), &length, &type, &ok);
        EXPECT_TRUE(ok) << name;
        EXPECT_EQ(type, expected) << name;
    }
}

// InsertTrack refuses a file that is no music or is not there, so the three bad files are whole
// when they are added and are spoilt afterwards. The first run is cancelled at the end of the
// check. The second goes on with the same list and records the one good track.
TYPED_TEST(AudioDiscs, LeaveOutWhatCannotBePlayed) {
    const std::u16string broken = this->tone("broken.flac", 44100);
    const std::u16string missing = this->tone("missing.wav", 44100);
    const std::u16string unreadable = this->tone("unreadable.wav", 44100);
    ASSERT_EQ(this->add(broken), S_OK);
    ASSERT_EQ(this->add(this->tone("good.wav", 44100)), S_OK);
    ASSERT_EQ(this->add(missing), S_OK);
    ASSERT_EQ(this->add(unreadable), S_OK);
    this->engine.folder.write("notes.txt", "no music");
    EXPECT_EQ(this->add(this->engine.folder.path(u"notes.txt")), makeResult(0xE0002402));
    EXPECT_EQ(this->add(this->engine.folder.path(u"none.mp3")), makeResult(0xE0002403));
    const auto host = this->engine.folder.host();
    std::filesystem::resize_file(host / "broken.flac", 20'000);
    std::filesystem::remove(host / "missing.wav");
    // Rights keep nothing from root, who may run the tests.
    std::filesystem::remove(host / "unreadable.wav");
    // A folder in place of the file: the path exists but cannot be read as a file, which gives
    // another reason than a missing one.
    std::filesystem::create_directory(host / "unreadable.wav");

    TaskClient<TypeParam> client(this->task.get());
    CheckClient<TypeParam> checks(this->audio.get());
    checks.cancelsAtTheEnd = true;
    ASSERT_EQ(this->task->Start(SDTT_Write), S_OK);
    client.waitForEnd();
    EXPECT_THAT(client.heard, ElementsAre("start", "before end", "cancelled", "end"));
    // Compared without regard to order, so the files may be reported in another order than that of
    // the list.
    EXPECT_THAT(checks.heard, testing::UnorderedElementsAre("begin", "error 33", "error 2",
                                                            "error 1", "end", "cancelled"));

    checks.cancelsAtTheEnd = false;
    this->task->Start(SDTT_Write);
    client.waitForEnd(2);
    EXPECT_EQ(client.error, S_OK);
    recorder::Disc disc;
    qv(library::readDisc, this->engine.unit, disc);
    EXPECT_EQ(disc.tracks.size(), 1u);
    LONG valid = 0;
    this->audio->get_ValidTrackCount(&valid);
    EXPECT_EQ(valid, 1);
}

TYPED_TEST(AudioDiscs, NameTheFileThatIsGoneOrSpoiltAfterItsCheck) {
    ASSERT_EQ(this->add(this->tone("1.flac", 44100)), S_OK);
    ASSERT_EQ(this->add(this->tone("2.flac", 44100)), S_OK);
    const std::filesystem::path file = this->engine.folder.host() / "2.flac";
    TaskClient<TypeParam> client(this->task.get());
    // Spoils a file after a check that it has passed, and returns what was heard. "error" behind
    // "end" therefore comes from the recording. Each run has a new CheckClient with an empty list,
    // while `client` counts on, so `run` is the number of ends so far.
    const auto record = [&](int run, std::function<void()> spoil) {
        CheckClient<TypeParam> checks(this->audio.get());
        checks.atTheEnd = std::move(spoil);
        EXPECT_EQ(this->task->Start(SDTT_Write), S_OK);
        client.waitForEnd(run);
        EXPECT_EQ(client.error, task_error::readFailed);
        return checks.heard;
    };
    const auto named = [](FileErrorType kind) {
        return ElementsAre("begin", "end", "error " + std::to_string(kind));
    };
    const std::filesystem::path hidden = this->engine.folder.host() / "hidden";
    // Renamed and not removed, so that the same file can be put back for the next run.
    EXPECT_THAT(record(1, [&] { std::filesystem::rename(file, hidden); }), named(FET_MissingFile));
    std::filesystem::rename(hidden, file);
    // Its volume was set for the song that was there before.
    EXPECT_THAT(record(2,
                       [&] {
                           // tone calls ffmpeg without the option to overwrite, so the old file
                           // has to go first.
                           std::filesystem::remove(file);
                           this->tone("2.flac", 44100, 0.9);
                       }),
                named(FET_ChangedFile));
    EXPECT_THAT(record(3, [&] { std::filesystem::resize_file(file, 20'000); }),
                named(FET_ChangedFile));
}

TYPED_TEST(AudioDiscs, FollowASongWhoseTagsAreWrittenMeanwhileAndNameOneThatSoundsOtherwise) {
    // Longer than what is read ahead.
    const std::filesystem::path song = this->engine.folder.host() / "long.wav";
    // 700 seconds of 176,400 bytes make over 123 million, so position 100,000,000 further down
    // lies well inside the sound.
    outputOf("ffmpeg -f lavfi -i anullsrc=r=44100:cl=stereo -t 700 " + song.native());
    ASSERT_EQ(this->add(fromHostPath(song.native())), S_OK);
    const auto setFaults = [&](const recorder::SimulatedFaults& faults) {
        qv(library::setFaults, this->engine.unit, faults);
    };
    TaskClient<TypeParam> client(this->task.get());
    // Holds the recorder up, waits until the client knows the total, changes the file and only
    // then lets the recorder go on. The change thus falls into the middle of a recording.
    const auto recordWhile = [&](int run, const std::function<void()>& save) {
        setFaults({.stallsAfter = 600});
        CheckClient<TypeParam> checks(this->audio.get());
        client.totalKB = 0;
        bool isSaved = false;
        client.onEvent = [&](const std::string&) {
            // The total is set back to 0 before each run because the client is shared. The flag is
            // raised at the first event with a total, so the file is changed once however many
            // events follow.
            if (client.totalKB == 0 || std::exchange(isSaved, true)) return;
            save();
            setFaults({});
        };
        EXPECT_EQ(this->task->Start(SDTT_Write), S_OK);
        client.waitForEnd(run);
        return checks.heard;
    };
    // Adds four bytes behind the sound, as a program does that writes tags. The samples are the
    // same, so the recording has to succeed.
    EXPECT_THAT(recordWhile(1, [&] { outputOf("printf LIST >> " + song.native()); }),
                ElementsAre("begin", "end"));
    EXPECT_EQ(client.error, S_OK);

    this->engine.insert({});
    // std::fstream opens the file without emptying it, so its size stays and just eleven bytes
    // within the sound differ. The size alone would not show this.
    EXPECT_THAT(recordWhile(2, [&] { std::fstream(song).seekp(100'000'000) << "other sound"; }),
                ElementsAre("begin", "end", "error " + std::to_string(FET_ChangedFile)));
    EXPECT_EQ(client.error, task_error::readFailed);
}

TYPED_TEST(AudioDiscs, LeaveTheReasonOfAFailureInTheLog) {
    ASSERT_EQ(this->add(this->tone("1.flac", 44100)), S_OK);
    // The song fills 300 blocks, so the recorder fails when part of it has been written, and the
    // log has to tell where.
    this->engine.setFaults({.writeErrorAfter = 100});
    TaskClient<TypeParam> client(this->task.get());
    ASSERT_EQ(this->task->Start(SDTT_Write), S_OK);
    client.waitForEnd();
    // Each engine writes a log of its own, told apart by the type that the test runs with.
    const bool isOstrel = std::is_same_v<TypeParam, Ostrel>;
    std::ifstream log(userDataFolder().parent_path() / "Zembo/Mavelin" /
                      (isOstrel ? "Ostrel.log" : "Quillet.log"));
    const std::string text{std::istreambuf_iterator<char>(log), {}};
    EXPECT_THAT(text, ContainsRegex("Writing; .*Disc Image Recorder"));
    EXPECT_THAT(text, ContainsRegex("Disc: CD-R .* 359849 blocks free"));
    EXPECT_THAT(text, ContainsRegex("Failed while writing, at block [0-9]+ of 300: [a-z ]+"));
}

// Start finds a blank disc and agrees. The disc is changed when the check ends, so the task has to
// look at it again before it writes.
TYPED_TEST(AudioDiscs, NoticeADiscThatIsChangedDuringTheCheck) {
    // Comes first because it records on the blank disc of the fixture. Each case then inserts a
    // new one.
    const auto photos = this->recordOpenDisc("photos");
    ASSERT_EQ(this->add(this->tone("1.wav", 44100)), S_OK);
    TaskClient<TypeParam> client(this->task.get());
    CheckClient<TypeParam> checks(this->audio.get());
    const std::pair<HRESULT, std::function<void()>> cases[] = {
        {task_error::notBlank, [&] { this->engine.insert({.image = photos}); }},
        {task_error::discGone, [&] { this->engine.drive->Eject(true); }}};
    for (int runs = 0; const auto& [error, change] : cases) {
        this->engine.insert({Medium::cdR});
        checks.atTheEnd = change;
        ASSERT_EQ(this->task->Start(SDTT_Write), S_OK);
        client.waitForEnd(++runs);
        EXPECT_EQ(client.error, error);
    }
}

// The file is whole when it is added and Start still returns S_OK. The failure is known only after
// the check and comes through the client, with the same code that Start returns at once for an
// empty list.
TYPED_TEST(AudioDiscs, FailWhenNoTrackPassesTheCheck) {
    ASSERT_EQ(this->add(this->tone("broken.flac", 44100)), S_OK);
    std::filesystem::resize_file(this->engine.folder.host() / "broken.flac", 20'000);
    TaskClient<TypeParam> client(this->task.get());
    ASSERT_EQ(this->task->Start(SDTT_Write), S_OK);
    client.waitForEnd();
    EXPECT_THAT(client.heard, ElementsAre("start", "before end", "error", "end"));
    EXPECT_EQ(client.error, makeResult(0xE0002607));
}

TYPED_TEST(AudioDiscs, NeedRoomAndTracks) {
    EXPECT_EQ(this->task->Start(SDTT_Write), makeResult(0xE0002607));
    const std::u16string song = this->tone("song.wav", 44100);
    for (int i = 0; i < 99; ++i) ASSERT_EQ(this->add(song), S_OK);
    // A CD holds 99 tracks, so the hundredth is refused when it is added.
    EXPECT_EQ(this->add(song), makeResult(0xE0002401));
    this->engine.insert({.medium = Medium::cdR, .capacity = 30'000});
    EXPECT_EQ(this->task->Start(SDTT_Write), makeResult(0xE0002023));
    LONG needed = 0;
    this->audio->get_TaskSectorSizeFromTooFullError(&needed);
    // 29,700 blocks of music and 14,700 of pauses make 44,400, more than the 30,000 of the disc.
    // There are 98 pauses for 99 tracks, as the one before the first is not counted.
    EXPECT_EQ(needed, 99 * 300 + 98 * 150);
}

// When they are added, the songs need 2 * 300 + 150 = 750 of 1000 blocks, so Start agrees. The
// check finds ten seconds in each and a need of 1650. The disc has to be blank still, as nothing
// may be written before this is known.
TYPED_TEST(AudioDiscs, AreNotBegunWhenAFileHasGrownBeyondTheirRoom) {
    const std::u16string song = this->tone("song.wav", 44100);
    ASSERT_EQ(this->add(song), S_OK);
    ASSERT_EQ(this->add(song), S_OK);
    this->engine.insert({.medium = Medium::cdR, .capacity = 1000});
    outputOf("ffmpeg -y -f lavfi -i sine=d=10 " + toHostPath(song));
    TaskClient<TypeParam> client(this->task.get());
    ASSERT_EQ(this->task->Start(SDTT_Write), S_OK);
    client.waitForEnd();
    EXPECT_EQ(client.error, task_error::doesNotFit);
    LONG needed = 0;
    this->audio->get_TaskSectorSizeFromTooFullError(&needed);
    EXPECT_EQ(needed, 2 * 750 + 150);
    ComPtr<typename TypeParam::IDiscQv> disc;
    VARIANT_BOOL isBlank = false;
    CheckError(this->engine.drive->get_Disc(DIT_Normal, &disc));
    disc->get_Blank(&isBlank);
    EXPECT_TRUE(isBlank);
}

TYPED_TEST(AudioDiscs, MayBeOverburned) {
    const std::u16string song = this->tone("song.wav", 44100);
    for (int i = 0; i < 4; ++i) this->add(song);
    this->engine.insert({.medium = Medium::cdR, .capacity = 1000});
    // Four songs and three pauses are 4 * 300 + 3 * 150 = 1650 blocks. With the 1000 that are
    // allowed beyond the capacity there is room for 2000.
    EXPECT_EQ(this->task->Start(SDTT_Write), makeResult(0xE0002023));
    this->engine.engine->put_OverburnCD(1000);
    // What is expected of a disc that is not in yet.
    LONG usual = 0;
    this->engine.engine.template query<typename TypeParam::IEngineQv2>()->GetDefaultMediaSize(
        DMST_CD_KB, &usual);
    // A block holds 2 KB, and the allowance is added to the blank disc that is assumed: 2 *
    // 360,849 = 721,698.
    EXPECT_EQ(usual, 2 * (359'849 + 1000));
    TaskClient<TypeParam> client(this->task.get());
    ASSERT_EQ(this->task->Start(SDTT_Write), S_OK);
    client.waitForEnd();
    EXPECT_THAT(client.heard, testing::Contains("complete"));
    this->engine.engine->put_OverburnCD(0);
}

using TrackList = AudioDiscs<Ostrel>;

// Moving changes the order alone and does not need the file. With two tracks the last index is 1,
// so 2 is refused, even though it would be a valid place to insert.
TEST_F(TrackList, MovesATrackWhoseFileIsGone) {
    const std::u16string gone = tone("gone.wav", 44100);
    const std::u16string there = tone("there.wav", 44100);
    add(gone);
    add(there);
    std::filesystem::remove(toHostPath(gone));
    const auto order = audio.query<ITrackOrderQv>();
    EXPECT_EQ(order->MoveTrack(0, 2), E_INVALIDARG);
    ASSERT_EQ(order->MoveTrack(0, 1), S_OK);
    for (LONG index = 0; const std::u16string& file : {there, gone}) {
        ComPtr<Ostrel::ITrackQv> track;
        ASSERT_EQ(audio->GetTrack(index++, &track), S_OK);
        BSTR path;
        track->get_FilePath(&path);
        EXPECT_EQ(path.str(), file);
    }
}

TEST_F(TrackList, NumbersTracksWithoutATitleAsTheDiscDoes) {
    add(tone("broken.flac", 44100));
    add(tone("good.wav", 44100));
    std::filesystem::resize_file(engine.folder.host() / "broken.flac", 20'000);
    audio->put_EnableWriteCDText(true);
    audio.query<ITrackOrderQv>()->SetStandInTitles(u"Track %1", u"");
    TaskClient<Ostrel> client(task.get());
    ASSERT_EQ(task->Start(SDTT_Write), S_OK);
    client.waitForEnd();
    recorder::Disc disc;
    qv(library::readDisc, engine.unit, disc);
    ASSERT_EQ(disc.tracks.size(), 1u);
    EXPECT_EQ(disc.tracks[0].text.title, u"Track 1");
}

using RecordableFiles = AudioDiscs<Ostrel>;

TEST_F(RecordableFiles, AreKnownByTheirExtensions) {
    const std::pair<std::u16string_view, bool> cases[] = {
        {u"WMA", true}, {u"flac", true}, {u"MP3PRO", false}, {u"AU", false}};
    for (const auto& [type, expected] : cases) {
        // Starts as the opposite of what is expected, so a call that leaves it alone fails for
        // both answers.
        VARIANT_BOOL can = !expected;
        audio.query<Ostrel::IAudioTaskQv2>()->CanBurn(type, &can);
        EXPECT_EQ(static_cast<bool>(can), expected) << toUtf8(type);
    }
}

}  // namespace
}  // namespace tovan::engine
