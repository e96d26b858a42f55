#include "outside/recorder/drives/simulated_drive.h"

#include <gtest/gtest.h>

#include <array>
#include <thread>

#include "platform/testing/temporary_folder.h"

namespace tovan::recorder {
namespace {

TEST(SimulatedDrive, ReadsTheDiscThatIsInWhileAnotherThreadWatches) {
    const TemporaryFolder folder;
    SimulatedDrive drive(folder.host() / "discs", folder.host() / "notes", {});
    const auto imageFilledWith = [&](char byte) {
        const std::string name = std::to_string(byte);
        folder.write(name + ".bin", std::string(300 * kDataBlock, byte));
        return folder.write(
            name + ".cue",
            "FILE " + name + ".bin BINARY\nTRACK 01 MODE1/2048\nINDEX 01 00:00:00\n");
    };
    const std::array images{imageFilledWith(0), imageFilledWith(1)};
    drive.insertImage(images[0]);
    const Track track = drive.disc().tracks.at(0);
    const std::jthread monitor([&](const std::stop_token& stop) {
        while (!stop.stop_requested()) drive.disc();
    });

    for (std::size_t change = 1; change < 200; ++change) {
        drive.insertImage(images[change % 2]);
        std::array<std::byte, kDataBlock> block;
        for (int look = 0; look < 50; ++look) {
            drive.read(track, track.start, block);
            ASSERT_EQ(std::size_t(block[0]), change % 2);
        }
    }
}

}  // namespace
}  // namespace tovan::recorder
