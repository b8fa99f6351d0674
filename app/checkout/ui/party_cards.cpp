/*
 * Shows whom a payment concerns, the buyer on the receipt and the member, each as a full card and
 * as a single row. None of the four widgets keeps a choice itself: a press goes to the PaymentDesk
 * or its model, and a change of the watched values there leads to a refresh that redraws from
 * them. The member's row opens the member's card in a dialog once somebody is chosen. Both buyer
 * widgets share one check for credit that leaves the payment without a receipt.
 */
#include "app/checkout/ui/party_cards.h"

#include "app/checkout/ui/member_picker.h"
#include "app/core/text.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/overlays/app_dialog.h"

namespace zeq {

namespace {

const QString filesNothing = u"И-баримт унтраалттай"_s;
/// While the paid part can still become a sale of its own, with a receipt.
const QString creditFilesNothing = u"Кредитэд И-баримтгүй"_s;
/// At the end of a row that opens something.
const QString leadsOn = u"›"_s;

// Any credit above zero is enough. When no receipts are filed at all this is false, because the
// buyer widgets give that reason by blocking instead.
bool isLeftUnfiled(const PaymentDesk& desk) {
    return desk.filesReceipts && desk.model.summary()->credit > Tugriks();
}

QString taxpayerText(const ReceiptBuyer& buyer) {
    return u"ТТД "_s + buyer.taxpayerNumber + (buyer.nameVerified ? QString() : u" · нэр шалгагдаагүй"_s);
}

}  // namespace

// pick_ is handed to nobody_ here, so it has to be declared before it in the class.
BuyerCard::BuyerCard(PaymentDesk& desk, QWidget* parent)
    : KitCard(KitCardSize::small, {}, parent),
      desk_(desk),
      tabs_(new KitSegmentedChoice(u"payment-buyer-tabs"_s)),
      pick_(new KitButton(u"payment-buyer-pick"_s, {}, KitButtonTone::tonal)),
      nobody_(new PartyPick(KitIconName::receipt, {}, pick_)),
      company_(cardTitle(u"Байгууллага"_s, KitIconName::building)),
      person_(cardTitle(u"Иргэн"_s, KitIconName::person)),
      party_(new ChosenParty({u"payment-buyer"_s, {}, u"payment-buyer-clear"_s}, u"Байгууллагыг хасах"_s,
                             [this] { desk_.clearBuyer(); })),
      noLottery_(kitBadge(u"Сугалаа гарахгүй"_s)),
      noReceipt_(kitBadge(creditFilesNothing, Tone::care, u"payment-buyer-unfiled"_s)),
      refresh_(this, [this] { refresh(); }) {
    tabs_->setOptions(
        {{u"payment-buyer-tab-company"_s, u"Байгууллага"_s}, {u"payment-buyer-tab-citizen"_s, u"Иргэн"_s}});
    tabs_->setExpanded(true);
    tabs_->setCompact(true);
    // The places follow the order of the options above: 0 is the company, 1 the citizen. Whoever
    // reorders them must change this and refresh() too.
    tabs_->whenChosen([this](int place) { desk_.wantsCitizen.set(place == 1); });
    pick_->setCompact(true);
    pick_->whenPressed([this] { return desk_.pickBuyer(this); });
    // Looked at once, while the card is built; refresh() doesn't touch the block again.
    if (!desk.filesReceipts) pick_->setBlocked(filesNothing);
    auto* known = column();
    // Both titles are put in, and refresh() shows the one that fits the buyer.
    known->gap(10).add(company_).add(person_).add(party_).add(noLottery_, 0, Qt::AlignLeft).stretch();
    chosen_ = holder(known);
    auto* all = column(this);
    all->insets(14).gap(10).add(tabs_).add(nobody_, 1).add(chosen_, 1).add(noReceipt_, 0, Qt::AlignLeft);
    refresh_.watch(desk.buyer);
    refresh_.watch(desk.wantsCitizen);
    // Credit changes the summary and not the buyer, yet it decides whether the badge about the
    // receipt is shown.
    refresh_.watch(desk.model.summary());
    refresh();
}

void BuyerCard::refresh() {
    const auto& buyer = *desk_.buyer;
    const bool wantsCitizen = *desk_.wantsCitizen;
    setShown(tabs_, !buyer);
    setShown(nobody_, !buyer);
    setShown(chosen_, buyer.has_value());
    tabs_->setSelected(wantsCitizen ? 1 : 0);
    nobody_->setTitle(wantsCitizen ? u"Иргэний баримт"_s : u"Байгууллагын баримт"_s);
    pick_->setLabel({wantsCitizen ? u"Дугаар оруулах"_s : u"ТТД оруулах"_s});
    // Settled before the early return, since the badge is shown without a buyer as well.
    const bool isUnfiled = isLeftUnfiled(desk_);
    setShown(noReceipt_, isUnfiled);
    if (!buyer) return;
    const bool isPerson = isCitizen(*buyer);
    // Only for a company, and not beside the badge that says there is no receipt at all.
    setShown(noLottery_, !isPerson && !isUnfiled);
    setShown(company_, !isPerson);
    setShown(person_, isPerson);
    party_->set({.icon = isPerson ? KitIconName::person : KitIconName::building, .colourKey = ColourKey(1)},
                isPerson ? u"И-баримт "_s + buyer->consumerNumber : buyer->name,
                isPerson ? QString() : taxpayerText(*buyer));
}

MemberCard::MemberCard(PaymentDesk& desk, QWidget* parent)
    : KitCard(KitCardSize::small, {}, parent), desk_(desk), refresh_(this, [this] { refresh(); }) {
    auto* pick = new KitButton(u"payment-member-pick"_s, u"Гишүүн сонгох"_s, KitButtonTone::tonal);
    pick->setCompact(true);
    pick->whenPressed([this] { return desk_.pickMember(this); });
    nobody_ = new PartyPick(KitIconName::person, u"Оноо, кредит"_s, pick);
    party_ = new ChosenParty({u"payment-member-name"_s, u"payment-member-tag"_s, u"payment-member-clear"_s},
                             u"Гишүүнийг арилгах"_s, [this] { desk_.setMember({}); });
    points_ = pointsPart();
    auto* known = column();
    known->gap(12).add(party_).add(points_).stretch();
    // The points make this part taller than the card may be, so it scrolls under the fixed title.
    chosen_ = new ScrollBox(holder(known));
    auto* all = column(this);
    all->insets(14).gap(10).add(cardTitle(u"Гишүүн"_s, KitIconName::person));
    all->add(nobody_, 1).add(chosen_, 1);
    refresh_.watch(desk.model.entries());
    refresh();
}

QWidget* MemberCard::pointsPart() {
    figures_ = new InfoTiles(u"payment-points"_s, 2);
    usePoints_ = settingSwitch(u"payment-points-use"_s, u"Оноо ашиглах"_s, {}, [this](bool on) {
        // Takes as many points as can be used at the moment of the press; turning it off sets them
        // to 0.
        desk_.model.setPointsUse(on ? desk_.model.usablePoints() : 0);
    });
    auto* all = column();
    all->gap(8).add(figures_).add(usePoints_);
    return holder(all);
}

void MemberCard::refresh() {
    const auto& member = desk_.model.entries()->member;
    setShown(nobody_, !member);
    setShown(chosen_, member.has_value());
    if (!member) return;
    const auto& debts = desk_.model.terms().debts;
    const auto debt = debts.find(member->id);
    // Someone without an entry among the debts owes nothing, and the tag then tells of credit or
    // the phone number.
    party_->set({.name = member->name}, member->name,
                memberTag(*member, debt == debts.end() ? Tugriks() : debt->second));
    refreshPoints(*member);
}

// Why no points can be spent; empty: they can. No e-receipt can say that they paid for something.
QString MemberCard::pointsRefusal(const MemberProfile& member) const {
    // The program must exist here. refreshPoints() sees to that by returning early when there is
    // none.
    const LoyaltyProgram& program = *desk_.model.terms().program;
    if (desk_.filesReceipts) return u"И-баримттай үед болохгүй."_s;
    // The questions below only look for the reason why nothing is usable, so they come after this
    // one.
    if (desk_.model.usablePoints() > 0) return {};
    if (!member.pointsEnabled) return u"Энэ түвшинд оноо идэвхгүй."_s;
    if (program.pointValue < Tugriks(1)) return u"Нэг онооны үнэ 0 ₮ тул оноо ашиглахгүй."_s;
    // What remains is put down to too few points: with a minimum of 100, the text asks for at
    // least 100.
    return u"Дор хаяж %1 оноо хэрэгтэй."_s.arg(groupedDigits(program.minRedeemPoints));
}

void MemberCard::refreshPoints(const MemberProfile& member) {
    const auto& program = desk_.model.terms().program;
    // Points matter when they can be earned or spent. A program that gives 1 point for each 1 000
    // but values a point at 0 still shows this part, for the earning.
    const bool hasPoints =
        program && program->active &&
        ((program->unitAmount > Tugriks() && program->pointsPerUnit > 0) || program->pointValue > Tugriks());
    setShown(points_, hasPoints);
    if (!hasPoints) return;
    const auto& balances = desk_.model.terms().pointsBalances;
    const auto balance = balances.find(member.id);
    const qint64 used = desk_.model.entries()->pointsUsed;
    std::vector<FactRow> figures;
    // The balance less what this payment uses: of 500 points with 200 in use, 300 are shown. No
    // entry counts as 0.
    if (member.pointsEnabled)
        figures.push_back(
            {u"Оноо"_s, groupedDigits((balance == balances.end() ? 0 : balance->second) - used)});
    if (const qint64 earned = desk_.model.summary()->pointsEarned; earned > 0)
        figures.push_back({u"Нэмэгдэнэ"_s, u'+' + groupedDigits(earned)});
    setShown(figures_, !figures.empty());
    figures_->setFacts(std::move(figures));
    // Set from the model and not from the press, so the switch also goes back when the points are
    // cleared elsewhere.
    usePoints_->setOn(used > 0);
    // Has to run on each refresh: an empty refusal is what takes an earlier block away.
    usePoints_->setBlocked(pointsRefusal(member));
}

BuyerRow::BuyerRow(PaymentDesk& desk, QWidget* parent)
    : QWidget(parent), desk_(desk), row_(miniCard({})), refresh_(this, [this] { refresh(); }) {
    column(this)->add(row_);
    refresh_.watch(desk.buyer);
    refresh_.watch(desk.model.summary());
    refresh();
}

void BuyerRow::refresh() {
    const auto& buyer = *desk_.buyer;
    // The buyer is tested first, as isCitizen() needs one to look at.
    const bool isPerson = buyer && isCitizen(*buyer);
    // One row serves for choosing and for removing, and its name changes together with what a
    // press does.
    row_->setObjectName(buyer ? u"payment-buyer-clear"_s : u"payment-buyer-pick"_s);
    // In the subtitle the note about credit goes before everything else, even before the buyer's
    // number.
    row_->setContent(
        {.title = !buyer     ? u"Байгууллага"_s
                  : isPerson ? u"Иргэн"_s
                             : buyer->name,
         .subtitle = isLeftUnfiled(desk_) ? creditFilesNothing
                     : !buyer             ? u"ТТД оруулах"_s
                     : isPerson           ? u"И-баримт "_s + buyer->consumerNumber
                                          : u"ТТД "_s + buyer->taxpayerNumber,
         .mark = {.icon = isPerson ? KitIconName::person : KitIconName::building, .colourKey = ColourKey(1)},
         // A press takes the buyer out again.
         .value = !desk_.filesReceipts ? QString()
                  : buyer              ? u"×"_s
                                       : leadsOn});
    // Comes before the presses are set, so a till that files no receipts offers neither choosing
    // nor removing.
    if (!desk_.filesReceipts) return row_->setBlocked(filesNothing);
    if (buyer) return row_->whenPressed([this] { desk_.clearBuyer(); });
    row_->whenPressed([this] { return desk_.pickBuyer(this); });
}

MemberRow::MemberRow(PaymentDesk& desk, QWidget* parent)
    : QWidget(parent),
      desk_(desk),
      row_(miniCard(u"payment-member-pick"_s)),
      refresh_(this, [this] { refresh(); }) {
    column(this)->add(row_);
    row_->whenPressed([this] { return open(); });
    refresh_.watch(desk.model.entries());
    refresh();
}

Task<> MemberRow::open() {
    if (!desk_.model.entries()->member) {
        co_await desk_.pickMember(this);
        // After choosing, the row itself shows the member; the card opens only with the next
        // press.
        co_return;
    }
    const auto build = [this](const Answer<Done>& answer) -> QWidget* {
        auto* card = new MemberCard(desk_);
        // Without a member there is nothing left to see.
        desk_.model.entries().watch(card, [this, answer] {
            if (!desk_.model.entries()->member) answer.dismiss();
        });
        card->setMinimumHeight(lookOf(this).px(260));
        return card;
    };
    const OverlayOptions options{.shape = OverlayShape::box, .key = u"small-window"_s, .width = 520};
    co_await showAppDialog<Done>(this, build, options);
}

void MemberRow::refresh() {
    const auto& member = desk_.model.entries()->member;
    const auto& balances = desk_.model.terms().pointsBalances;
    // Without a member the search result is set to end(), so the next line needs only one test for
    // "no member" and "no balance".
    const auto balance = member ? balances.find(member->id) : balances.end();
    const qint64 points = balance == balances.end() ? 0 : balance->second;
    // What is left once this payment has taken its part, as on the card: 500 with 200 in use gives
    // 300.
    const qint64 left = points - desk_.model.entries()->pointsUsed;
    row_->setContent({.title = member ? member->name : u"Гишүүн"_s,
                      .subtitle = member ? groupedDigits(left) + u" оноо"_s : u"Гишүүн сонгох"_s,
                      .mark = member ? RowMark{.name = member->name}
                                     : RowMark{.icon = KitIconName::person, .colourKey = ColourKey(2)},
                      .value = leadsOn});
}

}  // namespace zeq
