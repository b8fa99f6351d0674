/*
 * Loads this PC's settings from their files once, at construction, and from then on answers most
 * of them from memory. Each setter changes both the memory and the file, and the order of the two
 * decides what a failed write leaves behind. Settings that must be kept write first and let the
 * Failure through; those of mere convenience go through tryWrite, which reports it and carries on.
 */
#include "app/core/device_settings.h"

#include <QStringList>

#include "app/core/literals.h"

namespace zeq {

namespace {

constexpr int defaultLockMinutes = 5;
constexpr int longestLockMinutes = 240;

// Anything but a JSON object, a missing file included, counts as an object without members.
Json objectIn(const DeviceFile& file) {
    const auto content = file.readJson();
    return content && content->is_object() ? *content : Json::object();
}

int readLockMinutes(const DeviceFile& file) {
    const Json content = objectIn(file);
    const auto minutes = content.find("minutes");
    if (minutes == content.end() || !minutes->is_number_integer()) return defaultLockMinutes;
    const qint64 value = minutes->get<qint64>();
    // A value out of range isn't clamped here: 241 gives 5, and so does -1, while 0 is kept.
    return value < 0 || value > longestLockMinutes ? defaultLockMinutes : int(value);
}

std::optional<bool> readFlag(const DeviceFile& file, const char* key) {
    // Fields only points to the object, so the flag has to be read while the temporary still
    // lives, within this one expression.
    return Fields(objectIn(file), {}, Fields::lenient).optionalFlag(key);
}

std::set<QString> readShopPlaces(const DeviceFile& file) {
    std::set<QString> places;
    const auto content = file.readJson();
    if (!content || !content->is_array()) return places;
    for (const Json& place : *content) {
        if (place.is_string()) places.insert(place.get<QString>());
    }
    return places;
}

template <class Write>
void tryWrite(Write write) {
    try {
        write();
    } catch (const Failure&) {
        reportFailure(std::current_exception(), u"keep a setting"_s);
    }
}

}  // namespace

// Members are built in the order of their declaration: the files must stay declared before the
// values that are read from them.
DeviceSettings::DeviceSettings(const QString& folder)
    : folder_(folder),
      idleLockFile_(folder + u"/zeq_idle_lock.json"_s),
      registerViewFile_(folder + u"/zeq_register_view.json"_s),
      tableTotalsFile_(folder + u"/zeq_table_totals.json"_s),
      shopNameFile_(folder + u"/zeq_shop_name.txt"_s),
      lastPersonFile_(folder + u"/zeq_last_person.txt"_s),
      shopPlaceFile_(folder + u"/zeq_shop_place.json"_s),
      idleLockMinutes_(readLockMinutes(idleLockFile_)),
      registerItemsHidden_(readFlag(registerViewFile_, "itemsHidden")),
      orderInOneColumn_(readFlag(registerViewFile_, "orderInOneColumn").value_or(false)),
      shopName_(shopNameFile_.readText()),
      shopPlaces_(readShopPlaces(shopPlaceFile_)) {}

void DeviceSettings::setIdleLockMinutes(int minutes) {
    const int value = std::clamp(minutes, 0, longestLockMinutes);
    // The write comes first: when it throws, the watchers and the value stay as they were. 300 is
    // kept as 240, and -5 as 0.
    idleLockFile_.writeJson({{"minutes", value}});
    idleLockMinutes_.set(value);
}

void DeviceSettings::setRegisterItemsHidden(bool hidden) {
    registerItemsHidden_.set(hidden);
    keepRegisterView();
}

void DeviceSettings::setOrderInOneColumn(bool inOneColumn) {
    orderInOneColumn_.set(inOneColumn);
    keepRegisterView();
}

// Both choices share one file, so each change writes both again. A choice never made is left out
// and reads back as none; one column is written only when true, since its absence reads as false.
void DeviceSettings::keepRegisterView() {
    Json view = Json::object();
    if (*registerItemsHidden_) view["itemsHidden"] = **registerItemsHidden_;
    if (*orderInOneColumn_) view["orderInOneColumn"] = true;
    tryWrite([&] { registerViewFile_.writeJson(view); });
}

void DeviceSettings::setShopName(const QString& name) {
    shopNameFile_.write(name.toUtf8());
    // readText trims as well, so the name is the same after a restart.
    shopName_.set(name.trimmed());
}

void DeviceSettings::setLastPerson(const QString& person) {
    tryWrite([&] { lastPersonFile_.write(person.toUtf8()); });
}

void DeviceSettings::addShopPlace(const QString& place) {
    shopPlaces_.insert(place);
    tryWrite([&] {
        // The file is read again, so places that it gained since the start aren't lost.
        std::set<QString> places = readShopPlaces(shopPlaceFile_);
        places.insert(place);
        shopPlaceFile_.writeJson(places);
    });
}

}  // namespace zeq
