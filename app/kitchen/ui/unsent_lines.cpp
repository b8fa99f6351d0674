/*
 * Stands between the till and the kitchen wherever lines of an open table could be left unsent,
 * sent twice or sold beyond stock. Both ways in end in sendAfterStock, which asks about shortages
 * and then carries out the command: sendOrderToKitchen first asks about another till, while
 * confirmUnsentKitchenLines waits for running tickets and shows a dialog that already tells of it.
 * The functions keep no state of their own; they read the host's answers afresh, since these may
 * change while a question is open.
 */
#include "app/kitchen/ui/unsent_lines.h"

#include <QPointer>
#include <algorithm>

#include "app/core/literals.h"
#include "app/core/open_page.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/app_dialog.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/stage.h"
#include "app/kitchen/kitchen.h"
#include "app/printing/printing.h"
#include "app/sale/sale.h"
#include "app/server/staff_access.h"
#include "app/tables/tables.h"

namespace zeq {

namespace {

enum class UnsentChoice { send, skip };

KitButton* choiceButton(const QString& key, const QString& label, KitButtonTone tone, Work work) {
    auto* button = new KitButton(key, label, tone);
    button->whenPressed(std::move(work));
    return button;
}

/// `elsewhere`: what another till has done with the guests; it has sent what they still wanted.
QWidget* unsentDialog(const Answer<UnsentChoice>& answer, const QString& elsewhere) {
    // Sending is the expected choice while the guests are still here, skipping once another till
    // has dealt with them. The expected one is primary and has the focus.
    const bool areHere = elsewhere.isEmpty();
    const auto toneOf = [](bool isMeant) {
        return isMeant ? KitButtonTone::primary : KitButtonTone::secondary;
    };
    auto* send = choiceButton(u"kitchen-unsent-send"_s, u"Илгээх"_s, toneOf(areHere),
                              [answer] { answer(UnsentChoice::send); });
    auto* skip = choiceButton(u"kitchen-unsent-skip"_s, u"Илгээхгүй"_s, toneOf(!areHere),
                              [answer] { answer(UnsentChoice::skip); });
    KitButton* meant = areHere ? send : skip;
    meant->setAutofocus(true);
    // Whichever button is meant stands last: back, skip, send while the guests are here, and back,
    // send, skip otherwise.
    QList<QWidget*> buttons{choiceButton(u"kitchen-unsent-back"_s, u"Буцах"_s, KitButtonTone::secondary,
                                         [answer] { answer.dismiss(); }),
                            areHere ? skip : send, meant};
    return new KitDialogFrame(u"kitchen-unsent-dialog"_s, u"Илгээгээгүй мөр байна"_s,
                              areHere ? nullptr : paragraph(elsewhere, {.size = 15}), buttons);
}

/// A new kitchen has its printer, and no dish goes there: who may choose them is led to where it's done.
void leadToStations(const QWidget* from, const Host& host) {
    // Speaks up only when a kitchen printer exists, neither products nor categories are assigned,
    // and this person may open the page and change it. It is a notice and not a question, so the
    // sending that follows isn't held up.
    const KitchenStations& stations = *host.answer(KitchenStationsQuery{});
    const bool hasDishes = !stations.ofProducts.isEmpty() || !stations.ofCategories.isEmpty();
    const bool hasPrinter =
        std::ranges::count(*host.answer(PrintersQuery{}), PrinterRole::kitchen, &PrinterConfig::role) > 0;
    const QString page = u"settings.kitchenPrinting"_s;
    const bool mayChoose = host.answer(OpenMenuRefusalQuery{{}, page}).isEmpty() &&
                           !permissionRefusal(host, Permission::locationsWrite);
    if (hasDishes || !hasPrinter || !mayChoose) return;
    const QString key = u"kitchen-without-dishes"_s;
    // The notice is persistent and may be pressed much later, so the window is held by a QPointer
    // that turns null when it is gone. The page is opened in either case.
    const auto choose = [&host, key, page, stage = QPointer(Stage::windowOf(from))] {
        if (stage) showNotice(stage, {}, {.isError = true, .key = key});
        host.write(OpenMenuChange{{}, page});
    };
    showNotice(from, u"Ямар хоол гал тогоонд хэвлэхийг сонгоогүй байна."_s,
               {.persistent = true, .key = key, .offer = std::make_shared<NoticeOffer>(u"Сонгох"_s, choose)});
}

/// What another till has done with the guests of the open table; empty: nothing, or it can't have sent what
/// is new.
QString doneElsewhere(const Host& host) {
    const auto& table = *host.answer(CurrentTableQuery{});
    // Without an open table there is nobody to ask about, so the query is left out and the result
    // is empty.
    const auto elsewhere = table ? host.answer(GuestsElsewhereQuery{{}, table->id}) : std::nullopt;
    return elsewhere && elsewhere->mayHaveSent ? elsewhere->text : QString();
}

Task<bool> sendAfterStock(const QWidget* from, const Host& host, std::vector<StockShortage> accepted) {
    const auto shortages = stockShortagesCheck(host, *host.answer(CurrentOrderState{}));
    // The whole list is compared with what was heard before. If someone accepted that two soups
    // are lacking and it is three by now, the lists differ and he is asked again; the same list
    // passes without a question.
    if (!shortages.empty() && shortages != accepted) {
        Question question{.title = u"Үлдэгдэл хүрэхгүй"_s,
                          .confirm = u"Захиалах"_s,
                          .message = shortagesText(host, shortages),
                          .cancel = u"Буцах"_s,
                          .key = u"kitchen-short"_s,
                          .cancelKey = u"kitchen-short-back"_s,
                          .confirmButtonKey = u"kitchen-short-order"_s};
        if (!co_await ask(from, std::move(question))) co_return false;
    }
    leadToStations(from, host);
    co_return co_await host.carryOut(SendTableOrderToKitchenCommand());
}

}  // namespace

// Only the order of an open table is sent before it is paid.
Task<> ticketsPrinted(const Host& host) {
    // Returns at once when the kitchen isn't being sent to at all.
    if (!*host.answer(KitchenSendingQuery{})) co_return;
    const auto& dispatch = host.answer(KitchenDispatchQuery{});
    const Pending<Done> over;
    const Watch printing = dispatch.watch([&] {
        if (!dispatch->busy) over.give({});
    });
    // Awaited only while something is printing: otherwise no change may ever come to give the
    // result, and the caller would hang.
    if (dispatch->busy) co_await over;
}

Task<bool> sendOrderToKitchen(const QWidget* from, const Host& host, std::vector<StockShortage> accepted) {
    // Asked before stock, so that whoever goes back here isn't troubled with shortages first.
    if (const QString elsewhere = doneElsewhere(host); !elsewhere.isEmpty()) {
        Question question{.title = u"Гал тогоонд дахин илгээх үү?"_s,
                          .confirm = u"Захиалах"_s,
                          .message = elsewhere + u"\nТэнд илгээсэн хоол хоёр удаа хийгдэнэ."_s,
                          .cancel = u"Буцах"_s,
                          .key = u"kitchen-elsewhere"_s,
                          .cancelKey = u"kitchen-elsewhere-back"_s,
                          .confirmButtonKey = u"kitchen-elsewhere-order"_s};
        if (!co_await ask(from, std::move(question))) co_return false;
    }
    co_return co_await sendAfterStock(from, host, std::move(accepted));
}

Task<bool> confirmUnsentKitchenLines(const QWidget* from, const Host& host) {
    co_await ticketsPrinted(host);
    // Looked at only after the wait above, when printed lines have ceased to count as unsent.
    if (!host.answer(UnsentKitchenLinesQuery{})) co_return true;
    const std::function<QWidget*(const Answer<UnsentChoice>&)> build =
        [elsewhere = doneElsewhere(host)](const Answer<UnsentChoice>& answer) {
            return unsentDialog(answer, elsewhere);
        };
    const auto choice = co_await showAppDialog<UnsentChoice>(from, build);
    // A dismissed dialog gives no value, so the answer is false and the caller stays; skip has a
    // value and gives true with nothing sent.
    if (choice != UnsentChoice::send) co_return choice.has_value();
    // The empty list means that nobody has heard of a shortage yet, so any there is will be asked
    // about. The other till isn't asked about again, as the dialog has shown it.
    co_return co_await sendAfterStock(from, host, {});
}

}  // namespace zeq
