/*
 * Shows what moved one product in one storage during chosen days, with totals in and out and the
 * current level. A change of days or a reported stock change calls read(), which keeps one reading
 * at a time going and repeats it if something moved meanwhile. The answer goes through show(),
 * which also decides whether running balances can be shown. The footer is worked out again
 * whenever the table's visible rows change.
 */
#include "app/inventory/ui/history_window.h"

#include "app/core/text.h"
#include "app/core/usual_texts.h"
#include "app/inventory/ui/movement_panel.h"
#include "app/inventory/ui/stock_texts.h"
#include "app/kit/buttons/summary_footer.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/panel_window.h"
#include "app/kit/pickers/date_fields.h"
#include "app/kit/tables/data_table_view.h"

namespace zeq {

namespace {

// The balance column is dropped when the history isn't whole, because a balance would then leave
// out movements nobody told this till about. The change column sums in whole units and turns the
// sum back into thousandths for its total: 1500 and -250 become 1.5 and -0.25, add up to 1.25 and
// are shown as 1250 thousandths. The rounding there removes what floating point adds.
std::vector<ListColumn> columnsFor(ItemUnit unit, bool hasBalances) {
    using Entry = const StockHistoryEntry&;
    std::vector<ListColumn> columns{
        {.key = u"kind"_s,
         .label = u"Төрөл"_s,
         .cell =
             [](Entry entry) {
                 // A reported movement is named by its reason, since its source isn't known.
                 return TextCell{orDash(isReported(entry.movement) ? entry.movement.reason
                                                                   : movementText(entry.movement))};
             },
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
                 return TextCell{clockText(entry.movement.occurredAt), Tone::plain};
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
                 return TextCell{quantityText(entry.after, unit), isBelow ? Tone::problem : Tone::plain};
             },
         .filter = FilterKind::none},
        {.key = u"change"_s,
         .label = u"Өөрчлөлт"_s,
         .cell =
             [unit](Entry entry) {
                 const Thousandths delta = entry.movement.delta;
                 return TextCell{changeText(delta, unit), delta > Thousandths() ? Tone::good : Tone::none};
             },
         .number = [](Entry entry) { return std::optional(double(entry.movement.delta.value) / 1000); },
         .totalText = [unit](double sum) { return changeText(Thousandths(qRound64(sum * 1000)), unit); }}};
    if (!hasBalances) std::erase_if(columns, [](const ListColumn& column) { return column.key == u"after"; });
    return columns;
}

/// What it says adds up to the level, as long as the server tells what other tills moved; otherwise it says
/// that it knows this till's movements only.
class HistoryWindow : public QWidget {
  public:
    HistoryWindow(const StockDesk& desk, Product product, Storage storage, std::function<void()> close);
    QWidget* footer() const { return footer_; }

  private:
    void makeTable(bool hasBalances);
    void read();
    Task<> readUntilStill();
    void show(StockHistory history);
    void readLevel();
    void refreshFigures();

