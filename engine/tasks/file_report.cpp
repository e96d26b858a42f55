#include "engine/tasks/file_report.h"

#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/base/time.h"

namespace tovan::engine {
namespace {

constexpr std::string_view kBegin =
    "<!DOCTYPE html>\n<html><head><meta charset=\"utf-8\">\n"
    "<style>body{font:14px sans-serif;margin:2em}table{border-spacing:0}"
    "h2{font-size:14px;margin:1.5em 0 .3em}td{padding:1px 2em 1px 0}"
    "td+td{text-align:right;color:#666}</style>\n";

std::string escaped(std::u16string_view text) {
    std::string safe;
    for (const char c : toUtf8(text)) {
        if (c == '&') {
            safe += "&amp;";
        } else if (c == '<') {
            safe += "&lt;";
        } else {
            safe += c;
        }
    }
    return safe;
}

std::string day(FILETIME time) {
    const auto local = FileTimeToSystemTime(FileTimeToLocalFileTime(time));
    return local ? toUtf8(format(u"%04d-%02d-%02d", local->year, local->month, local->day)) : "";
}

void list(const FileList& files, const std::u16string& folder, std::string& page) {
    const std::vector<recorder::CatalogEntry> entries = files.entries(folder);
    page += "<h2>" + escaped(folder) + "</h2>\n<table>\n";
    for (const recorder::CatalogEntry& entry : entries) {
        if (entry.folder) continue;
        page += "<tr><td>" + escaped(entry.name) + "<td>" + std::to_string(entry.size) + "<td>" +
                day(entry.lastWrite) + "\n";
    }
    page += "</table>\n";
    for (const recorder::CatalogEntry& entry : entries) {
        if (entry.folder) list(files, folder + entry.name + u'\\', page);
    }
}

}  // namespace

std::string fileReport(const FileList& files, std::u16string_view title) {
    std::string page(kBegin);
    page += "<title>" + escaped(title) + "</title></head>\n<body><h1>" + escaped(title) + "</h1>\n";
    list(files, u"\\", page);
    return page + "</body></html>\n";
}

}  // namespace tovan::engine
