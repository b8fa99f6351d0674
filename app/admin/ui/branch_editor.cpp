#include "app/admin/ui/branch_editor.h"

#include "app/admin/ui/record_form.h"
#include "app/core/literals.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/kit_text_field.h"
#include "app/kit/label.h"
#include "app/kit/rows/row_tile.h"
#include "app/server/staff_access.h"

namespace zeq {

namespace {

const QString newText = u"Шинэ салбар"_s;

Branch freshBranch() {
    return {.timezone = u"Asia/Ulaanbaatar"_s, .saleModes = {SaleMode::registerSale}};
}

class BranchEditor : public RecordForm {
  public:
    BranchEditor(BranchOffice& office, const Host& host, const std::optional<Branch>& branch,
                 std::function<void()> close)
        : RecordForm(branch ? QString() : newText, std::move(close)),
          office_(office),
          branch_(branch.value_or(freshBranch())),
          refusal_(permissionRefusal(host, Permission::locationsWrite)) {
        body().add(makeMain()).add(makeContact()).add(makeState());
        setSave([this] { return atOnce(office_.save(filled())); }, u"Хадгалагдлаа."_s, !refusal_);
        if (isNew()) {
            name_->setAutofocus(true);
            return;
        }
        Question question{.title = u"Архивлах уу?"_s,
                          .confirm = u"Архивлах"_s,
                          .message =
                              u"Салбар идэвхгүй болж, түүх нь хадгалагдана. «Идэвхтэй»-г асааж буцааж "
                              u"нээнэ."_s};
        addRemoval(
            u"branch-delete"_s, u"Салбар архивлах"_s, std::move(question),
            [this] { return atOnce(office_.archive(branch_.id)); }, u"Устгагдлаа."_s)
            ->setEnabled(!refusal_);
    }

  private:
    QWidget* makeMain() {
        auto* section = new InspectorSection(u"Үндсэн мэдээлэл"_s, u"Нэр, код болон цагийн бүс."_s);
        name_ = addField(nullptr, u"branch-name"_s, u"Салбарын нэр"_s, branch_.name, 400);
        code_ = addField(nullptr, u"branch-code"_s, u"Салбарын код"_s, branch_.code, 64);
        section->add(new KitFieldRow({name_, code_}));
        timezone_ = addField(section, u"branch-timezone"_s, u"Цагийн бүс"_s, branch_.timezone, 64);
        section->add(noteText(u"Өдрийн хил энэ бүсээр тогтоно. Борлуулалтын тайлан үүгээр бүлэглэгдэнэ."_s));
        return section;
    }
    QWidget* makeContact() {
        auto* section = new InspectorSection(u"Холбоо барих"_s, u"Хаяг болон утас."_s);
        address_ = addField(section, u"branch-address"_s, u"Хаяг"_s, branch_.address, 400);
        phone_ = addField(section, u"branch-phone"_s, u"Утас"_s, branch_.phone, 40);
        return section;
    }
    QWidget* makeState() {
        auto* section = new InspectorSection(u"Төлөв"_s, u"Идэвхгүй бүртгэл шинэ сонголтод харагдахгүй."_s);
        if (refusal_) section->add(noteText(*refusal_, u"branch-save-reason"_s));
        active_ =
            settingSwitch(u"branch-active"_s, u"Идэвхтэй"_s,
                          u"Идэвхгүй салбар шинэ агуулах, төхөөрөмжид сонгогдохгүй."_s, [this](bool on) {
                              active_->setOn(on);
                              forgetProblem();
                          });
        active_->setOn(branch_.active);
        return &section->add(active_);
    }
    Branch filled() const {
        Branch branch = branch_;
        branch.name = name_->text();
        branch.code = code_->text().trimmed();
        branch.timezone = timezone_->text().trimmed();
        branch.address = address_->text().trimmed();
        branch.phone = phone_->text().trimmed();
        branch.active = active_->isChecked();
        return branch;
    }

    BranchOffice& office_;
    Branch branch_;
    std::optional<QString> refusal_;
    KitTextField* name_;
    KitTextField* code_;
    KitTextField* timezone_;
    KitTextField* address_;
    KitTextField* phone_;
    RowTile* active_;
};

}  // namespace

Task<> editBranch(const QWidget* from, BranchOffice& office, const Host& host, std::optional<Branch> branch) {
    Inspector inspector{.key = u"branches-inspector"_s,
                        .title = branch ? branch->name : newText,
                        .subtitle = branch ? branch->code : QString(),
                        .icon = KitIconName::branch};
    const std::function<KitPanelWindow::Content(const Answer<Done>&)> build =
        [&](const Answer<Done>& answer) {
            auto* editor = new BranchEditor(office, host, branch, [answer] { answer.dismiss(); });
            return KitPanelWindow::Content{.body = editor, .footer = editor->footer()};
        };
    co_await showInspector<Done>(from, std::move(inspector), build);
}

}  // namespace zeq
