// A window that lacks a child and a text that is missing both pass in silence, so the names are
// taken from the sources and looked up.

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <set>

#include "launcher/foundation/places.h"
#include "launcher/suite_skin/suite_skin.h"
#include "launcher/testing/suite_texts.h"
#include "platform/base/text.h"
#include "platform/resources/resources.h"

namespace tovan::launcher {
namespace {

using testing::Contains;
using testing::IsEmpty;

/// Of the program; not of its tests, nor of the table of commands that any skin may use.
std::vector<std::string> sourceLines() {
    std::vector<std::string> lines;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(LAUNCHER_SOURCES)) {
        const std::string path = "/" + entry.path().lexically_relative(LAUNCHER_SOURCES).string();
        if (!path.ends_with(".cpp") && !path.ends_with(".h")) continue;
        if (path.ends_with("_test.cpp") || path.find("/testing/") != path.npos) continue;
        if (path.ends_with("/suite_ids.cpp")) continue;
        std::ifstream file(entry.path());
        for (std::string line; std::getline(file, line);) lines.push_back(line);
    }
    return lines;
}

/// Literals such as u"action.btn"; those with an insert name what is made at run time.
std::set<std::string> askedSkinNames() {
    const std::set<std::string> kinds{".btn",   ".stxt", ".simg",  ".cmb",  ".ctl", ".pbar",
                                      ".frame", ".ebmp", ".efont", ".eclr", ".ebtn"};
    std::set<std::string> names;
    for (const std::string& line : sourceLines()) {
        for (std::size_t at = 0; (at = line.find("u\"", at)) != line.npos;) {
            at += 2;
            const std::string name = line.substr(at, line.find('"', at) - at);
            if (name.find('%') != name.npos) continue;
            if (kinds.contains(std::filesystem::path(name).extension())) names.insert(name);
        }
    }
    return names;
}

/// The constants of the namespaces whose names end so.
std::set<int> numbersIn(const std::string& space) {
    std::set<int> numbers;
    bool inside = false;
    for (const std::string& line : sourceLines()) {
        if (line.starts_with("namespace ") || line.starts_with("}  // namespace")) {
            inside = line.ends_with(space + " {");
        } else if (inside && line.starts_with("inline constexpr int k")) {
            numbers.insert(std::stoi(line.substr(line.find('=') + 1), nullptr, 0));
        }
    }
    return numbers;
}

TEST(AskedNames, AreAllInTheMainSkin) {
    std::set<std::string> missing = askedSkinNames();
    EXPECT_THAT(missing, Contains("action.btn"));

    const SuiteTexts texts;
    SuiteSkin skin(GetProgramFolder());
    skin.Load(u"Mavelin", u"Skin.XML");
    for (const XMLNode& element : skin.GetDocument().documentElement().selectNodes(u"//*")) {
        missing.erase(toUtf8(element.attribute(u"id").value_or(element.name())));
    }
    EXPECT_THAT(missing, IsEmpty());
}

TEST(AskedNames, AreAllInEachLanguage) {
    const std::set<int> texts = numbersIn("text");
    const std::set<int> dialogs = numbersIn("dialog");
    EXPECT_FALSE(texts.empty() || dialogs.empty());
    for (const auto library : {u"MainrENU.dll", u"MainrDEU.dll"}) {
        SCOPED_TRACE(toUtf8(library));
        const HMODULE language = LoadLibrary(library);
        for (const int id : texts) EXPECT_FALSE(LoadString(language, id).empty()) << id;
        for (const int id : dialogs) EXPECT_TRUE(findDialog(language, id)) << id;
        FreeLibrary(language);
    }
}

}  // namespace
}  // namespace tovan::launcher
