/*
 * Fills the state that the parts of the payment window share, and changes it when a member or a
 * buyer is picked or taken out. The terms are read from the host when the desk is built; of them,
 * only the list of members is read again here, after a search for one. Each change ends with
 * `refocus`, so the window has to set that first: an empty std::function throws when it is called.
 */
#include "app/checkout/ui/payment_desk.h"

#include "app/checkout/ui/member_picker.h"
#include "app/fiscal/filing_checks.h"
#include "app/fiscal/merchant.h"
#include "app/fiscal/ui/buyer_dialog.h"
#include "app/sale/order_edits.h"
#include "app/sale/sale.h"
#include "app/server/staff_access.h"

namespace zeq {

namespace {

PaymentTerms termsOf(const Host& host, Tugriks due) {
    PaymentTerms terms{.total = due};
    const SaleOrder& order = *host.answer(CurrentOrderState{});
    // What was given before its way was switched off counts all the same. The keys of the others stay.
    std::vector<PaymentMethod> off;
    for (const PaymentMethod& method : *host.answer(PaymentMethodsQuery{})) {
        if (method.enabled)
            terms.methods.push_back(method);
        else if (!moneyGiven(order, method.id).isZero())
            off.push_back(method);
    }
    std::ranges::move(off, std::back_inserter(terms.methods));
    terms.members = *host.answer(MembersQuery{});
    terms.program = host.answer(LoyaltyProgramQuery{});
    terms.pointsBalances = host.answer(PointsBalancesQuery{});
    terms.debts = host.answer(MemberDebtsQuery{});
    terms.warnAtLimit = host.answer(WarnAtCreditLimitQuery{});
    return terms;
}

// A till that files no receipts allows credit whatever the setting says, because the setting isn't
// even read then.
bool allowsCreditSales(const Host& host) {
    return !tillFilesReceipts(host) || host.answer(FiscalTerminalSettingsQuery{})->creditSalesUnfiled;
}

}  // namespace

// What was paid before is a difference: of a sale of 10 000 with 7 000 still due, it is 3 000. It
// has to read `this->sale`, because the parameter of the same name has been moved from by then,
// and `sale` must stay declared ahead of it.
PaymentDesk::PaymentDesk(Host& host, SaleTotals sale, Tugriks due)
    : host(host),
      sale(std::move(sale)),
      paidBefore(this->sale.due - due),
      filesReceipts(tillFilesReceipts(host)),
      allowsCredit(allowsCreditSales(host)),
      isOwner(isOwnerSignedIn(host)),
      model(termsOf(host, due), host.answer(CurrentOrderState{})->customerId) {}

// Order and model are changed together. A desk that is built later takes its member from the
// order, so he would be lost if only the model knew him.
void PaymentDesk::setMember(const std::optional<QString>& id) {
    editOrder(host.answer(CurrentOrderState{}), setOrderMember, id);
    model.setPaymentMember(id);
    refocus();
}

Task<> PaymentDesk::pickMember(const QWidget* from) {
    const auto id = co_await findMember(from, host);
    // Renewed before the id is set, so that the model can find a member who came into the list
    // during the search.
    model.setMembers(*host.answer(MembersQuery{}));
    id ? setMember(*id) : refocus();
}

Task<> PaymentDesk::pickBuyer(const QWidget* from) {
    const BuyerChoice choice{.offersCitizen = true, .startsWithCitizen = *wantsCitizen};
    const auto chosen = co_await askReceiptBuyer(from, host, choice);
    // Without a choice the former buyer stays, and only the focus goes back. With one, its kind is
    // remembered, and the next question starts with it.
    if (chosen) {
        buyer.set(*chosen);
        wantsCitizen.set(isCitizen(*chosen));
    }
    refocus();
}

void PaymentDesk::clearBuyer() {
    buyer.set({});
    refocus();
}

}  // namespace zeq
