/*
 * Lists the members that match a search and makes the chosen one the current order's member. The
 * focus stays in the search field, while the arrow keys move the current row and Enter takes it.
 * refresh rebuilds the rows and shown_ together, after each change of the text and when the
 * watched members change. A row's place is therefore the index of its id in shown_.
 */
#include "app/sale/ui/member_picker.h"

#include <QKeyEvent>

#include "app/core/text.h"
#include "app/kit/fields/search_field.h"
#include "app/kit/label.h"
#include "app/kit/panel_window.h"
#include "app/kit/popup_list.h"
#include "app/kit/scroll_box.h"
#include "app/kit/stage.h"
#include "app/members/loyalty.h"
#include "app/sale/member_search.h"
#include "app/sale/order_edits.h"
#include "app/sale/sale.h"
#include "app/sale/sale_texts.h"

namespace zeq {

namespace {

/// More than anybody looks through: another letter finds the right one.
constexpr size_t mostShown = 100;

}  // namespace

MemberPicker::MemberPicker(const Host& host, std::function<void(const QString&)> chosen)
    : host_(host),
      chosen_(std::move(chosen)),
      search_(new KitSearchField(u"sell-member-search"_s, u"Утас эсвэл нэр"_s)),
      rows_(new PopupList(u"sell-member-list"_s)),
      list_(new ScrollBox(rows_)),
      empty_(paragraph(u"Хайлтад тохирох бүртгэл олдсонгүй."_s,
                       {.size = 15, .colour = &SurfaceTheme::inkMuted}, Qt::AlignHCenter)),
      refresh_(this, [this] { refresh(); }) {
    column(this)->gap(12).add(search_).add(empty_).add(list_, 1);
    rows_->setLedFromOutside(true);
    // Passes a copy of the id, as shown_ may be rebuilt while chosen_ runs.
    rows_->whenChosen([this](int place) { chosen_(QString(shown_[size_t(place)])); });
    search_->setAutofocus(true);
    connect(search_->input(), &QLineEdit::textChanged, this, &MemberPicker::refresh);
    // The first row is current even before anything is typed, so Enter on an empty search is
    // ignored: it would pick a member nobody looked for.
    connect(search_, &KitTextField::submitted, this, [this] {
        if (!search_->text().trimmed().isEmpty()) rows_->runPart(rows_->currentPart());
    });
    bindKey(
        this, Qt::Key_Down, [this] { rows_->moveCurrent(1); }, true);
    bindKey(
        this, Qt::Key_Up, [this] { rows_->moveCurrent(-1); }, true);
    // Watching covers later changes; the call after it fills the list for the first time.
    refresh_.watch(host.answer(MembersQuery{}));
    refresh();
}

void MemberPicker::refresh() {
    std::vector<PopupRow> rows;
    shown_.clear();
    const auto debts = host_.answer(MemberDebtsQuery{});
    const auto points = host_.answer(PointsBalancesQuery{});
    for (const MemberProfile* member : findMembers(*host_.answer(MembersQuery{}), search_->text())) {
        if (rows.size() == mostShown) break;
        const auto debt = debts.find(member->id);
        const auto saved = points.find(member->id);
        // One tag at most, by rank: a debt from 1 tugrik up, then points, then the right to buy on
        // credit. A member who owes 500 and has 200 points shows the debt; with a debt below 1 the
        // points show.
        QString tag;
        if (debt != debts.end() && debt->second >= Tugriks(1)) {
            tag = debtText(debt->second);
        } else if (member->pointsEnabled && saved != points.end()) {
            tag = groupedDigits(saved->second) + u" оноо"_s;
        } else if (member->loanEnabled) {
            tag = u"Кредиттэй"_s;
        }
        shown_.push_back(member->id);
        rows.push_back({.key = u"sell-member-"_s + member->id,
                        .text = member->name,
                        .note = tag,
                        .subtitle = member->phone,
                        .mark = {.name = member->name}});
    }
    rows_->setRows(std::move(rows));
    // The first match becomes current again after each rebuild, so that Enter takes it.
    if (!shown_.empty()) rows_->setCurrentPart(0);
    setShown(empty_, shown_.empty());
    setShown(list_, !shown_.empty());
}

Task<> pickOrderMember(const QWidget* from, Host& host) {
    const auto build = [&host](const Answer<QString>& answer) {
        auto* picker = new MemberPicker(host, [answer](const QString& id) { answer(id); });
        return KitPanelWindow::Content{picker};
    };
    const PanelWindow window{
        .key = u"sell-member-picker"_s,
        .head = {.title = u"Гишүүн"_s, .icon = KitIconName::customers, .closeLabel = u"Самбар хаах"_s},
        .width = 640,
        .bodyScrollsItself = true};
    const auto member = co_await showPanelWindow<QString>(from, window, build);
    // Closing the panel without a choice leaves the member as it was. The order is asked for only
    // now, so the one that is current after the wait gets edited.
    if (member) editOrder(host.answer(CurrentOrderQuery{}), setOrderMember, member);
}

}  // namespace zeq
