/*
 * Works out the texts and amounts that a receipt shows from a sale, the record of its e-receipt
 * and the e-receipt as filed. Where several sources know a figure, the filing goes before an
 * accepted record, and that before the sale. Discounts are listed when they lead to the amount to
 * pay; otherwise the filed figures stand alone. The result owns its values and knows nothing of
 * fonts or paper widths.
 */
#include "app/printing/receipt_data.h"

#include <algorithm>

#include "app/checkout/filing_rules.h"
#include "app/checkout/receipt_summary.h"
#include "app/core/day_text.h"
#include "app/core/hundredths.h"
#include "app/core/text.h"

namespace zeq {

QString commaGrouped(qint64 value) {
    return groupedDigits(value).replace(u' ', u',');
}

// Division drops the sign between -1.00 and 0, so it is put back by hand: -50 gives 0 and 50,
// printed as "-0.50". From -100 on the quotient has the sign itself: -12345 gives "-123.45".
QString receiptMoney(Hundredths amount) {
    const qint64 part = std::abs(amount.value % 100);
    const QString sign = amount.value < 0 && amount.value > -100 ? u"-"_s : QString();
    return sign + commaGrouped(amount.value / 100) + u'.' + u"%1"_s.arg(part, 2, 10, QChar(u'0'));
}

// "1333.330" splits into 1333 and ".330", which shrinks to ".33". "5.000" loses its point too and
// becomes "5". Without a point left(-1) returns the whole text.
QString commaGroupedDecimal(const QString& decimal) {
    const qsizetype point = decimal.indexOf(u'.');
    QString fraction = point < 0 ? QString() : decimal.sliced(point);
    while (fraction.endsWith(u'0') || fraction == u".")
        fraction.chop(1);
    return commaGrouped(decimal.left(point).toLongLong()) + fraction;
}

namespace {

// Time zones are whole minutes apart, so the seconds can be taken from the epoch count without
// converting to local time: 125 gives ":05".
QString secondsText(Instant moment) {
    const auto seconds = std::chrono::floor<std::chrono::seconds>(moment).time_since_epoch().count() % 60;
    return formatSlashDateTime(moment) + u":%1"_s.arg(seconds, 2, 10, QChar(u'0'));
}

/// Works the sheet's figures out: those of the filing, of the accepted record, or of the sale itself.
class ReceiptReading {
  public:
    // The pointers lead into the sheet, which has to outlive this reader. A copy is treated as
    // having no filing, so it shows the accepted record's figures, without QR code or lottery
    // number. `accepted_` reads `record_` and has to be initialised after it.
    explicit ReceiptReading(const ReceiptSheet& sheet)
        : sheet_(sheet),
          receipt_(sheet.receipt),
          totals_(receipt_.totals),
          filing_(sheet.filing && !sheet.copy ? &*sheet.filing : nullptr),
          record_(sheet.record ? &*sheet.record : nullptr),
          accepted_(record_ && record_->state == FiscalReceiptState::accepted ? record_ : nullptr) {}

    // The order matters. printLine() needs the filing's items and has to know whether readTotals()
    // listed discounts; readPayments() needs its `due_`. The data is moved out at the end, so a
    // reader serves for one call.
    ReceiptPrintData read() {
        chooseLines();
        takeItems();
        readHead();
        readBuyer();
        readTotals();
        for (const SaleLineTotals& line : lines_)
            data_.lines.push_back(printLine(line));
        readTaxes();
        readPayments();
        readFiscalState();
        return std::move(data_);
    }

  private:
    // An e-receipt covers the taxed lines only, so its paper lists no others.
    void chooseLines() {
        // A record in a state other than notFiled counts as fiscal too, even before it is
        // accepted. `reduced_` then tells that lines were left out: with one untaxed line among
        // three, 2 < 3.
        const bool fiscal = filing_ || (record_ && record_->state != FiscalReceiptState::notFiled);
        lines_ = fiscal ? linesWithTaxCategories(totals_) : totals_.lines;
        reduced_ = lines_.size() < totals_.lines.size();
    }

    // Puts the items of all parts into one list for takeItem() to use up. Without a filing it
    // stays empty, and the lines keep the sale's own figures.
    void takeItems() {
        if (!filing_) return;
        for (const PosApiSubReceipt& part : filing_->receipt.receipts) {
            for (const PosApiReceiptItem& item : part.items)
                items_.push_back(&item);
        }
    }

