/*
 * Lists the sales kept at this till in a window and starts a return for the one that is opened.
 * pickSaleToReturn() shows the window and waits; the picker inside feeds its list page by page
 * from the host. Opening a row runs take(), which checks the sale again and hands it to
 * takeSaleBack(). Only a return that was made answers the window, so after a refusal or an
 * abandoned return the cashier is still in the list.
 */
#include "app/receipts/ui/return_sale_picker.h"

#include "app/checkout/checkout.h"
#include "app/core/text.h"
#include "app/kit/layout/box.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/overlays/panel_window.h"
#include "app/kit/tables/record_list_page.h"
#include "app/receipts/receipt_rows.h"
#include "app/receipts/ui/record_columns.h"
#include "app/receipts/ui/return_editor.h"

namespace zeq {

namespace {

/// How much of the sale is back, or why nothing can come back.
QString extentText(const Host& host, const LocalReceipt& sale) {
    // The reason for a block comes first, so a sale with earlier returns that has nothing left
    // reads as fully returned, not partly. A problem outside the three named here falls through to
    // the last line, and take() tells it when the row is opened.
    const auto returns = host.answer(ReturnsOfSaleQuery{{}, sale.id});
    const auto problem = refundBlockReason(sale, returns);
    if (problem == RefundProblem::pointsSpent) return u"Оноо"_s;
    if (problem == RefundProblem::onLoan) return u"Кредит"_s;
    if (problem == RefundProblem::nothingLeft) return u"Бүгд буцсан"_s;
    return returns.empty() ? u"—"_s : u"Хэсэгчлэн буцсан"_s;
}

class ReturnSalePicker : public QWidget {
  public:
    ReturnSalePicker(const Host& host, const QString& sought, Answer<Done> answer)
        : host_(host), answer_(std::move(answer)) {
        // Whoever comes next brings another receipt.
        keepListQueries(this);
        auto* list = new RecordListPage(makeList());
        column(this)->add(list, 1);
        // The key is the same as the list's name in makeList(). What was searched for is stored
        // before readAgain(), so that the first reading already goes by it.
        storeListQuery(list, u"return-pick"_s, sought);
        list->readAgain();
    }

  private:
    RecordList makeList() {
        std::vector<ListColumn> columns{
            {.key = u"number"_s,
             .label = u"№"_s,
             .cell = [](const KeptSaleRow& row) { return toneTextCell(row.sale.number); },
             .filter = FilterKind::none},
            ListColumn::date([](const KeptSaleRow& row) { return std::optional(row.sale.completedAt); }),
            {.key = u"returns"_s,
             .label = u"Буцаалт"_s,
             .cell = [this](const KeptSaleRow& row) { return toneTextCell(extentText(host_, row.sale)); },
             .filter = FilterKind::none},
            ListColumn::money({.key = u"amount"_s, .label = u"Дүн"_s, .endsNarrowRows = true},
                              [](const KeptSaleRow& row) { return row.sale.totals.due; })};
        RecordList list{.name = u"return-pick"_s,
                        .columns = std::move(columns),
                        .rowKey = [](const KeptSaleRow& row) { return row.sale.id; },
                        .searchTexts = [](const KeptSaleRow& row) { return searchTextsOf(row); }};
        list.ownTexts = [](const KeptSaleRow& row) { return QStringList{row.sale.number}; };
        list.open = [this](const KeptSaleRow* row) { return take(row->sale); };
        list.emptyText = u"Борлуулалт алга."_s;
        list.emptyMessage = u"Касс дээр хийсэн борлуулалт энд жагсана."_s;
        // A customer comes back to whichever counter is free.
        list.nothingFound = u"Тохирох борлуулалт алга. Өөр кассын баримтыг тэр касс дээр нь буцаана."_s;
        list.intro = u"Буцаах борлуулалтаа дугаар, бараа, кассчнаар нь хайж сонгоно."_s;
        list.searchHint = u"Баримтын дугаар, бараа"_s;
        // The last row shown marks where the next page starts; null means the first page. The
        // query only points at that row's sale, which is enough because it is answered before this
        // returns.
        list.rows = [this](const KeptSaleRow* last, const RowsWanted& wanted) -> std::vector<KeptSaleRow> {
            ReceiptRowsQuery query{.length = wanted.length, .search = wanted.search};
            if (last) query.behind = &last->sale;
            query.days = wanted.filters.selectionFor(u"date"_s);
            return host_.answer(query);
        };
        list.rowCount = [this] { return *host_.answer(SaleCountQuery{}); };
        return list;
    }

    // The sale is taken by value: the coroutine is suspended while the return is under way, and
    // the row it came from may be gone by then.
    Task<> take(LocalReceipt sale) {
        // Asked again on opening, since the list may have been drawn before another return of the
        // same sale.
        const auto problem = refundBlockReason(sale, host_.answer(ReturnsOfSaleQuery{{}, sale.id}));
        if (problem) {
            showNotice(this, returnProblemMessage(*problem), {.isError = true});
            co_return;
        }
        // No record means nothing came back, and the window stays open for another choice.
        if (co_await takeSaleBack(this, host_, std::move(sale))) answer_(Done{});
    }

    // Held by reference, so the host has to outlive the picker.
    const Host& host_;
    Answer<Done> answer_;
};

}  // namespace

Task<> pickSaleToReturn(const QWidget* from, const Host& host, QString sought) {
    const PanelWindow window{.key = u"return-pick"_s,
                             .head = {.title = u"Шинэ буцаалт"_s,
                                      .icon = KitIconName::returns,
                                      .closeKey = u"return-pick-close"_s},
                             .width = 900,
                             .bodyScrollsItself = true,
                             .closesByTap = false};
    // Capturing by reference is sound here because the co_await below keeps this coroutine's
    // frame, with host and sought in it, until the window has closed.
    const auto build = [&](const Answer<Done>& answer) {
        return KitPanelWindow::Content{new ReturnSalePicker(host, sought, answer)};
    };
    co_await showPanelWindow<Done>(from, window, build);
}

}  // namespace zeq
