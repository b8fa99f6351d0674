#include "app/tables/ui/refused_reservations.h"

#include "app/core/literals.h"
#include "app/kit/overlays/notices.h"

namespace zeq {

RefusedReservationNotices::RefusedReservationNotices(TablesModule& tables, QWidget* screen)
    : QObject(screen), tables_(tables), screen_(screen), refresh_(nullptr, [this] { tell(); }) {
    refresh_.watch(tables.reservations().refused());
    refresh_.ask();
}

void RefusedReservationNotices::tell() {
    for (const RefusedReservation& refused : *tables_.reservations().refused()) {
        if (told_.contains(refused.operationId)) continue;
        told_ << refused.operationId;
        showNotice(
            screen_, refused.text,
            {.isError = true, .persistent = true, .key = u"reservation-refused-"_s + refused.operationId});
    }
}

}  // namespace zeq
