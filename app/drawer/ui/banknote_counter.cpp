/*
 * Lists one row for each banknote and turns stepper taps and typed digits into reports of a new
 * count. A new count goes through change() to the owner's callback, and the rows show it only once
 * the owner hands the counts back by setCounts(). Typing runs as a chain of prompts from
 * countOf(), and lit_ remembers where the chain stands, so that the focus can follow it.
 */
#include "app/drawer/ui/banknote_counter.h"

#include <QKeyEvent>
#include <algorithm>

#include "app/core/text.h"
#include "app/drawer/ui/cash_count_row.h"

namespace zeq {

namespace {

constexpr qint64 mostNotes = 99'999;

/// Notes of one magnitude share a colour.
ColourKey colourOf(qint64 note) {
    // The tests run from large to small and the first that fits decides: 20'000 gives 4, 5'000
    // gives 0, 500 gives 2 and 50 gives 1.
    return ColourKey(note >= 10'000 ? 4 : note >= 1'000 ? 0 : note >= 100 ? 2 : 1);
}

}  // namespace

BanknoteCounter::BanknoteCounter(const QString& prefix, QWidget* parent) : QWidget(parent) {
    setObjectName(prefix);
    auto* all = column(this);
    for (const qint64 note : banknotes()) {
        auto* row =
            new CashCountRow(u"%1-%2-row"_s.arg(prefix).arg(note), groupedDigits(note), colourOf(note));
        row->whenPressed([this, note] { return typeCounts(note); });
        rows_[note] = row;
        all->add(row, 1);
    }
    // Whoever counts by keys begins with the largest.
    setFocusProxy(rows_.at(banknotes().front()));
    setCounts({});
}

void BanknoteCounter::setCounts(const NoteCounts& counts) {
    counts_ = counts;
    for (const CashNoteCount& each : noteCountsOf(counts)) {
        CashCountRow* row = rows_.at(each.note);
        // Holds the count as it was at this call: with 3 notes the steps report 4 and 2 until the
        // counts are set again.
        const auto step = [this, each](qint64 by) {
            return [=, this] { change(each.note, each.count + by); };
        };
        KitStepper::Steps steps{.more = step(1), .value = [row] { row->press(); }};
        // At 0 there is no step down.
        if (each.count > 0) steps.less = step(-1);
        row->set(int(each.count), formatMoney(Tugriks(each.note * each.count)), std::move(steps));
    }
}

void BanknoteCounter::light(qint64 note) {
    lit_ = note;
    for (const auto& [face, row] : rows_)
        row->setHighlighted(face == note);
}

void BanknoteCounter::change(qint64 note, qint64 count) {
    light(note);
    // Only reports; counts_ changes in setCounts(). A count of -1 becomes 0, and 120'000 becomes
    // 99'999.
    if (changed_) changed_(note, std::clamp<qint64>(count, 0, mostNotes));
}

NumberPrompt BanknoteCounter::countOf(qint64 note) {
    const qint64 count = counts_[note];
    light(note);
    return {.title = groupedDigits(note) + u" ₮ дэвсгэрт"_s,
            .initial = count ? QString::number(count) : QString(),
            // From all others the counter itself leads on.
            .isInForm = note == banknotes().back(),
            .unit = u"ш"_s,
            .icon = KitIconName::cash,
            .next = [this, note](const QString& typed) -> std::optional<NumberPrompt> {
                // Empty text reads as 0, so clearing the field clears the count.
                change(note, typed.toLongLong());
                const auto& notes = banknotes();
                const auto next = std::ranges::find(notes, note) + 1;
                // After the last note there is no further prompt, and the chain ends.
                if (next == notes.end()) return {};
                if (counts_[*next] == 0) return countOf(*next);
                light(*next);
                return {};
            }};
}

void BanknoteCounter::keyPressEvent(QKeyEvent* event) {
    const auto row = std::ranges::find_if(rows_, [](const auto& each) { return each.second->hasFocus(); });
    const auto open = [&] { row->second->press(); };
    // open uses row, so the test for a focused row has to come first.
    if (row == rows_.end() || !typeIntoPad(this, *event, open)) QWidget::keyPressEvent(event);
}

Task<> BanknoteCounter::typeCounts(qint64 first) {
    co_await promptText(this, countOf(first));
    // The next number is for the row that is lit, whatever was pressed before.
    rows_.at(lit_)->setFocus(Qt::OtherFocusReason);
}

}  // namespace zeq