    const StockDesk desk_;
    const Product product_;
    const Storage storage_;
    // Shared with the table and not owned by it, so the chosen filters live on when makeTable()
    // puts another table in its place.
    const std::shared_ptr<ListFilterState> filters_ = std::make_shared<ListFilterState>();
    DateRangeField* days_;
    Label* source_;
    Box* all_;
    DataTableView* table_ = nullptr;
    // Tells which columns the present table was built with; show() compares it with each answer.
    bool hasBalances_ = false;
    /// The first answer is there.
    bool isRead_ = false;
    Thousandths current_;
    PanelSummaryFooter* footer_;
    /// Something has moved since the last reading began.
    bool isStale_ = false;
    Action action_;
    Refresh refresh_;
    Flows flows_;
};

HistoryWindow::HistoryWindow(const StockDesk& desk, Product product, Storage storage,
                             std::function<void()> close)
    : desk_(desk),
      product_(std::move(product)),
      storage_(std::move(storage)),
      days_(new DateRangeField(u"stock-moves-days"_s, u"Хугацаа"_s)),
      source_(new Label({}, {.colour = &SurfaceTheme::inkMuted})),
      all_(column(this)),
      footer_(new PanelSummaryFooter(
          new PanelPrimaryAction(u"stock-moves-close"_s, u"Хаах"_s, KitIconName::check))),
      action_(this),
      refresh_(this, [this] { read(); }) {
    const QDate day = today();
    // Starts with the current month up to today, and the bounds allow no later day.
    days_->setRange({QDate(day.year(), day.month(), 1), day});
    days_->setBounds({.last = day});
    days_->whenChanged([this](DateRange range) {
        days_->setRange(range);
        read();
    });
    source_->setObjectName(u"stock-moves-source"_s);
    footer_->action()->whenPressed(std::move(close));
    all_->gap(12).add(&row()->gap(16).add(days_).add(source_, 1));
    // A table must exist before refreshFigures(), which goes through its rows. It starts without
    // balances, as nothing is known about the history yet. The level is read here already, so the
    // footer can show it while in and out are still dashes.
    makeTable(false);
    refresh_.watch(desk.host.answer(StockChangesQuery{}));
    readLevel();
    refreshFigures();
    read();
}

// The columns are given when a table is built, so another set of columns needs another table. The
// old one is removed with deleteLater(), which lets it finish any event it is still handling. The
// new table is empty until show() sets its rows.
void HistoryWindow::makeTable(bool hasBalances) {
    if (table_) table_->deleteLater();
    hasBalances_ = hasBalances;
    table_ = new DataTableView(u"stock-moves"_s, columnsFor(product_.unit, hasBalances),
                               [](const StockHistoryEntry& entry) { return entry.movement.id; });
    table_->setFilters(filters_);
    table_->setEmptyText(isRead_ ? u"Хөдөлгөөн бүртгэгдээгүй."_s : u"Уншиж байна…"_s);
    table_->whenRowPressed([this](const StockHistoryEntry& entry) {
        action_.run([this, movement = entry.movement] { return showMovement(this, desk_, movement); });
    });
    connect(table_, &DataTableView::shownRowsChanged, this, [this] { refreshFigures(); });
    all_->add(table_, 1);
}

// Marking comes first: a reading that is under way sees the mark when its answer arrives and goes
// round again, so a second flow is never started beside it.
void HistoryWindow::read() {
    isStale_ = true;
    if (!flows_.anyRunning()) flows_.start(readUntilStill(), u"read what moved a product"_s);
}

// What moves while the server answers may be in the level and not in the list, or the other way round.
Task<> HistoryWindow::readUntilStill() {
    // An answer is thrown away if something moved while it was awaited. Say a change comes during
    // the first reading: its answer is dropped and a second reading starts. To keep a busy shop
    // from seeing nothing at all, from the third reading on the answer is shown even if it is
    // stale, and the loop still goes on until one reading passes undisturbed.
    for (int readings = 1; isStale_; ++readings) {
        isStale_ = false;
        // Taken anew in each round, so that days chosen during a reading count in the next.
        const DateRange days = days_->range();
        auto history = co_await desk_.inventory.history({product_.id, storage_.id, days.start, days.end});
        constexpr int mostUnseen = 3;
        if (!isStale_ || readings >= mostUnseen) show(std::move(history));
    }
}

// The level is read together with the list so that both belong to the same moment. isRead_ is set
// before a table may be rebuilt, because it chooses the text for an empty table, and the rows come
// last so they land in the table that stays.
void HistoryWindow::show(StockHistory history) {
    isRead_ = true;
    readLevel();
    table_->setEmptyText(u"Хөдөлгөөн бүртгэгдээгүй."_s);
    if (history.isWhole != hasBalances_) makeTable(history.isWhole);
    source_->setText(history.isWhole ? QString() : u"Энэ касс"_s);
    table_->setRows(RowList(std::move(history.entries)));
    refreshFigures();
}

void HistoryWindow::readLevel() {
    const StockOfItemsQuery level{{}, storage_.id, {product_.id}};
    current_ = desk_.host.answer(level).value(product_.id);
}

// In and out cover only the rows the table shows now, after its filters: changes of 5, -2 and 1
// give 6 in and -2 out. The level is always that of today's stock and follows neither the filters
// nor the days.
void HistoryWindow::refreshFigures() {
    Thousandths in, out;
    // The table hands out untyped pointers. The cast holds because show() fills it with history
    // entries only.
    for (const void* row : table_->shownRows()) {
        const Thousandths delta = static_cast<const StockHistoryEntry*>(row)->movement.delta;
        (delta > Thousandths() ? in : out) += delta;
    }
    const ItemUnit unit = product_.unit;
    footer_->setRows(
        {{.label = u"Орсон"_s, .value = isRead_ ? changeText(in, unit) : u"—"_s, .key = u"stock-moves-in"_s},
         {.label = u"Гарсан"_s,
          .value = isRead_ ? changeText(out, unit) : u"—"_s,
          .key = u"stock-moves-out"_s},
         {.label = u"Үлдэгдэл"_s, .value = quantityText(current_, unit), .key = u"stock-moves-balance"_s}});
}

}  // namespace

// No close handler is given, as this window holds no input that could be lost.
Task<> showStockHistory(const QWidget* from, const StockDesk& desk, Product product, Storage storage) {
    const PanelWindow window{.key = u"stock-moves-window"_s,
                             .head = {.title = u"Хөдөлгөөн"_s,
                                      .icon = KitIconName::movement,
                                      .subtitle = product.name + u" · "_s + storage.label},
                             .width = 900,
                             .bodyScrollsItself = true};
    const auto build = [&](const Answer<Done>& answer) {
        auto* history = new HistoryWindow(desk, product, storage, [answer] { answer.dismiss(); });
        return KitPanelWindow::Content{.body = history, .footer = history->footer()};
    };
    co_await showPanelWindow<Done>(from, window, build);
}

}  // namespace zeq
