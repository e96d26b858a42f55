#pragma once

#include "engine/objects/engine_qv.h"
#include "platform/com/class_info.h"

namespace tovan::engine {

/// The class of the one engine object, whether a client or a task asks for it first.
using ServedEngine =
    WithClassInfo<EngineQv, Build::kEngineQv, Build::EngineQv, Build::IEngineQvEvents>;

}  // namespace tovan::engine
