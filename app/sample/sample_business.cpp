/*
 * Makes the records of three sample businesses, a cafe, a salon and a newly opened shop, and hands
 * them one at a time to a sink that the caller gives. sampleBusinesses() lists them with their
 * staff and fill functions; a fill function takes a Filler through branch, storages, people, taxes
 * and, where there are goods, the catalog. Record ids are computed from names, so a record points
 * to another by repeating its name, with no lookup. Storages must go in before the catalog,
 * because stock is made for the storages known by then.
 */
#include "app/sample/sample_business.h"

#include <QUuid>
#include <map>

#include "app/core/literals.h"
#include "app/sample/reference_data.h"
#include "app/sample/sample_catalog.h"
#include "app/sample/sample_trade.h"

namespace zeq::sample {

// The id is a version 5 UUID, a hash of the namespace and the name, so the same name gives the
// same id on every run. A reference can therefore be written before or after the record it points
// to, but a changed name gives a new id and must be changed wherever it is repeated.
QString sampleId(const QString& name) {
    // Changing this namespace changes every id that comes from a name.
    static const QUuid names(u"5f0cba2e-6d1c-4a39-9a6e-2f7f3c1d7e10"_s);
    return QUuid::createUuidV5(names, name).toString(QUuid::WithoutBraces);
}

// Gathers the flat branch fields into the nested shape with a location. A field that the branch
// lacks becomes null instead of an error, as for the branch of the new shop, which is put without
// any of them.
Json fiscalIdentity(const Json& branch) {
    return {{"merchant_tin", branch.value("fiscal_merchant_tin", Json())},
            {"branch_no", branch.value("fiscal_branch_no", Json())},
            {"district_code", branch.value("fiscal_district_code", Json())},
            {"location",
             {{"latitude", branch.value("location_latitude", Json())},
              {"longitude", branch.value("location_longitude", Json())},
              {"accuracy_m", branch.value("location_accuracy_m", Json())}}}};
}

// Builds an EAN-13 code: "8651", four digits for the category, four for the product, then a check
// digit. Both numbers count from 0, and category 0 with product 0 gives 8651 1200 1007 and the
// check digit 7.
QString sampleBarcode(int category, int product) {
    // Padding fills up to four digits but doesn't cut, so the twelve digits hold for categories up
    // to 237 (9969) and products up to 691 (9990). Within that range two different pairs can't
    // share a code.
    QString digits = u"8651%1%2"_s.arg(category * 37 + 1200, 4, 10, QChar(u'0'))
                         .arg(product * 13 + 1007, 4, 10, QChar(u'0'));
    // Digits at odd indexes count three times. For 865112001007 the sum is 63, and 10 - 3 gives 7.
    int sum = 0;
    for (int i = 0; i < 12; ++i)
        sum += digits[i].digitValue() * (i % 2 ? 3 : 1);
    // The outer remainder turns 10 into 0 when the sum is already a multiple of ten.
    return digits + QString::number((10 - sum % 10) % 10);
}

namespace {

QString idOf(const char* name) {
    return sampleId(QString::fromUtf8(name));
}

/// Adds records to one business; the names given are those of sampleId.
class Filler {
  public:
    // Keeps a reference, not a copy, so the sink must outlive the Filler.
    explicit Filler(const RecordSink& put) : put_(put) {}

    // Hands the record over and returns its id for others to refer to. The id comes from the name
    // alone, not from the kind, which is why names carry prefixes such as "category-" and "tag-":
    // without them a tag and a category of the same name would share an id.
    QString put(const char* kind, const QString& name, Json record) {
        QString id = sampleId(name);
        put_(QLatin1StringView(kind), id, std::move(record));
        return id;
    }

