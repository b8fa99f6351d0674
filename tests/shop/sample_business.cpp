/*
 * Supplies two made-up businesses, a café and a salon, with their branches, roles, staff and
 * accounts. sampleBusinesses pairs each identity with a fill function; calling it writes the
 * records into that business's own book and opens sign-in accounts in the Access passed along.
 * Staff and roles are tied by ids made of "role-" and the role's code. One person is on both staff
 * lists, so the same e-mail gets an account in each business.
 */
#include "tests/shop/sample_business.h"

namespace zeq {

// addPeople gives this one password to each account it opens. PINs are separate and differ from
// person to person.
const QString samplePassword = u"Altan-Gadas-2026"_s;

// Built on the first call and then kept, so salonStaff can copy from it whichever of the two is
// asked for first. The partner has to stay last, because salonStaff takes back(). addPeople stores
// pinHash and does not read pin, so a changed pin needs a new hash beside it.
const std::vector<SampleStaff>& sampleStaff() {
    static const std::vector<SampleStaff> staff = {
        {u"staff-owner", u"Б. Болормаа", u"owner", u"Эзэмшигч", u"99112233", u"bolormaa@altangadas.example",
         u"1111",
         u"$argon2id$v=19$m=65536,t=3,p=4$emVxLXNob3AtcGluLTExMTE$iW6k0za8e/"
         u"B1SFhMUNtlPsiXL8x2c2dA9fxRirkxVQY"},
        {u"staff-manager", u"Г. Тэмүүлэн", u"manager", u"Менежер", u"99223344",
         u"temuulen@altangadas.example", u"2222",
         u"$argon2id$v=19$m=65536,t=3,p=4$emVxLXNob3AtcGluLTIyMjI$C5RmlthD6qC+zdg++"
         u"52t1OSCWLUA7dV3PqJ5pJw3h0U"},
        {u"staff-storekeeper", u"Д. Ганбат", u"storekeeper", u"Нярав", u"99334455",
         u"ganbat@altangadas.example", u"3333",
         u"$argon2id$v=19$m=65536,t=3,p=4$emVxLXNob3AtcGluLTMzMzM$kOBtoI+"
         u"lYo7FcqcW4AqsqTnEIOQrsgRgeJHdIsOKdvE"},
        {u"staff-cashier", u"О. Номин", u"cashier", u"Кассчин", u"99445566", u"", u"4444",
         u"$argon2id$v=19$m=65536,t=3,p=4$emVxLXNob3AtcGluLTQ0NDQ$sjfz2VnagHc0wDhRGi6ymuHEoGKAb8nvLzy/"
         u"iAGDIAM"},
        {u"staff-partner", u"Н. Батзаяа", u"owner", u"Хамтран эзэмшигч", u"99556677",
         u"batzaya@altangadas.example", u"5555",
         u"$argon2id$v=19$m=65536,t=3,p=4$emVxLXNob3AtcGluLTU1NTU$L5OWmCyf+eh7jW/o6KWLEivF4IpwWemy1y/"
         u"Hfz3lM4o"},
    };
    return staff;
}

namespace {

/// The partner owns this one as well: who signs in with that e-mail has to choose.
const std::vector<SampleStaff>& salonStaff() {
    static const std::vector<SampleStaff> staff = {
        {u"staff-salon-owner", u"Ц. Энхжаргал", u"owner", u"Эзэмшигч", u"88112233",
         u"enkhjargal@sarnai.example", u"6666",
         u"$argon2id$v=19$m=65536,t=3,p=4$emVxLXNob3AtcGluLTY2NjY$"
         u"GvWQkqecN2PpNrBW9DkGxdAw2KM8R5nXCyGkJWwZEUE"},
        sampleStaff().back(),
    };
    return staff;
}

// The code ends up both in the record's id and in its "code" field, which is what roleCodesOf
// reads.
struct SampleRole {
    const char* code;
    const char* name;
    std::vector<const char*> permissions;
};

// The owner's list is empty because isOwner goes by the code "owner" and not by permissions.
const SampleRole roles[] = {
    {"owner", "Эзэмшигч", {}},
    {"manager",
     "Менежер",
     {"catalog.write", "customers.write", "inventory.adjust", "inventory.transfer", "kitchen.void",
      "locations.write", "loyalty.write", "payments.refund", "purchasing.write", "returns.create",
      "settings.write", "staff.write", "shifts.manage"}},
    {"storekeeper", "Нярав", {"catalog.write", "inventory.adjust", "inventory.transfer", "purchasing.write"}},
    {"cashier", "Кассчин", {"returns.create"}},
};

// The texts must be UTF-8: name and address go into the JSON as they are, and only the id is
// turned into a QString.
void addBranch(Business& business, const char* id, const char* name, const char* address) {
    business.book.put(u"branch"_s, QString::fromUtf8(id),
                      {{"name", name},
                       {"timezone", "Asia/Ulaanbaatar"},
                       {"address_line1", address},
                       {"city", "Улаанбаатар"},
                       {"country_code", "MN"},
                       {"sales_channels", {"register", "table", "counter", "booking"}},
                       {"active", true}});
}

void addPeople(Business& business, Access& access, const std::vector<SampleStaff>& staff) {
    // Each business has its own book, so the roles are written again for each. A staff entry with
    // role "cashier" gets role_ids ["role-cashier"], which has to match an id made here.
    for (const SampleRole& role : roles)
        business.book.put(u"roles"_s, QLatin1StringView("role-") + QLatin1StringView(role.code),
                          {{"code", role.code},
                           {"display_name", role.name},
                           {"is_system", true},
                           {"permissions", role.permissions}});
    for (const SampleStaff& person : staff) {
        QString id = QString::fromUtf16(person.id);
        QString email = QString::fromUtf16(person.email);
        business.book.put(u"staff"_s, id,
                          {{"display_name", QString::fromUtf16(person.name)},
                           {"phone", QString::fromUtf16(person.phone)},
                           {"job_title", QString::fromUtf16(person.job)},
                           {"pin_hash", QString::fromUtf16(person.pinHash)},
                           {"status", "active"},
                           {"role_ids", {u"role-"_s + QString::fromUtf16(person.role)}}});
        // Without an e-mail there is no account, as with the cashier, who still gets a staff
        // record with a PIN hash.
        if (!email.isEmpty()) access.addAccount(business.id, id, email, samplePassword);
    }
}

void fillCafe(Business& business, Access& access) {
    addBranch(business, "branch-peace", "Энх тайваны салбар", "Энх тайваны өргөн чөлөө 17");
    addBranch(business, "branch-zaisan", "Зайсангийн салбар", "Зайсангийн гудамж 4");
    addPeople(business, access, sampleStaff());
}

void fillSalon(Business& business, Access& access) {
    addBranch(business, "branch-salon", "Сарнай салон", "Сөүлийн гудамж 21");
    addPeople(business, access, salonStaff());
}

}  // namespace

// The ids are fixed so that data kept from one run fits the next. Their first four characters must
// differ, since the sync cursor names its business by them.
const std::vector<SampleBusiness>& sampleBusinesses() {
    static const std::vector<SampleBusiness> businesses = {
        {u"0b8f3c52-5a1e-4f6b-9d37-1c2e8a40f101"_s, u"ZEQ-101"_s, u"Алтан гадас кафе"_s, fillCafe},
        {u"7d21e9a4-88c0-4b1d-a5f2-63d70c9be202"_s, u"ZEQ-202"_s, u"Сарнай гоо сайхан"_s, fillSalon},
    };
    return businesses;
}

}  // namespace zeq
