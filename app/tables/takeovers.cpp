/*
 * Packs a takeover into the one-line summary of a table number, reads it back, and words it for
 * the cashier. beginTakeover joins table, opening, till, sum and till name with blanks;
 * takeoverFrom splits them in the same order, so both must change together.
 */
#include "app/tables/takeovers.h"

#include "app/core/text.h"

namespace zeq {

/// The ids and the sum hold no blank; the till's name may.
static constexpr int namePlace = 4;

QString Takeover::text(const QString& thisDeviceId) const {
    const QString till = deviceName.isEmpty() ? u"Өөр касс"_s : deviceName;
    const QString place = deviceId == thisDeviceId ? u"Энд"_s : till + u" дээр"_s;
    if (haveLeft) return place + (isOver ? u" зочид явсан гэсэн"_s : u" шинэ зочин суулгасан"_s);
    return place + (isOver ? u" төлсөн"_s : u" төлүүлж байна"_s);
}

QString beginTakeover(Database& database, const QString& branchId, const Takeover& takeover) {
    const QStringList words{takeover.tableId, takeover.stateId, takeover.deviceId,
                            QString::number(takeover.total.value), firstCharacters(takeover.deviceName, 60)};
    return openTableNumber(database, branchId, takeover.at, words.join(u' '), takeover.haveLeft);
}

std::optional<Takeover> takeoverFrom(const TableNumber& number) {
    const QStringList words = number.summary.split(u' ');
    // An empty name still passes, as it leaves an empty fifth word; a summary of four words or
    // fewer is something else.
    if (words.size() <= namePlace) return {};
    Takeover takeover{.id = number.id,
                      .tableId = words[0],
                      .stateId = words[1],
                      .deviceId = words[2],
                      .deviceName = words.mid(namePlace).join(u' '),
                      .begunAt = number.createdAt,
                      .at = number.createdAt,
                      .total = Tugriks(words[3].toLongLong()),
                      .haveLeft = number.isAway,
                      .isOver = number.handedAt.has_value(),
                      .isUntold = number.isUntold};
    // Where the guests had left, the time of creation stays, as no money came.
    if (takeover.isOver && !takeover.haveLeft) takeover.at = *number.handedAt;
    return takeover;
}

}  // namespace zeq
