#pragma once

#include <QWidget>
#include <functional>

#include "app/kitchen/routes_form.h"

namespace zeq {

class Box;
class KitDropdownField;
class Label;

/// A category or a product, and the station that makes it.
class StationRow : public QWidget {
    Q_OBJECT
  public:
    /// `nameKey` is the name's, `stationKey` the choice's.
    StationRow(const QString& nameKey, const QString& stationKey);

    void setName(const QString& name, int depth = 1);
    /// `none`: what stands first, for no station of its own; empty: one has to be chosen.
    void setStations(const std::vector<StationChoice>& stations, const QString& chosen, const QString& none);
    /// Empty: no station of its own.
    void whenChosen(std::function<void(const QString& station)> call) { chosen_ = std::move(call); }
    void setRemove(const QString& key, std::function<void()> remove);

  private:
    Box* line_;
    Box* indent_;
    Label* name_;
    KitDropdownField* station_;
    QStringList names_;
    std::function<void(const QString&)> chosen_;
};

}  // namespace zeq
