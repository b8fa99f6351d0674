/*
 * Edits one role: its name, the menus it sees and the rights below each menu. FormOf holds the
 * edited record. Switches and check rows change a copy from record() and put its permissions back
 * with set(), while refresh() draws menus and rights from the same record. Rows for rights are
 * made only when the list of permissions names them, and are reused afterwards. The owner's role
 * is shown but can't be changed, whoever looks at it.
 */
#include "app/admin/ui/role_editor.h"

#include "app/core/literals.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/forms/record_form.h"
#include "app/kit/layout/surface.h"
#include "app/kit/marks/label.h"

namespace zeq {

namespace {

const QString newText = u"Шинэ үүрэг"_s;
// Compared with the codes in the list of permissions, to keep this one right out of reach in
// showRight().
const QString ownersOnly = wireText(Permission::rolesWrite);
const QString noMenuField = u"role-no-menu"_s;

/// A role that names no menu sees all that its rights open.
Role withItsMenus(const Role& role, const std::vector<RoleMenu>& menus) {
    Role named = role;
    // A new role starts with no menus switched on, and the owner's role is left as it is.
    if (role.id.isEmpty() || role.isOwner()) return named;
    for (const RoleMenu& menu : menus) {
        // The test reads the original role while the copy is changed, so switching in one menu
        // can't make the next one count as open.
        if (menu.isOpenTo(role)) menu.switchIn(named, true);
    }
    return named;
}

class RoleEditor : public FormOf<Role> {
  public:
    // The base is built before desk_, so its arguments read the parameter, which is moved away
    // only afterwards. From there on only desk_ may be used. The function given to the base holds
    // its own copy of the menus and doesn't reach into this object.
    RoleEditor(StaffDesk desk, const std::optional<Role>& role, std::function<void()> close)
        : FormOf(
              {.newLabel = role ? QString() : u"Үүрэг үүсгэх"_s},
              [present = presentIn(desk.roles.roles(), role.value_or(Role())), menus = desk.menus] {
                  return withItsMenus(present(), menus);
              },
              std::move(close)),
          desk_(std::move(desk)),
          role_(role.value_or(Role())),
          refusal_(desk_.refusal(Permission::rolesWrite)) {
        // Both sections ask mayEdit(), which needs role_ and refusal_; they are set by now.
        body().add(makeMain()).add(makeMenus());
        setSave([this] { return atOnce(desk_.roles.save(record())); }, mayEdit(), u"Үүрэг хадгалагдлаа."_s);
        if (!isNew()) addDeletion();
        setNames([](const Role& role) { return RecordNames{.title = role.name}; });
        follow(desk_.roles.roles());
        follow(desk_.roles.permissions());
        // Asked for after both answers are followed, so that the fresh list finds the form already
        // listening.
        desk_.roles.refreshPermissions();
    }

  private:
    // Having the right to write roles isn't enough for the owner's role. The refusal was read when
    // the window opened and isn't asked again.
    bool mayEdit() const { return refusal_.isEmpty() && !role_.isOwner(); }

    QWidget* makeMain() {
        auto* section = new InspectorSection(u"Үндсэн мэдээлэл"_s, u"Ажилтанд энэ нэрээр оноогдоно."_s);
        auto* name = textField(u"role-name"_s, u"Нэр"_s, &Role::name, 120);
        name->setEnabled(mayEdit());
        section->add(name);
        // The owner's note comes first: the role is fixed even for someone who would otherwise be
        // refused.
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
        // Carries the name that a refusal uses as its field; problemChanged() compares with the
        // same constant.
        noMenu_->setObjectName(noMenuField);
        setShown(noMenu_, false);
        section->add(noMenu_);
        for (const RoleMenu& menu : desk_.menus) {
            auto* card = new KitCard(KitCardSize::small, u"role-block-"_s + menu.id);
            auto* lines = column(card);
            lines->insets(6);
            menuRows_[menu.id] = settingSwitch(u"role-menu-"_s + menu.id, menu.label, {},
                                               [this, menu](bool on) { openMenu(menu, on); });
            // Stays empty at first; showRight() adds a row for each right once the permissions are
            // there.
            rights_[menu.id] = column();
            lines->add(menuRows_[menu.id]).add(rights_[menu.id]);
            section->add(card);
        }
        return section;
    }

    void addDeletion() {
        Question question{.title = u"Энэ үүргийг устгах уу?"_s,
                          .confirm = u"Устгах"_s,
                          .danger = true,
                          .cancelKey = u"role-delete-cancel"_s,
                          .confirmButtonKey = u"role-delete-confirm"_s};
        KitButton* button = addRemoval(
            u"role-delete"_s, u"Устгах"_s, std::move(question),
            [this] { return atOnce(desk_.roles.remove(role_)); }, u"Үүрэг устлаа."_s);
        // Asked once, when the window opens. The reason stands below the form unless the role is
        // the owner's, which already has its own note.
        const auto barrier = desk_.roles.deletionRefusal(role_);
        button->setEnabled(mayEdit() && !barrier);
        if (barrier && !role_.isOwner()) body().add(noteText(barrier->text, u"role-delete-reason"_s));
    }

