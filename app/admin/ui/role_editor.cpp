#include "app/admin/ui/role_editor.h"

#include "app/admin/ui/record_form.h"
#include "app/core/literals.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/kit_text_field.h"
#include "app/kit/label.h"
#include "app/kit/surface.h"

namespace zeq {

namespace {

const QString newText = u"Шинэ үүрэг"_s;
const QString ownersOnly = u"roles.write"_s;
const QString noMenuField = u"role-no-menu"_s;

class RoleEditor : public RecordForm {
  public:
    RoleEditor(StaffDesk desk, const std::optional<Role>& role, std::function<void()> close)
        : RecordForm(role ? QString() : newText, std::move(close)),
          desk_(std::move(desk)),
          role_(role.value_or(Role())),
          refusal_(desk_.refusal(Permission::rolesWrite)),
          refresh_(this, [this] { refresh(); }) {
        // A role that names no menu opens all.
        if (role && !role_.isOwner()) openMenus();
        body().add(makeMain()).add(makeMenus());
        setSave([this] { return atOnce(desk_.roles.save(filled())); }, u"Үүрэг хадгалагдлаа."_s, mayEdit());
        if (!isNew()) addDeletion();
        refresh_.watch(desk_.roles.permissions());
        desk_.roles.refreshPermissions();
        refresh();
    }

  private:
    bool mayEdit() const { return refusal_.isEmpty() && !role_.isOwner(); }

    void openMenus() {
        std::set<QString> open;
        for (const RoleMenu& menu : desk_.menus) {
            if (menu.isOpenTo(role_)) open.insert(u"menu."_s + menu.id);
        }
        role_.permissions.merge(open);
    }

    QWidget* makeMain() {
        auto* section = new InspectorSection(u"Үндсэн мэдээлэл"_s, u"Ажилтанд энэ нэрээр оноогдоно."_s);
        name_ = addField(section, u"role-name"_s, u"Нэр"_s, role_.name, 120);
        name_->setEnabled(mayEdit());
        name_->setAutofocus(isNew());
        if (role_.isOwner()) {
            section->add(noteText(u"Эзэмшигч — бүх эрхтэй. Өөрчлөхгүй."_s, u"role-owner-fixed"_s));
        } else if (!refusal_.isEmpty()) {
            section->add(noteText(refusal_, u"role-save-reason"_s));
        }
        return section;
    }

    QWidget* makeMenus() {
        auto* section = new InspectorSection(u"Цэс ба эрх"_s, u"Асаасан цэс л энэ үүрэгт харагдана."_s);
        section->setObjectName(u"role-menus"_s);
        noMenu_ = new Label(
            {}, {.weight = TextWeight::bold, .colour = [](const AppTheme& theme) { return theme.error; }});
        noMenu_->setObjectName(noMenuField);
        section->add(noMenu_);
        for (const RoleMenu& menu : desk_.menus) {
            auto* card = new KitCard(KitCardSize::small, u"role-block-"_s + menu.id);
            auto* lines = column(card);
            lines->insets(6);
            menuRows_[menu.id] = switchRow(u"role-menu-"_s + menu.id, menu.label, {},
                                           [this, menu](bool on) { openMenu(menu, on); });
            rights_[menu.id] = column();
            lines->add(menuRows_[menu.id]).add(rights_[menu.id]);
            section->add(card);
        }
        return section;
    }

    void addDeletion() {
        Question question{.title = u"Энэ үүргийг устгах уу?"_s, .confirm = u"Устгах"_s};
        KitButton* button = addRemoval(
            u"role-delete"_s, u"Устгах"_s, std::move(question),
            [this] { return atOnce(desk_.roles.remove(role_)); }, u"Үүрэг устлаа."_s);
        const auto barrier = desk_.roles.deletionRefusal(role_);
        button->setEnabled(mayEdit() && !barrier);
        if (barrier && !role_.isOwner()) body().add(noteText(barrier->text, u"role-delete-reason"_s));
    }

    void openMenu(const RoleMenu& menu, bool on) {
        if (on) {
            role_.permissions.insert(u"menu."_s + menu.id);
        } else {
            role_.permissions.erase(u"menu."_s + menu.id);
            if (menu.id == u"reports") role_.permissions.erase(u"menu.orders"_s);
        }
        edited();
    }
    void grant(const QString& permission, bool on) {
        if (on) {
            role_.permissions.insert(permission);
        } else {
            role_.permissions.erase(permission);
        }
        edited();
    }
    void edited() {
        forgetProblem();
        refresh_.ask();
    }

    void refresh() {
        for (const RoleMenu& menu : desk_.menus) {
            RowTile* row = menuRows_[menu.id];
            const bool isOpen = role_.isOwner() || role_.permissions.contains(u"menu."_s + menu.id);
            row->setOn(isOpen);
            row->setEnabled(mayEdit());
            row->setContent({.title = menu.label,
                             .subtitle = isOpen ? u"Харагдана"_s : u"Харагдахгүй"_s,
                             .toggle = RowToggle::toggle});
            for (const PermissionInfo& info : permissionsOfMenu(menu.id, *desk_.roles.permissions()))
                showRight(menu.id, info);
        }
    }
    // A list that the server gave later only adds to what stands here.
    void showRight(const QString& menuId, const PermissionInfo& info) {
        RowTile*& row = rightRows_[info.code];
        if (!row) {
            const QString note = info.code == ownersOnly ? u"Зөвхөн эзэмшигч"_s : QString();
            row = checkRow(u"role-right-"_s + info.code, info.label, note,
                           [this, code = info.code](bool on) { grant(code, on); });
            row->setEnabled(mayEdit() && info.code != ownersOnly);
            rights_[menuId]->add(row);
        }
        row->setOn(role_.isOwner() || role_.permissions.contains(info.code));
    }

    Role filled() const {
        Role role = role_;
        role.name = name_->text();
        return role;
    }
    void problemChanged(const std::optional<Refusal>& problem) override {
        if (noMenu_) noMenu_->setText(problem && problem->field == noMenuField ? problem->text : QString());
    }
    // Also a known role's window closes: its list shows what it opens now.
    void saved() override { closeWindow(); }

    StaffDesk desk_;
    Role role_;
    QString refusal_;
    KitTextField* name_;
    Label* noMenu_ = nullptr;
    std::map<QString, RowTile*> menuRows_;
    std::map<QString, Box*> rights_;
    std::map<QString, RowTile*> rightRows_;
    Refresh refresh_;
};

}  // namespace

Task<> editRole(const QWidget* from, StaffDesk desk, std::optional<Role> role) {
    const QString staff = role ? QString::number(desk.roles.staffWith(role->id)) + u" ажилтан"_s : QString();
    Inspector inspector{.key = u"role-inspector"_s,
                        .title = role ? role->name : newText,
                        .subtitle = staff,
                        .icon = KitIconName::role};
    const std::function<KitPanelWindow::Content(const Answer<Done>&)> build =
        [&](const Answer<Done>& answer) {
            auto* editor = new RoleEditor(desk, role, [answer] { answer.dismiss(); });
            return KitPanelWindow::Content{.body = editor, .footer = editor->footer()};
        };
    co_await showInspector<Done>(from, std::move(inspector), build);
}

}  // namespace zeq
