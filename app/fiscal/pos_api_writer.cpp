/*
 * Appends JSON to one byte array, with first_ telling whether the next piece needs a comma before
 * it.
 */
#include "app/fiscal/pos_api_writer.h"

#include "app/core/literals.h"

namespace zeq {

// Reads first_ and clears it in one step, so a comma is left out just once after each key or
// opening bracket.
void PosApiWriter::separate() {
    if (!std::exchange(first_, false)) written_ += ',';
}

PosApiWriter& PosApiWriter::key(const char* name) {
    separate();
    written_ += '"' + QByteArray(name) + "\":";
    // Keeps the value after the colon from getting a comma.
    first_ = true;
    return *this;
}

PosApiWriter& PosApiWriter::text(const QString& value) {
    separate();
    QString escaped;
    escaped.reserve(value.size() + 2);
    for (const QChar character : value) {
        switch (character.unicode()) {
            case u'\n':
                escaped += u"\\n"_s;
                break;
            case u'\t':
                escaped += u"\\t"_s;
                break;
            case u'\r':
                escaped += u"\\r"_s;
                break;
            case u'"':
                escaped += u"\\\""_s;
                break;
            case u'\\':
                escaped += u"\\\\"_s;
                break;
            default:
                if (character.unicode() >= 32)
                    escaped += character;
                else
                    escaped += u"\\u%1"_s.arg(character.unicode(), 4, 16, QChar(u'0'));
        }
    }
    written_ += '"' + escaped.toUtf8() + '"';
    return *this;
}

PosApiWriter& PosApiWriter::number(const QString& digits) {
    separate();
    written_ += digits.toLatin1();
    return *this;
}

PosApiWriter& PosApiWriter::begin(char bracket) {
    separate();
    written_ += bracket;
    first_ = true;
    return *this;
}

PosApiWriter& PosApiWriter::end(char bracket) {
    written_ += bracket;
    // What was closed is itself an element, so its next sibling needs a comma, even after an empty
    // list.
    first_ = false;
    return *this;
}

}  // namespace zeq
