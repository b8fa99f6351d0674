/*
 * Works out what may still be returned of a sale and puts the outcome into words. The functions
 * keep no state: they get the sale, its returns so far and the request, and subtract what those
 * returns took from what was sold or paid. A new return passes through refundBlockReason,
 * returnedLinesOf, refundablePayments and pointsToReverse, while sameAsUnfinished recognises one
 * begun before. The limits hold only if the caller passes all earlier returns of the sale and
 * leaves the new one out.
 */
#include <algorithm>

#include "app/checkout/checkout_texts.h"
#include "app/core/text.h"
#include "app/core/usual_texts.h"
#include "app/receipts/returns.h"

namespace zeq {

QString returnProblemMessage(RefundProblem problem) {
    switch (problem) {
        case RefundProblem::pointsSpent:
            return u"Оноо зарцуулсан борлуулалтыг энд буцаахгүй: онооны засвараар шийднэ."_s;
        case RefundProblem::onLoan:
            return u"Кредитээр авсан борлуулалтыг энд буцаахгүй: гишүүний картаас кредитийг буцаана."_s;
        case RefundProblem::nothingLeft:
            return u"Энэ баримтын бараа бүгд буцсан."_s;
        case RefundProblem::noLines:
            return u"Буцаах тоогоо дор хаяж нэг мөрөнд бичнэ үү."_s;
        case RefundProblem::invalidQuantity:
            return u"Буцаах тоо буруу эсвэл үлдсэнээсээ их байна."_s;
        case RefundProblem::reasonRequired:
            return u"Буцаах шалтгаанаа бичнэ үү."_s;
        case RefundProblem::refundTooHigh:
            return u"Буцаах мөнгө тухайн хэлбэрийн үлдэгдлээс их байна."_s;
        case RefundProblem::refundsMismatch:
            return u"Буцаах мөнгөний нийлбэр буцаах дүнтэй тэнцүү байх ёстой."_s;
        case RefundProblem::saleNotOnServer:
            return u"Энэ борлуулалт серверт хараахан очоогүй. Интернэт холбогдсоны дараа буцаана уу."_s;
        case RefundProblem::saleRefused:
            return u"Энэ борлуулалтыг сервер хүлээж аваагүй. Илгээгээгүй бичлэгийн жагсаалтаас "
                   u"дахин илгээгээд буцаана уу."_s;
        case RefundProblem::unfinishedReturn:
            return unfinishedReturnText();
        case RefundProblem::changedMeanwhile:
            return u"Энэ хооронд энэ борлуулалтаас бараа буцсан. Цонхыг хааж, дахин нээнэ үү."_s;
        case RefundProblem::dayClosed:
            return u"Өдөр нээгээгүй тул бэлэн мөнгө буцаахгүй. Эхлээд өдрөө нээнэ үү."_s;
        case RefundProblem::fiscal:
            return u"И-баримт буцаалт хийгдсэнгүй: мөнгө буцаагдаагүй. Шалтгааныг доор харна уу."_s;
        case RefundProblem::notAccepted:
            return u"Буцаалтыг хадгалж чадсангүй. Хийсэн хэсэг нь хадгалагдсан; дахин оролдвол тэндээсээ "
                   u"үргэлжилнэ. Мөнгө давхар гарахгүй."_s;
        // Leaves the switch for the sign-in text below, so the function ends with a text on this
        // path too.
        case RefundProblem::personRequired:
            break;
    }
    return signInFirstText;
}

QString returnFilingText(ReturnFilingState state) {
    switch (state) {
        case ReturnFilingState::pending:
            return u"Буцаалтын баримт хүлээгдэж буй"_s;
        case ReturnFilingState::originalNotAccepted:
            return u"Эх баримт баталгаажаагүй: буцаалтын баримт илгээхгүй"_s;
        case ReturnFilingState::notFiled:
            return u"Эх борлуулалт И-баримтад бүртгээгүй: юу ч илгээхгүй"_s;
        case ReturnFilingState::deleted:
            return u"Баримтыг хүчингүй болгох хүсэлт И-баримт програмд очсон. Иргэн баримтаа баталгаажуулсан "
                   u"бол "
                   u"иргэн зөвшөөрөх хүртэл \"Баталгаажаагүй буцаалт\" төлөвт байна: касс үүнийг харах "
                   u"боломжгүй."_s;
        case ReturnFilingState::amended:
            break;
    }
    return u"Үлдсэн бараагаар засварын баримт гарсан."_s;
}

QString refundsText(const SaleReturnRecord& record) {
    // Refunds of one method can be split over several captures; they are shown as one sum. Card
    // refunds of 3000 and 2000 read as 5000, and the methods come in the order of their names.
    std::map<QString, Tugriks> byMethod;
    for (const RefundPayment& refund : record.refunds)
        byMethod[refund.methodName] += refund.amount;
    QStringList texts;
    for (const auto& [method, amount] : byMethod)
        texts += method + u' ' + formatMoney(amount);
    return texts.join(u", "_s);
}

ReturnRefusal refusedReturn(RefundProblem problem) {
    return {problem, returnProblemMessage(problem)};
}

// Spent points and credit rule out a return whatever has come back so far, so they are asked
// first. An empty result means that a return is possible, for which one line with something left
// is enough: 3 sold and 2 back will do.
std::optional<RefundProblem> refundBlockReason(const LocalReceipt& sale,
                                               const std::vector<SaleReturnRecord>& returns) {
    if (sale.pointsRedeemed > 0) return RefundProblem::pointsSpent;
    if (sale.credit > Tugriks()) return RefundProblem::onLoan;
    int place = 0;
    for (const SaleLineTotals& sold : sale.totals.lines) {
        if (alreadyReturnedForLine(returns, place++).quantity < sold.line.quantity) return {};
    }
    return RefundProblem::nothingLeft;
}

// Goes by the line's place in the sale and not by its product, so two lines of the same product
// are kept apart. A line that nothing came back from gives zeros.
ReturnedPart alreadyReturnedForLine(const std::vector<SaleReturnRecord>& returns, int lineIndex) {
    ReturnedPart part;
    for (const SaleReturnRecord& record : returns) {
        for (const ReturnedLine& line : record.lines) {
            if (line.lineIndex != lineIndex) continue;
            part.quantity += line.quantity;
            part.amount += line.amount;
        }
    }
    return part;
}

std::vector<RefundablePayment> refundablePayments(const LocalReceipt& sale,
                                                  const std::vector<SaleReturnRecord>& returns) {
    std::vector<RefundablePayment> found;
    const auto ofMethod = [&](const QString& id) {
        return std::ranges::find_if(found, [&](auto& each) { return each.payment.methodId == id; });
    };
    for (const PaymentTender& payment : sale.payments) {
        // Several payments by one method become a single entry: 4000 and 6000 by card count as
        // 10000. The entry keeps the first attempt id that is found.
        const auto same = ofMethod(payment.methodId);
        if (same == found.end()) {
            found.push_back({payment, payment.amount});
            continue;
        }
        same->payment.amount += payment.amount;
        same->remaining += payment.amount;
        if (!same->payment.attemptId) same->payment.attemptId = payment.attemptId;
    }
    for (const SaleReturnRecord& record : returns) {
        for (const RefundPayment& refund : record.refunds) {
            const auto method = ofMethod(refund.methodId);
            // A declined refund didn't reach the customer, so its money can still be given back.
            // Of 10000 paid, with 4000 handed back and 3000 declined, 6000 remains.
            if (method != found.end() && refund.status != RefundPaymentStatus::declined)
                method->remaining -= refund.amount;
        }
    }
    return found;
}

std::map<QString, Tugriks> allocateRefunds(const std::vector<RefundablePayment>& payments, Tugriks total) {
    std::map<QString, Tugriks> shares;
    for (const auto& [payment, remaining] : payments) {
        // Fills the methods in their order: 12000 over card with 10000 left and cash with 5000
        // left gives 10000 and 2000. The inner max keeps the upper bound from falling below zero,
        // which std::clamp requires. A method that gets nothing still has an entry of zero, and
        // what exceeds all payments is not shared out.
        const Tugriks share = std::clamp(total, Tugriks(), std::max(remaining, Tugriks()));
        shares[payment.methodId] = share;
        total -= share;
    }
    return shares;
}

qint64 pointsToReverse(const LocalReceipt& sale, const std::vector<SaleReturnRecord>& returns,
                       Tugriks refund) {
    const Tugriks due = sale.totals.due;
    if (sale.pointsEarned <= 0 || due <= Tugriks() || refund <= Tugriks()) return 0;
    const auto shareOf = [&](Tugriks returned) {
        if (returned >= due) return sale.pointsEarned;
        return multiplyDivide(sale.pointsEarned, returned.value, due.value).value_or(0);
    };
    Tugriks refunded;
    for (const SaleReturnRecord& record : returns)
        refunded += record.amount();
    // The difference between two running shares, so that rounding can't add up over several
    // returns. With 100 points for 10000 due, 2500 refunded before and 5000 now, it is 75 - 25 =
    // 50. Once everything due is refunded, the parts make up exactly the points earned.
    return shareOf(refunded + refund) - shareOf(refunded);
}

// The service charge goes back in the same proportion as the goods. For goods of 20000, with 5000
// back before and 5000 now, half the charge is due back; if a quarter went back earlier, another
// quarter follows now.
Thousandths serviceChargeBack(const LocalReceipt& sale, const std::vector<SaleReturnRecord>& returns,
                              const std::map<int, Thousandths>& goods) {
    Tugriks served, back;
    Thousandths charge, chargeBack;
    int place = 0;
    for (const SaleLineTotals& sold : sale.totals.lines) {
        const ReturnedPart earlier = alreadyReturnedForLine(returns, place);
        if (sold.line.serviceCharge > BasisPoints()) {
            // The charge isn't counted among the goods served, or it would raise its own share. A
            // sale is taken to have one such line.
            charge = sold.line.quantity;
            chargeBack = earlier.quantity;
        } else {
            const auto wanted = goods.find(place);
            served += sold.payable;
            back += earlier.amount;
            if (wanted != goods.end()) back += returnLineAmount(sold, earlier, wanted->second);
        }
        ++place;
    }
    if (served <= Tugriks() || back <= Tugriks()) return {};
    const Thousandths share(multiplyDivide(charge.value, back.value, served.value).value_or(0));
    // Never below zero, even if more of the charge has gone back already than the goods call for.
    return std::max(share - chargeBack, Thousandths());
}

std::variant<std::vector<ReturnedLine>, RefundProblem> returnedLinesOf(
    const ReturnRequest& request, const std::vector<SaleReturnRecord>& returns) {
    const std::vector<SaleLineTotals>& sold = request.sale.totals.lines;
    std::vector<ReturnedLine> lines;
    for (const auto& [place, quantity] : request.quantities) {
        // Lines left at zero are no error and are skipped; if nothing else is there, the result is
        // noLines.
        if (quantity.isZero()) continue;
        if (place < 0 || place >= int(sold.size())) return RefundProblem::invalidQuantity;
        const SaleLineTotals& line = sold[size_t(place)];
        const ReturnedPart earlier = alreadyReturnedForLine(returns, place);
        // What came back earlier lowers the limit: of 3 sold with 1 back, at most 2 can follow.
        // One wrong line refuses the whole request.
        if (quantity < Thousandths() || quantity > line.line.quantity - earlier.quantity)
            return RefundProblem::invalidQuantity;
        const Product& product = line.line.product;
        lines.push_back({.lineIndex = place,
                         .itemId = product.id,
                         .name = product.name,
                         .sku = product.sku,
                         .unit = product.unit,
                         .quantity = quantity,
                         .amount = returnLineAmount(line, earlier, quantity),
                         .restocked = request.restock.contains(place)});
    }
    if (lines.empty()) return RefundProblem::noLines;
    return lines;
}

bool sameAsUnfinished(const SaleReturnRecord& unfinished, const std::vector<ReturnedLine>& lines,
                      const ReturnRequest& request) {
    const auto isSame = [](const ReturnedLine& a, const ReturnedLine& b) {
        return a.lineIndex == b.lineIndex && a.quantity == b.quantity && a.restocked == b.restocked;
    };
    std::map<QString, Tugriks> wanted, begun;
    for (const auto& [method, amount] : request.refunds) {
        // Zero wishes are left out because newReturn stores no refund for them; kept here, they
        // would make equal returns look different.
        if (amount > Tugriks()) wanted[method] = amount;
    }
    for (const RefundPayment& refund : unfinished.refunds)
        begun[refund.methodId] += refund.amount;
    return unfinished.reason == request.reason.trimmed() &&
           std::ranges::equal(unfinished.lines, lines, isSame) && begun == wanted;
}

}  // namespace zeq
