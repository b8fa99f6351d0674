/*
 * Shows the audit log as a list that can be searched and filtered, with a view of a single entry.
 * Reading starts when the page is shown; changes of the log or of the signed-in staff lead to
 * refresh(), which sets the refusal, the notice and the rows anew from the present state. After a
 * failed reading an alarm tries again every 30 seconds while the page is visible.
 */
#include "app/reports/ui/audit_page.h"

#include "app/core/day_text.h"
#include "app/core/dots.h"
#include "app/core/literals.h"
#include "app/core/usual_texts.h"
#include "app/kit/cards/message_banner.h"
#include "app/kit/marks/label.h"
#include "app/kit/rows/fact_list.h"

namespace zeq {

namespace {

/// An entry as it stands, for ever.
class AuditEntryView : public QWidget {
  public:
    AuditEntryView()
        : title_(paragraph({}, {.size = 18, .weight = TextWeight::heavy})),
          facts_(new FactList(u"audit-value"_s)) {
        column(this)
            ->gap(12)
            .add(title_)
            .add(paragraph(u"Энэ мөр өөрчлөгдөхгүй: бүртгэлд зөвхөн нэмэгдэнэ."_s,
                           {.size = 13, .colour = &AppColors::mutedText}))
            .add(facts_)
            .stretch();
    }
    // Fills the same widgets for whichever entry is chosen, and names the view after its id. It
    // hides QWidget::show(), so a call without an entry has to name the base class.
    void show(const AuditEntry& entry) {
        setObjectName(u"audit-detail-"_s + entry.id);
        title_->setText(auditActionText(entry));
        std::vector<FactRow> facts{{u"Цаг"_s, formatSlashDateTime(entry.time)},
                                   {u"Хэн"_s, entry.actor},
                                   {u"Төрөл"_s, labelOf(entry.actorKind)},
                                   {u"Үр дүн"_s, labelOf(entry.outcome)},
                                   {u"Үйлдлийн код"_s, entry.action}};
        // The entry's own details follow the five fixed facts, in the order they are kept in.
        for (const auto& [label, value] : entry.details)
            facts.push_back({label, value});
        facts_->setFacts(facts);
    }

  private:
    Label* title_;
    FactList* facts_;
};

/// Filters by the values of an enumeration.
template <class Enum>
ListColumn enumColumn(const QString& key, const QString& label, Enum AuditEntry::*member,
                      RowFunction<TextCell> cell) {
    ListColumn column{.key = key, .label = label, .cell = std::move(cell), .filter = FilterKind::list};
    column.options = nameOptions<Enum>();
    // The filter goes by the value's wire text and not by what the cell shows: the column of
    // actors shows a name but is filtered by the actor's kind. The options have to use the same
    // texts, or nothing would match.
    column.values = [member](const AuditEntry& entry) { return QStringList{wireText(entry.*member)}; };
    return column;
}

/// Long texts leave it no room; what went wrong then shows by the colour of its text.
ListColumn outcomeColumn() {
    ListColumn column =
        enumColumn(u"outcome"_s, u"Үр дүн"_s, &AuditEntry::outcome, [](const AuditEntry& entry) {
            const bool isGood = entry.outcome == AuditOutcome::succeeded;
            return badgeCell(labelOf(entry.outcome), isGood ? Tone::good : Tone::problem);
        });
    column.giveWay = 1;
    return column;
}

// Each outcome other than success gets the tone of a problem, as in the badge of outcomeColumn.
TextCell actionCell(const AuditEntry& entry) {
    const bool isGood = entry.outcome == AuditOutcome::succeeded;
    return toneTextCell(auditActionText(entry), isGood ? Tone::none : Tone::problem);
}

// Without a default, so that compilers can warn of a new problem that has no text here. `failed`
// leaves the switch for the general text below it.
QString problemText(AuditProblem problem) {
    switch (problem) {
        case AuditProblem::none:
            return {};
        case AuditProblem::signInEnded:
            return signInEndedText;
        case AuditProblem::signInNeeded:
            return u"Үйлдлийн түүхийг харахад эзэмшигч имэйлээр нэвтэрнэ."_s;
        case AuditProblem::failed:
            break;
    }
    return u"Үйлдлийн түүхийг сервер уншуулсангүй. Сервертэй холбогдоогүй эсвэл зөвшөөрөгдөөгүй."_s;
}

}  // namespace

// makeList() hands notice_ to the list, so the banner has to exist before the list is made.
AuditLogPage::AuditLogPage(AuditLog& log, const Host& host, QWidget* parent)
    : QWidget(parent),
      log_(log),
      host_(host),
      notice_(new KitMessageBanner(u"audit-notice"_s)),
      refusal_(new KitMessageBanner(u"audit-refusal"_s)),
      list_(new RecordListPage(makeList())),
      refresh_(this, [this] { refresh(); }) {
    // The refusal stands outside of the list, as it has to be seen while the list is hidden.
    column(this)->add(refusal_).add(list_, 1);
    refresh_.watch(log.list());
    refresh_.watch(host.answer(SignedInStaffQuery{}));
    // Fills the page with what is known now, without waiting for the first change.
    refresh();
}

// Reads anew each time the page is shown. This also picks up again what retry() gave up while it
// was hidden.
void AuditLogPage::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    log_.startReading();
}

