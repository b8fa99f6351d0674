#include "app/shell/ui/terminal_shell.h"

#include "app/admin/audit_event.h"
#include "app/admin/branch.h"
#include "app/admin/sale_modes.h"
#include "app/bookings/bookings_module.h"
#include "app/bookings/ui/refused_bookings.h"
#include "app/catalog/catalog.h"
#include "app/core/text.h"
#include "app/database/unread_lists.h"
#include "app/drawer/drawer_module.h"
#include "app/fiscal/branch_setup.h"
#include "app/fiscal/ui/e_receipt_status.h"
#include "app/fiscal/ui/missing_parts.h"
#include "app/kit/fields/search_field.h"
#include "app/kit/forms/unsaved.h"
#include "app/kit/input/tab_stops.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/motion/entrance.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/painted_parts.h"
#include "app/kit/stage.h"
#include "app/kit/tables/record_list_page.h"
#include "app/receipts/ui/refund_pill.h"
#include "app/receipts/ui/return_notices.h"
#include "app/server/till_access.h"
#include "app/shell/ui/app_header.h"
#include "app/shell/ui/scroll_places.h"
#include "app/shell/ui/section_hub.h"
#include "app/shell/ui/sync_status.h"
#include "app/shell/ui/update_dialog.h"
#include "app/shell/update_consent.h"
#include "app/tables/tables.h"
#include "app/tables/ui/leave_table.h"
#include "app/tables/ui/reservations_list.h"

