#include "plugins/framework/passing_question.h"

#include "launcher/hubapi/interfaces/passing_question.h"

namespace tovan::plugin {

PassingQuestion::PassingQuestion(const TaskHost& host, std::function<bool()> matters) {
    const auto question = ComPtr(&host.dialogs()).query<IHubPassingQuestion>();
    if (!question) return;
    question->AskWhile([hasPassed = hasPassed_, matters = std::move(matters)] {
        *hasPassed = *hasPassed || !matters();
        return !*hasPassed;
    });
}

}  // namespace tovan::plugin
