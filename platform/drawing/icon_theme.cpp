/*
 * Finds icons by name in the themes that lie below a few folders. The constructor reads the index
 * of the chosen theme and then those of the themes it inherits from, and keeps one list of picture
 * folders for each, with the common theme last. A search walks these lists in that order, takes
 * the file from the folder whose sizes fit best, and loads it. Indexes are read only during
 * construction, but picture files are looked for on the disk at each search.
 */
#include "platform/drawing/icon_theme.h"

#include <QIcon>
#include <QSettings>
#include <QStandardPaths>
#include <algorithm>
#include <cmath>

#include "platform/drawing/qt_application.h"
#include "platform/drawing/scale.h"
#include "platform/system/host_folders.h"
#include "platform/system/paths.h"

namespace tovan {

namespace fs = std::filesystem;

const IconTheme& IconTheme::ofDesktop() {
    // Made at the first call and kept, so a theme that the user chooses later is not noticed. Qt's
    // application must exist before it is asked for the theme's name.
    static const IconTheme theme = [] {
        ensureQtApplication();
        // The user's own folder comes first: of two folders that fit equally well, the earlier one
        // wins.
        std::vector<fs::path> places{homeFolder() / ".icons"};
        for (const QString& data :
             QStandardPaths::standardLocations(QStandardPaths::GenericDataLocation)) {
            places.push_back(fs::path(data.toStdString()) / "icons");
        }
        return IconTheme(std::move(places), QIcon::themeName().toStdString());
    }();
    return theme;
}

IconTheme::IconTheme(std::vector<fs::path> places, const std::string& name)
    : places_(std::move(places)) {
    // Where programs put the icons of their own files; it stands behind every theme.
    const std::string common = "hicolor";
    std::vector<std::string> names{name};
    // The list grows while it is walked, so this counts by index, and the name is passed as a
    // copy: a reference into the list would dangle once it moves to larger memory.
    for (std::size_t i = 0; i < names.size(); ++i) {
        if (names[i] != common) read(std::string(names[i]), names);
    }
    read(common, names);
}

void IconTheme::read(const std::string& theme, std::vector<std::string>& names) {
    // A theme without an index still gets a list, an empty one, which a search passes over.
    Folders& folders = themes_.emplace_back();
    for (const fs::path& place : places_) {
        const fs::path file = place / theme / "index.theme";
        std::error_code missing;
        // An empty name would lead to an index file directly in the place itself.
        if (theme.empty() || !fs::is_regular_file(file, missing)) continue;
        const QSettings index(QString::fromStdString(file), QSettings::IniFormat);
        for (const QString& each : index.value("Icon Theme/Inherits").toStringList()) {
            const std::string next = each.trimmed().toStdString();
            // Themes may name themselves or each other; taking each name once lets the walk come
            // to an end.
            if (std::ranges::find(names, next) == names.end()) names.push_back(next);
        }
        for (const QString& folder : index.value("Icon Theme/Directories").toStringList()) {
            const auto number = [&](const char* key, int usual) {
                return index.value(folder + '/' + key, usual).toInt();
            };
            const int size = number("Size", 0);
            const int scale = number("Scale", 1);
            const bool isScalable = index.value(folder + "/Type").toString() == "Scalable";
            // Sizes are kept in real pixels: Size=16 with Scale=2 gives 32 to 32. A scalable
            // folder with Size=48 and MinSize=24 but no MaxSize covers 24 to 48.
            folders.push_back({.path = place / theme / folder.toStdString(),
                               .smallest = scale * (isScalable ? number("MinSize", size) : size),
                               .largest = scale * (isScalable ? number("MaxSize", size) : size)});
        }
    }
}

fs::path IconTheme::fileFor(const Folders& theme, const std::string& name, int pixels) {
    // Pictures lose less when they are made smaller.
    const auto misfit = [&](const Folder& folder) {
        // Pairs compare their first part first, and false comes before true. For 16 pixels a
        // folder of 8 gives (true, 8) and one of 24 to 48 gives (false, 8), so the larger pictures
        // win.
        return std::pair(folder.largest < pixels,
                         std::max({0, folder.smallest - pixels, pixels - folder.largest}));
    };
    const Folder* best = nullptr;
    fs::path found;
    for (const Folder& folder : theme) {
        // Folders that fit no better are skipped before the disk is asked, and on a tie the
        // earlier one stays.
        if (best && misfit(*best) <= misfit(folder)) continue;
        for (const char* extension : {".svg", ".png"}) {
            const fs::path file = folder.path / (name + extension);
            std::error_code missing;
            if (!fs::is_regular_file(file, missing)) continue;
            best = &folder;
            found = file;
        }
    }
    return found;
}

Icon IconTheme::find(std::span<const std::string> names, LONG size) const {
    // The size comes in units, while folders are compared in pixels: 16 at a scale of 1.5 looks
    // for 24.
    const int pixels = static_cast<int>(std::lround(size * screenScale()));
    // A general icon of the chosen theme suits the others better than an exact one from elsewhere.
    for (const Folders& theme : themes_) {
        for (const std::string& name : names) {
            const fs::path file = fileFor(theme, name, pixels);
            if (file.empty()) continue;
            // A damaged picture is as good as none.
            if (const Icon icon = Icon::load(fromHostPath(file.native()), {size, size})) {
                return icon;
            }
        }
    }
    return {};
}

}  // namespace tovan
