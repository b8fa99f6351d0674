#include "app/admin/ui/policies_page.h"

#include "app/core/text.h"
#include "app/kit/box.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/kit_text_field.h"
#include "app/kit/label.h"
#include "app/kit/notices.h"
#include "app/kit/settings_form.h"
#include "app/kit/tables/record_list_page.h"
#include "app/sale/order_edits.h"
#include "app/server/staff_access.h"

namespace zeq {

namespace {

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
      stock_(stored().stockPolicy),
      needsReason_(stored().voidNeedsReason),
      discount_(new KitTextField(u"policy-max-discount"_s, {.label = discountLabel, .suffix = u"%"_s})),
      refresh_(this, [this] { refresh(); }) {
    setObjectName(u"policies"_s);
    const auto stockRow = [this](const QString& key, StockPolicy policy, const QString& description) {
        return radioRow(u"policy-stock-"_s + key, titleOf(policy), description, [this, policy] {
            stock_ = policy;
            edited();
        });
    };
    stockRows_[0] =
        stockRow(u"block"_s, StockPolicy::block, u"Касс борлуулалтыг зогсоож, үлдэгдэлгүй гэж мэдэгдэнэ."_s);
    stockRows_[1] = stockRow(u"allowNegative"_s, StockPolicy::allowNegative,
                             u"Борлуулалт үргэлжилж, хасах үлдэгдэл менежерийн анхааралд орно."_s);
    discount_->setText(formatPercent(stored().maxManualDiscount));
    connect(discount_, &KitTextField::textEdited, this, &PoliciesPage::edited);
    reason_ = switchRow(u"policy-void-reason"_s, reasonTitle,
                        u"Цуцлах бүрд шалтгаан асууж, үйлдлийн түүхэнд хадгална."_s, [this](bool on) {
                            needsReason_ = on;
                            edited();
                        });
    const QString help = u"0 бол гар хөнгөлөлт өгөхгүй. Үүнээс их хөнгөлөлтийг касс хүлээж авахгүй."_s;
    form_ = new SettingsForm({settingsCard(stockTitle, {stockRows_[0], stockRows_[1]}),
                              settingsCard(u"Кассчны гараар өгөх хөнгөлөлт"_s, {discount_, noteText(help)}),
                              settingsCard(u"Захиалга цуцлахад"_s, {reason_})},
                             {u"policies-save"_s, [this] { save(); }});
    column(this)->add(form_, 1);
    refresh_.watch(host.answer(CurrentBranchQuery{}));
    refresh_.watch(host.answer(BranchPoliciesQuery{{}, host.answer(CurrentBranchQuery{})->id}));
    refresh_.watch(host.answer(SignedInStaffQuery{}));
    refresh();
}

const BranchPolicies& PoliciesPage::stored() const {
    return *host_.answer(BranchPoliciesQuery{{}, host_.answer(CurrentBranchQuery{})->id});
}

void PoliciesPage::edited() {
    discount_->setError({});
    refresh_.ask();
}

void PoliciesPage::refresh() {
    const auto& branch = host_.answer(CurrentBranchQuery{})->record;
    const auto refusal = permissionRefusal(host_, Permission::settingsWrite);
    stockRows_[0]->setOn(stock_ == StockPolicy::block);
    stockRows_[1]->setOn(stock_ == StockPolicy::allowNegative);
    reason_->setOn(needsReason_);
    for (QWidget* control : {static_cast<QWidget*>(stockRows_[0]), static_cast<QWidget*>(stockRows_[1]),
                             static_cast<QWidget*>(discount_), static_cast<QWidget*>(reason_)})
        control->setEnabled(!refusal);
    const bool isChanged = stock_ != stored().stockPolicy || needsReason_ != stored().voidNeedsReason ||
                           discount_->text().trimmed() != formatPercent(stored().maxManualDiscount);
    form_->setCaption((branch ? branch->name + u" · "_s : QString()) +
                      u"Эдгээр дүрэм энэ салбарын бүх кассанд үйлчилнэ."_s);
    form_->setSavable(branch && isChanged, refusal.value_or(QString()));
}

void PoliciesPage::save() {
    const auto discount = parsePercentHundredths(discount_->text());
    if (!discount || *discount < BasisPoints() || *discount > whole) {
        discount_->setError(u"0-100 хооронд хувь оруулна уу."_s);
        discount_->input()->setFocus();
        return showNotice(this, discount_->error(), {.isError = true});
    }
    BranchPolicies policies = stored();
    policies.stockPolicy = stock_;
    policies.maxManualDiscount = *discount;
    policies.voidNeedsReason = needsReason_;
    try {
        office_.savePolicies(policies, {{stockTitle, titleOf(stock_)},
                                        {discountLabel, formatPercent(*discount) + u" %"_s},
                                        {reasonTitle, needsReason_ ? u"Тийм"_s : u"Үгүй"_s}});
    } catch (...) {
        return showNotice(this, describeWriteError(std::current_exception()), {.isError = true});
    }
    discount_->setText(formatPercent(*discount));
    refresh_.ask();
    showNotice(this, u"Үйл ажиллагааны дүрэм хадгалагдлаа."_s);
}

}  // namespace zeq