    void readHead() {
        const QString& shop = sheet_.shopName;
        data_.title = shop.isEmpty() ? sheet_.headerName : shop;
        // The branch gets a line of its own only where the title is a different name.
        if (data_.title != sheet_.headerName) data_.headerLine = sheet_.headerName;
        data_.address = sheet_.address;
        data_.phone = sheet_.phone;
        data_.number = receipt_.number;
        data_.copy = sheet_.copy;
        data_.sellerTin = sheet_.merchantTin;
        data_.sellerName = sheet_.merchantName;
        if (accepted_) {
            data_.receiptId = accepted_->receiptId;
            data_.date = accepted_->filedAt;
        }
        // Comes after the accepted record because it overwrites what that has set.
        if (filing_) {
            data_.sellerName = filing_->merchantName;
            data_.sellerTin = filing_->merchantTin;
            data_.receiptId = filing_->receiptId;
            data_.date = filing_->date;
            data_.qrData = filing_->qrData;
            // An e-receipt made out to a customer with a taxpayer number prints no lottery number.
            if (!filing_->receipt.customerTin) data_.lottery = filing_->lottery;
        }
        if (data_.date.isEmpty()) data_.date = secondsText(receipt_.completedAt);
        data_.table = receipt_.tableName;
        data_.callNumber = receipt_.callNumber;
        if (!receipt_.callNumber.isEmpty())
            data_.callLine =
                (receipt_.takeAway ? u"Авч явах · "_s : u"Энд идэх · "_s) + clockText(receipt_.completedAt);
    }

    // A filed buyer with a consumer number isn't printed from the filing; the accepted record's
    // buyer, if there is one, is used instead.
    void readBuyer() {
        if (filing_ && filing_->buyer && filing_->buyer->consumerNumber.isEmpty()) {
            data_.buyerName = filing_->buyer->name;
            if (!filing_->buyer->nameVerified) data_.buyerName += u" (нэр шалгагдаагүй)"_s;
            data_.buyerTin = filing_->buyer->taxpayerNumber;
        } else if (accepted_) {
            data_.buyerName = accepted_->buyerName;
            data_.buyerTin = accepted_->buyerTaxpayerNumber;
        }
    }

    // Receipts group their items by tax type and know no product ids: each line takes the next item of its
    // name.
    const PosApiReceiptItem* takeItem(const QString& name) {
        // The item found is taken off the list, so of two lines with the same name the second gets
        // the second item. A line whose name isn't found prints as it was sold.
        const auto found = std::ranges::find(items_, name, &PosApiReceiptItem::name);
        if (found == items_.end()) return nullptr;
        const PosApiReceiptItem* item = *found;
        items_.erase(found);
        return item;
    }

    ReceiptPrintLine printLine(const SaleLineTotals& priced) {
        const OrderLine& line = priced.line;
        const QString unit = line.product.unit == ItemUnit::kilogram ? u" кг"_s : QString();
        // A service charge prints under its rate, but its item is still looked up by the product's
        // name below.
        const bool charge = line.serviceCharge.value > 0;
        ReceiptPrintLine printed{
            .key = line.product.id,
            .name = charge ? u"Үйлчилгээ "_s + formatPercent(line.serviceCharge) + u'%' : line.product.name,
            .unitPrice = commaGrouped(line.product.price.value),
            .quantity = formatThousandths(line.quantity) + unit,
            .amount = commaGrouped(priced.amount.value),
            .note = line.note};
        if (const auto* item = takeItem(line.product.name)) {
            // The filed price has the discounts in it: where they are listed below, the usual one stands
            // here.
            if (data_.discounts.empty()) {
                // `discounts` is also empty when readTotals() found them not to fit the filing, so
                // lines and total then both show filed prices.
                printed.unitPrice = commaGroupedDecimal(item->unitPrice.toText());
                printed.amount = commaGrouped(item->total.value);
            }
            printed.quantity = commaGroupedDecimal(item->quantity.toText()) + unit;
            printed.cityTax = item->cityTax;
            printed.filed = true;
        }
        return printed;
    }

    // Adds up each rule over the listed lines, in the order of first appearance: 500 and 300 by
    // the same rule become one discount of 800.
    std::vector<AppliedDiscount> rulesOfLines() const {
        std::vector<AppliedDiscount> rules;
        for (const SaleLineTotals& line : lines_) {
            for (const AppliedDiscount& rule : line.rules) {
                const auto known = std::find_if(rules.begin(), rules.end(),
                                                [&](auto& one) { return one.ruleId == rule.ruleId; });
                if (known == rules.end()) {
                    rules.push_back(rule);
                } else {
                    known->amount += rule.amount;
                }
            }
        }
        return rules;
    }

    void readTotals() {
        Tugriks items = totals_.itemsTotal, discount = totals_.discountTotal;
        due_ = totals_.due;
        if (reduced_) {
            // The sale's totals include the lines left out, so the sums are built again from those
            // that are listed.
            items = due_ = discount = Tugriks();
            for (const SaleLineTotals& line : lines_) {
                items += line.amount;
                due_ += line.payable;
                discount += line.discount;
            }
        }
        const auto rules = reduced_ ? rulesOfLines() : totals_.rules;
        data_.payable = data_.itemsTotal = hundredths(filing_ ? filing_->receipt.total() : due_);
        // What remains of the prices after line discounts and rules: 10,000 less 500 and 1,000 is
        // 8,500. If 9,350 is due, the other 850 is tax on top.
        Tugriks left = items - discount;
        for (const AppliedDiscount& rule : rules)
            left -= rule.amount;
        // Without discounts there is nothing to explain. With items of 10,000 and 11,000 both due
        // and filed, the method returns below, and the paper shows the filed prices, which lead to
        // 11,000 by themselves.
        const bool isReduced = discount > Tugriks() || !rules.empty();
        // With 8,500 left and 9,350 both due and filed, the gap is tax and gets its own row. Had
        // 9,300 been filed, the discounts would be dropped and the items' total would stay at
        // 9,300.
        const bool hasTaxOnTop = isReduced && left < due_ && hundredths(due_) == data_.payable;
        // Discounts that don't lead to what was filed would only confuse.
        if (filing_ && left != filing_->receipt.total() && !hasTaxOnTop) return;
        data_.itemsTotal = hundredths(items);
        for (const AppliedDiscount& rule : rules)
            data_.discounts.push_back({rule.name, hundredths(-rule.amount)});
        if (discount.value > 0) data_.discounts.push_back({u"Хөнгөлөлт"_s, hundredths(-discount)});
        // Where taxes come on top of the prices.
        if (left < due_ && (!filing_ || hasTaxOnTop))
            data_.discounts.push_back({u"Татвар"_s, hundredths(due_ - left)});
    }