namespace zeq {

namespace {

/// A list begins where it was left, sections and a few other pages later.
constexpr size_t mostKept = 12;

/// Whoever gives a search up stays on the page.
bool clearSearch(QWidget* focus) {
    for (; focus; focus = focus->parentWidget()) {
        auto* search = qobject_cast<KitSearchField*>(focus);
        if (!search) continue;
        if (search->text().isEmpty()) return false;
        search->clear();
        return true;
    }
    return false;
}

/// Empty: the till stays in its branch.
QString moveText(const Host& host) {
    const CurrentBranch& present = *host.answer(CurrentBranchQuery{});
    const QString next = present.nextId;
    const bool isClosed = present.record && !present.record->active;
    if (next.isEmpty())
        return isClosed ? u"Энэ салбарыг архивласан. Кассыг өөр салбарт шилжүүлнэ үү."_s : QString();
    const auto& branches = *host.answer(BranchListQuery{});
    const auto branch = std::ranges::find(branches, next, &Branch::id);
    const QString name = branch == branches.end() ? u"өөр"_s : u'«' + branch->name + u'»';
    return (*host.answer(DayOpenQuery{}) ? u"Өдөр хаасны дараа %1 салбарт шилжинэ"_s
                                         : u"Зочид төлсний дараа %1 салбарт шилжинэ"_s)
        .arg(name);
}

/// Where the room ends, the last calm ones give way. Nothing else reminds of money to send back.
std::vector<QWidget*> statuses(const SyncStatus* sync, Till& till) {
    std::vector<QWidget*> pills{refundPill(till.host()), new EReceiptChip(till.host())};
    if (sync) std::ranges::copy(sync->pills(), std::back_inserter(pills));
    pills.push_back(updatePill(till));
    return pills;
}

}  // namespace

TerminalShell::TerminalShell(Till& till, bool& menuFolded, std::function<void()> lock, QWidget* parent)
    : QWidget(parent),
      till_(till),
      lock_(std::move(lock)),
      section_(startSection()),
      sync_(till.isPreview() ? nullptr : new SyncStatus(till, this)),
      header_(new AppHeader(statuses(sync_, till))),
      unread_(new KitMessageBanner(u"terminal-unread"_s)),
      missing_(new KitMessageBanner(u"shop-missing"_s)),
      lateDay_(new KitMessageBanner(u"day-left-open"_s)),
      moving_(new KitMessageBanner(u"till-moves"_s)),
      place_(new QWidget),
      frame_(new AppFrame(header_, place_, menuFolded)),
      leaving_(this),
      refresh_(this, [this] { refresh(); }),
      missingRefresh_(this, [this] { refreshMissing(); }) {
    setObjectName(u"terminal"_s);
    keepListQueries(this);
    column(place_)->gap(8).add(unread_).add(missing_).add(lateDay_).add(moving_);
    missing_->setAction(u"shop-missing-open"_s, u"Нөхөх"_s,
                        [this] { return showMissingParts(this, till_.host()); });
    header_->whenTitlePressed([this] { scrollToTop(*kept_.back().widget); });
    column(this)->add(frame_, 1);
    refresh_.watch(till.session());
    refresh_.watch(till.host().answer(CurrentBranchQuery{}));
    refresh_.watch(till.host().answer(BranchListQuery{}));
    refresh_.watch(till.host().answer(SaleModeSetupQuery{}));
    refresh_.watch(till.host().answer(DayOpenQuery{}));
    refresh_.watch(till.wantedMenu());
    refresh_.watch(unreadLists());
    refresh_.watch(till.host().answer(CurrentTableQuery{}));
    watchMissingParts(missingRefresh_, till.host());
    new ReturnNotices(till.host(), this);
    tellRefusedBookings(till.bookings(), this);
    tellRefusedReservations(till.tables(), this);
    bindKeys();
    refresh();
    till.update().check();
    // With the day somebody may have said that the till stands in its branch.
    till.host().answer(DayOpenQuery{}).watch(this, [this] { findPlace(); });
    findPlace();
}

void TerminalShell::findPlace() {
    const auto& person = *till_.access().signedIn();
    if (person && person->isOwner())
        flows_.start(fillBranchLocation(till_.host()), u"find the shop's place"_s);
}

MenuFacts TerminalShell::facts() const {
    return menuFactsOf(till_.host(), *till_.session());
}

MenuSection TerminalShell::startSection() const {
    const MenuFacts now = facts();
    const bool waits = !*till_.host().answer(DayOpenQuery{});
    return waits && sectionOpens(now, MenuSection::drawer) ? MenuSection::drawer : firstSection(now);
}

const MenuPage* TerminalShell::onlyPage(const MenuFacts& facts) const {
    if (!sectionOpens(facts, section_) || facts.made.contains(textOf(section_).id)) return nullptr;
    const auto pages = visiblePages(facts, section_);
    return pages.size() == 1 ? pages.front() : nullptr;
}

void TerminalShell::openSection(MenuSection section) {
    section_ = section;
    page_ = nullptr;
    lastPage_.clear();
    refresh_.ask();
}

void TerminalShell::openPage(const MenuPage& page) {
    section_ = page.section;
    page_ = &page;
    lastPage_.clear();
    refresh_.ask();
}

void TerminalShell::backToHub() {
    if (!page_ || page_ == onlyPage(facts())) return;
    lastPage_ = page_->name();
    page_ = nullptr;
    refresh_.ask();
}

void TerminalShell::followWish() {
    const QString wish = *till_.wantedMenu();
    if (wish.isEmpty()) return;
    till_.wantedMenu().set({});
    const MenuFacts now = facts();
    const MenuPage* page = menuPage(wish);
    if (const QString refusal = openingRefusal(now, wish); !refusal.isEmpty()) {
        if (page && page->section == MenuSection::settings && now.made.contains(page->id))
            till_.host().publish(AuditEvent{{}, u"settings.denied"_s, page->title, {}, AuditOutcome::denied});
        showNotice(this, refusal, {.isError = true});
    } else if (page) {
        openPage(*page);
    } else {
        for (const auto& text : menuSections())
            if (text.id == wish) openSection(text.section);
    }
    // Else the code would wait for whoever opens the page next.
    if (page && page_ != page) till_.host().answer(NewItemCodeState{}).set({});
}

// Somebody changed the role or the branch while its page was open here.
void TerminalShell::leaveWhatClosed(const MenuFacts& facts) {
    QString reason;
    if (page_ && !linkOpens(facts, *page_)) reason = linkRefusal(facts, *std::exchange(page_, nullptr));
    if (!sectionOpens(facts, section_)) {
        const MenuSection left = std::exchange(section_, firstSection(facts));
        if (reason.isEmpty() && left != section_) reason = sectionRefusal(facts.session.person, left);
    }
    if (!reason.isEmpty()) showNotice(this, reason, {.isError = true});
}

void TerminalShell::refresh() {
    if (!till_.session().value()) return;
    followWish();
    const MenuFacts now = facts();
    leaveWhatClosed(now);
    if (!page_) page_ = onlyPage(now);
    refreshMenu(now);
    refreshHeader();
    // An empty list could be taken for the truth.
    unread_->setText(unreadLists().isEmpty()
                         ? QString()
                         : u"Кассын мэдээллийн нэг хэсгийг уншиж чадсангүй. Програмыг хааж, "
                           u"дахин нээнэ үү."_s,
                     Tone::problem);
    const bool isAtCounter = !page_ && (section_ == MenuSection::drawer || section_ == MenuSection::sell);
    moving_->setText(isAtCounter ? moveText(till_.host()) : QString(), Tone::plain);
    refreshLateDay();
    showContent(now);
    refreshMissing();
    minute_.set(60s - milliseconds(::zeq::now().time_since_epoch().count() % 60'000),
                [this] { refresh_.ask(); });
}

// Whoever sells on puts today's cash into yesterday's count.
void TerminalShell::refreshLateDay() {
    // A bar closes its day at night.
    constexpr auto morning = 5h;
    const auto& day = till_.drawer().state()->openDay;
    const bool isTold =
        day && !page_ && section_ == MenuSection::sell && ::zeq::now() >= startOfDay(today()) + morning;
    lateDay_->setText(isTold ? leftOpenText(*day) : QString(), Tone::care);
    const bool mayClose = till_.drawer().mayCloseDay();
    lateDay_->setAction(u"day-left-open-close"_s, mayClose ? u"Өдөр хаах"_s : QString(),
                        mayClose ? Work([this] { openSection(MenuSection::drawer); }) : Work());
}

// Whoever can put it right is told before the first customer stands there.
void TerminalShell::refreshMissing() {
    const auto& session = *till_.session();
    const bool isAsked = session && session->person.hasPermission(Permission::settingsWrite) && !page_ &&
                         (section_ == MenuSection::drawer || section_ == MenuSection::sell);
    QStringList titles;
    if (isAsked) {
        for (const MissingPart& part : missingForSale(till_.host()))
            titles << part.title;
    }
    missing_->setText(titles.isEmpty() ? QString() : u"Зарахад дутуу: "_s + titles.join(u", "_s), Tone::care);
    // Said once.
    auto* inHead = header_->findChild<EReceiptChip*>();
    inHead->setProperty("wanted", titles.isEmpty());
    setShown(inHead, titles.isEmpty());
}

void TerminalShell::refreshMenu(const MenuFacts& facts) {
    MenuModel model;
    for (const MenuSection section : visibleSections(facts)) {
        const MenuSectionText& text = textOf(section);
        model.entries.push_back({text.id, text.label, text.icon, u"Ctrl+%1"_s.arg(model.entries.size() + 1)});
    }
    const auto& branch = *till_.host().answer(CurrentBranchQuery{});
    model.selected = textOf(section_).id;
    model.title = till_.access().terminal()->displayName;
    if (model.title.isEmpty()) model.title = u"Касс"_s;
    if (branch.record) model.subtitle = branch.record->name;
    model.person = {facts.session.person.displayName, clockText(now()), [this] { lock(); }};
    model.select = [this](const QString& id) {
        for (const auto& text : menuSections()) {
            if (text.id == id) openSection(text.section);
        }
    };
    frame_->setModel(model);
}

void TerminalShell::refreshHeader() {
    const MenuSectionText& section = textOf(section_);
    const auto& table = *till_.host().answer(CurrentTableQuery{});
    if (!page_ && table && section_ == MenuSection::sell) return showTable(*table);
    if (!page_) {
        header_->setPlace(section.label, {}, {});
        return;
    }
    if (page_ == onlyPage(facts())) return header_->setPlace(page_->title, {}, {});
    const auto back = [this] { backToHub(); };
    header_->setPlace(page_->title, {{u"breadcrumb-"_s + section.id, section.label, back}}, back);
}

void TerminalShell::lock() {
    QStringList pages;
    for (const Shown& page : kept_) {
        const MenuPage* menu = menuPage(page.key);
        if (menu && hasUnsaved(*page.widget)) pages << u'«' + menu->title + u'»';
    }
    if (pages.isEmpty()) return lock_();
    leaving_.run([this, names = pages.join(u", "_s)] { return lockAfterQuestion(names); }, u"lock"_s);
}

Task<> TerminalShell::lockAfterQuestion(QString pages) {
    Question question{
        .title = u"Хадгалахгүй түгжих үү?"_s,
        .confirm = u"Хадгалахгүй түгжих"_s,
        .message = pages + u": өөрчлөлтөө хадгалаагүй байна. Хариулахгүй бол 20 секундын дараа түгжинэ."_s,
        .cancel = u"Үргэлжлүүлэх"_s,
        .danger = true,
        .key = u"lock-unsaved"_s};
    // Whoever has gone already meant the lock.
    const bool mayGo = co_await withLimit(ask(this, std::move(question)), 20s, true);
    if (mayGo) lock_();
}

void TerminalShell::showTable(const CurrentTable& table) {
    const auto leave = [this] {
        leaving_.run([this] { return leaveCurrentTable(this, till_.host()); }, u"leave a table"_s);
    };
    std::vector<Breadcrumb> way{{u"breadcrumb-sell"_s, textOf(section_).label, leave},
                                {u"breadcrumb-floor"_s, u"Танхим"_s, leave}};
    if (!table.showsBill) return header_->setPlace(table.name, std::move(way), leave);
    const auto closeBill = [this] { till_.host().write(ShowTableBillChange{{}, false}); };
    way.push_back({u"breadcrumb-table"_s, table.name, closeBill});
    header_->setPlace(u"Тооцоо"_s, std::move(way), closeBill);
}

QString TerminalShell::contentKey(const MenuFacts& facts) const {
    if (page_) return page_->id;
    return sectionOpens(facts, section_) ? textOf(section_).id : u"nothing"_s;
}

void TerminalShell::showContent(const MenuFacts& facts) {
    const QString key = contentKey(facts);
    const bool isNew = kept_.empty() || kept_.back().key != key;
    if (isNew) {
        const bool hadFocus = !kept_.empty() && kept_.back().widget->isAncestorOf(window()->focusWidget());
        if (!kept_.empty()) leavePage(kept_.back());
        const auto old =
            std::find_if(kept_.begin(), kept_.end(), [&](const Shown& shown) { return shown.key == key; });
        const Shown shown = old == kept_.end() ? Shown{key, contentFor(key)} : *old;
        if (old == kept_.end()) scrollTo(*shown.widget, scrolled_.take(key));
        if (old != kept_.end())
            kept_.erase(old);
        else
            static_cast<Box*>(place_->layout())->add(shown.widget, 1);
        kept_.push_back(shown);
        dropOldPages();
        shown.widget->show();
        // Qt hands it to whatever comes next, such as the way back, unless the page takes it.
        const auto settleFocus = [this] {
            if (header_->isAncestorOf(window()->focusWidget())) header_->focusTitle();
        };
        if (hadFocus) QMetaObject::invokeMethod(header_, settleFocus, Qt::QueuedConnection);
        riseIn(shown.widget);
    }
    if (auto* hub = qobject_cast<SectionHub*>(kept_.back().widget)) {
        hub->setPages(visiblePages(facts, section_));
        if (key == u"nothing") hub->setReason(emptyMenuText(facts));
        if (!lastPage_.isEmpty()) findSpot(hub, cardKey(lastPage_)).focus();
        lastPage_.clear();
    }
}

// Who goes without saving hears of it, and finds the page as it was.
void TerminalShell::leavePage(const Shown& page) {
    const MenuPage* menu = menuPage(page.key);
    if (menu && hasUnsaved(*page.widget))
        showNotice(this, u"«%1»: өөрчлөлтөө хадгалаагүй байна."_s.arg(menu->title), {.isError = true});
    page.widget->hide();
}

void TerminalShell::dropOldPages() {
    const auto isDone = [](const Shown& page) { return !hasUnsaved(*page.widget); };
    while (kept_.size() > mostKept) {
        const auto oldest = std::find_if(kept_.begin(), kept_.end() - 1, isDone);
        if (oldest == kept_.end() - 1) return;
        scrolled_.insert(oldest->key, scrollPlacesOf(*oldest->widget));
        oldest->widget->deleteLater();
        kept_.erase(oldest);
    }
}

QWidget* TerminalShell::contentFor(const QString& key) {
    if (const ModulePage* page = till_.host().page(key)) return page->make(place_);
    return new SectionHub(
        section_, [this](const MenuPage& page) { openPage(page); }, place_);
}

// The notices above it can be reached, too.
bool TerminalShell::focusNextPrevChild(bool next) {
    return tabInside(*parentWidget(), next);
}

QString TerminalShell::cardKey(const QString& page) const {
    return textOf(section_).id + u"-card-"_s + page;
}

void TerminalShell::openNeighbour(int place) {
    const auto sections = visibleSections(facts());
    if (place >= int(sections.size())) return;
    openSection(sections[size_t(place)]);
    refresh_.runNow();
    const auto pages = visiblePages(facts(), section_);
    if (auto* hub = qobject_cast<SectionHub*>(kept_.back().widget); hub && !pages.empty())
        findSpot(hub, cardKey(pages.front()->name())).focus();
    else if (!kept_.back().widget->isAncestorOf(window()->focusWidget()))
        header_->focusTitle();
}

void TerminalShell::bindKeys() {
    bindKey(this, Qt::Key_Escape, [this] {
        if (!clearSearch(window()->focusWidget())) header_->goBack();
    });
    bindKey(this, Qt::CTRL | Qt::Key_B, [this] { frame_->toggleMenu(); });
    for (int i = 0; i < 8; ++i)
        bindKey(this, Qt::CTRL | Qt::Key(Qt::Key_1 + i), [this, i] { openNeighbour(i); });
}

}  // namespace zeq
