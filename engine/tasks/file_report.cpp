#include "engine/tasks/file_report.h"

#include <unordered_map>

#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/base/time.h"
#include "platform/system/shown_path.h"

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

class Listing {
  public:
    Listing(const FileList& files, std::stop_token stop) : files_(files), stop_(std::move(stop)) {
        // Megabytes for many files, which would be copied again and again as they grow.
        constexpr std::size_t kUsualLine = 80;
        text_.reserve(files.GetCatalogCounts().files * kUsualLine);
    }

    /// `shown` is the folder as people write it.
    void add(const std::u16string& folder, const std::u16string& shown) {
        if (stop_.stop_requested()) return;
        const std::vector<recorder::CatalogEntry> entries = files_.sortedEntries(folder);
        text_ += "<h2>" + escaped(shown) + "</h2>\n<table>\n";
        for (const recorder::CatalogEntry& entry : entries) {
            if (entry.folder) continue;
            text_.append("<tr><td>").append(escaped(shownName(entry.name)));
            text_.append("<td>").append(std::to_string(entry.size));
            text_.append("<td>").append(day(entry.lastWrite)).append("\n");
        }
        text_ += "</table>\n";
        for (const recorder::CatalogEntry& entry : entries) {
            if (!entry.folder) continue;
            add(folder + entry.name + u'\\', shown + shownName(entry.name) + u'/');
        }
    }

    std::string finish() { return std::move(text_); }

  private:
    const std::string& day(FILETIME time) {
        constexpr FILETIME kDay = 864'000'000'000;
        const FILETIME local = FileTimeToLocalFileTime(time);
        const auto [known, isNew] = days_.try_emplace(local / kDay);
        if (const auto date = isNew ? FileTimeToSystemTime(local) : std::nullopt) {
            known->second = toUtf8(format(u"%04d-%02d-%02d", date->year, date->month, date->day));
        }
        return known->second;
    }

    const FileList& files_;
    const std::stop_token stop_;
    std::unordered_map<FILETIME, std::string> days_;
    std::string text_;
};

}  // namespace

std::string fileListing(const FileList& files, const std::stop_token& stop) {
    Listing listing(files, stop);
    listing.add(u"\\", u"/");
    return listing.finish();
}

std::string fileReport(std::string_view listing, std::u16string_view title) {
    constexpr std::string_view kEnd = "</body></html>\n";
    std::string page(kBegin);
    page += "<title>" + escaped(title) + "</title></head>\n<body><h1>" + escaped(title) + "</h1>\n";
    page.reserve(page.size() + listing.size() + kEnd.size());
    page.append(listing).append(kEnd);
    return page;
}

}  // namespace tovan::engine
