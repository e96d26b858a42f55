#include "plugins/copy/common/failures.h"

#include "engine/interfaces/disc_reading.h"
#include "engine/interfaces/task_errors.h"
#include "launcher/hubapi/interfaces/medium_texts.h"
#include "plugins/copy/common/original.h"
#include "plugins/copy/resource_ids.h"
#include "plugins/framework/engine_facts.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::caddeck {
namespace {

constexpr ErrorFlagType kWithExplanation = EFT_ShowCancel | EFT_ShowExplain;
/// Other engines say this for task_error::needsBdRe.
constexpr HRESULT kNeedsRewritableBluRay = makeResult(0xE0002031);

constexpr std::pair<HRESULT, int> kRecorderTexts[] = {
    {task_error::writesNoCd, text::kWritesNoCd},
    {task_error::writesNoDvd, text::kWritesNoDvd},
    {task_error::writesNoTwoLayers, text::kWritesNoTwoLayers},
    {task_error::writesNoBluRay, text::kWritesNoBluRay},
    {task_error::writesNoHdDvd, text::kWritesNoHdDvd},
    {task_error::notPossible, text::kDiscCannotTakeCopy},
};

}  // namespace

std::u16string keptOriginal(const plugin::PluginHost& host, bool isKept) {
    return isKept ? u' ' + host.ownText(text::kOriginalUnchanged) : u"";
}

std::optional<Failure> originalFailure(const TaskHost& host, HRESULT code, const Drive& source,
                                       IUnknown* task, bool isKept) {
    // Drives list no tracks of a session that was never closed.
    const bool hasNoTracks = code == task_error::blankSource || code == task_error::unknownContent;
    if (hasNoTracks && isIncomplete(discIn(source).get()))
        return Failure{host.ownText(text::kOriginalNotClosed)};
    const plugin::PluginHost texts = plugin::aboutDiscIn(host, source.get());
    switch (code) {
        case task_error::driveGone:
            return Failure{host.ownText(text::kOriginalUnplugged, keptOriginal(host, isKept)),
                           Failure::kMayRetry};
        case task_error::readFailed:
            if (plugin::isSimulated(source.get()))
                return Failure{unreadableOriginal(host, source, task, isKept), Failure::kMayRetry};
            return Failure{host.hubText(hub_text::kDiscUnusable), kWithExplanation,
                           kExplainUnusableDisc};
        case task_error::unknownContent:
            return Failure{texts.ownText(text::kUnknownContent), kWithExplanation,
                           kExplainUnusableDisc};
        case task_error::protectedDisc:
            return Failure{texts.ownText(text::kProtectedDisc), kWithExplanation,
                           kExplainProtectedDisc};
        case task_error::readsNoDvd:
            return Failure{host.ownText(text::kReadsNoDvd)};
        case task_error::blankSource:
            return Failure{texts.ownText(text::kOriginalIsBlank)};
    }
    return std::nullopt;
}

std::optional<Failure> recorderFailure(const TaskHost& host, HRESULT code) {
    for (const auto& [known, id] : kRecorderTexts) {
        if (known == code) return Failure{host.ownText(id)};
    }
    return std::nullopt;
}

Failure readingFailure(const TaskHost& host, HRESULT code, const Drive& source, IUnknown* task,
                       LONG imageKB, ErrorFlagType buttons, bool isKept) {
    const plugin::PluginHost texts = plugin::aboutDiscIn(host, source.get());
    if (code == task_error::discGone)
        return {plugin::endOfRecording(host, hub_text::kDiscRemoved, plugin::discForm(source.get()),
                                       std::nullopt)};
    if (code == task_error::driveGone || code == task_error::protectedDisc)
        return originalFailure(host, code, source, task, isKept).value();
    if (code == task_error::notPossible) return {texts.ownText(text::kUnknownContent)};
    if (code == task_error::diskFullWhileReading) {
        return {texts.ownText(text::kDiskFull, host.formatKB(imageKB)), kWithDetails};
    }
    return {unreadableOriginal(host, source, task, isKept), buttons};
}

std::u16string unreadableOriginal(const TaskHost& host, const Drive& source, IUnknown* task,
                                  bool isKept) {
    return plugin::readFailure(host, source.get(), task,
                               host.ownText(text::kOriginalUnreadable, keptOriginal(host, isKept)));
}

std::u16string whatIsLeft(const TaskHost& host, const Drive& recorder, DiscFate fate) {
    if (plugin::isSimulated(recorder.get())) return host.ownText(text::kNoNewImage);
    if (fate == DiscFate::begun) return host.ownText(text::kNewDiscIncomplete);
    if (fate == DiscFate::blank) return host.ownText(text::kNewDiscBlank);
    return host.hubText(hub_text::whatIsLeft(fate));
}

NeedMediaType bluRayKindNeeded(HRESULT code) {
    if (code == task_error::needsBdRe || code == kNeedsRewritableBluRay) return Ostrel::NMT_BDRE;
    return code == task_error::needsBdR ? Ostrel::NMT_BDR : NeedMediaType{};
}

Failure bluRayFailure(const TaskHost& host, NeedMediaType kind, const Drive& drive) {
    const std::u16string name = describe(host, drive);
    const std::u16string advice =
        kind == Ostrel::NMT_BDRE ? host.hubText(hub_text::kInsertBlankOrErasable, u"BD-RE", name)
                                 : host.hubText(hub_text::kInsertBlankOfKind, u"BD-R", name);
    return {host.ownText(text::kDiscCannotTakeCopy) + u' ' + advice, Failure::kMayRetry};
}

Failure ReportBusyDrive(const TaskHost& host, const Drive& drive) {
    const plugin::DriveFacts facts = plugin::factsOf<Ostrel>(drive, host.language());
    return plugin::commonFailure(host, task_error::driveBusy, facts, DiscFate::unchanged).value();
}

}  // namespace tovan::caddeck
