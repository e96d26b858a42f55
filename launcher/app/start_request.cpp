#include "launcher/app/start_request.h"

#include "launcher/foundation/command_line.h"
#include "platform/base/text.h"
#include "platform/system/paths.h"
#include "platform/system/processes.h"

namespace tovan::launcher {
namespace {

using Command = StartRequest::Command;
using Values = CCmdParser::Values;

StartRequest launchOf(const Values& values) {
    if (values.size() != 1) return {};
    if (values[0].starts_with(u'{')) return {.taskId = parseGuid<char16_t>(values[0])};
    return {.taskName = values[0]};
}

bool isComplete(std::u16string_view path) {
    return path.find(u':') != path.npos || path.starts_with(u"\\\\");
}

/// The running launcher has another current folder.
StartRequest openingOf(const Values& files) {
    const std::u16string& file = files.front();
    return {.file = isComplete(file) ? file : fromHostPath(toHostPath(file))};
}

/// "VoRidIdez", the schedule's id, a number, the task's GUID and more.
StartRequest scheduleOf(const Values& values) {
    if (values.size() < 4) return {};
    const bool ours = values[0] == u"VoRidIdez" && parseGuid<char16_t>(values[3]);
    return ours ? StartRequest{.scheduleId = wcstol(values[1])} : StartRequest{Command::nothing};
}

StartRequest homePageOf(const Values& values) {
    return values.size() == 1 ? StartRequest{.linkTag = values[0]} : StartRequest{};
}

template <Command command>
StartRequest only(const Values&) {
    return {command};
}

struct Switch {
    std::u16string_view name;
    StartRequest (*read)(const Values&);
};

constexpr Switch kSwitches[] = {
    {u"UnregTypeLib", only<Command::unregisterTypeLibrary>},
    {u"RegTypeLib", only<Command::registerTypeLibrary>},
    {u"Launch", launchOf},
    {u"FileList", openingOf},
    {u"Sched", scheduleOf},
    {u"UpdateTutorial", only<Command::updateTutorial>},
    {u"HomePage", homePageOf},
};

}  // namespace

StartRequest ParseCommandLine(std::u16string_view commandLine) {
    const Values words = splitCommandLine(commandLine);
    // The parser would look whether it is there, and its disk may be asleep.
    if (words.size() == 1 && isComplete(words.front())) return openingOf(words);
    CCmdParser parser;
    parser.Parse(commandLine);
    for (const auto& [name, read] : kSwitches) {
        if (parser.HasSwitch(name)) return read(parser.FindSwitch(name));
    }
    // One word that is no switch names a file all the same, and the user hears that it is missing.
    const bool namesFile =
        words.size() == 1 && !words[0].empty() && words[0].find_first_of(u"/-") != 0;
    return namesFile ? openingOf(words) : StartRequest{};
}

}  // namespace tovan::launcher
