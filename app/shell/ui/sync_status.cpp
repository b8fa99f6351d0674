#include "app/shell/ui/sync_status.h"

#include "app/core/literals.h"
#include "app/kit/layout/box.h"
#include "app/receipts/returns.h"
#include "app/server/till_access.h"
#include "app/shell/till.h"
#include "app/shell/ui/sync_details.h"
#include "app/shell/ui/this_till_page.h"
#include "app/sync/sync.h"

namespace zeq {

namespace {

bool needsJoining(Till& till) {
    return till.access().signIn().state()->registration.reason ==
           DeviceAccessErrorReason::credentialUnreadable;
}

}  // namespace

SyncView syncViewOf(Till& till, const std::vector<RefusedOperation>& refusals) {
    SyncFacts facts{*till.sync().summary(),
                    *till.sync().push().status(),
                    *till.sync().pull().status(),
                    *till.access().api().clockSkew(),
                    int(till.host().answer(UnfinishedReturnsQuery{})->size()),
                    *till.access().api().isDistrusted(),
                    needsJoining(till),
                    refusals};
    return describeSync(facts);
}

void watchSync(Refresh& refresh, Till& till) {
    refresh.watch(till.sync().summary());
    refresh.watch(till.sync().push().status());
    refresh.watch(till.sync().pull().status());
    refresh.watch(till.access().api().clockSkew());
    refresh.watch(till.access().api().isDistrusted());
    refresh.watch(till.access().signIn().state());
    refresh.watch(till.host().answer(UnfinishedReturnsQuery{}));
}

SyncStatus::SyncStatus(Till& till, QObject* parent)
    : QObject(parent),
      till_(till),
      status_(kitStatusPill({}, Tone::plain, u"sync-status"_s)),
      care_(kitStatusPill({}, Tone::care, u"sync-care-status"_s)),
      refresh_(nullptr, [this] { refresh(); }) {
    for (Pill* pill : {status_, care_})
        pill->whenPressed([this] { return openDetails(); });
    status_->setProperty("wanted", true);
    watchSync(refresh_, till);
    refresh();
}

void SyncStatus::refresh() {
    const SyncView now = syncViewOf(till_);
    status_->setText(now.status.text, now.status.tone);
    care_->setText(now.care, Tone::care);
    care_->setProperty("wanted", !now.care.isEmpty());
    setShown(care_, !now.care.isEmpty());
}

Task<> SyncStatus::openDetails() {
    if (!needsJoining(till_)) co_return co_await showSyncDetails(status_, till_);
    co_await showOwnerSignIn(
        status_, till_,
        u"Энэ компьютер кассын нууц түлхүүрийг уншиж чадахгүй байна. Эзэмшигч нэвтэрвэл касс "
        u"дахин холбогдоно. Борлуулалт хэвээр байгаа."_s);
}

}  // namespace zeq
