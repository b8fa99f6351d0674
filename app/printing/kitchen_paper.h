#pragma once

#include "app/core/clock.h"
#include "app/core/item_unit.h"
#include "app/core/values.h"
#include "app/printing/paper.h"

namespace zeq {

struct KitchenTicketLine {
    QString productId;
    QString name;
    QString note;
    Thousandths quantity;
    ItemUnit unit = ItemUnit::piece;
    bool operator==(const KitchenTicketLine&) const = default;
};

/// What one station has to cook, or no longer has to.
struct KitchenTicket {
    QString station;
    /// The table, or the counter's number with "№ " before it.
    QString tableLabel;
    QString staffName;
    Instant sentAt;
    /// 0: not printed yet.
    qint64 number = 0;
    /// Of this till, where several give numbers: "А". Empty: it's the only one.
    QString letter = {};
    std::vector<KitchenTicketLine> lines;
    /// It takes lines back.
    bool isVoid = false;
    std::optional<qint64> guests;
    /// Of a void ticket.
    QString reason;
    /// The tables that stand on the pages of what it takes back, where its guests have moved since.
    QStringList orderedAt = {};
    /// "Авч явах" or "Энд идэх", on tickets of the counter only.
    std::optional<QString> diningNote;
    /// It was tried before, and may have come out.
    bool isRepeated = false;
    /// Pages of other tables that may have come out, too, and that it stands for: "№7, №9".
    QString others = {};
    bool operator==(const KitchenTicket&) const = default;
};

Paper kitchenPaper(const KitchenTicket& ticket, const PaperRoll& roll);

}  // namespace zeq
