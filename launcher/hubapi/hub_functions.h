#pragma once

#include <optional>

#include "launcher/hubapi/file_registrations.h"
#include "launcher/hubapi/interfaces/app_interfaces.h"
#include "platform/com/object.h"

namespace tovan::launcher {

class Plugin;

/// The launcher's general services, for one plug-in. It also keeps which files that plug-in opens.
class HubFunctions final : public ComObject<IHubFunctions> {
  public:
    /// Null once the plug-in is gone.
    void SetPlugin(Plugin* plugin) { plugin_ = plugin; }

    // Texts
    HRESULT GetString(LONG id, BSTR* text) override;
    HRESULT FormatKB(LONG kilobytes, BSTR* text) override;
    HRESULT FormatTime(LONG seconds, BSTR* text) override;
    HRESULT FormatNumber(LONG number, BSTR* text) override;
    HRESULT get_AppName(BSTR* name) override;
    HRESULT get_AppFullName(BSTR* name) override;

    // The plug-in's skin
    HRESULT GetXMLColor(std::u16string_view xmlId, LONG* color) override;
    HRESULT GetXMLString(std::u16string_view xmlId, BSTR* text) override;
    HRESULT GetXMLFont(std::u16string_view xmlId, LONG* font) override;

    // The frames
    HRESULT PumpMessages(LONG milliseconds) override;
    HRESULT SendWindowCmd(WindowCmdType command) override;
    HRESULT get_MiniMode(VARIANT_BOOL* miniMode) override;
    HRESULT NavigateToTask(std::u16string_view taskWindowName) override;

    // The engine
    HRESULT EnableCDLookup(VARIANT_BOOL enable) override;
    HRESULT Eject(std::u16string_view drive) override;

    // Places, help and the log
    HRESULT GetTempFile(tovan::TempFileType flags, std::u16string_view prefix, LONG kilobytesNeeded,
                        BSTR* path) override;
    HRESULT get_SavePath(BSTR* path) override;
    HRESULT LaunchHelp(std::u16string_view helpPath) override;
    HRESULT LaunchTutorial(std::u16string_view page) override;
    HRESULT GetRedirectURL(std::u16string_view redirectType, BSTR* url) override;
    HRESULT Trace(std::u16string_view message) override;
    HRESULT Reserved() override { return E_NOTIMPL; }

    // The files that the plug-in opens
    HRESULT RegisterLegacyJobLoad(std::u16string_view taskWindowName, JobFileType type,
                                  VARIANT_BOOL notifyTask) override;
    HRESULT RegisterOpenFileFilter(std::u16string_view taskWindowName, std::u16string_view filter,
                                   VARIANT_BOOL notifyTask) override;
    HRESULT RegisterFileAssociations(std::u16string_view taskWindowName, std::u16string_view filter,
                                     VARIANT_BOOL notifyTask) override;

    // For the launcher itself. Nothing, too, when the task that was named did not load.
    std::optional<FileRegistration> FindLegacyJobRegistration(JobFileType type) const;
    std::optional<FileRegistration> FindFileRegistration(std::u16string_view extension) const;
    /// Appends them.
    void GetOpenFileFilters(std::vector<std::u16string>& filters) const;

  private:
    std::optional<GUID> findTask(std::u16string_view windowName) const;
    std::optional<FileRegistration> withTaskId(const FileRegistration* registration) const;
    template <class Out, class Find>
    HRESULT fromSkin(Out* out, Find find) const;

    Plugin* plugin_ = nullptr;
    FileRegistrations registrations_;
};

}  // namespace tovan::launcher
