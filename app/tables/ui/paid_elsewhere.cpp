#include "app/tables/ui/paid_elsewhere.h"

#include "app/core/literals.h"
#include "app/kit/overlays/standing_notices.h"

namespace zeq {

static void closeOrder(OpenTables& open, const QString& tableId, const QWidget* screen) {
    if (!open.closePaidElsewhere(tableId))
        showNotice(screen, u"Энэ захиалгыг яг одоо төлж байна."_s, {.isError = true});
}

void tellPaidElsewhere(TablesModule& tables, QWidget* screen) {
    OpenTables& open = tables.open();
    new StandingNotices(screen, u"paid-elsewhere-"_s, open.state(), [&open, screen] {
        std::vector<StandingNotices::Matter> matters;
        for (const auto& [id, paid] : open.state()->paidElsewhere) {
            const DiningTable* table = tableWithId(*open.tables(), id);
            const QString text = paid == PaidElsewhere::already
                                     ? u"Ширээ %1: зочид өөр касс дээр төлсөн. Энд дахин төлүүлж болохгүй."_s
                                     : u"Ширээ %1: захиалгыг өөр касс авсан, зочид тэнд төлнө."_s;
            const auto close = [&open, id, screen] { closeOrder(open, id, screen); };
            matters.push_back({id, text.arg(table ? table->name : goneTableName),
                               std::make_shared<NoticeOffer>(u"Энд хаах"_s, close)});
        }
        return matters;
    });
}

}  // namespace zeq
