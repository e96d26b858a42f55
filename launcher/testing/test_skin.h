#pragma once

#include "launcher/skin/xml_skin.h"
#include "platform/testing/temporary_folder.h"
#include "platform/testing/zip_writer.h"

namespace tovan::launcher {

/// A package "Test.skn" with these entries, in a folder of its own.
struct TestPackage {
    explicit TestPackage(const std::map<std::string, std::string>& entries) {
        writeZip(folder.host() / "Test.skn", entries);
    }

    TemporaryFolder folder;
};

/// A loaded skin that a test writes down: `definition` is what stands in its main element.
template <class Skin>
class TestSkinOf : private TestPackage, public Skin {
  public:
    explicit TestSkinOf(const std::string& definition,
                        std::map<std::string, std::string> entries = {})
        : TestPackage(withDefinition(std::move(entries), definition)),
          Skin(folder.path(u""), false) {
        this->Load(u"Test", u"Skin.xml");
    }

  private:
    static std::map<std::string, std::string> withDefinition(
        std::map<std::string, std::string> entries, const std::string& definition) {
        entries["Skin.xml"] = "<TovanSkinDefinition>" + definition + "</TovanSkinDefinition>";
        return entries;
    }
};

using TestSkin = TestSkinOf<XMLSkin>;

}  // namespace tovan::launcher
