/*
 * Builds a receipt from the lines and payments of a sale, or returns the first problem found.
 * Builder runs its steps in a fixed order, and each either stops the build or adds its share to
 * receipt_. Lines are grouped by tax type, with their taxed amounts kept beside them in amounts_,
 * so that a group's taxes come from its sums. The head is filled in last, when all checks have
 * passed.
 */
#include "app/fiscal/receipt_builder.h"

#include <algorithm>

#include "app/core/text.h"
#include "app/sale/taxes.h"

namespace zeq {

namespace {

// A kind without a case of its own would be filed as cash, so a new PaymentKind needs its place
// here.
PosApiPaymentCode codeOf(PaymentKind kind) {
    switch (kind) {
        case PaymentKind::card:
            return PosApiPaymentCode::paymentCard;
        // StorePay pays the shop by transfer, and has no code of its own.
        case PaymentKind::storepay:
        case PaymentKind::transfer:
            return PosApiPaymentCode::bankTransfer;
        case PaymentKind::qpay:
            return PosApiPaymentCode::bankTransferQpay;
        case PaymentKind::cash:
            break;
    }
    return PosApiPaymentCode::cash;
}

class Builder {
  public:
    explicit Builder(const ReceiptBuildInput& input) : input_(input) {}

    std::variant<PosApiReceipt, FiscalProblem> build(const QString& billIdSuffix) {
        // The order matters: checkTotal compares what addLines and addPayments have gathered, and
        // fillHead relies on the location that checkPlace has found.
        for (const auto check : {&Builder::checkBuyerNumber, &Builder::checkPlace, &Builder::addLines,
                                 &Builder::addPayments, &Builder::checkTotal}) {
            if (const auto problem = (this->*check)()) return *problem;
        }
        fillHead(billIdSuffix);
        // Moves the receipt out, so a Builder serves for one build.
        return std::move(receipt_);
    }

  private:
    using Check = std::optional<FiscalProblem>;

    // A buyer without a consumer number counts as an organisation. Without a buyer this is false,
    // so its callers may read input_.buyer once it holds.
    bool buyerIsOrganisation() const { return input_.buyer && input_.buyer->consumerNumber.isEmpty(); }

    Check checkBuyerNumber() {
        if (!input_.buyer || buyerIsOrganisation() || isConsumerNumber(input_.buyer->consumerNumber))
            return {};
        return FiscalProblem{FiscalIssue::consumerNoShape, input_.buyer->consumerNumber};
    }

    Check checkPlace() {
        // A report month is accepted only for an organisation, and only when parseDay can read it.
        if (input_.reportMonth && (!buyerIsOrganisation() || !parseDay(*input_.reportMonth))) {
            return FiscalProblem{FiscalIssue::backfillNotAllowed};
        }
        if (!input_.merchant.location) return FiscalProblem{FiscalIssue::noLocation};
        if (!isLocationInMongolia(*input_.merchant.location))
            return FiscalProblem{FiscalIssue::locationOutsideMongolia};
        // One taxed line is enough, as addLines passes over the others. A sale without lines ends
        // here too.
        if (std::none_of(input_.lines.begin(), input_.lines.end(), isTaxed))
            return FiscalProblem{FiscalIssue::empty};
        if (buyerIsOrganisation() && isPlaceholderTaxpayerNumber(input_.buyer->taxpayerNumber)) {
            return FiscalProblem{FiscalIssue::placeholderBuyer, input_.buyer->taxpayerNumber};
        }
        return {};
    }

    static bool isTaxed(const FiledLine& filed) { return !filed.line.product.taxCategoryIds.isEmpty(); }

    Check addLines() {
        for (const FiledLine& filed : input_.lines) {
            if (!isTaxed(filed)) continue;
            const Product& product = filed.line.product;
            const LineTaxProfile profile = lineTaxProfile(product, input_.taxes);
            // itemOf and partOf read profile.type without a test, so it must be set for each line
            // that gets past this check.
            if (auto problem = fiscalLineIssue(product, input_.codes, input_.officialTaxProducts, profile,
                                               input_.merchant.vatPayer)) {
                return problem;
            }
            PosApiReceiptItem item = itemOf(filed, profile);
            if (input_.requiresStamps && input_.codes.exciseStamps.contains(product.id)) {
                // Quantities are in thousandths and pieces round up: 2500 needs (2500 + 999) /
                // 1000 = 3 stamps, 2000 needs 2. In any other unit one stamp does, whatever the
                // quantity.
                const qint64 needed =
                    product.unit == ItemUnit::piece ? (filed.line.quantity.value + 999) / 1000 : 1;
                const auto scanned = input_.stamps.find(product.id);
                if (scanned != input_.stamps.end())
                    item.stamps = usableStamps(scanned->second).mid(0, needed);
                // Surplus stamps were cut off above. A product with none scanned has an empty list
                // and is refused here.
                if (item.stamps.size() < needed)
                    return FiscalProblem{FiscalIssue::noExciseStamp, product.name};
            }
            // The reference holds only until partOf adds another group, since the vector may then
            // move its elements.
            PosApiSubReceipt& part = partOf(*profile.type);
            part.total += item.total;
            part.items.push_back(std::move(item));
            amounts_[*profile.type].push_back({taxesOf(product, input_.taxes), filed.amount});
        }
        // Taxes wait until all lines are in, because they are worked out from the whole group.
        for (PosApiSubReceipt& part : receipt_.receipts)
            addTaxes(part);
        return {};
    }

