/*
 * Lets a branch switch its service charge on or off, set the percentage and pick the service
 * product that stands for it. Changes are kept in edits_, laid over a Form derived from the stored
 * policies: edit() records one and asks for a refresh, and refresh() redraws the controls from the
 * merged form. Within that, refreshItems() fills itemIds_ and problem_, which openItem() and
 * save() read afterwards. save() checks the percentage first and the product second, and only then
 * hands the policies to the office and drops the edits.
 */
#include "app/admin/ui/service_charge_page.h"

#include "app/catalog/catalog.h"
#include "app/core/text.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/number_field.h"
#include "app/kit/fields/select_field.h"
#include "app/kit/forms/settings_form.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/notices.h"
#include "app/sale/order_edits.h"
#include "app/server/staff_access.h"

namespace zeq {

static const QString title = u"Үйлчилгээний хураамж"_s;

/// None: it can't be charged.
static std::optional<BasisPoints> chargeOf(const QString& percent) {
    const auto rate = parsePercentHundredths(percent);
    // Counted in hundredths of a percent: "12.5" is 1250 and passes, "12.55" is 1255 and fails
    // because one decimal is the limit, and 3000 is the ceiling of 30%. The least that passes is
    // 10, or 0.1%.
    const bool isRight = rate && rate->value >= 1 && rate->value <= 3000 && rate->value % 10 == 0;
    return isRight ? rate : std::nullopt;
}

ServiceChargePage::ServiceChargePage(BranchOffice& office, const Host& host, ServiceGoods goods,
                                     QWidget* parent)
    : QWidget(parent),
      office_(office),
      host_(host),
      goods_(std::move(goods)),
      edits_([this] {
          // A stored charge of zero reads as switched off, and the field then offers 10, so that
          // switching on starts from a usable figure.
          const BasisPoints charge = stored().serviceCharge;
          const bool isOn = charge > BasisPoints();
          return Form{isOn, isOn ? formatPercent(charge) : u"10"_s,
                      stored().serviceChargeProductId.value_or(QString())};
      }),
      percent_(new NumberField(u"service-charge-percent"_s, {.label = u"Хувь"_s, .suffix = u"%"_s},
                               {.isDecimal = true})),
      item_(new KitDropdownField(u"service-charge-item"_s, {.label = u"Үйлчилгээ бараа"_s})),
      itemNote_(noteText({}, u"service-charge-no-item"_s)),
      openItem_(new KitButton(u"service-charge-open-item"_s, {}, KitButtonTone::secondary)),
      refresh_(this, [this] { refresh(); }) {
    setObjectName(u"service-charge"_s);
    off_ = radioRow(u"service-charge-off"_s, u"Авахгүй"_s, u"Тооцоонд нэмэхгүй."_s,
                    [this] { edit(&Form::isOn, false); });
    on_ = radioRow(u"service-charge-on"_s, u"Хувиар"_s, u"Ширээний тооцоонд нэмнэ."_s,
                   [this] { edit(&Form::isOn, true); });
    connect(percent_, &KitTextField::textEdited, this,
            [this](const QString& text) { edit(&Form::percent, text.trimmed()); });
    item_->whenChosen([this](int place) { edit(&Form::itemId, itemIds_[place]); });
    openItem_->whenPressed([this] { return openItem(); });
    auto* itemFoot = row();
    itemFoot->gap(10).add(itemNote_, 1).add(openItem_);
    form_ = new SettingsForm(
        {settingsCard(title, {off_, on_, percent_, noteText(u"Жишээ нь 10 эсвэл 12.5. Дээд тал нь 30."_s)}),
         settingsCard(u"Бараа"_s, {item_, holder(itemFoot)})},
        {u"service-charge-save"_s, [this] { save(); }});
    column(this)->add(form_, 1);
    refresh_.watch(host.answer(CurrentBranchQuery{}));
    refresh_.watch(host.answer(BranchPoliciesQuery{{}, host.answer(CurrentBranchQuery{})->id}));
    refresh_.watch(host.answer(SignedInStaffQuery{}));
    refresh_.watch(host.answer(CatalogProductsQuery{}));
    refresh();
}

// Asks the host on each call instead of keeping a copy, so the baseline of the edits and the
// record that save() starts from follow what the host holds now.
const BranchPolicies& ServiceChargePage::stored() const {
    return *host_.answer(BranchPoliciesQuery{{}, host_.answer(CurrentBranchQuery{})->id});
}

// Value is deduced from the member pointer alone; type_identity_t keeps the second argument out of
// it, so that one merely converts. Both errors go with any change, since they were about the form
// as last tried.
template <class Value>
void ServiceChargePage::edit(Value Form::*member, std::type_identity_t<Value> value) {
    edits_.set(member, std::move(value));
    percent_->setError({});
    item_->setError({});
    refresh_.ask();
}

Task<> ServiceChargePage::openItem() {
    const QString made = co_await goods_.open(this, problem_.isEmpty() ? QString() : edits_.value().itemId);
    // The id is read again after the wait, so a choice made meanwhile stays. Setting it even when
    // nothing was made still asks for a refresh, which looks anew for a problem that may have been
    // mended.
    edit(&Form::itemId, made.isEmpty() ? edits_.value().itemId : made);
}

// A percentage typed and then switched off again is no change if the charge was off before, but
// another product is, because it can be chosen ahead of time.
bool ServiceChargePage::isChanged() const {
    const Form before = edits_.present(), now = edits_.value();
    // Nothing is charged either way.
    if (!before.isOn && !now.isOn) return before.itemId != now.itemId;
    return !edits_.isEmpty();
}

void ServiceChargePage::refresh() {
    const auto& branch = host_.answer(CurrentBranchQuery{})->record;
    const auto refusal = permissionRefusal(host_, Permission::settingsWrite);
    const Form form = edits_.value();
    // Must come before the controls are enabled: item_ depends on the itemIds_ that this call
    // rebuilds.
    refreshItems(form.itemId);
    percent_->setText(form.percent);
    off_->setOn(!form.isOn);
    on_->setOn(form.isOn);
    off_->setEnabled(!refusal);
    on_->setEnabled(!refusal);
    percent_->setEnabled(!refusal && form.isOn);
    item_->setEnabled(!refusal && !itemIds_.isEmpty());
    form_->setCaption((branch ? branch->name + u" · "_s : QString()) + u"Тооцоонд нэмэх хувь"_s);
    form_->setSavable(branch && isChanged(), refusal.value_or(QString()));
}

// A service that was archived stays as long as it is the chosen one.
void ServiceChargePage::refreshItems(const QString& chosenId) {
    std::vector<PopupRow> options;
    // Grows in step with options, so that a place in the list is an index into itemIds_.
    itemIds_.clear();
    for (const Product& product : *host_.answer(CatalogProductsQuery{})) {
        if (product.kind != ItemKind::service || (!product.active && product.id != chosenId)) continue;
        itemIds_ << product.id;
        options.push_back({.key = u"service-charge-item-"_s + product.id, .text = product.name});
    }
    const Product* chosen = host_.answer(CatalogProductsQuery{})->find(chosenId);
    // Empty both when the chosen product can be filed and when none is chosen; the note below
    // tells the two apart by testing chosen first.
    problem_ = chosen ? goods_.filingProblem(*chosen).value_or(QString()) : QString();
    itemNote_->setText(itemIds_.isEmpty()   ? u"Эхлээд үйлчилгээ бараа нэмнэ үү"_s
                       : !chosen            ? u"Бараа сонгоно уу."_s
                       : problem_.isEmpty() ? u"И-баримтад энэ бараагаар гарна."_s
                                            : problem_);
    openItem_->setLabel({problem_.isEmpty() ? u"Үйлчилгээ нэмэх"_s : u"Засах"_s});
    openItem_->setBlocked(permissionRefusal(host_, Permission::catalogWrite).value_or(QString()));
    item_->setOptions(std::move(options));
    // An id that isn't listed, such as the empty one, gives -1 and so matches no row.
    item_->setSelected(int(itemIds_.indexOf(chosenId)));
}

void ServiceChargePage::save() {
    const Form form = edits_.value();
    // Switched off counts as a valid rate of zero, so an unreadable percentage blocks saving only
    // while the charge is on.
    const auto rate = form.isOn ? chargeOf(form.percent) : BasisPoints();
    percent_->setError(rate ? QString() : u"Хувь буруу."_s);
    // False while the rate is wrong, so one error shows at a time and the focus goes to that
    // field.
    const bool lacksItem = rate && form.isOn && (!problem_.isEmpty() || !itemIds_.contains(form.itemId));
    item_->setError(!lacksItem ? QString() : problem_.isEmpty() ? u"Бараа сонгоно уу."_s : problem_);
    if (!rate || lacksItem) {
        FieldFrame* wrong = rate ? static_cast<FieldFrame*>(item_) : percent_;
        wrong->setFocus(Qt::OtherFocusReason);
        return showNotice(this, wrong->error(), {.isError = true});
    }
    // A full copy, so that the policies which this page doesn't show are handed back unchanged.
    BranchPolicies policies = stored();
    policies.serviceCharge = *rate;
    // An empty choice leaves the stored product alone instead of erasing it.
    if (!form.itemId.isEmpty()) policies.serviceChargeProductId = form.itemId;
    office_.savePolicies(policies, {{title, form.isOn ? formatPercent(*rate) + u" %"_s : u"Авахгүй"_s}});
    edits_.clear();
    refresh_.ask();
    showNotice(this, u"Үйлчилгээний хураамж хадгалагдлаа."_s);
}

}  // namespace zeq
