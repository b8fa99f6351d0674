#pragma once

#include <QRandomGenerator>

#include "tests/business/played_business.h"

namespace zeq {

/// Who works in the café, and their PINs: the owner hires, gives other rights and dismisses.
class Crew {
  public:
    Crew(PlayedBusiness& business, QRandomGenerator& random) : business_(business), random_(random) {}

    /// Somebody who may sell. At the first till it is always one who may change prices and take goods back.
    void signIn(PlayedTill& till);
    /// Whoever was there last: a colleague would put their order aside.
    void signInAgain(PlayedTill& till);
    /// The owner comes to this till, and says what they did.
    QString change(PlayedTill& till);

  private:
    struct Person {
        QString id, pin;
    };

    QString hire(PlayedTill& till);
    QString dismiss(PlayedTill& till, size_t place);
    QString giveRole(PlayedTill& till, const Person& person);

    PlayedBusiness& business_;
    QRandomGenerator& random_;
    int hired_ = 0;
    /// By the till's number.
    std::map<int, Person> at_;
    /// The first three stay.
    std::vector<Person> people_{{shop::sampleId(QStringLiteral("staff-cashier")), QStringLiteral("4444")},
                                {shop::sampleId(QStringLiteral("staff-manager")), QStringLiteral("2222")},
                                {shop::sampleId(QStringLiteral("staff-barista")), QStringLiteral("7777")}};
};

}  // namespace zeq
