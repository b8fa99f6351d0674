/*
 * Lists the till's sales with the state of their e-receipts, one row for each sale. makeList()
 * describes the columns, the search and the detail view, and receipts() reads the rows piece by
 * piece from the sale history and joins each with its filings. The two share sought_ and
 * soughtSales_: receipts() notes which sales a searched code leads to, and the search texts of the
 * rows draw on that. The list is read again when filings or the count of sales change.
 */
#include "app/fiscal/ui/e_receipt_page.h"

#include "app/checkout/checkout.h"
#include "app/core/text.h"
#include "app/fiscal/fiscal_module.h"
#include "app/fiscal/ui/e_receipt_detail.h"
#include "app/fiscal/ui/e_receipt_status.h"

namespace zeq {

namespace {

// No state has this name.
const QString attention = QString(QChar(0)) + u"attention"_s;

// The sum is made of hundredths held as doubles and rounded back to a whole number: 1050 and 250
// give 1300.0, then Hundredths(1300).
ListColumn taxColumn(const QString& key, const QString& label, Hundredths FiscalReceipt::*member) {
    return {
        .key = key,
        .label = label,
        .cell = [member](const FiscalReceipt& row) { return toneTextCell(formatMoney(row.*member)); },
        .number = [member](const FiscalReceipt& row) { return std::optional<double>((row.*member).value); },
        .totalText = [](double sum) { return formatMoney(Hundredths(qRound64(sum))); },
        .filter = FilterKind::none,
        .giveWay = 2};
}

// Offers each state by its name, with one entry ahead of them that gathers all that needs
// attention. The key is read again in receipts() and noMatchText, so it must be the same there.
ListColumn stateColumn() {
    std::vector<PickerOption> options = nameOptions<FiscalReceiptState>();
    options.insert(options.begin(), {.value = attention, .label = u"Анхаарах"_s});
    return {.key = u"state"_s,
            .label = u"Төлөв"_s,
            .cell = [](const FiscalReceipt& row) { return badgeCell(labelOf(row.state), toneOf(row.state)); },
            .filter = FilterKind::list,
            .options = options,
            .values =
                [](const FiscalReceipt& row) {
                    // A row can answer to two choices: a pending one is found under its own state
                    // and under attention, an accepted one only under its own. The three fine
                    // states are those that toneOf() shows as good or plain.
                    QStringList values{wireText(row.state)};
                    const bool isFine = row.state == FiscalReceiptState::accepted ||
                                        row.state == FiscalReceiptState::notFiled ||
                                        row.state == FiscalReceiptState::deleted;
                    if (!isFine) values << attention;
                    return values;
                }};
}

std::vector<ListColumn> columns() {
    return {{.key = u"number"_s,
             .label = u"№"_s,
             .cell = [](const FiscalReceipt& row) { return toneTextCell(row.number); },
             .filter = FilterKind::none},
            ListColumn::date([](const FiscalReceipt& row) { return std::optional(row.time); }),
            {.key = u"type"_s,
             .label = u"Баримтын төрөл"_s,
             .cell = [](const FiscalReceipt& row) { return toneTextCell(labelOf(row.kind)); },
             .filter = FilterKind::list,
             .options = nameOptions<FiscalReceiptKind>(),
             .values = [](const FiscalReceipt& row) { return QStringList{wireText(row.kind)}; },
             .giveWay = 3},
            ListColumn::money({.key = u"amount"_s, .label = u"Татвартай дүн"_s, .filter = FilterKind::none},
                              [](const FiscalReceipt& row) { return row.amount; }),
            taxColumn(u"vat"_s, u"НӨАТ"_s, &FiscalReceipt::vat),
            taxColumn(u"cityTax"_s, u"НХАТ"_s, &FiscalReceipt::cityTax),
            {.key = u"attempts"_s,
             .label = u"Оролдлого"_s,
             .cell = [](const FiscalReceipt& row) { return toneTextCell(QString::number(row.attempts)); },
             .number = [](const FiscalReceipt& row) { return std::optional<double>(row.attempts); },
             .filter = FilterKind::none,
             .giveWay = 4},
            stateColumn()};
}

}  // namespace

// makeList() already uses host_, so host_ has to be initialised before list_.
EReceiptPage::EReceiptPage(const Host& host, QWidget* parent)
    : QWidget(parent),
      host_(host),
      list_(new RecordListPage(makeList())),
      refresh_(this, [this] { list_->readAgain(); }) {
    column(this)->add(list_, 1);
    refresh_.watch(host.answer(FilingChangesQuery{}));
    refresh_.watch(host.answer(SaleCountQuery{}));
    refresh_.ask();
}

RecordList EReceiptPage::makeList() {
    RecordList list{.name = u"ebarimt"_s,
                    .columns = columns(),
                    .rowKey = [](const FiscalReceipt& row) { return row.id; },
                    .searchTexts =
                        [this](const FiscalReceipt& row) {
                            QStringList texts{row.number, row.receiptId};
                            // A row found by its code holds that code in no field, so the search
                            // text itself is added to its texts. If a scanned code led to sale A,
                            // the row of A offers its number, its receipt id and the code, and so
                            // matches.
                            if (soughtSales_.contains(row.id)) texts << sought_;
                            return texts;
                        }};
    list.intro = u"Энэ касс"_s;
    list.emptyText = u"И-баримт алга."_s;
    list.emptyMessage = u"Борлуулалт бүр энд баримтаа илгээнэ."_s;
    list.emptyIcon = KitIconName::receipt;
    list.searchHint = u"Баримтын дугаар эсвэл ДДТД-ээр хайх"_s;
    list.notice = new EReceiptBanner(host_);
    list.rows = [this](const FiscalReceipt* last, const RowsWanted& wanted) {
        return receipts(last, wanted);
    };
    // Counts all sales, whatever the filters, which fits as receipts() makes one row for each
    // sale.
    list.rowCount = [this] { return *host_.answer(SaleCountQuery{}); };
    list.noMatchText = [](const ListFilterState& filters) {
        return filters.selectedValue(u"state"_s) == attention ? u"Анхаарах баримт алга."_s : QString();
    };
    list.view = [this](ScreenLayout) {
        auto* detail = new EReceiptDetail(host_);
        return RecordView{detail, [detail](const FiscalReceipt& receipt) { detail->setReceipt(receipt); }};
    };
    list.viewWindow = [](const FiscalReceipt& receipt) {
        return PanelWindow{.key = u"ebarimt-dialog-"_s + receipt.id,
                           .head = {.title = u"Баримт №"_s + receipt.number, .icon = KitIconName::fiscal}};
    };
    return list;
}

// Reads the next piece of rows, after last, or from the start if it is null. The chosen state only
// narrows which sales are read; the rows aren't tested for it here, but carry it in the values of
// the state column.
std::vector<FiscalReceipt> EReceiptPage::receipts(const FiscalReceipt* last, const RowsWanted& wanted) {
    // No row has the code that a scanner reads from the paper.
    const auto match = wanted.search.isEmpty() ? std::nullopt : saleMatchOf(host_, wanted.search);
    sought_ = wanted.search;
    // Emptied when nothing matches, or sales of an earlier search would still count as found.
    soughtSales_ = match ? match->saleIds : QStringList();
    SalesWanted sales{.length = wanted.length};
    // Time and number go together, so that of two sales at the same time the next piece knows
    // which was last.
    if (last) sales.behind = {last->time, last->number};
    sales.days = wanted.filters.selectionFor(u"date"_s);
    const auto state = wanted.filters.selectedValue(u"state"_s);
    // For a state such as rejected, or for attention, going through all the days could take long
    // for a few rows, so only the sales with trouble are read. No filter, accepted and notFiled go
    // by the days.
    const bool isCommon = !state || *state == wireText(FiscalReceiptState::accepted) ||
                          *state == wireText(FiscalReceiptState::notFiled);
    if (!isCommon) {
        // This takes the place of the code's match, as there is room for one. The code still
        // counts through soughtSales_ in the search texts.
        sales.match = SaleMatch{.saleIds = host_.answer(SalesWithTroubleQuery{})};
    } else {
        // Those that are many are soon found on the way through the days.
        sales.match = match;
    }
    std::vector<FiscalReceipt> rows;
    // Each sale starts as notFiled, and withFilings() then brings in what its filings say.
    for (const LocalReceipt& sale : host_.answer(SaleHistoryQuery{}).page(sales))
        rows.push_back(withFilings(fiscalReceiptFor(sale, FiscalReceiptState::notFiled),
                                   host_.answer(FilingsOfSaleQuery{{}, sale.id})));
    return rows;
}

}  // namespace zeq
