/*
 * Works out what a loyalty programme gives back on a sample purchase of 10 000 ₮, and lets the
 * programme be edited where it is kept. The fields write into program_, a set of edits over the
 * stored programme, and ask for a refresh; refresh() reads the merged value back and fills the
 * hero, the facts and the fields from it. save() hands that merged value over and drops the edits
 * once it is accepted. Where no programme is kept, no form is built and active_ stays null, which
 * makes refresh() stop early.
 */
#include "app/members/ui/loyalty_page.h"

#include "app/core/text.h"
#include "app/kit/cards/list_hero.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/amount_field.h"
#include "app/kit/forms/inspector_form.h"
#include "app/kit/forms/settings_form.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/rows/fact_list.h"

namespace zeq {

namespace {

const Tugriks sample(10'000);

/// What the buyer of the sample gets back; none: more than can be counted.
std::optional<Tugriks> worthOf(const LoyaltyProgram& program, qint64 points) {
    // Points times the price of one point: 100 points at 5 ₮ make 500 ₮.
    const auto value = multiplyDivide(points, program.pointValue.value, 1);
    return value ? std::optional(Tugriks(*value)) : std::nullopt;
}

QString reasonsText(const LoyaltyProgram& program) {
    // Joined by commas because the field is split at commas when it is edited.
    return program.adjustmentReasons.join(u", "_s);
}

}  // namespace

LoyaltyPage::LoyaltyPage(const MembersDesk& desk, QWidget* parent)
    : QWidget(parent),
      desk_(desk),
      program_([&points = desk.members.points()] { return *points.program(); }),
      hero_(new KitListHero(u"loyalty-hero"_s, u"10 000 ₮ тутамд"_s)),
      save_(new PanelPrimaryAction(u"loyalty-save"_s, u"Хадгалах"_s, KitIconName::check)),
      facts_(new FactList(u"loyalty"_s)),
      refresh_(this, [this] { refresh(); }) {
    hero_->setAction(save_);
    auto* body = new InspectorBody;
    body->add(hero_).add(facts_);
    if (desk.members.points().isKept()) {
        QWidget* form = makeForm();
        saveByEnter(*form, *save_);
        body->add(form);
    }
    auto* scroll = new ScrollBox(holder(&column()->add(body).stretch()));
    scroll->setObjectName(u"loyalty-scroll"_s);
    column(this)->add(scroll, 1);
    // The stored programme gives the figures and the person signed in decides whether they may be
    // changed, so either one redraws the page.
    refresh_.watch(desk.members.points().program());
    refresh_.watch(desk.signedIn());
    refresh();
}

// Binds one field to one member of the programme. The field speaks in Tugriks, so a member of
// another type is unwrapped on the way in and wrapped again on the way out. The getter put into
// figures_ lets refresh() fill fields of both kinds in one loop.
template <class Value>
AmountField* LoyaltyPage::figure(const QString& key, const QString& label, const QString& unit,
                                 Value LoyaltyProgram::*member) {
    auto* field = new AmountField(key, {.label = label, .suffix = unit});
    connect(field, &AmountField::amountEdited, this, [this, member](Tugriks amount) {
        if constexpr (std::is_same_v<Value, Tugriks>)
            program_.set(member, amount);
        else
            program_.set(member, amount.value);
        // The refusal was about the values as they were sent; after an edit its error no longer
        // applies.
        refusal_.reset();
        refresh_.ask();
    });
    figures_.push_back({field, [member](const LoyaltyProgram& program) {
                            if constexpr (std::is_same_v<Value, Tugriks>)
                                return program.*member;
                            else
                                return Tugriks(program.*member);
                        }});
    return field;
}

QWidget* LoyaltyPage::makeForm() {
    active_ = settingSwitch(u"loyalty-active"_s, u"Хөтөлбөр идэвхтэй"_s, {}, [this](bool on) {
        program_.set(&LoyaltyProgram::active, on);
        refusal_.reset();
        refresh_.ask();
    });
    auto* earning = new InspectorSection(u"Оноо олгох дүрэм"_s);
    earning->add(new KitFieldRow(
        {figure(u"loyalty-unit-amount"_s, u"Худалдан авалтын дүн"_s, u"₮"_s, &LoyaltyProgram::unitAmount),
         figure(u"loyalty-points-per-unit"_s, u"Олгох оноо"_s, u"оноо"_s, &LoyaltyProgram::pointsPerUnit)}));
    auto* spending = new InspectorSection(u"Оноо ашиглах дүрэм"_s);
    spending->add(new KitFieldRow(
        {figure(u"loyalty-point-value"_s, u"Нэг онооны үнэ"_s, u"₮"_s, &LoyaltyProgram::pointValue),
         figure(u"loyalty-min-redeem"_s, u"Ашиглах доод оноо"_s, u"оноо"_s,
                &LoyaltyProgram::minRedeemPoints)}));
    reasons_ = new KitTextField(u"loyalty-reasons"_s, {.label = u"Залруулгын шалтгаан"_s});
    connect(reasons_, &KitTextField::textEdited, this, [this](const QString& text) {
        QStringList reasons;
        // Parts are trimmed and blank ones dropped: "a, ,b" gives the two reasons "a" and "b".
        for (const QString& part : text.split(u','))
            if (!part.trimmed().isEmpty()) reasons << part.trimmed();
        program_.set(&LoyaltyProgram::adjustmentReasons, reasons);
        refresh_.ask();
    });
    auto* adjusting = new InspectorSection(u"Онооны залруулга"_s);
    adjusting->add(new KitFieldRow({reasons_, figure(u"loyalty-threshold"_s, u"Эзэмшигч батлах босго"_s,
                                                     u"оноо"_s, &LoyaltyProgram::ownerThreshold)}));
    auto* all = column();
    return holder(&all->gap(20).add(active_).add(earning).add(spending).add(adjusting));
}

void LoyaltyPage::refresh() {
    const LoyaltyProgram program = program_.value();
    // The sample is counted as if the programme were on, whatever the switch says. Just this copy
    // is changed; the switch below shows the real value.
    LoyaltyProgram active = program;
    active.active = true;
    const qint64 points = loyaltyPointsFor(active, sample);
    hero_->setFigure({.value = groupedDigits(points) + u" оноо"_s});
    const auto worth = worthOf(program, points);
    // In hundredths of a percent of the sample.
    const auto rate = worth ? multiplyDivide(worth->value, 10'000, sample.value) : std::nullopt;
    facts_->setFacts({{u"Худалдан авалт"_s, formatMoney(sample)},
                      {u"Олгох оноо"_s, groupedDigits(points) + u" оноо"_s},
                      {u"Онооны үнэ"_s, worth ? formatMoney(*worth) : u"—"_s},
                      {u"Буцаан ашиглах хувь"_s, rate ? formatPercent(BasisPoints(*rate)) + u'%' : u"—"_s}});
    // Without a form the fields used below don't exist, so the work ends here and the button gets
    // the reason why nothing can be kept.
    if (!active_) return save_->setBlocked(desk_.members.points().keepingRefusal());

    const QString refusal =
        permissionRefusal(*desk_.signedIn(), Permission::loyaltyWrite, true).value_or(QString());
    save_->setBlocked(refusal);
    unsaved_.set(!program_.isEmpty());
    // With no edits the button gets no work, so it can't start an empty save.
    save_->whenPressed(program_.isEmpty() ? Work() : Work([this] { save(); }));
    active_->setOn(program.active);
    active_->setBlocked(refusal);
    for (const Figure& figure : figures_) {
        figure.field->setAmount(figure.value(program));
        figure.field->setEnabled(refusal.isEmpty());
        // A refusal names its field by object name. Other fields get an empty text, which also
        // removes an error left from an earlier save.
        const bool isWrong = refusal_ && refusal_->field == figure.field->objectName();
        figure.field->setError(isWrong ? refusal_->text : QString());
    }
    reasons_->setEnabled(refusal.isEmpty());
    // Not rewritten while someone types: "a," is stored as the one reason "a", and putting that
    // back would swallow the comma before the next reason could follow.
    if (!reasons_->input()->hasFocus()) reasons_->setText(reasonsText(program));
}

void LoyaltyPage::save() {
    // On a refusal the edits stay, so the figures can be corrected and sent again.
    refusal_ = desk_.members.points().saveProgram(program_.value());
    if (!refusal_) program_.clear();
    refresh_.ask();
    showNotice(this, refusal_ ? refusal_->text : u"Хөтөлбөр хадгалагдлаа."_s,
               {.isError = refusal_.has_value()});
}

}  // namespace zeq
