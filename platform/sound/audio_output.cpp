/*
 * Opens the device that was set, or else loads the desktop's from its own library; a mutex guards
 * the choice.
 */
#include "platform/sound/audio_output.h"

#include <mutex>

#include "platform/system/modules.h"

namespace tovan {
namespace {

std::mutex choosing;
AudioDevice chosen;

std::unique_ptr<AudioOutput> openDesktopDevice() {
    // Never unloaded: its streams may live as long as the program.
    static const HMODULE module = LoadLibrary(u"SoundDevice.dll");
    auto* const open = entry<AudioOutput*()>(module, "openSoundDevice");
    // Without the entry there is no device, and the caller gets null.
    return std::unique_ptr<AudioOutput>(open ? open() : nullptr);
}

}  // namespace

std::unique_ptr<AudioOutput> openAudioOutput() {
    const std::scoped_lock lock(choosing);
    // The lock is held while the device opens, so setAudioDevice() waits for it.
    return chosen ? chosen() : openDesktopDevice();
}

void setAudioDevice(AudioDevice device) {
    const std::scoped_lock lock(choosing);
    chosen = std::move(device);
}

}  // namespace tovan
