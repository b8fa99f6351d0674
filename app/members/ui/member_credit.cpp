/*
 * Shows one member's debt with its entries, takes repayments, and lets an owner write the debt off
 * or take an entry back. The list starts with the entries the ledger has at hand and is replaced
 * when readStatement() returns; a change in the ledger starts another read. Writing off and taking
 * back share one path: a button calls ask() with a Wish, the panel asks for a reason, and
 * confirm() passes both to the ledger. While a Wish is open, the buttons that would start
 * something else are without work or disabled.
 */
#include "app/members/ui/member_credit.h"

#include <algorithm>

#include "app/core/text.h"
#include "app/core/usual_texts.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/kit_text_field.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/rows/fact_list.h"
#include "app/kit/tables/data_table_view.h"
#include "app/members/ui/credit_terms.h"
#include "app/members/ui/repayment_window.h"

namespace zeq {

namespace {

// The type may be missing; such an entry gets an empty label.
QString typeLabel(const LoanEntry& entry) {
    return entry.type ? labelOf(*entry.type) : QString();
}

// The refusal for the person signed in is preferred to the general sentence about owners when
// there is one. Failures not listed here share the common text for what wasn't saved.
QString textOf(LoanFailure failure, const QString& ownerRefusal) {
    switch (failure) {
        case LoanFailure::ownerRequired:
            return ownerRefusal.isEmpty() ? u"Буцаалт, тэглэлтийг зөвхөн эзэмшигч хийнэ."_s : ownerRefusal;
        case LoanFailure::wouldGoNegative:
            return u"Буцаавал үлдэгдэл хасах болно."_s;
        case LoanFailure::nothingOwed:
            return u"Өр алга тул тэглэх зүйлгүй."_s;
        case LoanFailure::notSentYet:
            return u"Энэ мөр сервер рүү хараахан очоогүй. Илгээгдсэний дараа буцаана уу."_s;
        default:
            return notSavedText;
    }
}

}  // namespace

MemberCredit::MemberCredit(const MembersDesk& desk, const QString& memberId)
    : InspectorSection(u"Кредит"_s),
      desk_(desk),
      memberId_(memberId),
      statement_(desk.members.credit().entriesOf(memberId)),
      summary_(new FactList(u"member-loan"_s)),
      actions_(makeActions()),
      notice_(noteText({}, u"member-loan-notice"_s)),
      confirmPanel_(makeConfirm()),
      books_(new InspectorSection(u"Кредитийн гүйлгээ"_s)),
      history_(makeHistory()),
      empty_(noteText({}, u"member-loan-empty"_s)),
      refresh_(this, [this] { refresh(); }) {
    // Cashiers take money here every day; only owners change the terms.
    add(summary_).add(actions_).add(notice_).add(confirmPanel_);
    // Not added to this section: whoever creates it has to place books() in a layout.
    books_->add(history_).add(empty_);
    const auto member = desk.members.credit().member(memberId);
    // For a member the ledger doesn't know, terms_ stays null as well, so callers have to check
    // it.
    if (member && !desk.members.isPreview()) books_->add(terms_ = new CreditTerms(desk, *member));
    refresh_.watch(desk.members.credit().debts());
    refresh_.watch(desk.members.members().profiles());
    refresh_.watch(desk.signedIn());
    desk.members.credit().changes().watch(this, [this] { flows_.start(readStatement()); });
    // Draws the entries at hand right away. If there are none, the list says that it is being read
    // until the first answer comes.
    refresh();
    flows_.start(readStatement(), u"read a member's statement"_s);
}

// Runs while the members are still being initialised, as makeConfirm() does. The pointers both of
// them set have no initialiser of their own, so nothing overwrites them afterwards.
QWidget* MemberCredit::makeActions() {
    repay_ = new KitButton(u"member-loan-repay"_s, u"Кредитийн төлбөр авах"_s);
    writeOff_ = new KitButton(u"member-loan-write-off"_s, u"Тэглэх"_s, KitButtonTone::secondary);
    auto* buttons = row();
    buttons->gap(12).add(repay_).add(writeOff_).stretch();
    return holder(buttons);
}

QWidget* MemberCredit::makeConfirm() {
    prompt_ = paragraph({}, {.size = 15, .weight = TextWeight::heavy});
    prompt_->setObjectName(u"member-loan-prompt"_s);
    reason_ = new KitTextField(u"member-loan-reason"_s, {.label = u"Шалтгаан"_s});
    // Each keystroke may give the confirm button its work or take it away, since that depends on
    // the reason.
    connect(reason_, &KitTextField::textEdited, this, [this] { refreshConfirm(); });
    auto* cancel = new KitButton(u"member-loan-cancel"_s, u"Болих"_s, KitButtonTone::secondary);
    // An empty optional closes the panel, while ask(Wish()), a wish without an entry, opens it for
    // the whole debt.
    cancel->whenPressed([this] { ask({}); });
    confirm_ = new KitButton(u"member-loan-confirm"_s, u"Тэглэх"_s, KitButtonTone::danger);
    auto* buttons = row();
    buttons->gap(12).stretch().add(cancel).add(confirm_);
    auto* card = new KitCard;
    column(card)->insets(16).gap(12).add(prompt_).add(reason_).add(buttons);
    return card;
}

// The amount column gives a number beside its text, so that its total can be added up and written
// in the same style as the rows. The sum travels as a double, which is exact for whole numbers up
// to 2^53, and is turned back into qint64 for its text.
std::vector<ListColumn> MemberCredit::columns() {
    return {{.key = u"type"_s,
             .label = u"Төрөл"_s,
             .cell = [](const LoanEntry& entry) { return TextCell{typeLabel(entry)}; }},
            {.key = u"amount"_s,
             .label = u"Дүн"_s,
             .cell = [](const LoanEntry& entry) { return TextCell{changeText(entry.amount)}; },
             .number = [](const LoanEntry& entry) { return std::optional<double>(entry.amount.value); },
             .totalText = [](double sum) { return changeText(Tugriks(qint64(sum))); }},
            ListColumn::money({.key = u"after"_s, .label = u"Үлдэгдэл"_s},
                              [](const LoanEntry& entry) { return entry.balanceAfter; }),
            {.key = u"reverse"_s,
             .label = {},
             .action =
                 [this](const LoanEntry& entry) {
                     // canReverse() looks at the open wish and the person signed in as well as at
                     // the entry, so the answer for the same row changes over time.
                     return std::optional(CellAction{.key = u"member-loan-reverse-"_s + entry.id,
                                                     .label = u"Буцаах"_s,
                                                     .enabled = canReverse(entry)});
                 },
             .onAction = [this](const LoanEntry& entry) { ask(Wish{entry}); }},
            ListColumn::date([](const LoanEntry& entry) { return std::optional(entry.occurredAt); },
                             u"Огноо"_s, u"at"_s),
            ListColumn::text({.key = u"reason"_s, .label = u"Шалтгаан"_s}, &LoanEntry::reason),
            ListColumn::text({.key = u"receipt"_s, .label = u"Баримт"_s, .isNamed = true},
                             &LoanEntry::saleNumber),
            ListColumn::text({.key = u"method"_s, .label = u"Хэлбэр"_s}, &LoanEntry::methodName),
            ListColumn::text({.key = u"who"_s, .label = u"Хэн"_s}, &LoanEntry::actorLabel)};
}

DataTableView* MemberCredit::makeHistory() {
    auto* table = new DataTableView(u"member-loan-history"_s, columns(),
                                    [](const LoanEntry& entry) { return entry.id; });
    // Two lines for each have room for all that is asked about a debt.
    table->offerTotals();
    table->setNarrow(true);
    return table;
}

bool MemberCredit::canReverse(const LoanEntry& entry) const {
    // A reversal may name what it took back by the entry's id or by the id of its operation. With
    // reversedEntryId "op7", it closes the entry whose operationId is "op7", even if that entry's
    // own id is different.
    const bool isReversed = std::ranges::any_of(statement_, [&](const LoanEntry& other) {
        return other.reversedEntryId &&
               (*other.reversedEntryId == entry.id || *other.reversedEntryId == entry.operationId);
    });
    // One wish at a time: while the panel is open, no other entry can be picked. A reversal can't
    // itself be taken back.
    return ownerRefusal().isEmpty() && !wish_ && entry.type != LoanEntryType::reversal && !isReversed;
}

// Kept in flows_, the last member, which is destroyed before the fields written here.
Task<> MemberCredit::readStatement() {
    statement_ = co_await desk_.members.credit().statement(memberId_);
    // Set after the wait, so an empty list now means no entries rather than still reading.
    isRead_ = true;
    refresh();
}

void MemberCredit::refresh() {
    const auto member = desk_.members.credit().member(memberId_);
    // An unknown member is shown with the terms of an empty profile.
    const MemberProfile terms = member.value_or(MemberProfile());
    summary_->setFacts({{u"Үлдэгдэл"_s, formatMoney(debt())},
                        {u"Кредитийн хязгаар"_s, creditLimitText(terms.loanEnabled, terms.creditLimit)}});
    refreshActions();
    refreshConfirm();
    history_->setRows(statement_);
    setShown(history_, !statement_.empty());
    empty_->setText(isRead_ ? u"Кредитийн гүйлгээ алга."_s : u"Уншиж байна…"_s);
    setShown(empty_, statement_.empty());
}

void MemberCredit::refreshActions() {
    // Zero and a balance below zero both hide the buttons.
    const bool owes = debt() >= Tugriks(1);
    const QString refusal = ownerRefusal();
    setShown(actions_, owes);
    // Taking money is held back while the panel is open, as the debt named in its prompt would
    // change. ask() refreshes after setting wish_, which brings the work back.
    repay_->whenPressed(wish_ ? Work() : Work([this] { return repay(); }));
    writeOff_->whenPressed(wish_ || !refusal.isEmpty() ? Work() : Work([this] { ask(Wish()); }));
    notice_->setText(refusal);
    // The refusal appears just where there is something it bars: a debt to write off or an entry
    // to take back.
    setShown(notice_, !refusal.isEmpty() && (owes || !statement_.empty()));
}

void MemberCredit::refreshConfirm() {
    setShown(confirmPanel_, wish_.has_value());
    if (!wish_) return;
    const auto& entry = wish_->entry;
    // Read at each refresh, so the prompt follows the debt if it changes while the panel is open.
    QString prompt = u"Тэглэх: "_s + formatMoney(debt());
    if (entry) {
        prompt = u"Энэ бичилтийг буцаах: %1 · %2 · %3"_s.arg(typeLabel(*entry), changeText(entry->amount),
                                                             formatSlashDateTime(entry->occurredAt));
    }
    prompt_->setText(prompt);
    confirm_->setLabel({entry ? u"Буцаах"_s : u"Тэглэх"_s});
    // Spaces alone don't count as a reason.
    confirm_->whenPressed(reason_->text().trimmed().isEmpty() ? Work() : Work([this] { confirm(); }));
}

void MemberCredit::ask(std::optional<Wish> wish) {
    // A reason belongs to one wish, so neither the next wish nor a closed panel keeps it.
    reason_->setText({});
    // Taking an entry back subtracts its amount. With 3 000 ₮ owed, an entry of 5 000 ₮ would
    // leave -2 000 ₮, so it is turned down before a reason is asked for. An amount below zero
    // passes for any debt of zero or more.
    if (wish && wish->entry && debt() < wish->entry->amount) {
        showNotice(this, textOf(LoanFailure::wouldGoNegative, {}), {.isError = true});
        wish.reset();
    }
    wish_ = std::move(wish);
    refresh();
    if (!wish_) return;
    reason_->setFocus(Qt::OtherFocusReason);
    // After the panel has got its place.
    const auto reveal = [this] {
        revealInScrollArea(confirmPanel_, {{}, lookOf(confirmPanel_).units(QSizeF(confirmPanel_->size()))});
    };
    // Queued, so it runs from the event loop after this call has returned. With this as its
    // context, it is dropped if the widget is destroyed first.
    QMetaObject::invokeMethod(this, reveal, Qt::QueuedConnection);
}

// Needs wish_ to be set. The confirm button gets this work from refreshConfirm() while a wish is
// open, and its panel is hidden otherwise.
void MemberCredit::confirm() {
    CreditLedger& credit = desk_.members.credit();
    const std::optional<LoanFailure> failure = wish_->entry ? credit.reverse(*wish_->entry, reason_->text())
                                                            : credit.writeOff(memberId_, reason_->text());
    // Leaves the panel open with its wish and reason, so the same thing can be tried again.
    if (failure) return showNotice(this, textOf(*failure, ownerRefusal()), {.isError = true});
    // Has to be asked before ask({}) below, which clears the wish and its entry.
    if (wish_->entry && isCashElsewhere(*wish_->entry)) {
        showNotice(this,
                   u"Энэ мөнгийг өөр касс авсан. Тэр касс дээр «Мөнгө гаргах»-аар бүртгэнэ үү: "
                   "эс бөгөөс орой дутна."_s);
    }
    ask({});
}

// The till that took it doesn't hear of its being taken back, and goes on expecting it in its drawer.
bool MemberCredit::isCashElsewhere(const LoanEntry& entry) const {
    const std::vector<PaymentMethod>& methods = *desk_.host.answer(PaymentMethodsQuery{});
    // A method missing from the list counts as not being cash.
    const auto method = std::ranges::find(methods, entry.methodId.value_or(QString()), &PaymentMethod::id);
    // Held in a variable because the two iterators compared below must come from one container. An
    // entry counts as taken here when one of these has the entry's operationId as its id.
    const auto own = desk_.members.credit().entriesOf(memberId_);
    return entry.type == LoanEntryType::repayment && method != methods.end() &&
           method->kind == PaymentKind::cash &&
           std::ranges::find(own, entry.operationId, &LoanEntry::id) == own.end();
}

Task<> MemberCredit::repay() {
    const auto member = desk_.members.credit().member(memberId_);
    // Looked up at the press, so the window gets the member as they are now; if they are gone,
    // nothing opens.
    if (!member) co_return;
    if (co_await takeRepayment(this, desk_, *member)) showNotice(this, u"Төлбөр бүртгэгдлээ."_s);
}

}  // namespace zeq
