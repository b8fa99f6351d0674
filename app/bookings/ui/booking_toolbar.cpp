/*
 * Shows the day, the view and the two filters above the calendar, and reports what is pressed. It
 * doesn't change the choice itself: a press goes out through actions_, and showChoice() brings the
 * choice to show. The menus report only a place, so the lists of ids are filled together with them
 * to turn a place back into an id.
 */
#include "app/bookings/ui/booking_toolbar.h"

#include "app/core/day_text.h"
#include "app/core/literals.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/choices/segmented_choice.h"
#include "app/kit/fields/select_field.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/wrap.h"
#include "app/kit/pickers/date_pickers.h"

namespace zeq {

namespace {

/// The menu of a filter: everything, then each one. Gives the ids in its order.
template <class List>
QStringList fillFilter(KitDropdownField* field, const QString& all, const List& list, const QString& chosen) {
    const QString key = field->objectName() + u'-';
    std::vector<PopupRow> rows{{.key = key + u"all"_s, .text = all}};
    // The empty id stands for the row of everything at place 0, so that ids and rows match place
    // by place.
    QStringList ids{QString()};
    for (const auto& each : list) {
        rows.push_back({.key = key + each.id, .text = each.name});
        ids << each.id;
    }
    field->setOptions(std::move(rows));
    // indexOf() gives -1 for an id that isn't in the list, which becomes 0, the row of everything.
    // An empty id is found at 0 anyway.
    field->setSelected(int(std::max<qsizetype>(ids.indexOf(chosen), 0)));
    field->setMarked(!chosen.isEmpty());
    return ids;
}

}  // namespace

BookingToolbar::BookingToolbar(Actions actions, QWidget* parent)
    : QWidget(parent),
      actions_(std::move(actions)),
      date_(new KitButton(u"booking-date"_s, {}, KitButtonTone::quiet)),
      view_(new KitSegmentedChoice(u"booking-view"_s)),
      resource_(filterSelect(u"booking-filter-resource"_s, u"Ажилтан, өрөө"_s)),
      service_(filterSelect(u"booking-filter-service"_s, u"Үйлчилгээ"_s)) {
    const auto step = [this](const QString& key, KitIconName icon, const QString& tip, int steps) {
        auto* button = iconOnlyButton(key, icon, tip, KitIconButtonStyle::well);
        button->whenPressed([this, steps] { actions_.step(steps); });
        return button;
    };
    date_->setCompact(true);
    date_->whenPressed([this] { return pickDay(); });
    std::vector<ChoiceOption> views;
    for (const auto& name : namesOf<BookingView>())
        views.push_back({u"booking-view-"_s + wireText(name.value), labelOf(name.value)});
    view_->setOptions(std::move(views));
    view_->setCompact(true);
    // A place is cast straight to a view, and showChoice() casts back, so namesOf() must list the
    // values in order from 0.
    view_->whenChosen([this](int place) { actions_.view(BookingView(place)); });
    // The id is looked up at the press, so it comes from the list filled last.
    resource_->whenChosen([this](int place) { actions_.resource(resourceIds_[place]); });
    service_->whenChosen([this](int place) { actions_.service(serviceIds_[place]); });

    auto* day = row();
    day->gap(4)
        .add(step(u"booking-prev-day"_s, KitIconName::chevronLeft, u"Өмнөх"_s, -1))
        .add(date_)
        .add(step(u"booking-next-day"_s, KitIconName::chevronRight, u"Дараах"_s, 1));
    auto* all = new Wrap(10, Qt::AlignLeft, this);
    all->add(holder(day)).add(view_).add(resource_).add(service_);
    // Made before the window has its size, it was measured with other letters.
    whenReshaped(this, [this] { showDay(); });
}

Task<> BookingToolbar::pickDay() {
    // Leaving the picker gives no day, and nothing is reported.
    const auto day = co_await pickDate(this, choice_.day, {.title = u"Өдөр сонгох"_s});
    if (day) actions_.choose(*day);
}

// As wide as the longest text: the arrows beside it stay under the finger, whatever the day is called.
void BookingToolbar::showDay() {
    const std::vector<QDate> week = weekOf(choice_.day);
    // No digit is wider than a nought.
    QStringList texts{u"00/00 – 00/00"_s};
    for (const QDate day : week)
        texts << weekdayText(day) + u", 00/00"_s;
    int widest = 0;
    // The button measures each text itself, so its own font and margins count. These labels are
    // never seen: the real one is set below, before anything can be painted.
    for (const QString& text : texts) {
        date_->setLabel({text});
        widest = std::max(widest, date_->sizeHint().width());
    }
    date_->setMinimumWidth(widest);
    const QString form = u"MM/dd"_s;
    // A week from 3 to 9 March reads 03/03 – 03/09.
    date_->setLabel({choice_.view == BookingView::week
                         ? week.front().toString(form) + u" – "_s + week.back().toString(form)
                         : weekdayMonthDay(choice_.day)});
}

void BookingToolbar::showChoice(const BoardChoice& choice, const BoardFacts& facts) {
    // Kept first, because showDay() reads it, as does pickDay() later.
    choice_ = choice;
    showDay();
    view_->setSelected(int(choice.view));
    resourceIds_ = fillFilter(resource_, u"Бүх ажилтан"_s, facts.resources, facts.resourceId);
    serviceIds_ = fillFilter(service_, u"Бүх үйлчилгээ"_s, facts.services, facts.serviceId);
}

}  // namespace zeq
