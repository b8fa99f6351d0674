#pragma once

#include <QRandomGenerator>

#include "tests/business/played_business.h"

namespace zeq {

/// Two people at every till who change the same few records all day, whether there is a line or not. In the
/// night all tills and the server have to say the same of them, and nothing that only one person changed may
/// be undone.
class Editors {
  public:
    Editors(PlayedBusiness& business, QRandomGenerator& random);

    /// The owner and a manager come to this till, one after the other. Says what they did to one record.
    /// Whoever worked there has to sign in again.
    QString change(PlayedTill& till);
    /// After everything was sent and fetched.
    void check();

  private:
    struct Field {
        /// As mirrors name the kind.
        QString kind, id;
        const char* column;
        std::function<void(Till& till, int value)> write;
        /// What stands in the column then.
        std::function<Json(int value)> stored;
    };

    struct Person {
        QString id, pin;
    };

    void addFields();
    QString change(PlayedTill& till, const Person& person, size_t place);

    PlayedBusiness& business_;
    QRandomGenerator& random_;
    std::vector<Field> fields_;
    int changes_ = 0;
    /// Since the last night, by field and till: the last value.
    std::map<size_t, std::map<int, int>> written_;
};

}  // namespace zeq
