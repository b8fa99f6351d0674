/*
 * Shows a hint while the open order has something the kitchen won't hear of: no table is open,
 * counter selling is off and uncookedText has words for the order. refresh() works this out from
 * the host's answers, once at construction and again when a watched answer changes. Otherwise the
 * text is set empty and the action is left as it was.
 */
#include "app/kitchen/ui/take_away_note.h"

#include "app/admin/sale_modes.h"
#include "app/core/literals.h"
#include "app/core/open_page.h"
#include "app/kitchen/kitchen_routes.h"
#include "app/sale/sale.h"
#include "app/server/staff_access.h"
#include "app/tables/tables.h"

namespace zeq {

static const QString waysOfSelling = u"settings.salesChannels"_s;

TakeAwayNote::TakeAwayNote(const Host& host)
    : KitMessageBanner(u"sell-uncooked"_s), host_(host), refresh_(nullptr, [this] { refresh(); }) {
    refresh_.watch(host.answer(CurrentOrderState{}));
    refresh_.watch(host.answer(CurrentTableQuery{}));
    refresh_.watch(host.answer(SaleModeSetupQuery{}));
    refresh_.watch(host.answer(KitchenStationsQuery{}));
    refresh_.watch(host.answer(SignedInStaffQuery{}));
    refresh();
}

void TakeAwayNote::refresh() {
    const bool isUncooked = !*host_.answer(CurrentTableQuery{}) &&
                            !host_.answer(SaleModeSetupQuery{})->has(SaleMode::counter) &&
                            !uncookedText(host_, *host_.answer(CurrentOrderState{})).isEmpty();
    setText(
        isUncooked ? u"Авч явах хоолыг гал тогоонд хэвлэхийн тулд «Дугаар дуудах»-ыг асаана."_s : QString(),
        Tone::plain);
    if (!isUncooked) return;
    const bool mayChange = !permissionRefusal(host_, Permission::locationsWrite) &&
                           host_.answer(OpenMenuRefusalQuery{{}, waysOfSelling}).isEmpty();
    // Both the permission and the menu must let the person in. The empty action replaces a button
    // from an earlier refresh, when the right was still there.
    if (mayChange)
        setAction(u"sell-uncooked-switch-on"_s, u"Асаах"_s, [this] {
            host_.write(OpenMenuChange{{}, waysOfSelling});
        });
    else
        setAction({}, {}, {});
}

}  // namespace zeq
