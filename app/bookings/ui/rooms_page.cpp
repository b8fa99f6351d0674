/*
 * Shows the rooms among the bookable resources as a searchable list and opens the room editor from
 * it. The constructor describes the list and hands it over; after that refresh() supplies the
 * rows. It runs once during construction and again through refresh_ when the resources, the
 * signed-in staff member or the current branch change.
 */
#include "app/bookings/ui/rooms_page.h"

#include "app/admin/branch.h"
#include "app/bookings/ui/booking_calendar.h"
#include "app/bookings/ui/room_editor.h"
#include "app/core/literals.h"
#include "app/kit/layout/box.h"
#include "app/kit/tables/record_list_page.h"
#include "app/server/staff_access.h"

namespace zeq {

namespace {

std::vector<ListColumn> columns() {
    return {{.key = u"name"_s,
             .label = u"Өрөөний нэр"_s,
             .cell =
                 [](const BookingResource& room) {
                     return TextCell{.text = room.name, .dot = parseHexColor(room.color)};
                 }},
            {.key = u"services"_s,
             .label = u"Үйлчилгээ"_s,
             .cell =
                 [](const BookingResource& room) {
                     // No service ids means the room takes every service, so it reads as all of
                     // them and not as zero; three ids read "3 үйлчилгээ".
                     return TextCell{room.serviceIds.isEmpty()
                                         ? u"Бүгд"_s
                                         : u"%1 үйлчилгээ"_s.arg(room.serviceIds.size())};
                 },
             .giveWay = 2},
            {.key = u"order"_s,
             .label = u"Дараалал"_s,
             .cell = [](const BookingResource& room) { return TextCell{QString::number(room.sort)}; },
             .number = [](const BookingResource& room) { return std::optional<double>(room.sort); }},
            ListColumn::active([](const BookingResource& room) { return room.active; }, 1)};
}

}  // namespace

RoomsPage::RoomsPage(BookingsModule& bookings, const Host& host, QWidget* parent)
    : QWidget(parent), bookings_(bookings), host_(host), refresh_(this, [this] { refresh(); }) {
    RecordList list{.name = u"resources"_s, .columns = columns()};
    list.rowKey = [](const BookingResource& room) { return room.id; };
    list.searchTexts = [](const BookingResource& room) { return QStringList{room.name}; };
    // A null room is the button for a new one, which editRoom() knows by an empty optional. An
    // existing room is handed on as a copy.
    list.open = [this](const BookingResource* room) {
        return editRoom(this, bookings_, host_, room ? std::optional(*room) : std::nullopt);
    };
    list.newLabel = u"Өрөө нэмэх"_s;
    list.intro = u"Өрөө бүр өдрийн хуваарьт багана болно. Ажилтныг Ажилтнууд хэсгээс нэмнэ."_s;
    list.emptyText = u"Өрөө алга"_s;
    list.emptyIcon = KitIconName::booking;
    // The list has to exist before the refresh() at the end, which writes into it.
    list_ = new RecordListPage(std::move(list));
    column(this)->add(list_, 1);
    refresh_.watch(bookings.resources());
    refresh_.watch(host.answer(SignedInStaffQuery{}));
    refresh_.watch(host.answer(CurrentBranchQuery{}));
    refresh();
}

// Resources of other kinds share the same store and are left out here.
void RoomsPage::refresh() {
    std::vector<BookingResource> rooms;
    for (const BookingResource& resource : *bookings_.resources()) {
        if (resource.kind == ResourceKind::room) rooms.push_back(resource);
    }
    list_->setRows(std::move(rooms), bookings_.resources().error());
    // Asked on each refresh, because the right to add depends on who is signed in and in which
    // branch.
    list_->setNewBlocked(permissionRefusal(host_, Permission::locationsWrite).value_or(QString()));
}

}  // namespace zeq