    // Puts the branch and seven opening-hour records that point to it. The fiscal number serves as
    // the branch's code too, and the taxpayer is the first of taxpayers(), so that list must not
    // be empty. The address differs by branch, while phone and location are the same for all put
    // this way.
    void branch(const char* name, const char* title, const char* address, const char* fiscalNo,
                Json channels) {
        put("branch", QString::fromUtf8(name),
            {{"code", fiscalNo},
             {"name", title},
             {"timezone", "Asia/Ulaanbaatar"},
             {"address_line1", address},
             {"district", "Сүхбаатар дүүрэг"},
             {"city", "Улаанбаатар"},
             {"country_code", "MN"},
             {"phone", "70112233"},
             {"sales_channels", std::move(channels)},
             {"active", true},
             {"fiscal_merchant_tin", taxpayers()[0].code},
             {"fiscal_branch_no", fiscalNo},
             {"fiscal_district_code", "2501"},
             {"location_latitude", "47.918873"},
             {"location_longitude", "106.917017"},
             {"location_accuracy_m", 25}});
        // 0 is Monday.
        for (int day = 0; day < 7; ++day)
            put("branch_hours", u"hours-%1-%2"_s.arg(QString::fromUtf8(name)).arg(day),
                {{"branch_id", idOf(name)},
                 {"weekday", day},
                 {"opens_minute", day == 6 ? 10 * 60 : 8 * 60},
                 {"closes_minute", day == 6 ? 20 * 60 : 22 * 60}});
    }

    // Also remembers the id, since product() makes one stock record per remembered storage. A
    // storage added after catalog() would hold no goods.
    void storage(const char* name, const char* branch, const char* title, bool isDefault) {
        put("storage", QString::fromUtf8(name),
            {{"branch_id", idOf(branch)}, {"name", title}, {"is_default", isDefault}, {"active", true}});
        storages_.push_back(idOf(name));
    }

    void people(const std::vector<SampleStaff>& staff);
    void taxesAndPayments();
    void catalog(const std::vector<SampleCategory>& categories, const char* branch,
                 const std::vector<Supplier>& suppliers, const std::vector<Tag>& tags);

  private:
    void product(const SampleCategory& category, int categoryNumber, int number, const Supplier* supplier,
                 const std::vector<Tag>& tags);

