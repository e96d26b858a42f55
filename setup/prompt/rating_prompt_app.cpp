#include "setup/prompt/rating_prompt_app.h"

#include <algorithm>
#include <charconv>

#include "platform/base/text.h"
#include "platform/dialogs/message_box.h"
#include "platform/dialogs/message_box_buttons.h"
#include "platform/display/program.h"
#include "platform/system/registry.h"
#include "platform/window/desktop.h"
#include "setup/prompt/prompt_texts.h"
#include "setup/prompt/setup_file_reader.h"

namespace tovan::tennow {
namespace {

constexpr DWORD kUnrated = 0xFFFFFFFF;
constexpr DWORD kHighestRating = 2;

RegistryKey ofMachineOrUser(std::u16string_view path) {
    const RegistryKey key = RegistryKey::open(Hive::localMachine, path);
    return key ? key : RegistryKey::open(Hive::currentUser, path);
}

struct Product {
    std::u16string name;
    std::u16string version;
};

Product installedProduct(const std::u16string& uninstallKey) {
    const RegistryKey key = ofMachineOrUser(
        u"SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Uninstall\\" + uninstallKey);
    const auto text = [&](std::u16string_view name) { return key ? key.text(name) : std::nullopt; };
    return {text(u"DisplayName").value_or(u"UnknownProduct"),
            text(u"DisplayVersion").value_or(u"UnknownVersion")};
}

/// Whatever type the value has; its bytes must only fit.
std::optional<DWORD> installedRating(std::u16string_view moduleKey) {
    const RegistryKey key = ofMachineOrUser(moduleKey);
    const auto value = key ? key.value(u"ModuleRating") : std::nullopt;
    DWORD rating = kUnrated;
    if (!value || value->data.size() > sizeof rating) return std::nullopt;
    std::ranges::copy(value->data, reinterpret_cast<std::byte*>(&rating));
    return rating;
}

std::optional<LONG> ParseDecimal(std::u16string_view text) {
    const std::string digits = toUtf8(text);
    const char* const end = digits.data() + digits.size();
    LONG number = 0;
    const auto read = std::from_chars(digits.data(), end, number);
    return read.ec == std::errc() && read.ptr == end ? std::optional(number) : std::nullopt;
}

void fillIn(std::u16string& text, std::u16string_view placeholder, std::u16string_view value) {
    text.replace(text.find(placeholder), placeholder.size(), value);
}

}  // namespace

int RatingPromptApp::InitInstance() const {
    return switches_.prompts ? ShowPreviousVersionPrompt() : CheckModuleRating();
}

std::u16string RatingPromptApp::question() const {
    const Product product = switches_.uninstallKey.empty()
                                ? Product{switches_.productName, switches_.productVersion}
                                : installedProduct(switches_.uninstallKey);
    std::u16string text(SetPromptLanguage(switches_.language).question);
    fillIn(text, u"[ProductVersion]", product.version);
    fillIn(text, u"[ProductName]", product.name);
    return text;
}

int RatingPromptApp::ShowPreviousVersionPrompt() const {
    // Whatever keeps the user from answering, such as the lack of a display, means No.
    const int answer = runProgram([&]() -> int {
        if (!hasDesktop()) return IDNO;
        const PromptTexts& texts = SetPromptLanguage(switches_.language);
        return MessageBox({}, question(), texts.caption, MB_YESNO | MB_ICONWARNING | kEnterAgrees,
                          {texts.yes, texts.no});
    });
    return answer == IDYES ? IDYES : IDNO;
}

int RatingPromptApp::CheckModuleRating() const {
    const std::optional<DWORD> installed = installedRating(switches_.moduleKey);
    if (!installed) return kRatedLower;
    SetupFileReader file;
    if (!file.Open(switches_.setupFile)) return kNoSetupFile;
    const auto offered = static_cast<DWORD>(
        ParseDecimal(file.GetValue(switches_.section, switches_.entry)).value_or(-1));
    const bool isEnough =
        *installed != kUnrated && offered <= kHighestRating && *installed >= offered;
    return isEnough ? kRatedHighEnough : kRatedLower;
}

}  // namespace tovan::tennow
