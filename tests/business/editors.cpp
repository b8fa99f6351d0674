/*
 * Lets two people at a till change fields of the same record, and checks later that all tills and
 * the server agree on the outcome. addFields() lists the fields, each with a way to write a
 * numbered value through the till's own modules and the form in which that value is stored.
 * change() writes the next number and remembers it by field and till; check() accepts only what
 * was some till's last word. The tills have to exchange their changes between the two.
 */
#include "tests/business/editors.h"

#include <gtest/gtest.h>

#include "app/catalog/catalog.h"
#include "app/catalog/catalog_module.h"
#include "app/core/literals.h"
#include "app/database/mirrors.h"
#include "app/database/stored_row.h"
#include "app/inventory/inventory_module.h"
#include "app/inventory/supplier.h"
#include "app/server/till_access.h"
#include "app/tables/tables_module.h"

namespace zeq {

namespace {

QString textOf(int value) {
    return u"Засвар %1"_s.arg(value);
}

// Gives a copy, so callers may change it before they save. The record must exist, as the end of
// the list isn't looked for.
template <class Records>
auto find(const Records& records, const QString& id) {
    return *std::ranges::find_if(records, [&](const auto& record) { return record.id == id; });
}

// Reads the stored row and not what the modules answer, so it shows what really reached this
// till's database. Without a row it is null.
Json valueIn(PlayedTill& till, const QString& kind, const QString& id, const char* column) {
    const auto row = storedRow(till.database(), mirrorTableFor(kind), id);
    return row ? (*row)[column] : Json();
}

}  // namespace

Editors::Editors(PlayedBusiness& business, QRandomGenerator& random) : business_(business), random_(random) {
    addFields();
}

void Editors::addFields() {
    const auto text = [](int value) { return Json(textOf(value)); };
    const auto number = [](int value) { return Json(value); };
    const auto add = [&](const QString& kind, const QString& id, const char* column, auto stored,
                         auto write) {
        fields_.push_back({kind, id, column, write, stored});
    };
    const QString dish = sampleId(u"product-Цуйван"_s), category = sampleId(u"category-Кофе"_s),
                  table = sampleId(u"table-9"_s);
    // The writers outlive this method in fields_, so everything is captured by value. Each reads
    // the whole record anew at the till where it runs and changes one field: the rest is saved as
    // that till knows it, not as it was when the list was made.
    const auto product = [=](auto change) {
        return [=](Till& till, int value) {
            Product record = find(*till.host().answer(CatalogProductsQuery{}), dish);
            change(record, value);
            till.catalog().products().save(record);
        };
    };
    add(u"product"_s, dish, "description", text,
        product([](Product& record, int value) { record.description = textOf(value); }));
    add(u"product"_s, dish, "cost_amount", number,
        product([](Product& record, int value) { record.cost = Tugriks(value); }));
    const auto group = [=](auto change) {
        return [=](Till& till, int value) {
            ProductCategory record = find(*till.host().answer(CatalogCategoriesQuery{}), category);
            change(record, value);
            till.catalog().writer().save(record);
        };
    };
    add(u"product_category"_s, category, "name", text,
        group([](ProductCategory& record, int value) { record.name = textOf(value); }));
    add(u"product_category"_s, category, "description", text,
        group([](ProductCategory& record, int value) { record.description = textOf(value); }));
    // Asked of the first till, so the tills must be there with their suppliers before the editors
    // are made.
    const QString supplier = business_.tills()[0]->till().host().answer(SuppliersQuery{})->front().id;
    const auto deliverer = [=](auto change) {
        return [=](Till& till, int value) {
            Supplier record = find(*till.host().answer(SuppliersQuery{}), supplier);
            change(record, value);
            EXPECT_EQ(till.inventory().places().save(record), std::nullopt);
        };
    };
    add(u"supplier"_s, supplier, "name", text,
        deliverer([](Supplier& record, int value) { record.name = textOf(value); }));
    add(u"supplier"_s, supplier, "email", text,
        deliverer([](Supplier& record, int value) { record.email = textOf(value); }));
    const auto seats = [=](auto change) {
        return [=](Till& till, int value) {
            DiningTable record = find(*till.tables().open().tables(), table);
            change(record, value);
            EXPECT_EQ(till.tables().store().save(record), std::nullopt);
        };
    };
    // Must wrap as the writers below do, else change() would miss its own value: 4001 is stored as
    // 1.
    const auto place = [](int value) { return Json(value % 4000); };
    add(u"dining_table"_s, table, "x", place,
        seats([](DiningTable& record, int value) { record.x = value % 4000; }));
    add(u"dining_table"_s, table, "y", place,
        seats([](DiningTable& record, int value) { record.y = value % 4000; }));
    const QString storage = sampleId(u"storage-bar"_s);
    const auto room = [=](auto change) {
        return [=](Till& till, int value) {
            Storage record = find(*till.host().answer(StoragesQuery{}), storage);
            change(record, value);
            EXPECT_EQ(till.inventory().places().save(record), std::nullopt);
        };
    };
    add(u"storage"_s, storage, "name", text,
        room([](Storage& record, int value) { record.name = textOf(value); }));
    add(
        u"storage"_s, storage, "code", [](int value) { return Json(u"B%1"_s.arg(value)); },
        room([](Storage& record, int value) { record.code = u"B%1"_s.arg(value); }));
}

QString Editors::change(PlayedTill& till) {
    const size_t place = random_.bounded(quint32(fields_.size()));
    // Of the same record.
    size_t other = random_.bounded(quint32(fields_.size()));
    // Goes on from a random field, round the end of the list, to the next one of the same record.
    // From the supplier's email it reaches the description if the first field was the dish's cost.
    // It ends at the latest at the first field itself, and then both write the same one.
    while (fields_[other].id != fields_[place].id)
        other = (other + 1) % fields_.size();
    return change(till, {u"staff-owner"_s, u"1111"_s}, place) + u"; "_s +
           change(till, {u"staff-manager"_s, u"2222"_s}, other);
}

QString Editors::change(PlayedTill& till, const Person& person, size_t place) {
    // Whoever was there is locked out first, so that the change is made under this person's
    // rights.
    till->lock();
    till.signIn(sampleId(person.id), person.pin);
    const Field& field = fields_[place];
    // Numbers are never used again, so a stored value tells which change it came from.
    field.write(till.till(), ++changes_);
    EXPECT_EQ(valueIn(till, field.kind, field.id, field.column), field.stored(changes_));
    // A later change at the same till replaces the earlier one: only its last word can be the
    // outcome.
    written_[place][till.number()] = changes_;
    till->lock();
    return u"%1.%2: %3"_s.arg(field.kind, QString::fromUtf8(field.column)).arg(changes_);
}

void Editors::check() {
    for (size_t place = 0; place < fields_.size(); ++place) {
        const Field& field = fields_[place];
        SCOPED_TRACE(field.kind.toStdString() + '.' + field.column);
        // The first till is the measure for the others and the server. That alone would also pass
        // if all had lost the change, which is why the last words are looked at below.
        const Json value = valueIn(*business_.tills()[0], field.kind, field.id, field.column);
        for (const auto& till : business_.tills())
            EXPECT_EQ(valueIn(*till, field.kind, field.id, field.column), value) << "till " << till->number();
        EXPECT_EQ(business_.book().find(field.kind, field.id)->value(field.column, Json()), value)
            << "the server";
        const auto& written = written_[place];
        // Of several people whoever reached the server last.
        const bool isSomebodys = std::ranges::any_of(
            written, [&](const auto& last) { return field.stored(last.second) == value; });
        EXPECT_TRUE(written.empty() || isSomebodys) << value << " is nobody's last word";
    }
    // The next check goes only by what is written from now on; the numbers go on counting.
    written_.clear();
}

}  // namespace zeq
