/*
 * Plays a staff that changes while the tills are selling: people are hired, dismissed and given
 * other roles, and somebody who may sell is signed in afterwards. change does one such step as the
 * owner and ends in signIn. people_ holds who can be drawn, and at_ remembers who was last put at
 * each till.
 */
#include "tests/business/crew.h"

#include <gtest/gtest.h>

#include "app/admin/staff_office.h"
#include "app/core/literals.h"
#include "app/server/staff_access.h"
#include "app/server/till_access.h"

namespace zeq {

// Needs an earlier signIn at this till, which fills at_.
void Crew::signInAgain(PlayedTill& till) {
    const Person& person = at_[till.number()];
    till.signIn(person.id, person.pin);
}

void Crew::signIn(PlayedTill& till) {
    const auto& offered = till->access().staffOffered();
    for (int tries = 0; tries < 20; ++tries) {
        // Till 1 always gets the same person: change leaves the first three places alone.
        const Person& person = people_[till.number() == 1 ? 1 : random_.bounded(quint32(people_.size()))];
        if (std::ranges::find(*offered, person.id, &MirrorStaffRow::id) == offered->end()) continue;
        till.signIn(person.id, person.pin);
        at_[till.number()] = person;
        // Whoever may not create orders is replaced by the next draw.
        if (!permissionRefusal(till->host(), Permission::ordersCreate)) return;
    }
    FAIL() << "nobody may sell";
}

QString Crew::change(PlayedTill& till) {
    till->lock();
    till.signIn(shop::sampleId(u"staff-owner"_s), u"1111"_s);
    const size_t place = random_.bounded(quint32(people_.size() + 2));
    QString done;
    // With five people, places 0 to 2, 5 and 6 hire, while 3 and 4 dismiss or give a role. From
    // eight people on, the fourth goes instead of a hire.
    if (place < 3 || place >= people_.size())
        done = people_.size() < 8 ? hire(till) : dismiss(till, 3);
    else
        done = random_.bounded(3) == 0 ? dismiss(till, place) : giveRole(till, people_[place]);
    till->lock();
    signIn(till);
    return done;
}

QString Crew::hire(PlayedTill& till) {
    // The running number keeps names apart, so the search by name below finds the new person. The
    // first gets PIN 1001.
    const QString name = u"Шинэ ажилтан %1"_s.arg(++hired_), pin = QString::number(1000 + hired_);
    StaffForm form{.member = {.displayName = name, .canSignIn = true}, .pin = pin, .pinAgain = pin};
    form.roleId = shop::sampleId(u"role-cashier"_s);
    if (const auto refusal = business_.finish(till->staff().save(form)))
        ADD_FAILURE() << refusal->text.toStdString();
    const std::vector<StaffMember>& staff = *till->staff().staff();
    people_.push_back({std::ranges::find(staff, name, &StaffMember::displayName)->id, pin});
    return u"hires"_s;
}

QString Crew::dismiss(PlayedTill& till, size_t place) {
    if (const auto refusal = till->staff().terminate(people_[place].id))
        ADD_FAILURE() << refusal->text.toStdString();
    people_.erase(people_.begin() + ptrdiff_t(place));
    return u"dismisses"_s;
}

QString Crew::giveRole(PlayedTill& till, const Person& person) {
    static constexpr const char16_t* roles[] = {u"role-cashier", u"role-manager", u"role-storekeeper"};
    const std::vector<StaffMember>& staff = *till->staff().staff();
    // Starts from the person as stored, so that only the role changes.
    StaffForm form{.member = *std::ranges::find(staff, person.id, &StaffMember::id)};
    form.roleId = shop::sampleId(QString::fromUtf16(roles[random_.bounded(3)]));
    if (const auto refusal = business_.finish(till->staff().save(form)))
        ADD_FAILURE() << refusal->text.toStdString();
    return u"gives another role"_s;
}

}  // namespace zeq
