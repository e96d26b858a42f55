#include "codec/codecs.h"
#include "codec/loader.h"
#include "codec/registration.h"
#include "engine/interfaces/ostrel_lib.h"
#include "engine/interfaces/quillet_lib.h"
#include "launcher/hubapi/interfaces/plugin_api_lib.h"
#include "platform/com/activation.h"
#include "platform/system/modules.h"

namespace {

using namespace tovan;

/// A bare name is that of a library in the program's folder, so it tells that no other copy serves.
template <class Engine>
bool makesEngine(std::u16string_view library) {
    ComPtr<typename Engine::IEngineQv> engine;
    return SUCCEEDED(CoCreateInstance(Engine::kEngineQv, &engine)) && GetModuleHandle(library);
}

bool makesCodec() {
    const auto codecs = installedCodecs();
    ComPtr<ICodecComponent> codec;
    return !codecs.empty() && ZmCreateInstance(codecs[0].classId, &codec) == CodecResult::ok &&
           GetModuleHandle(u"AudioCodecs.dll");
}

}  // namespace

/// Uses the installation whose platform library it has found. The exit code tells how far it came.
int main() {
    if (!makesEngine<Ostrel>(u"Ostrel.dll")) return 1;
    if (!makesEngine<Quillet>(u"Quillet.dll")) return 2;
    if (!makesCodec()) return 3;
    return isRegistered(kPluginApiLibrary) ? 0 : 4;
}
