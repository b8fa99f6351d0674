/*
 * Builds the form in which a member of staff is changed or taken on, and makes one save out of
 * several sources. Edits to the record itself go through FormOf; the PINs stand in their fields,
 * the picked role in chosenRole_ and the calendar column in booking_, and filled() joins them into
 * a StaffForm. The constructor settles the refusals first, because the functions that make the
 * sections read them to enable their controls. refresh() redraws from the record and those extra
 * parts, and saving() and saved() see to it that only what was sent is cleared.
 */
#include "app/admin/ui/staff_editor.h"

#include <QRegularExpressionValidator>

#include "app/admin/branch.h"
#include "app/admin/sale_modes.h"
#include "app/bookings/bookings.h"
#include "app/bookings/ui/resource_choices.h"
#include "app/core/literals.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/select_field.h"
#include "app/kit/forms/record_form.h"
#include "app/kit/input/tab_stops.h"
#include "app/kit/marks/label.h"
#include "app/server/staff_access.h"

namespace zeq {

namespace {

const QString newText = u"Шинэ ажилтан"_s;
const QString everyBranch = u"Бүх салбар"_s;

/// They work where they were taken on, until somebody says otherwise.
StaffMember freshMember(const Host& host) {
    const QString branch = host.answer(CurrentBranchQuery{})->id;
    // Without a branch id the member gets no branch, which the form shows as every branch. The id
    // of the member stays empty, and that is how the checks below know somebody new.
    return {.branchId = branch.isEmpty() ? std::nullopt : std::optional(branch), .canSignIn = true};
}

class StaffEditor : public FormOf<StaffMember> {
  public:
    // The base is built first and still reads desk, which is moved into desk_ only afterwards. The
    // fields are then initialised in the order of their declaration, and that order counts:
    // isOwner_ and isGone_ need member_, editRefusal_ needs isOwner_, and refusalOfPin() needs
    // member_ and editRefusal_.
    StaffEditor(StaffDesk desk, const std::optional<StaffMember>& member, std::function<void()> close)
        : FormOf({.newLabel = member ? QString() : newText},
                 presentIn(desk.staff.staff(), member.value_or(freshMember(desk.host))), std::move(close)),
          desk_(std::move(desk)),
          member_(member.value_or(freshMember(desk_.host))),
          isOwner_(desk_.staff.isOwner(member_)),
          isGone_(member_.status == StaffStatus::terminated),
          editRefusal_(permissionRefusal(desk_.host, Permission::staffWrite, isOwner_).value_or(QString())),
          pinRefusal_(refusalOfPin()),
          roleRefusal_(desk_.staff.roleRefusal(member_.roleIds).value_or(QString())) {
        // These sections are made whatever the person may do, because refresh() uses their widgets
        // without testing for null. The booking section alone is optional.
        body().add(makeSignIn()).add(makeMain()).add(makePin()).add(makeStatus()).add(makeRole());
        if (takesAppointments()) body().add(makeBooking());
        // One right is enough to open saving: somebody who may only set the PIN must still be able
        // to send it. The parts that they may not touch are disabled one by one.
        const bool mayDo = editRefusal_.isEmpty() || pinRefusal_.isEmpty() || maySetRole() ||
                           (takesAppointments() && maySetBooking());
        setSave([this] { return desk_.staff.save(filled()); }, !isGone_ && mayDo, desk_.staff.savedText());
        if (!isNew()) addTermination();
        setNames([](const StaffMember& member) {
            return RecordNames{.title = member.displayName, .subtitle = labelOf(member.status)};
        });
        follow(desk_.staff.staff());
    }

