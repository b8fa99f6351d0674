#pragma once

#include "tests/shop/access.h"

namespace zeq {

struct SampleBusiness {
    QString id;
    QString code;
    QString name;
    void (*fill)(Business& business, Access& access);
};

const std::vector<SampleBusiness>& sampleBusinesses();

/// Who can sign in at the café's tills: for the lines that the program prints.
struct SampleStaff {
    const char16_t* id;
    const char16_t* name;
    const char16_t* role;
    const char16_t* job;
    const char16_t* phone;
    const char16_t* email;
    const char16_t* pin;
    /// Made with the program "argon2", so that tills prove themselves against a foreign hash.
    const char16_t* pinHash;
};
const std::vector<SampleStaff>& sampleStaff();
extern const QString samplePassword;

}  // namespace zeq
