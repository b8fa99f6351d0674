/*
 * Lists kept sales in a table with search and filters, and shows the chosen one in an inspector.
 * makeList describes the table to the list widget: columns, texts, and callbacks that lead back
 * into the page. The list asks for rows in portions, and rowsBehind turns such a request into one
 * host query with the search, the days and a range of sums. New sales, returns or changed members
 * make the list read again. showReceipts puts the same page into a window.
 */
#include "app/receipts/ui/receipts_page.h"

#include "app/admin/payment_method.h"
#include "app/checkout/checkout.h"
#include "app/core/dots.h"
#include "app/core/text.h"
#include "app/kit/layout/box.h"
#include "app/members/member.h"
#include "app/receipts/returns.h"
#include "app/receipts/ui/receipt_inspector.h"
#include "app/receipts/ui/record_columns.h"

namespace zeq {

namespace {

// No member has such an id.
const QString anyMember = QChar(0) + u"member"_s, noMember = QChar(0) + u"none"_s;
// These names stand among the payment methods: methodsOf gives them as values of a row and
// methodOptions offers them, so both must use the same constants.
const QString byPoints = u"Оноо"_s, onCredit = u"Кредит"_s;

std::vector<PickerOption> memberOptions(const Host& host) {
    std::vector<PickerOption> options{{.value = anyMember, .label = u"Гишүүнтэй"_s},
                                      {.value = noMember, .label = u"Гишүүнгүй"_s}};
    for (const MemberProfile& member : *host.answer(MembersQuery{}))
        options.push_back({.value = member.id, .label = member.name});
    return options;
}

// Points and credit aren't among the sale's tenders, so they are added here when above zero. A
// sale paid by card and partly with points gives the card's method name and Оноо.
QStringList methodsOf(const LocalReceipt& sale) {
    QStringList names;
    for (const PaymentTender& payment : sale.payments)
        names += payment.methodName;
    if (sale.pointsValue > Tugriks()) names += byPoints;
    if (sale.credit > Tugriks()) names += onCredit;
    return names;
}

std::vector<PickerOption> methodOptions(const Host& host) {
    std::vector<PickerOption> options = paymentMethodOptions(host);
    for (const QString& name : {byPoints, onCredit})
        options.push_back({.value = name, .label = name});
    return options;
}

/// How it was paid, and what became of it.
TextCell paidCell(const KeptSaleRow& row) {
    const LocalReceipt& sale = row.sale;
    const QString paid = methodsOf(sale).join(u", "_s);
    // Of a sale of 10 000, a return of 4 000 reads as partial and one of 10 000 as whole; without
    // a return the names stand alone.
    if (row.returned.isZero()) return toneTextCell(paid);
    const bool isWhole = row.returned >= sale.totals.due;
    return {.text = withDots({paid, isWhole ? u"буцаасан"_s : u"хэсэгчлэн буцаасан"_s}),
            .tone = Tone::problem};
}

// The options are functions, so the host is asked when they are called, not when the columns are
// made. They hold the host by reference, and it has to outlive the list.
std::vector<ListColumn> columnsOf(const Host& host) {
    return {{.key = u"number"_s,
             .label = u"№"_s,
             .cell = [](const KeptSaleRow& row) { return toneTextCell(row.sale.number); },
             .filter = FilterKind::none},
            ListColumn::date([](const KeptSaleRow& row) { return std::optional(row.sale.completedAt); }),
            {.key = u"member"_s,
             .label = u"Гишүүн"_s,
             .cell =
                 [](const KeptSaleRow& row) {
                     return toneTextCell(row.member, row.member.isEmpty() ? Tone::plain : Tone::none);
                 },
             .filter = FilterKind::list,
             .currentOptions = [&host] { return memberOptions(host); },
             .values =
                 [](const KeptSaleRow& row) {
                     // A member's sale bears two values, so it can be found both by the general
                     // choice and by that member's own id.
                     return row.sale.customerId ? QStringList{anyMember, *row.sale.customerId}
                                                : QStringList{noMember};
                 },
             .giveWay = 3},
            {.key = u"cashier"_s,
             .label = u"Кассчин"_s,
             .cell =
                 [](const KeptSaleRow& row) {
                     return toneTextCell(row.sale.actor, row.sale.actor.isEmpty() ? Tone::plain : Tone::none);
                 },
             .filter = FilterKind::text,
             .giveWay = 2},
            {.key = u"method"_s,
             .label = u"Төлбөр"_s,
             .cell = [](const KeptSaleRow& row) { return paidCell(row); },
             .filter = FilterKind::list,
             .currentOptions = [&host] { return methodOptions(host); },
             .values = [](const KeptSaleRow& row) { return methodsOf(row.sale); },
             .giveWay = 1},
            ListColumn::money({.key = u"amount"_s, .label = u"Дүн"_s, .endsNarrowRows = true},
                              [](const KeptSaleRow& row) { return row.sale.totals.due; })};
}

/// From the least to the greatest that may pass.
std::optional<std::pair<Tugriks, Tugriks>> sumsOf(const NumberRule& rule) {
    const auto first = parseFilterNumber(rule.first), second = parseFilterNumber(rule.second);
    // The bound keeps the casts to qint64 in range, and below it a double still holds whole
    // numbers exactly.
    constexpr double most = 1e15;
    if (!first || std::abs(*first) > most || std::abs(second.value_or(0)) > most) return {};
    // Fractions are rounded outward, so 99.5 gives 99 to 100 and no sum that fits the rule is
    // lost.
    const Tugriks from(qint64(std::floor(*first))), to(qint64(std::ceil(*first)));
    // With no second number the range stays open upwards: between 500 and nothing gives 500 up to
    // the bound.
    const Tugriks end(qint64(std::ceil(second.value_or(most))));
    switch (rule.comparison) {
        case NumberOperator::equal:
            return std::pair(from, to);
        case NumberOperator::less:
            return std::pair(Tugriks(-qint64(most)), to);
        case NumberOperator::more:
            return std::pair(from, Tugriks(qint64(most)));
        case NumberOperator::between:
            break;
    }
    // Bounds typed the wrong way round are swapped: 900 and 500 give 500 to 900.
    return std::pair(std::min(from, end), std::max(from, end));
}

}  // namespace

// Members are set up in the order the class declares them: makeList reads host_, and the refresh
// callback uses list_, so that order has to stay.
ReceiptsPage::ReceiptsPage(const Host& host, QWidget* parent)
    : QWidget(parent),
      host_(host),
      list_(new RecordListPage(makeList())),
      refresh_(this, [this] { list_->readAgain(); }) {
    column(this)->add(list_, 1);
    refresh_.watch(host.answer(SaleCountQuery{}));
    refresh_.watch(host.answer(ReturnCountQuery{}));
    refresh_.watch(host.answer(MembersQuery{}));
    refresh_.ask();
}

RecordList ReceiptsPage::makeList() {
    RecordList list{.name = u"receipts"_s,
                    .columns = columnsOf(host_),
                    .rowKey = [](const KeptSaleRow& row) { return row.sale.id; },
                    .searchTexts = [](const KeptSaleRow& row) { return searchTextsOf(row); }};
    list.intro = u"Энэ касс"_s;
    list.ownTexts = [](const KeptSaleRow& row) { return QStringList{row.sale.number}; };
    list.emptyText = u"Борлуулалт алга."_s;
    list.emptyMessage = u"Касс дээр хийсэн борлуулалт энд жагсана."_s;
    list.emptyIcon = KitIconName::receipt;
    list.searchHint = u"Баримтын дугаар, гишүүн, кассчин эсвэл бараагаар хайх"_s;
    list.scanLabel = u"Баримт уншуулах"_s;
    list.rows = [this](const KeptSaleRow* last, const RowsWanted& wanted) {
        return rowsBehind(last, wanted);
    };
    list.rowCount = [this] { return *host_.answer(SaleCountQuery{}); };
    // One inspector serves the view: choosing another row hands it a new sale instead of building
    // it again.
    list.view = [this](ScreenLayout layout) {
        auto* inspector = new ReceiptInspector(host_, layout);
        return RecordView{inspector,
                          [inspector](const KeptSaleRow& row) { inspector->setReceipt(row.sale); }};
    };
    list.viewScrollsItself = true;
    list.viewWindow = [](const KeptSaleRow& row) {
        return PanelWindow{.key = u"receipts-dialog-"_s + row.sale.id,
                           .head = {.title = u"Баримт №"_s + row.sale.number, .icon = KitIconName::receipt}};
    };
    return list;
}

std::vector<KeptSaleRow> ReceiptsPage::rowsBehind(const KeptSaleRow* last, const RowsWanted& wanted) const {
    ReceiptRowsQuery query{.length = wanted.length, .search = wanted.search};
    // Without a last row the query starts at the beginning. behind points into the caller's row,
    // which must live until the answer is there.
    if (last) query.behind = &last->sale;
    query.days = wanted.filters.selectionFor(u"date"_s);
    query.due = sumsOf(wanted.filters.columnFilter(u"amount"_s));
    return host_.answer(query);
}

Task<> showReceipts(const QWidget* from, const Host& host) {
    const PanelWindow window{
        .key = u"last-receipts"_s,
        .head = {.title = u"Баримтууд"_s, .icon = KitIconName::receipt, .closeKey = u"last-receipts-close"_s},
        .bodyScrollsItself = true};
    // The references hold, because this coroutine stays suspended until the window has closed.
    const auto build = [&](const Answer<Done>&) {
        auto* page = new ReceiptsPage(host);
        // At the counter the next customer is meant, not the one whose receipt was looked for last.
        keepListQueries(page);
        return KitPanelWindow::Content{page};
    };
    co_await showPanelWindow<Done>(from, window, build);
}

}  // namespace zeq
