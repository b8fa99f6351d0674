/*
 * Makes up receipts, kitchen tickets and price labels and lays them out with a printer's own
 * settings. samplePaper() chooses by the printer's role and hands the sample data to the paper
 * function of that kind. Receipts carry the shop's names and table, tickets the printer's name as
 * their station. The time comes from the caller.
 */
#include "app/printing/sample_papers.h"

#include "app/core/day_text.h"
#include "app/core/hundredths.h"
#include "app/core/text.h"
#include "app/printing/receipt_paper.h"
#include "app/sale/taxes.h"

namespace zeq {

namespace {

// Quantities are in thousandths: 2000 is two pieces, 340 is 0.340 of a kilogram.
struct SampleLine {
    const char* key;
    const char16_t* name;
    Tugriks price;
    Thousandths quantity;
};
constexpr SampleLine sampleLines[] = {
    {"water", u"Цэвэр ус 500 мл", Tugriks(1500), Thousandths(2000)},
    {"bread", u"Цагаан талх", Tugriks(2100), Thousandths(1000)},
    {"tomato", u"Лооль", Tugriks(3235), Thousandths(340)},
};
// 1000 basis points are 10 percent.
constexpr BasisPoints sampleVat{1000};

// Needs data.payable to be set already, since the filed amount is copied from it.
void fillFiling(ReceiptPrintData& data, const SampleShop& shop) {
    data.fiscalState = ReceiptFiscalState::filed;
    data.sellerTin = shop.merchantTin.isEmpty() ? QString(11, u'0') : shop.merchantTin;
    data.receiptId = QString(33, u'0');
    data.lottery = u"AA 00000000"_s;
    data.filedAmount = data.payable;
    data.qrData = QString(166, u'0');
}

}  // namespace

ReceiptPrintData sampleReceipt(const SampleShop& shop, Instant time) {
    ReceiptPrintData data{.title = shop.name,
                          .sellerName = shop.merchantName,
                          .number = u"00000"_s,
                          .date = formatSlashDateTime(time) + u":00"_s,
                          .table = shop.table};
    Tugriks total;
    for (const SampleLine& line : sampleLines) {
        const Tugriks amount = *priceOf(line.price, line.quantity);
        // Only a quantity that isn't whole gets the unit: 340 % 1000 leaves 340, while 2000 leaves
        // 0 and shows as a bare number.
        const bool weighed = line.quantity.value % 1000 != 0;
        data.lines.push_back({.key = QLatin1String(line.key),
                              .name = QString::fromUtf16(line.name),
                              .unitPrice = commaGrouped(line.price.value),
                              .quantity = formatThousandths(line.quantity) + (weighed ? u" кг"_s : QString()),
                              .amount = commaGrouped(amount.value)});
        total += amount;
    }
    data.itemsTotal = data.payable = hundredths(total);
    // The tax is a part of the total and isn't added to it, so payable stays equal to itemsTotal.
    // One rate goes in, and its tax is taken from index 0.
    data.vat = taxesContainedIn(total, {sampleVat}).at(0);
    data.payments = {{u"Бэлнээр"_s, data.payable}};
    if (shop.files) fillFiling(data, shop);
    return data;
}

KitchenTicket sampleTicket(const QString& station, Instant time) {
    // A name of nothing but spaces counts as empty; any other is used untrimmed.
    return {.station = station.trimmed().isEmpty() ? u"Гал тогоо"_s : station,
            .tableLabel = u"Туршилт"_s,
            .staffName = u"Сараа"_s,
            .sentAt = time,
            .number = 12,
            .lines = {{u"sample-1"_s, u"Хуушуур"_s, u"Сонгиногүй"_s, Thousandths(2000)},
                      {u"sample-2"_s, u"Цуйван"_s, u"Хурдан"_s, Thousandths(1000)}},
            .guests = 2};
}

PriceLabel sampleLabel(Instant time) {
    return {u"Лооль"_s, u"487000000001"_s, Tugriks(4500), time};
}

Paper samplePaper(const PrinterConfig& printer, const SampleShop& shop, Instant time) {
    switch (printer.role) {
        case PrinterRole::kitchen:
            return kitchenPaper(sampleTicket(printer.name, time), printer.roll);
        case PrinterRole::label:
            return labelPaper(sampleLabel(time), printer.label);
        case PrinterRole::receipt:
            break;
    }
    // Receipts leave the switch to end here, so the function returns a paper on every path.
    return receiptPaper(sampleReceipt(shop, time), printer.roll, u"ЖИШЭЭ · Татварын баримт биш"_s);
}

}  // namespace zeq
