/*
 * Keeps items in memory and finds them by whole codes through a hash, or by parts of codes and
 * names through a scan. The constructor writes one text per item and notes the item's place in
 * items_ under each of its codes; the searches get from a place back to the item. What they return
 * points into items_, so it must not be used after the index is gone.
 */
#include "app/codes/item_index.h"

#include <algorithm>
#include <array>

#include "app/codes/codes.h"
#include "app/core/literals.h"
#include "app/core/search_text.h"
#include "app/core/search_words.h"

namespace zeq {

namespace {

constexpr size_t mostFound = 12;
/// With more codes than this that fit, names no longer count, unless a name was typed.
constexpr size_t enoughCodes = 5;

/// Whether one of the codes begins with the text. What follows the last line feed is the name.
bool hasCodeWithStart(const QString& lines, const QString& start) {
    if (lines.startsWith(start)) return lines.indexOf(u'\n') >= 0;
    // Each code ends with a line feed and the name doesn't, so a match without a line feed after
    // it is the name. The first match is enough, because the codes stand before the name.
    const qsizetype place = lines.indexOf(u'\n' + start);
    return place >= 0 && lines.indexOf(u'\n', place + 1) >= 0;
}

/// "кола" means the drink, not the chocolate (шоколад) that stands before it in the catalogue. Figures mean
/// "500 г" sooner than a part of some code, and no name is better than another.
SearchWords::Fit fitOf(const QString& lines, const SearchWords& wanted, bool isName) {
    const auto fit = wanted.fitOf(QStringView(lines).mid(lines.lastIndexOf(u'\n') + 1));
    // The larger value is the later group in the results: without letters, a fit that would come
    // before `words` is put among them, except a whole one.
    return isName || fit == SearchWords::Fit::whole ? fit : std::max(fit, SearchWords::Fit::words);
}

bool mayFind(const IndexedItem& item, const ItemIndex::Offered& isOffered) {
    return isOffered ? isOffered(item) : item.offered;
}

}  // namespace

ItemIndex::ItemIndex(std::vector<IndexedItem> items) : items_(std::move(items)) {
    texts_.reserve(items_.size());
    byCode_.reserve(static_cast<qsizetype>(items_.size()) * 2);
    for (quint32 place = 0; place < items_.size(); ++place) {
        const IndexedItem& item = items_[place];
        QString lines;
        const auto note = [&](const QString& text) {
            const QString code = normalizedText(text);
            if (code.isEmpty()) return;
            lines += code + u'\n';
            Places& places = byCode_[comparedCode(text)];
            // Places only grow here, and search() relies on that order for its binary search. An
            // item whose code is also one of its barcodes is noted once.
            if (places.isEmpty() || places.back() != place) places.push_back(place);
        };
        note(item.code);
        for (const QString& barcode : item.barcodes)
            note(barcode);
        texts_.push_back(lines + normalizedText(item.name));
    }
}

std::vector<const IndexedItem*> ItemIndex::search(const QString& text, const Offered& isOffered) const {
    const QString wanted = normalizedText(text);
    if (wanted.isEmpty()) return {};
    const Places known = byCode_.value(comparedCode(text));
    std::vector<const IndexedItem*> exact, starting;
    std::array<std::vector<const IndexedItem*>, size_t(SearchWords::Fit::none) + 1> containing;
    for (const quint32 place : known) {
        if (mayFind(items_[place], isOffered)) exact.push_back(&items_[place]);
    }
    const SearchWords words(wanted, Qt::CaseSensitive);
    const bool isName = std::ranges::any_of(wanted, [](QChar sign) { return sign.isLetter(); });
    for (quint32 place = 0; place < items_.size(); ++place) {
        // For figures the sixth code that fits ends the scan; what was gathered until then still
        // follows in the results.
        if (!isName && exact.size() + starting.size() > enoughCodes) break;
        if (!words.fit(texts_[place]) || !mayFind(items_[place], isOffered)) continue;
        // These are in `exact` already and would be found twice.
        if (std::ranges::binary_search(known, place)) continue;
        const auto fit = fitOf(texts_[place], words, isName);
        const bool isCalledSo = isName && fit == SearchWords::Fit::whole;
        if (!isCalledSo && hasCodeWithStart(texts_[place], wanted)) {
            // More than twelve can't be shown, so the rest is dropped here.
            if (starting.size() < mostFound) starting.push_back(&items_[place]);
            continue;
        }
        // `none` has a group too: the words were looked for in codes and name together, but the
        // fit is that of the name alone.
        auto& alike = containing[size_t(fit)];
        if (alike.size() < mostFound) alike.push_back(&items_[place]);
    }
    std::vector<const IndexedItem*> found = std::move(exact);
    // In a bookshop many codes begin with "НОМ".
    if (isName) {
        auto& calledSo = containing[size_t(SearchWords::Fit::whole)];
        found.insert(found.end(), calledSo.begin(), calledSo.end());
        // Emptied, or the loop over all groups below would add them again.
        calledSo.clear();
    }
    found.insert(found.end(), starting.begin(), starting.end());
    for (const auto& alike : containing)
        found.insert(found.end(), alike.begin(), alike.end());
    // `exact` was gathered without a limit. The min keeps resize from filling a short list up with
    // nulls.
    found.resize(std::min(found.size(), mostFound));
    return found;
}

const IndexedItem* ItemIndex::withCode(const QString& text, const Offered& isOffered) const {
    // Places stand in the order of the items, so the earliest item that may be found wins.
    for (const quint32 place : byCode_.value(comparedCode(text))) {
        if (mayFind(items_[place], isOffered)) return &items_[place];
    }
    return nullptr;
}

bool ItemIndex::knowsCode(const QString& text) const {
    return byCode_.contains(comparedCode(text));
}

}  // namespace zeq
