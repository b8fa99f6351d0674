/*
 * Shows the facts of a single stock movement in a read-only inspector whose one button dismisses
 * it. The list of facts is put together first and gets shorter for movements reported from another
 * till.
 */
#include "app/inventory/ui/movement_panel.h"

#include "app/core/text.h"
#include "app/core/usual_texts.h"
#include "app/kit/forms/inspector.h"
#include "app/kit/rows/fact_list.h"
#include "app/kit/tables/list_column.h"

namespace zeq {

// The id's prefix is the only mark of such a movement, so ids made by this till must not begin
// with it.
bool isReported(const StockMovement& movement) {
    return movement.id.startsWith(u"server-");
}

// The desk and the movement are taken by value because this coroutine may still be waiting on the
// window when the caller's objects are gone.
Task<> showMovement(const QWidget* from, StockDesk desk, StockMovement movement) {
    const Product product = desk.productOrId(movement.itemId);
    // A product or storage that has no name here is shown by its id, so the movement can still be
    // traced.
    const QString name = product.name.isEmpty() ? movement.itemId : product.name;
    const QString change = changeText(movement.delta, product.unit);
    const QString known = desk.storageName(movement.storageId);
    const QString storage = known.isEmpty() ? movement.storageId : known;
    const QString time = formatSlashDateTime(movement.occurredAt);
    std::vector<FactRow> facts{{u"Болсон цаг"_s, time}};
    // Without this check the time of recording would be shown as known for a movement recorded
    // elsewhere.
    if (!isReported(movement))
        facts.push_back({u"Бүртгэсэн цаг"_s, formatSlashDateTime(movement.recordedAt)});
    facts.insert(facts.end(), {{u"Бүтээгдэхүүн"_s, name},
                               {u"Код"_s, orDash(product.sku)},
                               {u"Агуулах"_s, orDash(storage)},
                               {u"Өөрчлөлт"_s, change},
                               {u"Шалтгаан"_s, orDash(movement.reason)}});
    if (!isReported(movement)) facts.push_back({u"Эх сурвалж"_s, labelOf(movement.source)});
    if (!movement.sourceRef.isEmpty()) facts.push_back({u"Баримт"_s, movement.sourceRef});
    facts.push_back({u"Хэн"_s, orDash(movement.actorLabel)});
    Inspector inspector{.key = u"movement-inspector"_s,
                        .title = name + u" · "_s + change,
                        .subtitle = time + u" · "_s + storage,
                        .icon = KitIconName::movement,
                        .width = 640};
    const auto build = [&](const Answer<Done>& answer) {
        auto* list = new FactList(u"movement-value"_s);
        list->setFacts(facts);
        auto* section = new InspectorSection(u"Дэлгэрэнгүй"_s,
                                             u"Бичилт өөрчлөгдөхгүй. Алдааг шинэ бичилтээр залруулна."_s);
        section->add(list);
        auto* body = new InspectorBody;
        body->add(section);
        auto* footer = new InspectorFooter({.cancelKey = u"movement-close"_s, .cancelLabel = u"Хаах"_s});
        footer->whenCancelled([answer] { answer.dismiss(); });
        return KitPanelWindow::Content{.body = body, .footer = footer};
    };
    co_await showInspector<Done>(from, std::move(inspector), build);
}

}  // namespace zeq
