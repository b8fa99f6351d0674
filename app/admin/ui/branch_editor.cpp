/*
 * Builds the form in which a branch is created, edited or archived. For an existing branch,
 * editBranch first gathers what archiving would leave behind, stock through leftBehind and people
 * through peopleText, and only then shows the form, because that text opens the archive question.
 * BranchEditor ties its fields to members of Branch and hands saving and archiving to
 * BranchOffice. The right to change locations is looked up once, when the form is built.
 */
#include "app/admin/ui/branch_editor.h"

#include "app/core/literals.h"
#include "app/inventory/stock.h"
#include "app/inventory/storage.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/forms/record_form.h"
#include "app/kit/marks/label.h"
#include "app/server/staff_access.h"

namespace zeq {

namespace {

const QString newText = u"Шинэ салбар"_s;

Branch freshBranch() {
    return {.timezone = u"Asia/Ulaanbaatar"_s, .saleModes = {SaleMode::registerSale}};
}

// Each sentence ends in a space because more text follows it in the question. A count of zero adds
// nothing: 2 staff and 0 expected customers give the first sentence alone.
QString peopleText(const BranchPeople& people) {
    QString text;
    if (people.staff > 0)
        text += u"%1 ажилтан зөвхөн энд нэвтэрдэг: өөр салбар сонгож өгнө үү. "_s.arg(people.staff);
    if (people.expected > 0) text += u"%1 үйлчлүүлэгч цаг захиалсан байна. "_s.arg(people.expected);
    return text;
}

/// Its storages hold it until another branch sends for it.
Task<QString> leftBehind(const Host& host, QString branchId) {
    // The id is a parameter by value, so it survives this wait; the host is only referred to and
    // has to outlive it.
    const StockLevelList levels = co_await host.carryOut(ReadStockLevelsCommand{});
    QSet<QString> storages, goods;
    for (const Storage& storage : *host.answer(StoragesQuery{}))
        if (storage.branchId == branchId) storages.insert(storage.id);
    // Collects items, not levels: one item lying in two of the branch's storages counts once. A
    // negative quantity counts too, as only zero is passed over.
    for (const StockLevel& level : *levels)
        if (storages.contains(level.storageId) && !level.quantity.isZero()) goods.insert(level.itemId);
    if (goods.isEmpty()) co_return QString();
    co_return u"Агуулахад %1 бараа үлдсэн: бусад салбараас шилжүүлж болно. "_s.arg(goods.size());
}

class BranchEditor : public FormOf<Branch> {
  public:
    BranchEditor(BranchOffice& office, const Host& host, const std::optional<Branch>& branch,
                 const QString& leftBehind, std::function<void()> close)
        : FormOf({.newLabel = branch ? QString() : u"Салбар үүсгэх"_s},
                 presentIn(host.answer(BranchListQuery{}), branch.value_or(freshBranch())), std::move(close)),
          refusal_(permissionRefusal(host, Permission::locationsWrite)) {
        // The sections are built in the constructor's body because makeState reads refusal_, which
        // is set only after the base class.
        body().add(makeMain()).add(makeContact()).add(makeState());
        setSave([this, &office] { return atOnce(office.save(record())); }, !refusal_);
        setNames(
            [](const Branch& branch) { return RecordNames{.title = branch.name, .subtitle = branch.code}; });
        follow(host.answer(BranchListQuery{}));
        // A new branch has nothing to archive, and branch->id below needs a branch to be there.
        if (isNew()) return;
        Question question{.title = u"Архивлах уу?"_s,
                          .confirm = u"Архивлах"_s,
                          .message = leftBehind +
                                     u"Салбар идэвхгүй болж, түүх нь хадгалагдана. «Идэвхтэй»-г асааж "
                                     u"буцааж нээнэ."_s,
                          .danger = true,
                          .cancelKey = u"branch-delete-cancel"_s,
                          .confirmButtonKey = u"branch-delete-confirm"_s};
        addRemoval(
            u"branch-delete"_s, u"Салбар архивлах"_s, std::move(question),
            [id = branch->id, &office] { return atOnce(office.archive(id)); }, u"Салбарыг архивлалаа."_s)
            ->setEnabled(!refusal_);
    }

  private:
    QWidget* makeMain() {
        auto* section = new InspectorSection(u"Үндсэн мэдээлэл"_s, u"Нэр, код болон цагийн бүс."_s);
        auto* name = textField(u"branch-name"_s, u"Салбарын нэр"_s, &Branch::name, 400);
        auto* code = codeField(u"branch-code"_s, u"Салбарын код"_s, &Branch::code, 64);
        section->add(new KitFieldRow({name, code}));
        section->add(textField(u"branch-timezone"_s, u"Цагийн бүс"_s, &Branch::timezone, 64));
        return &section->add(
            noteText(u"Өдрийн хил энэ бүсээр тогтоно. Борлуулалтын тайлан үүгээр бүлэглэгдэнэ."_s));
    }
    QWidget* makeContact() {
        auto* section = new InspectorSection(u"Холбоо барих"_s, u"Хаяг болон утас."_s);
        section->add(textField(u"branch-address"_s, u"Хаяг"_s, &Branch::address, 400));
        return &section->add(codeField(u"branch-phone"_s, u"Утас"_s, &Branch::phone, 40));
    }
    QWidget* makeState() {
        auto* section = new InspectorSection(u"Төлөв"_s, u"Идэвхгүй бүртгэл шинэ сонголтод харагдахгүй."_s);
        // Tells why the form can't be saved, next to the switch for the branch's state.
        if (refusal_) section->add(noteText(*refusal_, u"branch-save-reason"_s));
        return &section->add(toggle(settingSwitch, u"branch-active"_s, u"Идэвхтэй"_s,
                                    u"Идэвхгүй салбар шинэ агуулах, төхөөрөмжид сонгогдохгүй."_s,
                                    &Branch::active));
    }

    std::optional<QString> refusal_;
};

}  // namespace

Task<> editBranch(const QWidget* from, BranchOffice& office, const Host& host, std::optional<Branch> branch) {
    Inspector inspector{.key = u"branches-inspector"_s,
                        .title = branch ? branch->name : newText,
                        .subtitle = branch ? branch->code : QString(),
                        .icon = KitIconName::branch};
    // Read once, before the form opens, so the question shows the figures of that moment. Stock
    // comes first, then people; for a new branch the text stays empty.
    QString left = branch ? co_await leftBehind(host, branch->id) : QString();
    if (branch) left += peopleText(office.peopleOf(branch->id));
    // Capturing the locals by reference works because this coroutine keeps them alive while it
    // waits for the form below.
    const auto make = [&](std::function<void()> close) {
        return new BranchEditor(office, host, branch, left, std::move(close));
    };
    co_await showRecordForm(from, std::move(inspector), make);
}

}  // namespace zeq
