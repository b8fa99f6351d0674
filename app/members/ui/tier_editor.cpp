#include "app/members/ui/tier_editor.h"

#include "app/core/literals.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/amount_field.h"
#include "app/kit/forms/record_form.h"
#include "app/kit/marks/label.h"

namespace zeq {

namespace {

class TierEditor : public FormOf<MemberTier> {
  public:
    TierEditor(const MembersDesk& desk, const MemberTier& tier, std::function<void()> close)
        : FormOf({.newLabel = tier.id.isEmpty() ? u"Түвшин үүсгэх"_s : QString(), .key = u"tier"_s},
                 presentIn(desk.members.tiers(), tier), std::move(close)),
          desk_(desk),
          reason_(noteText({}, u"tier-save-reason"_s)) {
        body().add(makeBasics()).add(makeTerms()).add(makeState());
        setSave([this] { return atOnce(desk_.members.editing().saveTier(record())); });
        setNames([](const MemberTier& tier) { return RecordNames{.title = tier.name}; });
        follow(desk.members.tiers());
        follow(desk.signedIn());
        if (tierRefusal(*desk.signedIn()).isEmpty()) desk.members.loanPolicy().startReading();
        // Who has left the level since the list was read would be shown here with its new terms.
        desk.members.members().startReading();
    }

  private:
    QWidget* makeBasics() {
        auto* section =
            new InspectorSection(u"Үндсэн мэдээлэл"_s, u"Гишүүний түвшин сонгоход энэ нэр харагдана."_s);
        auto* name = textField(u"tier-name"_s, u"Түвшний нэр"_s, &MemberTier::name, 0);
        return &section->add(name).add(reason_);
    }
    QWidget* makeTerms() {
        limit_ = new AmountField(
            u"tier-loan-limit"_s,
            {.label = u"Кредитийн хязгаар"_s, .hint = u"0 бол хязгааргүй"_s, .suffix = u"₮"_s});
        connect(limit_, &AmountField::amountEdited, this,
                [this](Tugriks limit) { set(&MemberTier::loanLimit, limit); });
        addToFields(limit_);
        loan_ = settingSwitch(u"tier-loan"_s, u"Кредитээр авна"_s, u"Үлдэгдлийг гишүүний кредитэд бичнэ."_s,
                              [this](bool on) { allowLoans(on); });
        auto* section = new InspectorSection(u"Гишүүнд олгох нөхцөл"_s,
                                             u"Хадгалахад энэ түвшний бүх гишүүнд хуулагдана."_s);
        section->add(toggle(settingSwitch, u"tier-points"_s, u"Оноо цуглуулна"_s,
                            u"Худалдан авалтаас оноо цуглуулна."_s, &MemberTier::pointsEnabled));
        endless_ = noteText(endlessCreditText, u"tier-loan-endless"_s);
        return &section->add(loan_).add(limit_).add(endless_);
    }
    QWidget* makeState() {
        auto* section = new InspectorSection(u"Төлөв"_s, u"Идэвхгүй бүртгэл шинэ сонголтод харагдахгүй."_s);
        return &section->add(
            toggle(settingSwitch, u"tier-active"_s, u"Идэвхтэй"_s,
                   u"Идэвхгүй түвшинг шинэ гишүүнд сонгохгүй; одоогийн гишүүд нөхцөлөө хадгална."_s,
                   &MemberTier::active));
    }

    void allowLoans(bool on) {
        if (on) set(&MemberTier::loanLimit, desk_.firstLimit(record().loanLimit));
        set(&MemberTier::loanEnabled, on);
    }

    void refresh() override {
        FormOf::refresh();
        const MemberTier tier = record();
        const QString refusal = tierRefusal(*desk_.signedIn());
        reason_->setText(refusal);
        setShown(reason_, !refusal.isEmpty());
        loan_->setOn(tier.loanEnabled);
        limit_->setAmount(tier.loanLimit);
        setShown(limit_, tier.loanEnabled);
        setShown(endless_, tier.loanEnabled && tier.loanLimit.isZero());
        allowSaving(refusal.isEmpty());
    }

    MembersDesk desk_;
    Label* reason_;
    RowTile* loan_;
    AmountField* limit_;
    QWidget* endless_;
};

}  // namespace

Task<> editTier(const QWidget* from, MembersDesk desk, MemberTier tier) {
    Inspector inspector{.key = u"tiers-inspector"_s,
                        .title = tier.id.isEmpty() ? u"Шинэ түвшин"_s : tier.name,
                        .icon = KitIconName::tier,
                        .width = 720};
    const auto make = [&](std::function<void()> close) {
        return new TierEditor(desk, tier, std::move(close));
    };
    co_await showRecordForm(from, std::move(inspector), make);
}

}  // namespace zeq
