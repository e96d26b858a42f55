#include "launcher/dialogs/options/option_dlg.h"

#include <algorithm>

#include "launcher/core/config/config.h"
#include "launcher/core/engine_values.h"
#include "launcher/core/suite.h"
#include "launcher/dialogs/control_helpers.h"
#include "launcher/dialogs/dialog_templates.h"
#include "launcher/dialogs/options/advanced_opt_dlg.h"
#include "launcher/dialogs/options/general_opt_dlg.h"
#include "launcher/dialogs/options/internet_opt_dlg.h"
#include "launcher/dialogs/options/plugin_option_dlg.h"
#include "launcher/foundation/texts.h"
#include "launcher/skin/centered_message_box.h"
#include "platform/window/error_guard.h"
#include "platform/window/input.h"

namespace tovan::launcher {
namespace {

enum OptionsControl { kTree = 100, kPageArea = 101, kRestoreDefaults = 102 };

std::u16string titleOf(const CategoryElement& category) {
    std::u16string title = category.GetDisplayString();
    for (std::size_t at = 0; (at = title.find(u"&&", at)) != title.npos; ++at) title.erase(at, 1);
    return title;
}

void tellEngine(const InternetOptDlg::Lookup& lookup) {
    const auto engine = GetSuite().GetEngine();
    engine->EnableInternetLookup(lookup.enabled);
    engine->EnableProxy(lookup.byProxy, lookup.server, lookup.port);
}

void showPage(HWND page, bool shown) {
    EnableWindow(page, shown);
    ShowWindow(page, shown ? Show::show : Show::hide);
}

}  // namespace

OptionDlg::OptionDlg()
    : CDialogImpl(languageLibrary(), dialog::kOptions),
      config_(GetSuite().GetConfig()),
      tasks_(GetSuite().GetTaskMgr()) {
    tasks_->BroadcastProperty(prop::kOptionsOpened);
}

const MessageMap& OptionDlg::messages() const {
    static const MessageMap map{
        on<WM_INITDIALOG>(&OptionDlg::OnInitDialog),
        onNotify(kTree, TVN_SELCHANGED, &OptionDlg::OnSelChanged),
        on<WM_COMMAND>(&OptionDlg::OnPageCommand),
        onCommand(kRestoreDefaults, &OptionDlg::OnRestoreDefaults),
        onCommandRange(IDOK, IDCANCEL, &OptionDlg::OnClose),
        on<WM_DESTROY>(&OptionDlg::OnDestroy),
    };
    return map;
}

TreeView OptionDlg::tree() const {
    return TreeView(GetDlgItem(hwnd(), kTree));
}

void OptionDlg::OnInitDialog() {
    showControls(hwnd(), {kPageArea}, false);
    tree().setIndent(0);
    addOwnPages();
    addPluginPages();
    tree().select(start_ ? start_ : tree().firstChild());
    SetFocus(tree());
}

void OptionDlg::addOwnPages() {
    const HTREEITEM general = add(std::make_unique<GeneralOptDlg>(*config_), TVI_ROOT);
    const auto engine = GetSuite().GetEngine();
    if (config_->GetShowCDLookupOptions() &&
        isSet(engine.query<Ostrel::IEngineQv3>(), &Ostrel::IEngineQv3::get_LookupAvailable)) {
        add(std::make_unique<InternetOptDlg>(*config_, tellEngine), general);
    }
    if (config_->GetShowAdvancedOptions()) {
        add(std::make_unique<AdvancedOptDlg>(*config_, engine), general);
    }
}

void OptionDlg::addPluginPages() {
    const auto* const task = dynamic_cast<FullTaskElement*>(tasks_->GetCurrentTaskElement());
    for (const CategoryTasks& category : tasks_->categories()) {
        const bool isCurrent = std::ranges::count(category.tasks, task) > 0;
        HTREEITEM first = TVI_ROOT;
        for (const PluginOptionPage* page : category.optionPages) {
            const auto addPage = [&] {
                const std::u16string title = first ? u"" : titleOf(*category.category);
                return add(std::make_unique<PluginOptionDlg>(*tasks_, *page, title), first);
            };
            // A plug-in without its template costs only its own page.
            const HTREEITEM item = guarded(addPage, HTREEITEM{});
            if (!first) first = item;
            // One may be all about the task that the user comes from.
            if (isCurrent && (!start_ || page->taskWindowName == task->windowName)) start_ = item;
        }
    }
}

HTREEITEM OptionDlg::add(std::unique_ptr<OptionPage> page, HTREEITEM parent) {
    const HWND window = page->create(hwnd());
    pages_.push_back(std::move(page));
    ModifyStyle(window, WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME,
                WS_CHILD | WS_TABSTOP | DS_CONTROL);
    SetParent(window, hwnd());
    // Behind the tree, which is where the Tab key finds it.
    SetWindowPos(window, tree(), controlPlace(hwnd(), kPageArea),
                 SWP_NOACTIVATE | SWP_FRAMECHANGED);
    showPage(window, false);

    const HTREEITEM item =
        tree().insertItem(parent, {.text = GetWindowText(window), .param = window.lparam()});
    if (parent) tree().expand(parent);
    return item;
}

void OptionDlg::OnSelChanged(const NMTREEVIEW& change) {
    showPage(HWND::from(change.oldParam), false);
    showPage(HWND::from(change.newParam), true);
}

Answer OptionDlg::OnPageCommand(int, int, HWND control) {
    const HWND page = GetParent(control);
    if (!control || page == hwnd() || GetParent(page) != hwnd()) return passOn();
    const MSG command = currentMessage();
    return SendMessage(page, WM_COMMAND, command.wparam, command.lparam);
}

void OptionDlg::OnRestoreDefaults() {
    for (const auto& page : pages_) page->restoreDefaults();
}

void OptionDlg::OnClose(int button) {
    const int unstored = unstoredSettings();
    closePages(button == IDOK);
    // The plug-ins have let go of their pages, so there is no second try here.
    if (unstoredSettings() != unstored) {
        ShowAppMessageBox(LoadResString(text::kOptionsNotSaved), MB_ICONWARNING, hwnd());
    }
    EndDialog(hwnd(), button);
}

Answer OptionDlg::OnDestroy() {
    // The session may end without an answer, and plug-ins rely on hearing of the end.
    closePages(false);
    return passOn();
}

void OptionDlg::closePages(bool save) {
    if (closed_) return;
    for (const auto& page : pages_) page->close(save);
    // Not before: when a page has failed, the others still hear of the end.
    closed_ = true;
    tasks_->SetBool(prop::kOptionsClosed, save);
    tasks_->BroadcastProperty(prop::kOptionsClosed);
}

}  // namespace tovan::launcher
