#pragma once

#include "launcher/foundation/ref_ptr.h"

/// How host objects reach the launcher. A plug-in may call them before a service exists and after
/// it has gone, so they hold none.
namespace tovan::launcher {

class Config;
class TaskMgr;
class XMLWindow;

/// Throws E_FAIL while there is none.
ref_ptr<TaskMgr> requireTaskMgr();
/// The launcher's, or else one of its own.
ref_ptr<Config> currentConfig();
/// The view that fills the full-mode frame; null while there is none.
XMLWindow* findFullView();

}  // namespace tovan::launcher