  private:
    bool mayEdit() const { return editRefusal_.isEmpty() && !isGone_; }
    // The role of an owner is fixed here, even for a person whom roleRefusal_ would let through.
    bool maySetRole() const { return roleRefusal_.isEmpty() && !isGone_ && !isOwner_; }
    QString refusalOfPin() const {
        // Somebody new has no id to ask about yet, so their first PIN goes with the right to take
        // them on.
        if (member_.id.isEmpty()) return editRefusal_;
        return desk_.staff.pinRefusal(member_.id).value_or(QString());
    }
    // Why the switch is held as it is: an owner keeps the sign-in, and whoever is signed in now
    // can't shut themselves out. Empty: nothing holds it.
    QString signInLock() const {
        if (isOwner_) return u"Эзэмшигч үргэлж нэвтэрнэ"_s;
        const bool isSelf = member_.canSignIn && desk_.staff.isSignedIn(member_.id);
        return isSelf ? u"Өөрийгөө унтрааж болохгүй."_s : QString();
    }

    QWidget* makeSignIn() {
        signsIn_ = settingSwitch(u"staff-can-sign-in"_s, u"ПИН-ээр нэвтэрнэ"_s,
                                 u"Касс дээр нэвтэрч ажиллана"_s, [this](bool on) {
                                     // Who is taken on without a PIN is taken on for the calendar.
                                     if (isNew() && takesAppointments() && maySetBooking()) {
                                         // Switching off makes a new person bookable but first
                                         // notes what was wished before, and switching on brings
                                         // that back. With bookable at false, off stores false in
                                         // wasBookable_ and sets true; on then sets false again.
                                         if (!on) wasBookable_ = booking_.value().bookable;
                                         booking_.set(&SetStaffBookableChange::bookable, !on || wasBookable_);
                                     }
                                     set(&StaffMember::canSignIn, on);
                                 });
        signsIn_->setEnabled(mayEdit());
        signsIn_->setBlocked(signInLock());
        signInNote_ = noteText(u"Касс дээр нэвтрэхгүй — цаг захиалга, ширээ хуваарилахад л харагдана"_s,
                               u"staff-sign-in-off"_s);
        return holder(&column()->gap(8).add(signsIn_).add(signInNote_));
    }

    QWidget* makeMain() {
        auto* section =
            new InspectorSection(u"Үндсэн мэдээлэл"_s, u"Нэвтрэх жагсаалтад энэ нэрээр харагдана."_s);
        auto* name = textField(u"staff-name"_s, u"Нэр"_s, &StaffMember::displayName, 200);
        auto* title = textField(u"staff-job-title"_s, u"Албан тушаал"_s, &StaffMember::jobTitle, 60);
        auto* phone = codeField(u"staff-phone"_s, u"Утас"_s, &StaffMember::phone, 40);
        auto* email = textField(u"staff-email"_s, u"Имэйл"_s, &StaffMember::email, 200);
        auto* code = codeField(u"staff-code"_s, u"Ажилтны код"_s, &StaffMember::employeeCode, 32);
        section->add(name).add(title).add(new KitFieldRow({phone, email})).add(code);
        addBranch(section);
        for (KitTextField* field : {name, title, phone, email, code})
            field->setEnabled(mayEdit());
        if (!editRefusal_.isEmpty()) section->add(noteText(editRefusal_, u"staff-save-reason"_s));
        return section;
    }

    /// Where there are several, and the one that they are in, closed or not.
    void addBranch(InspectorSection* section) {
        std::vector<Branch> branches = *desk_.host.answer(BranchListQuery{});
        const auto isOffered = [this](const Branch& branch) {
            return branch.active || branch.id == member_.branchId;
        };
        std::erase_if(branches, [&](const Branch& branch) { return !isOffered(branch); });
        // Counted after the filter, so a single branch on offer means no field at all, and the
        // member's branch stays as it is.
        if (branches.size() < 2) return;
        std::vector<PopupRow> options{{.key = u"staff-branch-all"_s, .text = everyBranch}};
        for (const Branch& branch : branches)
            options.push_back({.key = u"staff-branch-"_s + branch.id, .text = branch.name});
        auto* field = new KitDropdownField(u"staff-branch"_s, {.label = u"Салбар"_s});
        field->setOptions(std::move(options));
        // Place 0 is every branch, which shifts the rest by one: place 2 stores branches[1].id.
        // The callback has its own copy of the filtered list, so places keep matching the options
        // even if the host's list changes while the window is open.
        field->whenChosen([this, branches](int place) {
            set(&StaffMember::branchId,
                place > 0 ? std::optional(branches[size_t(place - 1)].id) : std::nullopt);
        });
        field->setEnabled(mayEdit());
        show([field, branches](const StaffMember& member) {
            // The same shift the other way: no branch selects 0, the third branch of the list
            // selects 3, and an id that isn't in the list gives -1 instead of passing for every
            // branch.
            const auto branch = std::ranges::find(branches, member.branchId.value_or(QString()), &Branch::id);
            field->setSelected(!member.branchId           ? 0
                               : branch == branches.end() ? -1
                                                          : int(branch - branches.begin()) + 1);
        });
        section->add(field);
    }

