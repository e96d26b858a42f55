/*
 * Carries properties and commands to the windows of tasks and to registered listeners, and brings
 * answers back. Values and answers travel through one shared property bag: the sender writes, the
 * receivers may overwrite, and the sender reads afterwards.
 */
#include "launcher/core/tasks/task_notifier.h"

#include "launcher/skin/xml_window.h"

namespace tovan::launcher {
namespace {

// Null if there is no task, its window is gone or does not implement Listener. Otherwise the
// result keeps the window alive during the call.
template <class Listener>
ref_ptr<Listener> windowAs(const PluginTaskInfo* task) {
    return task ? std::dynamic_pointer_cast<Listener>(task->window.lock()) : nullptr;
}

struct StopsAtRefusal final : NotifyItemListener {
    void OnItem(PropertyId, const VARIANT& answer, bool& stop) override {
        stop = answer != VARIANT(true);
    }
};

}  // namespace

void TaskNotifier::notify(const PluginTaskInfo* task, PropertyId id) {
    if (!task) return;
    const auto tell = [&](TaskWindowNotify& to) { to.OnTaskNotify(task->id(), properties_, id); };
    if (const auto window = windowAs<TaskWindowNotify>(task)) tell(*window);
    taskListeners_.forEach(tell);
}

void TaskNotifier::tell(const PluginTaskInfo* task, PropertyId id, const VARIANT& value) {
    properties_.SetVariant(id, value);
    notify(task, id);
}

// The preset must be written before the call goes out: it is what returns when nobody answers, or
// when there is no task.
LONG TaskNotifier::command(const PluginTaskInfo* task, LONG code, const VARIANT& data,
                           LONG presetAnswer) {
    properties_.SetVariant(prop::kCommandData, data);
    properties_.SetLong(prop::kCommandAnswer, presetAnswer);
    tell(task, prop::kCommand, code);
    return properties_.GetLong(prop::kCommandAnswer);
}

void TaskNotifier::broadcast(PropertyId id, NotifyItemListener* listener) {
    const auto value = [&] { return properties_.GetVariant(id).value_or(VARIANT()); };
    // Kept aside, because an answer overwrites the property and the next task must get the
    // original value.
    const VARIANT sent = value();
    for (const auto& [guid, task] : catalog_.records()) {
        if (task->window.expired()) continue;
        tell(task.get(), id, sent);
        bool stop = false;
        if (listener) listener->OnItem(id, value(), stop);
        if (stop) return;
    }
}

// With three windows and a refusal by the second, the third is not asked. Asking it would set the
// property to true again and hide the refusal. Without any window the answer is true.
bool TaskNotifier::allAgree(Property<bool> question) {
    properties_.SetBool(question, true);
    StopsAtRefusal listener;
    broadcast(question, &listener);
    return properties_.GetBool(question);
}

void TaskNotifier::passChange(NotifierType kind, const GUID& task, PropBag& bag, PropertyId id) {
    // Held until the last receiver has returned, so they all run inside the lock.
    const TovanAutoCriticalSection inside(&lock_);
    const auto tell = [&](PropChangeListener& to) { to.OnPropChange(kind, task, bag, id); };
    changeListeners_.forEach(tell);
    if (const auto window = windowAs<PropChangeListener>(catalog_.FindTaskInfo(task))) {
        tell(*window);
    }
}

}  // namespace tovan::launcher
