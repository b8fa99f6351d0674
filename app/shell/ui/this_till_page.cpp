/*
 * Builds a settings page of rows, each a tile with a button, and keeps it current through one
 * redraw. The constructor makes the widgets, watches the sources and draws once; later changes
 * come back through refresh_, which rewrites subtitles, buttons and visibility from the present
 * state. The buttons start dialogs or tasks, and what those save is read again at the next redraw
 * instead of being passed back. Only the district list is kept on the page itself. The owner's
 * sign-in at the end works on the till's shared sign-in flow, so it clears that flow before it
 * starts and again when it is given up.
 */
#include "app/shell/ui/this_till_page.h"

#include "app/admin/branch.h"
#include "app/core/device_settings.h"
#include "app/core/dots.h"
#include "app/core/text.h"
#include "app/core/usual_texts.h"
#include "app/fiscal/branch_setup.h"
#include "app/fiscal/filing_checks.h"
#include "app/fiscal/service_texts.h"
#include "app/fiscal/ui/service_panel.h"
#include "app/fiscal/ui/shop_location.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/number_pad.h"
#include "app/kit/layout/halves.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/overlays/app_dialog.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/rows/fact_list.h"
#include "app/kit/rows/row_tile.h"
#include "app/server/till_access.h"
#include "app/shell/ui/owner_pane.h"
#include "app/shell/ui/sync_details.h"
#include "app/shell/ui/update_dialog.h"
#include "app/shell/update_consent.h"
#include "app/sync/sync.h"

