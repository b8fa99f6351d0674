#include "app/members/ui/member_points.h"

#include <algorithm>

#include "app/core/text.h"
#include "app/core/usual_texts.h"
#include "app/kit/cards/message_banner.h"
#include "app/kit/choices/segmented_choice.h"
#include "app/kit/fields/amount_field.h"
#include "app/kit/fields/select_field.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/rows/fact_list.h"
#include "app/kit/tables/data_table_view.h"

namespace zeq {

namespace {

const QString tooMany = u"Үлдэгдлээс их хасах боломжгүй."_s;

QString thresholdText(qint64 threshold) {
    return groupedDigits(threshold) + u" онооноос их залруулгыг эзэмшигч хийнэ."_s;
}

}  // namespace

MemberPoints::MemberPoints(const MembersDesk& desk, const QString& memberId)
    : InspectorSection(u"Оноо"_s),
      desk_(desk),
      memberId_(memberId),
      balance_(new FactList(u"member-points"_s)),
      adjust_(new KitButton(u"member-points-adjust"_s, u"Онооны залруулга"_s, KitButtonTone::secondary)),
      form_(makeForm()),
      history_(new DataTableView(u"member-points-history"_s, columns(),
                                 [](const PointsEntry& entry) { return QString::number(entry.number); })),
      refresh_(this, [this] { refresh(); }) {
    adjust_->whenPressed([this] { openForm(true); });
    // Two lines for each have room for all that is asked about points.
    history_->offerTotals();
    history_->setNarrow(true);
    add(balance_).add(holder(&row()->add(adjust_).stretch())).add(form_).add(history_);
    refresh_.watch(desk.members.points().balances());
    refresh_.watch(desk.members.points().program());
    refresh_.watch(desk.signedIn());
    refresh();
}

QWidget* MemberPoints::makeForm() {
    notice_ = new KitMessageBanner(u"member-points-notice"_s);
    way_ = new KitSegmentedChoice(u"member-points-way"_s);
    way_->setOptions({{u"member-points-add"_s, u"Нэмэх"_s}, {u"member-points-deduct"_s, u"Хасах"_s}});
    way_->whenChosen([this](int place) {
        direction_ = place == 0 ? 1 : -1;
        refresh_.ask();
    });
    points_ = new AmountField(u"member-points-amount"_s, {.label = u"Оноо"_s});
    connect(points_, &AmountField::amountEdited, this, [this] { refresh_.ask(); });
    reasons_ = new KitDropdownField(u"member-points-reason"_s, {.label = u"Залруулгын шалтгаан"_s});
    reasons_->whenChosen([this](int place) {
        reason_ = place;
        refresh_.ask();
    });
    note_ = new KitTextField(u"member-points-note"_s, {.label = u"Тэмдэглэл"_s});
    connect(note_, &KitTextField::textEdited, this, [this] { refresh_.ask(); });
    auto* cancel = new KitButton(u"member-points-cancel"_s, u"Болих"_s, KitButtonTone::secondary);
    cancel->whenPressed([this] { openForm(false); });
    record_ = new KitButton(u"member-points-record"_s, u"Бүртгэх"_s);
    auto* card = new KitCard;
    column(card)
        ->insets(16)
        .gap(12)
        .add(notice_)
        .add(way_, 0, Qt::AlignLeft)
        .add(new KitFieldRow({points_, reasons_}))
        .add(note_)
        .add(&row()->gap(12).stretch().add(cancel).add(record_));
    return card;
}

std::vector<ListColumn> MemberPoints::columns() {
    return {{.key = u"kind"_s,
             .label = u"Төрөл"_s,
             .cell = [](const PointsEntry& entry) { return TextCell{labelOf(entry.kind)}; }},
            {.key = u"delta"_s,
             .label = u"Оноо"_s,
             .cell = [](const PointsEntry& entry) { return TextCell{signedPoints(entry.points)}; },
             .number = [](const PointsEntry& entry) { return std::optional<double>(entry.points); },
             .totalText = [](double sum) { return signedPoints(qint64(sum)); }},
            {.key = u"reverse"_s,
             .label = {},
             .action =
                 [this](const PointsEntry& entry) {
                     return std::optional(CellAction{.key = u"member-points-reverse-%1"_s.arg(entry.number),
                                                     .label = u"Буцаах"_s,
                                                     .enabled = canReverse(entry)});
                 },
             .onAction =
                 [this](const PointsEntry& entry) {
                     if (const auto failure = desk_.members.points().reverse(entry.number)) show(*failure);
                 }},
            ListColumn::date([](const PointsEntry& entry) { return std::optional(entry.createdAt); },
                             u"Огноо"_s, u"at"_s),
            ListColumn::text({.key = u"reason"_s, .label = u"Шалтгаан"_s}, &PointsEntry::reason),
            ListColumn::text({.key = u"receipt"_s, .label = u"Баримт"_s, .isNamed = true},
                             &PointsEntry::reference),
            ListColumn::text({.key = u"who"_s, .label = u"Хэн"_s}, &PointsEntry::actorLabel),
            ListColumn::text({.key = u"note"_s, .label = u"Тэмдэглэл"_s}, &PointsEntry::note)};
}

bool MemberPoints::canReverse(const PointsEntry& entry) const {
    return entry.kind != PointsEntryKind::reversal &&
           std::ranges::none_of(
               entries_, [&](const PointsEntry& other) { return other.reversedNumber == entry.number; });
}

void MemberPoints::openForm(bool isOpen) {
    isOpen_ = isOpen;
    direction_ = 0;
    reason_ = -1;
    points_->setAmount({});
    note_->setText({});
    refresh();
    if (!isOpen) return;
    points_->setFocus();
    // After the form has got its place.
    QMetaObject::invokeMethod(
        this, [this] { revealInScrollArea(record_, record_->box()); }, Qt::QueuedConnection);
}

void MemberPoints::refresh() {
    const PointsLedger& ledger = desk_.members.points();
    const LoyaltyProgram& program = *ledger.program();
    const qint64 balance = ledger.balanceOf(memberId_), typed = points_->amount().value;
    entries_ = ledger.entriesOf(memberId_);
    balance_->setFacts({{u"Үлдэгдэл"_s, groupedDigits(balance) + u" оноо"_s}});
    adjust_->setEnabled(!isOpen_);
    setShown(form_, isOpen_);
    unsaved_.set(isOpen_ && (direction_ != 0 || reason_ >= 0 || typed > 0 || !note_->text().isEmpty()));
    history_->setRows(entries_);
    setShown(history_, !entries_.empty());
    if (!isOpen_) return;
    const auto& person = *desk_.signedIn();
    const bool needsOwner = typed > program.ownerThreshold && !(person && person->isOwner());
    notice_->setText(needsOwner ? thresholdText(program.ownerThreshold) : QString(), Tone::plain);
    way_->setSelected(direction_ == 0 ? -1 : direction_ > 0 ? 0 : 1);
    std::vector<PopupRow> reasons;
    for (const QString& reason : program.adjustmentReasons)
        reasons.push_back({.key = u"member-points-reason-%1"_s.arg(reasons.size()), .text = reason});
    reasons_->setOptions(std::move(reasons));
    reasons_->setSelected(reason_);
    const bool isTooMany = direction_ < 0 && typed > balance;
    points_->setError(isTooMany ? tooMany : QString());
    const bool isReady = direction_ != 0 && reason_ >= 0 && typed > 0 && !isTooMany;
    record_->whenPressed(isReady ? Work([this] { record(); }) : Work());
}

void MemberPoints::record() {
    PointsLedger& ledger = desk_.members.points();
    const auto failure = ledger.adjust(memberId_, points_->amount().value * direction_, note_->text(),
                                       ledger.program()->adjustmentReasons.value(reason_));
    if (failure) return show(*failure);
    openForm(false);
}

void MemberPoints::show(LoyaltyFailure failure) {
    const QString text = failure == LoyaltyFailure::ownerRequired
                             ? thresholdText(desk_.members.points().program()->ownerThreshold)
                         : failure == LoyaltyFailure::insufficientPoints ? tooMany
                                                                         : notSavedText;
    showNotice(this, text, {.isError = true});
}

}  // namespace zeq
