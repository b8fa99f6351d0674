/*
 * Gives the two status enums their stored texts and Mongolian labels, and adds up a consignment's
 * lines to tell what the supplier is owed and how far that has been paid.
 */
#include "app/inventory/consignment.h"

namespace zeq {

template <>
std::span<const Name<ConsignmentStatus>> namesOf<ConsignmentStatus>() {
    static constexpr Name<ConsignmentStatus> names[] = {
        {ConsignmentStatus::active, u"active", u"Идэвхтэй"},
        {ConsignmentStatus::closed, u"closed", u"Хаагдсан"},
    };
    return names;
}

template <>
std::span<const Name<SettlementStatus>> namesOf<SettlementStatus>() {
    static constexpr Name<SettlementStatus> names[] = {
        {SettlementStatus::unsettled, u"unsettled", u"Тооцоогүй"},
        {SettlementStatus::partiallySettled, u"partially_settled", u"Хэсэгчлэн"},
        {SettlementStatus::settled, u"settled", u"Тооцоо дууссан"},
    };
    return names;
}

Tugriks Consignment::owed() const {
    Tugriks sum;
    for (const ConsignmentLine& line : lines)
        sum = sum + line.owed();
    return sum;
}

// Compares quantities over all lines, not money. With 3000 sold and 3000 settled it is settled;
// one more unit sold makes that 3000 of 4000, so partly settled again. With nothing sold it stays
// unsettled.
SettlementStatus Consignment::settlement() const {
    Thousandths sold, settled;
    for (const ConsignmentLine& line : lines) {
        sold = sold + line.sold;
        settled = settled + line.settled;
    }
    if (sold > Thousandths() && settled >= sold) return SettlementStatus::settled;
    return settled < Thousandths(1) ? SettlementStatus::unsettled : SettlementStatus::partiallySettled;
}

}  // namespace zeq
