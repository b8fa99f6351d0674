/*
 * Drives the window of one till as a finger would. A key names something on the screen; `tap` and
 * `hold` pass it to `press`, which asks `placeOf` to wait for it, scroll to it and turn it into a
 * point in the window. Waiting means letting the business pass time in small steps, so the tills
 * go on working meanwhile. A wait that runs out ends in `giveUp`, which throws, so the steps after
 * it don't run. Where the platform is xcb the press goes through xdotool, elsewhere as a Qt test
 * event.
 */
#include "tests/business/finger/finger.h"

#include <QDir>
#include <QProcess>
#include <QTest>

#include "app/admin/sale_modes.h"
#include "app/core/device_settings.h"
#include "app/core/literals.h"
#include "app/core/open_page.h"
#include "app/drawer/drawer.h"
#include "app/drawer/drawer_module.h"
#include "app/kit/fields/kit_text_field.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/marks/label.h"
#include "app/kit/stage.h"
#include "app/printing/hardware_module.h"
#include "app/shell/ui/till_pages.h"

namespace zeq {

namespace {

/// Pixels; what is lower is met by chance.
constexpr int leastHeight = 30;
/// A counter's, a tablet's and a small one.
constexpr QRect windows[] = {{0, 0, 1366, 768}, {1366, 0, 600, 960}, {1966, 0, 1024, 768}};

/// On a real screen.
bool isSeen() {
    return QGuiApplication::platformName() == u"xcb"_s;
}

}  // namespace

// `till` chooses both the till and the place of its window, so it has to be 0, 1 or 2 and below
// the number of tills.
Finger::Finger(PlayedBusiness& business, size_t till) : business_(business), till_(*business.tills()[till]) {
    till_.restart([this](Till& till) { addTillPages(till, theme_, preferences_); });
    window_ = std::make_unique<TillWindow>(till_.till(), theme_, preferences_);
    preferences_.set({1.25, true});
    // A window begins where the one before it ends: 0, then 1366, then 1366 + 600 = 1966. So none
    // covers another on a shared screen.
    window_->setGeometry(windows[till]);
    // Painting would take most of the time.
    window_->setUpdatesEnabled(isSeen());
    window_->show();
    window_->activateWindow();
    business.pass(200ms);
}

// The printer's folder is made before the printer is put, and the day is open before the selling
// page is asked for.
void Finger::beginAtTables(const QString& person, const QString& pin) {
    till_.signIn(shop::sampleId(person), pin);
    till_->settings().setIdleLockMinutes(0);
    QDir(till_->settings().folder()).mkpath(u"printers/Касс"_s);
    till_->devices().hardware().putPrinter(
        {.id = u"receipts"_s, .name = u"Касс"_s, .connection = SystemPrinter{u"Касс"_s}});
    till_->drawer().openDay(Tugriks(50'000));
    business_.pass(1s);
    till_->host().write(OpenMenuChange{{}, u"sell"_s});
    // Where guests do nothing but sit at tables, there is no choice.
    if (till_->host().answer(SaleModeSetupQuery{})->modes.size() > 1) tap(u"sell-mode-table"_s);
}

// Updates are off wherever the platform isn't xcb, so they are switched on for the picture and
// then set back to what the constructor chose. A picture of the same name is overwritten.
void Finger::keepPicture(const QString& name) const {
    const QString folder = qEnvironmentVariable("ZEQ_PICTURES");
    if (folder.isEmpty()) return;
    window_->setUpdatesEnabled(true);
    window_->grab().save(folder + u'/' + name + u".png"_s);
    window_->setUpdatesEnabled(isSeen());
}

void Finger::giveUp(const QString& what) const {
    // What the person sees instead.
    keepPicture(u"finger"_s);
    // The notices that show at this moment go into the message, so a failed run tells what the
    // till had said.
    QString told;
    for (const Notice& notice : notices())
        told += u'\n' + notice.text;
    throw std::runtime_error((u"gives up "_s + what + told).toStdString());
}

void Finger::awaits(const QString& key) {
    awaitsOneOf({key});
}

// Looks before it waits, so a key that shows already costs no time. If several show, the earliest
// in `keys` wins, not the one that came first, so the caller's order matters. It gives up after
// 200 waits of 100 ms, which is 20 s.
QString Finger::awaitsOneOf(const QStringList& keys) {
    const auto sees = [this](const QString& key) { return this->sees(key); };
    for (int wait = 0;; ++wait) {
        const auto seen = std::ranges::find_if(keys, sees);
        if (seen != keys.end()) return *seen;
        if (wait == 200) giveUp(u"waiting for "_s + keys.join(u" or "_s));
        business_.pass(100ms);
    }
}

// Returns at once if the key doesn't show, so it can't tell "gone" from "not there yet".
void Finger::awaitsEndOf(const QString& key) {
    for (int wait = 0; sees(key); ++wait) {
        if (wait == 200) giveUp(u"waiting for the end of "_s + key);
        business_.pass(100ms);
    }
}

// The spot is looked up twice, because revealing may scroll and the first box would then point
// beside the thing.
QPoint Finger::placeOf(const QString& key) {
    awaits(key);
    Spot found = findSpot(window_.get(), key);
    if (auto* parts = dynamic_cast<PaintedParts*>(found.widget); parts && found.part >= 0)
        parts->revealPart(found.part);
    else
        revealInScrollArea(found.widget,
                           QRectF(QPointF(), lookOf(found.widget).units(QSizeF(found.widget->size()))));
    business_.pass(20ms);
    found = findSpot(window_.get(), key);
    const QRect box = found.box();
    EXPECT_GE(box.height(), leastHeight) << key.toStdString() << " is too low for a finger";
    // The centre alone has to be visible, since that is where the press goes; a covered edge does
    // no harm. A failed expectation is recorded, and the point is returned all the same.
    const bool shows = found.widget->visibleRegion().contains(box.center());
    EXPECT_TRUE(shows) << key.toStdString() << " is hidden";
    if (!shows || box.height() < leastHeight) keepPicture(key);
    return found.widget->mapTo(window_.get(), box.center());
}

void Finger::press(const QString& key, milliseconds time) {
    const QPoint place = placeOf(key);
    if (isSeen()) {
        pressOnScreen(window_->mapToGlobal(place), time);
    } else {
        // `childAt` gives the uppermost visible child at that point, so an overlay gets the press
        // in place of what lies under it.
        QWidget* under = window_->childAt(place);
        ASSERT_TRUE(under) << key.toStdString();
        const QPoint inside = under->mapFrom(window_.get(), place);
        QTest::mousePress(under, Qt::LeftButton, {}, inside);
        business_.pass(time);
        QTest::mouseRelease(under, Qt::LeftButton, {}, inside);
    }
    business_.pass(60ms);
}

// The till goes on while the finger rests on the glass.
void Finger::pressOnScreen(QPoint place, milliseconds time) {
    // Returns after the tool has ended and the event loop has run for another 100 ms: the press
    // comes back through the X server, not through this call.
    const auto run = [](const QStringList& words) {
        QProcess tool;
        tool.start(u"xdotool"_s, words);
        until([&tool] { return tool.state() == QProcess::NotRunning; });
        QTest::qWait(100);
    };
    // A person looks before the next press.
    business_.pass(600ms);
    run({u"mousemove"_s, QString::number(place.x()), QString::number(place.y()), u"mousedown"_s, u"1"_s});
    business_.pass(time);
    run({u"mouseup"_s, u"1"_s});
}

// Without a real screen, a tap on something that shows asks the business for 20 + 100 + 60 = 180
// ms.
void Finger::tap(const QString& key) {
    press(key, 100ms);
}

void Finger::hold(const QString& key) {
    press(key, 1s);
}

// The key has to name a `KitTextField`. The text goes straight into its input, with no keyboard on
// the screen.
void Finger::write(const QString& key, const QString& text) {
    tap(key);
    auto* field = dynamic_cast<KitTextField*>(findSpot(window_.get(), key).widget);
    ASSERT_TRUE(field) << key.toStdString();
    QTest::keyClicks(field->input(), text);
    business_.pass(60ms);
}

// "1000" taps keypad-1, keypad-0 three times, and then the pad's done key.
void Finger::enter(const QString& digits) {
    awaits(u"number-pad-done"_s);
    for (const QChar digit : digits)
        tap(u"keypad-"_s + digit);
    tap(u"number-pad-done"_s);
}

bool Finger::isTold(const QString& key) const {
    return std::ranges::count(notices(), key, &Notice::key) > 0;
}

// Doesn't wait. An empty answer means that the key doesn't show or that its text is empty.
QString Finger::read(const QString& key) const {
    const Spot found = findSpot(window_.get(), key);
    if (!found) return {};
    if (auto* parts = dynamic_cast<PaintedParts*>(found.widget); parts && found.part >= 0)
        return parts->part(found.part).value;
    auto* label = dynamic_cast<Label*>(found.widget);
    return label ? label->text() : found.widget->accessibleName();
}

}  // namespace zeq
