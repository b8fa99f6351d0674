/*
 * Lays out a receipt's data as a column of paper blocks, from the shop's name down to the thanks.
 * Sizes are multiples of the roll's base text size and rules are counted in printer dots, so the
 * same layout serves rolls of different widths. Most optional parts vanish through helpers that
 * skip empty texts. Nothing is drawn here: the finished paper goes back to the caller.
 */
#include "app/printing/receipt_paper.h"

#include "app/core/literals.h"

namespace zeq {

namespace {

constexpr TextWeight bold = TextWeight::bold;

class ReceiptWriter {
  public:
    // A dot is given in paper units: at 8 dots a unit it is 0.125, so a rule of 3 dots is 0.375
    // units thick. The roll has to have more than 0 dots a unit.
    ReceiptWriter(const ReceiptPrintData& data, const PaperRoll& roll)
        : data_(data), size_(roll.base()), dot_(1 / roll.dotsPerUnit()) {
        paper_ = {.key = u"receipt-paper"_s,
                  .width = roll.units(),
                  .dotsPerUnit = roll.dotsPerUnit(),
                  .margins = {0.8 * size_, 1.2 * size_, 0.8 * size_, 1.2 * size_}};
    }

    // Blocks are appended in the order of these calls, which is their order on paper. The paper is
    // moved out at the end, so a writer serves for one receipt.
    Paper write(const QString& mark) {
        if (!mark.isEmpty()) writeMark(mark);
        writeHead();
        writeCallNumber();
        sectionRule();
        writeLines();
        sectionRule();
        writeTotals();
        writePayments();
        writeFiscalBlock();
        gap(0.6);
        centred(data_.title.isEmpty() ? u"Баярлалаа"_s : u"Баярлалаа, "_s + data_.title, "receipt-thanks");
        return std::move(paper_);
    }

  private:
    void add(PaperBlock block) { paper_.blocks.push_back(std::move(block)); }
    // `part` is a share of the text size: 0.6 at size 10 leaves 6 units.
    void gap(double part) { add(paperGap(part * size_)); }
    // Whole dots keep a rule equally strong on printers of different resolution. Sections get 3,
    // items 2.
    void sectionRule() { add(paperRule(3 * dot_, 0.5 * size_)); }
    void itemRule() { add(paperRule(2 * dot_, 0.3 * size_)); }
    PaperText plain(const QString& text) const { return {.text = text, .size = size_}; }

    // An empty text adds no block, which lets callers pass optional fields unchecked. A text that
    // already has a label in front isn't empty, so there the value has to be checked first, as
    // labelled() does.
    void text(PaperText text, const char* key) {
        if (!text.text.isEmpty()) add(paperText(std::move(text), QLatin1String(key)));
    }
    void centred(const QString& words, const char* key, TextWeight weight = TextWeight::regular,
                 double part = 1) {
        text({.text = words, .size = part * size_, .weight = weight, .align = Qt::AlignHCenter}, key);
    }
    void labelled(const QString& label, const QString& value, const char* key) {
        if (!value.isEmpty()) text(plain(label + u": "_s + value), key);
    }

    // The label may wrap onto a second line; the value has one line for itself.
    void row(const QString& label, const QString& value, const QString& key,
             TextWeight weight = TextWeight::regular) {
        PaperBlock block = paperRow(
            {.text = label, .size = size_, .weight = weight, .lines = 2},
            {.text = value, .size = size_, .weight = weight, .lines = 1, .figures = true}, key, size_);
        block.below = 0.25 * size_;
        add(std::move(block));
    }
    void row(const ReceiptAmount& entry, const QString& key = {}) {
        row(entry.label, receiptMoney(entry.amount), key);
    }

    // A free part, then price, quantity and amount.
    void figures(const QString& first, const QStringList& values, TextWeight weight, const QString& key) {
        // With the 3 of the first cell the columns share the width as 3:4:3:4, so quantity is
        // narrower than price and amount. Header and items both come through here, which keeps
        // their columns in line.
        constexpr double shares[] = {4, 3, 4};
        PaperBlock line{.key = key, .spacing = 0.4 * size_};
        line.content.push_back({{.text = first, .size = size_, .weight = weight, .lines = 1, .figures = true},
                                PaperCell::share,
                                3});
        // `values` has to have three entries, as they are read by index without a check.
        for (int i = 0; i < 3; ++i) {
            line.content.push_back({{.text = values[i],
                                     .size = size_,
                                     .weight = weight,
                                     .align = Qt::AlignRight,
                                     .lines = 1,
                                     .figures = true},
                                    PaperCell::share,
                                    shares[i]});
        }
        add(std::move(line));
    }

