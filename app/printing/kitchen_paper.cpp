/*
 * Lays out the paper that tells a kitchen station what to make, or what was cancelled.
 * KitchenWriter picks one of three heads, for a cancellation, a counter order or a table, then
 * adds the notice of a reprint, the lines and the reason of a cancellation. kitchenPaper() sets
 * the page around these blocks and puts a cancellation into a frame. Many texts carry a key that
 * names their part of the ticket.
 */
#include "app/printing/kitchen_paper.h"

#include "app/core/dots.h"
#include "app/core/text.h"

namespace zeq {

namespace {

// Pieces go without a unit. The quantity is kept in thousandths, so 2000 of a piece item stands
// for 2.
QString lineText(const KitchenTicketLine& line) {
    const QString unit = line.unit == ItemUnit::piece ? QString() : u' ' + labelOf(line.unit);
    return formatThousandths(line.quantity) + unit + u" × "_s + line.name;
}

/// A lone "1" could be an order's number.
QString tableText(const QString& name) {
    // "12" becomes "Ширээ 12", while a name with a letter in it, such as "VIP 2", stays as it is.
    const bool isNamed = std::ranges::any_of(name, [](QChar each) { return each.isLetter(); });
    return isNamed ? name : u"Ширээ "_s + name;
}

class KitchenWriter {
  public:
    KitchenWriter(const KitchenTicket& ticket, const PaperRoll& roll) : ticket_(ticket), base_(roll.base()) {}

    std::vector<PaperBlock> write() {
        // Cancellation is asked first, so a cancelled counter order gets the cancellation's head
        // although it may have a dining note too.
        if (ticket_.isVoid) {
            writeVoidHead();
        } else if (ticket_.diningNote) {
            writeCounterHead();
        } else {
            writeTableHead();
        }
        if (ticket_.isRepeated) {
            // The notice tells the cook that this sheet replaces earlier ones, so that nothing is
            // made twice. With other tickets named, it replaces those as well.
            PaperText text =
                body(ticket_.others.isEmpty()
                         ? u"Дахин хэвлэв: өмнөх хуудас гарсан бол энэ нь түүнийг орлоно."_s
                         : u"Дахин хэвлэв: өмнөх хуудас болон %1 гарсан бол энэ нь тэдгээрийг орлоно."_s.arg(
                               ownNumbers(ticket_.others)));
            text.weight = TextWeight::bold;
            add(text, "kitchen-ticket-repeated");
        }
        blocks_.push_back(paperRule(2, 0.6 * base_));
        for (const KitchenTicketLine& line : ticket_.lines)
            writeLine(line);
        if (ticket_.isVoid && !ticket_.reason.isEmpty())
            add(body(u"Шалтгаан: "_s + ticket_.reason), "kitchen-ticket-reason");
        return std::move(blocks_);
    }

  private:
    PaperText body(const QString& text) const {
        return {.text = text, .size = 0.95 * base_, .align = Qt::AlignVCenter, .lineHeight = 1.25};
    }
    PaperText station() const {
        PaperText text = body(ticket_.station);
        text.weight = TextWeight::bold;
        return text;
    }
    void add(PaperText text, const char* key) {
        blocks_.push_back(paperText(std::move(text), QLatin1String(key)));
    }
    // The right side stays on one line, as it holds a time or a number; the key goes to the left
    // text.
    void row(PaperText left, const char* leftKey, const QString& right) {
        PaperText value = body(right);
        value.figures = true;
        value.lines = 1;
        blocks_.push_back(paperRow(std::move(left), std::move(value), QLatin1String(leftKey), 0.5 * base_));
    }
    // The heaviest weight, centred; `part` is a multiple of the roll's base size, while `spacing`
    // is taken as given and so is multiplied by the caller.
    void large(const QString& text, double part, const char* key, double spacing = 0) {
        add({.text = text,
             .size = part * base_,
             .weight = TextWeight::heavy,
             .align = Qt::AlignHCenter,
             .lineHeight = 1.25,
             .letterSpacing = spacing},
            key);
    }
    QString time() const { return clockText(ticket_.sentAt); }
    QString number() const { return ownNumbers(u"№"_s + QString::number(ticket_.number)); }
    // Puts the ticket's letter behind every "№": with the letter A, "№12, №13" becomes "№A12,
    // №A13". The text is taken by value because replace() changes it in place.
    QString ownNumbers(QString numbers) const { return numbers.replace(u"№"_s, u"№"_s + ticket_.letter); }

