#include "app/inventory/ui/history_window.h"

#include "app/core/text.h"
#include "app/inventory/ui/movement_panel.h"
#include "app/inventory/ui/stock_texts.h"
#include "app/kit/buttons/summary_footer.h"
#include "app/kit/overlays/panel_window.h"
#include "app/kit/pickers/date_fields.h"
#include "app/kit/tables/data_table_view.h"

namespace zeq {

namespace {

std::vector<ListColumn> columnsFor(ItemUnit unit) {
    using Entry = const StockHistoryEntry&;
    return {
        {.key = u"kind"_s,
         .label = u"Төрөл"_s,
         .cell = [](Entry entry) { return TextCell{movementText(entry.movement)}; },
         .filter = FilterKind::list},
        {.key = u"day"_s,
         .label = u"Өдөр"_s,
         .cell =
             [](Entry entry) { return TextCell{formatSlashDate(businessDay(entry.movement.occurredAt))}; },
         .filter = FilterKind::none},
        {.key = u"time"_s,
         .label = u"Цаг"_s,
         .cell =
             [](Entry entry) {
                 return TextCell{clockText(entry.movement.occurredAt), TextTone::quiet};
             },
         .filter = FilterKind::none,
         .giveWay = 2},
        {.key = u"who"_s,
         .label = u"Хэн"_s,
         .cell = [](Entry entry) { return toneTextCell(entry.movement.actorLabel); },
         .filter = FilterKind::list,
         .giveWay = 1},
        {.key = u"after"_s,
         .label = u"Үлдсэн"_s,
         .cell =
             [unit](Entry entry) {
                 const bool isBelow = entry.after < Thousandths();
                 return TextCell{quantityText(entry.after, unit),
                                 isBelow ? TextTone::danger : TextTone::quiet};
             },
         .filter = FilterKind::none},
        {.key = u"change"_s,
         .label = u"Өөрчлөлт"_s,
         .cell =
             [unit](Entry entry) {
                 const Thousandths delta = entry.movement.delta;
                 return TextCell{changeText(delta, unit),
                                 delta > Thousandths() ? TextTone::success : TextTone::normal};
             },
         .number = [](Entry entry) { return std::optional(double(entry.movement.delta.value) / 1000); },
         .totalText = [unit](double sum) { return changeText(Thousandths(qRound64(sum * 1000)), unit); }}};
}

class HistoryWindow : public QWidget {
  public:
    HistoryWindow(const StockDesk& desk, Product product, Storage storage, std::function<void()> close);
    QWidget* footer() const { return footer_; }

  private:
    void read();
    void refreshFigures();

    const StockDesk desk_;
    const Product product_;
    const Storage storage_;
    DateRangeField* days_;
    DataTableView* table_;
    PanelSummaryFooter* footer_;
    Thousandths current_;
    Action action_;
    Refresh refresh_;
};

HistoryWindow::HistoryWindow(const StockDesk& desk, Product product, Storage storage,
                             std::function<void()> close)
    : desk_(desk),
      product_(std::move(product)),
      storage_(std::move(storage)),
      days_(new DateRangeField(u"stock-moves-days"_s, u"Хугацаа"_s)),
      table_(new DataTableView(u"stock-moves"_s, columnsFor(product_.unit),
                               [](const StockHistoryEntry& entry) { return entry.movement.id; })),
      footer_(new PanelSummaryFooter(
          new PanelPrimaryAction(u"stock-moves-close"_s, u"Хаах"_s, KitIconName::check))),
      action_(this),
      refresh_(this, [this] { read(); }) {
    const QDate day = today();
    days_->setRange({QDate(day.year(), day.month(), 1), day});
    days_->setBounds({.last = day});
    days_->whenChanged([this](DateRange range) {
        days_->setRange(range);
        read();
    });
    table_->setFilters(std::make_shared<ListFilterState>());
    table_->setEmptyText(u"Хөдөлгөөн бүртгэгдээгүй."_s);
    table_->whenRowPressed([this](const StockHistoryEntry& entry) {
        action_.run([this, movement = entry.movement] { return showMovement(this, desk_, movement); });
    });
    connect(table_, &DataTableView::shownRowsChanged, this, [this] { refreshFigures(); });
    footer_->action()->whenPressed(std::move(close));
    column(this)->gap(12).add(days_, 0, Qt::AlignLeft).add(table_, 1);
    refresh_.watch(desk.host.answer(StockChangesQuery{}));
    read();
}

void HistoryWindow::read() {
    const StockOfItemsQuery level{{}, storage_.id, {product_.id}};
    current_ = desk_.host.answer(level).value(product_.id);
    const DateRange& days = days_->range();
    table_->setRows(
        RowList(desk_.inventory.history({product_.id, storage_.id, current_, days.start, days.end})));
    refreshFigures();
}

void HistoryWindow::refreshFigures() {
    Thousandths in, out;
    for (const void* row : table_->shownRows()) {
        const Thousandths delta = static_cast<const StockHistoryEntry*>(row)->movement.delta;
        (delta > Thousandths() ? in : out) += delta;
    }
    const ItemUnit unit = product_.unit;
    footer_->setRows(
        {{.label = u"Орсон"_s, .value = changeText(in, unit), .key = u"stock-moves-in"_s},
         {.label = u"Гарсан"_s, .value = changeText(out, unit), .key = u"stock-moves-out"_s},
         {.label = u"Үлдэгдэл"_s, .value = quantityText(current_, unit), .key = u"stock-moves-balance"_s}});
}

}  // namespace

Task<> showStockHistory(const QWidget* from, const StockDesk& desk, Product product, Storage storage) {
    const PanelWindow window{.key = u"stock-moves-window"_s,
                             .head = {.title = u"Хөдөлгөөн"_s,
                                      .icon = KitIconName::movement,
                                      .subtitle = product.name + u" · "_s + storage.name,
                                      .closeLabel = u"Самбар хаах"_s},
                             .width = 900,
                             .bodyScrollsItself = true};
    const std::function<KitPanelWindow::Content(const Answer<Done>&)> build =
        [&](const Answer<Done>& answer) {
            auto* history = new HistoryWindow(desk, product, storage, [answer] { answer.dismiss(); });
            return KitPanelWindow::Content{.body = history, .footer = history->footer()};
        };
    co_await showPanelWindow<Done>(from, window, build);
}

}  // namespace zeq
