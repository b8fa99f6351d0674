/*
 * Offers the people, days and half hours for a draft and writes the choice into it. show()
 * rebuilds the tiles from the facts and hands each group a new handler that holds the ids or
 * starts of just those tiles, so a place in the row leads to the right value. Choosing a day
 * clears the start, and the two nudge buttons move a chosen start by a quarter of an hour.
 */
#include "app/bookings/ui/draft_times.h"

#include <algorithm>

#include "app/bookings/ui/choice_tiles.h"
#include "app/core/day_text.h"
#include "app/core/text.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/label.h"
#include "app/kit/pickers/date_pickers.h"

namespace zeq {

namespace {

// The farthest day the date picker offers, counted from today.
constexpr int mostDaysAhead = 365;

KitButton* nudgeButton(const QString& key, const QString& label) {
    auto* button = new KitButton(key, label, KitButtonTone::secondary);
    button->setSmallText(true);
    button->setCompact(true);
    return button;
}

}  // namespace

DraftTimes::DraftTimes(ShownDraft& draft, QWidget* parent)
    : QWidget(parent),
      draft_(draft),
      people_(new ChoiceTiles(u"booking-new-people"_s, 128)),
      days_(new ChoiceTiles(u"booking-new-days"_s, 128)),
      note_(noteText({}, u"booking-new-slots-note"_s)),
      earlier_(nudgeButton(u"booking-new-slot-earlier"_s, u"−15 мин"_s)),
      later_(nudgeButton(u"booking-new-slot-later"_s, u"+15 мин"_s)),
      picking_(this) {
    auto* all = column(this);
    all->gap(10).add(people_).add(days_);
    // showSlots() finds a line by the number of its day part, so namesOf must give the parts in
    // the order of their values.
    for (const auto& part : namesOf<DayPart>()) {
        auto* tiles = new ChoiceTiles(u"booking-new-part-"_s + QString::fromUtf16(part.wire), 64);
        auto* label = new Label(labelOf(part.value), {.size = 13, .colour = &SurfaceTheme::inkMuted});
        parts_.push_back({tiles, holder(&column()->gap(4).add(label).add(tiles))});
        all->add(parts_.back().line);
    }
    all->add(&row()->gap(8).add(note_, 1).add(earlier_).add(later_));
}

void DraftTimes::show(const DraftFacts& facts, const std::vector<BookingResource>& resources) {
    showPeople(facts, resources);
    showDays(facts.day);
    showSlots(facts);
    note_->setText(facts.timesNote);
    // Gives an empty Work when nothing is chosen or the moved start is not free. With 10:00
    // chosen, the earlier button works only if 09:45 is free, and it sets exactly that start.
    const auto nudge = [&](milliseconds way) {
        if (!facts.chosen || !facts.isFreeAt(facts.chosen->start + way)) return Work();
        return Work(
            [this, start = facts.chosen->start + way] { draft_.set(&AppointmentDraft::start, start); });
    };
    earlier_->whenPressed(nudge(-15min));
    later_->whenPressed(nudge(15min));
}

void DraftTimes::showPeople(const DraftFacts& facts, const std::vector<BookingResource>& resources) {
    const QString chosen = facts.wish.resourceId;
    std::vector<ChoiceTile> tiles{
        {.key = u"booking-new-resource-any"_s, .title = u"Хэн ч болно"_s, .isSelected = chosen.isEmpty()}};
    // Runs beside the tiles: the empty id at place 0 stands for anybody. An inactive resource is
    // left out of both lists, so if the second of three is inactive, place 2 means the third.
    QStringList ids{QString()};
    for (const BookingResource& resource : resources) {
        if (!resource.active) continue;
        // With no service chosen yet this holds for everybody, so each active resource can be
        // picked.
        const bool doesAll = std::ranges::all_of(
            facts.wish.services, [&](const Product& service) { return resource.doesService(service.id); });
        tiles.push_back({.key = u"booking-new-resource-"_s + resource.id,
                         .title = resource.name,
                         .isSelected = chosen == resource.id,
                         .isEnabled = doesAll});
        ids << resource.id;
    }
    people_->setTiles(std::move(tiles));
    people_->whenChosen([this, ids](int place) { draft_.set(&AppointmentDraft::resourceId, ids[place]); });
}

void DraftTimes::showDays(QDate day) {
    const QDate today = zeq::today(), tomorrow = today.addDays(1);
    // A day before today is not counted as another day, so it leaves all three tiles unselected.
    const bool isOther = day > tomorrow;
    const QString other = isOther ? shortWeekdayText(day) + day.toString(u" MM/dd"_s) : u"Бусад өдөр…"_s;
    days_->setTiles(
        {{.key = u"booking-new-day-today"_s, .title = u"Өнөөдөр"_s, .isSelected = day == today},
         {.key = u"booking-new-day-tomorrow"_s, .title = u"Маргааш"_s, .isSelected = day == tomorrow},
         {.key = u"booking-new-day-other"_s, .title = other, .isSelected = isOther}});
    // The handler keeps the today for which the tiles were made. A press just after midnight still
    // means the date that was shown.
    days_->whenChosen([this, today, day](int place) {
        // The place is also the number of days from today: 0 for today, 1 for tomorrow.
        if (place < 2) return chooseDay(today.addDays(place));
        picking_.run([this, day] { return pickOtherDay(day); }, u"pick a day"_s);
    });
}

void DraftTimes::showSlots(const DraftFacts& facts) {
    const std::vector<SlotBucket> buckets = slotBuckets(facts.times);
    for (const auto& part : namesOf<DayPart>()) {
        std::vector<ChoiceTile> tiles;
        std::vector<Instant> starts;
        for (const SlotBucket& bucket : buckets) {
            if (bucket.part() != part.value) continue;
            // A nudged start lies inside its half hour: 10:15 marks the 10:00 tile. The tile then
            // reads 10:15, while its key stays with the half hour.
            const bool isChosen = facts.chosen && halfHourFloor(facts.chosen->start) == bucket.halfHour;
            // A bucket without a slot lends its half hour for the title only, as its tile is
            // disabled. The entry is still needed to keep starts in step with the tiles.
            starts.push_back(bucket.slot ? bucket.slot->start : bucket.halfHour);
            tiles.push_back({.key = u"booking-new-slot-"_s + clockText(bucket.halfHour).remove(u':'),
                             .title = clockText(isChosen ? facts.chosen->start : starts.back()),
                             .isSelected = isChosen,
                             .isEnabled = bucket.slot.has_value()});
        }
        const auto& [place, line] = parts_[size_t(part.value)];
        // A part of the day without any half hours goes together with its label.
        setShown(line, !tiles.empty());
        place->setTiles(std::move(tiles));
        place->whenChosen(
            [this, starts](int index) { draft_.set(&AppointmentDraft::start, starts[size_t(index)]); });
    }
}

void DraftTimes::chooseDay(QDate day) {
    // The start is a point in time on the day before the change, so it cannot be kept for the new
    // one.
    draft_.change([day](AppointmentDraft& draft) {
        draft.day = day;
        draft.start.reset();
    });
}

Task<> DraftTimes::pickOtherDay(QDate day) {
    const DatePrompt prompt{.title = u"Бусад өдөр…"_s,
                            .bounds = {.first = today(), .last = today().addDays(mostDaysAhead)}};
    const auto picked = co_await pickDate(this, day, prompt);
    // If the prompt ends without a date, the draft keeps both its day and its start.
    if (picked) chooseDay(*picked);
}

}  // namespace zeq
