/*
 * Fills a searchable list of stock movements page by page, asking the server first and turning to
 * this till's own records when no answer comes in time. The chosen period drives it: the date
 * field writes `period_`, `refresh_` watches that, and a refresh sets the field anew before the
 * list reads again. For a read, `wantedBy()` turns the list's filters into a request, and
 * `rowsBehind()` goes by the last row shown to tell which source to go on with. `reading_`
 * announces a slow first page, while `again_` brings the next refresh, at midnight or sooner after
 * a failure.
 */
#include "app/reports/ui/movements_page.h"

#include "app/core/text.h"
#include "app/inventory/storage.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/label.h"
#include "app/kit/pickers/date_fields.h"
#include "app/reports/report_definition.h"

namespace zeq {

namespace {

using Row = const MovementRow&;

// An unknown change leaves the cell blank. A known one below zero, such as -2500 thousandths, gets
// the problem tone; zero counts as good.
TextCell changeCell(Row row) {
    if (!row.change) return toneTextCell({}, Tone::plain);
    return {.text = changeText(*row.change, row.unit),
            .tone = *row.change < Thousandths() ? Tone::problem : Tone::good};
}

}  // namespace

// Members are initialised in the order of their declaration, and `makeList()` puts `days_` and
// `source_` into the head of the list. Both must therefore stay declared before `list_`.
MovementsPage::MovementsPage(ReportsModule& reports, Opener open, QWidget* parent)
    : QWidget(parent),
      reports_(reports),
      open_(std::move(open)),
      period_(reports.period(u"goods"_s)),
      days_(new DateRangeField(u"movements-days"_s, u"Хугацаа"_s)),
      source_(new Label({}, {}, {.lines = 2})),
      list_(new RecordListPage(makeList())),
      refresh_(this, [this] {
          // The days are worked out from today at each refresh, so a preset period moves on when
          // the day ends.
          days_->setRange(period_->days(today()));
          days_->setBounds({.last = today()});
          list_->readAgain();
          // At 22:30 this waits an hour and a half. The refresh it brings sets the alarm for the
          // following midnight.
          again_.set(startOfDay(today().addDays(1)) - now(), [this] { refresh_.ask(); });
      }) {
    source_->setObjectName(u"report-source"_s);
    // Days picked by hand replace the preset. The list isn't told here: it reads again because
    // `refresh_` watches the period.
    days_->whenChanged([this](const DateRange& days) { period_.set({.preset = {}, .range = days}); });
    column(this)->add(list_, 1);
    refresh_.watch(period_);
    // Stock changes that the host reports bring a refresh too, not only a new period.
    refresh_.watch(reports.host().answer(StockChangesQuery{}));
    refresh_.ask();
}

// `wantedBy()` looks up the chosen storage and reason by the column keys given here, so a key must
// be changed in both places.
std::vector<ListColumn> MovementsPage::columns() const {
    ListColumn time = ListColumn::text({.key = u"time"_s, .label = u"Цаг"_s, .filter = FilterKind::none},
                                       &MovementRow::time);
    time.time = [](Row row) { return row.at; };
    ListColumn storage = ListColumn::text(
        {.key = u"storage"_s, .label = u"Агуулах"_s, .filter = FilterKind::none}, &MovementRow::storage);
    storage.filter = FilterKind::list;
    // A function and not a fixed list, so the options are those storages the host reports when it
    // is called.
    storage.currentOptions = [&host = reports_.host()] {
        std::vector<PickerOption> options;
        for (const Storage& each : reportedStorages(host))
            options.push_back({.value = each.id, .label = each.label});
        return options;
    };
    // Filtering goes by the id, which is also the value of the options; the cell shows the label.
    storage.values = [](Row row) { return QStringList{row.storageId}; };
    storage.giveWay = 2;
    ListColumn reason = ListColumn::text(
        {.key = u"reason"_s, .label = u"Шалтгаан"_s, .filter = FilterKind::none}, &MovementRow::reason);
    reason.filter = FilterKind::list;
    reason.options = nameOptions<MovementSource>();
    // A row without a known source has no value here, so it matches none of the reasons on offer.
    // The wire text is what `wantedBy()` turns back into a `MovementSource`.
    reason.values = [](Row row) { return row.source ? QStringList{wireText(*row.source)} : QStringList(); };
    ListColumn actor = ListColumn::text({.key = u"actor"_s, .label = u"Хэн"_s, .filter = FilterKind::none},
                                        &MovementRow::actor);
    actor.giveWay = 1;
    return {
        std::move(time),
        ListColumn::text({.key = u"item"_s, .label = u"Бүтээгдэхүүн"_s, .filter = FilterKind::none},
                         &MovementRow::item),
        std::move(storage),
        std::move(reason),
        std::move(actor),
        {.key = u"delta"_s,
         .label = u"Өөрчлөлт"_s,
         .cell = changeCell,
         .number =
             [](Row row) {
                 // Thousandths become units: 2500 gives 2.5. The total goes the other way and is
                 // rounded, because a sum of doubles may be slightly off: 0.1 + 0.2 times 1000 is
                 // not exactly 300. An unknown change gives no number instead of a zero.
                 return row.change ? std::optional(double(row.change->value) / 1000) : std::nullopt;
             },
         .totalText = [](double sum) { return changeText(Thousandths(qRound64(sum * 1000))); },
         .filter = FilterKind::list,
         .options = {{.value = u"in"_s, .label = u"Орлого"_s}, {.value = u"out"_s, .label = u"Зарлага"_s}},
         .values =
             [](Row row) {
                 // An unknown change is treated as zero, and zero is neither in nor out.
                 const Thousandths change = row.change.value_or(Thousandths());
                 if (change.isZero()) return QStringList();
                 return QStringList{change > Thousandths() ? u"in"_s : u"out"_s};
             },
         .endsNarrowRows = true}};
}

// Runs while the constructor is still initialising members, so it may use only those declared
// before `list_`. The callbacks run later and may use the others.
RecordList MovementsPage::makeList() {
    auto* head = row();
    head->insets(0, 0, 0, 12).gap(16).add(days_).add(source_, 1);
    RecordList list{.name = u"movements"_s,
                    .columns = columns(),
                    .rowKey = [](Row row) { return row.id; },
                    .searchTexts =
                        [](Row row) {
                            return row.found + QStringList{row.item, row.storage, row.reason, row.actor};
                        }};
    list.open = [this](const MovementRow* row) { return this->open(row); };
    list.emptyText = u"Хөдөлгөөн алга."_s;
    list.emptyIcon = KitIconName::movement;
    list.searchHint = u"Бараа, шалтгаанаар хайх"_s;
    list.notice = holder(head);
    // `last` is null for the first page. The filters and the period are read at the moment of the
    // call, so a later page is asked for with what is chosen then.
    list.rows = [this](const MovementRow* last, const RowsWanted& wanted) {
        return rowsBehind(last, wantedBy(wanted));
    };
    return list;
}

// A filter that isn't set becomes an empty storage id or a source of nullopt.
MovementsWanted MovementsPage::wantedBy(const RowsWanted& rows) const {
    const auto source = rows.filters.selectedValue(u"reason"_s);
    return {.days = period_->days(today()),
            .storageId = rows.filters.selectedValue(u"storage"_s).value_or(QString()),
            .source = source ? fromWire<MovementSource>(*source) : std::nullopt,
            .search = rows.search,
            .ofEveryBranch = seesEveryBranch(reports_.host())};
}

// Has three ways to go on from `last`: a row of this till's own is followed by more of those, a
// server row without a cursor ends the list, and one with a cursor asks the server for what comes
// behind it. `wanted` is taken by value because the coroutine still needs it after waiting.
Task<std::vector<MovementRow>> MovementsPage::rowsBehind(const MovementRow* last, MovementsWanted wanted) {
    if (last && last->own) co_return ownMovementRows(reports_.host(), wanted, last);
    if (last && last->cursor.isEmpty()) co_return std::vector<MovementRow>();
    // Another key may follow.
    if (!last && !wanted.search.isEmpty()) co_await pause(300ms);
    const ReportRequest request = movementsRequest(wanted, last ? last->cursor : QString());
    // Stands in for the reading when patience runs out, so a late answer is handled like a failed
    // one.
    const ReportReading late{ReportReading::State::failed, {}};
    // Only a first page announces itself, and only if it takes longer than 300 ms; `showSource()`
    // cancels the alarm.
    if (!last) reading_.set(300ms, [this] { source_->setText(u"Уншиж байна…"_s); });
    const ReportReading reading =
        co_await withLimit(reports_.answers().read(request), reports_.answers().patience(), late);
    if (reading.answer) {
        showSource(request, reading);
        co_return movementRowsOf(reports_.host(), *reading.answer, wanted);
    }
    // What shows already would be mixed with this till's own.
    if (last) throw Failure(FailureKind::network, u"read on"_s, u"the server's movements"_s);
    // From here on the list consists of this till's own rows, and the source line has to say so.
    showSource(request, reading);
    // The line comes back.
    if (reading.state != ReportReading::State::hasNoServer) again_.set(30s, [this] { refresh_.ask(); });
    co_return ownMovementRows(reports_.host(), wanted, nullptr);
}

void MovementsPage::showSource(const ReportRequest& request, const ReportReading& reading) {
    // Comes first, or the pending alarm could write its text over the source.
    reading_.cancel();
    source_->setText(sourceOf(reports_.host(), request, reading));
}

// Hands on the full movement where the row carries one. Otherwise it builds one from the row, with
// zero for an unknown change and a default instant for an unknown time.
Task<> MovementsPage::open(const MovementRow* row) {
    if (!row) co_return;
    // The server's list tells what shows, and no more.
    const StockMovement told{.id = row->id,
                             .itemId = row->itemId,
                             .storageId = row->storage,
                             .delta = row->change.value_or(Thousandths()),
                             .reason = row->reason,
                             .occurredAt = row->at.value_or(Instant()),
                             .actorLabel = row->actor};
    co_await open_(this, row->own.value_or(told));
}

}  // namespace zeq
