/*
 * Opens one window for a new member or an existing one; an empty id means new. Both get the basics
 * and a level, and an existing member also gets credit, points where they are kept, and deletion.
 * The fields change a record held by the form, and save() stores it in two steps: first the
 * member, then the credit terms if no level is set. A refusal because of a similar member goes to
 * a banner, whose button saves once more with isAnyway_ set. registerMember() passes on the id of
 * whoever was saved, while editMember() ignores it.
 */
#include "app/members/ui/member_editor.h"

#include "app/core/usual_texts.h"
#include "app/kit/cards/message_banner.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/select_field.h"
#include "app/kit/forms/record_form.h"
#include "app/kit/rows/fact_list.h"
#include "app/members/ui/credit_terms.h"
#include "app/members/ui/member_credit.h"
#include "app/members/ui/member_points.h"

namespace zeq {

namespace {

/// Below an existing member stands what they owe.
class MemberEditor : public FormOf<MemberProfile> {
  public:
    MemberEditor(const MembersDesk& desk, const MemberProfile& member, std::function<void()> close)
        : FormOf({.newLabel = member.id.isEmpty() ? u"Хадгалах"_s : QString(),
                  .saveLabel = u"Хадгалах"_s,
                  .key = u"customer"_s},
                 presentIn(desk.members.members().profiles(), member), std::move(close)),
          desk_(desk),
          id_(member.id),
          reason_(noteText({}, u"customer-save-reason"_s)),
          banner_(new KitMessageBanner(u"customer-banner"_s)) {
        body().add(reason_).add(banner_).add(makeBasics());
        // Both branches have to reach makeLevel(), since refresh() uses tier_ and tierFacts_
        // without checking them.
        if (isNew()) {
            body().add(makeLevel());
        } else {
            addAccounts();
        }
        setSave([this] { return save(); });
        setNames([](const MemberProfile& member) { return RecordNames{.subtitle = member.name}; });
        follow(desk.members.tiers());
        follow(desk.members.members().profiles());
        follow(desk.signedIn());
        // For a new member delete_, owes_ and terms_ stay null; refresh() stops at the same
        // question before it touches the first two.
        if (isNew()) return;
        addDeletion();
        // A debt bars deletion, so a repayment made in this window has to redraw the button.
        follow(desk.members.credit().debts());
    }

  private:
    QWidget* makeBasics() {
        auto* name = textField(u"customer-name"_s, u"Гишүүний нэр"_s, &MemberProfile::name, 400);
        auto* phone = codeField(u"customer-phone"_s, u"Утас"_s, &MemberProfile::phone, 0);
        auto* email = textField(u"customer-email"_s, u"Имэйл"_s, &MemberProfile::email, 0);
        consent_ =
            checkRow(u"customer-consent"_s, u"Хэрэглэгч зөвшөөрсөн"_s,
                     u"Нэр, утас, имэйлээ хадгалуулахыг хэрэглэгч зөвшөөрсөн. Хуулиар заавал асууна."_s,
                     [this](bool on) {
                         // Consent is kept beside the record, not set in it, so the form has to be
                         // told of the change by hand.
                         hasConsent_ = on;
                         edited();
                     });
        // Asked once, on registering: for an existing member the row is hidden and saveMember()
        // doesn't check it.
        setShown(consent_, isNew());
        auto* section = new InspectorSection(u"Үндсэн мэдээлэл"_s);
        return &section->add(name).add(new KitFieldRow({phone, email})).add(consent_);
    }

    QWidget* makeLevel() {
        tier_ = new KitDropdownField(u"customer-tier"_s, {.label = u"Түвшин"_s});
        // Place 0 is the row for no level, so the others are shifted by one: place 2 is
        // offered_[1].
        tier_->whenChosen([this](int place) {
            set(&MemberProfile::tierId,
                place == 0 ? std::nullopt : std::optional(offered_[size_t(place - 1)].id));
        });
        tierFacts_ = new FactList(u"customer-tier-value"_s);
        auto* section = new InspectorSection(u"Гишүүнчлэл"_s);
        return &section->add(tier_).add(tierFacts_);
    }