namespace zeq {

namespace {

// One bound serves the hint, the prompt's check and the final clamp in changeIdleLock(), so the
// three can't disagree.
constexpr int mostIdleMinutes = 240;

// The first thing that matters wins: a till that files no receipts isn't asked for its health, an
// absent health means the check is still running, and a block hides the warnings. Of several
// warnings only the first is told.
QString serviceText(const Host& host) {
    if (!tillFilesReceipts(host)) return u"И-баримт ажиллахгүй"_s;
    const auto& health = *host.answer(FiscalServiceStatusQuery{}).health();
    if (!health) return u"Шалгаж байна"_s;
    if (const auto block = serviceBlockText(*health)) return *block;
    return health->warnings.empty() ? u"Бэлэн"_s : serviceWarningText(health->warnings.front(), *health);
}

// A failed connection is told before the count: with 3 waiting and the last push offline, the row
// names the connection and not the 3. Before any push has ended, `last` is empty and the count
// alone decides.
QString sendingText(Till& till) {
    const auto& last = till.sync().push().status()->last;
    const qint64 pending = till.sync().summary()->pending;
    if (last && last->outcome == SyncPushOutcome::offline) return u"Холболт алга"_s;
    return pending == 0 ? u"Бүгд илгээгдсэн"_s : u"Хүлээгдэж буй: "_s + QString::number(pending);
}

// A requested update hides the release it will install, and a known release hides a failed check,
// so losing the connection later doesn't take the version off the row. `latest` is read only once
// hasNewerRelease() has said yes.
QString updateText(const UpdateStatus& status) {
    if (status.isRequested()) return u"Дараагийн нээлтэд шинэчилнэ"_s;
    if (status.hasNewerRelease()) return u"Шинэ хувилбар "_s + status.latest->version;
    return status.checkFailed ? u"Шалгаж чадсангүй"_s : u"Шинэ хувилбар алга"_s;
}

}  // namespace

// The order matters: refresh() writes through the rows, the office tile and the owner's button,
// whose pointers hold nothing usable until addRow() and officeCard() have run. So the widgets come
// first, then the watches, then the first draw.
ThisTillPage::ThisTillPage(Till& till, QWidget* parent)
    : QWidget(parent),
      till_(till),
      name_(new Label({}, {.size = 20, .weight = TextWeight::heavy})),
      facts_(new FactList(u"this-till-facts"_s)),
      refresh_(this, [this] { refresh(); }) {
    setObjectName(u"this-till-page"_s);
    name_->setObjectName(u"this-till-name"_s);
    auto* rows = column();
    rows->gap(10).add(new Label(u"Энэ төхөөрөмж"_s, {.size = 20, .weight = TextWeight::heavy}));
    place_ = addRow(rows, u"place"_s, KitIconName::branch, u"Дэлгүүрийн байршил"_s, u"Засах"_s,
                    [this] { return openPlace(); });
    service_ = addRow(rows, u"posapi"_s, KitIconName::fiscal, u"И-баримт програм"_s, u"Харах"_s,
                      [this] { return showServiceStatus(this, till_.host()); });
    sending_ = addRow(rows, u"send"_s, KitIconName::cloudUpload, u"Сервер рүү илгээх"_s, u"Илгээх"_s,
                      [this] { return showSyncDetails(this, till_); });
    lock_ = addRow(rows, u"idle-lock"_s, KitIconName::lock, u"Автомат түгжээ"_s, u"Өөрчлөх"_s,
                   [this] { return changeIdleLock(); });
    update_ = addRow(rows, u"update"_s, KitIconName::cloudDone, u"Шинэчлэл"_s, u"Шалгах"_s,
                     [this] { return showUpdateDialog(this, till_); });
    auto* about = column();
    about->gap(10).add(name_).add(facts_).add(officeCard()).stretch();
    rows->stretch();
    column(this)->add(new ScrollBox(new Halves({holder(rows), holder(about)})), 1);

    const Host& host = till.host();
    // What a redraw follows. A source read by refresh() but left out here would show its old value
    // until one of the others changed.
    refresh_.watch(till.access().signedIn());
    refresh_.watch(till.access().terminal());
    refresh_.watch(host.answer(CurrentBranchQuery{}));
    refresh_.watch(host.answer(MerchantChangesQuery{}));
    refresh_.watch(host.answer(FiscalTerminalSettingsQuery{}));
    refresh_.watch(host.answer(FiscalServiceStatusQuery{}).health());
    refresh_.watch(till.sync().summary());
    refresh_.watch(till.sync().push().status());
    refresh_.watch(till.settings().idleLockMinutes());
    refresh_.watch(till.update().status());
    refresh();
    // Started after the first draw, so the page doesn't wait for the server. Until the list comes,
    // a shop with a location is shown as set, without its district's name.
    flows_.start(loadDistricts(), u"load the districts"_s);
}

// Without the reference data the list stays empty and the page goes on with the plainer text; this
// isn't tried again while the page lives. The redraw is asked for by hand because districts_ is a
// plain vector that nothing watches.
Task<> ThisTillPage::loadDistricts() {
    try {
        districts_ = co_await till_.host().answer(FiscalReferenceDataQuery{}).districts();
    } catch (const ReferenceDataUnavailable&) {
        co_return;
    }
    refresh_.ask();
}

// Three answers: no location, a location whose district is known by name, and a location whose
// code isn't in the list. The last covers both a list still empty and a code the list lacks.
QString ThisTillPage::placeText() const {
    const Host& host = till_.host();
    const auto settings = host.answer(MerchantSettingsQuery{{}, host.answer(CurrentBranchQuery{})->id});
    if (!settings.location) return u"Тохируулаагүй · И-баримтад хэрэгтэй"_s;
    const auto district = std::ranges::find(districts_, settings.districtCode, &District::code);
    return district == districts_.end() ? u"Тохируулсан"_s : districtName(*district);
}

// The key names both widgets: "send" gives "this-till-row-send" for the tile and "this-till-send"
// for the button. Both are returned because refresh() changes the tile's text and the button's
// state separately.
ThisTillPage::Row ThisTillPage::addRow(Box* rows, const QString& key, KitIconName icon, const QString& title,
                                       const QString& label, Work work) {
    auto* tile =
        new RowTile(u"this-till-row-"_s + key, rowStyles::setting, {.title = title, .mark = {.icon = icon}});
    auto* button = new KitButton(u"this-till-"_s + key, label, KitButtonTone::tonal);
    button->setCompact(true);
    button->whenPressed(std::move(work));
    tile->addTrailing(button);
    rows->add(tile);
    return {tile, button};
}

// Fills officeTile_, office_ and owner_, which refresh() uses. The owner's button stands below the
// tile and not in it, so it can be hidden while the tile stays.
QWidget* ThisTillPage::officeCard() {
    officeTile_ = new RowTile(u"this-till-office"_s, rowStyles::setting, {.title = u"Нэр, салбар засах"_s});
    office_ = new KitButton(u"this-till-open-office"_s, u"Оффис нээх"_s, KitButtonTone::tonal);
    office_->setCompact(true);
    office_->whenPressed([this] { openInBrowser(backOfficeAddress(till_.serverAddress()) + u"/tills"_s); });
    officeTile_->addTrailing(office_);
    owner_ = new KitButton(u"sign-in-with-email"_s, u"Имэйлээр нэвтрэх"_s, KitButtonTone::quiet);
    owner_->whenPressed([this] { return showOwnerSignIn(this, till_); });
    auto* lines = column();
    lines->gap(8).add(officeTile_).add(owner_, 0, Qt::AlignRight);
    return holder(lines);
}

// The branch is read at the press, not when the page was built. The dialog's result isn't looked
// at: the redraw reads the settings again, whether or not something was saved.
Task<> ThisTillPage::openPlace() {
    co_await findShopLocation(this, till_.host(), till_.host().answer(CurrentBranchQuery{})->id);
    refresh_.ask();
}

Task<> ThisTillPage::changeIdleLock() {
    NumberPrompt prompt{.title = u"Түгжих хугацаа"_s,
                        .initial = QString::number(*till_.settings().idleLockMinutes()),
                        .unit = u"минут"_s,
                        .hint = u"0 бол түгжихгүй, %1 хүртэл"_s.arg(mostIdleMinutes),
                        .icon = KitIconName::lock};
    // Text that isn't a number counts as 0 here and so isn't over; 240 passes and 241 doesn't.
    prompt.isOver = [](const QString& text) { return text.toInt() > mostIdleMinutes; };
    const auto text = co_await promptText(this, std::move(prompt));
    bool isNumber = false;
    const int minutes = text ? text->toInt(&isNumber) : 0;
    // Closing the prompt leaves `text` empty and isNumber false. Without that flag a cancel would
    // be stored as 0, which turns the lock off, while a typed 0 has to be stored. The clamp holds
    // the range whatever the prompt lets through: 500 becomes 240.
    if (isNumber) till_.settings().setIdleLockMinutes(std::clamp(minutes, 0, mostIdleMinutes));
}

// The list is built anew each time, in the order it is shown, so an optional row can come or go
// without disturbing the others.
void ThisTillPage::refreshFacts() {
    const auto& branch = *till_.host().answer(CurrentBranchQuery{});
    const DeviceRegistration& registration = till_.access().signIn().state()->registration;
    const auto& sent = till_.sync().summary()->lastSuccessAt;
    const QString name = till_.access().terminal()->displayName;
    name_->setText(orDash(name));
    std::vector<FactRow> facts{{u"Кассын нэр"_s, orDash(name)},
                               {u"Салбар"_s, orDash(branch.record ? branch.record->name : QString())}};
    // An owner who joined the till by e-mail never typed it.
    if (registration.joinCode) facts.push_back({u"Байгууллагын код"_s, *registration.joinCode});
    facts.push_back({u"Хувилбар"_s, till_.update().status()->currentVersion});
    if (!till_.isPreview()) facts.push_back({u"Сүүлд илгээсэн"_s, sent ? clockText(*sent) : u"—"_s});
    facts_->setFacts(std::move(facts));
}

void ThisTillPage::refresh() {
    const Host& host = till_.host();
    // Starts from the tile's present content, so the title and icon given in addRow() survive and
    // only the subtitle changes.
    const auto show = [](const Row& row, const QString& value) {
        RowContent content = row.tile->content();
        content.subtitle = value;
        row.tile->setContent(content);
    };
    const QString branch = host.answer(CurrentBranchQuery{})->id;
    const bool hasPlace = host.answer(MerchantSettingsQuery{{}, branch}).location.has_value();
    show(place_, placeText());
    place_.button->setLabel({hasPlace ? u"Засах"_s : u"Тохируулах"_s});
    // A location belongs to a branch; without one, openPlace() would have only an empty id to hand
    // on.
    place_.button->setEnabled(!branch.isEmpty());
    show(service_, serviceText(host));
    service_.button->setEnabled(tillFilesReceipts(host));
    show(sending_, sendingText(till_));
    const int minutes = *till_.settings().idleLockMinutes();
    // An empty refusal means the right is there. The lock row and the office row share this one
    // answer.
    const QString refusal = permissionRefusal(host, Permission::settingsWrite).value_or(QString());
    // Below so small a button a reason would take five lines.
    const auto lock = [&](const Row& row, const QString& value) {
        // The reason is added to the value, not put in its place: who may not change the lock
        // still reads how many minutes it is set to.
        show(row, refusal.isEmpty() ? value : withDots({value, refusal}));
        row.button->setEnabled(refusal.isEmpty());
    };
    lock(lock_, minutes > 0 ? QString::number(minutes) + u" минут хөдлөхгүй бол"_s : u"Унтраасан"_s);
    // The office tile and button were not made by addRow(), so they are paired here to go through
    // the same rule.
    lock({officeTile_, office_}, u"Оффис"_s);
    show(update_, updateText(*till_.update().status()));
    update_.button->setBusy(till_.update().status()->checking);

    // A preview has no server, and nothing to tell of one.
    const bool hasServer = !till_.isPreview();
    setShown(sending_.tile, hasServer);
    setShown(update_.tile, hasServer);
    setShown(officeTile_, hasServer);
    const auto& person = *till_.access().signedIn();
    const bool isOwnerByEmail = person && person->isOwner() && person->source == AccessSource::password;
    // Hidden only from an owner who signed in by password. An owner who came in another way still
    // sees it, and so does everyone else on a till with a server.
    setShown(owner_, hasServer && !isOwnerByEmail);
    refreshFacts();
}

// Ends in one of two ways: the flow reaches `done` and the dialog answers, or the pane dismisses
// it and the result is empty. `build` holds `why`, `title` and `till` by reference, which works
// because they live in this coroutine until the dialog has closed.
Task<> showOwnerSignIn(const QWidget* from, Till& till, QString why) {
    const QString title = u"Эзэмшигч нэвтрэх"_s;
    const auto build = [&](const Answer<Done>& answer) -> QWidget* {
        auto* pane = new OwnerPane(till.access().signIn(), backOfficeAddress(till.serverAddress()),
                                   [answer] { answer.dismiss(); });
        const auto& state = till.access().signIn().state();
        state.watch(pane, [&state, answer] {
            if (state->phase == AuthPhase::done) answer(Done{});
        });
        auto* lines = column();
        lines->gap(12).add(noteText(why)).add(pane);
        return new KitDialogFrame(u"password-sign-in"_s, title, holder(lines), {});
    };
    // Comes before the dialog, so that the pane doesn't begin with what an earlier attempt left,
    // such as a phase already at `done`.
    till.access().signIn().resetSignInFlow();
    const auto signedIn = co_await showAppDialog<Done>(from, build, {.name = title, .width = 428});
    // The answer to a password may still be on its way, and a cashier stands here again.
    if (!signedIn) till.access().signIn().resetSignInFlow();
}

}  // namespace zeq
