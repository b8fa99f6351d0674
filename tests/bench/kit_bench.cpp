/*
 * Compares the kit's table with Qt's own over a sorting and filtering proxy, both showing the same
 * 100 000 made-up products. Each is opened, scrolled, filtered and sorted in the same way, and the
 * times are reported in pairs. Most timings include settle(), so that work put off until later
 * counts too. At the end measureScans() times scanned codes in a search box of its own, among 50
 * 000 other items.
 */
#include <QHeaderView>
#include <QKeyEvent>
#include <QScrollBar>
#include <QSortFilterProxyModel>
#include <QTableView>
#include <algorithm>
#include <random>

#include "app/core/text.h"
#include "app/kit/pickers/item_search_box.h"
#include "app/kit/stage.h"
#include "app/kit/tables/data_table_view.h"
#include "app/kit/tables/table_header.h"
#include "tests/bench/bench.h"
#include "tests/support/flow.h"

namespace zeq::bench {
namespace {

constexpr int rowCount = 100'000;

struct Product {
    QString id;
    QString name;
    QString code;
    QString category;
    int price;
    int stock;
};

std::vector<Product> products() {
    const QStringList names{u"Сүү"_s, u"Талх"_s, u"Өрөм"_s, u"Хар цай"_s, u"Ундаа"_s, u"Гурил"_s};
    // A fixed seed gives the same products in every run, so that runs can be compared.
    std::mt19937 chance(7);
    std::vector<Product> all;
    for (int i = 0; i < rowCount; ++i) {
        // One number makes the name, category and price: 123 456 gives the first name with 123456
        // behind it, category 16 and a price of 123 456.
        const int number = static_cast<int>(chance() % 900'000);
        // Codes are unique, since they hold the row's number padded to nine digits; prices may
        // repeat.
        all.push_back({QString::number(i), names[number % 6] + u' ' + QString::number(number),
                       u"4865%1"_s.arg(i, 9, 10, QChar(u'0')), u"Ангилал %1"_s.arg(number % 40), number,
                       i % 300});
    }
    return all;
}

// Both tables take their texts from here, so formatting costs them the same. The columns follow
// the order of titles().
QString textOf(const Product& product, int column) {
    switch (column) {
        case 0:
            return product.name;
        case 1:
            return product.code;
        case 2:
            return product.category;
        case 3:
            return formatMoney(Tugriks(product.price));
        default:
            return QString::number(product.stock);
    }
}

const QStringList& titles() {
    static const QStringList all{u"Бараа"_s, u"Баркод"_s, u"Ангилал"_s, u"Үнэ"_s, u"Үлдэгдэл"_s};
    return all;
}

/// The same rows for Qt's own table.
class ProductModel : public QAbstractTableModel {
  public:
    explicit ProductModel(const std::vector<Product>& products) : products_(products) {}
    int rowCount(const QModelIndex&) const override { return static_cast<int>(products_.size()); }
    int columnCount(const QModelIndex&) const override { return static_cast<int>(titles().size()); }
    QVariant data(const QModelIndex& place, int role) const override {
        const Product& product = products_[static_cast<size_t>(place.row())];
        // The proxy sorts by this role. Prices go out as numbers, as their texts would put 10 000
        // before 9 000.
        if (role == Qt::UserRole)
            return place.column() == 3 ? QVariant(product.price) : QVariant(textOf(product, place.column()));
        return role == Qt::DisplayRole ? QVariant(textOf(product, place.column())) : QVariant();
    }
    QVariant headerData(int section, Qt::Orientation side, int role) const override {
        if (role != Qt::DisplayRole) return {};
        return side == Qt::Horizontal ? QVariant(titles()[section]) : QVariant(section + 1);
    }

  private:
    // Not a copy: the products must outlive the model.
    const std::vector<Product>& products_;
};

// The work gets the number of its round, so that it can vary. There must be at least one round; of
// six, the fourth fastest counts.
double medianOf(int rounds, const std::function<void(int)>& work) {
    std::vector<double> times;
    for (int round = 0; round < rounds; ++round)
        times.push_back(secondsOf([&] { work(round); }) * 1000);
    std::ranges::sort(times);
    return times[times.size() / 2];
}

void reportPair(const QString& what, double ours, double theirs) {
    report(what, ours, u"ms"_s, u"no slower than Qt's table view"_s);
    report(u"  Qt's table view"_s, theirs, u"ms"_s);
}

std::vector<ListColumn> columns() {
    std::vector<ListColumn> all;
    for (int i = 0; i < titles().size(); ++i) {
        // The column's number is captured by value, as the function is called long after the loop
        // has ended.
        ListColumn column{
            .key = QString::number(i), .label = titles()[i], .cell = [i](const Product& product) {
                return TextCell{.text = textOf(product, i)};
            }};
        // Only the price has a number beside its text, as it does for Qt's table under the user
        // role.
        if (i == 3)
            column.number = [](const Product& product) { return std::optional<double>(product.price); };
        all.push_back(std::move(column));
    }
    return all;
}

// sendEvent() returns once the key is handled, so a time taken around it includes the handling.
void pressKey(QWidget* widget, int key, const QString& text) {
    QKeyEvent down(QEvent::KeyPress, key, {}, text);
    QCoreApplication::sendEvent(widget, &down);
}

/// From the last digit of a scanned code until the product is found, Enter included.
void measureScans() {
    constexpr int count = 50'000;
    // Codes of 13 digits: item 7919 has 8650000007919.
    const auto codeOf = [](int item) { return QString::number(8'650'000'000'000 + item); };
    std::vector<IndexedItem> items;
    for (int i = 0; i < count; ++i)
        items.push_back({.id = QString::number(i), .name = u"Бараа %1"_s.arg(i), .barcodes = {codeOf(i)}});
    Theme theme;
    Stage stage(theme);
    auto* box = new ItemSearchBox(u"scan"_s);
    box->setItems(std::make_shared<const ItemIndex>(std::move(items)));
    int found = 0;
    // Emptied on each find, or the next code would be typed behind this one. This happens within
    // the measured time.
    box->whenChosen([&](const QString&) {
        ++found;
        box->setText({});
    });
    stage.resize(1280, 800);
    stage.setContent(box);
    stage.show();
    box->input()->setFocus();
    settle();
    std::vector<double> times;
    for (int scan = 0; scan < 100; ++scan) {
        // Steps of 7919 give a hundred different items, spread over the whole list.
        const QString code = codeOf(scan * 7919 % count);
        // The first twelve digits are typed beforehand; only the last one and Enter are measured.
        for (const QChar digit : code.left(12))
            pressKey(box->input(), digit.unicode(), digit);
        times.push_back(1000 * secondsOf([&] {
                            pressKey(box->input(), code.back().unicode(), code.back());
                            pressKey(box->input(), Qt::Key_Return, u"\r"_s);
                        }));
    }
    report(u"last digit of a scan to its product, the slowest"_s, *std::ranges::max_element(times), u"ms"_s,
           u"under 16 ms"_s);
    // A scan that finds nothing may well be quick, so the finds are counted apart from the times.
    if (found != 100) report(u"scans that were lost"_s, 100 - found, {}, u"0"_s);
}

void run() {
    const auto all = std::make_shared<const std::vector<Product>>(products());
    const QSize size(1280, 800);

    Theme theme;
    Stage stage(theme);
    stage.resize(size);
    auto* table =
        new DataTableView(u"products"_s, columns(), [](const Product& product) { return product.id; });
    // The table keeps a share of this state, so the filter rounds below change it here and not
    // through the table.
    auto filters = std::make_shared<ListFilterState>();
    table->setFilters(filters);
    stage.setContent(table);
    stage.show();
    settle();

    // Declared before the proxy and the view, so it is destroyed after both.
    ProductModel model(*all);
    QSortFilterProxyModel sorted;
    sorted.setFilterCaseSensitivity(Qt::CaseInsensitive);
    sorted.setSortRole(Qt::UserRole);
    QTableView view;
    view.resize(size);
    view.verticalHeader()->setDefaultSectionSize(45);
    // The proxy has no source yet; it gets one within the timed opening, so that its own
    // preparation counts.
    view.setModel(&sorted);
    view.show();
    settle();

    const double opening = secondsOf([&] {
        table->setRows(all);
        settle();
    });
    const double theirOpening = secondsOf([&] {
        sorted.setSourceModel(&model);
        view.resizeColumnsToContents();
        settle();
    });
    reportPair(u"100 000 rows, opened"_s, opening * 1000, theirOpening * 1000);

    const auto scroll = [](QScrollBar* bar) {
        // 200 steps of 45 pixels cover 200 rows at most in Qt's table, far from the end, so each
        // step really moves. The events are handled at once, so that drawing the step is part of
        // its time.
        return medianOf(200, [bar](int) {
            bar->setValue(bar->value() + bar->singleStep());
            QCoreApplication::processEvents();
        });
    };
    // By pixel, a step of 45 is one row; by item it would be 45 rows.
    view.setVerticalScrollMode(QAbstractItemView::ScrollPerPixel);
    view.verticalScrollBar()->setSingleStep(45);
    reportPair(u"one scroll step"_s, scroll(table->findChild<QScrollBar*>(u"products-table"_s)),
               scroll(view.verticalScrollBar()));

    // Fourteen rounds go through these seven texts twice. The last one is empty, so both tables
    // show all rows again when sorting begins.
    const QStringList typed{u"т"_s, u"та"_s, u"тал"_s, u"талх"_s, u"талх 1"_s, u"талх 12"_s, {}};
    const double filtering = medianOf(14, [&](int round) {
        filters->setTextFilter(u"0"_s, typed[round % typed.size()]);
        settle();
    });
    const double theirFiltering = medianOf(14, [&](int round) {
        sorted.setFilterFixedString(typed[round % typed.size()]);
        settle();
    });
    reportPair(u"one keystroke in a filter"_s, filtering, theirFiltering);

    auto* head = table->findChild<TableHeader*>();
    const double sorting = medianOf(6, [&](int) {
        head->pressPart(head->partWithKey(u"products-head-3"_s));
        settle();
    });
    const double theirSorting = medianOf(6, [&](int round) {
        // The direction turns each time, as the proxy may skip a sort that it already has.
        sorted.sort(3, round % 2 ? Qt::DescendingOrder : Qt::AscendingOrder);
        settle();
    });
    reportPair(u"sorted by price"_s, sorting, theirSorting);
    measureScans();
}

const Topic topic("kit", run);

}  // namespace
}  // namespace zeq::bench
