/*
 * Shows how the local tax service does, lists the filings without an answer, and offers to start
 * the service or have it send its data. The constructor watches the terminal settings, the
 * unanswered filings and the service's health, and a change in these leads to refresh(), which
 * redraws all but result_. That label belongs to send() and start(), so a redraw doesn't wipe what
 * they reported. showServiceStatus() puts a new panel into a dialog with a close button.
 */
#include "app/fiscal/ui/service_panel.h"

#include "app/core/dots.h"
#include "app/core/text.h"
#include "app/fiscal/filing_checks.h"
#include "app/fiscal/service_texts.h"
#include "app/fiscal/ui/unanswered_receipt.h"
#include "app/kit/overlays/app_dialog.h"
#include "app/kit/overlays/kit_dialog.h"

namespace zeq {

namespace {

// Starts hidden and without text; showLine() brings it into view once there is something to say.
Label* line(const QString& key = {}) {
    auto* label = paragraph({}, {.size = 14});
    label->setObjectName(key);
    setShown(label, false);
    return label;
}

// Empty text hides the label, so callers clear a line by passing {}. The role is set anew each
// time, as a label that showed a problem may next show plain text.
void showLine(Label* label, const QString& text, bool isProblem = false) {
    label->setText(text);
    label->setRole(
        {.size = 14,
         .colour = isProblem ? ThemeColour(&AppColors::warningText) : ThemeColour(&SurfaceTheme::ink)});
    setShown(label, !text.isEmpty());
}

}  // namespace

ServicePanel::ServicePanel(const Host& host, QWidget* parent)
    : QWidget(parent),
      host_(host),
      status_(host.answer(FiscalServiceStatusQuery{})),
      headline_(new Label({}, {.size = 18, .weight = TextWeight::heavy}, {.lines = 3})),
      unknown_(line(u"posapi-unknown"_s)),
      result_(line(u"posapi-send-result"_s)),
      lines_(column()),
      rows_(column()),
      start_(new KitButton(u"posapi-start"_s, u"Програмыг асаах"_s)),
      send_(new KitButton(u"posapi-send"_s, u"Илгээх"_s, KitButtonTone::tonal)),
      refresh_(this, [this] { refresh(); }) {
    setObjectName(u"posapi-panel"_s);
    lines_->gap(4);
    rows_->gap(4);
    start_->whenPressed([this] { return start(); });
    auto* buttons = row();
    buttons->gap(12).add(start_).add(send_).stretch();
    column(this)->gap(10).add(headline_).add(lines_).add(unknown_).add(rows_).add(result_).add(buttons);
    refresh_.watch(host.answer(FiscalTerminalSettingsQuery{}));
    refresh_.watch(host.answer(UnansweredFilingsQuery{}));
    refresh_.watch(status_.health());
    // Draws first from the health already held, then has the status refreshed. The watches stand
    // by then, so a new health redraws the panel.
    refresh();
    status_.refresh();
}

Task<> ServicePanel::send() {
    showLine(result_, {});
    const auto sent = co_await status_.sendDataNow();
    const bool isSent = sent.outcome == ServiceStatus::Sending::sent;
    showLine(result_, isSent ? u"Татварын системд илгээлээ."_s : sent.text, !isSent);
}

Task<> ServicePanel::start() {
    showLine(result_, {});
    co_await status_.start();
    // If the service may still be started after the attempt, it didn't come up. That is the test
    // here, as start() gives no result to look at.
    if (status_.mayStart())
        showLine(result_, u"И-баримт програм ассангүй. Компьютерээ дахин асаагаад үзнэ үү."_s, true);
}

void ServicePanel::refresh() {
    const bool files = tillFilesReceipts(host_);
    const auto& health = *status_.health();
    // Ready means that health is known, nothing blocks and there isn't a single warning.
    const bool isReady = health && !health->block && health->warnings.empty();
    headline_->setObjectName(!files ? u"posapi-off"_s : isReady ? u"posapi-ready"_s : QString());
    // The cases are tried in order: a till that files nothing says so whatever the health is. With
    // a known health that isn't ready the headline is empty and so hidden, and the lines from
    // refreshLines() tell what is wrong.
    showLine(headline_, !files ? u"Салбарт И-баримт тохируулаагүй тул илгээх баримт алга."_s
                        : !health ? u"И-баримт програм"_s
                        : isReady ? u"И-баримт програм бэлэн"_s
                                  : QString());
    // showLine() has just set the 14 point role of an ordinary line; this gives the headline its
    // size and weight back.
    headline_->setRole({.size = 18, .weight = TextWeight::heavy});
    refreshLines(health);
    refreshUnknown(*host_.answer(UnansweredFilingsQuery{}));
    setShown(start_, status_.mayStart());
    // An empty Work takes the action from the button while the till files no receipts.
    send_->whenPressed(files ? Work([this] { return send(); }) : Work());
}

void ServicePanel::refreshLines(const std::optional<FiscalHealth>& health) {
    const auto lines = health ? serviceLines(*health, status_.authorityHosts()) : std::vector<ServiceLine>();
    // Labels are added when needed and never removed. After three lines and then one, labels 1 and
    // 2 stay in the box, get empty text and are hidden by showLine(), ready for later use.
    while (lines_->count() < int(lines.size()))
        lines_->add(line(u"posapi-line-%1"_s.arg(lines_->count())));
    for (int i = 0; i < lines_->count(); ++i) {
        auto* label = static_cast<Label*>(lines_->itemAt(i)->widget());
        const bool isUsed = i < int(lines.size());
        showLine(label, isUsed ? lines[size_t(i)].text : QString(), isUsed && lines[size_t(i)].isProblem);
    }
}

// Matches rows to filings by key: rows whose filing is gone are dropped, new filings get a row at
// the end, and the others keep their widget.
void ServicePanel::refreshUnknown(const std::vector<FiscalFiling>& filings) {
    showLine(unknown_, filings.empty() ? QString() : u"Хариу ирээгүй баримт: %1"_s.arg(filings.size()), true);
    std::erase_if(shown_, [&](const UnknownRow& row) {
        if (std::ranges::any_of(filings, [&](auto& filing) { return filing.key == row.key; })) return false;
        row.widget->hide();
        // Deleted later, not at once, because the redraw may come from a press on this very row's
        // button. Hiding it first takes it from view right away.
        row.widget->deleteLater();
        return true;
    });
    for (const FiscalFiling& filing : filings) {
        if (std::ranges::any_of(shown_, [&](const UnknownRow& row) { return row.key == filing.key; }))
            continue;
        shown_.push_back({filing.key, unknownRow(filing)});
        rows_->add(shown_.back().widget);
        shown_.back().widget->show();
    }
}

QWidget* ServicePanel::unknownRow(const FiscalFiling& filing) {
    const QString what = filing.kind == FilingKind::sale       ? u"Баримт"_s
                         : filing.kind == FilingKind::deletion ? u"Хүчингүй болгох"_s
                                                               : u"Засварын баримт"_s;
    const QString text = withDots({what + u' ' + filing.row.day, u"№"_s + filing.row.billIdSuffix,
                                   formatMoney(filing.row.totalAmount)});
    auto* checked = new KitButton(u"posapi-check-"_s + filing.key, u"Төлөв шалгах"_s, KitButtonTone::quiet);
    checked->setCompact(true);
    // The filing is copied into the handler, since the list that refreshUnknown() was given may
    // change before the press. askWhatIsRegistered() looks up the current one by its key.
    checked->whenPressed([this, filing] { return askWhatIsRegistered(this, host_, filing); });
    auto* all = row();
    all->gap(8).add(paragraph(text, {.size = 14}), 1, Qt::AlignVCenter).add(checked);
    QWidget* widget = holder(all);
    widget->setObjectName(u"posapi-unknown-"_s + filing.key);
    return widget;
}

Task<> showServiceStatus(const QWidget* from, const Host& host) {
    const QString title = u"И-баримт програм"_s;
    const auto build = [&](const Answer<Done>& answer) -> QWidget* {
        auto* close = new KitButton(u"posapi-close"_s, u"Хаах"_s, KitButtonTone::secondary);
        close->whenPressed([answer] { answer.dismiss(); });
        return new KitDialogFrame(u"posapi-dialog"_s, title, new ServicePanel(host), {close});
    };
    const OverlayOptions options{.name = title, .width = 568};
    co_await showAppDialog<Done>(from, build, options);
}

}  // namespace zeq
