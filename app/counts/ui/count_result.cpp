/*
 * Shows how a closed count ended, as a table of the goods that differ beside the figures and the
 * net difference in money. A refresh first takes the lines and their summary from the state, and
 * the other parts are then filled from these two. A missing sheet means that the result isn't
 * known yet: the figures and counters are hidden and a dash stands for the total. The screen's
 * layout decides which column holds the progress card.
 */
#include "app/counts/ui/count_result.h"

#include <ranges>

#include "app/core/text.h"
#include "app/core/usual_texts.h"
#include "app/counts/ui/count_columns.h"
#include "app/counts/ui/count_print.h"
#include "app/kit/marks/label.h"
#include "app/kit/tables/list_page.h"

namespace zeq {

/// The count ended elsewhere before what was counted here had arrived.
static QString leftOutText(const StockCountScreenState& state) {
    const auto entries = state.count->unsent();
    // There is something to tell only when the count is finished, the server refused something and
    // entries are still unsent. Otherwise the text is empty.
    if (state.count->status != StockCountStatus::finished || state.refusal.isEmpty() || entries.empty())
        return {};
    // Caps the names and not the number: 7 unsent entries give five names and "…", while the text
    // still says 7.
    constexpr size_t named = 5;
    QStringList goods;
    for (const StockCountEntry& entry : entries | std::views::take(named))
        goods << entry.name + u' ' + formatThousandths(entry.quantity);
    if (entries.size() > named) goods << u"…"_s;
    return u"Энэ кассанд тоолсон %1 бараа дүнд ороогүй: %2. Зөрвөл «Тоо засах»-аар засна уу."_s.arg(
        QString::number(entries.size()), goods.join(u", "));
}

// The print button and the columns get functions that read lines_ and summary_ when they are
// called, so they needn't be told when refresh replaces either.
CountResult::CountResult(const CountDesk& desk, QWidget* parent)
    : QWidget(parent),
      desk_(desk),
      leftOut_(new KitMessageBanner(u"count-left-out"_s)),
      unread_(new KitMessageBanner(u"count-no-result"_s)),
      mode_(kitBadge({}, Tone::news, u"count-mode"_s)),
      print_(countPrintButton(desk, u"Үр дүн хэвлэх"_s, [this] { return lines_; })),
      table_(new DataTableView(u"count"_s,
                               countColumns(CountTable::result, [this] { return summary_.moved > 0; }),
                               [](const StockCountLine& line) { return line.productId; })),
      head_(new CountProgressCard),
      top_(column()),
      side_(column()),
      figures_(new FactList(u"count-figures"_s)),
      counters_(new CountCountersCard(nullptr)),
      hero_(new KitListHero(u"count-hero"_s, u"Нийт зөрүү"_s)),
      refresh_(this, [this] { refresh(); }) {
    table_->setObjectName(u"count-sheet"_s);
    table_->setFilters(std::make_shared<ListFilterState>());
    auto* fresh = new PanelPrimaryAction(u"count-new"_s, u"Шинэ тооллого"_s, KitIconName::plus);
    fresh->whenPressed([this] { desk_.counts.clear(); });
    hero_->setAction(fresh);
    auto* title = new Label(u"Зөрүүтэй бараа"_s, {.size = 20, .weight = TextWeight::heavy});
    title->setObjectName(u"count-title"_s);
    auto* body = column();
    body->gap(12)
        .add(leftOut_)
        .add(unread_)
        .add(top_)
        .add(&row()->gap(12).add(title).add(mode_).stretch().add(print_))
        .add(table_, 1);
    column(this)->add(new KitListPage({.body = holder(body),
                                       .sections = {holder(side_), figures_},
                                       .filler = holder(&column()->add(counters_, 1)),
                                       .hero = hero_,
                                       .narrowSide = true}),
                      1);
    refresh_.watch(desk.counts.state());
    refresh();
}

void CountResult::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    // The constructor leaves the progress card without a place, and the first resize gives it one.
    // It is added only where it isn't yet, so a resize within the same layout doesn't move it.
    Box* place = screenLayoutOf(this) == ScreenLayout::tall ? top_ : side_;
    if (place->indexOf(head_) < 0) place->add(head_);
    table_->setNarrow(hasNarrowRows(this));
}

void CountResult::refresh() {
    const StockCountScreenState& state = desk_.state();
    // This view is kept while another one is shown, so it also hears of changes when there is no
    // closed count. It then leaves its old contents alone.
    if (!state.count || !state.count->isClosed()) return;
    lines_ = countLinesOf(state);
    summary_ = summarizeCountLines(*lines_);
    leftOut_->setText(leftOutText(state), Tone::care);
    const auto mode = state.count->mode;
    mode_->setText(mode ? labelOf(*mode) : QString(), Tone::news);
    // A closed count may have no mode, and an empty badge would look odd.
    setShown(mode_, mode.has_value());
    print_->setEnabled(!lines_->empty());
    head_->setCount(*state.count, summary_);
    // Until the server tells it, nobody knows how the count ended.
    const bool isKnown = state.sheet != nullptr, isAway = !isKnown && state.serverUnreachable;
    unread_->setText(
        isAway ? u"Сервертэй холбогдож чадсангүй. Холболт сэргэхэд үр дүн харагдана."_s : QString(),
        Tone::problem);
    figures_->setFacts(countFigures(summary_));
    for (QWidget* part : std::initializer_list<QWidget*>{figures_, counters_})
        setShown(part, isKnown);
    counters_->setSheet(*state.count, state.sheet.get());
    // A surplus worth 50,000 and a shortage worth 80,000 give -30,000. The dash keeps an unknown
    // result from being read as a difference of zero.
    hero_->setFigure(
        {.value = isKnown ? formatMoney(summary_.surplusValue - summary_.shortageValue) : u"—"_s});
    // The order matters. With the server away the banner already explains it, so the table stays
    // blank; without a sheet it says that it is reading; only with a sheet can an empty list mean
    // that the storage has no goods. The last text covers a count in which nothing differs.
    table_->setEmptyText(isAway            ? QString()
                         : !isKnown        ? u"Уншиж байна…"_s
                         : lines_->empty() ? u"Энэ агуулахад бараа алга."_s
                                           : nothingFoundText);
    // Drops lines that have no difference at all as well as those whose difference is zero.
    table_->setRows(RowList(lines_).kept([](const void* row) {
        const auto& difference = static_cast<const StockCountLine*>(row)->difference;
        return difference && !difference->isZero();
    }));
}

}  // namespace zeq
