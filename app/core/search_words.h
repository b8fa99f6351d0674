#pragma once

#include <QString>
#include <QStringMatcher>

namespace zeq {

/// What somebody looks for in names and codes: the text as it was typed, or each of its words at the
/// beginning of a word, in whatever order. "сүү 1л" means "Сүү 3.2% 1 л", too.
class SearchWords {
  public:
    /// How a name fits, from the best.
    enum class Fit {
        whole,
        /// It begins with the text.
        start,
        /// It has all words and begins with the first.
        firstWord,
        /// The text stands behind another word.
        startOfWord,
        words,
        inside,
        none
    };

    SearchWords() = default;
    /// `letters`: sensitive where all texts are in small letters. That is quicker.
    explicit SearchWords(const QString& typed, Qt::CaseSensitivity letters = Qt::CaseInsensitive);

    /// Then everything fits.
    bool isEmpty() const { return typed_.pattern().isEmpty(); }
    /// Each line is looked at by itself.
    bool fit(QStringView lines) const;
    /// One of them.
    bool fitAny(const QStringList& texts) const;
    /// Of one line.
    Fit fitOf(QStringView name) const;

  private:
    bool haveAll(QStringView line) const;
    bool isAt(QStringView line, qsizetype at, QStringView word) const;

    QStringMatcher typed_;
    /// In small letters.
    QStringList words_;
    /// The longest piece of them: most texts lack it.
    QStringMatcher piece_;
};

}  // namespace zeq
