/*
 * Splits the lines of an order by what the kitchen has been sent: what it still lacks, and what
 * went to it in which round. The rounds are rebuilt from the batches that the lines keep, with one
 * more round for whatever part of a sent quantity no batch accounts for. Nothing is stored here:
 * the results are copies, with the texts that head them.
 */
#include "app/tables/send_rounds.h"

#include <algorithm>

#include "app/core/dots.h"
#include "app/core/text.h"
#include "app/sale/remarks.h"
#include "app/tables/floor_facts.h"

namespace zeq {

namespace {

void addEntry(SendRound& round, const OrderLine& line, Thousandths quantity, const QString& station) {
    // One dish at one station is one entry, whichever lines or batches it came from. The first
    // one's line stays, with its note.
    const auto same = std::ranges::find_if(round.entries, [&](const SendRound::Entry& entry) {
        return entry.line.product.id == line.product.id && entry.station == station;
    });
    if (same == round.entries.end())
        round.entries.push_back({line, quantity, station});
    else
        same->quantity += quantity;
}

}  // namespace

Tugriks UnsentLine::amount() const {
    // Where priceOf gives nothing, the part counts as zero.
    return priceOf(line.product.price, quantity).value_or(Tugriks());
}

std::vector<UnsentLine> unsentLines(const std::vector<OrderLine>& lines) {
    std::vector<UnsentLine> unsent;
    for (const OrderLine& line : lines) {
        if (line.quantity > line.sentQuantity) unsent.push_back({line, line.quantity - line.sentQuantity});
    }
    return unsent;
}

QString SendRound::title() const {
    if (!at) return u"Өмнө илгээсэн"_s;
    return u"%1-р илгээлт · %2"_s.arg(number).arg(clockText(*at));
}

QString SendRound::stations() const {
    QStringList stations;
    for (const Entry& entry : entries) {
        if (!entry.station.isEmpty() && !stations.contains(entry.station)) stations << entry.station;
    }
    return stations.join(u" · "_s);
}

std::vector<SendRound> sendRounds(const std::vector<OrderLine>& lines,
                                  const std::function<QString(const Product&)>& stationOf) {
    SendRound earlier;
    std::map<Instant, SendRound> rounds;
    for (const OrderLine& line : lines) {
        Thousandths left = line.sentQuantity;
        for (const KitchenSend& send : line.sends) {
            // Batches can add up to more than is still counted as sent, so the later ones are cut:
            // with 3 sent, batches of 2 and 2 give 2 and 1. With 5 sent, the 1 left over goes to
            // `earlier`.
            const Thousandths quantity = std::min(send.quantity, left);
            if (quantity <= Thousandths()) continue;
            OrderLine told = line;
            told.note = send.note;
            addEntry(rounds[send.at], told, quantity, send.station);
            left -= quantity;
        }
        if (left <= Thousandths()) continue;
        OrderLine told = line;
        told.note = sentNote(line, left);
        addEntry(earlier, told, left, stationOf(line.product));
    }
    std::vector<SendRound> all;
    if (!earlier.entries.empty()) all.push_back(std::move(earlier));
    int number = 0;
    // The map is sorted by time, so the numbers follow the clock. `earlier` isn't counted.
    for (auto& [at, round] : rounds) {
        round.at = at;
        round.number = ++number;
        all.push_back(std::move(round));
    }
    return all;
}

QString seatedSummary(Instant openedAt, Instant now, const QString& waiter) {
    return withDots(
        {u"Суусан "_s + clockText(openedAt), u"%1 мин"_s.arg(minutesBetween(openedAt, now)), waiter});
}

}  // namespace zeq
