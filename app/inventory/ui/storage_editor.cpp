/*
 * Opens the window for one storage and runs its form until it closes. The form binds its fields to
 * a Storage record, and saving sends a copy of that record to the inventory. One refusal text,
 * taken when the form is made, decides about the note, the save button and, for an existing
 * storage, archiving.
 */
#include "app/inventory/ui/storage_editor.h"

#include "app/core/literals.h"
#include "app/core/usual_texts.h"
#include "app/inventory/ui/storages_page.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/forms/record_form.h"
#include "app/kit/rows/side_list.h"

namespace zeq {

namespace {

// The goods count and the levels are those passed at opening; only the list of storages is
// followed afterwards.
class StorageEditor : public FormOf<Storage> {
  public:
    /// `isAlone`: no list stands beside it that tells what lies there.
    StorageEditor(const StockDesk& desk, const Storage& storage, int goods, const StockLevelList& levels,
                  bool isAlone, std::function<void()> close)
        : FormOf({.newLabel = storage.id.isEmpty() ? u"Хадгалах"_s : QString(), .saveLabel = u"Хадгалах"_s},
                 presentIn(desk.storages(), storage), std::move(close)),
          desk_(desk) {
        const QString refusal = desk.refusal(Permission::locationsWrite);
        auto* name = textField(u"storage-name"_s, u"Нэр"_s, &Storage::name, 200);
        auto* code = textField(u"storage-code"_s, u"Товч нэр"_s, &Storage::code, 32);
        // The branch is only shown: the field isn't bound to the record, so saving keeps the
        // branch that the storage came with.
        auto* branch = new KitTextField(u"storage-branch"_s, {.label = u"Салбар"_s});
        branch->setReadOnly(true);
        branch->setText(orDash(desk.branchName(storage.branchId)));
        auto* all = column();
        all->gap(12).add(name).add(new KitFieldRow({code, branch}));
        if (!refusal.isEmpty()) all->add(noteText(refusal, u"storage-save-reason"_s));
        RowTile* isDefault = toggle(settingSwitch, u"storage-default"_s, u"Үндсэн агуулах"_s,
                                    u"Борлуулалт эндээс хасна"_s, &Storage::isDefault);
        // The default storage can't be switched off here; another one has to be made the default.
        // A new storage stays free to choose, even when it starts as the default.
        isDefault->setEnabled(isNew() || !storage.isDefault);
        all->add(isDefault);
        // Levels may be missing, so they are tested before they are read.
        if (isAlone && levels) all->add(shortGoods(desk, *levels, storage.id));
        body().add(holder(all));
        setSave([this] { return save(); }, refusal.isEmpty());
        setNames([goods](const Storage& storage) {
            return RecordNames{.subtitle = storage.name,
                               .message = u"%1 · %2 бараатай."_s.arg(storage.name).arg(goods)};
        });
        follow(desk.storages());
        if (!isNew()) addArchive(storage, refusal);
    }

  private:
    Task<std::optional<Refusal>> save() {
        Storage wanted = record();
        co_return desk_.inventory.places().save(wanted);
    }
    // The id is copied into the action, because `storage` is a reference that may be gone when the
    // button is pressed.
    void addArchive(const Storage& storage, const QString& refusal) {
        Question question{.title = u"Агуулах архивлах уу?"_s, .confirm = u"Архивлах"_s, .danger = true};
        KitButton* archive = addRemoval(
            u"storage-delete"_s, u"Архивлах"_s, std::move(question),
            [this, id = storage.id] { return atOnce(desk_.inventory.archiveStorage(id)); },
            u"Архивлагдлаа."_s);
        // Being the default blocks archiving even for those who may write, and that reason is
        // shown before a missing permission.
        archive->setBlocked(storage.isDefault ? u"Үндсэн агуулах"_s : refusal);
    }

    const StockDesk desk_;
};

}  // namespace

// The storage and the levels are taken by value because the coroutine waits while the window is
// open. `from` and `desk` are not copied and have to live until it ends.
Task<> editStorage(const QWidget* from, const StockDesk& desk, Storage storage, int goods,
                   StockLevelList levels) {
    const bool isNew = storage.id.isEmpty();
    Inspector inspector{.key = u"storages-inspector"_s,
                        .title = isNew ? u"Шинэ агуулах"_s : u"Агуулах засах"_s,
                        .subtitle = storage.name,
                        .icon = KitIconName::storage,
                        .width = 640};
    // Capturing by reference works here, as the coroutine's frame stays until showRecordForm is
    // done.
    const auto make = [&](std::function<void()> close) {
        // On a tall layout the side list isn't in view, so the form itself shows the goods below
        // zero.
        const bool isAlone = screenLayoutOf(from) == ScreenLayout::tall;
        return new StorageEditor(desk, storage, goods, levels, isAlone, std::move(close));
    };
    co_await showRecordForm(from, std::move(inspector), make);
}

}  // namespace zeq
