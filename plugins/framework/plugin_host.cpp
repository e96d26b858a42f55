#include "plugins/framework/plugin_host.h"

#include "platform/base/path_text.h"
#include "platform/resources/resources.h"

namespace tovan::plugin {
namespace {

constexpr std::u16string_view kEndOfSkinText = u".estr";

/// Many texts are true of both forms, and have one wording.
template <class Id, class Find>
std::u16string worded(DiscForm form, const Id& ofDisc, const Id& ofImage, Find find) {
    const std::u16string text = form == DiscForm::image ? find(ofImage) : u"";
    return text.empty() ? find(ofDisc) : text;
}

}  // namespace

PluginHost::PluginHost(ComPtr<IHubApp> app, std::u16string folder, std::u16string language,
                       HMODULE library)
    : app_(std::move(app)),
      functions_(service<IHubFunctions>()),
      config_(service<IHubConfig>()),
      product_(service<IHubPConfig>()),
      folder_(std::move(folder)),
      language_(std::move(language)),
      library_(library) {
    if (!functions_ || !config_) throw _com_error(E_NOINTERFACE);
    if (product_) product_->Load(joinPath(folder_, u"pconfig.dcf"));
}

// Texts

std::u16string PluginHost::filled(std::u16string text,
                                  std::initializer_list<FormatArgument> inserts) {
    return inserts.size() == 0 ? text : FormatMessage(text, inserts);
}

PluginHost PluginHost::about(DiscForm form) const {
    PluginHost host = *this;
    host.form_ = form;
    return host;
}

std::u16string PluginHost::hubString(int id) const {
    return worded(form_, id, id + kTextOfImage, [this](int number) {
        BSTR text;
        functions_->GetString(number, &text);
        return text.str();
    });
}

std::u16string PluginHost::GetXMLString(std::u16string_view id) const {
    const std::u16string name(id.substr(0, id.rfind(kEndOfSkinText)));
    return worded(form_, std::u16string(id), name + u".image" + std::u16string(kEndOfSkinText),
                  [this](const std::u16string& key) {
                      BSTR text;
                      functions_->GetXMLString(key, &text);
                      return text.str();
                  });
}

std::u16string PluginHost::ownString(int id) const {
    return worded(form_, id, id + kTextOfImage,
                  [this](int number) { return LoadString(library_, static_cast<UINT>(number)); });
}

std::u16string PluginHost::appName() const {
    BSTR name;
    functions_->get_AppName(&name);
    return name.str();
}

std::u16string PluginHost::formatKB(LONG kilobytes) const {
    BSTR size;
    functions_->FormatKB(kilobytes, &size);
    return size.str();
}

std::u16string PluginHost::formatMissingKB(LONG kilobytes) const {
    constexpr LONG kMegabyte = 1 << 10;
    constexpr LONG kGigabyte = 1 << 20;
    // The last digit that is shown.
    const LONG step = kilobytes < kMegabyte   ? 1
                      : kilobytes < kGigabyte ? kMegabyte
                                              : kGigabyte / 10;
    return formatKB((kilobytes + step - 1) / step * step);
}

std::u16string PluginHost::formatTime(LONG seconds) const {
    BSTR time;
    functions_->FormatTime(seconds, &time);
    return time.str();
}

std::u16string PluginHost::formatNumber(LONG number) const {
    BSTR digits;
    functions_->FormatNumber(number, &digits);
    return digits.str();
}

// Settings

std::optional<bool> PluginHost::stored(const PluginSetting<bool>& setting) const {
    const auto number = stored(PluginSetting<LONG>{.name = setting.name, .ofUser = setting.ofUser});
    return number ? std::optional(*number == 1) : std::nullopt;
}

std::optional<LONG> PluginHost::stored(const PluginSetting<LONG>& setting) const {
    LONG number = 0;
    if (config_->GetConfigItemLong(setting.ofUser, setting.name, &number) != S_OK) return {};
    return number;
}

std::optional<std::u16string> PluginHost::stored(
    const PluginSetting<std::u16string>& setting) const {
    BSTR text;
    const bool isStored = config_->GetConfigItem(setting.ofUser, setting.name, &text) == S_OK;
    return isStored && !text.empty() ? std::optional(text.str()) : std::nullopt;
}

void PluginHost::set(const PluginSetting<bool>& setting, bool value) const {
    config_->SetConfigItemLong(setting.ofUser, setting.name, value ? 1 : 0);
}

void PluginHost::set(const PluginSetting<LONG>& setting, LONG value) const {
    config_->SetConfigItemLong(setting.ofUser, setting.name, value);
}

void PluginHost::set(const PluginSetting<std::u16string>& setting,
                     std::u16string_view value) const {
    config_->SetConfigItem(setting.ofUser, setting.name,
                           value == setting.fallback ? std::u16string_view() : value);
}

std::u16string PluginHost::product(std::u16string_view item) const {
    BSTR value;
    if (product_) product_->GetValue(u"All", item, &value);
    return value.str();
}

}  // namespace tovan::plugin
