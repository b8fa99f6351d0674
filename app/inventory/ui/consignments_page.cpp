/*
 * Lists the consignments and opens one or starts a new one in a window. The list is described once
 * by makeList(); the refresh callback then supplies the rows, any loading error and the reason why
 * new ones are blocked, each time one of the watched sources changes.
 */
#include "app/inventory/ui/consignments_page.h"

#include "app/core/text.h"
#include "app/inventory/ui/consignment_window.h"
#include "app/inventory/ui/supply_columns.h"

namespace zeq {

namespace {

// Adds four columns to those that supplyColumns() makes for supply documents. The line count is
// given both as text and as a number, so that the table can work with its value and not its
// digits.
std::vector<ListColumn> columns(const StockDesk& desk) {
    using Row = const Consignment&;
    return supplyColumns<Consignment>(
        desk, {{.key = u"lines"_s,
                .label = u"Мөр"_s,
                .cell = [](Row row) { return TextCell{QString::number(row.lines.size())}; },
                .number = [](Row row) { return std::optional(double(row.lines.size())); },
                .filter = FilterKind::none,
                .giveWay = 4},
               ListColumn::money({.key = u"owed"_s, .label = u"Төлөх"_s, .filter = FilterKind::none},
                                 [](Row row) { return row.owed(); }),
               {.key = u"state"_s,
                .label = u"Төлөв"_s,
                .cell =
                    [](Row row) {
                        return badgeCell(labelOf(row.status), row.isActive() ? Tone::good : Tone::plain);
                    },
                .filter = FilterKind::list,
                .giveWay = 3},
               {.key = u"settlement"_s,
                .label = u"Тооцоо"_s,
                .cell = [](Row row) { return TextCell{labelOf(row.settlement())}; },
                .filter = FilterKind::list}});
}

}  // namespace

// desk_ has to be declared before list_, because makeList() reads it while the members are still
// being initialised.
ConsignmentsPage::ConsignmentsPage(const StockDesk& desk, QWidget* parent)
    : QWidget(parent), desk_(desk), list_(new RecordListPage(makeList())), refresh_(this, [this] {
          const auto& all = desk_.inventory.consignments().all();
          list_->setRows(*all, all.error());
          list_->setNewBlocked(desk_.ordersRefusal());
      }) {
    column(this)->add(list_, 1);
    for (const Watchable* state :
         std::initializer_list<const Watchable*>{&desk.inventory.consignments().all(), &desk.suppliers(),
                                                 &desk.storages(), &desk.whoIsSignedIn()})
        refresh_.watch(*state);
    // Asks for the first fill, which would otherwise wait for a change in a watched source.
    refresh_.ask();
}

RecordList ConsignmentsPage::makeList() {
    // The search callback gets its own copy of the desk and so doesn't depend on this page.
    const StockDesk desk = desk_;
    RecordList list{.name = u"consignment"_s,
                    .columns = columns(desk_),
                    .rowKey = [](const Consignment& row) { return row.id; },
                    .searchTexts = [desk](const Consignment& row) { return supplyTexts(desk, row); }};
    list.newLabel = u"Шинэ консигнаци"_s;
    list.emptyText = u"Консигнаци алга. Нийлүүлэгчийн эзэмшлийн бараа энд бүртгэгдэнэ."_s;
    list.emptyMessage = desk_.inventory.ordersRefusal();
    list.emptyIcon = KitIconName::consignment;
    // A null row stands for the button that makes a new consignment.
    list.open = [this](const Consignment* row) {
        return row ? showConsignment(this, desk_, *row) : startConsignment(this, desk_);
    };
    return list;
}

}  // namespace zeq
