/*
 * Shows a lasting error notice for each refused reservation, and takes it down once the refusal
 * leaves the list. tell() runs at each refresh of the watched list.
 */
#include "app/tables/ui/refused_reservations.h"

#include "app/core/literals.h"
#include "app/kit/overlays/layer.h"
#include "app/kit/stage.h"

namespace zeq {

static const QString noticeKey = u"reservation-refused-"_s;

RefusedReservationNotices::RefusedReservationNotices(TablesModule& tables, QWidget* screen)
    : QObject(screen), tables_(tables), screen_(screen), refresh_(nullptr, [this] { tell(); }) {
    refresh_.watch(tables.reservations().refused());
    refresh_.ask();
}

void RefusedReservationNotices::tell() {
    QStringList open;
    for (const RefusedReservation& refused : *tables_.reservations().refused())
        open << refused.operationId;
    if (Stage* stage = Stage::windowOf(screen_)) stage->layer().notices().keepOnly(noticeKey, open);
    for (const RefusedReservation& refused : *tables_.reservations().refused()) {
        // Ids already told are remembered, so a later refresh doesn't raise the same notice again.
        if (told_.contains(refused.operationId)) continue;
        told_ << refused.operationId;
        showNotice(screen_, refused.text,
                   {.isError = true, .persistent = true, .key = noticeKey + refused.operationId});
    }
}

}  // namespace zeq
