#pragma once

#include "engine/disclib/disc_image.h"
#include "engine/disclib/file_list.h"
#include "engine/disclib/recorder_job.h"

/// All that is done with whole discs.
namespace tovan::engine {

class FilesToDiscJob : public ToDiscJob {
  public:
    FilesToDiscJob(std::shared_ptr<Drive> target, const WriteSettings& settings,
                   std::shared_ptr<FileList> files, const recorder::DataOptions& data);

  private:
    recorder::Result change(recorder::Job job, const recorder::WriteOptions& options) override;

    const std::shared_ptr<FileList> files_;
    const recorder::DataOptions data_;
};

/// Writes files to an image of a disc. No drive is needed.
class FilesToImageJob : public RecorderJob {
  public:
    FilesToImageJob(std::u16string path, recorder::ImageType type, recorder::Medium medium,
                    std::shared_ptr<FileList> files, const recorder::DataOptions& data);

  private:
    recorder::Result begin(recorder::Job job, Operation operation) override;

    const std::u16string path_;
    const recorder::ImageType type_;
    const recorder::Medium medium_;
    const std::shared_ptr<FileList> files_;
    const recorder::DataOptions data_;
};

class EraseJob : public ToDiscJob {
  public:
    /// Erases only the disc of that reading.
    EraseJob(std::shared_ptr<Drive> target, std::uint64_t reading, bool quick);

  private:
    recorder::Result change(recorder::Job job, const recorder::WriteOptions& options) override;
    void PrepareProgress(const recorder::WriteOptions& options) override;
    void OnProgress(const recorder::JobState& state, int now) override;

    const std::uint64_t reading_;
    const bool quick_;
    EraseProgress progress_;
};

/// Ends a disc that is still open, so that every player reads it.
class FinalizeJob : public ToDiscJob {
  public:
    /// Ends only the disc of that reading.
    FinalizeJob(std::shared_ptr<Drive> target, std::uint64_t reading);

  private:
    recorder::Result change(recorder::Job job, const recorder::WriteOptions& options) override;

    const std::uint64_t reading_;
};

class CopyDiscJob : public ToDiscJob {
  public:
    CopyDiscJob(std::shared_ptr<Drive> source, std::shared_ptr<Drive> target,
                const WriteSettings& settings);

  private:
    recorder::Result change(recorder::Job job, const recorder::WriteOptions& options) override;

    const std::shared_ptr<Drive> source_;
};

class ImageToDiscJob : public ToDiscJob {
  public:
    ImageToDiscJob(std::u16string path, DiscImage image, std::shared_ptr<Drive> target,
                   const WriteSettings& settings);

  private:
    recorder::Result change(recorder::Job job, const recorder::WriteOptions& options) override;

    const std::u16string path_;
    const DiscImage image_;
};

struct NewAudioTrack {
    recorder::AudioTrack track;
    recorder::CdText text;
    recorder::CdText japanese;
    /// What progress calls it, where some of a client's tracks are left out.
    std::uint32_t number = 0;
};

class AudioToDiscJob : public ToDiscJob {
  public:
    AudioToDiscJob(std::shared_ptr<Drive> target, const WriteSettings& settings,
                   recorder::AudioDisc disc, std::vector<NewAudioTrack> tracks);

  private:
    recorder::Result change(recorder::Job job, const recorder::WriteOptions& options) override;
    void OnProgress(const recorder::JobState& state, int now) override;

    const recorder::AudioDisc disc_;
    const std::vector<NewAudioTrack> tracks_;
};

/// Writes to the disc without switching the laser on, to see how well the drive gets along with it.
class MediaTestJob : public ToDiscJob {
  public:
    explicit MediaTestJob(std::shared_ptr<Drive> target);
    ~MediaTestJob() override;

    /// What the test has found, once it is done.
    MediaTestResult found() const;

  private:
    recorder::Result change(recorder::Job job, const recorder::WriteOptions& options) override;

    /// A file with nothing in it, to be written.
    std::u16string content_;
    int blocksPerSecond_ = 0;
};

class DiscToImageJob : public RecorderJob {
  public:
    DiscToImageJob(std::shared_ptr<Drive> source, std::u16string path, recorder::ImageType type);

  private:
    recorder::Result begin(recorder::Job job, Operation operation) override;

    const std::shared_ptr<Drive> source_;
    const std::u16string path_;
    const recorder::ImageType type_;
};

/// Saves a track as a file, whose path its status tells in the end.
class DiscToAudioJob : public RecorderJob {
  public:
    /// The track counts from 1.
    DiscToAudioJob(std::shared_ptr<Drive> source, int track, std::uint32_t blocks,
                   recorder::TrackFile file);

  private:
    recorder::Result begin(recorder::Job job, Operation operation) override;

    const std::shared_ptr<Drive> source_;
    const int track_;
    const std::uint32_t blocks_;
    const recorder::TrackFile file_;
};

}  // namespace tovan::engine
