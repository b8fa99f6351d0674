/*
 * Shows failed kitchen tickets in grouped banners, with buttons to print them again, dismiss them
 * or send the order once more. refresh works from the dispatch state: it filters the entries
 * through concerns, groups them by a text key and gives each key a row. The buttons in a row hold
 * only that key and look the entry numbers up when pressed, because groups_ is refilled on each
 * refresh. Separately, announceKitchenTickets reports the entries that aren't problems as notices.
 */
#include "app/kitchen/ui/kitchen_problems.h"

#include "app/core/literals.h"
#include "app/core/open_page.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/cards/message_banner.h"
#include "app/kit/layout/box.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/overlays/notices.h"
#include "app/kitchen/kitchen_dispatch.h"
#include "app/kitchen/ui/unsent_lines.h"
#include "app/printing/printing.h"
#include "app/sale/sale.h"
#include "app/tables/tables.h"

namespace zeq {

static const QString everyTable = u"tables"_s, counterSource = u"counter"_s,
                     devicesPage = u"settings.hardware"_s;

KitchenProblems::KitchenProblems(const Host& host, const QString& source, QWidget* parent)
    : QWidget(parent),
      host_(host),
      source_(source),
      rows_(&column(this)->gap(8)),
      again_(new KitButton(u"kitchen-send-again"_s, u"Дахин илгээх"_s, KitButtonTone::secondary)),
      refresh_(nullptr, [this] { refresh(); }) {
    static_cast<Box*>(layout())->add(again_, 0, Qt::AlignLeft);
    again_->whenPressed([this] { return sendOrderToKitchen(this, host_, accepted_); });
    refresh_.watch(host.answer(KitchenDispatchQuery{}));
    refresh_.watch(host.answer(PrintersQuery{}));
    refresh();
}

void KitchenProblems::setSource(const QString& source) {
    source_ = source;
    refresh();
}

void KitchenProblems::refresh() {
    const KitchenDispatchState& state = *host_.answer(KitchenDispatchQuery{});
    groups_.clear();
    QStringList keys;
    bool staysUnsent = false;
    for (const KitchenDispatchEntry& entry : state.entries) {
        if (!concerns(entry)) continue;
        // Entries alike in outcome, retry and text share a row: outcome 2, retryable, with the
        // text "Bar" gives "2 1 Bar". The text goes in last, so a "%1" inside it isn't taken for a
        // placeholder.
        const QString key = u"%1 %2 %3"_s.arg(int(entry.outcome)).arg(entry.canRetry()).arg(entry.text);
        if (!keys.contains(key)) keys << key;
        groups_[key].push_back(entry);
        // One entry that can't be retried, for a reason other than a missing printer, is enough to
        // offer the button that sends again.
        staysUnsent |= !entry.canRetry() && !lacksPrinter(entry);
        if (entry.canRetry() || entry.number <= failure_) continue;
        // Numbers up to failure_ were dealt with, so the shortages are taken for a new failure and
        // not on each refresh. With failure_ at 7, entry 9 takes them anew and raises it to 9; the
        // next refresh skips 9.
        failure_ = entry.number;
        accepted_ = stockShortagesCheck(host_, *host_.answer(CurrentOrderState{}));
    }
    rows_.set(keys, [&](const QString& key) { return makeRow(key); });
    for (const QString& key : keys) {
        QWidget* row = rows_.at(key);
        auto* banner = row->findChild<KitMessageBanner*>();
        banner->setText(textOf(groups_[key]), Tone::problem);
        leadToPrinters(banner, groups_[key].front());
        if (auto* retry = row->findChild<KitButton*>()) retry->setBusy(state.repeats);
    }
    again_->setBusy(state.busy);
    setShown(again_, staysUnsent);
    setShown(this, !keys.isEmpty());
}

/// No press on any button here brings it to paper.
bool KitchenProblems::lacksPrinter(const KitchenDispatchEntry& entry) const {
    // Looks at the printers as they are now: once the station has one, this turns false, and an
    // entry that can't be retried then counts for the button that sends again.
    return entry.outcome == KitchenOutcome::noPrinter && !printerOf(host_, entry.text);
}

// The first entry speaks for its group, as outcome and text are part of the key. Otherwise the
// action is cleared, since the banner may still carry it from an earlier refresh.
void KitchenProblems::leadToPrinters(KitMessageBanner* banner, const KitchenDispatchEntry& entry) const {
    const bool mayAdd = host_.answer(OpenMenuRefusalQuery{{}, devicesPage}).isEmpty();
    if (mayAdd && lacksPrinter(entry))
        banner->setAction(u"kitchen-add-printer"_s, u"Принтер нэмэх"_s, [this] {
            host_.write(OpenMenuChange{{}, devicesPage});
        });
    else
        banner->setAction({}, {}, {});
}

bool KitchenProblems::concerns(const KitchenDispatchEntry& entry) const {
    if (!entry.isProblem()) return false;
    // What a table's kitchen didn't get stays in the table's order; the others have no other place. They are
    // told on the floor and at the counter: the same person may serve both.
    if (source_ == everyTable || source_ == counterSource)
        return entry.outcome == KitchenOutcome::cancelNotPrinted || entry.source == counterSource;
    return entry.source == source_;
}

// Ticket names are added only for entries that can be retried, and not on a table's own page,
// where they would say nothing new. Seven tables give the first five names and then "… (7)", the
// count of all, not of the rest.
QString KitchenProblems::textOf(const Group& group) const {
    constexpr qsizetype most = 5;
    const QString text = group.front().sentence();
    QStringList tickets;
    for (const KitchenDispatchEntry& entry : group) {
        if (entry.canRetry() && !tickets.contains(entry.ticket)) tickets << entry.ticket;
    }
    const bool isTable = group.front().source == source_, isCounter = group.front().source == counterSource;
    if (tickets.isEmpty() || (isTable && !isCounter)) return text;
    const QString names = tickets.first(std::min(tickets.size(), most)).join(u", "_s) +
                          (tickets.size() > most ? u"… (%1)"_s.arg(tickets.size()) : QString());
    return text + u" · "_s + (isCounter ? QString() : u"Ширээ "_s) + names;
}

std::vector<int> KitchenProblems::numbersOf(const QString& key) const {
    std::vector<int> numbers;
    if (const auto group = groups_.find(key); group != groups_.end())
        for (const KitchenDispatchEntry& entry : group->second)
            numbers.push_back(entry.number);
    return numbers;
}

Task<> KitchenProblems::putAside(QString key) {
    // Taken before the question, so that tickets which join the group while it is open aren't
    // dismissed unseen. The key is passed by value because it has to last across the wait.
    const std::vector<int> numbers = numbersOf(key);
    if (numbers.size() > 1) {
        Question question{.title = u"%1 хуудсыг хаах уу?"_s.arg(numbers.size()),
                          .confirm = u"Хаах"_s,
                          .message = u"Тогоочид хэлсэн бол л хаана уу: дахин хэвлэгдэхгүй."_s,
                          .danger = true,
                          .key = u"kitchen-dismiss-question"_s};
        if (!co_await ask(this, std::move(question))) co_return;
    }
    host_.write(DismissKitchenDispatchCommand{{}, numbers});
}

QWidget* KitchenProblems::makeRow(const QString& key) {
    const KitchenDispatchEntry& first = groups_[key].front();
    const QString number = QString::number(first.number);
    auto* content = column();
    content->gap(8).add(new KitMessageBanner(u"kitchen-notice-"_s + number));
    // canRetry is part of the key, so the first entry answers for the whole group.
    if (first.canRetry()) {
        auto* retry =
            new KitButton(u"kitchen-reprint-"_s + number, u"Дахин хэвлэх"_s, KitButtonTone::secondary);
        retry->whenPressed([this, key] {
            return host_.carryOut(RetryKitchenDispatchCommand{{}, numbersOf(key)});
        });
        auto* dismiss = new KitButton(u"kitchen-dismiss-"_s + number, u"Хаах"_s, KitButtonTone::quiet);
        dismiss->whenPressed([this, key] { return putAside(key); });
        auto* buttons = row();
        buttons->gap(8).add(retry, 1).add(dismiss);
        content->add(buttons);
    }
    return holder(content);
}

void announceKitchenTickets(QWidget* window, const Host& host) {
    const auto& dispatch = host.answer(KitchenDispatchQuery{});
    // last lives in the closure and starts at 0. Entries have to come in rising order, or a lower
    // number after a higher one is skipped. Problems move it on too, but without a notice.
    dispatch.watch(window, [window, &dispatch, last = 0]() mutable {
        for (const KitchenDispatchEntry& entry : dispatch->entries) {
            if (entry.number <= last) continue;
            last = entry.number;
            if (!entry.isProblem()) showNotice(window, entry.sentence());
        }
    });
}

}  // namespace zeq