    KitTextField* pinField(const QString& key, const QString& label) {
        auto* field = new KitTextField(key, {.label = label});
        // A PIN is no part of the StaffMember, so the form has to be told of the change by hand;
        // the text itself is read only when filled() and the saving steps need it.
        connect(field, &KitTextField::textEdited, this, [this] { edited(); });
        addToFields(field);
        field->setObscured(true);
        // Only a hint for on-screen keyboards; the validator below is what keeps other characters
        // out.
        field->input()->setInputMethodHints(field->input()->inputMethodHints() | Qt::ImhDigitsOnly);
        // Allows no digits at all, since an empty field means that the PIN stays, and turns away a
        // fifth digit.
        field->input()->setValidator(
            new QRegularExpressionValidator(QRegularExpression(u"[0-9]{0,4}"_s), field));
        field->setEnabled(pinRefusal_.isEmpty() && !isGone_);
        return field;
    }

    QWidget* makePin() {
        QString hint = u"Шинэ ПИН оруулбал солигдоно. Хоосон орхивол одоогийнх хэвээр."_s;
        if (isNew()) {
            hint =
                u"Ажилтан нэрээ сонгоод энэ ПИН-ээр нэвтэрнэ. Интернэтгүй үед ч ажиллана. 4 оронтой тоо."_s;
        } else if (!member_.canSignIn) {
            // They had no sign-in until now, so the usual hint that an empty field keeps the
            // present PIN would mislead them.
            hint = u"Нэвтрэхэд шинэ ПИН хэрэгтэй."_s;
        }
        auto* section = new InspectorSection(u"Кассанд нэвтрэх ПИН"_s, hint);
        pin_ = pinField(u"staff-pin"_s, u"Шинэ ПИН"_s);
        pinAgain_ = pinField(u"staff-pin-repeat"_s, u"ПИН давтах"_s);
        section->add(new KitFieldRow({pin_, pinAgain_}));
        connect(pin_, &KitTextField::textEdited, this, [this](const QString& pin) {
            // A PIN has four digits, so the fourth one completes this field and leads on to the
            // repeat.
            if (pin.size() == 4) leadOnTo(*pinAgain_);
        });
        if (!pinRefusal_.isEmpty()) section->add(noteText(pinRefusal_, u"staff-pin-reason"_s));
        return pinPart_ = section;
    }

    QWidget* makeStatus() {
        auto* section =
            new InspectorSection(u"Төлөв"_s, u"Түр хаасан ажилтан нэвтэрч чадахгүй, бүртгэл нь хэвээр."_s);
        // Just the two states that can be switched back and forth. Leaving for good can't be
        // undone, so it has a button and a question of its own in addTermination().
        for (const StaffStatus status : {StaffStatus::active, StaffStatus::suspended}) {
            auto* row = radioRow(u"staff-status-"_s + wireText(status), labelOf(status), {},
                                 [this, status] { set(&StaffMember::status, status); });
            // Nobody may suspend the account that they are signed in with.
            row->setEnabled(mayEdit() && !desk_.staff.isSignedIn(member_.id));
            statuses_[status] = row;
            section->add(row);
        }
        if (isGone_) {
            section->add(noteText(u"Ажлаас гарсан тул өөрчлөх боломжгүй. Түүх нь хадгалагдана."_s,
                                  u"staff-terminated"_s));
        }
        return section;
    }