    void writeVoidHead() {
        large(u"ЦУЦЛАВ"_s, 2.2, "kitchen-ticket-cancel", 0.2 * base_);
        // A counter order has its number as its label. tableText() would find no letter in "№12"
        // and call it a table, so such a label is printed as it is.
        const bool isOfCounter = ticket_.tableLabel.startsWith(u'№');
        large(isOfCounter ? ticket_.tableLabel : tableText(ticket_.tableLabel), 2.1, "kitchen-ticket-table");
        // The tables where the order was placed, which may differ from the one it is cancelled
        // for; the line is left out when there are none.
        QStringList before;
        for (const QString& table : ticket_.orderedAt)
            before << tableText(table);
        if (!before.isEmpty())
            large(before.join(u", "_s) + u" дээр захиалсан"_s, 1.4, "kitchen-ticket-ordered-at");
        // Of two that were taken back, each stands for itself.
        row(body(withDots({ticket_.station, ticket_.staffName})), "kitchen-ticket-who",
            withDots({ticket_.number > 0 ? number() : QString(), time()}));
    }
    // The label is the largest text on the ticket, and no separate number is printed beside it.
    // write() comes here only with a dining note, so it can be dereferenced.
    void writeCounterHead() {
        row(station(), "kitchen-ticket-station", time());
        large(ticket_.tableLabel, 4.2, "kitchen-ticket-table");
        PaperText who = body(withDots({*ticket_.diningNote, ticket_.staffName}));
        who.align = Qt::AlignHCenter;
        add(who, "kitchen-ticket-who");
    }
    void writeTableHead() {
        row(station(), "kitchen-ticket-station", number());
        large(tableText(ticket_.tableLabel), 3.1, "kitchen-ticket-table");
        // An unknown number of guests gives an empty text, not a 0.
        const QString guests = ticket_.guests ? QString::number(*ticket_.guests) + u" зочин"_s : QString();
        row(body(withDots({ticket_.staffName, guests})), "kitchen-ticket-who", time());
    }
    // Read from where the cook stands. The remark is what must not be overlooked.
    void writeLine(const KitchenTicketLine& line) {
        // The remark below is a little smaller than the item, 1.9 against 2.2 times the base, but
        // far above the body text at 0.95.
        add({.text = lineText(line),
             .size = 2.2 * base_,
             .weight = TextWeight::heavy,
             .lineHeight = 1.15,
             .stroke = ticket_.isVoid ? 2.0 : 0},
            "kitchen-ticket-line");
        if (!line.note.isEmpty()) {
            add({.text = u"– "_s + line.note,
                 .size = 1.9 * base_,
                 .weight = TextWeight::bold,
                 .lineHeight = 1.15},
                "kitchen-ticket-note");
        }
        blocks_.push_back(paperGap(0.5 * base_));
    }

    // Only referred to, so the ticket must live until write() is done.
    const KitchenTicket& ticket_;
    double base_;
    std::vector<PaperBlock> blocks_;
};

}  // namespace

Paper kitchenPaper(const KitchenTicket& ticket, const PaperRoll& roll) {
    const double base = roll.base();
    Paper paper{.key = ticket.isVoid ? u"kitchen-void-slip"_s : u"kitchen-ticket"_s,
                .width = roll.units(),
                .dotsPerUnit = roll.dotsPerUnit(),
                .margins = {base, base, base, 2 * base},
                .blocks = KitchenWriter(ticket, roll).write()};
    // The finished blocks are moved into a single frame block, which then takes their place. The
    // inset keeps them off the frame's line, and the page margins stay outside it.
    if (ticket.isVoid) {
        const double inside = 0.9 * base;
        paper.blocks = {{.kind = PaperBlock::frame,
                         .line = 3,
                         .inner = std::move(paper.blocks),
                         .inset = {inside, inside, inside, inside}}};
    }
    return paper;
}

}  // namespace zeq
