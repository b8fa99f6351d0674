/*
 * Finds items by code, barcode or name in lists that the constructor prepares once. texts_ holds
 * for each item its codes, a line feed behind each, and then its name; byCode_ leads from a
 * compared code to the places of its items. search() joins exact codes, beginnings of codes and
 * other matches in that order, while withCode() and knowsCode() start from byCode_ alone. The
 * returned pointers lead into items_, so they are good no longer than the index.
 */
#include "app/kit/pickers/item_index.h"

#include <QStringMatcher>
#include <algorithm>
#include <array>

#include "app/codes/codes.h"
#include "app/core/literals.h"
#include "app/core/search_text.h"

namespace zeq {

namespace {

constexpr size_t mostFound = 12;
/// With more codes than this that fit, names no longer count.
constexpr size_t enoughCodes = 5;

/// Whether one of the codes begins with the text. What follows the last line feed is the name.
bool hasCodeWithStart(const QString& lines, const QString& start) {
    // With the lines "4711", "4860" and "кола" the text "48" has a line feed before and after it,
    // so it begins a code; "ко" has none after it, so it begins the name.
    if (lines.startsWith(start)) return lines.indexOf(u'\n') >= 0;
    const qsizetype place = lines.indexOf(u'\n' + start);
    return place >= 0 && lines.indexOf(u'\n', place + 1) >= 0;
}

/// How a text lies in what is known of an item, from the best.
enum class Fit { name, startOfName, startOfWord, inside };
constexpr size_t fits = 4;

/// "кола" means the drink, not the chocolate (шоколад) that stands before it in the catalogue.
Fit fitOf(const QString& lines, const QStringMatcher& wanted) {
    const qsizetype name = lines.lastIndexOf(u'\n') + 1, length = wanted.pattern().size();
    Fit best = Fit::inside;
    // Starts behind the codes, so a match in a code alone stays inside. For "кола" the name "кола
    // зеро" gives startOfName, "пепси кола" startOfWord.
    for (qsizetype at = wanted.indexIn(lines, name); at >= 0; at = wanted.indexIn(lines, at + 1)) {
        if (at == name) return name + length == lines.size() ? Fit::name : Fit::startOfName;
        if (!lines[at - 1].isLetterOrNumber()) best = Fit::startOfWord;
    }
    return best;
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
            // A code that repeats within one item is noted once. Places are added in ascending
            // order, which the binary_search() in search() needs.
            if (places.isEmpty() || places.back() != place) places.push_back(place);
        };
        note(item.code);
        for (const QString& barcode : item.barcodes)
            note(barcode);
        texts_.push_back(lines + normalizedText(item.name));
    }
}

std::vector<const IndexedItem*> ItemIndex::search(const QString& text) const {
    const QString wanted = normalizedText(text);
    if (wanted.isEmpty()) return {};
    const Places known = byCode_.value(comparedCode(text));
    std::vector<const IndexedItem*> exact, starting;
    std::array<std::vector<const IndexedItem*>, fits> containing;
    for (const quint32 place : known) {
        if (items_[place].offered) exact.push_back(&items_[place]);
    }
    const QStringMatcher matcher(wanted);
    const bool isName = std::ranges::any_of(wanted, [](QChar sign) { return sign.isLetter(); });
    // At six exact and starting codes the loop ends; what containing has collected by then still
    // follows them.
    for (quint32 place = 0; place < items_.size() && exact.size() + starting.size() <= enoughCodes; ++place) {
        if (matcher.indexIn(texts_[place]) < 0 || !items_[place].offered) continue;
        if (std::ranges::binary_search(known, place)) continue;
        if (hasCodeWithStart(texts_[place], wanted)) {
            starting.push_back(&items_[place]);
            continue;
        }
        const Fit fit = isName ? fitOf(texts_[place], matcher) : Fit::inside;
        // More than mostFound of one kind couldn't be shown anyway.
        if (auto& alike = containing[size_t(fit)]; alike.size() < mostFound) alike.push_back(&items_[place]);
    }
    std::vector<const IndexedItem*> found = std::move(exact);
    found.insert(found.end(), starting.begin(), starting.end());
    for (const auto& alike : containing)
        found.insert(found.end(), alike.begin(), alike.end());
    found.resize(std::min(found.size(), mostFound));
    return found;
}

const IndexedItem* ItemIndex::withCode(const QString& text) const {
    for (const quint32 place : byCode_.value(comparedCode(text))) {
        if (items_[place].offered) return &items_[place];
    }
    return nullptr;
}

// Unlike withCode() it counts items that aren't offered, so a code can be known and still find
// nothing.
bool ItemIndex::knowsCode(const QString& text) const {
    return byCode_.contains(comparedCode(text));
}

}  // namespace zeq