    QWidget* makeRole() {
        auto* section = new InspectorSection(u"Үүрэг"_s, u"Харах цэс, эрх нь үүргээс ирнэ."_s);
        section->setObjectName(u"staff-role"_s);
        role_ = new KitDropdownField(u"staff-role-pick"_s, {.label = u"Үүрэг"_s, .hint = u"Үүрэг сонгох"_s});
        std::vector<PopupRow> options;
        for (const Role& role : *desk_.roles.roles()) {
            const bool isHeld = member_.roleIds.contains(role.id);
            // A role that the member holds is offered whatever the rights, or the list couldn't
            // show it as selected. Any other is left out if it is the owner's or if the signed-in
            // person may not give it.
            if (!isHeld && (role.isOwner() || desk_.staff.roleRefusal({role.id}))) continue;
            // Filled in step with options and not touched after this function, so chosenRole_ can
            // hold a place and stay valid as long as the form lives.
            offered_.push_back(role);
            options.push_back({.key = u"staff-role-"_s + role.id, .text = role.name});
        }
        role_->setOptions(std::move(options));
        role_->whenChosen([this](int place) {
            chosenRole_ = place;
            edited();
        });
        role_->setEnabled(maySetRole());
        menus_ = noteText({}, u"staff-role-menus"_s);
        section->add(role_).add(menus_);
        // The owner's reason goes first, because it holds whatever the signed-in person's rights
        // are.
        const QString reason = isOwner_ ? u"Эзэмшигч — бүх эрхтэй"_s : roleRefusal_;
        if (!reason.isEmpty()) section->add(noteText(reason, u"staff-role-reason"_s));
        return rolePart_ = section;
    }

    bool takesAppointments() const { return desk_.host.answer(SaleModeSetupQuery{})->has(SaleMode::booking); }
    // Rests on locationsWrite and not on staffWrite, so this part can be open while the record is
    // closed, and the other way round.
    bool maySetBooking() const { return desk_.refusal(Permission::locationsWrite).isEmpty() && !isGone_; }

    QWidget* makeBooking() {
        // Like the PINs, booking_ stands beside the record, so each change to it must also call
        // edited(). The member pointer picks the field, which lets the switch, the colour and the
        // services share one path.
        const auto touch = [this](auto SetStaffBookableChange::*member, auto value) {
            booking_.set(member, value);
            edited();
        };
        const QString title = u"Цаг захиалгад харагдана"_s;
        bookable_ = settingSwitch(u"staff-bookable"_s, title, u"Унтраавал хуваарьт харагдахгүй."_s,
                                  [touch](bool on) { touch(&SetStaffBookableChange::bookable, on); });
        choices_ = new ResourceChoices(u"staff"_s, desk_.host);
        choices_->whenColourChosen(
            [touch](const QString& colour) { touch(&SetStaffBookableChange::color, colour); });
        choices_->whenServicesChosen(
            [touch](const QStringList& ids) { touch(&SetStaffBookableChange::serviceIds, ids); });
        bookable_->setEnabled(maySetBooking());
        choices_->setEnabled(maySetBooking());
        auto* section = new InspectorSection(title, u"Өдрийн хуваарьт багана болно."_s);
        section->add(bookable_).add(choices_);
        const QString refusal = desk_.refusal(Permission::locationsWrite);
        if (!refusal.isEmpty()) section->add(noteText(refusal, u"staff-bookable-reason"_s));
        // The column may be changed elsewhere while the window is open, and presentBooking() reads
        // it from this answer.
        follow(desk_.host.answer(BookingResourcesQuery{}));
        return bookingPart_ = section;
    }

    /// The day that they become a column of is this till's branch's.
    bool worksHere(const StaffMember& member) const {
        return !member.branchId || member.branchId == desk_.host.answer(CurrentBranchQuery{})->id;
    }

