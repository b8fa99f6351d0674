#include "app/kitchen/ui/kitchen_problems.h"

#include "app/core/text.h"
#include "app/kit/box.h"
#include "app/kit/cards/message_banner.h"
#include "app/kit/kit_button.h"
#include "app/kit/notices.h"

namespace zeq {

KitchenProblems::KitchenProblems(const Host& host, const QString& source, QWidget* parent)
    : QWidget(parent), host_(host), source_(source), rows_(column(this)), refresh_([this] { refresh(); }) {
    rows_->gap(8);
    refresh_.watch(host.answer(KitchenDispatchQuery{}));
    refresh();
}

void KitchenProblems::setSource(const QString& source) {
    source_ = source;
    refresh();
}

void KitchenProblems::refresh() {
    const KitchenDispatchState& state = *host_.answer(KitchenDispatchQuery{});
    std::map<int, QWidget*> now;
    for (const KitchenDispatchEntry& entry : state.entries) {
        if (entry.source != source_ || !entry.isProblem()) continue;
        const auto known = shown_.find(entry.number);
        QWidget* line = known == shown_.end() ? makeRow(entry) : known->second;
        if (auto* retry = line->findChild<KitButton*>(u"kitchen-reprint-"_s + QString::number(entry.number)))
            retry->setBusy(state.busy);
        now[entry.number] = line;
    }
    for (const auto& [number, line] : shown_) {
        if (now.contains(number)) continue;
        line->hide();
        line->deleteLater();
    }
    shown_ = std::move(now);
    setShown(this, !shown_.empty());
}

QWidget* KitchenProblems::makeRow(const KitchenDispatchEntry& entry) {
    const QString number = QString::number(entry.number);
    auto* content = column();
    content->gap(8).add(
        new KitMessageBanner(u"kitchen-notice-"_s + number, entry.sentence(), NoticeTone::problem));
    if (entry.canRetry) {
        auto* retry =
            new KitButton(u"kitchen-reprint-"_s + number, u"Дахин хэвлэх"_s, KitButtonTone::secondary);
        retry->whenPressed([this, id = entry.number] {
            return host_.carryOut(RetryKitchenDispatchCommand{{}, id});
        });
        auto* dismiss = new KitButton(u"kitchen-dismiss-"_s + number, u"Хаах"_s, KitButtonTone::quiet);
        dismiss->whenPressed([this, id = entry.number] {
            return host_.carryOut(DismissKitchenDispatchCommand{{}, id});
        });
        auto* buttons = row();
        buttons->gap(8).add(retry, 1).add(dismiss);
        content->add(buttons);
    }
    QWidget* line = holder(content);
    rows_->add(line);
    return line;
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
