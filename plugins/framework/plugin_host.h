#pragma once

#include <optional>
#include <string>

#include "launcher/hubapi/interfaces/app_interfaces.h"
#include "launcher/hubapi/interfaces/disc_form.h"
#include "launcher/hubapi/interfaces/hub_strings.h"
#include "platform/base/format.h"
#include "platform/system/modules.h"

namespace tovan::plugin {

/// One of a plug-in's own settings: a bool, a LONG or a std::u16string.
template <class Value>
struct PluginSetting {
    std::u16string_view name;
    /// What holds until something is stored.
    Value fallback{};
    /// Else it is the machine's.
    bool ofUser = true;
};

/// What the launcher is to a plug-in: texts, settings and services that belong to no task. What it
/// cannot give is empty. Inserts fill "%1", "%2" and so on, and may be texts or numbers.
class PluginHost {
  public:
    /// Reads the product configuration in the plug-in's folder.
    PluginHost(ComPtr<IHubApp> app, std::u16string folder, std::u16string language = {},
               HMODULE library = {});

    IHubFunctions& functions() const { return *functions_; }
    IHubConfig& config() const { return *config_; }
    /// A new IHubBrowseForPath, IHubDiscLabeler or IHubTaskFile; none when the launcher has none.
    template <class Interface>
    ComPtr<Interface> service() const {
        ComPtr<IUnknown> object;
        if (app_) app_->QueryPluginObject(idOf<Interface>, &object);
        return object.template query<Interface>();
    }

    /// When the launcher takes its leave. What it has given before stays.
    void releaseApp() { app_ = nullptr; }

    const std::u16string& folder() const { return folder_; }
    /// Such as "ENU".
    const std::u16string& language() const { return language_; }
    /// Has the plug-in's texts and dialogs in that language.
    HMODULE library() const { return library_; }

    // Texts

    /// The same host, whose texts speak of image files where they have words for those.
    PluginHost about(DiscForm form) const;
    /// From the launcher's language library; hub_text names them.
    template <class... Inserts>
    std::u16string hubText(int id, const Inserts&... inserts) const {
        return filled(hubString(id), {inserts...});
    }
    /// From the plug-in's skin, or else from the launcher's.
    template <class... Inserts>
    std::u16string skinText(std::u16string_view id, const Inserts&... inserts) const {
        return filled(GetXMLString(id), {inserts...});
    }
    /// From the plug-in's language library.
    template <class... Inserts>
    std::u16string ownText(int id, const Inserts&... inserts) const {
        return filled(ownString(id), {inserts...});
    }
    std::u16string appName() const;
    std::u16string formatKB(LONG kilobytes) const;
    /// For room that somebody is to make: rounded up, or it would not do.
    std::u16string formatMissingKB(LONG kilobytes) const;
    std::u16string formatTime(LONG seconds) const;
    std::u16string formatNumber(LONG number) const;

    // Settings

    /// Nothing when none is stored, or an empty text. A bool is true only when it is stored as 1.
    std::optional<bool> stored(const PluginSetting<bool>& setting) const;
    std::optional<LONG> stored(const PluginSetting<LONG>& setting) const;
    std::optional<std::u16string> stored(const PluginSetting<std::u16string>& setting) const;
    template <class Value>
    Value get(const PluginSetting<Value>& setting) const {
        return stored(setting).value_or(setting.fallback);
    }
    void set(const PluginSetting<bool>& setting, bool value) const;
    void set(const PluginSetting<LONG>& setting, LONG value) const;
    /// A default is never stored as if it had been chosen: a folder may be another one tomorrow.
    void set(const PluginSetting<std::u16string>& setting, std::u16string_view value) const;

    /// An item of the product configuration.
    std::u16string product(std::u16string_view item) const;

  protected:
    /// None after its leave.
    IHubApp* app() const { return app_.get(); }

  private:
    static std::u16string filled(std::u16string text,
                                 std::initializer_list<FormatArgument> inserts);
    std::u16string hubString(int id) const;
    std::u16string GetXMLString(std::u16string_view id) const;
    std::u16string ownString(int id) const;

    ComPtr<IHubApp> app_;
    ComPtr<IHubFunctions> functions_;
    ComPtr<IHubConfig> config_;
    ComPtr<IHubPConfig> product_;
    std::u16string folder_;
    std::u16string language_;
    HMODULE library_;
    DiscForm form_ = DiscForm::real;
};

}  // namespace tovan::plugin
