#include "launcher/core/tasks/prop_change_notifier.h"

#include "launcher/core/tasks/task_element.h"
#include "platform/window/error_guard.h"

namespace tovan::launcher {

void PropChangeNotifier::NotifyPropChange(PropertyId id) {
    if (!listener_ || !Get()) return;
    try {
        listener_->OnPropChange(GetNotifierType(), Get()->guid, *this, id);
    } catch (...) {
        // The caller is usually a plug-in, which no exception may reach.
        reportError();
    }
}

HRESULT PropChangeNotifier::change(PropertyId id, const VARIANT& value) {
    return resultOf([&] {
        SetVariant(id, value);
        NotifyPropChange(id);
    });
}

}  // namespace tovan::launcher
