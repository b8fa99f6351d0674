/*
 * Edits the selling rules of the current branch: what happens when stock runs out, the highest
 * manual discount and whether a void needs a reason. Each control writes its member of Form
 * through edit(), and refresh() sets the controls from the edited form again. The discount stays
 * text until save(), which alone parses and checks it. A valid form is laid over a copy of the
 * stored policies and given to the office together with readable lines for each rule. Only after
 * that are the edits cleared.
 */
#include "app/admin/ui/policies_page.h"

#include "app/admin/sale_modes.h"
#include "app/core/text.h"
#include "app/core/usual_texts.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/number_field.h"
#include "app/kit/forms/settings_form.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/notices.h"
#include "app/sale/order_edits.h"
#include "app/server/staff_access.h"

namespace zeq {

namespace {

// The upper bound in save(): 10000 basis points are 100 percent.
constexpr BasisPoints whole{10000};

const QString stockTitle = u"Үлдэгдэл дууссан барааг зарахад"_s;
const QString discountLabel = u"Нэг захиалгад өгөх дээд хөнгөлөлт"_s;
const QString reasonTitle = u"Шалтгаан заавал бичнэ"_s;

QString titleOf(StockPolicy policy) {
    return policy == StockPolicy::block ? u"Зарахгүй"_s : u"Зарна, үлдэгдэл хасах болно"_s;
}

}  // namespace

PoliciesPage::PoliciesPage(BranchOffice& office, const Host& host, QWidget* parent)
    : QWidget(parent),
      office_(office),
      host_(host),
      edits_([this] {
          // This is the form that edits are laid over. The discount is turned into text here, so a
          // half-typed number can stand in it without being a valid value.
          const BranchPolicies& now = stored();
          return Form{now.stockPolicy, formatPercent(now.maxManualDiscount), now.voidNeedsReason};
      }),
      discount_(new NumberField(u"policy-max-discount"_s, {.label = discountLabel, .suffix = u"%"_s},
                                {.isDecimal = true})),
      refresh_(this, [this] { refresh(); }) {
    setObjectName(u"policies"_s);
    // Both rows write the same member with their own policy, and refresh() switches on the one
    // that matches, so they exclude each other.
    const auto stockRow = [this](const QString& key, StockPolicy policy, const QString& description) {
        return radioRow(u"policy-stock-"_s + key, titleOf(policy), description,
                        [this, policy] { edit(&Form::stock, policy); });
    };
    stockRows_[0] =
        stockRow(u"block"_s, StockPolicy::block,
                 u"Касс борлуулалтыг зогсоож, үлдэгдэлгүй гэж мэдэгдэнэ. Өөрсдөө хийдэг хоол, ундны "
                 u"«Нөөц тоолно»-г Каталог → Бараа хэсэгт унтраана."_s);
    stockRows_[1] = stockRow(u"allowNegative"_s, StockPolicy::allowNegative,
                             u"Борлуулалт үргэлжилж, хасах үлдэгдэл менежерийн анхааралд орно."_s);
    // Spaces around the number are dropped before it is kept: " 12 " is held as "12", and
    // refresh() puts that text back into the field.
    connect(discount_, &KitTextField::textEdited, this,
            [this](const QString& text) { edit(&Form::discount, text.trimmed()); });
    reason_ = settingSwitch(u"policy-void-reason"_s, reasonTitle,
                            u"Гал тогоонд илгээсэн мөр цуцлахад шалтгаан асууж, үйлдлийн түүхэнд хадгална."_s,
                            [this](bool on) { edit(&Form::voidNeedsReason, on); });
    voids_ = settingsCard(u"Захиалга цуцлахад"_s, {reason_});
    const QString help = u"0 бол гар хөнгөлөлт өгөхгүй. Үүнээс их хөнгөлөлтийг касс хүлээж авахгүй."_s;
    form_ = new SettingsForm(
        {settingsCard(stockTitle, {stockRows_[0], stockRows_[1]}),
         settingsCard(u"Кассчны гараар өгөх хөнгөлөлт"_s, {discount_, noteText(help)}), voids_},
        {u"policies-save"_s, [this] { save(); }});
    column(this)->add(form_, 1);
    refresh_.watch(host.answer(CurrentBranchQuery{}));
    refresh_.watch(host.answer(BranchPoliciesQuery{{}, host.answer(CurrentBranchQuery{})->id}));
    refresh_.watch(host.answer(SignedInStaffQuery{}));
    // The sale modes decide whether the card about voids is shown, so a change of them has to
    // redraw the page too.
    refresh_.watch(host.answer(SaleModeSetupQuery{}));
    refresh();
}

// Returns a reference into the host's answer, not a copy; save() therefore copies it before
// changing anything.
const BranchPolicies& PoliciesPage::stored() const {
    return *host_.answer(BranchPoliciesQuery{{}, host_.answer(CurrentBranchQuery{})->id});
}

// Value is deduced from the member alone, since type_identity_t keeps the second argument out of
// deduction. The argument then only has to convert to the member's type.
template <class Value>
void PoliciesPage::edit(Value Form::*member, std::type_identity_t<Value> value) {
    edits_.set(member, std::move(value));
    // An edit of any control clears the error at the discount, which only save() sets.
    discount_->setError({});
    refresh_.ask();
}

void PoliciesPage::refresh() {
    const auto& branch = host_.answer(CurrentBranchQuery{})->record;
    const auto refusal = permissionRefusal(host_, Permission::settingsWrite);
    // One copy serves all controls below, so they show the same state.
    const Form form = edits_.value();
    stockRows_[0]->setOn(form.stock == StockPolicy::block);
    stockRows_[1]->setOn(form.stock == StockPolicy::allowNegative);
    discount_->setText(form.discount);
    reason_->setOn(form.voidNeedsReason);
    // Elsewhere nothing is sent to a kitchen.
    setShown(voids_, host_.answer(SaleModeSetupQuery{})->servesDishes());
    // The casts give the list one element type, without which the loop couldn't deduce it. Without
    // the right to write settings the values stay readable but can't be changed.
    for (QWidget* control : {static_cast<QWidget*>(stockRows_[0]), static_cast<QWidget*>(stockRows_[1]),
                             static_cast<QWidget*>(discount_), static_cast<QWidget*>(reason_)})
        control->setEnabled(!refusal);
    form_->setCaption((branch ? branch->name + u" · "_s : QString()) +
                      u"Эдгээр дүрэм энэ салбарын бүх кассанд үйлчилнэ."_s);
    // Saving needs a known branch and at least one edit; a refusal's text is passed along as the
    // reason against it.
    form_->setSavable(branch && !edits_.isEmpty(), refusal.value_or(QString()));
}

void PoliciesPage::save() {
    const Form form = edits_.value();
    const auto discount = parsePercentHundredths(form.discount);
    // Text that isn't a number and values outside the range stop here, with the edits kept. Both
    // ends are allowed: 100 percent is 10000 and passes, 100.01 is 10001 and doesn't.
    if (!discount || *discount < BasisPoints() || *discount > whole) {
        discount_->setError(u"0–100 хооронд хувь оруулна уу."_s);
        discount_->input()->setFocus();
        return showNotice(this, discount_->error(), {.isError = true});
    }
    // Starts from the stored record, so whatever else it holds goes back unchanged; only the three
    // rules of this page are replaced.
    BranchPolicies policies = stored();
    policies.stockPolicy = form.stock;
    policies.maxManualDiscount = *discount;
    policies.voidNeedsReason = form.voidNeedsReason;
    // The lines use the same title constants as the page, so both name a rule alike.
    office_.savePolicies(policies, {{stockTitle, titleOf(policies.stockPolicy)},
                                    {discountLabel, formatPercent(policies.maxManualDiscount) + u" %"_s},
                                    {reasonTitle, yesOrNo(policies.voidNeedsReason)}});
    edits_.clear();
    refresh_.ask();
    showNotice(this, u"Үйл ажиллагааны дүрэм хадгалагдлаа."_s);
}

}  // namespace zeq
