#pragma once

#include <QString>
#include <map>
#include <optional>
#include <set>

#include "app/core/device_file.h"
#include "app/core/host.h"
#include "app/core/observable.h"

namespace zeq {

/// The small settings that this PC keeps for itself, each in a file of its own in the till's data folder. A
/// damaged or missing file reads as the default. What only makes work easier (the register's view,
/// the last person, the shop's place) holds for this run when it can't be written; the other settings keep
/// their old value and the write throws.
class DeviceSettings {
  public:
    explicit DeviceSettings(const QString& folder);

    /// For what keeps files of its own beside them.
    const QString& folder() const { return folder_; }

    /// 0: the till never locks itself.
    const Observable<int>& idleLockMinutes() const { return idleLockMinutes_; }
    void setIdleLockMinutes(int minutes);

    /// Whether the register hides its list of items; none: never chosen.
    const Observable<std::optional<bool>>& registerItemsHidden() const { return registerItemsHidden_; }
    void setRegisterItemsHidden(bool hidden);
    /// Whether the order stands in one column, with its quantities typed in place.
    const Observable<bool>& orderInOneColumn() const { return orderInOneColumn_; }
    void setOrderInOneColumn(bool inOneColumn);

    /// Which totals stand under the columns of tables; the tables' own store keeps it.
    const DeviceFile& tableTotalsFile() const { return tableTotalsFile_; }

    const Observable<QString>& shopName() const { return shopName_; }
    void setShopName(const QString& name);

    /// Who signed in last; empty: nobody yet.
    QString lastPerson() const { return lastPersonFile_.readText(); }
    void setLastPerson(const QString& person);

    /// Whether somebody has confirmed that this place is the shop.
    bool isShopPlace(const QString& place) const { return shopPlaces_.contains(place); }
    void addShopPlace(const QString& place);

  private:
    void keepRegisterView();

    QString folder_;
    DeviceFile idleLockFile_, registerViewFile_, tableTotalsFile_, shopNameFile_, lastPersonFile_,
        shopPlaceFile_;
    Observable<int> idleLockMinutes_;
    Observable<std::optional<bool>> registerItemsHidden_;
    Observable<bool> orderInOneColumn_;
    Observable<QString> shopName_;
    std::set<QString> shopPlaces_;
};

struct DeviceSettingsQuery : HostQuery<DeviceSettings&> {};

}  // namespace zeq
