#pragma once

#include <filesystem>
#include <memory>
#include <mutex>
#include <optional>

#include "outside/recorder/base/host_file.h"
#include "outside/recorder/drives/drive.h"
#include "outside/recorder/images/image_file.h"

namespace tovan::recorder {

/// A recorder whose discs are images in a folder: an .iso for data, a .cue with its .bin where
/// there is sound. Any program opens them.
///
/// What the images cannot tell, such as the medium and whether it can take more, lies in notes in a
/// folder of their own; so does which disc is in. An image without a note is a pressed disc. All is
/// read anew when it is asked for, because other processes may use the same recorder.
class SimulatedDrive : public Drive {
  public:
    SimulatedDrive(const std::filesystem::path& folder, const std::filesystem::path& notes,
                   const SimulatedUnit& unit);

    /// Takes the disc out that is in, and puts a blank one in.
    void insertBlank(Medium medium, int layers, std::uint32_t capacity);
    void insertImage(const std::filesystem::path& image);
    void setFaults(const SimulatedFaults& faults);
    /// False when a person has to do it.
    bool changeDisc(std::span<const Medium> media, std::uint32_t blocks);

    UnitIdentity identity() const override;
    std::uint32_t writes() const override { return unit_.writes; }
    std::uint32_t features() const override;
    int bufferKilobytes() const override { return 4096; }
    std::vector<int> writeSpeeds(Medium medium) const override;

    UnitStatus status() override;
    TrayState tray() override;
    void move(MoveDisc move) override;
    void lock(bool locked) override;
    void reserve(bool reserved) override;

    Disc disc() override;
    void read(const Track& track, std::uint32_t block, std::span<std::byte> into) override;
    void write(Recording& recording, const WriteOptions& options, Progress& progress) override;
    void erase(bool quick, Progress& progress) override;
    void close(Progress& progress) override;

  private:
    /// The disc that is in, with its image unless it is blank.
    struct Loaded {
        Disc disc;
        std::filesystem::path path;
        std::shared_ptr<ImageFile> image;
        /// Brought by somebody: it is read, never changed.
        bool foreign = false;
    };
    class Turn;
    class FaultySource;

    Loaded load();
    void insert(const std::string& name);
    void remember(const std::string& name, const Disc& disc);
    void fail(std::int64_t SimulatedFaults::*after, std::uint32_t blocks, Result result);
    bool stalls(std::uint32_t blocks);
    void wait(std::uint32_t blocks, Family family, const Progress& progress);
    std::filesystem::path finish(class NewImage& image, const std::u16string& title, bool sound);

    const std::filesystem::path folder_;
    const std::filesystem::path notes_;
    const SimulatedUnit unit_;

    std::mutex changing_;
    SimulatedFaults faults_;
    bool trayOpen_ = false;
    bool trayLocked_ = false;
    std::shared_ptr<ImageFile> readFrom_;
    int reservations_ = 0;
    HostFile reservation_;
    std::mutex working_;
};

}  // namespace tovan::recorder