    // The baseline under the edits in booking_. Without a column it suggests a free colour and
    // leaves the rest at the defaults. An inactive column still gives its colour and services, so
    // switching it on again brings those back.
    SetStaffBookableChange presentBooking() const {
        const auto& resources = *desk_.host.answer(BookingResourcesQuery{});
        const BookingResource* column = member_.id.isEmpty() ? nullptr : columnOf(resources, member_.id);
        if (!column) return {.color = freeResourceColor(resources)};
        return {.bookable = column->active, .color = column->color, .serviceIds = column->serviceIds};
    }
    /// None: there is nothing to change.
    std::optional<SetStaffBookableChange> wishedBooking(const StaffMember& member) const {
        // Judged by the member as filled in, not as opened: somebody moved to another branch in
        // this same form gets no column here.
        if (!takesAppointments() || !maySetBooking() || !worksHere(member)) return {};
        SetStaffBookableChange wish = booking_.value();
        // The column carries the person's name, so a new name has to be sent even if nobody
        // touched the booking section. Blanks at the ends are trimmed first and don't count as a
        // new name.
        const bool isRenamed = wish.bookable && member.displayName.trimmed() != member_.displayName;
        if (booking_.isEmpty() && !isRenamed) return {};
        wish.name = member.displayName.trimmed();
        // The name from when the window opened, sent along with the new one so that both are known
        // to whoever takes the change.
        wish.formerName = member_.displayName;
        return wish;
    }

    // Acts on the stored member by id once the question is confirmed, apart from the form's own
    // save, so edits that are still unsaved don't go with it.
    void addTermination() {
        Question question{.title = u"Ажлаас чөлөөлөх үү?"_s,
                          .confirm = u"Ажлаас чөлөөлөх"_s,
                          .message =
                              u"Кассанд нэвтрэх эрхгүй болж, түүх нь хадгалагдана. Буцаах боломжгүй: түр "
                              u"явж байгаа бол төлөвийг нь «Түр хаасан» болгоно уу."_s,
                          .danger = true,
                          .cancelKey = u"staff-terminate-cancel"_s,
                          .confirmButtonKey = u"staff-terminate-confirm"_s};
        KitButton* terminate = addRemoval(
            u"staff-terminate"_s, u"Ажлаас чөлөөлөх"_s, std::move(question),
            [this] { return atOnce(desk_.staff.terminate(member_.id)); }, u"Ажлаас чөлөөллөө."_s);
        // A person is no rubbish.
        terminate->setIcon({});
        terminate->setEnabled(mayEdit() && !desk_.staff.isSignedIn(member_.id));
    }

    /// In `offered_`; -1: none.
    int roleOf(const StaffMember& member) const {
        // A role picked in this window outranks the one on record. Without a pick it is the first
        // in offered_ that the member holds, so of several held roles just one is shown.
        if (chosenRole_) return *chosenRole_;
        const auto held = std::ranges::find_if(
            offered_, [&member](const Role& role) { return member.roleIds.contains(role.id); });
        return held == offered_.end() ? -1 : int(held - offered_.begin());
    }

    void refresh() override {
        FormOf::refresh();
        const StaffMember member = record();
        // An owner counts as signing in whatever the record says, which keeps the PIN and role
        // sections in view for them.
        const bool signsIn = isOwner_ || member.canSignIn;
        const int role = roleOf(member);
        signsIn_->setOn(signsIn);
        setShown(signInNote_, !signsIn);
        setShown(pinPart_, signsIn);
        setShown(rolePart_, signsIn);
        for (const auto& [status, row] : statuses_)
            row->setOn(status == member.status);
        role_->setSelected(role);
        // Null where no appointments are taken; the other two booking widgets are then null as
        // well.
        if (bookable_) {
            // Picking another branch hides the section at once, in line with wishedBooking(),
            // which sends nothing for such a member.
            setShown(bookingPart_, worksHere(member));
            const SetStaffBookableChange booking = booking_.value();
            bookable_->setOn(booking.bookable);
            setShown(choices_, booking.bookable);
            choices_->setColour(booking.color);
            choices_->setServices(booking.serviceIds);
        }
        // The role index is tested first because -1, for no role, would be out of range in
        // offered_.
        menus_->setText(role < 0 ? QString()
                                 : u"Харагдах цэс: "_s + menuSummary(offered_[size_t(role)], desk_.menus));
    }