RecordList AuditLogPage::makeList() {
    RecordList list{
        .name = u"audit"_s,
        .columns = {ListColumn::date([](const AuditEntry& entry) { return std::optional(entry.time); },
                                     u"Цаг"_s, u"time"_s),
                    enumColumn(u"actor"_s, u"Хэн"_s, &AuditEntry::actorKind,
                               [](const AuditEntry& entry) { return toneTextCell(entry.actor); }),
                    {.key = u"action"_s, .label = u"Үйлдэл"_s, .cell = actionCell},
                    outcomeColumn()},
        .rowKey = [](const AuditEntry& entry) { return entry.id; },
        .searchTexts =
            [](const AuditEntry& entry) {
                // The time is searched as the text that formatSlashDateTime makes of it, so a part
                // of a date finds its entries.
                return QStringList{entry.actor, auditActionText(entry), labelOf(entry.outcome),
                                   formatSlashDateTime(entry.time)};
            },
        .emptyText = u"Бүртгэгдсэн үйлдэл алга."_s,
        .emptyIcon = KitIconName::activityLog,
        .intro =
            u"Тохиргооны өөрчлөлт, эзэмшигчийн үйлдэл болон татгалзсан оролдлого. Хамгийн сүүлийнх нь дээрээ."_s,
        .notice = notice_};
    list.view = [](ScreenLayout) {
        auto* view = new AuditEntryView;
        // The function keeps a plain pointer to the view, so it must not be called once the widget
        // is gone.
        return RecordView{view, [view](const AuditEntry& entry) { view->show(entry); }};
    };
    list.viewWindow = [](const AuditEntry& entry) {
        return PanelWindow{.key = u"audit-inspector"_s,
                           .head = {.title = auditActionLabel(entry.action),
                                    .icon = KitIconName::activityLog,
                                    .subtitle = withDots({formatSlashDateTime(entry.time), entry.actor}),
                                    .closeKey = u"audit-close"_s}};
    };
    return list;
}

// Can run at any time and as often as needed, since it sets everything from the present state. The
// alarm is the exception: one that is set is left alone, or frequent refreshes would keep putting
// the next try off. Any state but `failed` cancels it.
void AuditLogPage::refresh() {
    const QString refusal = permissionRefusal(host_, Permission::auditRead).value_or(QString());
    refusal_->setText(refusal, Tone::problem);
    // Without a refusal the text is empty and the list is shown; otherwise the refusal stands
    // alone.
    setShown(list_, refusal.isEmpty());
    const AuditList& list = *log_.list();
    const bool asksForSignIn =
        list.problem == AuditProblem::signInNeeded || list.problem == AuditProblem::signInEnded;
    const QString scope = u"Зөвхөн үйл ажиллагааны бүртгэл. Тохиргооны өөрчлөлтийг эзэмшигч үзнэ."_s;
    // The object's name tells a request to sign in from a remark on the scope, though both use the
    // same banner.
    notice_->setObjectName(asksForSignIn ? u"audit-sign-in"_s : u"audit-scope-reason"_s);
    QStringList notes;
    if (list.isOperational) notes << scope;
    if (list.since)
        notes << u"%1 өдрөөс өмнөх түүх бүрэн биш."_s.arg(formatSlashDate(businessDay(*list.since)));
    // A problem takes the place of the notes. A needed sign-in is told in a plain tone, as it
    // isn't a failure.
    notice_->setText(list.problem == AuditProblem::none ? notes.join(u' ') : problemText(list.problem),
                     list.problem == AuditProblem::failed ? Tone::problem : Tone::plain);
    // The rows are set whatever the problem, so entries that the log still has stay on view
    // beneath the notice.
    list_->setRows(RowList(list.entries));
    // The line comes back.
    if (list.problem != AuditProblem::failed)
        again_.cancel();
    else if (!again_.isSet())
        again_.set(30s, [this] { retry(); });
}

void AuditLogPage::retry() {
    // A hidden page lets the tries end, as no new alarm is set; showEvent starts reading again.
    if (!isVisible()) return;
    log_.startReading();
    // Set here as well, so that the tries go on even if another failure changes nothing in the
    // list and brings no refresh. A reading that succeeds cancels it in refresh().
    again_.set(30s, [this] { retry(); });
}

}  // namespace zeq
