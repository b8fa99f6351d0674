#include "app/members/ui/tier_editor.h"

#include "app/core/literals.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/amount_field.h"
#include "app/kit/kit_text_field.h"
#include "app/kit/label.h"
#include "app/kit/notices.h"
#include "app/kit/pickers/inspector.h"
#include "app/kit/tables/record_list_page.h"

namespace zeq {

namespace {

QString textOf(TierProblem problem) {
    return problem == TierProblem::nameRequired ? u"Энэ талбарыг бөглөнө үү."_s
                                                : u"Ийм нэртэй түвшин бүртгэлтэй байна."_s;
}

}  // namespace

TierEditor::TierEditor(const MembersDesk& desk, const MemberTier& tier, std::function<void()> close)
    : desk_(desk),
      tier_(tier),
      close_(std::move(close)),
      name_(new KitTextField(u"tier-name"_s, {.label = u"Түвшний нэр *"_s})),
      reason_(noteText({}, u"tier-save-reason"_s)),
      points_(makeSwitch(u"tier-points"_s, u"Оноо цуглуулна"_s, u"Худалдан авалтаас оноо цуглуулна."_s,
                         &MemberTier::pointsEnabled)),
      loan_(makeSwitch(u"tier-loan"_s, u"Кредитээр авна"_s, u"Үлдэгдлийг гишүүний кредитэд бичнэ."_s,
                       &MemberTier::loanEnabled)),
      limit_(new AmountField(
          u"tier-loan-limit"_s,
          {.label = u"Кредитийн хязгаар"_s, .hint = u"0 бол хязгааргүй"_s, .suffix = u"₮"_s})),
      active_(makeSwitch(u"tier-active"_s, u"Идэвхтэй"_s,
                         u"Идэвхгүй түвшинг шинэ гишүүнд сонгохгүй; одоогийн гишүүд нөхцлөө хадгална."_s,
                         &MemberTier::active)),
      footer_(new InspectorFooter({.cancelKey = u"tier-cancel"_s,
                                   .saveLabel = isNew() ? u"Түвшин үүсгэх"_s : u"Өөрчлөлт хадгалах"_s,
                                   .saveKey = u"tier-save"_s})),
      refresh_(this, [this] { refresh(); }) {
    name_->setText(tier.name);
    name_->setAutofocus(isNew());
    limit_->setAmount(tier.loanLimit);
    connect(name_, &KitTextField::textEdited, this, [this](const QString& text) {
        tier_.name = text;
        problem_.reset();
        refresh_.ask();
    });
    connect(limit_, &AmountField::amountEdited, this, [this](Tugriks limit) { tier_.loanLimit = limit; });
    footer_->whenCancelled(close_);
    auto* basics =
        new InspectorSection(u"Үндсэн мэдээлэл"_s, u"Гишүүний түвшин сонгоход энэ нэр харагдана."_s);
    basics->add(name_).add(reason_);
    auto* terms =
        new InspectorSection(u"Гишүүнд олгох нөхцөл"_s, u"Хадгалахад энэ түвшний бүх гишүүнд хуулагдана."_s);
    terms->add(points_).add(loan_).add(limit_);
    auto* state = new InspectorSection(u"Төлөв"_s, u"Идэвхгүй бүртгэл шинэ сонголтод харагдахгүй."_s);
    state->add(active_);
    auto* body = new InspectorBody;
    body->add(basics).add(terms).add(state);
    column(this)->add(body);
    refresh_.watch(desk.signedIn());
    refresh();
}

QWidget* TierEditor::footer() const {
    return footer_;
}

RowTile* TierEditor::makeSwitch(const QString& key, const QString& title, const QString& text,
                                bool MemberTier::*flag) {
    return switchRow(key, title, text, [this, flag](bool on) {
        tier_.*flag = on;
        // Levels begin with the limit that the business gives.
        const auto& policy = *desk_.members.loanPolicy().policy();
        if (flag == &MemberTier::loanEnabled && on && isNew() && tier_.loanLimit.isZero() && policy) {
            tier_.loanLimit = policy->defaultLimit;
            limit_->setAmount(tier_.loanLimit);
        }
        problem_.reset();
        refresh_.ask();
    });
}

void TierEditor::refresh() {
    const QString refusal = tierRefusal(*desk_.signedIn());
    name_->setError(problem_ ? textOf(*problem_) : QString());
    reason_->setText(refusal);
    setShown(reason_, !refusal.isEmpty());
    points_->setOn(tier_.pointsEnabled);
    loan_->setOn(tier_.loanEnabled);
    setShown(limit_, tier_.loanEnabled);
    active_->setOn(tier_.active);
    footer_->whenSaved(refusal.isEmpty() ? Work([this] { save(); }) : Work());
}

void TierEditor::save() {
    try {
        problem_ = desk_.members.editing().saveTier(tier_);
    } catch (...) {
        return showNotice(this, describeWriteError(std::current_exception()), {.isError = true});
    }
    showNotice(this, problem_ ? textOf(*problem_) : u"Хадгалагдлаа."_s, {.isError = problem_.has_value()});
    if (!problem_ && isNew()) return close_();
    if (problem_) name_->setFocus(Qt::OtherFocusReason);
    refresh();
}

Task<> editTier(const QWidget* from, MembersDesk desk, MemberTier tier) {
    Inspector inspector{.key = u"tiers-inspector"_s,
                        .title = tier.id.isEmpty() ? u"Шинэ түвшин"_s : tier.name,
                        .icon = KitIconName::tier,
                        .width = 720};
    const std::function<KitPanelWindow::Content(const Answer<Done>&)> build =
        [&](const Answer<Done>& answer) {
            auto* editor = new TierEditor(desk, tier, [answer] { answer.dismiss(); });
            return KitPanelWindow::Content{.body = editor, .footer = editor->footer()};
        };
    co_await showInspector<Done>(from, std::move(inspector), build);
}

}  // namespace zeq
