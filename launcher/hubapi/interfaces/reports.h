#pragma once

#include "launcher/hubapi/interfaces/task_types.h"
#include "platform/com/com_ptr.h"
#include "platform/com/variant_type.h"

/// How the runs of a task have ended, for one whose panes may show something else by then, such as
/// another run or its result. The launcher has each in its news from that moment on.
namespace tovan {

enum class RunEnd : LONG { complete, incomplete, failed };

/// News until somebody has read it on the task's page. It holds no longer once nobody keeps this.
struct IHubReport : IUnknown {
    /// The pane that is about to come up shows it, perhaps beside others, until that goes.
    virtual HRESULT PutOnPage() = 0;
    virtual HRESULT get_Read(VARIANT_BOOL* isRead) = 0;
};
template <>
inline constexpr GUID idOf<IHubReport> = "{0C7E52D4-8A1F-4B36-95E3-61D2F0B87A49}"_guid;

/// Of an IHubTaskUI.
struct IHubReports : IUnknown {
    /// It `isNews` unless its user has asked to read it once more.
    virtual HRESULT Tell(RunEnd end, std::u16string_view text, VARIANT_BOOL isNews,
                         ComPtr<IHubReport>* report) = 0;
};
template <>
inline constexpr GUID idOf<IHubReports> = "{9D35A6F1-2E84-4C07-B1DA-7F4E08C3965B}"_guid;

/// To a task that its user has been led to, since it has a report that nobody has read, while
/// another is on its page.
inline constexpr TaskNotifyType kReportsWanted{13};

}  // namespace tovan
