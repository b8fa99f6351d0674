#include "app/receipts/ui/return_notices.h"

#include <QWidget>

#include "app/core/text.h"
#include "app/fiscal/fiscal_module.h"
#include "app/kit/overlays/notices.h"

namespace zeq {

ReturnNotices::ReturnNotices(const Host& host, QWidget* screen)
    : QObject(screen),
      resumed_(host.answer(ResumedReturnsState{})),
      corrections_(host.answer(UntoldCorrectionsState{})),
      screen_(screen),
      refresh_(screen, [this] { tell(); }) {
    refresh_.watch(resumed_);
    refresh_.watch(corrections_);
    refresh_.ask();
}

void ReturnNotices::tell() {
    const std::vector<SaleReturnRecord> finished = *resumed_;
    resumed_.set({});
    for (const SaleReturnRecord& record : finished) {
        showNotice(screen_,
                   u"Өмнө эхэлсэн буцаалт %1 дууслаа: %2. Мөнгө өгсөн эсэхээ шалгана уу."_s.arg(
                       record.number, refundsText(record)),
                   {.persistent = true, .key = u"return-"_s + record.id});
    }
    const QStringList problems = *corrections_;
    corrections_.set({});
    for (const QString& problem : problems)
        showNotice(screen_, problem, {.isError = true, .persistent = true});
}

}  // namespace zeq
