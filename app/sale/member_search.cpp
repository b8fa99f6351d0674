/*
 * Finds members by the words of their name or by the digits of their phone, whatever stands
 * between those: "99 11" finds "9911-2233".
 */
#include "app/sale/member_search.h"

#include "app/core/search_words.h"

namespace zeq {

static QString digitsOf(QString text) {
    text.removeIf([](QChar character) { return character < u'0' || character > u'9'; });
    return text;
}

std::vector<const MemberProfile*> findMembers(const Members& members, const QString& text) {
    const SearchWords name(text);
    const QString phone = digitsOf(text);
    std::vector<const MemberProfile*> found;
    for (const MemberProfile& member : members) {
        // Every phone contains the empty text, so without this check a plain name would find
        // everybody.
        const bool fits =
            name.fit(member.name) || (!phone.isEmpty() && digitsOf(member.phone).contains(phone));
        if (fits) found.push_back(&member);
    }
    return found;
}

}  // namespace zeq
