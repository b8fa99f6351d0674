/*
 * Two widgets tell the state of the till's e-receipts: a pill with a short phrase and a banner
 * with a whole sentence. Each constructor first watches the answers it depends on, then draws what
 * is known by calling refresh(), and then asks the service for a newer status if the till files
 * receipts. The watched answers lead back into refresh(), which reads the host afresh and keeps no
 * state of its own. The pill takes its warnings from missingForSale(), while the banner works its
 * sentence out in sentenceOf().
 */
#include "app/fiscal/ui/e_receipt_status.h"

#include "app/core/literals.h"
#include "app/core/open_page.h"
#include "app/fiscal/filing_checks.h"
#include "app/fiscal/fiscal_module.h"
#include "app/fiscal/service_texts.h"
#include "app/fiscal/ui/missing_parts.h"
#include "app/fiscal/ui/service_panel.h"
#include "app/kit/layout/box.h"

namespace zeq {

namespace {

const QString trialFiling = u"trial"_s;

// Covers the two answers that sentenceOf() reads directly. An answer that is newly read there has
// to be watched here too, or the banner would keep its old sentence.
void watchService(Refresh& refresh, const Host& host) {
    refresh.watch(host.answer(FiscalTerminalSettingsQuery{}));
    refresh.watch(host.answer(FiscalServiceStatusQuery{}).health());
}

// The banner takes this apart by position, so a change in the order of the fields has to be made
// there as well.
struct StatusText {
    QString text;
    Tone tone;
    /// Its panel has the button that the text names.
    bool opensPanel = false;
};

// The first case that holds gives the sentence, so the order is a ranking: settings first, then
// what blocks the service, then mere warnings.
StatusText sentenceOf(const Host& host) {
    const auto bad = [](const QString& reason) {
        return StatusText{u"И-баримт ажиллахгүй: "_s + reason, Tone::problem};
    };
    const QString& filing = host.answer(FiscalTerminalSettingsQuery{})->filing;
    if (filing.isEmpty()) return bad(u"серверээс хариу ирээгүй байна."_s);
    if (filing == trialFiling)
        return {u"Энэ туршилт И-баримт илгээдэггүй: оноогоор төлж үзнэ үү."_s, Tone::plain};
    if (filing == u"server") return bad(u"туршилтын сервер илгээж байна."_s);
    if (!tillFilesReceipts(host)) return bad(u"сервер дээр унтраалттай. ZEQ-тэй холбогдоно уу."_s);
    const auto& health = *host.answer(FiscalServiceStatusQuery{}).health();
    // No health means that no status is known yet. That is neither good nor bad, so the tone stays
    // plain, and the lines below may dereference it.
    if (!health) return {u"И-баримт програм"_s, Tone::plain};
    if (const auto block = serviceBlockText(*health)) return bad(*block);
    if (health->warnings.empty()) return {u"И-баримт ажиллаж байна."_s, Tone::good};
    // Receipts are filed all the same.
    return {serviceWarningText(health->warnings.front(), *health), Tone::care, true};
}

}  // namespace

EReceiptChip::EReceiptChip(const Host& host, QWidget* parent)
    : QWidget(parent), host_(host), pill_(kitStatusPill({})), refresh_(this, [this] { refresh(); }) {
    row(this)->add(pill_);
    // The head of the till hides what isn't.
    setProperty("wanted", true);
    // This includes the terminal settings and the service's health, so the pill needs no
    // watchService() of its own.
    watchMissingParts(refresh_, host);
    refresh();
    if (tillFilesReceipts(host)) host.answer(FiscalServiceStatusQuery{}).refresh();
}

void EReceiptChip::refresh() {
    // A till that is only tried misses nothing.
    setShown(pill_, host_.answer(FiscalTerminalSettingsQuery{})->filing != trialFiling);
    // One pill serves all the states. Its name, text, tooltip and press are therefore set again on
    // the way through, as whatever a branch left out would linger from the state before.
    if (!tillFilesReceipts(host_)) {
        pill_->setObjectName(u"ebarimt-off-status"_s);
        // Nobody has switched it off where the server's word is still to come.
        const bool isUnknown = host_.answer(FiscalTerminalSettingsQuery{})->filing.isEmpty();
        pill_->setText(isUnknown ? u"И-баримт ажиллахгүй"_s : u"И-баримт унтраасан"_s,
                       isUnknown ? Tone::problem : Tone::plain);
        pill_->setToolTip(u"Баримт татварт бүртгэгдэхгүй. Дарж тохируулна."_s);
        pill_->whenPressed([this] { host_.write(OpenMenuChange{{}, u"settings.ebarimt"_s}); });
        return;
    }
    const auto missing = missingForSale(host_);
    const auto& health = *host_.answer(FiscalServiceStatusQuery{}).health();
    pill_->setObjectName(u"posapi-status"_s);
    pill_->setToolTip({});
    // A lone missing part with the key "service" is worded as a failure; otherwise the pill
    // counts, so three missing parts end in ": 3".
    if (!missing.empty()) {
        // No goods are short then.
        const bool isService = missing.size() == 1 && missing.front().key == u"service";
        pill_->setText(
            isService ? u"И-баримт ажиллахгүй"_s : u"Зарахад дутуу: "_s + QString::number(missing.size()),
            Tone::problem);
        pill_->whenPressed([this] { return showMissingParts(this, host_); });
        return;
    }
    // A blocked service has already returned above as a missing part. What is left is good without
    // warnings, care with them, and plain while no health is known.
    const bool isReady = health && health->warnings.empty();
    pill_->setText(isReady ? u"И-баримт бэлэн"_s : u"И-баримт програм"_s, isReady  ? Tone::good
                                                                          : health ? Tone::care
                                                                                   : Tone::plain);
    pill_->whenPressed([this] { return showServiceStatus(this, host_); });
}

EReceiptBanner::EReceiptBanner(const Host& host, QWidget* parent)
    : QWidget(parent),
      host_(host),
      banner_(new KitMessageBanner(u"ebarimt-state"_s)),
      refresh_(this, [this] { refresh(); }) {
    column(this)->add(banner_);
    watchService(refresh_, host);
    refresh();
    if (tillFilesReceipts(host)) host.answer(FiscalServiceStatusQuery{}).refresh();
}

void EReceiptBanner::refresh() {
    const auto [text, tone, opensPanel] = sentenceOf(host_);
    banner_->setText(text, tone);
    // The banner is reused, so the other branch has to take away the button that an earlier
    // warning left.
    if (opensPanel)
        banner_->setAction(u"ebarimt-state-open"_s, u"Илгээх…"_s,
                           [this] { return showServiceStatus(this, host_); });
    else
        banner_->setAction({}, {}, {});
}

}  // namespace zeq