    PosApiReceiptItem itemOf(const FiledLine& filed, const LineTaxProfile& profile) const {
        const Product& product = filed.line.product;
        const qint64 quantity = filed.line.quantity.value;
        PosApiReceiptItem item;
        item.name = product.name;
        item.barcode = itemBarcode(product);
        item.barcodeType = barcodeTypeOf(item.barcode);
        item.classificationCode = input_.codes.classification.value(product.id);
        if (*profile.type != PosApiTaxType::vatAble)
            item.taxProductCode = input_.codes.taxProduct.value(product.id);
        item.measureUnit = labelOf(product.unit);
        item.quantity = {quantity, 3};
        // Whole tugriks over thousandths give hundredths: 3000 for a quantity of 1500 (1.5) is
        // 3000 * 100000 / 1500 = 200000, a price of 2000. If multiplyDivide has no result, the
        // price is 0.
        item.unitPrice = {multiplyDivide(filed.amount.value, 100'000, quantity).value_or(0), 2};
        item.total = filed.amount;
        const LineTaxes taxes = taxesOf(product, input_.taxes);
        // The rates keep the order of the taxes, so contained[i] below belongs to taxes[i].
        std::vector<BasisPoints> rates;
        for (const TaxCategory* tax : taxes)
            rates.push_back(tax->rate);
        const std::vector<Hundredths> contained = taxesContainedIn(filed.amount, rates);
        for (size_t i = 0; i < taxes.size(); ++i) {
            const QString code = taxes[i]->code.toUpper();
            // The price already contains the taxes: these amounts are shares of the total and
            // aren't added to it. Other codes are left out of the item.
            if (code == u"VAT") item.vat += contained[i];
            if (code == u"CITY") item.cityTax += contained[i];
        }
        return item;
    }

    // Finds the group of this tax type or appends it, so each type has one group and the groups
    // stand in the order of their first lines.
    PosApiSubReceipt& partOf(PosApiTaxType type) {
        const auto found = std::ranges::find(receipt_.receipts, type, &PosApiSubReceipt::taxType);
        return found != receipt_.receipts.end() ? *found
                                                : receipt_.receipts.emplace_back(PosApiSubReceipt{type});
    }

    // The group's exact sum, rounded once: it may differ from the items' by some hundredths.
    void addTaxes(PosApiSubReceipt& part) {
        for (const auto& [key, sum] : taxTotalsByCategory(amounts_[part.taxType])) {
            // VAT counts only in the vatAble group, city tax in every group.
            if (key.startsWith(u"VAT|") && part.taxType == PosApiTaxType::vatAble) part.vat += sum;
            if (key.startsWith(u"CITY|")) part.cityTax += sum;
        }
    }

    Check addPayments() {
        for (const PaymentTender& tender : input_.tenders) {
            // Tenders of zero or less are left out, so they don't count in checkTotal either.
            if (tender.amount.value > 0) receipt_.payments.push_back({codeOf(tender.kind), tender.amount});
        }
        return {};
    }

    Check checkTotal() {
        // What is left after the payments: a total of 10000 with 8000 paid leaves 2000, and too
        // much paid leaves a negative number. Either way the receipt is refused, with the
        // difference in the problem.
        Tugriks difference = receipt_.total();
        for (const auto& payment : receipt_.payments)
            difference -= payment.amount;
        if (difference.isZero()) {
            // Gifts have nothing to pay with, and the service takes no receipt without a payment.
            if (!receipt_.payments.empty()) return {};
            return FiscalProblem{FiscalIssue::empty};
        }
        return FiscalProblem{
            input_.replacedReceiptId ? FiscalIssue::amendmentPaymentsMismatch : FiscalIssue::paymentsShort,
            QString::number(difference.value)};
    }

    void fillHead(const QString& billIdSuffix) {
        const MerchantFiscalSettings& merchant = input_.merchant;
        receipt_.branchNo = merchant.branchNo;
        receipt_.districtCode = merchant.districtCode;
        receipt_.merchantTin = merchant.merchantTin;
        receipt_.posNo = merchant.posNo;
        // A buyer fills one of the two numbers, never both. customerTin is what makes the receipt
        // B2B.
        if (input_.buyer) {
            if (buyerIsOrganisation())
                receipt_.customerTin = input_.buyer->taxpayerNumber;
            else
                receipt_.consumerNo = input_.buyer->consumerNumber;
        }
        receipt_.inactiveId = input_.replacedReceiptId;
        receipt_.reportMonth = input_.reportMonth;
        receipt_.billIdSuffix = billIdSuffix;
        receipt_.location = {merchant.location->latitude, merchant.location->longitude,
                             merchant.location->accuracyM, input_.network.ipAddress,
                             input_.network.macAddress};
    }

    // Only a reference: the input must outlive the Builder.
    const ReceiptBuildInput& input_;
    PosApiReceipt receipt_;
    std::map<PosApiTaxType, std::vector<TaxedAmount>> amounts_;
};

}  // namespace

std::variant<PosApiReceipt, FiscalProblem> buildPosApiReceipt(const ReceiptBuildInput& input,
                                                              const QString& billIdSuffix) {
    return Builder(input).build(billIdSuffix);
}

}  // namespace zeq