    void writeMark(const QString& mark) {
        PaperText words{.text = mark, .size = size_, .weight = bold, .align = Qt::AlignHCenter};
        add({.kind = PaperBlock::frame,
             .key = u"receipt-sample-label"_s,
             .line = 3 * dot_,
             .inner = {paperText(words)},
             .inset = {0, 0.2 * size_, 0, 0.2 * size_}});
        gap(0.6);
    }

    void writeHead() {
        text({.text = data_.title, .size = size_, .weight = bold, .align = Qt::AlignHCenter, .lines = 4},
             "receipt-shop-name");
        centred(data_.headerLine, "receipt-branch-name");
        // The seller is named only if that adds something to the title.
        if (data_.sellerName != data_.title) centred(data_.sellerName, "receipt-seller-name");
        centred(data_.address, "receipt-shop-address");
        if (!data_.phone.isEmpty()) centred(u"Утас: "_s + data_.phone, "receipt-shop-phone");
        text({.text = u'#' + data_.number, .size = size_, .align = Qt::AlignRight, .figures = true},
             "receipt-number");
        // The mark of a copy stands above date and receipt id, with its letters spaced out.
        if (data_.copy) {
            text({.text = u"ХУУЛБАР"_s,
                  .size = size_,
                  .weight = bold,
                  .align = Qt::AlignHCenter,
                  .letterSpacing = 0.3 * size_},
                 "receipt-copy-mark");
            gap(0.2);
        }
        text({.text = u"Огноо: "_s + data_.date, .size = size_, .figures = true}, "receipt-fiscal-date");
        labelled(u"ТТД"_s, data_.sellerTin, "receipt-seller-tin");
        writeReceiptId();
        // The buyer's name depends on the taxpayer number: without the number neither is printed.
        if (!data_.buyerTin.isEmpty()) {
            labelled(u"Худалдан авагч"_s, data_.buyerName, "receipt-buyer-name");
            labelled(u"Худалдан авагчийн ТТД"_s, data_.buyerTin, "receipt-buyer-tin");
        }
        if (!data_.table.isEmpty())
            text({.text = u"Ширээ: "_s + data_.table, .size = size_, .weight = bold}, "receipt-table");
    }

    void writeReceiptId() {
        if (data_.receiptId.isEmpty()) return;
        text(plain(u"ДДТД:"_s), "receipt-ddtd");
        // The number has a single line to fit on, hence the smaller size.
        text({.text = data_.receiptId,
              .size = 0.8 * size_,
              .align = Qt::AlignHCenter,
              .lines = 1,
              .figures = true},
             "receipt-ddtd-number");
        gap(0.25);
    }

    // Brings its own rule, and the one that write() adds next closes the block. Without a call
    // number only that one separates head and items.
    void writeCallNumber() {
        if (data_.callNumber.isEmpty()) return;
        sectionRule();
        centred(u"Таны дугаар"_s, "receipt-call-caption", TextWeight::regular, 0.9);
        // Meant to be read from afar: at a text size of 10 it is 54 high.
        text({.text = data_.callNumber,
              .size = 5.4 * size_,
              .weight = TextWeight::heavy,
              .align = Qt::AlignHCenter,
              .lines = 2,
              .lineHeight = 1.05,
              .figures = true},
             "receipt-call-number");
        centred(data_.callLine, "receipt-call-line", TextWeight::regular, 0.9);
    }

    void writeLines() {
        figures(u"Бараа"_s, {u"Үнэ"_s, u"Тоо"_s, u"Нийт"_s}, bold, {});
        gap(0.2);
        bool first = true;
        for (const ReceiptPrintLine& line : data_.lines) {
            // `first` turns false on the first pass, so rules stand between items and not above
            // the first.
            if (!std::exchange(first, false)) itemRule();
            text({.text = line.name, .size = size_, .lines = 4}, "receipt-item-name");
            if (!line.note.isEmpty()) {
                add(paperText({.text = u"– "_s + line.note, .size = 0.85 * size_},
                              u"receipt-item-note-"_s + line.key));
            }
            // The name has its own row above, so the first cell stays empty. The key tells whether
            // the line was matched with an item of the filing.
            figures({}, {line.unitPrice, line.quantity, line.amount}, TextWeight::regular,
                    (line.filed ? u"receipt-item-filed-"_s : u"receipt-item-"_s) + line.key);
            // City tax is in hundredths, so a row appears from 0.01 up.
            if (line.cityTax.value >= 1) row({u"НХАТ"_s, line.cityTax}, u"receipt-item-city-"_s + line.key);
        }
    }

