/*
 * Turns a line the kitchen already has into a button whose popup offers to cancel it, in whole or
 * by the piece, or to move it. sentLineEntries() decides from the refusal and the quantity what is
 * offered, and pairs each row with the work behind it. sentLineMenu() draws the button and calls
 * sentLineEntries() twice: for the rows when the menu opens, and again for the work of the chosen
 * place.
 */
#include "app/tables/ui/sent_line_menu.h"

#include "app/core/literals.h"
#include "app/kit/marks/label.h"
#include "app/sale/remarks.h"

namespace zeq {

std::vector<SentLineEntry> sentLineEntries(const SentLine& line, const SentLineActions& actions) {
    // The entries outlive this call, so the work keeps its own copy of the callback, quantity and
    // remark; the prefix is read at once.
    const QString& prefix = line.prefix;
    const auto takeBack = [&](const QString& key, const QString& text, Thousandths quantity,
                              const QString& remark = {}) {
        return SentLineEntry{{.key = prefix + key, .text = text, .danger = true},
                             [call = actions.takeBack, quantity, remark] { call(quantity, remark); }};
    };
    std::vector<SentLineEntry> entries;
    // A refused line still shows its cancel row, disabled, with the reason below it. Neither has
    // work.
    if (!line.refusal.isEmpty()) {
        entries.push_back({{.key = prefix + u"-cancel"_s, .text = u"Цуцлах"_s, .enabled = false}, {}});
        // Quantities are in thousandths: 1000 is one piece. A line of 3000 offers to take back
        // 1000 or all 3000; one of 500 gets the single row below, for 500.
        entries.push_back({{.key = prefix + u"-reason"_s, .text = line.refusal, .enabled = false}, {}});
    } else if (line.quantity > Thousandths(1000)) {
        entries.push_back(takeBack(u"-cancel-one"_s, u"Нэгийг цуцлах"_s, Thousandths(1000)));
        const QStringList remarks = remarksOfSome(line.note, remarkedPieces({}, line.quantity));
        for (const QString& remark : remarks) {
            // The remark's place in the list makes the key: the first ends in "-cancel-one-0".
            const QString key = u"-cancel-one-%1"_s.arg(remarks.indexOf(remark));
            entries.push_back(takeBack(key, u"Нэгийг цуцлах – "_s + remark, Thousandths(1000), remark));
        }
        entries.push_back(takeBack(u"-cancel"_s, u"Бүгдийг цуцлах"_s, line.quantity));
    } else {
        entries.push_back(takeBack(u"-cancel"_s, u"Цуцлах"_s, line.quantity));
    }
    entries.push_back({{.key = prefix + u"-move"_s, .text = u"Мөр шилжүүлэх"_s}, actions.move});
    return entries;
}

KitLinkButton* sentLineMenu(const SentLine& line, QWidget* leading, const SentLineActions& actions) {
    auto* texts = column();
    texts->add(new Label(line.name, {.size = 15, .weight = TextWeight::strong}));
    if (!line.note.isEmpty()) {
        auto* note = new Label(u"– "_s + line.note, {.size = 13, .colour = &SurfaceTheme::inkMuted});
        note->setObjectName(line.prefix + u"-note"_s);
        texts->add(note);
    }
    auto* station = new Label(line.station, {.size = 13, .colour = &SurfaceTheme::inkMuted});
    station->setObjectName(line.prefix + u"-station"_s);
    auto* first = column();
    first->add(leading);
    auto* all = row();
    all->gap(8).add(holder(first)).add(holder(texts), 1, Qt::AlignVCenter).add(station, 0, Qt::AlignVCenter);
    auto* button = new KitLinkButton(line.prefix + u"-menu"_s, holder(all), {});
    const auto rows = [line, actions] {
        std::vector<PopupRow> rows;
        for (const SentLineEntry& entry : sentLineEntries(line, actions))
            rows.push_back(entry.row);
        return rows;
    };
    // The place is an index into the rows shown. It fits because both lambdas copied the same line
    // and actions, so the order of the entries is the same. The work is tested because the
    // disabled rows carry an empty function.
    opensMenu(button, rows, [line, actions](int place) {
        if (const auto work = sentLineEntries(line, actions)[size_t(place)].work) work();
    });
    return button;
}

}  // namespace zeq