    StaffForm filled() const {
        StaffForm form{.member = record(), .pin = pin_->text(), .pinAgain = pinAgain_->text()};
        // Taken from the switch and not from the record, since refresh() shows an owner as signing
        // in even if the record says otherwise.
        form.member.canSignIn = signsIn_->isChecked();
        // Set only when somebody picked a role here, so an untouched list never passes for a
        // choice.
        if (maySetRole() && chosenRole_) form.roleId = offered_[size_t(*chosenRole_)].id;
        // Comes after the member is complete, because the name and the branch in it decide whether
        // there is anything to send.
        form.booking = wishedBooking(form.member);
        return form;
    }

    void saving() override {
        FormOf::saving();
        // Kept for saved() to compare with. The booking edits are noted by their number, which
        // marks how far they had come when the save went out.
        sent_ = {pin_->text(), pinAgain_->text(), chosenRole_, booking_.number()};
    }
    // Whoever went on meanwhile keeps what they typed.
    void saved() override {
        // If 1234 was sent and the field now holds 56, the two differ and 56 stays; if it still
        // holds 1234, the field is emptied. The repeat and the role are treated the same way.
        if (pin_->text() == sent_.pin) pin_->setText({});
        if (pinAgain_->text() == sent_.pinAgain) pinAgain_->setText({});
        // With the pick gone, roleOf() goes back to reading the role from the record.
        if (chosenRole_ == sent_.role) chosenRole_.reset();
        booking_.clearUntil(sent_.booking);
        FormOf::saved();
    }

    /// What stands beside the record, as it went out last.
    struct Sent {
        QString pin, pinAgain;
        std::optional<int> role;
        int booking = 0;
    };

    StaffDesk desk_;
    /// As it was when the window opened.
    StaffMember member_;
    bool isOwner_;
    bool isGone_;
    // Each is a text to show; empty: they may. They are settled once, when the window opens.
    QString editRefusal_, pinRefusal_, roleRefusal_;
    Sent sent_;
    RowTile* signsIn_;
    Label* signInNote_;
    KitTextField *pin_, *pinAgain_;
    QWidget* pinPart_;
    std::map<StaffStatus, RowTile*> statuses_;
    std::vector<Role> offered_;
    /// In `offered_`; none: the person left the role as it is.
    std::optional<int> chosenRole_;
    KitDropdownField* role_;
    Label* menus_;
    QWidget* rolePart_;
    /// None: the person left it as it is.
    RecordEdits<SetStaffBookableChange> booking_{[this] { return presentBooking(); }};
    /// Before the sign-in was switched off.
    bool wasBookable_ = false;
    // This and the two below stay null unless makeBooking() ran; refresh() tests bookable_ on
    // behalf of all three.
    QWidget* bookingPart_ = nullptr;
    RowTile* bookable_ = nullptr;
    ResourceChoices* choices_ = nullptr;
};

}  // namespace

Task<> editStaff(const QWidget* from, StaffDesk desk, std::optional<StaffMember> member) {
    Inspector inspector{.key = u"staff-inspector"_s,
                        .title = member ? member->displayName : newText,
                        .subtitle = member ? labelOf(member->status) : QString(),
                        .icon = KitIconName::person};
    // Refers to desk and member without copying them. Both are parameters taken by value, so the
    // coroutine holds them until the wait below is over.
    const auto make = [&](std::function<void()> close) {
        return new StaffEditor(desk, member, std::move(close));
    };
    co_await showRecordForm(from, std::move(inspector), make);
}

}  // namespace zeq
