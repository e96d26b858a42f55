/*
 * Compares painting a page of a long list in our ListView and in QTreeView. Neither is given the
 * texts in advance: the list asks its parent for them by notification, the tree asks its model,
 * and both answers come from textOf(). Each lap jumps to rows not shown before and paints them at
 * once.
 */
#include <QAbstractTableModel>
#include <QCoreApplication>
#include <QScrollBar>
#include <QTreeView>

#include "bench/comparison.h"
#include "bench/plain_window.h"
#include "platform/base/format.h"
#include "platform/controls/list_view.h"
#include "platform/window/paint.h"

namespace tovan::bench {
namespace {

constexpr int kRows = 100'000;
constexpr int kColumns = 3;
constexpr int kColumnWidth = 200;
constexpr SIZE kSize{700, 900};
/// Both show as many rows.
constexpr int kRowHeight = 20;

// Row 1000 reads "Track number 1000", "Artist 23" and "0:40".
std::u16string textOf(int row, int column) {
    switch (column) {
        case 0:
            return format(u"Track number %d", row);
        case 1:
            return format(u"Artist %d", row % 977);
        default:
            return format(u"%d:%02d", row % 50, row % 60);
    }
}

/// Every page shows rows that were not there before.
int nextRow(int row) {
    // A page shows about 45 rows, so a step of 1009 leaves none of them in view. The wrap keeps
    // 100 rows clear of the end, more than a page: 99,891 is followed by 1000.
    return (row + 1009) % (kRows - 100);
}

// The parent of the list, which receives its requests for text. It must outlive the list.
class Owner final : public PlainWindow {
  public:
    Owner() : PlainWindow({.cx = kSize.cx, .cy = kSize.cy}, WS_POPUP | WS_VISIBLE) {}

  private:
    const MessageMap& messages() const override {
        static const MessageMap map{onNotify(LVN_GETDISPINFO, &Owner::supplyText)};
        return map;
    }
    void supplyText(NMLVDISPINFO& display) { display.text = textOf(display.item, display.subItem); }
};

void listView(Laps& laps) {
    const Owner owner;
    const ListView list(CreateWindowEx({.className = u"SysListView32",
                                        .style = WS_CHILD | WS_VISIBLE | LVS_REPORT,
                                        .cx = kSize.cx,
                                        .cy = kSize.cy,
                                        .parent = owner}));
    list.setItemHeight(kRowHeight);
    for (int column = 0; column < kColumns; ++column)
        list.insertColumn(column, {.text = u"Column", .width = kColumnWidth});
    for (int row = 0; row < kRows; ++row) {
        for (int column = 0; column < kColumns; ++column) {
            // The callback value stands in place of a text, so the list stores none and asks the
            // owner when it paints.
            const LVITEM cell{.item = row, .subItem = column, .text = LPSTR_TEXTCALLBACK};
            // Column 0 creates the row; the other columns can only be set on a row that exists.
            column == 0 ? list.insertItem(cell) : list.setItem(cell);
        }
    }
    require(list.itemCount() == kRows, "no list");
    int row = 0;
    while (laps.next()) {
        list.ensureVisible(row = nextRow(row));
        // Paints now, within the lap, instead of when the message queue is next empty.
        UpdateWindow(list);
    }
}

class Model final : public QAbstractTableModel {
  public:
    // Rows exist only below the root: a cell has no children, which keeps the table flat.
    int rowCount(const QModelIndex& parent) const override { return parent.isValid() ? 0 : kRows; }
    int columnCount(const QModelIndex&) const override { return kColumns; }
    QVariant data(const QModelIndex& index, int role) const override {
        // Gives the tree the same row height as the list, so that a page holds as many rows in
        // both.
        if (role == Qt::SizeHintRole) return QSize(kColumnWidth, kRowHeight);
        if (role != Qt::DisplayRole) return {};
        return QString::fromStdU16String(textOf(index.row(), index.column()));
    }
};

void treeView(Laps& laps) {
    Model model;
    QTreeView view;
    view.setModel(&model);
    // Lets the view take one row's height for all, instead of asking for each of the 100,000.
    view.setUniformRowHeights(true);
    view.setRootIsDecorated(false);
    // The list's own: how long a letter takes to paint depends on its font.
    QFont font("Inter");
    font.setPixelSize(13);
    view.setFont(font);
    view.resize(kSize.cx, kSize.cy);
    view.show();
    // Gets the showing of the window and its first layout done before the laps begin.
    QCoreApplication::processEvents();
    int row = 0;
    while (laps.next()) {
        view.verticalScrollBar()->setValue(row = nextRow(row));
        // Unlike update(), repaint() paints before it returns, as UpdateWindow does for the list.
        view.viewport()->repaint();
    }
}

const Row row{"paint a page of a list with 100,000 rows and three columns",
              Contest{listView, treeView, "QTreeView", 1.0}};

}  // namespace
}  // namespace tovan::bench
