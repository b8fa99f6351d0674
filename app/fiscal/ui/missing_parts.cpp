/*
 * Works out what stands in the way of the next sale and leads a person to where it is put right.
 * missingForSale() computes the list afresh from the host's answers, and watchMissingParts() names
 * the answers that can change it. Both dialogs go through choosePart(), whose result is a page of
 * the menu, and openPart() then opens that page or the service's panel. An empty page stands for
 * the panel throughout, while no page at all means that nothing was chosen.
 */
#include "app/fiscal/ui/missing_parts.h"

#include "app/admin/branch.h"
#include "app/core/literals.h"
#include "app/core/open_page.h"
#include "app/fiscal/branch_setup.h"
#include "app/fiscal/filing_checks.h"
#include "app/fiscal/fiscal_module.h"
#include "app/fiscal/items_for_sale.h"
#include "app/fiscal/service_texts.h"
#include "app/fiscal/ui/service_panel.h"
#include "app/kit/input/early_keys.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/overlays/app_dialog.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/rows/row_tile.h"
#include "app/printing/printing.h"
#include "app/server/staff_access.h"

namespace zeq {

namespace {

// Missing texts share one entry that names them all, as they are filled in on the same page. The
// location gets an entry of its own with its own hint.
void addBranchData(std::vector<MissingPart>& missing, const MerchantFiscalSettings& settings) {
    QStringList gaps;
    if (settings.merchantTin.isEmpty()) gaps << u"ТТД"_s;
    if (settings.branchNo.isEmpty()) gaps << u"салбарын дугаар"_s;
    if (settings.districtCode.isEmpty()) gaps << u"дүүрэг"_s;
    const QString page = u"settings.ebarimt"_s;
    if (!gaps.isEmpty()) {
        missing.push_back({u"merchant"_s, u"И-баримтын мэдээлэл"_s,
                           u"Дутуу: "_s + gaps.join(u", "_s) + u". Татварын баримтад бичигдэнэ."_s, page});
    }
    if (!settings.location) {
        missing.push_back({u"place"_s, u"Дэлгүүрийн байршил"_s,
                           u"Газрын зураг дээр дэлгүүрээ заана. Байршилгүй бол баримт гарахгүй."_s, page});
    }
}

}  // namespace

std::vector<MissingPart> missingForSale(const Host& host) {
    std::vector<MissingPart> missing;
    const auto& catalogue = host.answer(ItemsForSaleQuery{});
    const ItemsForSale& items = *catalogue;
    // A list that is empty because of an error doesn't prove that the shop has no goods, so the
    // error keeps this entry away.
    if (items.all == 0 && catalogue.error().isEmpty()) {
        missing.push_back({u"items"_s, u"Зарах бараа"_s,
                           u"Эхний бараа, үйлчилгээгээ нэр, үнэтэй нь бүртгэнэ."_s, u"catalog.items"_s});
    }
    // Goods are needed for any sale; everything below matters just to a till that files receipts.
    if (!tillFilesReceipts(host)) return missing;
    const QString branch = host.answer(CurrentBranchQuery{})->id;
    const MerchantFiscalSettings merchant = host.answer(MerchantSettingsQuery{{}, branch});
    addBranchData(missing, merchant);
    // Two owners may have given it while one of them had no line.
    if (const auto taken = branchNoProblem(host, branch, BranchSetupForm::of(merchant)))
        missing.push_back({u"number"_s, u"Салбарын дугаар"_s, *taken, u"settings.ebarimt"_s});
    if (!*host.answer(ReceiptPrinterQuery{})) {
        missing.push_back({u"printer"_s, u"Баримтын принтер"_s,
                           u"Баримт бүр хэвлэгдэх ёстой. Принтерээ сонгоно."_s, u"settings.hardware"_s});
    }
    if (items.withoutCode > 0) {
        missing.push_back({u"codes"_s, u"Барааны БҮНА код"_s,
                           u"Кодгүй бараа: %1. Ийм барааг баримтад бичиж болохгүй."_s.arg(items.withoutCode),
                           u"fiscal.buna"_s});
    }
    if (items.withVat > 0 && paysVat(host) == false) {
        missing.push_back({u"vat"_s, u"Барааны татвар"_s,
                           u"НӨАТ-тай бараа: %1. Дэлгүүр НӨАТ төлөгч биш тул зарагдахгүй: «Олноор засах»-аар "
                           u"татварыг нь солино."_s.arg(items.withVat),
                           u"catalog.items"_s});
    }
    const auto& unanswered = host.answer(UnansweredFilingsQuery{});
    const int open = unansweredSales(*unanswered);
    // A failed query counts as well, even with 0 open sales, because the count can't be relied on
    // then.
    if (open > 0 || !unanswered.error().isEmpty()) {
        missing.push_back({u"unanswered"_s,
                           u"Хариу ирээгүй баримт"_s,
                           u"Шалгах баримт: %1. Шалгаагүй байхад дараагийнх нь гарахгүй."_s.arg(open),
                           {}});
    }
    // While no health is known, nothing is reported about the service, so a till that has just
    // started isn't called blocked.
    const auto& health = *host.answer(FiscalServiceStatusQuery{}).health();
    if (const auto block = health ? serviceBlockText(*health) : std::nullopt)
        missing.push_back({u"service"_s, u"И-баримт програм"_s, *block, {}});
    return missing;
}

// Has to keep step with missingForSale(): a part that follows from an unwatched answer would stay
// on the screen after it was put right.
void watchMissingParts(Refresh& refresh, const Host& host) {
    refresh.watch(host.answer(ItemsForSaleQuery{}));
    refresh.watch(host.answer(FiscalTerminalSettingsQuery{}));
    refresh.watch(host.answer(CurrentBranchQuery{}));
    refresh.watch(host.answer(MerchantChangesQuery{}));
    refresh.watch(host.answer(ReceiptPrinterQuery{}));
    refresh.watch(host.answer(UnansweredFilingsQuery{}));
    refresh.watch(host.answer(FiscalServiceStatusQuery{}).health());
}

/// Nobody has asked for the list: what is typed is the page's below, and an Enter chooses nothing.
static QWidget* typedPast(QWidget* list, const Answer<QString>& answer) {
    auto* keeper = new KeyKeeper;
    column(keeper)->add(list);
    // The Down key is the way into the list on purpose. A key that writes text is kept first, then
    // the dialog is dismissed, and then the kept keys are caught up with; in another order the
    // first letter could be lost.
    keeper->whenTyped([keeper, answer](const QKeyEvent& key) {
        if (key.key() == Qt::Key_Down) return enterRows(keeper);
        if (!writesText(key)) return false;
        EarlyKeys& early = EarlyKeys::of(keeper);
        early.keep(key);
        answer.dismiss();
        early.catchUp();
        return true;
    });
    return keeper;
}

static Task<std::optional<QString>> choosePart(const QWidget* from, std::vector<MissingPart> missing,
                                               bool isAskedFor) {
    // The result is empty if the dialog is dismissed, whereas an empty string is a real choice.
    // The parts are taken by value, so they live in the coroutine while the dialog is open, and
    // the lambda may refer to them.
    const QString title = u"Зарахад дутуу"_s;
    const auto build = [&](const Answer<QString>& answer) -> QWidget* {
        auto* entries = column();
        // The last one casts a shadow, too.
        entries->insets(0, 0, 0, 6).gap(8);
        for (const MissingPart& part : missing) {
            auto* entry = new RowTile(u"missing-"_s + part.key, rowStyles::setting,
                                      {.title = part.title, .subtitle = part.hint, .value = u"›"_s});
            entry->whenPressed([answer, page = part.page] { answer(QString(page)); });
            // Asked before the entry is added, so a count of 0 means the first one. In a list that
            // nobody asked for no entry takes the focus, or an Enter meant for the page below
            // would open it.
            entry->setAutofocus(isAskedFor && entries->count() == 0);
            entries->add(entry);
        }
        auto* close = new KitButton(u"missing-close"_s, u"Хаах"_s, KitButtonTone::secondary);
        close->whenPressed([answer] { answer.dismiss(); });
        auto* list = new KitDialogFrame(u"missing-parts"_s, title, new ScrollBox(holder(entries)), {close});
        return isAskedFor ? list : typedPast(list, answer);
    };
    co_return co_await showAppDialog<QString>(from, build, {.name = title, .width = 560});
}

// The service and the unanswered receipts have no page in the menu, and both lead to the service's
// panel.
static Task<> openPart(const QWidget* from, const Host& host, QString page) {
    if (page.isEmpty())
        co_await showServiceStatus(from, host);
    else
        host.write(OpenMenuChange{{}, page});
}

Task<> showMissingParts(const QWidget* from, const Host& host) {
    const std::vector<MissingPart> missing = missingForSale(host);
    const auto& person = *host.answer(SignedInStaffQuery{});
    // Stays unset when the list is dismissed, and then nothing opens. A test for an empty string
    // wouldn't do here, as that one opens the panel.
    std::optional<QString> page;
    // Whom the page is closed to has to be able to tell the owner what is missing; the list of goods doesn't
    // say what to do about their taxes.
    if (missing.size() == 1 && missing.front().key != u"vat" &&
        (missing.front().page.isEmpty() || (person && person->hasFullAccess())))
        page = missing.front().page;
    else
        page = co_await choosePart(from, missing, true);
    if (page) co_await openPart(from, host, *page);
}

// Goes by way of the list even for a single part, since a page that opened by itself would
// interrupt somebody who is typing.
Task<> offerMissingParts(const QWidget* from, const Host& host) {
    const auto page = co_await choosePart(from, missingForSale(host), false);
    if (page) co_await openPart(from, host, *page);
}

}  // namespace zeq
