#include "engine/tasks/found_files.h"

#include <map>

#include "outside/recorder/qv_library.h"
#include "platform/base/text.h"
#include "platform/system/free_names.h"
#include "platform/system/paths.h"

namespace tovan::engine {
namespace {

using recorder::Result;

/// Names of the host may hold what no disc takes. The suite shows that by characters that look
/// alike, which can stay; what has none becomes a line.
std::u16string fitForDisc(std::u16string name) {
    if (qv(library::checkName, name) == Result::done) return name;
    constexpr char16_t kLikenessMark = u'\u2060';
    std::erase(name, kLikenessMark);
    for (char16_t& c : name) {
        if (c == u'/' || (c >= 0xF000 && c <= 0xF0FF)) c = u'_';
    }
    return name;
}

/// "\C\home\ann\" for "C:\home\ann".
std::u16string discFolder(std::u16string_view path) {
    std::u16string folder = u"\\";
    for (const std::u16string_view name : split(path, u"\\:")) {
        folder += fitForDisc(std::u16string(name)) + u'\\';
    }
    return folder;
}

class Placing {
  public:
    explicit Placing(FileList& files) : files_(files) {}

    /// Into a folder that exists on the disc only.
    void numbered(const std::u16string& folder, const std::u16string& name,
                  const std::string& source, const FileScan::File& file) {
        FreeNames& names = namesIn(folder);
        while (add(folder + names.take(name), source, file) == Result::exists) {
        }
    }
    /// Where it was found. Only files of several folders that were searched can meet there.
    void asFound(const std::u16string& folder, const std::u16string& name,
                 const std::string& source, const FileScan::File& file) {
        if (add(folder + name, source, file) == Result::exists) {
            numbered(folder, name, source, file);
        }
    }

  private:
    Result add(const std::u16string& path, const std::string& source, const FileScan::File& file) {
        const Result result = files_.addKnownFile(path, source, file.size, file.lastWrite);
        if (result != Result::done && result != Result::exists) throw toHResult(result);
        return result;
    }

    FreeNames& namesIn(const std::u16string& folder) {
        const auto [names, isNew] = names_.try_emplace(folder);
        if (isNew) {
            for (const recorder::CatalogEntry& entry : files_.entries(folder)) {
                names->second.take(entry.name);
            }
        }
        return names->second;
    }

    FileList& files_;
    std::map<std::u16string, FreeNames> names_;
};

}  // namespace

void addFound(const FileScan& scan, ScanFlagType layout, FileList& files) {
    std::vector<std::u16string> folders;
    if (layout != SFT_FoldersByCategory) {
        for (const FileScan::Folder& folder : scan.folders()) {
            const bool wholePath = layout & SFT_KeepPathStructure;
            folders.push_back(
                discFolder(wholePath ? fromHostPath(folder.path) : folder.relativePath));
            // An empty folder is worth keeping where everything is kept.
            if (scan.takesEverything() && folders.back() != u"\\") {
                std::u16string path = folders.back();
                path.pop_back();
                files.addFolder(path, 0, folder.lastWrite);
            }
        }
    }
    Placing placing(files);
    for (const FileScan::File& file : scan.files()) {
        const std::string& folder = scan.folders()[file.folder].path;
        const std::string source = folder + (folder.ends_with('/') ? "" : "/") + file.name;
        const std::u16string name = fitForDisc(fromHostName(file.name));
        if (layout != SFT_FoldersByCategory) {
            placing.asFound(folders[file.folder], name, source, file);
            continue;
        }
        for (std::size_t i = 0; i < scan.categories().size(); ++i) {
            if (!(file.categories >> i & 1)) continue;
            placing.numbered(discFolder(scan.categories()[i].name), name, source, file);
        }
    }
}

}  // namespace tovan::engine