    // The sale's own taxes come first, and an accepted record or a filing then replaces VAT and
    // city tax. Other taxes are listed just for sales that have neither, and from 1 up.
    void readTaxes() {
        for (const SaleTaxTotal& tax : totals_.taxes) {
            const QString code = tax.tax.code.toUpper();
            if (code == u"VAT") {
                data_.vat += tax.amount;
            } else if (code == u"CITY") {
                data_.cityTax += tax.amount;
            } else if (tax.amount.value >= 1 && !filing_ && !accepted_) {
                data_.otherTaxes.push_back({tax.tax.name, tax.amount});
            }
        }
        if (accepted_) {
            data_.vat = accepted_->vat;
            data_.cityTax = accepted_->cityTax;
        }
        if (filing_) {
            data_.vat = filing_->receipt.vat();
            data_.cityTax = filing_->receipt.cityTax();
        }
    }

    void readPayments() {
        std::vector<Tugriks> amounts;
        for (const PaymentTender& payment : receipt_.payments)
            amounts.push_back(payment.amount);
        // Points and credit go behind the tenders so that all are capped together. With two
        // tenders they stand at 2 and 3, which is why the capped list has to keep its length and
        // order.
        amounts.push_back(receipt_.pointsValue);
        amounts.push_back(receipt_.credit);
        if (reduced_) amounts = capAmountsInOrder(amounts, due_);
        const size_t count = receipt_.payments.size();
        for (size_t i = 0; i < count; ++i) {
            // A tender that the capping has brought down to nothing gets no row.
            if (!amounts[i].isZero())
                data_.payments.push_back({receipt_.payments[i].methodName, hundredths(amounts[i])});
        }
        addExtra(u"Ашигласан оноо"_s, amounts[count]);
        addExtra(u"Кредит"_s, amounts[count + 1]);
        data_.isOnCredit = receipt_.credit > Tugriks();
        data_.debtor = sheet_.debtor;
        // Cash received and change belong to the whole sale and wouldn't add up with capped
        // payments.
        if (!reduced_) readCash();
    }

    void addExtra(const QString& label, Tugriks amount) {
        if (amount.value > 0) data_.extras.push_back({label, hundredths(amount)});
    }

    // Once cash was received, the change is listed too, even when it is 0.00.
    void readCash() {
        const Tugriks received = receivedCash(receipt_);
        if (received.isZero()) return;
        data_.extras.push_back({u"Авсан мөнгө"_s, hundredths(received)});
        data_.extras.push_back({u"Хариулт"_s, hundredths(changeOf(receipt_))});
    }

    // Goes from the weakest source to the strongest, each overwriting the one before. The state's
    // text stays from the record.
    void readFiscalState() {
        if (record_) {
            const bool notFiled = record_->state == FiscalReceiptState::notFiled;
            data_.fiscalState = notFiled ? ReceiptFiscalState::notFiled : ReceiptFiscalState::other;
            data_.fiscalStateText = labelOf(record_->state);
        }
        if (accepted_) {
            data_.fiscalState = ReceiptFiscalState::accepted;
            data_.filedAmount = hundredths(accepted_->amount);
        }
        if (filing_) {
            data_.fiscalState = ReceiptFiscalState::filed;
            data_.filedAmount = hundredths(filing_->receipt.total());
        }
    }

    const ReceiptSheet& sheet_;
    const LocalReceipt& receipt_;
    const SaleTotals& totals_;
    const FiledReceipt* filing_;
    const FiscalReceipt* record_;
    const FiscalReceipt* accepted_;
    std::vector<SaleLineTotals> lines_;
    /// Of the filing, those without a line so far.
    std::vector<const PosApiReceiptItem*> items_;
    // The sale has lines that this paper doesn't list, so its totals and payments can't be used as
    // they are.
    bool reduced_ = false;
    // What the listed lines come to; the sale's own due if none is left out.
    Tugriks due_;
    ReceiptPrintData data_;
};

}  // namespace

ReceiptPrintData receiptPrintData(const ReceiptSheet& sheet) {
    return ReceiptReading(sheet).read();
}

}  // namespace zeq
