/*
 * Looks for typed text in names, first as it stands and then word by word. Both the typed text and
 * the names are read by the same rules of what a word is and where a unit begins. Because the walk
 * through a line is slow, fit() and fitOf() first ask whether the longest piece occurs at all.
 */
#include "app/core/search_words.h"

#include <QStringTokenizer>
#include <algorithm>

#include "app/core/search_text.h"

namespace zeq {

namespace {

/// Whether it belongs to a word: a letter, a figure, or the mark in "0.5".
bool isInWord(QStringView text, qsizetype at) {
    const QChar sign = text[at];
    if (sign.isLetterOrNumber()) return true;
    return (sign == u'.' || sign == u',') && at > 0 && at + 1 < text.size() && text[at - 1].isDigit() &&
           text[at + 1].isDigit();
}

/// The unit behind a number is a word of its own, with a blank or without.
bool isUnit(QChar before, QChar sign) {
    return before.isDigit() && sign.isLetter();
}

// "1л" has two starts, at the figure and at the letter, so the typed words "1" and "л" both find
// it. The figures behind the mark in "3.2" start nothing.
bool isWordStart(QStringView text, qsizetype at) {
    if (!isInWord(text, at)) return false;
    return at == 0 || !isInWord(text, at - 1) || isUnit(text[at - 1], text[at]);
}

// A unit without a blank stays with its number: "сүү, 0.5л" gives "сүү" and "0.5л". The comma is
// left out, as no figure stands before it.
QStringList wordsOf(const QString& text) {
    QStringList words;
    for (qsizetype at = 0; at < text.size(); ++at) {
        if (!isInWord(text, at)) continue;
        if (at == 0 || !isInWord(text, at - 1)) words << QString();
        words.back() += text[at];
    }
    return words;
}

// Cuts between number and unit, since a name may have a blank there: "1л" counts as "1" and "л".
// Of equally long pieces the first stays.
QString longestPiece(const QStringList& words) {
    QString longest;
    for (const QString& word : words) {
        qsizetype from = 0;
        for (qsizetype at = 1; at <= word.size(); ++at) {
            if (at < word.size() && !isUnit(word[at - 1], word[at])) continue;
            if (at - from > longest.size()) longest = word.mid(from, at - from);
            from = at;
        }
    }
    return longest;
}

}  // namespace

// Each member is made from the one before it, so they must stay declared in this order.
SearchWords::SearchWords(const QString& typed, Qt::CaseSensitivity letters)
    : typed_(normalizedText(typed), letters),
      words_(wordsOf(typed_.pattern())),
      piece_(longestPiece(words_), letters) {}

bool SearchWords::fit(QStringView lines) const {
    if (isEmpty() || typed_.indexIn(lines) >= 0) return true;
    // A text of marks alone, such as "%", has no words and can only fit as it stands. Without the
    // piece no line can have all words.
    if (words_.isEmpty() || piece_.indexIn(lines) < 0) return false;
    for (const QStringView line : lines.tokenize(u'\n')) {
        if (haveAll(line)) return true;
    }
    return false;
}

bool SearchWords::fitAny(const QStringList& texts) const {
    return isEmpty() || std::ranges::any_of(texts, [this](const QString& text) { return fit(text); });
}

SearchWords::Fit SearchWords::fitOf(QStringView name) const {
    const qsizetype length = typed_.pattern().size(), first = typed_.indexIn(name);
    if (first == 0) return length == name.size() ? Fit::whole : Fit::start;
    const bool hasWords = !words_.isEmpty() && piece_.indexIn(name) >= 0 && haveAll(name);
    if (hasWords && isAt(name, 0, words_.front())) return Fit::firstWord;
    // A find at 0 has returned above, so there is a character before each find here. Later finds
    // count, too: the first may be inside a word and the next at the beginning of one.
    for (qsizetype at = first; at >= 0; at = typed_.indexIn(name, at + 1)) {
        if (!name[at - 1].isLetterOrNumber()) return Fit::startOfWord;
    }
    return hasWords ? Fit::words : first >= 0 ? Fit::inside : Fit::none;
}

// Each word is looked for by itself: their order doesn't matter, and two may be found at the same
// place.
bool SearchWords::haveAll(QStringView line) const {
    return std::ranges::all_of(words_, [&](const QString& word) {
        for (qsizetype at = 0; at < line.size(); ++at) {
            if (isAt(line, at, word) && isWordStart(line, at)) return true;
        }
        return false;
    });
}

// The word must be in small letters already. With "1л" at the "1" of "1 л", the blank is skipped
// before "л" is compared, so the place in the line runs ahead of the one in the word.
bool SearchWords::isAt(QStringView line, qsizetype at, QStringView word) const {
    for (qsizetype i = 0; i < word.size(); ++i, ++at) {
        // "1л" means "1 л".
        if (i > 0 && at < line.size() && line[at] == u' ' && isUnit(word[i - 1], word[i])) ++at;
        if (at >= line.size() || (line[at] != word[i] && line[at].toLower() != word[i])) return false;
    }
    return true;
}

}  // namespace zeq
