/*
 * Opens the window for a supplier, either to change one or to add one under a given name. Both
 * ways meet in openSupplier, which shows the form and gives back the form's text result: adding
 * passes it on, editing drops it. The form reports the id of a new supplier after a successful
 * save, so that the one who asked for it can go on with it.
 */
#include "app/inventory/ui/supplier_editor.h"

#include "app/core/literals.h"
#include "app/inventory/ui/suppliers_page.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/kit_text_field.h"
#include "app/kit/forms/record_form.h"
#include "app/kit/rows/side_list.h"

namespace zeq {

namespace {

// The form follows the list of suppliers while it is open, but the refusal is asked for once, when
// it is made.
class SupplierEditor : public FormOf<Supplier> {
  public:
    SupplierEditor(const StockDesk& desk, const Supplier& supplier, std::function<void()> close)
        : FormOf({.newLabel = supplier.id.isEmpty() ? u"Хадгалах"_s : QString(),
                  .saveLabel = u"Хадгалах"_s,
                  .key = u"supplier"_s},
                 presentIn(desk.suppliers(), supplier), std::move(close)),
          desk_(desk) {
        // Suppliers fall under the right to write the catalog, not under that for storages. An
        // empty text means that the person may.
        const QString refusal = desk.refusal(Permission::catalogWrite);
        auto* all = column();
        all->gap(12);
        if (!refusal.isEmpty()) all->add(noteText(refusal, u"supplier-blocked"_s));
        auto* name = textField(u"supplier-name"_s, u"Нэр"_s, &Supplier::name, 200);
        auto* phone = codeField(u"supplier-phone"_s, u"Утас"_s, &Supplier::phone, 64);
        auto* email = textField(u"supplier-email"_s, u"Имэйл"_s, &Supplier::email, 320);
        all->add(name).add(new KitFieldRow({phone, email}));
        // Products refer to a supplier by id, so a new one, which has none yet, has nothing to
        // list.
        if (!isNew()) all->add(suppliedProducts(desk, supplier.id, u"supplier-products"_s));
        body().add(holder(all));
        setSave([this] { return save(); }, refusal.isEmpty());
        setNames([](const Supplier& supplier) { return RecordNames{.subtitle = supplier.name}; });
        follow(desk.suppliers());
        // The rest only adds removal, which makes no sense for a supplier that isn't saved or is
        // no longer active. Anything meant for every form must stand above this line.
        if (isNew() || !supplier.active) return;
        Question question{.title = u"Нийлүүлэгч устгах уу?"_s,
                          .confirm = u"Устгах"_s,
                          .message = u"Бараа нь үлдэнэ."_s,
                          .danger = true};
        // The id is copied, as the action runs long after the constructor's reference to the
        // supplier may have ended.
        KitButton* remove = addRemoval(
            u"supplier-delete"_s, u"Устгах"_s, std::move(question),
            [this, id = supplier.id] { return atOnce(desk_.inventory.removeSupplier(id)); },
            u"Устгагдлаа."_s);
        remove->setEnabled(refusal.isEmpty());
    }

  private:
    // Sends a copy of the record. The id is read from that same copy after the save, and only if
    // there was no refusal, so a failed save reports nothing as created. For an existing supplier
    // nothing is reported.
    Task<std::optional<Refusal>> save() {
        Supplier wanted = record();
        auto refusal = desk_.inventory.places().save(wanted);
        if (isNew() && !refusal) setCreated(wanted.id);
        co_return refusal;
    }

    const StockDesk desk_;
};

}  // namespace

// The record is taken by value and lives in the coroutine's frame, so `make` can refer to it while
// the window is open. An empty id means a new supplier and picks the title.
static Task<QString> openSupplier(const QWidget* from, const StockDesk& desk, Supplier edited) {
    const bool isNew = edited.id.isEmpty();
    Inspector inspector{.key = u"suppliers-inspector"_s,
                        .title = isNew ? u"Шинэ нийлүүлэгч"_s : u"Нийлүүлэгч засах"_s,
                        .subtitle = isNew ? QString() : edited.name,
                        .icon = KitIconName::supplier,
                        .width = 640};
    const auto make = [&](std::function<void()> close) {
        return new SupplierEditor(desk, edited, std::move(close));
    };
    co_return co_await showRecordForm(from, std::move(inspector), make);
}

Task<> editSupplier(const QWidget* from, const StockDesk& desk, Supplier supplier) {
    co_await openSupplier(from, desk, std::move(supplier));
}

// No coroutine itself: `name` is copied into the record during the call and needn't outlive it,
// but `from` and `desk` must last until the task ends. Without an id the record opens as a new
// supplier with the name filled in.
Task<QString> addSupplier(const QWidget* from, const StockDesk& desk, const QString& name) {
    return openSupplier(from, desk, {.name = name});
}

}  // namespace zeq
