/*
 * Opens a panel in which a member is found by phone number or name, and answers with the member's
 * id. Each edit searches the list taken when the panel opened; a whole phone number that isn't in
 * it is also asked of the server, whose answer comes in later through takeAnswer(). Both paths end
 * in refresh(), which fills the rows and decides which one Enter takes. A pressed row or a
 * finished registration gives the answer.
 */
#include "app/checkout/ui/member_picker.h"

#include <QKeyEvent>

#include "app/core/text.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/number_pad.h"
#include "app/kit/fields/search_field.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/panel_window.h"
#include "app/kit/rows/row_tile.h"
#include "app/members/loyalty.h"
#include "app/members/member_lookup.h"
#include "app/sale/member_search.h"
#include "app/sale/sale_texts.h"
#include "app/server/staff_access.h"

namespace zeq {

namespace {

/// Nobody has patience for more, and the next letter shortens the list.
constexpr int mostShown = 30;

class MemberSearch : public QWidget {
  public:
    MemberSearch(Host& host, Answer<QString> answer);

  protected:
    bool eventFilter(QObject* object, QEvent* event) override;

  private:
    // The pointers lead into members_ or foundThere_, so they hold only until takeAnswer() next
    // clears the latter. Use them at once and don't store them.
    std::vector<const MemberProfile*> found() const;
    void askServer();
    void takeAnswer();
    QString standingOf(const MemberProfile& member) const;
    void refresh();
    void mark(int place);
    Task<> registerNew();

