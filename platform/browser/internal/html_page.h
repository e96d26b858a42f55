#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/drawing/dc.h"

namespace tovan {

/// A page of HTML, laid out and painted by a text document of Qt.
class HtmlPage {
  public:
    struct Link {
        std::u16string address;
        /// One for each line that it runs through.
        std::vector<RECT> places;
    };

    /// Style sheets, pictures and links are found from its address.
    HtmlPage(std::string_view html, std::u16string address);
    ~HtmlPage();
    /// One that has nothing but this text.
    static std::unique_ptr<HtmlPage> saying(std::u16string_view text);

    void layOut(LONG width);
    LONG height() const;
    /// In the order of reading.
    const std::vector<Link>& links() const { return links_; }
    /// The part from `top` on, over what is there. What has no colour gets the DC's text colour.
    void paint(DC& dc, SIZE size, LONG top) const;

  private:
    class Document;

    void findLinks();

    const std::u16string address_;
    /// The document counts the screen's pixels, or its letters would look bolder than all others.
    const double scale_;
    const std::unique_ptr<Document> document_;
    std::vector<Link> links_;
};

}  // namespace tovan
