#include "app/shell/ui/sync_status.h"

#include "app/core/literals.h"
#include "app/kit/box.h"
#include "app/receipts/returns.h"
#include "app/shell/till.h"
#include "app/shell/ui/sync_details.h"

namespace zeq {

namespace {

NoticeTone toneOf(SyncTone tone) {
    switch (tone) {
        case SyncTone::good:
            return NoticeTone::good;
        case SyncTone::care:
            return NoticeTone::care;
        case SyncTone::problem:
            return NoticeTone::problem;
        default:
            return NoticeTone::plain;
    }
}

}  // namespace

SyncStatus::SyncStatus(Till& till, QObject* parent)
    : QObject(parent),
      till_(till),
      status_(kitStatusPill({}, NoticeTone::plain, u"sync-status"_s)),
      care_(kitStatusPill({}, NoticeTone::care, u"sync-care-status"_s)),
      refresh_(nullptr, [this] { refresh(); }) {
    for (Pill* pill : {status_, care_})
        pill->whenPressed([this] { return openDetails(); });
    status_->setProperty("wanted", true);
    refresh_.watch(till.sync().summary());
    refresh_.watch(till.sync().push().status());
    refresh_.watch(till.sync().pull().status());
    refresh_.watch(till.access().api().clockSkew());
    refresh_.watch(till.host().answer(UnfinishedReturnsQuery{}));
    refresh();
}

SyncView SyncStatus::view() const {
    return describeSync(syncFactsOf(till_));
}

void SyncStatus::refresh() {
    const SyncView now = view();
    status_->setText(now.status.text, toneOf(now.status.tone));
    care_->setText(now.care, NoticeTone::care);
    care_->setProperty("wanted", !now.care.isEmpty());
    setShown(care_, !now.care.isEmpty());
}

Task<> SyncStatus::openDetails() {
    co_await showSyncDetails(status_, till_);
}

}  // namespace zeq
