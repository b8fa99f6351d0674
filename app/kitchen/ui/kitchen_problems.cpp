#include "app/kitchen/ui/kitchen_problems.h"

#include "app/core/literals.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/cards/message_banner.h"
#include "app/kit/layout/box.h"
#include "app/kit/overlays/notices.h"
#include "app/tables/tables.h"

namespace zeq {

static const QString everyTable = u"tables"_s;

KitchenProblems::KitchenProblems(const Host& host, const QString& source, QWidget* parent)
    : QWidget(parent),
      host_(host),
      source_(source),
      rows_(&column(this)->gap(8)),
      again_(new KitButton(u"kitchen-send-again"_s, u"Дахин илгээх"_s, KitButtonTone::secondary)),
      refresh_(nullptr, [this] { refresh(); }) {
    static_cast<Box*>(layout())->add(again_, 0, Qt::AlignLeft);
    again_->whenPressed([this] { return sendAgain(); });
    refresh_.watch(host.answer(KitchenDispatchQuery{}));
    refresh();
}

void KitchenProblems::setSource(const QString& source) {
    source_ = source;
    refresh();
}

Task<> KitchenProblems::sendAgain() {
    co_await host_.carryOut(SendTableOrderToKitchenCommand());
}

void KitchenProblems::refresh() {
    const KitchenDispatchState& state = *host_.answer(KitchenDispatchQuery{});
    std::map<QString, const KitchenDispatchEntry*> problems;
    QStringList numbers;
    bool staysUnsent = false;
    for (const KitchenDispatchEntry& entry : state.entries) {
        if (!concerns(entry)) continue;
        numbers << QString::number(entry.number);
        problems[numbers.back()] = &entry;
        staysUnsent |= !entry.canRetry;
    }
    rows_.set(numbers, [&](const QString& number) { return makeRow(*problems[number]); });
    for (const QString& number : numbers) {
        auto* retry = rows_.at(number)->findChild<KitButton*>(u"kitchen-reprint-"_s + number);
        if (retry) retry->setBusy(state.busy);
    }
    again_->setBusy(state.busy);
    setShown(again_, staysUnsent);
    setShown(this, !numbers.isEmpty());
}

bool KitchenProblems::concerns(const KitchenDispatchEntry& entry) const {
    if (!entry.isProblem()) return false;
    // What a table's kitchen didn't get stays in the table's order; what it should forget has no other place.
    if (source_ == everyTable) return entry.outcome == KitchenOutcome::cancelNotPrinted;
    return entry.source == source_;
}

QString KitchenProblems::textOf(const KitchenDispatchEntry& entry) const {
    const auto table = source_ == everyTable ? host_.answer(TableNameQuery{{}, entry.source}) : std::nullopt;
    return table ? u"Ширээ %1 · "_s.arg(*table) + entry.sentence() : entry.sentence();
}

QWidget* KitchenProblems::makeRow(const KitchenDispatchEntry& entry) {
    const QString number = QString::number(entry.number);
    auto* content = column();
    content->gap(8).add(new KitMessageBanner(u"kitchen-notice-"_s + number, textOf(entry), Tone::problem));
    if (entry.canRetry) {
        auto* retry =
            new KitButton(u"kitchen-reprint-"_s + number, u"Дахин хэвлэх"_s, KitButtonTone::secondary);
        retry->whenPressed([this, id = entry.number] {
            return host_.carryOut(RetryKitchenDispatchCommand{{}, id});
        });
        auto* dismiss = new KitButton(u"kitchen-dismiss-"_s + number, u"Хаах"_s, KitButtonTone::quiet);
        dismiss->whenPressed([this, id = entry.number] {
            host_.write(DismissKitchenDispatchCommand{{}, id});
        });
        auto* buttons = row();
        buttons->gap(8).add(retry, 1).add(dismiss);
        content->add(buttons);
    }
    return holder(content);
}

void announceKitchenTickets(QWidget* window, const Host& host) {
    const auto& dispatch = host.answer(KitchenDispatchQuery{});
    dispatch.watch(window, [window, &dispatch, last = 0]() mutable {
        for (const KitchenDispatchEntry& entry : dispatch->entries) {
            if (entry.number <= last) continue;
            last = entry.number;
            if (!entry.isProblem()) showNotice(window, entry.sentence());
        }
    });
}

}  // namespace zeq
