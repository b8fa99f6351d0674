/*
 * Supplies the sample roles and the staff of both sample businesses as tables that are built on
 * the first call and then handed out by reference. The rows hang together by text alone: a
 * person's role has to be one of the codes in sampleRoles. salonStaff takes its last row from
 * sampleStaff, so calling it builds that table too, and the order of rows there matters.
 */
#include "app/core/literals.h"
#include "app/sample/sample_business.h"

namespace zeq::sample {

// A const at namespace scope would stay private to this file; the extern declaration in
// sample_business.h is what lets others link to it. Static objects in other files mustn't read it
// while they are being built, since the order between files isn't fixed.
const QString samplePassword = u"Altan-Gadas-2026"_s;

const std::vector<SampleRole>& sampleRoles() {
    // The owner's list is empty. The storekeeper's and the cashier's permissions are all in the
    // manager's list as well, so one that is added to either of them needs adding there to keep it
    // so.
    static const std::vector<SampleRole> roles = {
        {"owner", "Эзэмшигч", {}},
        {"manager",
         "Менежер",
         {"catalog.read",     "catalog.write",   "catalog.import",     "customers.read",
          "customers.write",  "devices.read",    "fiscal.read",        "fiscal.retry",
          "inventory.adjust", "inventory.read",  "inventory.transfer", "kitchen.void",
          "locations.read",   "locations.write", "loyalty.read",       "loyalty.write",
          "orders.create",    "orders.discount", "orders.read",        "orders.read_all",
          "orders.void",      "payments.refund", "purchasing.read",    "purchasing.write",
          "reports.export",   "reports.read",    "returns.create",     "roles.read",
          "settings.read",    "settings.write",  "shifts.manage",      "shifts.read",
          "staff.read",       "staff.reset_pin", "staff.write",        "tax.read"}},
        {"storekeeper",
         "Нярав",
         {"catalog.read", "catalog.write", "inventory.adjust", "inventory.read", "inventory.transfer",
          "purchasing.read", "purchasing.write"}},
        {"cashier",
         "Кассчин",
         {"catalog.read", "customers.read", "orders.create", "orders.discount", "orders.read",
          "returns.create", "shifts.read"}},
    };
    return roles;
}

// clang-format off
const std::vector<SampleStaff>& sampleStaff() {
    // Nothing here derives pinHash from pin: whoever changes a PIN has to make its hash anew. The
    // PINs differ from each other, also from those that salonStaff adds.
    static const std::vector<SampleStaff> staff = {
        {"staff-owner", "Б. Болормаа", "owner", "Эзэмшигч", "99112233", "bolormaa@altangadas.example", "1111",
         "$argon2id$v=19$m=65536,t=3,p=4$emVxLXNob3AtcGluLTExMTE$iW6k0za8e/B1SFhMUNtlPsiXL8x2c2dA9fxRirkxVQY"},
        {"staff-manager", "Г. Тэмүүлэн", "manager", "Менежер", "99223344", "temuulen@altangadas.example", "2222",
         "$argon2id$v=19$m=65536,t=3,p=4$emVxLXNob3AtcGluLTIyMjI$C5RmlthD6qC+zdg++52t1OSCWLUA7dV3PqJ5pJw3h0U"},
        {"staff-storekeeper", "Д. Ганбат", "storekeeper", "Нярав", "99334455", "", "3333",
         "$argon2id$v=19$m=65536,t=3,p=4$emVxLXNob3AtcGluLTMzMzM$kOBtoI+lYo7FcqcW4AqsqTnEIOQrsgRgeJHdIsOKdvE"},
        {"staff-cashier", "О. Номин", "cashier", "Кассчин", "99445566", "", "4444",
         "$argon2id$v=19$m=65536,t=3,p=4$emVxLXNob3AtcGluLTQ0NDQ$sjfz2VnagHc0wDhRGi6ymuHEoGKAb8nvLzy/iAGDIAM"},
        {"staff-barista", "Э. Анударь", "cashier", "Бариста", "99667788", "", "7777",
         "$argon2id$v=19$m=65536,t=3,p=4$emVxLXNob3AtcGluLTc3Nzc$d7GBZVIcjFGu0EHg42aE282k5F2dHJJ71E9cbDUkBng"},
        {"staff-partner", "Н. Батзаяа", "owner", "Хамтран эзэмшигч", "99556677", "batzaya@altangadas.example", "5555",
         "$argon2id$v=19$m=65536,t=3,p=4$emVxLXNob3AtcGluLTU1NTU$L5OWmCyf+eh7jW/o6KWLEivF4IpwWemy1y/Hfz3lM4o"},
    };
    return staff;
}

/// The partner owns this one as well: who signs in with that e-mail has to choose.
const std::vector<SampleStaff>& salonStaff() {
    // The last row is a copy of the partner's, with the same id, e-mail and PIN. The partner must
    // therefore stay last in sampleStaff: a row added behind it would put somebody else into the
    // salon.
    static const std::vector<SampleStaff> staff = {
        {"staff-salon-owner", "Ц. Энхжаргал", "owner", "Эзэмшигч", "88112233", "enkhjargal@sarnai.example", "6666",
         "$argon2id$v=19$m=65536,t=3,p=4$emVxLXNob3AtcGluLTY2NjY$GvWQkqecN2PpNrBW9DkGxdAw2KM8R5nXCyGkJWwZEUE"},
        {"staff-hairdresser", "С. Уранчимэг", "cashier", "Үсчин", "88223344", "", "8888",
         "$argon2id$v=19$m=65536,t=3,p=4$emVxLXNob3AtcGluLTg4ODg$kwUmPAGxqMwgSX1nOnOcsarcKb55+/NdFKJ3Pu63HEU"},
        sampleStaff().back(),
    };
    return staff;
}
// clang-format on

}  // namespace zeq::sample
