#include "app/inventory/delivery.h"

#include "app/core/literals.h"

namespace zeq {

constexpr int longestPapers = 64;

bool Delivery::addPaper(const QString& number) {
    const QString paper = number.trimmed();
    if (paper.isEmpty() || papers.contains(paper)) return true;
    if ((papers + QStringList{paper}).join(u", "_s).size() > longestPapers) return false;
    papers << paper;
    return true;
}

bool Delivery::hasRoomForPaper() const {
    return (papers + QStringList{u"x"_s}).join(u", "_s).size() <= longestPapers;
}

Instant Delivery::receivedAt() const {
    const Instant moment = now();
    if (!day) return moment;
    return startOfDay(*day) + (moment - startOfDay(businessDay(moment)));
}

}  // namespace zeq
