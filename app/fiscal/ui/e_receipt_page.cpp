#include "app/fiscal/ui/e_receipt_page.h"

#include "app/checkout/checkout.h"
#include "app/core/text.h"
#include "app/fiscal/fiscal_module.h"
#include "app/fiscal/ui/e_receipt_status.h"
#include "app/kit/cards/empty_state.h"
#include "app/kit/panel_window.h"
#include "app/kit/stage.h"
#include "app/kit/tables/list_page.h"
#include "app/kit/tables/record_list_page.h"

namespace zeq {

namespace {

const QString name = u"ebarimt"_s;
// No state has this name.
const QString attention = QString(QChar(0)) + u"attention"_s;

TextTone cellTone(FiscalReceiptState state) {
    switch (state) {
        case FiscalReceiptState::accepted:
            return TextTone::success;
        case FiscalReceiptState::notFiled:
            return TextTone::quiet;
        case FiscalReceiptState::rejected:
            return TextTone::danger;
        default:
            return TextTone::warning;
    }
}

template <class Enum>
std::vector<PickerOption> optionsOf() {
    std::vector<PickerOption> options;
    for (const auto& each : namesOf<Enum>())
        options.push_back({.value = QString::fromUtf16(each.wire), .label = QString::fromUtf16(each.label)});
    return options;
}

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

ListColumn stateColumn() {
    std::vector<PickerOption> options = optionsOf<FiscalReceiptState>();
    options.insert(options.begin(), {.value = attention, .label = u"Анхаарах"_s});
    return {.key = u"state"_s,
            .label = u"Төлөв"_s,
            .cell =
                [](const FiscalReceipt& row) {
                    return TextCell{.text = labelOf(row.state), .tone = cellTone(row.state), .badge = true};
                },
            .filter = FilterKind::list,
            .options = options,
            .values =
                [](const FiscalReceipt& row) {
                    QStringList values{wireText(row.state)};
                    const bool isFine = row.state == FiscalReceiptState::accepted ||
                                        row.state == FiscalReceiptState::notFiled;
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
             .options = optionsOf<FiscalReceiptKind>(),
             .values = [](const FiscalReceipt& row) { return QStringList{wireText(row.kind)}; },
             .giveWay = 3},
            {.key = u"amount"_s,
             .label = u"Татвартай дүн"_s,
             .cell = [](const FiscalReceipt& row) { return toneTextCell(formatMoney(row.amount)); },
             .number = [](const FiscalReceipt& row) { return std::optional<double>(row.amount.value); },
             .totalText = [](double sum) { return formatMoney(Tugriks(qRound64(sum))); },
             .filter = FilterKind::none},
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

EReceiptPage::EReceiptPage(const Host& host, QWidget* parent)
    : QWidget(parent),
      host_(host),
      filters_(std::make_shared<ListFilterState>()),
      search_(new KitSearchField(name + u"-search"_s, u"Баримтын дугаар эсвэл ДДТД-ээр хайх"_s)),
      summary_(new FilterSummary(name, [this] { filters_->clearAllFilters(); })),
      table_(new DataTableView(name, columns(), [](const FiscalReceipt& row) { return row.id; })),
      empty_(new KitEmptyState(name + u"-empty"_s, {.title = u"И-баримт баримт алга."_s,
                                                    .message = u"Борлуулалт бүр энд баримтаа илгээнэ."_s,
                                                    .icon = KitIconName::receipt})),
      detail_(new EReceiptDetail(host)),
      refresh_(this,
               [this] {
                   refreshRows();
                   flows_.start(loadSales(), u"read the sales"_s);
               }),
      action_(this) {
    auto* toolbar = new ListToolbar({.search = search_, .summary = summary_});
    toolbar->whenArrowDown([this] { table_->focusFirstRow(); });
    connect(search_, &KitTextField::textEdited, this, [this] {
        storeListQuery(this, name, search_->text());
        search();
    });
    bindKey(this, Qt::CTRL | Qt::Key_F, [this] { search_->setFocus(Qt::ShortcutFocusReason); });
    table_->setFilters(filters_);
    table_->whenRowPressed(
        [this](const FiscalReceipt& row) { action_.run([this, id = row.id] { return open(id); }, name); });
    connect(table_, &DataTableView::shownRowsChanged, this, &EReceiptPage::showResult);
    auto* body = column();
    body->gap(12).add(new EReceiptBanner(host)).add(toolbar).add(table_, 1).add(empty_, 1);
    side_ = new ScrollBox(detail_);
    column(this)->add(new KitListPage({.body = holder(body), .filler = side_}), 1);
    setShown(table_, false);
    refresh_.watch(host.answer(FilingChangesQuery{}));
    refresh_.watch(host.answer(SaleCountQuery{}));
    refresh_.ask();
}

void EReceiptPage::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    search_->setText(readStoredListQuery(this, name));
    search_->setFocus(Qt::OtherFocusReason);
}

Task<> EReceiptPage::loadSales() {
    constexpr int portion = 250, most = 1000;
    if (std::exchange(isLoading_, true)) co_return;
    const SaleHistory& history = host_.answer(SaleHistoryQuery{});
    const Live<int>& count = host_.answer(SaleCountQuery{});
    while (*count > read_) {
        // Those that are known stay behind the new ones; more may come meanwhile and shift them all.
        const int target = *count, missing = std::min(target - read_, most);
        const std::vector<FiscalReceipt> known = sales_;
        std::vector<FiscalReceipt> fresh;
        size_t shown = 0;
        for (int read = 0; read < missing; read += portion) {
            for (const auto& sale : history.page(*count - target + read, std::min(portion, missing - read)))
                fresh.push_back(fiscalReceiptFor(sale, FiscalReceiptState::notFiled));
            // Twice as many each time: the list is put together a few times only.
            if (fresh.size() >= 2 * shown || read + portion >= missing) {
                shown = fresh.size();
                sales_ = fresh;
                sales_.insert(sales_.end(), known.begin(), known.end());
                refreshRows();
            }
            co_await pause(1ms);
        }
        read_ = target;
    }
    isLoading_ = false;
}

void EReceiptPage::refreshRows() {
    std::vector<FiscalReceipt> rows;
    rows.reserve(sales_.size());
    for (const FiscalReceipt& sale : sales_)
        rows.push_back(withFilings(sale, host_.answer(FilingsOfSaleQuery{{}, sale.id})));
    rows_ = RowList(std::move(rows));
    setShown(table_, !rows_.isEmpty());
    setShown(empty_, rows_.isEmpty());
    search();
}

void EReceiptPage::search() {
    const QString wanted = search_->text().trimmed();
    table_->setRows(wanted.isEmpty() ? rows_ : rows_.kept([&](const void* row) {
        const auto& receipt = *static_cast<const FiscalReceipt*>(row);
        return receipt.number.contains(wanted) || receipt.receiptId.contains(wanted, Qt::CaseInsensitive);
    }));
}

void EReceiptPage::showResult() {
    const bool wantsAttention = filters_->selectedValue(u"state"_s) == attention;
    table_->setEmptyText(wantsAttention && search_->text().trimmed().isEmpty()
                             ? u"Анхаарах баримт алга."_s
                             : u"Хайлтад тохирох бүртгэл олдсонгүй."_s);
    const bool isNarrowed = filters_->isActive() || !search_->text().trimmed().isEmpty();
    summary_->set(table_->shownRows().size(), rows_.size(), filters_->isActive());
    setShown(summary_, isNarrowed);
    showSelected();
}

const FiscalReceipt* EReceiptPage::rowOf(const QString& id) const {
    for (const void* row : table_->shownRows()) {
        const auto* receipt = static_cast<const FiscalReceipt*>(row);
        if (receipt->id == id) return receipt;
    }
    return nullptr;
}

// The chosen one, or the first where a filter hides it.
void EReceiptPage::showSelected() {
    const bool isTall = screenLayoutOf(this) == ScreenLayout::tall;
    const FiscalReceipt* receipt = rowOf(selected_);
    if (!receipt && !table_->shownRows().isEmpty()) receipt = &table_->shownRows().at<FiscalReceipt>(0);
    const QString marked = receipt && !isTall ? receipt->id : QString();
    table_->markRows([marked](const FiscalReceipt& row) { return row.id == marked; });
    setShown(detail_, receipt && !isTall);
    if (receipt && !isTall) detail_->setReceipt(*receipt);
}

Task<> EReceiptPage::open(QString id) {
    selected_ = id;
    showSelected();
    const FiscalReceipt* receipt = rowOf(id);
    if (!receipt || screenLayoutOf(this) != ScreenLayout::tall) co_return;
    const PanelWindow window{.key = name + u"-dialog-"_s + id,
                             .head = {.title = u"Баримт №"_s + receipt->number,
                                      .icon = KitIconName::fiscal,
                                      .closeLabel = u"Самбар хаах"_s}};
    const std::function<KitPanelWindow::Content(const Answer<Done>&)> build = [&](const Answer<Done>&) {
        auto* detail = new EReceiptDetail(host_);
        detail->setReceipt(*receipt);
        return KitPanelWindow::Content{detail};
    };
    co_await showPanelWindow<Done>(this, window, build);
    table_->focusRow(id);
}

}  // namespace zeq
