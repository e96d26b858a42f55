/*
 * Keeps what a plug-in tells of a run, its end and its failure as properties. What listeners must
 * hear of goes through change(); reset() writes with the Set functions, which notify nobody.
 * Hiding a pane empties it, so a plug-in has to fill it anew for the next run. The progress pane
 * also filters: abort() shuts out later texts, and while a question is open, step(), details() and
 * secondsLeft() answer with something other than what is stored.
 */
#include "launcher/core/task_objects/hub_panes.h"

#include "engine/interfaces/ostrel_lib.h"
#include "launcher/core/task_objects/failure_details.h"
#include "launcher/core/task_objects/out_value.h"
#include "launcher/foundation/places.h"
#include "launcher/foundation/system_info.h"
#include "launcher/foundation/texts.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/base/path_text.h"
#include "platform/system/folders.h"

namespace tovan::launcher {

void HubPane::hide() {
    // A pane that is already hidden keeps what a plug-in has filled in ahead of showing it.
    if (isShown()) setShown(false);
}

HRESULT HubPane::setShown(VARIANT_BOOL show) {
    // Any other value that is not true hides the pane and leaves what it says.
    if (show.raw() == 0) reset();
    // Comes after reset(), so whoever hears that the pane is gone finds it emptied already.
    return change(shown_, bool(show));
}

// Progress

HRESULT HubProgressPane::put_Flags(ProgressScreenFlagType flags) {
    return change(progress_prop::kFlags, flags);
}

HRESULT HubProgressPane::put_Title(std::u16string_view title) {
    // After abort() this is dropped, yet the plug-in gets S_OK and can go on as before.
    return tell(progress_prop::kTitle, title);
}

HRESULT HubProgressPane::put_Status(std::u16string_view status) {
    return tell(progress_prop::kStatus, status);
}

HRESULT HubProgressPane::put_Percent(LONG percent) {
    // Stored even after abort(), as the flags are.
    return change(progress_prop::kPercent, percent);
}

HRESULT HubProgressPane::put_SecondsRemaining(LONG seconds) {
    // After abort() this still gets through if PSFT_DisableCancel is set, so that a step that
    // cannot be stopped can tell how long it takes.
    return tellOfStep(progress_prop::kSecondsRemaining, seconds);
}

HRESULT HubProgressPane::put_ExtraProgressInfo(std::u16string_view text) {
    return tellOfStep(progress_prop::kExtraInfo, text);
}

HRESULT HubProgressPane::get_Aborted(VARIANT_BOOL* aborted) {
    return give(aborted, GetBool(progress_prop::kAborted));
}

void HubProgressPane::abort() {
    using namespace progress_prop;
    // The texts have to be replaced before kAborted is set, because from then on tell() drops
    // them, these calls included.
    put_Title(LoadResString(text::kCancelling));
    put_Status(u"");
    put_SecondsRemaining(0);
    put_ExtraProgressInfo(u"");
    change(kAborted, true);
}

void HubProgressPane::setAwaitsAnswer(bool awaits) {
    // Without a change of state, listeners are not told again.
    if (GetBool(progress_prop::kAwaitsAnswer) == awaits) return;
    change(progress_prop::kAwaitsAnswer, awaits);
    tellOfAnswer();
}

void HubProgressPane::tellOfAnswer() {
    using namespace progress_prop;
    // The stored values have not changed, but what step(), details() and secondsLeft() make of
    // them has, so listeners must read them again.
    for (const auto id : std::initializer_list<PropertyId>{kTitle, kExtraInfo, kSecondsRemaining})
        NotifyPropChange(id);
}

HubProgressPane::Asking::Asking(HubProgressPane& run) : run_(&run) {
    count(1);
}

HubProgressPane::Asking::~Asking() {
    count(-1);
}

void HubProgressPane::Asking::count(LONG more) {
    using progress_prop::kTaskQuestions;
    // A count rather than a flag, since questions can overlap: two of them take it from 0 to 2,
    // and the run awaits an answer until both are destroyed.
    run_->SetLong(kTaskQuestions, run_->GetLong(kTaskQuestions) + more);
    run_->tellOfAnswer();
}

std::u16string HubProgressPane::step() const {
    return awaitsAnswer() ? LoadResString(text::kAwaitsAnswer) : GetString(progress_prop::kTitle);
}

std::u16string HubProgressPane::details() const {
    return awaitsAnswer() ? u"" : GetString(progress_prop::kExtraInfo);
}

int HubProgressPane::secondsLeft() const {
    // The stored time is left alone and shows again once the question is answered.
    return awaitsAnswer() ? 0 : GetLong(progress_prop::kSecondsRemaining);
}

void HubProgressPane::reset() {
    using namespace progress_prop;
    // kTaskQuestions must not be cleared here: an Asking that still exists would later take it
    // from 0 to -1, and the next one would only bring it back to 0, so awaitsAnswer() would miss
    // it.
    for (const auto id : {kFlags, kPercent, kSecondsRemaining}) SetLong(id, 0);
    for (const auto id : {kTitle, kStatus, kExtraInfo}) SetString(id, u"");
    for (const auto id : {kShown, kAborted}) SetBool(id, false);
}

// Complete

HRESULT HubCompletePane::put_Flags(CompleteFlagType flags) {
    return change(complete_prop::kFlags, flags);
}

HRESULT HubCompletePane::put_Text(std::u16string_view text) {
    return change(complete_prop::kText, text);
}

void HubCompletePane::reset() {
    // The flags fall back to CFT_ShowMakeAnother, not to 0, so a plug-in that wants others has to
    // set them again after each hiding.
    SetLong(complete_prop::kFlags, CFT_ShowMakeAnother);
    SetString(complete_prop::kText, u"");
    SetBool(complete_prop::kShown, false);
}

// Error

HRESULT HubErrorPane::put_Flags(ErrorFlagType flags) {
    return change(error_prop::kFlags, flags);
}

HRESULT HubErrorPane::put_Text(std::u16string_view text) {
    return change(error_prop::kText, text);
}

HRESULT HubErrorPane::put_AdvancedText(std::u16string_view text) {
    return resultOf([&] {
        // The versions go onto a copy of the given text, not onto the stored one, so repeated
        // calls do not pile them up.
        std::u16string details(text);
        AppendLibraryVersions(details);
        return change(error_prop::kAdvancedText, details);
    });
}

HRESULT HubErrorPane::put_Task(IUnknown* error) {
    if (const auto known = ComPtr(error).query<IFailureReportQv>()) {
        FailureReport report;
        known->GetReport(&report);
        const std::u16string details = detailsOf(report);
        // A report that yields no text is refused; the sense bytes are not tried after it.
        return details.empty() ? E_INVALIDARG : put_AdvancedText(details);
    }
    using ITaskErrorQv = Ostrel::ITaskErrorQv;
    const auto sense = ComPtr(error).query<ITaskErrorQv>();
    if (!sense) return E_INVALIDARG;
    // A getter that fails counts as 0, so its place in the line reads 00.
    const auto read = [&](auto get) {
        BYTE value = 0;
        return SUCCEEDED(std::invoke(get, *sense, &value)) ? value : BYTE();
    };
    return resultOf([&] {
        return put_AdvancedText(format(u"Sense: %.2X  ASC: %.2X  ASCQ: %.2X (Command %.2X)\r\n",
                                       read(&ITaskErrorQv::get_Sense), read(&ITaskErrorQv::get_ASC),
                                       read(&ITaskErrorQv::get_ASCQ),
                                       read(&ITaskErrorQv::get_Command)));
    });
}

HRESULT HubErrorPane::put_ErrorExplainCode(LONG code) {
    // Stored without a notification, so listeners see it only when they next read the pane.
    SetLong(error_prop::kExplainCode, code);
    return S_OK;
}

HRESULT HubErrorPane::put_RetryText(std::u16string_view text) {
    return change(error_prop::kRetryText, text);
}

void HubErrorPane::reset() {
    using namespace error_prop;
    for (const auto id : {kFlags, kExplainCode}) SetLong(id, 0);
    for (const auto id : {kText, kAdvancedText}) SetString(id, u"");
    SetBool(kShown, false);
}

void HubErrorPane::AppendLibraryVersions(std::u16string& text) {
    constexpr std::size_t kRuleLength = 55;
    text.append(kRuleLength, u'-').append(u"\r\n");
    const std::u16string folder = GetSpecialFolderPath(CSIDL_SYSTEM);
    for (const FileEntry& library : FindFiles(joinPath(folder, u"qv*.dll"))) {
        const auto version = GetFileVersion(joinPath(folder, library.name));
        if (!version) continue;
        text += format(u"%s: %d.%d.%d.%d\r\n", library.name, version->major, version->minor,
                       version->build, version->revision);
    }
}

}  // namespace tovan::launcher
