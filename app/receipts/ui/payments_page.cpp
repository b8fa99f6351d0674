/*
 * Shows the payments of this till as a list that is read in portions, with a detail panel for the
 * chosen row. makeList puts together the columns, the texts and the callbacks; when the list wants
 * rows, rowsBehind turns its filters and last row into a query to the host. The page also watches
 * the counts of sales and returns, the changes of payments and the money without a sale, and has
 * the list read again when refresh_ fires.
 */
#include "app/receipts/ui/payments_page.h"

#include "app/checkout/checkout.h"
#include "app/core/text.h"
#include "app/kit/layout/box.h"
#include "app/receipts/ui/payment_detail.h"
#include "app/receipts/ui/record_columns.h"

namespace zeq {

namespace {

// rowsBehind and the text for no matches look the filter up by this column's key, so all three
// have to change together.
ListColumn stateColumn() {
    return {
        .key = u"state"_s,
        .label = u"Төлөв"_s,
        .cell =
            [](const PaymentListRow& row) { return badgeCell(labelOf(row.standing), toneOf(row.standing)); },
        .filter = FilterKind::list,
        .options = nameOptions<PaymentStanding>(),
        .values =
            [](const PaymentListRow& row) {
                // The badge shows one standing, but the filter may find the row under two: a
                // refund that has to go back and whose request is waiting is listed under both.
                QStringList values{wireText(row.standing)};
                // What has to go back for a return waits, too.
                if (row.request && row.request->state == PaymentRequestState::waiting)
                    values << wireText(PaymentStanding::waiting);
                return values;
            }};
}

// The method column keeps a reference to the host and asks it for the options when they are
// needed, so the host has to outlive the list.
std::vector<ListColumn> columnsOf(const Host& host) {
    return {ListColumn::date([](const PaymentListRow& row) { return std::optional(row.time); }),
            {.key = u"reference"_s,
             .label = u"Баримт"_s,
             .cell = [](const PaymentListRow& row) { return toneTextCell(row.reference); },
             .filter = FilterKind::none},
            {.key = u"method"_s,
             .label = u"Хэлбэр"_s,
             .cell = [](const PaymentListRow& row) { return toneTextCell(row.method); },
             .filter = FilterKind::list,
             .currentOptions = [&host] { return paymentMethodOptions(host); }},
            ListColumn::money({.key = u"amount"_s, .label = u"Дүн"_s, .endsNarrowRows = true},
                              [](const PaymentListRow& row) { return row.amount; }),
            {.key = u"attempt"_s,
             .label = u"Оролдлого"_s,
             .cell =
                 [](const PaymentListRow& row) {
                     // A payment taken without a request has no attempt, and its cell stays empty.
                     return toneTextCell(row.request ? row.request->reference : QString(), Tone::plain);
                 },
             .filter = FilterKind::none,
             .giveWay = 1},
            stateColumn()};
}

}  // namespace

// makeList reads host_, so host_ has to be initialised before list_, which depends on the order of
// the members in the class.
PaymentsPage::PaymentsPage(const Host& host, QWidget* parent)
    : QWidget(parent),
      host_(host),
      list_(new RecordListPage(makeList())),
      refresh_(this, [this] { list_->readAgain(); }) {
    column(this)->add(list_, 1);
    refresh_.watch(host.answer(SaleCountQuery{}));
    refresh_.watch(host.answer(ReturnCountQuery{}));
    refresh_.watch(host.answer(PaymentChangesQuery{}));
    refresh_.watch(host.answer(MoneyWithoutSaleQuery{}));
    refresh_.ask();
}

RecordList PaymentsPage::makeList() {
    RecordList list{.name = u"payments"_s,
                    .columns = columnsOf(host_),
                    .rowKey = [](const PaymentListRow& row) { return row.id; },
                    .searchTexts =
                        [](const PaymentListRow& row) {
                            // The same three things that the search hint names, so the two have to
                            // be kept in step.
                            return QStringList{row.reference, row.method,
                                               row.request ? row.request->reference : QString()};
                        }};
    list.intro = u"Энэ касс"_s;
    list.emptyText = u"Төлбөр алга."_s;
    list.emptyMessage = u"Касс дээр авсан төлбөр энд жагсана."_s;
    list.emptyIcon = KitIconName::payment;
    list.searchHint = u"Баримт, төлбөрийн хэлбэр эсвэл оролдлогоор хайх"_s;
    list.rows = [this](const PaymentListRow* last, const RowsWanted& wanted) {
        return rowsBehind(last, wanted);
    };
    // Only the filter for waiting payments has words of its own: finding none there means that
    // nothing is left to check. Otherwise the text is empty.
    list.noMatchText = [](const ListFilterState& filters) {
        return filters.selectedValue(u"state"_s) == wireText(PaymentStanding::waiting)
                   ? u"Шалгах төлбөр алга."_s
                   : QString();
    };
    // The function that fills the view holds a plain pointer to the widget, so it may only be
    // called while that widget exists.
    list.view = [this](ScreenLayout) {
        auto* detail = new PaymentDetail(host_);
        return RecordView{detail, [detail](const PaymentListRow& row) { detail->setPayment(row); }};
    };
    // The row's id is part of the key, which keeps the windows of two payments apart.
    list.viewWindow = [](const PaymentListRow& row) {
        return PanelWindow{.key = u"payments-dialog-"_s + row.id,
                           .head = {.title = row.method, .icon = KitIconName::payment}};
    };
    return list;
}

std::vector<PaymentListRow> PaymentsPage::rowsBehind(const PaymentListRow* last,
                                                     const RowsWanted& wanted) const {
    PaymentsWanted part{.length = wanted.length, .search = wanted.search};
    // Goes on behind the last row already shown; without one, the portion starts at the beginning.
    if (last) part.behind = last->portionEnd;
    const auto standing = wanted.filters.selectedValue(u"state"_s);
    // Both open standings narrow the query in the same way, and "declined", for example, doesn't
    // narrow it. The exact standing isn't passed on: the state column's values tell them apart.
    part.onlyOpen =
        standing == wireText(PaymentStanding::waiting) || standing == wireText(PaymentStanding::toReturn);
    part.days = wanted.filters.selectionFor(u"date"_s);
    return host_.answer(PaymentListQuery{{}, part});
}

}  // namespace zeq
