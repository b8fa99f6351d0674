/*
 * Finds what an American keyboard has at a key's place, whatever the active layout writes, by
 * looking the place up in runs of neighbouring keys.
 */
#include "app/kit/input/native_key.h"

#include <array>

#include "app/core/literals.h"

namespace zeq {

QChar latinKey(const QKeyEvent& press) {
    struct Row {
        quint32 first;
        QString keys;
    };
    static const std::array<Row, 5> rows{{{2, u"1234567890-"_s},
                                          {16, u"qwertyuiop"_s},
                                          {30, u"asdfghjkl"_s},
                                          {44, u"zxcvbnm"_s},
                                          {51, u",."_s}}};
    const quint32 place = keyPlace(press);
    for (const Row& row : rows) {
        if (place < row.first || place >= row.first + quint32(row.keys.size())) continue;
        // Place 18 lies in the run that begins at 16: index 2, "e".
        const QChar key = row.keys[int(place - row.first)];
        if (!(press.modifiers() & Qt::ShiftModifier)) return key;
        // With Shift, digits and signs other than "8" give null.
        return key.isLetter() ? key.toUpper() : key == u'8' ? QChar(u'*') : QChar();
    }
    return {};
}

}  // namespace zeq
