/*
 * Builds a calendar from a month title, quick ranges, a grid of days and two buttons, and keeps
 * the choice until it is handed over. A tap or a quick range changes `choice_`, a turn of the
 * month changes `month_`, and each then calls `refresh`, which brings the widgets in line with
 * both. The save button passes the range to `picked`; cancelling calls `cancelled` without it.
 */
#include "app/kit/pickers/calendar_panel.h"

#include <QKeyEvent>

#include "app/core/literals.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/narrow.h"
#include "app/kit/pickers/month_calendar.h"

namespace zeq {

namespace {

constexpr double inset = 24;

Label* centred(const QString& key, TextRole role) {
    auto* label = new Label({}, std::move(role), {.alignment = Qt::AlignCenter, .fit = TextFit::shrink});
    label->setObjectName(key);
    return label;
}

}  // namespace

CalendarPanel::CalendarPanel(CalendarChoice choice, QDate today, Calls calls, QWidget* parent)
    : QWidget(parent),
      choice_(std::move(choice)),
      typed_(calls.typed),
      today_(today),
      month_(firstOfMonth(choice_.start)),
      quick_(quickDateRanges(today, choice_)),
      previous_(monthButton(-1, KitIconButtonStyle::raised, 40)),
      next_(monthButton(1, KitIconButtonStyle::raised, 40)),
      title_(centred(u"calendar-month"_s,
                     {.size = 22, .weight = TextWeight::heavy, .tabular = true, .lineHeight = 1.3})),
      caption_(centred(
          u"calendar-chosen"_s,
          {.size = 13, .weight = TextWeight::strong, .colour = &AppColors::accentText, .tabular = true})),
      grid_(new MonthGrid(MonthLook::sheet)),
      save_(new KitButton(u"calendar-save"_s, u"Сонгох"_s)) {
    setObjectName(u"calendar-window"_s);
    grid_->whenChosen([this](QDate day) {
        choice_.tap(day);
        refresh();
    });
    // By keys the last choice is the answer, too.
    grid_->whenSubmitted([this] {
        // A range that still waits for its second tap has no end, so submitting by key doesn't
        // hand it over.
        if (choice_.end) save_->press();
    });
    grid_->setAutofocus(true);
    // When the keyboard's day leaves the shown month, the panel follows to that day's month.
    grid_->whenLeft([this](QDate day) { turnTo(firstOfMonth(day)); });
    auto* all = column(this);
    all->insets(inset).add(head());
    addQuickRanges(all);
    all->space(14).add(new WeekdayRow).space(6).add(grid_).space(18).add(buttons(calls));
    refresh();
}

double CalendarPanel::widthIn(const Look& look) {
    // The quick choices above the days grow with the texts.
    return std::max(MonthGrid::widthIn(look, MonthLook::sheet), 300 * look.textScale) + 2 * inset;
}

void CalendarPanel::resizeEvent(QResizeEvent*) {
    const Look& look = lookOf(this);
    // At text scale 1 this is 400, unless the grid needs more. At 2 the first figure stops at 560,
    // but the quick choices ask for 600 + 48 = 648, which wins.
    keepNarrow(this, std::max(400 * std::min(look.textScale, 1.4), widthIn(look)));
}

void CalendarPanel::keyPressEvent(QKeyEvent* event) {
    const bool isDigit = event->text().size() == 1 && event->text().front().isDigit();
    // Without a listener a digit takes the ordinary way of a key event.
    if (isDigit && typed_) return typed_(event->text());
    QWidget::keyPressEvent(event);
}

QLayout* CalendarPanel::head() {
    auto* texts = column();
    texts->gap(2).add(title_).add(caption_);
    auto* head = row();
    head->gap(8).add(previous_, 0, Qt::AlignVCenter).add(texts, 1);
    head->add(next_, 0, Qt::AlignVCenter);
    return head;
}

void CalendarPanel::addQuickRanges(Box* all) {
    // `quickChoice_` then stays null, which `refresh` has to check.
    if (quick_.empty()) return;
    std::vector<ChoiceOption> options;
    for (size_t i = 0; i < quick_.size(); ++i)
        options.push_back({u"calendar-quick-"_s + QString::number(i), quick_[i].text});
    quickChoice_ = new KitSegmentedChoice(u"calendar-quick"_s);
    quickChoice_->setOptions(std::move(options));
    quickChoice_->whenChosen([this](int place) {
        const DateRange range = quick_[static_cast<size_t>(place)].range;
        choice_.start = range.start;
        choice_.end = range.end;
        // The month of the range's end is shown: on 3 May, seven days run from 27 April, and the
        // grid shows May.
        month_ = firstOfMonth(range.end);
        refresh();
    });
    all->space(16).add(scrollingChoice(quickChoice_), 0, Qt::AlignHCenter);
}

QLayout* CalendarPanel::buttons(const Calls& calls) {
    auto* cancel = new KitButton(u"calendar-cancel"_s, u"Болих"_s, KitButtonTone::secondary);
    cancel->whenPressed(calls.cancelled);
    // `calls` is gone once the constructor ends, so `picked` is copied. The range is read at the
    // press, not now.
    save_->whenPressed([this, picked = calls.picked] { picked(choice_.range()); });
    auto* buttons = row();
    buttons->gap(8).add(cancel, 1).add(save_, 1);
    return buttons;
}

// Leaves the choice alone, so turning pages doesn't lose it.
void CalendarPanel::turnTo(QDate month) {
    month_ = month;
    refresh();
}

void CalendarPanel::refresh() {
    title_->setText(month_.toString(u"yyyy оны M-р сар"_s));
    caption_->setText(choice_.caption());
    const auto turn = [this](QDate month) { turnTo(month); };
    followMonth(previous_, -1, month_, choice_.bounds, turn);
    followMonth(next_, 1, month_, choice_.bounds, turn);
    // A range that waits for its second tap is marked as a single day here.
    grid_->setDays({.month = month_, .today = today_, .chosen = choice_.range(), .bounds = choice_.bounds});
    save_->setEnabled(choice_.isAllowed());
    if (!quickChoice_) return;
    // Without the check of `end`, a range that has only begun today would equal "Өнөөдөр" and mark
    // it as selected.
    const auto same = std::ranges::find_if(
        quick_, [this](const QuickRange& quick) { return choice_.end && quick.range == choice_.range(); });
    quickChoice_->setSelected(same == quick_.end() ? -1 : static_cast<int>(same - quick_.begin()));
}

}  // namespace zeq