    void openMenu(const RoleMenu& menu, bool on) {
        Role role = record();
        menu.switchIn(role, on);
        set(&Role::permissions, std::move(role.permissions));
    }
    void grant(const QString& menuId, const QString& permission, bool on) {
        Role role = record();
        // menuId comes from desk_.menus by way of refresh(), so the search finds an entry and the
        // result is used without a check.
        const auto menu = std::ranges::find(desk_.menus, menuId, &RoleMenu::id);
        if (on) {
            // Below a menu that is off it would give nothing.
            if (!menu->isSwitchedOn(role)) menu->switchIn(role, true);
            // Comes after the menu was switched in, so the right is in the set whatever switchIn()
            // did to it.
            role.permissions.insert(permission);
        } else {
            // Taking a right away doesn't switch the menu off; seenText() can then tell that the
            // menu lacks a right.
            role.permissions.erase(permission);
        }
        set(&Role::permissions, std::move(role.permissions));
    }

    void refresh() override {
        FormOf::refresh();
        const Role role = record();
        for (const RoleMenu& menu : desk_.menus) {
            RowTile* row = menuRows_[menu.id];
            const bool isOn = menu.isSwitchedOn(role);
            row->setOn(isOn);
            row->setEnabled(mayEdit());
            row->setContent({.title = menu.label,
                             .subtitle = isOn ? seenText(menu, role) : u"Харагдахгүй"_s,
                             .toggle = RowToggle::toggle});
            // Read again at each refresh, so rights that arrive after the window opened get their
            // rows now.
            for (const PermissionInfo& info : permissionsOfMenu(menu.id, *desk_.roles.permissions()))
                showRight(menu.id, info, role);
        }
    }
    static QString seenText(const RoleMenu& menu, const Role& role) {
        // Called for menus that are switched on. One that is still not open to the role names its
        // least right as missing, if it has one; otherwise it reads as seen.
        if (menu.isOpenTo(role) || !menu.least) return u"Харагдана"_s;
        return u"Харагдахгүй. Эрх дутуу: "_s + labelOf(*menu.least);
    }
    // A list that the server gave later only adds to what stands here.
    void showRight(const QString& menuId, const PermissionInfo& info, const Role& role) {
        // A reference into the map: on first sight of a code the entry is null, and the row made
        // below is stored through it. Later calls only update that row.
        RowTile*& row = rightRows_[info.code];
        if (!row) {
            row = checkRow(u"role-right-"_s + info.code, info.label, {},
                           [this, menuId, code = info.code](bool on) { grant(menuId, code, on); });
            // The right to write roles can't be ticked by anyone here, even by someone who may
            // edit the role.
            row->setEnabled(mayEdit() && info.code != ownersOnly);
            rights_[menuId]->add(row);
        }
        // A missing companion right is told before the note that a right is the owner's alone, as
        // there is room for one subtitle.
        const auto missing = missingBeside(role, info.code);
        row->setContent({.title = info.label,
                         .subtitle = missing                   ? u"Эрх дутуу: "_s + labelOf(*missing)
                                     : info.code == ownersOnly ? u"Зөвхөн эзэмшигч"_s
                                                               : QString(),
                         .toggle = RowToggle::check});
        // The owner's rows are all on, whatever the record's own set of permissions holds.
        row->setOn(role.isOwner() || role.permissions.contains(info.code));
    }

    void problemChanged(const std::optional<Refusal>& problem) override {
        // There is no label to write on until makeMenus() has run.
        if (!noMenu_) return;
        const bool isShown = problem && problem->field == noMenuField;
        noMenu_->setText(isShown ? problem->text : QString());
        setShown(noMenu_, isShown);
    }
    // Also a known role's window closes: its list shows what it opens now.
    void saved() override { closeWindow(); }

    StaffDesk desk_;
    /// As it was when the window opened.
    Role role_;
    // Empty when this person may write roles; otherwise the reason, which makeMain() shows.
    QString refusal_;
    Label* noMenu_ = nullptr;
    // Menu rows and the boxes for rights are found by menu id, the rows in rightRows_ by
    // permission code.
    std::map<QString, RowTile*> menuRows_;
    std::map<QString, Box*> rights_;
    std::map<QString, RowTile*> rightRows_;
};

}  // namespace

Task<> editRole(const QWidget* from, StaffDesk desk, std::optional<Role> role) {
    // Counted once for the subtitle, so it doesn't follow changes while the window is open; a new
    // role has none.
    const QString staff = role ? QString::number(desk.roles.staffWith(role->id)) + u" ажилтан"_s : QString();
    Inspector inspector{.key = u"role-inspector"_s,
                        .title = role ? role->name : newText,
                        .subtitle = staff,
                        .icon = KitIconName::role};
    // Captures by reference, which holds because desk and role are parameters of this coroutine
    // and live until the awaited window is done.
    const auto make = [&](std::function<void()> close) {
        return new RoleEditor(desk, role, std::move(close));
    };
    co_await showRecordForm(from, std::move(inspector), make);
}

}  // namespace zeq