    void writeTotals() {
        row({u"Нийт дүн"_s, data_.itemsTotal}, u"receipt-total"_s);
        for (const ReceiptAmount& discount : data_.discounts)
            row(discount);
        writePayable();
        // Such a paper is no tax receipt and shows no taxes. writeFiscalBlock() says so in words
        // for the same two states.
        if (data_.fiscalState == ReceiptFiscalState::notFiled ||
            data_.fiscalState == ReceiptFiscalState::none)
            return;
        // Goes back from the amount to pay: 11,200.00 less 1,000.00 VAT and 200.00 city tax leaves
        // 10,000.00. Other taxes have to come off as well, since they get rows of their own below.
        Hundredths net = data_.payable - data_.vat - data_.cityTax;
        for (const ReceiptAmount& tax : data_.otherTaxes)
            net -= tax.amount;
        row({u"НӨАТ"_s, data_.vat}, u"receipt-vat"_s);
        row({u"НӨАТ-гүй"_s, net}, u"receipt-net"_s);
        row({u"НХАТ"_s, data_.cityTax}, u"receipt-city-tax"_s);
        for (const ReceiptAmount& tax : data_.otherTaxes)
            row(tax);
    }

    // What everybody looks for.
    void writePayable() {
        // Built by hand because row() gives both cells the same size and weight, while this amount
        // is larger and heavier than its label.
        PaperBlock block = paperRow(
            {.text = u"Төлөх дүн"_s, .size = size_, .weight = bold, .align = Qt::AlignVCenter, .lines = 2},
            {.text = receiptMoney(data_.payable),
             .size = 1.6 * size_,
             .weight = TextWeight::heavy,
             .align = Qt::AlignVCenter,
             .lines = 1,
             .lineHeight = 1.2,
             .figures = true},
            u"receipt-payable"_s, size_);
        block.below = 0.25 * size_;
        add(std::move(block));
    }

    void writePayments() {
        gap(0.3);
        text({.text = u"Төлсөн дүн"_s, .size = size_, .weight = bold}, "receipt-paid");
        // Payments are numbered in their keys, as the same method can occur twice.
        for (size_t i = 0; i < data_.payments.size(); ++i)
            row(data_.payments[i], u"receipt-paid-%1"_s.arg(i));
        for (const ReceiptAmount& extra : data_.extras)
            row(extra);
        // The rest is for sales on credit. If the debtor's name is unknown, the line to sign on is
        // printed all the same.
        if (!data_.isOnCredit) return;
        labelled(u"Кредитээр авсан"_s, data_.debtor, "receipt-debtor");
        gap(1);
        text(plain(u"Гарын үсэг: ______________"_s), "receipt-signature");
    }

    void writeFiscalBlock() {
        switch (data_.fiscalState) {
            case ReceiptFiscalState::none:
            case ReceiptFiscalState::notFiled:
                gap(0.5);
                centred(u"Татварын баримт биш"_s, "receipt-not-tax-receipt", bold);
                return;
            // There is an e-receipt on record but it is not accepted, so its state stands here in
            // place of an amount.
            case ReceiptFiscalState::other:
                sectionRule();
                row(u"И-баримт"_s, data_.fiscalStateText, {});
                return;
            // Both go on below. An accepted receipt without its filing, such as a copy, has no
            // lottery number or QR code and ends after the amount.
            case ReceiptFiscalState::accepted:
            case ReceiptFiscalState::filed:
                break;
        }
        sectionRule();
        if (!data_.lottery.isEmpty()) {
            add(paperRow(plain(u"Сугалааны дугаар:"_s),
                         {.text = data_.lottery, .size = size_, .weight = bold, .lines = 1, .figures = true},
                         u"receipt-lottery"_s, size_));
        }
        if (data_.filedAmount) row({u"И-баримт дүн:"_s, *data_.filedAmount}, u"receipt-ebarimt-amount"_s);
        if (data_.qrData.isEmpty()) return;
        gap(0.6);
        // The code may take up the whole width of the paper, so its height is set to the same.
        add({.kind = PaperBlock::qr, .key = u"receipt-qr"_s, .height = paper_.width, .code = data_.qrData});
    }

    // A reference: the data has to outlive the writer, which receiptPaper() ensures by using it up
    // within one expression.
    const ReceiptPrintData& data_;
    double size_;
    double dot_;
    Paper paper_;
};

}  // namespace

Paper receiptPaper(const ReceiptPrintData& data, const PaperRoll& roll, const QString& mark) {
    return ReceiptWriter(data, roll).write(mark);
}

}  // namespace zeq
