/*
 * Builds the view that starts a business day with the cash in the drawer, either typed on a pad or
 * counted by banknote. counts_ decides which of the two holds, and openingCash() reads the amount
 * accordingly. Edits, counts and mode changes lead to refresh(), which redraws the total, the gap
 * to the last close and the controls of the mode. open() asks about a large amount, then has the
 * branch confirmed, and only then opens the day. The initialisers depend on the order of the
 * fields, since makeEntry() needs field_ to exist.
 */
#include "app/drawer/ui/day_open_view.h"

#include "app/core/day_text.h"
#include "app/core/open_page.h"
#include "app/core/text.h"
#include "app/drawer/ui/amount_pad.h"
#include "app/drawer/ui/banknote_counter.h"
#include "app/fiscal/ui/place_dialog.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/cards/list_hero.h"
#include "app/kit/marks/pill.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/overlays/notices.h"

namespace zeq {

// Names the business day of the last close as today, yesterday or a written date. With a close on
// the 8th and today the 10th neither test holds, so weekday, month and day are written out.
static QString lastDayText(const DrawerState& state) {
    if (!state.lastClosedAt) return u"Сүүлд"_s;
    const QDate day = businessDay(*state.lastClosedAt);
    return day == today() ? u"Өнөөдөр"_s : day == today().addDays(-1) ? u"Өчигдөр"_s : weekdayMonthDay(day);
}

DayOpenView::DayOpenView(const DrawerDesk& desk)
    : DrawerView(u"drawer-open-day"_s, desk),
      question_(sectionTitle({})),
      field_(new AmountField(u"drawer-opening-field"_s, {.label = u"Эхний бэлэн"_s, .suffix = u"₮"_s},
                             AmountField::Size::large)),
      entry_(makeEntry()),
      counter_(new BanknoteCounter(u"drawer-open-note"_s)),
      lastDay_(sectionTitle({})),
      lastClose_(makeLastClose()),
      print_(new KitIconButton(u"drawer-print-last"_s, KitIconName::print, u"Хаалтыг хэвлэх"_s,
                               KitIconButtonStyle::raised, 48)),
      mode_(new KitIconButton({}, {}, {}, KitIconButtonStyle::raised, 48)),
      total_(new KitListHero(u"drawer-opening-total"_s, u"Эхний бэлэн"_s)),
      open_(new PanelPrimaryAction(u"drawer-open"_s, u"Өдөр нээх"_s, KitIconName::sun)) {
    // What the last close left is the first guess, so the gap starts at nothing until another
    // amount is entered.
    if (const auto kept = desk.drawer.state()->lastKept) field_->setAmount(*kept);
    field_->setAutofocus(true);
    field_->setHasKeys(true);
    total_->setAction(open_);
    open_->whenPressed([this] { return open(); });
    mode_->whenPressed([this] { switchMode(); });
    print_->whenPressed([this] { return printLastClose(); });
    // This relies on counts_ being set, which holds because refreshMode() shows the counter only
    // then.
    counter_->whenChanged([this](qint64 note, qint64 count) {
        (*counts_)[note] = count;
        refresh();
    });
    connect(field_, &AmountField::amountEdited, this, [this] { refresh(); });
    connect(field_, &KitTextField::submitted, this, [this] { open_->press(); });
    // The tall column has neither question_ nor lastDay_; keptLabel_ inside lastClose_ names the
    // day there as well.
    setPlaces({.left = {{question_}, {entry_, 1}, {counter_, 1}},
               .right = {{lastDay_}, {lastClose_}, {print_}, {nullptr, 1}, {mode_}, {total_}},
               .tall = {{lastClose_}, {print_}, {entry_, 1}, {counter_, 1}, {mode_}, {total_}}});
    refresh();
}

// Free space on both sides centres the block of field and pad. Its stretch of 1000 against 1 gives
// it nearly all the room until the maximum sizes set in refreshMode() stop it, and the rest goes
// to the margins.
QWidget* DayOpenView::makeEntry() {
    auto* block = column();
    pad_ = new AmountPad(field_);
    block->gap(20).stretch(1).add(field_).add(pad_, 1000).stretch(1);
    entryBlock_ = holder(block);
    auto* centred = row();
    centred->stretch(1).add(entryBlock_, 1000).stretch(1);
    return holder(centred);
}

QWidget* DayOpenView::makeLastClose() {
    keptLabel_ = new Label({}, {.size = 16, .weight = TextWeight::strong, .colour = &SurfaceTheme::inkMuted},
                           {.lines = 2});
    kept_ = figureLabel(u"drawer-left-yesterday"_s);
    gap_ = kitBadge({}, Tone::plain, u"drawer-open-gap"_s);
    auto* kept = row();
    kept->gap(12).add(keptLabel_, 1).add(kept_);
    auto* all = column();
    all->gap(10).add(kept).add(valueRow(u"Үлдээснээс зөрүү"_s, gap_));
    return holder(all);
}

Tugriks DayOpenView::openingCash() const {
    return counts_ ? cashOf(noteCountsOf(*counts_)) : field_->amount();
}

// Leaving the count carries its sum into the field. This has to come before reset(), after which
// openingCash() would read the field itself. The other way carries nothing over, as a typed sum
// doesn't tell its notes, so the count starts fresh. Whoever types 50 000, switches, counts 30 000
// and switches back finds 30 000 in the field.
void DayOpenView::switchMode() {
    if (counts_) {
        field_->setAmount(openingCash());
        counts_.reset();
    } else {
        counts_.emplace();
    }
    refresh();
}

void DayOpenView::refresh() {
    const Tugriks amount = openingCash();
    refreshLastClose(amount);
    refreshMode();
    total_->setFigure({.value = formatMoney(amount), .key = u"drawer-opening-amount"_s});
    // A state that could not be read outweighs a missing right. An empty text leaves the button
    // free.
    const bool isUnreadable = !desk().drawer.state().error().isEmpty();
    open_->setBlocked(isUnreadable ? u"Өдрийг уншиж чадсангүй. Програмыг хааж, дахин нээнэ үү."_s
                      : desk().drawer.mayCloseDay() ? QString()
                                                    : u"Өдөр нээх эрхгүй"_s);
}

void DayOpenView::refreshLastClose(Tugriks amount) {
    const DrawerState& state = *desk().drawer.state();
    // Without a kept amount there is nothing to compare with, so the title, the block and the
    // print button hide together and their texts stay as they were.
    const auto kept = state.lastKept;
    setShown(lastDay_, kept.has_value());
    setShown(lastClose_, kept.has_value());
    setShown(print_, kept.has_value());
    if (!kept) return;
    const QString day = lastDayText(state);
    lastDay_->setText(day);
    keptLabel_->setText(day + u" үлдээсэн"_s);
    kept_->setText(formatMoney(*kept));
    // With 50 000 left, an amount of 45 000 gives 5 000 short and 52 000 gives 2 000 over. The
    // word tells the direction, so the smaller sum is taken from the larger and no sign appears.
    if (amount == *kept)
        gap_->setText(u"Зөрүүгүй"_s, Tone::good);
    else if (amount < *kept)
        gap_->setText(formatMoney(*kept - amount) + u" дутуу"_s, Tone::care);
    else
        gap_->setText(formatMoney(amount - *kept) + u" илүү"_s, Tone::care);
}

// Whoever comes back goes on typing.
void DayOpenView::hideEvent(QHideEvent* event) {
    DrawerView::hideEvent(event);
    field_->setAutofocus(true);
}

void DayOpenView::refreshMode() {
    const bool counts = counts_.has_value();
    question_->setText(counts ? u"Дэвсгэртээр тоолох"_s : u"Кассанд хэдэн төгрөг байна?"_s);
    setShown(entry_, !counts);
    setShown(counter_, counts);
    if (counts) counter_->setCounts(*counts_);
    // The button bears the name, label and icon of the mode it leads to, not of the present one.
    mode_->setObjectName(counts ? u"drawer-type-amount"_s : u"drawer-count-by-note"_s);
    mode_->setLabel(counts ? u"Дүнгээр оруулах"_s : u"Дэвсгэртээр тоолох"_s);
    mode_->setIcon(counts ? KitIconName::keypad : KitIconName::cash);
    const Look& look = lookOf(this);
    // The limits hold for panels side by side; a tall layout lifts them with Qt's largest widget
    // size.
    entryBlock_->setMaximumWidth(isTall() ? QWIDGETSIZE_MAX : look.px(440));
    pad_->setMaximumHeight(isTall() ? QWIDGETSIZE_MAX : look.px(pad_->heightOfKeys(keypadKeySize(440))));
}

Task<> DayOpenView::printLastClose() {
    PrintDrawerDayCommand command{{}, desk().drawer.state()->lastClosedId};
    // An empty answer means that it was printed; otherwise it holds the problem.
    const PrintAnswer problem = co_await desk().host.carryOut(std::move(command));
    showNotice(this, problem ? notPrintedText(*problem) : u"Хэвлэлээ"_s, {.isError = problem.has_value()});
}

Task<> DayOpenView::open() {
    // Taken once, before the questions, so the amount that was confirmed is the one that opens the
    // day.
    const Tugriks amount = openingCash();
    const auto kept = desk().drawer.state()->lastKept;
    if (isLargeOpeningCash(amount, kept)) {
        Question question{
            .title = formatMoney(amount) + u" зөв үү?"_s, .confirm = u"Тийм"_s, .cancel = u"Засах"_s};
        if (kept && kept->value >= 1)
            question.message =
                lastDayText(*desk().drawer.state()) + u' ' + formatMoney(*kept) + u" үлдээсэн"_s;
        if (!co_await ask(this, std::move(question))) co_return;
    }
    // Not while the first customer waits to pay. The office may give the till to another branch meanwhile.
    while (const auto place = co_await placeToConfirm(desk().host)) {
        // The day would belong to that branch until it is closed.
        if (!co_await confirmPlace(this, *place))
            co_return showNotice(this, wrongBranchText(), {.isError = true});
        // The loop asks again after this, so a branch that changed while the dialog stood open is
        // confirmed too.
        rememberConfirmedPlace(desk().host, *place);
    }
    // Reached only when no branch is left to confirm; a declined one has returned above without
    // opening the day.
    desk().drawer.openDay(amount);
    // The first customer waits: what is scanned now has to meet the order.
    if (desk().host.answer(OpenMenuRefusalQuery{{}, u"sell"_s}).isEmpty())
        desk().host.write(OpenMenuChange{{}, u"sell"_s});
}

}  // namespace zeq
