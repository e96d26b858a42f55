#include "plugins/archive/host_api/own_image.h"

#include "engine/interfaces/simulated_drive.h"
#include "plugins/framework/disk_question.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::ferrow {

void OwnImage::keep() const {
    const std::u16string image = plugin::chosenImage(host_.currentDrive().get());
    if (!image.empty()) host_.set(known_, image);
}

bool OwnImage::isIn() const {
    const std::u16string image = host_.get(known_);
    return !image.empty() && plugin::chosenImage(host_.currentDrive().get()) == image;
}

void OwnImage::putBack() const {
    const ComPtr<Quillet::IDriveQv> drive = host_.currentDrive();
    const std::u16string image = host_.get(known_);
    if (image.empty() || isIn() || !plugin::isSimulated(drive.get())) return;
    const auto recorder = drive.query<ISimulatedDriveQv>();
    plugin::DiskQuestion(host_).during(
        image, [&] { return recorder->InsertImage(image); },
        [recorder] { recorder->StopInserting(); });
}

}  // namespace tovan::ferrow