    Host& host_;
    // A copy from the opening of the panel; it doesn't follow later changes, which is why
    // takeAnswer() reads the list afresh.
    Members members_;
    std::map<QString, Tugriks> debts_;
    std::map<QString, qint64> points_;
    Answer<QString> answer_;
    /// Another till may have registered somebody, or corrected a number, since the list was read.
    PhoneSearch atServer_;
    std::vector<MemberProfile> foundThere_;
    KitSearchField* search_;
    Label* nobody_;
    KitButton* new_;
    std::vector<RowTile*> rows_;
    // How many of rows_ are in use. The vector itself never shrinks, so its size is no bound for
    // the arrows.
    int shown_ = 0;
    /// The row that Enter takes; -1: none, as several people may be meant.
    int marked_ = -1;
};

MemberSearch::MemberSearch(Host& host, Answer<QString> answer)
    : host_(host),
      members_(*host.answer(MembersQuery{})),
      debts_(host.answer(MemberDebtsQuery{})),
      points_(host.answer(PointsBalancesQuery{})),
      answer_(std::move(answer)),
      atServer_(host),
      search_(new KitSearchField(u"payment-member-search"_s, u"Утас эсвэл нэр"_s)),
      nobody_(noteText(u"Тохирох гишүүн алга."_s, u"payment-member-nomatch"_s)),
      new_(new KitButton(u"payment-member-new"_s, u"Шинэ гишүүн"_s, KitButtonTone::tonal)) {
    new_->setIcon(KitIconName::plus);
    // A refusal blocks the button with its reason; with the permission, the text is empty.
    new_->setBlocked(permissionRefusal(host, Permission::customersWrite).value_or(QString()));
    new_->whenPressed([this] { return registerNew(); });
    search_->setAutofocus(true);
    addNumberPad(search_, {.title = u"Утас"_s, .keepsZeros = true});
    // Below for the shadow of the last row.
    column(this)->insets(0, 0, 0, 10).gap(8).add(search_).space(4).add(nobody_).add(new_);
    connect(search_, &KitTextField::textEdited, this, [this] {
        askServer();
        refresh();
    });
    atServer_.state().watch(this, [this] { takeAnswer(); });
    // The server's answer may arrive before the members that it names are in the list.
    // takeAnswer() skips those, so it has to run again when the list changes.
    host.answer(MembersQuery{}).watch(this, [this] {
        if (!atServer_.state()->members.empty()) takeAnswer();
    });
    connect(search_, &KitTextField::submitted, this, [this] {
        if (marked_ >= 0) rows_[size_t(marked_)]->press();
    });
    // The arrows reach the inner input first, so the filter sits there and not on this widget.
    search_->input()->installEventFilter(this);
    refresh();
}

// Nobody is listed before something is typed: customers stand in front of the till, too.
std::vector<const MemberProfile*> MemberSearch::found() const {
    if (search_->text().trimmed().isEmpty()) return {};
    auto found = findMembers(members_, search_->text());
    // The server's finds count only when the own list has no match, so nobody appears twice.
    if (!found.empty()) return found;
    for (const MemberProfile& member : foundThere_)
        found.push_back(&member);
    return found;
}

// Only for a whole number, which one question settles.
void MemberSearch::askServer() {
    static const QRegularExpression number(u"[+0-9 -]*"_s);
    constexpr int digitsOfNumber = 8;
    const QString typed = search_->text().trimmed();
    // "9911-2233" passes, with its eight digits and a hyphen; "9911" is too short, and a name
    // fails the pattern.
    const bool isWhole = matchesWhole(number, typed) && phoneDigits(typed).size() >= digitsOfNumber;
    // Called on every edit, also with nothing to ask: then an empty text goes in place of the
    // number.
    atServer_.search(isWhole && findMembers(members_, typed).empty() ? typed : QString());
}

void MemberSearch::takeAnswer() {
    // Built from nothing each time, because two watchers lead here and would otherwise add the
    // same people twice.
    foundThere_.clear();
    // Somebody new comes into the list by having been asked for.
    const Members members = *host_.answer(MembersQuery{});
    for (const FoundMember& each : atServer_.state()->members) {
        auto member = members.find(each.id);
        if (!member) continue;
        // The server's number replaces the listed one, but only in this copy.
        member->phone = each.phone;
        foundThere_.push_back(*std::move(member));
    }
    refresh();
}

// What he owes goes before what he has.
QString MemberSearch::standingOf(const MemberProfile& member) const {
    const auto debt = debts_.find(member.id);
    const auto points = points_.find(member.id);
    const bool owes = debt != debts_.end() && debt->second > Tugriks();
    // Someone with 300 points and a debt of 5 000 gets the debt shown. Without an entry in
    // points_, the tag below is used.
    if (!owes && member.pointsEnabled && points != points_.end())
        return groupedDigits(points->second) + u" оноо"_s;
    const QString tag = memberTag(member, owes ? debt->second : Tugriks());
    // memberTag() falls back to the phone number, which the row already has as its subtitle.
    return tag == member.phone ? QString() : tag;
}

Task<> MemberSearch::registerNew() {
    static const QRegularExpression notDigits(u"[^0-9]"_s);
    // Only the digits go along: "9911-2233" becomes "99112233", and a typed name leaves the number
    // empty.
    RegisterMemberCommand command{{}, this, search_->text().remove(notDigits)};
    const auto id = co_await host_.carryOut(std::move(command));
    // Without an id nothing is answered, so the panel stays open with what was typed.
    if (id) answer_(QString(*id));
}

void MemberSearch::refresh() {
    auto found = this->found();
    const bool isNobody = found.empty() && !search_->text().trimmed().isEmpty();
    setShown(nobody_, isNobody);
    setShown(new_, isNobody);
    const bool isOnly = found.size() == 1;
    found.resize(std::min(found.size(), size_t(mostShown)));
    // Rows are made as they are needed and then reused. 45 matches are cut to 30, so there are
    // never more than that.
    while (rows_.size() < found.size()) {
        rows_.push_back(new RowTile({}, rowStyles::list, {}));
        // The cast relies on the constructor having laid this widget out with column().
        static_cast<Box*>(layout())->add(rows_.back());
    }
    for (size_t i = 0; i < rows_.size(); ++i) {
        setShown(rows_[i], i < found.size());
        if (i >= found.size()) continue;
        const MemberProfile& member = *found[i];
        rows_[i]->setObjectName(u"payment-member-"_s + member.id);
        rows_[i]->setContent({.title = member.name,
                              .subtitle = member.phone,
                              .mark = {.name = member.name},
                              .value = standingOf(member),
                              .hint = screenLayoutOf(this) == ScreenLayout::tall ? QString() : u"Enter"_s});
        // The id is copied, since the row will show another member after the next edit and `found`
        // ends with this call.
        rows_[i]->whenPressed([answer = answer_, id = member.id] { answer(id); });
    }
    shown_ = int(found.size());
    // A single match can be taken with Enter at once. Each refresh also drops a mark that was set
    // with the arrows.
    mark(isOnly ? 0 : -1);
}

// The panel around the people would take the arrows, and scroll.
bool MemberSearch::eventFilter(QObject* object, QEvent* event) {
    const int key = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent*>(event)->key() : 0;
    if (key != Qt::Key_Up && key != Qt::Key_Down) return QWidget::eventFilter(object, event);
    // From no mark (-1), Down gives 0, and Up gives -2, which is clamped to 0 as well. At either
    // end the mark stays put.
    if (shown_ > 0) mark(std::clamp(marked_ + (key == Qt::Key_Down ? 1 : -1), 0, shown_ - 1));
    // Swallowed even when no row is shown, so that the panel doesn't scroll.
    return true;
}

void MemberSearch::mark(int place) {
    marked_ = place;
    // Goes through hidden rows too, so no old highlight returns with a reused row; -1 matches none
    // and clears them all.
    for (int i = 0; i < int(rows_.size()); ++i)
        rows_[size_t(i)]->setHighlighted(i == place);
    if (place < 0) return;
    const RowTile* row = rows_[size_t(place)];
    revealInScrollArea(row, {{}, row->look().units(QSizeF(row->size()))});
}

}  // namespace

QString memberTag(const MemberProfile& member, Tugriks debt) {
    if (debt > Tugriks()) return debtText(debt);
    return member.loanEnabled ? u"Кредиттэй"_s : member.phone;
}

Task<std::optional<QString>> findMember(const QWidget* from, Host& host) {
    const PanelWindow window{.key = u"payment-member-find"_s,
                             .head = {.title = u"Гишүүн сонгох"_s, .icon = KitIconName::person},
                             .width = 520};
    const auto build = [&](const Answer<QString>& answer) {
        // The host is held by reference for as long as the panel is open, so it must outlive the
        // wait below.
        return KitPanelWindow::Content{new MemberSearch(host, answer)};
    };
    co_return co_await showPanelWindow<QString>(from, window, build);
}

}  // namespace zeq