    void addAccounts() {
        auto* credit = new MemberCredit(desk_, id_);
        // Who comes to pay isn't kept waiting behind a year's points.
        const bool owes = !desk_.members.credit().debtOf(id_).isZero();
        // Decided once, as the window is built: paying the debt off doesn't move the sections
        // under the user's hands.
        if (owes) body().add(credit);
        body().add(makeLevel());
        if (desk_.members.points().isKept()) body().add(new MemberPoints(desk_, id_));
        if (!owes) body().add(credit);
        body().add(credit->books());
        // Null where the terms can't be changed. Otherwise an edit there counts as an edit of this
        // form, so one save button serves both.
        terms_ = credit->terms();
        if (terms_) connect(terms_, &CreditTerms::edited, this, [this] { edited(); });
    }

    void addDeletion() {
        Question question{.title = u"Гишүүн устгах уу?"_s,
                          .confirm = u"Устгах"_s,
                          .message = u"Жагсаалтаас хасагдана."_s,
                          .danger = true};
        delete_ = addRemoval(
            u"customer-delete"_s, u"Устгах"_s, std::move(question),
            [this] { return atOnce(desk_.members.editing().remove(id_)); }, u"Устгагдлаа."_s);
        // Most members in debt stay so for weeks: the reason stands in one line beside the button.
        owes_ = noteText(u"Өртэй гишүүнийг устгах боломжгүй."_s, u"customer-owes-no-delete"_s);
        // The width is limited on a tall screen and released on others, because the same note
        // stays in place when the layout changes. The lambda holds the note itself, not the
        // editor.
        whenReshaped(owes_, [note = owes_] {
            const bool isTall = screenLayoutOf(note) == ScreenLayout::tall;
            note->setMaximumWidth(isTall ? lookOf(note).px(180) : QWIDGETSIZE_MAX);
        });
        footer()->setLeading(holder(&row()->gap(12).add(delete_).add(owes_, 1, Qt::AlignVCenter)));
    }

    /// All that stands in the window, what the member owes on as well.
    Task<std::optional<Refusal>> save() {
        const MemberProfile member = record();
        // If just the terms were edited, the record equals the stored one and saving the member is
        // skipped.
        const bool isChanged = isNew() || desk_.members.members().profiles()->find(id_) != member;
        // The member goes first: if they are refused, the terms aren't touched. If the terms are
        // refused afterwards, the member stays saved.
        auto refusal = isChanged ? saveMember(member) : std::nullopt;
        // A level brings its own terms.
        if (!refusal && terms_ && !member.tierId) refusal = co_await terms_->save();
        co_return refusal;
    }

    std::optional<Refusal> saveMember(const MemberProfile& member) {
        // Good for one attempt: it is cleared as it is read, so the next ordinary save looks for
        // similar members again.
        const bool isAnyway = std::exchange(isAnyway_, false);
        // With a blank name this check is passed over, and the answer is left to the save below.
        if (isNew() && !hasConsent_ && !member.name.trimmed().isEmpty())
            return Refusal{u"Хэрэглэгчээс зөвшөөрөл аваад тэмдэглэнэ үү."_s, {}};
        const MemberDraft draft{id_,          member.name,   member.phone,
                                member.email, member.tierId, isNew() ? std::optional(now()) : std::nullopt};
        QString created;
        auto refusal = desk_.members.editing().save(draft, isAnyway, &created);
        setCreated(created);
        // The banner tells it, with the way out.
        if (refusal && refusal->field == likeAnother) other_ = std::exchange(refusal->text, {});
        // A similar member still comes back as a refusal, without its text but with its field,
        // because problemChanged() recognises the case by that field. It then reads other_, which
        // is therefore filled before returning.
        return refusal;
    }

    void problemChanged(const std::optional<Refusal>& problem) override {
        const bool isLike = problem && problem->field == likeAnother;
        banner_->setText(isLike ? u"Ижил төстэй харилцагч байна: "_s + other_ : QString(), Tone::plain);
        // Any other problem, or none, takes the button away too; otherwise the offer to save
        // separately would outlast its message.
        if (!isLike) return banner_->setAction({}, {}, {});
        banner_->setAction(likeAnother, u"Тусад нь хадгалах"_s, [this] {
            // Set before the press, because the save it starts reads the flag.
            isAnyway_ = true;
            footer()->pressSave();
        });
    }