    const RecordSink& put_;
    // Ids in the order of the storage() calls; the position also enters the stock quantity.
    std::vector<QString> storages_;
};

// Puts every role of sampleRoles(), even those that nobody in this staff has. A person's role must
// be a code from that list, because the link is made by hashing "role-" and the code again.
void Filler::people(const std::vector<SampleStaff>& staff) {
    for (const SampleRole& role : sampleRoles())
        put("roles", u"role-"_s + QLatin1StringView(role.code),
            {{"code", role.code},
             {"display_name", role.name},
             {"is_system", true},
             {"permissions", role.permissions}});
    // An empty PIN hash becomes null, so that having no PIN is not stored as an empty text.
    for (const SampleStaff& person : staff)
        put("staff", QString::fromUtf8(person.id),
            {{"display_name", person.name},
             {"phone", person.phone},
             {"email", person.email},
             {"job_title", person.job},
             {"pin_hash", *person.pinHash ? Json(person.pinHash) : Json()},
             {"status", "active"},
             {"role_ids", {sampleId(u"role-"_s + QLatin1StringView(person.role))}}});
}

// Puts what each business needs before it can sell: tax categories with a rule each, payment
// methods and one policy. The ids "tax-vat", "tax-city" and "tax-free" are repeated in product()
// and must stay the same there.
void Filler::taxesAndPayments() {
    struct Tax {
        const char* id;
        const char* code;
        const char* name;
        int percent;
    };
    // A percentage becomes a fraction over 100, so 10 is stored as 10/100 and the free category as
    // 0/100.
    for (const Tax& tax : {Tax{"tax-vat", "VAT", "НӨАТ 10%", 10}, Tax{"tax-city", "CITY", "НХАТ 2%", 2},
                           Tax{"tax-free", "VAT_FREE", "НӨАТ-аас чөлөөлөгдсөн", 0}}) {
        QString id = put("tax_category", QString::fromUtf8(tax.id),
                         {{"code", tax.code}, {"name", tax.name}, {"active", true}});
        put("tax_rule", u"rule-"_s + QLatin1StringView(tax.id),
            {{"tax_category_id", id},
             {"rate_numerator", tax.percent},
             {"rate_denominator", 100},
             {"inclusive", true},
             {"effective_from", "2020-01-01T00:00:00Z"}});
    }
    int order = 0;
    // The first entry spells out std::pair to give the list its element type; the braces after it
    // are converted to that type. The order here is the sort order, from 1 for cash to 5.
    for (auto [kind, name] : {std::pair{"cash", "Бэлэн мөнгө"},
                              {"card", "Карт"},
                              {"transfer", "Шилжүүлэг"},
                              {"qpay", "QPay"},
                              {"storepay", "StorePay"}})
        put("payment_method", u"payment-"_s + QLatin1StringView(kind),
            {{"code", kind},
             {"kind", kind},
             {"display_name", name},
             {"enabled", true},
             {"sort_order", ++order}});
    // The policy names no branch. Discounts are in basis points: 2000 is 20%.
    put("operational_policy", u"policy"_s,
        {{"branch_id", nullptr},
         {"stock_policy", "allow_negative"},
         {"max_manual_discount_basis_points", 2000},
         {"void_needs_reason", true},
         {"service_charge_basis_points", 0}});
}

// Tells whether the list holds the name of a category or a product; an empty list holds none. It
// serves for shelves, suppliers and tags, whose lists repeat names from the catalog and must match
// them byte for byte.
template <class Each>
bool names(const std::vector<const char*>& names, const Each& each) {
    // The view makes this compare the text; two plain char pointers would compare addresses.
    return std::ranges::any_of(names, [&](const char* name) { return name == QByteArrayView(each.name); });
}

/// What is eaten at home stands on one shelf.
constexpr const char* groceries = "Хүнс";
// Categories named here get the shelf as their parent; others stay at the top level.
const std::vector<const char*> groceryShelf{
    "Сүү, сүүн бүтээгдэхүүн", "Чихэр, шоколад", "Жигнэмэг, зууш", "Хүнсний бараа",
    "Самар, хатаамал жимс",   "Жимс, ногоо",    "Задгай сүү, тос"};

/// What a shop would note beside some of its categories.
Json noteOn(const QString& category) {
    // Built once, at the first call. Keys are category names exactly as the catalog spells them.
    static const std::map<QString, const char*> notes{{u"Кофе"_s, "Захиалга бүрд шинээр нунтаглана"},
                                                      {u"Хүйтэн ундаа"_s, "Шүүс, смүүти, коктейль"},
                                                      {u"Өглөөний цай"_s, "08:00–12:00 цагт"},
                                                      {u"Бялуу, амттан"_s, "Өдөр бүр шинэ"},
                                                      {u"Талх, нарийн боов"_s, "Өглөө бүр жигнэнэ"},
                                                      {u"Архи, дарс"_s, "21 нас хүрсэн хүнд"},
                                                      {u"Кофены үр"_s, "Долоо хоног бүр хуурна"},
                                                      {u"Самар, хатаамал жимс"_s, "Жингээр"},
                                                      {u"Жимс, ногоо"_s, "Жингээр"}};
    // A category without a note gets null, not an empty text.
    const auto found = notes.find(category);
    return found == notes.end() ? Json() : Json(found->second);
}

// Puts each category, then its products. The position of a category goes into the SKUs, barcodes
// and quantities of its products, so inserting one in the middle changes these for all later
// categories, while the ids, made from names, stay.
void Filler::catalog(const std::vector<SampleCategory>& categories, const char* branch,
                     const std::vector<Supplier>& suppliers, const std::vector<Tag>& tags) {
    QString shelf;
    for (size_t i = 0; i < categories.size(); ++i) {
        const SampleCategory& category = categories[i];
        QString name = QString::fromUtf8(category.name);
        const bool isGrocery = names(groceryShelf, category);
        // The shelf is made when the first grocery category turns up, so the parent goes in before
        // its children and a business without groceries gets no shelf. It takes the sort order of
        // that first child: both get 5 if the child is at index 4.
        if (isGrocery && shelf.isEmpty()) {
            shelf = put("product_category", u"category-"_s + QString::fromUtf8(groceries),
                        {{"name", groceries},
                         {"description", "Гэртээ авч явах бараа"},
                         {"sort_order", i + 1},
                         {"active", true}});
        }
        QString id =
            put("product_category", u"category-"_s + name,
                {{"name", name},
                 {"description", noteOn(name)},
                 {"parent_id", isGrocery ? Json(shelf) : Json()},
                 {"sort_order", i + 1},
                 {"active", true},
                 {"classification_code", *category.classification ? Json(category.classification) : Json()}});
        // Only a category with a station gets a route, and only in the branch passed in.
        if (*category.station)
            put("kitchen_route", u"route-"_s + name,
                {{"branch_id", idOf(branch)}, {"category_id", id}, {"station", category.station}});
        // The first supplier that lists the category wins, and all products of the category get
        // that one. With no match they get a null supplier.
        const auto supplier = std::ranges::find_if(
            suppliers, [&](const Supplier& each) { return names(each.categories, category); });
        for (size_t k = 0; k < category.products.size(); ++k)
            product(category, int(i), int(k), supplier == suppliers.end() ? nullptr : &*supplier, tags);
    }
}

// Puts one product and, for goods, its barcode and stock. The id comes from the product's name, so
// a name may occur once in a business, even across categories.
void Filler::product(const SampleCategory& category, int categoryNumber, int number, const Supplier* supplier,
                     const std::vector<Tag>& tags) {
    const SampleProduct& item = category.products[number];
    // Starts as an array so that a product without tags gets an empty list, not null.
    Json tagIds = Json::array();
    for (const Tag& tag : tags)
        if (names(tag.products, item)) tagIds.push_back(sampleId(u"tag-"_s + QString::fromUtf8(tag.name)));
    QString name = QString::fromUtf8(item.name);
    // Being goods decides cost, stock and barcode, apart from the kind below: a sort that is
    // neither goods nor service is still stored as "good", but without any of these.
    bool goods = category.sort == SampleSort::goods;
    bool free = category.tax == SampleTax::free;
    // The SKU is the category index plus 10 and a three-digit product number from 1: index 2,
    // first product, is "12001". The cost is 65% of the price, rounded down to whole hundreds by
    // integer division: 12500 * 13 / 2000 is 81, so 8100. City tax is a second category beside
    // VAT, not in place of it.
    QString id = put(
        "product", u"product-"_s + name,
        {{"kind", category.sort == SampleSort::service ? "service" : "good"},
         {"sku", u"%1%2"_s.arg(categoryNumber + 10).arg(number + 1, 3, 10, QChar(u'0'))},
         {"name", name},
         {"category_id", sampleId(u"category-"_s + QString::fromUtf8(category.name))},
         {"tax_category_id", idOf(free ? "tax-free" : "tax-vat")},
         {"unit", category.unit},
         {"price_amount", item.price},
         {"price_currency", "MNT"},
         {"price_exponent", 0},
         {"cost_amount", goods ? Json(item.price * 13 / 2000 * 100) : Json()},
         {"track_stock", goods},
         {"active", true},
         {"tax_product_code", free ? Json("401") : Json()},
         {"excise_stamp_required", category.exciseStamp},
         {"city_tax_category_id", category.tax == SampleTax::vatAndCity ? Json(idOf("tax-city")) : Json()},
         {"supplier_id",
          supplier ? Json(sampleId(u"supplier-"_s + QString::fromUtf8(supplier->name))) : Json()},
         {"tag_ids", std::move(tagIds)},
         {"duration_minutes", item.minutes ? Json(item.minutes) : Json()}});
    if (!goods) return;
    // Goods sold in another unit, such as by weight, get no barcode.
    if (category.unit == "pcs"_ba)
        put("barcode", u"barcode-"_s + name,
            {{"product_id", id},
             {"code", sampleBarcode(categoryNumber, number)},
             {"symbology", "EAN13"},
             {"is_primary", true},
             {"created_at", "2026-01-05T02:00:00Z"}});
    // Joining both ids gives each pair of storage and product its own record. Quantities vary from
    // 6 to 60 but are the same on each run: category 2, product 3, second storage gives 124 % 55 =
    // 14, so 20.
    for (size_t i = 0; i < storages_.size(); ++i)
        put("stock", storages_[i] + id,
            {{"product_id", id},
             {"storage_id", storages_[i]},
             {"quantity", QString::number(6 + (categoryNumber * 31 + number * 17 + int(i) * 11) % 55)}});
}

// Puts the tables of "branch-peace", so it fits only a business with that branch.
void addTables(Filler& filler) {
    struct Table {
        const char* hall;
        int seats, x, y;
        const char* shape;
    };
    // Coordinates start anew in each hall, but numbers run on through both: the second hall begins
    // with table 9. A table inserted in the middle would renumber those after it and move their
    // ids.
    static const Table tables[] = {
        {"Танхим", 2, 40, 40, "round"},    {"Танхим", 2, 220, 40, "round"},
        {"Танхим", 2, 400, 40, "round"},   {"Танхим", 4, 40, 220, "square"},
        {"Танхим", 4, 250, 220, "square"}, {"Танхим", 4, 460, 220, "square"},
        {"Танхим", 6, 40, 400, "square"},  {"Танхим", 10, 250, 400, "long"},
        {"Террас", 4, 40, 40, "square"},   {"Террас", 4, 250, 40, "square"},
        {"Террас", 4, 460, 40, "square"},  {"Террас", 2, 40, 220, "round"},
        {"Террас", 2, 220, 220, "round"},  {"Террас", 8, 400, 220, "long"},
    };
    int number = 0;
    for (const Table& table : tables) {
        ++number;
        filler.put("dining_table", u"table-%1"_s.arg(number),
                   {{"branch_id", idOf("branch-peace")},
                    {"name", QString::number(number)},
                    {"zone", table.hall},
                    {"seats", table.seats},
                    {"position", number},
                    {"active", true},
                    {"x", table.x},
                    {"y", table.y},
                    {"shape", table.shape}});
    }
}

// Something that can be booked: a person if staff is set, a room if it is empty. Services are full
// record names with the "product-" prefix and must match products of the same business.
struct Resource {
    const char* id;
    const char* name;
    const char* staff;
    const char* color;
    std::vector<const char*> services;
};

// The order of the list becomes the sort order, from 1. A resource without services gets an empty
// array.
void addBookings(Filler& filler, const char* branch, const std::vector<Resource>& resources) {
    int sort = 0;
    for (const Resource& resource : resources) {
        Json services = Json::array();
        for (const char* service : resource.services)
            services.push_back(idOf(service));
        filler.put("booking_resource", QString::fromUtf8(resource.id),
                   {{"branch_id", idOf(branch)},
                    {"kind", *resource.staff ? "staff" : "room"},
                    {"staff_id", *resource.staff ? Json(idOf(resource.staff)) : Json()},
                    {"name", resource.name},
                    {"color", resource.color},
                    {"sort", ++sort},
                    {"active", true},
                    {"service_ids", services}});
    }
}

// Staff names and ids here repeat those of the cafe's staff list, and services repeat its catalog;
// a rename there must be made here too.
const std::vector<Resource>& cafeResources() {
    static const std::vector<Resource> resources = {
        {"resource-barista",
         "Э. Анударь",
         "staff-barista",
         "#2E7D6B",
         {"product-Бариста анхан шатны сургалт", "product-Латте арт сургалт", "product-Кофе амтлах цаг"}},
        {"resource-manager", "Г. Тэмүүлэн", "staff-manager", "#7A5CC0", {"product-Ганцаарчилсан зөвлөгөө"}},
        {"resource-meeting",
         "Хурлын өрөө",
         "",
         "#C0712F",
         {"product-Хурлын өрөө 1 цаг", "product-Хурлын өрөө хагас өдөр", "product-Төрсөн өдрийн засал"}},
        {"resource-workshop", "Сургалтын танхим", "", "#3B74B8", {}},
    };
    return resources;
}

const std::vector<Resource>& salonResources() {
    static const std::vector<Resource> resources = {
        {"resource-hairdresser",
         "С. Уранчимэг",
         "staff-hairdresser",
         "#7361E6",
         {"product-Эрэгтэй үс засалт", "product-Эмэгтэй үс засалт", "product-Үс будалт",
          "product-Хүүхдийн үс засалт", "product-Үс угаалт, хэлбэржүүлэлт"}},
        {"resource-salon-owner", "Ц. Энхжаргал", "staff-salon-owner", "#1B7A52", {}},
        {"resource-nails",
         "Хумсны өрөө",
         "",
         "#C026D3",
         {"product-Маникюр", "product-Гель будалт", "product-Педикюр"}},
    };
    return resources;
}

// Puts three tiers and fifteen customers, each with an empty loan balance. A tier's limit above 0
// is what allows loans, so the guest tier has none.
void addMembers(Filler& filler) {
    struct Tier {
        const char* id;
        const char* name;
        bool points;
        int limit;
    };
    static const Tier tiers[] = {{"tier-guest", "Зочин", true, 0},
                                 {"tier-regular", "Байнгын", true, 200000},
                                 {"tier-gold", "Алтан", true, 1000000}};
    for (const Tier& tier : tiers)
        filler.put("member_tier", QString::fromUtf8(tier.id),
                   {{"name", tier.name},
                    {"points_enabled", tier.points},
                    {"loan_enabled", tier.limit > 0},
                    {"loan_limit_minor", tier.limit},
                    {"currency", "MNT"},
                    {"active", true}});
    static const char* names[] = {"А. Сарангэрэл", "Б. Мөнхбат",    "В. Оюунчимэг",  "Г. Энхтүвшин",
                                  "Д. Цэцэгмаа",   "Ж. Баярсайхан", "З. Наранцэцэг", "И. Батболд",
                                  "Л. Ариунаа",    "М. Төгөлдөр",   "Н. Уянга",      "П. Ганзориг",
                                  "Р. Солонго",    "С. Эрдэнэбат",  "Т. Мишээл"};
    int number = 0;
    for (const char* name : names) {
        // The tier is taken before the number goes up, and the id after: member-1 is a guest,
        // member-2 regular, member-3 gold, member-4 a guest again. The 3 must equal the number of
        // tiers.
        const Tier& tier = tiers[number++ % 3];
        QString id = filler.put(".customer", u"member-%1"_s.arg(number),
                                {{"name", name},
                                 {"phone", QString::number(88000000 + number * 71317)},
                                 {"email", ""},
                                 {"active", true},
                                 {"kind", "person"},
                                 {"tier_id", idOf(tier.id)},
                                 {"points_enabled", tier.points}});
        // Put under the same name as the customer, so both records share one id.
        filler.put("customer_loan_balance", u"member-%1"_s.arg(number),
                   {{"loan_enabled", tier.limit > 0},
                    {"credit_limit_minor", tier.limit},
                    {"balance_minor", 0},
                    {"entry_count", 0},
                    {"currency", "MNT"}});
    }
}

// The prefixes are those that product() uses for its links, and the lists must be the ones later
// given to catalog(), or products would point to suppliers and tags that were not put.
void addTrade(Filler& filler, const std::vector<Supplier>& suppliers, const std::vector<Tag>& tags) {
    for (const Supplier& supplier : suppliers)
        filler.put("supplier", u"supplier-"_s + QString::fromUtf8(supplier.name),
                   {{"name", supplier.name},
                    {"contact_name", supplier.contact},
                    {"phone", supplier.phone},
                    {"payment_terms_days", 14},
                    {"active", true}});
    for (const Tag& tag : tags)
        filler.put("tag", u"tag-"_s + QString::fromUtf8(tag.name), {{"name", tag.name}});
}

void addDiscounts(Filler& filler) {
    Json rule{{"name", "Кофены цаг 10%"},
              {"kind", "percent"},
              {"percent_bp", 1000},
              {"target_type", "category"},
              {"target_ids", {idOf("category-Кофе")}},
              {"precedence", 10},
              {"exclusive", false},
              {"active", true}};
    filler.put("discount_rule", u"rule-coffee"_s, rule);
    // The sink got a copy, so the rule can be reused. Keys not named here, such as the target
    // type, stay as they were; percent_bp has to be cleared because this rule takes off an amount.
    // That amount, 3000, is whole tögrög, as in the name.
    rule.update({{"name", "Ном 3 000 ₮ хямд"},
                 {"kind", "amount"},
                 {"percent_bp", nullptr},
                 {"amount_minor", 3000},
                 {"currency", "MNT"},
                 {"target_ids", {idOf("category-Ном")}},
                 {"precedence", 20}});
    filler.put("discount_rule", u"rule-books"_s, rule);
}

// Three storages come before the catalog, so each of the goods gets three stock records, one of
// them in the second branch. Kitchen routes and tables belong to the first branch.
void fillCafe(const RecordSink& put) {
    Filler filler(put);
    filler.branch("branch-peace", "Энх тайваны салбар", "Энх тайваны өргөн чөлөө 17", "001",
                  {"register", "table", "counter", "booking"});
    filler.branch("branch-zaisan", "Зайсангийн салбар", "Зайсангийн гудамж 4", "002",
                  {"register", "counter"});
    filler.storage("storage-peace", "branch-peace", "Үндсэн агуулах", true);
    filler.storage("storage-bar", "branch-peace", "Бар, тавиур", false);
    filler.storage("storage-zaisan", "branch-zaisan", "Зайсангийн агуулах", true);
    filler.people(sampleStaff());
    filler.taxesAndPayments();
    addTrade(filler, sampleSuppliers(), sampleTags());
    filler.catalog(sampleCatalog(), "branch-peace", sampleSuppliers(), sampleTags());
    addDiscounts(filler);
    addTables(filler);
    addBookings(filler, "branch-peace", cafeResources());
    addMembers(filler);
}

// Follows the same order as the cafe, but has its own discount rule, since addDiscounts() points
// to cafe categories. There are no tables.
void fillSalon(const RecordSink& put) {
    Filler filler(put);
    filler.branch("branch-salon", "Сарнай салон", "Сөүлийн гудамж 21", "001", {"booking", "register"});
    filler.storage("storage-salon", "branch-salon", "Салоны агуулах", true);
    filler.storage("storage-mirror", "branch-salon", "Толины тавиур", false);
    filler.people(salonStaff());
    filler.taxesAndPayments();
    addTrade(filler, salonSuppliers(), salonTags());
    filler.catalog(salonCatalog(), "branch-salon", salonSuppliers(), salonTags());
    filler.put("discount_rule", u"rule-nails"_s,
               {{"name", "Хумсны үйлчилгээ 10%"},
                {"kind", "percent"},
                {"percent_bp", 1000},
                {"target_type", "category"},
                {"target_ids", {idOf("category-Хумсны үйлчилгээ")}},
                {"precedence", 10},
                {"exclusive", false},
                {"active", true}});
    addBookings(filler, "branch-salon", salonResources());
    addMembers(filler);
}

const std::vector<SampleStaff>& newShopStaff() {
    static const std::vector<SampleStaff> owner{
        {"staff-new-owner", "Д. Хулан", "owner", "Эзэмшигч", "99118822", "khulan@shine.example", "", ""}};
    return owner;
}

/// What an owner has on the first day: an empty shop, and a password.
void fillNewShop(const RecordSink& put) {
    // The branch is put directly, because Filler::branch() would add opening hours, an address and
    // fiscal data that this shop doesn't have yet. Roles, taxes and payment methods are still
    // filled in.
    Filler filler(put);
    filler.put("branch", u"branch-new"_s,
               {{"code", "001"},
                {"name", "Төв салбар"},
                {"timezone", "Asia/Ulaanbaatar"},
                {"country_code", "MN"},
                {"sales_channels", {"register"}},
                {"active", true}});
    filler.storage("storage-new", "branch-new", "Агуулах", true);
    filler.people(newShopStaff());
    filler.taxesAndPayments();
}

}  // namespace

// Staff lists and fill steps are stored as functions, so reading this list makes no records.
// Roles, taxes and payment methods have the same names, and thus the same ids, in all three
// businesses, so a sink has to keep the records of each business apart.
const std::vector<SampleBusiness>& sampleBusinesses() {
    static const std::vector<SampleBusiness> businesses = {
        {u"cafe"_s, u"0b8f3c52-5a1e-4f6b-9d37-1c2e8a40f101"_s, u"ZEQ-101"_s, u"Алтан гадас кафе"_s,
         sampleStaff, fillCafe},
        {u"salon"_s, u"7d21e9a4-88c0-4b1d-a5f2-63d70c9be202"_s, u"ZEQ-202"_s, u"Сарнай гоо сайхан"_s,
         salonStaff, fillSalon},
        {u"new"_s, u"a4c61b07-19f5-4e2a-8b3c-95e0d17f4303"_s, u"ZEQ-303"_s, u"Шинэ дэлгүүр"_s, newShopStaff,
         fillNewShop},
    };
    return businesses;
}

}  // namespace zeq::sample
