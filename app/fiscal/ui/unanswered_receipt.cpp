/*
 * Settles a filing that the tax service never answered for, by asking a person what the e-receipt
 * page shows. askWhatIsRegistered() first tries the ways that need no such question, then asks,
 * and writes the outcome with SettleFilingChange. Its dialogs all come from askOnce(), where
 * putting it off is an answer of its own and leaves the filing open. While the main question
 * stands, the list of unanswered filings is watched, so a late reply from the service ends it.
 */
#include "app/fiscal/ui/unanswered_receipt.h"

#include <QDesktopServices>
#include <QUrl>

#include "app/checkout/checkout_texts.h"
#include "app/core/sooner.h"
#include "app/core/text.h"
#include "app/fiscal/fiscal_module.h"
#include "app/kit/layout/box.h"
#include "app/kit/overlays/app_dialog.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/overlays/notices.h"

namespace zeq {

namespace {

// Names the dialog and starts the names of its buttons, such as "receipt-unanswered-yes".
const QString key = u"receipt-unanswered"_s;

struct Words {
    QString title;
    QString yes;
    QString no;
    /// What follows each answer.
    QString then;
};

Words wordsFor(const FiscalFiling& filing) {
    if (filing.kind == FilingKind::deletion) {
        return {
            u"Баримт хүчингүй болсон уу?"_s, u"Хүчингүй болсон"_s, u"Хүчинтэй хэвээр"_s,
            u"Хүчингүй болсон бол буцаалтыг дуусгаж, мөнгийг өгнө. Хүчинтэй хэвээр бол юу ч өөрчлөгдөөгүй."_s};
    }
    // An organisation's receipt can't be annulled on the page by the till's staff, so the
    // consequence of a yes reads differently.
    const QString registered = filing.row.receiptType == u"B2B_RECEIPT"
                                   ? u"Бүртгэгдсэн бол татварын албанд мэдэгдэнэ."_s
                                   : u"Бүртгэгдсэн бол тэнд хүчингүй болгоно."_s;
    return {u"Баримт бүртгэгдсэн үү?"_s, u"Бүртгэгдсэн"_s, u"Бүртгэгдээгүй"_s,
            registered + u" Бүртгэгдээгүй бол шууд дахин илгээж болно."_s};
}

QString factsOf(const FiscalFiling& filing) {
    const FiscalFilingRow& row = filing.row;
    const QString amount = formatMoney(row.totalAmount);
    // The service has never seen the number of a deletion.
    if (filing.kind == FilingKind::deletion)
        return u"ДДТД %1 · %2"_s.arg(row.inactiveId.value_or(QString()), amount);
    const QString bill = u"%1 №%2 · %3"_s.arg(row.day, row.billIdSuffix, amount);
    // The receipt number is added only when it is known.
    return filing.receiptId.isEmpty() ? bill : bill + u" · ДДТД "_s + filing.receiptId;
}

QWidget* pageButton() {
    auto* open = new KitButton(key + u"-page"_s, u"И-баримтын хуудсыг нээх"_s, KitButtonTone::tonal);
    open->whenPressed([] { QDesktopServices::openUrl(QUrl(eReceiptPageAddress())); });
    return open;
}

Label* quiet(const QString& text) {
    return paragraph(text, {.size = 14, .colour = &SurfaceTheme::inkMuted});
}

// Gives true for yes, false for no and nothing for later. The texts and labels are taken by value
// because the coroutine goes on after the caller's temporaries may be gone.
Task<std::optional<bool>> askOnce(const QWidget* from, QString title, QStringList texts, QString yes,
                                  QString no) {
    const auto build = [&, texts = std::move(texts)](const Answer<bool>& answer) mutable -> QWidget* {
        auto* body = column();
        body->gap(12);
        // The last text is set apart in muted type, so texts must hold at least one entry and
        // callers put the consequence last.
        const QString last = texts.takeLast();
        for (const QString& text : texts)
            body->add(paragraph(text, {.size = 15}));
        body->add(quiet(last));
        body->add(pageButton(), 0, Qt::AlignLeft).add(quiet(eReceiptPageAddress()));
        const auto button = [&](const QString& end, const QString& label, KitButtonTone tone,
                                std::function<void()> work) {
            auto* made = new KitButton(key + end, label, tone);
            made->whenPressed(std::move(work));
            return made;
        };
        QList<QWidget*> actions{
            button(u"-later"_s, u"Дараа"_s, KitButtonTone::quiet, [answer] { answer.dismiss(); })};
        // Without a label for no the dialog offers only yes and later.
        if (!no.isEmpty())
            actions += button(u"-no"_s, no, KitButtonTone::secondary, [answer] { answer(false); });
        actions += button(u"-yes"_s, yes, KitButtonTone::secondary, [answer] { answer(true); });
        return new KitDialogFrame(key, title, holder(body), actions, true);
    };
    co_return co_await showAppDialog<bool>(from, build, {.name = title, .width = 560});
}

/// An organisation's receipt without its sale: only the tax office annuls it. False: later.
Task<bool> leaveToTaxOffice(const QWidget* from, const FiscalFiling& filing) {
    const QString only = u"Байгууллагын баримтыг зөвхөн татварын алба хүчингүй болгоно. "_s;
    // Its number is on the service's page alone, and nobody can wait with the next sale.
    const auto answer = co_await (
        isLeftThere(filing)
            ? askOnce(
                  from, u"Татварын алба хүчингүй болгосон уу?"_s,
                  {factsOf(filing), only + u"Энэ байгууллагад дараагийн баримт гарвал өмнөхийг нь орлоно."_s},
                  u"Хүчингүй болгосон"_s, {})
            : askOnce(from, u"Татварын албанд мэдэгдэнэ үү"_s,
                      {factsOf(filing), only + u"Хуудаснаас ДДТД-г нь бичиж аваарай: үлдээвэл татвар "
                                               u"давхар төлөгдөнө."_s},
                      u"Ойлголоо"_s, {}));
    // Both dialogs lack a no button, so having a value means yes.
    co_return answer.has_value();
}

}  // namespace

Task<bool> askWhatIsRegistered(const QWidget* from, const Host& host, FiscalFiling filing, QString remark) {
    // It may have been answered since whoever asks has read of it.
    for (const FiscalFiling& open : *host.answer(UnansweredFilingsQuery{}))
        if (open.key == filing.key) filing = open;
    const bool isKnown = !filing.receiptId.isEmpty();
    // Corrections are set apart here: they go on to the withdrawal below, as sales do.
    const bool isOfReturn = filing.kind != FilingKind::sale && !isCorrection(filing);
    if (isKnown && isOfReturn) {
        showNotice(from, unfinishedReturnText());
        co_return true;
    }
    if (isLeftThere(filing)) {
        const bool isAnnulled = co_await leaveToTaxOffice(from, filing);
        // Settled only once the annulment is confirmed; with later nothing is written and the
        // filing stays open.
        if (isAnnulled) host.write(SettleFilingChange{{}, filing.key, true});
        co_return isAnnulled;
    }
    // What it was for couldn't be kept, and the service wasn't there to take it back: now it may be.
    if (isKnown) {
        SaleFiling left{.saleId = filing.key, .receiptId = filing.receiptId, .dateText = filing.filedAt};
        WithdrawFilingCommand withdrawal{{}, std::move(left), filing.row.error.value_or(QString())};
        // If the withdrawal fails, the flow goes on to the question, with the known number among
        // the facts.
        if (co_await host.carryOut(std::move(withdrawal))) {
            showNotice(from, isCorrection(filing)
                                 ? u"Хадгалагдаагүй засварын баримтыг хүчингүй болголоо. Дахин илгээнэ үү."_s
                                 : u"Борлуулалтгүй үлдсэн баримтыг хүчингүй болголоо."_s);
            co_return true;
        }
    }
    const Words words = wordsFor(filing);
    QStringList texts{
        u"И-баримт програмын хариу ирээгүй. Хуудсыг нээж энэ баримтыг хайна уу: "_s + factsOf(filing),
        words.then};
    // A remark goes first, which keeps words.then last, where askOnce() expects the muted text.
    if (!remark.isEmpty()) texts.prepend(remark);
    // The service may answer after all.
    const auto& unanswered = host.answer(UnansweredFilingsQuery{});
    // Open means that the key is still listed with the same receipt number. If the service's reply
    // adds a number, this question no longer fits and counts as closed. Key and number are copied,
    // so the test compares with the state in which the question was asked.
    const auto isOpen = [&unanswered, key = filing.key, number = filing.receiptId] {
        const auto open = std::ranges::find(*unanswered, key, &FiscalFiling::key);
        return open != unanswered->end() && open->receiptId == number;
    };
    const Pending<std::optional<bool>> answer;
    // The watch must live until the await below is over. When the filing closes it gives an empty
    // answer, and orSooner() returns with whichever comes first.
    const Watch settled = unanswered.watch([isOpen, answer] {
        if (!isOpen()) answer.give(std::nullopt);
    });
    const auto seen =
        co_await orSooner(askOnce(from, words.title, std::move(texts), words.yes, words.no), answer);
    // Checked before seen, because an empty answer means either later or that the filing closed
    // meanwhile. Only the second is a success, and then even a given answer isn't written.
    if (!isOpen()) co_return true;
    if (!seen) co_return false;
    const bool isOrganisations = filing.row.receiptType == u"B2B_RECEIPT";
    // A registered receipt without its sale can't just be marked: an organisation's goes to the
    // tax office, while for others the person must first confirm the annulment. Putting off either
    // step returns false with nothing written, so the filing can be asked about again.
    if (*seen && isOrganisations) {
        const bool isRead = co_await leaveToTaxOffice(from, filing);
        if (!isRead) co_return false;
    } else if (*seen && filing.kind != FilingKind::deletion) {
        const auto annulled = co_await askOnce(
            from, u"Тэнд хүчингүй болгоно уу"_s,
            {factsOf(filing), (isKnown ? u"Касс энэ баримтыг хадгалж чадаагүй."_s
                                       : u"Касс энэ баримтын ДДТД-г мэдэхгүй тул ашиглаж чадахгүй."_s) +
                                  u" Үлдээвэл татвар давхар төлөгдөнө."_s},
            u"Хүчингүй болгосон"_s, {});
        if (!annulled) co_return false;
    }
    // Reached by a no directly, and by a yes once its follow-up step, if it has one, is done.
    host.write(SettleFilingChange{{}, filing.key, *seen});
    co_return true;
}

}  // namespace zeq
