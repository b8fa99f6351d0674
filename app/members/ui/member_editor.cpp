#include "app/members/ui/member_editor.h"

#include "app/core/literals.h"
#include "app/kit/cards/message_banner.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/select_field.h"
#include "app/kit/kit_dialog.h"
#include "app/kit/kit_text_field.h"
#include "app/kit/label.h"
#include "app/kit/pickers/inspector.h"
#include "app/kit/rows/fact_list.h"
#include "app/kit/tables/record_list_page.h"
#include "app/members/ui/member_credit.h"

namespace zeq {

namespace {

const QString requiredText = u"Энэ талбарыг бөглөнө үү."_s;

QString yesOrNo(bool yes) {
    return yes ? u"Тийм"_s : u"Үгүй"_s;
}

QString noticeOf(const MemberSaveOutcome& outcome) {
    switch (outcome.kind) {
        case MemberSaveOutcome::saved:
            return u"Хадгалагдлаа."_s;
        case MemberSaveOutcome::nameRequired:
            return requiredText;
        case MemberSaveOutcome::inactiveTier:
            return u"Идэвхгүй түвшинд гишүүн шилжүүлэх боломжгүй."_s;
        case MemberSaveOutcome::refused:
            return outcome.text;
        case MemberSaveOutcome::duplicate:
            break;
    }
    return {};
}

}  // namespace

MemberEditor::MemberEditor(const MembersDesk& desk, const MemberProfile& member, std::function<void()> close)
    : desk_(desk),
      draft_{member.id, member.name, member.phone, member.email, member.tierId, {}},
      close_(std::move(close)),
      banner_(new KitMessageBanner(u"customer-banner"_s)),
      refresh_(this, [this] { refresh(); }) {
    auto* body = new InspectorBody;
    body->add(banner_).add(makeBasics()).add(makeLevel());
    if (!isNew()) body->add(new MemberCredit(desk, draft_.id));
    column(this)->add(body);
    makeFooter();
    refresh_.watch(desk.members.tiers());
    refresh_.watch(desk.signedIn());
    refresh();
}

QWidget* MemberEditor::footer() const {
    return footer_;
}

QWidget* MemberEditor::makeBasics() {
    const auto field = [this](const QString& key, const QString& label, QString MemberDraft::*text) {
        auto* field = new KitTextField(key, {.label = label});
        field->setText(draft_.*text);
        connect(field, &KitTextField::textEdited, this, [this, text](const QString& typed) {
            edit([&](MemberDraft& draft) { draft.*text = typed; });
        });
        return field;
    };
    name_ = field(u"customer-name"_s, u"Гишүүний нэр *"_s, &MemberDraft::name);
    name_->setMaxLength(400);
    name_->setAutofocus(isNew());
    consent_ = checkRow(u"customer-consent"_s, u"Хэрэглэгч зөвшөөрсөн"_s,
                        u"Нэр, утас, имэйлээ хадгалуулахыг хэрэглэгч зөвшөөрсөн. Хуулиар заавал асууна."_s,
                        [this](bool on) {
                            hasConsent_ = on;
                            refresh_.ask();
                        });
    auto* section = new InspectorSection(u"Үндсэн мэдээлэл"_s);
    section->add(name_)
        .add(new KitFieldRow({field(u"customer-phone"_s, u"Утас"_s, &MemberDraft::phone),
                              field(u"customer-email"_s, u"Имэйл"_s, &MemberDraft::email)}))
        .add(consent_);
    setShown(consent_, isNew());
    return section;
}

QWidget* MemberEditor::makeLevel() {
    tier_ = new KitDropdownField(u"customer-tier"_s, {.label = u"Түвшин"_s});
    tier_->whenChosen([this](int place) {
        edit([&](MemberDraft& draft) {
            draft.tierId = place == 0 ? std::nullopt : std::optional(offered_[size_t(place - 1)].id);
        });
    });
    tierFacts_ = new FactList(u"customer-tier-value"_s);
    auto* section = new InspectorSection(u"Гишүүнчлэл"_s);
    section->add(tier_).add(tierFacts_);
    return section;
}

void MemberEditor::makeFooter() {
    footer_ = new InspectorFooter(
        {.cancelKey = u"customer-cancel"_s, .saveLabel = u"Хадгалах"_s, .saveKey = u"customer-save"_s});
    footer_->whenCancelled(close_);
    delete_ = new KitButton(u"customer-delete"_s, u"Устгах"_s, KitButtonTone::danger);
    delete_->setIcon(KitIconName::trash);
    footer_->setLeading(delete_);
}

void MemberEditor::edit(const std::function<void(MemberDraft&)>& change) {
    change(draft_);
    outcome_ = {};
    owes_ = false;
    refresh_.ask();
}

void MemberEditor::refresh() {
    const bool isDuplicate = outcome_.kind == MemberSaveOutcome::duplicate;
    if (owes_) {
        banner_->setText(u"Өртэй гишүүнийг устгах боломжгүй."_s, NoticeTone::care);
    } else {
        banner_->setText(isDuplicate ? u"Ижил төстэй харилцагч байна: "_s + outcome_.text : QString(),
                         NoticeTone::plain);
    }
    if (isDuplicate)
        banner_->setAction(u"customer-save-anyway"_s, u"Тусад нь хадгалах"_s, [this] { save(true); });
    else
        banner_->setAction({}, {}, {});
    name_->setError(outcome_.kind == MemberSaveOutcome::nameRequired ? requiredText : QString());
    consent_->setOn(hasConsent_);
    refreshTiers();
    const bool mayWrite = desk_.refusal().isEmpty();
    footer_->whenSaved(mayWrite ? Work([this] { save(false); }) : Work());
    delete_->whenPressed(mayWrite && !owes_ ? Work([this] { return remove(); }) : Work());
    setShown(delete_, !isNew());
}

void MemberEditor::refreshTiers() {
    offered_.clear();
    std::vector<PopupRow> rows{{.key = u"customer-tier-none"_s, .text = u"Түвшингүй"_s}};
    int selected = 0;
    MemberTier chosen;
    for (const MemberTier& tier : *desk_.members.tiers()) {
        const bool isChosen = draft_.tierId == tier.id;
        if (!tier.active && !isChosen) continue;
        offered_.push_back(tier);
        rows.push_back({.key = u"customer-tier-"_s + tier.id,
                        .text = tier.active ? tier.name : tier.name + u" · Идэвхгүй"_s});
        if (isChosen) {
            selected = int(offered_.size());
            chosen = tier;
        }
    }
    tier_->setOptions(std::move(rows));
    tier_->setSelected(selected);
    tierFacts_->setFacts({{u"Оноо"_s, yesOrNo(chosen.pointsEnabled)},
                          {u"Кредит"_s, yesOrNo(chosen.loanEnabled)},
                          {u"Кредитийн хязгаар"_s, creditLimitText(chosen.loanEnabled, chosen.loanLimit)}});
}

void MemberEditor::save(bool anyway) {
    if (isNew() && !hasConsent_ && !draft_.name.trimmed().isEmpty())
        return showNotice(this, u"Хэрэглэгчээс зөвшөөрөл аваад тэмдэглэнэ үү."_s, {.isError = true});
    if (isNew()) draft_.consentAt = now();
    try {
        outcome_ = desk_.members.editing().save(draft_, anyway);
    } catch (...) {
        outcome_ = {MemberSaveOutcome::refused, describeWriteError(std::current_exception())};
    }
    const bool isSaved = outcome_.kind == MemberSaveOutcome::saved;
    if (const QString notice = noticeOf(outcome_); !notice.isEmpty())
        showNotice(this, notice, {.isError = !isSaved});
    if (isSaved && isNew()) return close_();
    if (outcome_.kind == MemberSaveOutcome::nameRequired) name_->setFocus(Qt::OtherFocusReason);
    refresh();
}

Task<> MemberEditor::remove() {
    if (!desk_.members.credit().debtOf(draft_.id).isZero()) {
        owes_ = true;
        refresh();
        co_return;
    }
    Question question{.title = u"Гишүүн устгах уу?"_s,
                      .confirm = u"Устгах"_s,
                      .message = u"Жагсаалтаас хасагдана."_s,
                      .danger = true};
    if (!co_await ask(this, std::move(question))) co_return;
    QString problem;
    try {
        problem = desk_.members.editing().remove(draft_.id);
    } catch (...) {
        problem = describeWriteError(std::current_exception());
    }
    showNotice(this, problem.isEmpty() ? u"Устгагдлаа."_s : problem, {.isError = !problem.isEmpty()});
    if (problem.isEmpty()) close_();
}

Task<> editMember(const QWidget* from, MembersDesk desk, MemberProfile member) {
    const bool isNew = member.id.isEmpty();
    Inspector inspector{.key = u"customers-inspector"_s,
                        .title = isNew ? u"Шинэ гишүүн"_s : u"Гишүүн засах"_s,
                        .subtitle = member.name,
                        .icon = KitIconName::customers};
    const std::function<KitPanelWindow::Content(const Answer<Done>&)> build =
        [&](const Answer<Done>& answer) {
            auto* editor = new MemberEditor(desk, member, [answer] { answer.dismiss(); });
            return KitPanelWindow::Content{.body = editor, .footer = editor->footer()};
        };
    co_await showInspector<Done>(from, std::move(inspector), build);
}

}  // namespace zeq
