/*
 * Pairs a name with a dropdown of stations and reports the choice by station name. names_ runs
 * parallel to the dropdown's options, so that the chosen place leads back to the plain name;
 * setStations fills both together. A callback must be set through whenChosen before a choice is
 * made, as calling an empty std::function throws.
 */
#include "app/kitchen/ui/station_row.h"

#include "app/core/literals.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/fields/select_field.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/label.h"

namespace zeq {

static const QString absent = u" · Энэ кассанд принтер алга"_s;

StationRow::StationRow(const QString& nameKey, const QString& stationKey)
    : line_(row(this)),
      indent_(row()),
      name_(new Label({}, {.size = 15}, {.alignment = Qt::AlignVCenter, .lines = 2})),
      station_(filterSelect(stationKey, u"Цэг"_s)) {
    name_->setObjectName(nameKey);
    indent_->add(name_, 1);
    line_->gap(12).add(indent_, 1).add(station_, 1);
    station_->whenChosen([this](int place) { chosen_(names_[place]); });
}

void StationRow::setName(const QString& name, int depth) {
    name_->setText(name);
    name_->setRole({.size = 15, .weight = depth == 1 ? TextWeight::heavy : TextWeight::regular});
    // Depth starts at 1: 1 gives no indent, 3 gives 48.
    indent_->insets(24 * (depth - 1), 0, 0, 0);
}

void StationRow::setStations(const std::vector<StationChoice>& stations, const QString& chosen,
                             const QString& none) {
    std::vector<PopupRow> options;
    names_.clear();
    if (!none.isEmpty()) {
        names_ << QString();
        options.push_back({.key = station_->objectName() + u"-none"_s, .text = none});
    }
    for (const StationChoice& station : stations) {
        // The bare name is kept for the callback; the remark about a lacking printer goes only
        // into the option's text.
        names_ << station.name;
        options.push_back({.key = station_->objectName() + u'-' + station.name,
                           .text = station.hasPrinter ? station.name : station.name + absent});
    }
    const int place = placeOf(stations, chosen);
    station_->setOptions(std::move(options));
    // The option for no station takes place 0 and moves the others on by one: the station at 2 is
    // option 3.
    station_->setSelected(none.isEmpty() ? place : place + 1);
}

// Each call adds another button, so it is meant to be called once per row.
void StationRow::setRemove(const QString& key, std::function<void()> remove) {
    auto* button = iconOnlyButton(key, KitIconName::trash, u"Хасах"_s);
    button->whenPressed(std::move(remove));
    line_->add(button);
}

}  // namespace zeq
