/*
 * Keeps a notice on the screen for each order in paidElsewhere, with an offer to close it here.
 * The list is built from the state of the open tables; a press on the offer runs closeOrder(),
 * which asks first.
 */
#include "app/tables/ui/paid_elsewhere.h"

#include "app/core/literals.h"
#include "app/kit/input/action.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/overlays/standing_notices.h"

namespace zeq {

namespace {

/// A finger beside the notice's cross would lose an order.
Task<> closeOrder(OpenTables* open, QString tableId, QString text, const QWidget* screen) {
    // The texts are taken by value, so they outlast the caller while the question is open.
    Question question{.title = u"Захиалгыг энд хаах уу?"_s,
                      .confirm = u"Энд хаах"_s,
                      .message = text + u" Энд борлуулалт бичигдэхгүй."_s,
                      .danger = true,
                      .key = u"paid-elsewhere-question"_s};
    // Closing is tried only after a yes; if it is declined, the notice says that the order is just
    // being paid.
    if (co_await ask(screen, std::move(question)) && !open->closePaidElsewhere(tableId))
        showNotice(screen, u"Энэ захиалгыг яг одоо төлж байна."_s, {.isError = true});
}

}  // namespace

void tellPaidElsewhere(TablesModule& tables, QWidget* screen) {
    OpenTables& open = tables.open();
    // One action serves all the notices. The callbacks share it, as they outlive this function.
    const auto closing = std::make_shared<Action>(screen);
    new StandingNotices(screen, u"paid-elsewhere-"_s, open.state(), [&open, closing, screen] {
        std::vector<StandingNotices::Matter> matters;
        for (const auto& [id, paid] : open.state()->paidElsewhere) {
            // The table may have left the floor since; its notice then uses goneTableName.
            const DiningTable* table = tableWithId(*open.tables(), id);
            const QString text =
                (paid == PaidElsewhere::already ? u"Ширээ %1: зочид өөр касс дээр төлсөн."_s
                                                : u"Ширээ %1: захиалгыг өөр касс авсан, зочид тэнд төлнө."_s)
                    .arg(table ? table->name : goneTableName);
            const auto close = [&open, id, text, closing, screen] {
                closing->run([&open, id, text, screen] { return closeOrder(&open, id, text, screen); });
            };
            matters.push_back({id, text, std::make_shared<NoticeOffer>(u"Энд хаах"_s, close)});
        }
        return matters;
    });
}

}  // namespace zeq
