/*
 * Builds the cards that show how far a count has come or how it ended, and who takes part in it.
 * The cards create their widgets once, in the constructor; setCount and setSheet then rewrite the
 * contents and show or hide parts, so they can be called again with each new state. The free
 * functions turn a summary or a sheet into rows for lists.
 */
#include "app/counts/ui/count_cards.h"

#include "app/core/day_text.h"
#include "app/core/since_text.h"
#include "app/core/text.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/label.h"

namespace zeq {

namespace {

QString dayOf(Instant moment) {
    return formatSlashDate(businessDay(moment));
}

const TextRole quiet{.size = 13, .colour = &SurfaceTheme::inkMuted, .tabular = true};

}  // namespace

QString countPlaceAndDay(const StockCount& count) {
    return count.storageName + u" · "_s + dayOf(count.startedAt);
}

CountProgressCard::CountProgressCard(QWidget* parent)
    : KitCard(KitCardSize::small, u"count-head"_s, parent),
      mark_(iconTile(KitIconName::storage, 40)),
      title_(new Label({}, {.size = 16, .weight = TextWeight::heavy}, {.lines = 0})),
      period_(new Label({}, quiet, {.lines = 2})),
      progress_(new Label({}, {.size = 20, .weight = TextWeight::heavy, .tabular = true})),
      bar_(new PercentBar(u"count-progress-bar"_s)) {
    period_->setObjectName(u"count-period"_s);
    progress_->setObjectName(u"count-progress"_s);
    bar_->setAccessibleName(u"Тоолсон бараа"_s);
    // Set here and not in the initializer list: open_ is declared before bar_, so it would be
    // built from a pointer that isn't set yet. The holder lets setCount hide the bar and its
    // caption together.
    open_ = holder(&column()->gap(6).space(8).add(bar_).add(new Label(u"Тоолсон бараа"_s, quiet)));
    column(this)
        ->insets(16)
        .add(&row()->gap(12).add(mark_).add(&column()->add(title_).add(period_), 1).add(progress_))
        .add(open_);
}

void CountProgressCard::setCount(const StockCount& count, const StockCountSummary& summary) {
    // Once closed, the title says how the count ended and the place moves to the line below;
    // before that the title is the place. Closed but not finished shows as cancelled.
    const bool isClosed = count.isClosed(), isFinished = count.status == StockCountStatus::finished;
    if (isClosed) {
        mark_->setMark({.icon = isFinished ? KitIconName::checkCircle : KitIconName::alert,
                        .size = 40,
                        .tone = isFinished ? &SurfaceTheme::toneGreen : &SurfaceTheme::toneOrange});
        title_->setText(isFinished ? u"Тооллого дууслаа"_s : u"Тооллого цуцлагдлаа"_s);
    } else {
        mark_->setMark({.icon = KitIconName::storage, .size = 40});
        title_->setText(count.storageName);
    }
    // Cleared again for an open count, so that the name count-finished is found on a closed one
    // only.
    title_->setObjectName(isClosed ? u"count-finished"_s : QString());
    period_->setText(isClosed ? countPlaceAndDay(count)
                              : sinceDay(businessDay(count.periodFrom)) + u" хойш"_s);
    progress_->setText(u"%1 / %2"_s.arg(summary.counted).arg(summary.total));
    // A count without products gets 0 instead of a division by zero. The cast keeps the fraction:
    // 12 of 40 is 0.3.
    bar_->setShare(summary.total > 0 ? double(summary.counted) / summary.total : 0);
    setShown(progress_, !isClosed);
    setShown(open_, !isClosed);
}

// shortageValue is at least 0, so the minus is put on here: 1000 missing becomes -1000, while a
// surplus of 500 gets a plus.
std::vector<FactRow> countFigures(const StockCountSummary& summary) {
    return {{u"Тоолсон"_s, u"%1 / %2"_s.arg(summary.counted).arg(summary.total), KitIconName::check},
            {u"Дутсан"_s, formatMoney(-summary.shortageValue), KitIconName::arrowUp},
            {u"Илүүдсэн"_s, u'+' + formatMoney(summary.surplusValue), KitIconName::arrowDown}};
}

std::vector<SideListItem> countingDeviceRows(const StockCount& count, const StockCountSheet* sheet) {
    std::vector<SideListItem> rows;
    // Both arms give a temporary vector, a copy that lives until the loop ends, so the rows take
    // their own strings. Without a sheet there are no rows.
    for (const CountingDevice& device : sheet ? sheet->counters : std::vector<CountingDevice>()) {
        // This till is recognised by its id, whatever name the server has for it.
        const QString name = device.id == count.counterId ? u"Энэ касс"_s
                             : device.name.isEmpty()      ? u"—"_s
                                                          : device.name;
        rows.push_back({.id = device.id,
                        .name = name,
                        .subtitle = device.isPhone ? u"Утас"_s : u"Касс"_s,
                        .value = groupedDigits(device.lines) + u" бараа"_s,
                        .mark = {.name = name, .colourKey = device.id}});
    }
    return rows;
}

// The invite decides the heading, too: with it people are still counting, without it they have
// counted.
CountCountersCard::CountCountersCard(QWidget* invite, QWidget* parent)
    : KitCard(KitCardSize::small, u"count-counters"_s, parent),
      devices_(new KitSideList(u"count-counter"_s, invite ? u"Тоолж буй"_s : u"Тоолсон хүн"_s,
                               u"Одоогоор хэн ч нэгдээгүй"_s, true)),
      unknown_(new RowTile(u"count-unknown"_s, rowStyles::side, {})) {
    if (invite) devices_->setAction(invite);
    column(this)->insets(16).add(devices_, 1).add(unknown_);
}

void CountCountersCard::setSheet(const StockCount& count, const StockCountSheet* sheet) {
    devices_->setItems(countingDeviceRows(count, sheet), QString());
    // The number of codes, not of pieces: two codes with 3 and 5 pieces show 2.
    const size_t unknown = sheet ? sheet->unknown.size() : 0;
    unknown_->setContent({.title = u"Бүртгэлгүй код"_s,
                          .mark = {.icon = KitIconName::barcode, .size = 44},
                          .value = QString::number(unknown),
                          .tone = Tone::care});
    setShown(unknown_, unknown > 0);
}

}  // namespace zeq