    void refresh() override {
        // The base form is refreshed first, and the rules of this editor are applied on top.
        FormOf::refresh();
        const QString refusal = desk_.refusal();
        reason_->setText(refusal);
        setShown(reason_, !refusal.isEmpty());
        consent_->setOn(hasConsent_);
        refreshTiers(record().tierId);
        allowSaving(refusal.isEmpty());
        if (isNew()) return;
        const bool owes = !desk_.members.credit().debtOf(id_).isZero();
        // Deleting needs both the right to change members and a debt of exactly zero. The note
        // beside the button explains the debt; the line at the top explains the right.
        delete_->setEnabled(refusal.isEmpty() && !owes);
        setShown(owes_, owes);
    }

    // Fills offered_ and the rows in step, so that a chosen place can be turned back into a level.
    // An inactive level is listed just for the member who has it, so their choice doesn't vanish.
    // With A active, B inactive and C active, a member on B sees none, A, B, C with place 2
    // selected; a member on C sees none, A, C, again with place 2.
    void refreshTiers(const std::optional<QString>& chosenId) {
        offered_.clear();
        std::vector<PopupRow> rows{{.key = u"customer-tier-none"_s, .text = u"Түвшингүй"_s}};
        int selected = 0;
        // Stays a default level if none is chosen or the chosen id isn't in the list; the facts
        // below are then drawn from that.
        MemberTier chosen;
        for (const MemberTier& tier : *desk_.members.tiers()) {
            const bool isChosen = chosenId == tier.id;
            if (!tier.active && !isChosen) continue;
            offered_.push_back(tier);
            rows.push_back({.key = u"customer-tier-"_s + tier.id,
                            .text = tier.active ? tier.name : tier.name + u" · Идэвхгүй"_s});
            if (!isChosen) continue;
            // Taken after the push, so the count already equals the row's place behind the row for
            // no level.
            selected = int(offered_.size());
            chosen = tier;
        }
        tier_->setOptions(std::move(rows));
        tier_->setSelected(selected);
        tierFacts_->setFacts(
            {{u"Оноо"_s, yesOrNo(chosen.pointsEnabled)},
             {u"Кредит"_s, yesOrNo(chosen.loanEnabled)},
             {u"Кредитийн хязгаар"_s, creditLimitText(chosen.loanEnabled, chosen.loanLimit)}});
    }

    MembersDesk desk_;
    QString id_;
    bool hasConsent_ = false;
    /// Saves although there is a member like this one.
    bool isAnyway_ = false;
    QString other_;
    std::vector<MemberTier> offered_;
    Label* reason_;
    KitMessageBanner* banner_;
    RowTile* consent_;
    KitDropdownField* tier_;
    FactList* tierFacts_;
    CreditTerms* terms_ = nullptr;
    KitButton* delete_ = nullptr;
    QWidget* owes_ = nullptr;
};

}  // namespace

static Task<QString> openMember(const QWidget* from, MembersDesk desk, MemberProfile member) {
    const bool isNew = member.id.isEmpty();
    Inspector inspector{.key = u"customers-inspector"_s,
                        .title = isNew ? u"Шинэ гишүүн"_s : u"Гишүүн засах"_s,
                        .subtitle = isNew ? QString() : member.name,
                        .icon = KitIconName::customers};
    // Capturing by reference works because desk and member are taken by value and live in the
    // coroutine's frame until the form is done.
    const auto make = [&](std::function<void()> close) {
        return new MemberEditor(desk, member, std::move(close));
    };
    co_return co_await showRecordForm(from, std::move(inspector), make);
}

Task<> editMember(const QWidget* from, MembersDesk desk, MemberProfile member) {
    co_await openMember(from, desk, std::move(member));
}

// Other tills register members meanwhile: only whoever was saved in this form is meant.
Task<std::optional<QString>> registerMember(MembersDesk desk, RegisterMemberCommand command) {
    // Without an id the member counts as new, and the form starts with the phone from the command
    // filled in.
    const QString id = co_await openMember(command.from, desk, {.phone = command.phone});
    // An empty id means that nobody was saved.
    co_return id.isEmpty() ? std::nullopt : std::optional(id);
}

}  // namespace zeq
