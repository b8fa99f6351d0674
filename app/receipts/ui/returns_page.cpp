/*
 * Shows the returns made at this till, with their details, and starts new ones through the sale
 * picker. makeList() describes the list with callbacks into the page, and the page reads it again
 * when the number of returns or the signed-in staff changes. A search takes one of two ways in
 * returnsBehind(): ordinary text pages through the returns by date, while a long receipt code is
 * resolved to its sales first. The code and those sales are remembered in the page, because the
 * rows' search texts depend on them.
 */
#include "app/receipts/ui/returns_page.h"

#include "app/core/text.h"
#include "app/fiscal/fiscal_module.h"
#include "app/kit/layout/box.h"
#include "app/receipts/ui/record_columns.h"
#include "app/receipts/ui/return_detail.h"
#include "app/receipts/ui/return_sale_picker.h"
#include "app/server/staff_access.h"

namespace zeq {

namespace {

// Each method is named once, in the order it first occurs: cash, card, cash gives cash, card. The
// cell and the column's filter both use this, so a return is found under every method it shows.
QStringList refundMethodsOf(const SaleReturnRecord& record) {
    QStringList names;
    for (const RefundPayment& refund : record.refunds) {
        if (!names.contains(refund.methodName)) names += refund.methodName;
    }
    return names;
}

// The method options are fetched through a callback that holds the host by reference, so the host
// has to outlive the columns.
std::vector<ListColumn> columnsOf(const Host& host) {
    return {
        {.key = u"number"_s,
         .label = u"Буцаалт №"_s,
         .cell = [](const SaleReturnRecord& row) { return toneTextCell(row.number); },
         .filter = FilterKind::none},
        ListColumn::date([](const SaleReturnRecord& row) { return std::optional(row.completedAt); }),
        {.key = u"receipt"_s,
         .label = u"№"_s,
         .cell = [](const SaleReturnRecord& row) { return toneTextCell(row.saleNumber); },
         .filter = FilterKind::none},
        {.key = u"reason"_s,
         .label = u"Шалтгаан"_s,
         .cell = [](const SaleReturnRecord& row) { return toneTextCell(row.reason); },
         .filter = FilterKind::text,
         .giveWay = 1},
        {.key = u"method"_s,
         .label = u"Буцаасан"_s,
         .cell = [](const SaleReturnRecord& row) { return toneTextCell(refundMethodsOf(row).join(u", "_s)); },
         .filter = FilterKind::list,
         .currentOptions = [&host] { return paymentMethodOptions(host); },
         .values = [](const SaleReturnRecord& row) { return refundMethodsOf(row); },
         .giveWay = 2},
        ListColumn::money({.key = u"amount"_s, .label = u"Дүн"_s, .endsNarrowRows = true},
                          [](const SaleReturnRecord& row) { return row.amount(); })};
}

// The names and codes of the returned goods are included, so a return can be found by what came
// back as well as by its numbers and reason.
QStringList textsOf(const SaleReturnRecord& row) {
    QStringList texts{row.number, row.saleNumber, row.reason};
    for (const ReturnedLine& line : row.lines)
        texts << line.name << line.sku;
    return texts;
}

}  // namespace

// makeList() already uses host_ while the members are being initialised, so host_ has to be
// declared before list_.
ReturnsPage::ReturnsPage(const Host& host, QWidget* parent)
    : QWidget(parent), host_(host), list_(new RecordListPage(makeList())), refresh_(this, [this] {
          // Runs on every refresh, so that a change of staff also renews the reason why a new
          // return is refused, or lifts it.
          list_->setNewBlocked(returnsRefusal(host_).value_or(QString()));
          list_->readAgain();
      }) {
    column(this)->add(list_, 1);
    refresh_.watch(host.answer(ReturnCountQuery{}));
    refresh_.watch(host.answer(SignedInStaffQuery{}));
    refresh_.ask();
}

RecordList ReturnsPage::makeList() {
    RecordList list{.name = u"returns"_s,
                    .columns = columnsOf(host_),
                    .rowKey = [](const SaleReturnRecord& row) { return row.id; },
                    .searchTexts =
                        [this](const SaleReturnRecord& row) {
                            // A receipt code isn't among a return's own texts. It is added for the
                            // sales it led to, otherwise the rows found by it wouldn't match the
                            // search that found them.
                            QStringList texts = textsOf(row);
                            if (codeSales_.contains(row.saleId)) texts << code_;
                            return texts;
                        }};
    list.intro = u"Энэ касс"_s;
    // The row is ignored: whatever is opened this way starts a new return, and the picker gets the
    // text that found nothing here.
    list.open = [this](const SaleReturnRecord*) {
        return pickSaleToReturn(this, host_, list_->soughtInVain());
    };
    list.newLabel = u"Шинэ буцаалт"_s;
    list.emptyText = u"Буцаалт алга."_s;
    list.emptyMessage = u"Баримтаас эсвэл Шинэ буцаалтаар эхлүүлнэ."_s;
    list.emptyIcon = KitIconName::returns;
    list.searchHint = u"Дугаар, шалтгаанаар хайх"_s;
    list.scanLabel = u"Баримт уншуулах"_s;
    list.rows = [this](const SaleReturnRecord* last, const RowsWanted& wanted) {
        return returnsBehind(last, wanted);
    };
    list.rowCount = [this] { return *host_.answer(ReturnCountQuery{}); };
    // The callback keeps a plain pointer to the detail widget, so it may be called only while that
    // widget lives.
    list.view = [this](ScreenLayout) {
        auto* detail = new ReturnDetail(host_);
        return RecordView{detail, [detail](const SaleReturnRecord& record) { detail->setReturn(record); }};
    };
    list.viewWindow = [](const SaleReturnRecord& record) {
        return PanelWindow{.key = u"returns-editor"_s,
                           .head = {.title = record.number, .icon = KitIconName::returns}};
    };
    return list;
}

std::vector<SaleReturnRecord> ReturnsPage::returnsBehind(const SaleReturnRecord* last,
                                                         const RowsWanted& wanted) {
    // A search of 33 characters or more is taken as a receipt code; 32 still goes the ordinary
    // way.
    constexpr int receiptIdLength = 33;
    if (wanted.search.size() >= receiptIdLength)
        return last ? std::vector<SaleReturnRecord>() : returnsOfReceipt(wanted.search);
    ReturnsWanted part{.length = wanted.length};
    // The number goes along with the time, so that two returns completed at the same moment still
    // have distinct places to go on from.
    if (last) part.behind = {last->completedAt, last->number};
    part.days = wanted.filters.selectionFor(u"date"_s);
    return host_.answer(ReturnsQuery{{}, part});
}

// Replaces the remembered code and sales before collecting, as the search texts of the found rows
// are made from them. If the lookup gives no answer, it counts as no sales and the result is
// empty. Returns come grouped by sale, in the order the lookup named the sales.
std::vector<SaleReturnRecord> ReturnsPage::returnsOfReceipt(const QString& code) {
    code_ = code;
    codeSales_ = host_.answer(SalesWithReceiptQuery{{}, code}).value_or(QStringList());
    std::vector<SaleReturnRecord> found;
    for (const QString& sale : codeSales_)
        std::ranges::move(host_.answer(ReturnsOfSaleQuery{{}, sale}), std::back_inserter(found));
    return found;
}

}  // namespace zeq
