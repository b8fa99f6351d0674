/*
 * Plays touches on the places of a till's menu and gives something to the fields found there, at
 * three window shapes. EveryWindow walks the places and calls look(), which collects the fields,
 * gives to each one, puts the system's keys away and presses the button that ends the form. A tap
 * on a control goes through placeOf(), which scrolls to it, moves away what covers it and checks
 * what lies under the finger. The played keyboard is only a height, covered_, that TextKeys'
 * signals raise and drop. Faults are failures that don't stop the walk.
 */
#include <QLineEdit>
#include <QPlainTextEdit>

#include "app/kit/buttons/summary_footer.h"
#include "app/kit/fields/number_field.h"
#include "app/kit/fields/search_field.h"
#include "app/kit/fields/text_area.h"
#include "app/kit/forms/record_form.h"
#include "app/kit/forms/settings_form.h"
#include "app/kit/input/text_keys.h"
#include "app/kit/overlays/notice_stack.h"
#include "app/kit/pickers/date_fields.h"
#include "app/kit/rows/row_tile.h"
#include "app/kit/tables/data_table_view.h"
#include "tests/looks/every_window.h"

namespace zeq {
namespace {

/// Somebody with nothing but a finger: whatever a form asks for can be given to it, and its end be reached.
class Fingertip : public EveryWindow {
  public:
    Fingertip(QSize size, double textScale)
        : EveryWindow(size, textScale), keys_(*TextKeys::of(&window_->stage())) {
        // Played touches bear no time.
        QApplication::setDoubleClickInterval(0);
        // These signals stand in for the system: one puts 310 pixels of keys over the window, the
        // other takes them away. The window is the context object, so the connections end with it.
        QObject::connect(&keys_, &TextKeys::wanted, window_.get(), [this] { cover(systemKeys); });
        QObject::connect(&keys_, &TextKeys::left, window_.get(), [this] { cover(0); });
    }
    // A walk that met no form would report nothing wrong here, so the counts show how much was
    // really touched.
    ~Fingertip() override {
        std::printf("%d forms by finger: %d texts, %d numbers, %d choices, %d switches, %d stored\n", forms_,
                    texts_, numbers_, choices_, switches_, ends_);
    }

  private:
    /// Windows' keyboard takes so many pixels.
    static constexpr int systemKeys = 310;

    // Names of places and keys may hold a slash, which would lead into another folder. After the
    // cut at 90 characters, two long names with the same beginning share one file, and the later
    // picture stays.
    void keepPicture(const QString& name) {
        const QString folder = qEnvironmentVariable("ZEQ_PICTURES");
        if (!folder.isEmpty())
            window_->grab().save(folder + u'/' + QString(name).replace(u'/', u'_').left(90) + u".png"_s);
    }
    // ADD_FAILURE lets the test go on, so a caller that can't continue has to return by itself.
    void wrong(const QString& name, const QString& what) {
        keepPicture(name + u' ' + what);
        ADD_FAILURE() << name.toStdString() << ": " << what.toStdString();
    }
    // A widget can be visible and enabled and still be out of reach in the layer. give() relies on
    // that difference to notice what was left open in front of a field.
    bool isOpen(const QWidget* widget) {
        return widget->isVisible() && widget->isEnabled() && window_->stage().layer().isReachable(widget);
    }

    // Null for a read-only field and for whatever isn't written into. Callers take null to mean
    // that a control is chosen or switched instead.
    static QWidget* inputOf(const Control* field) {
        if (const auto* line = qobject_cast<const KitTextField*>(field))
            return line->input()->isReadOnly() ? nullptr : line->input();
        if (const auto* note = qobject_cast<const KitTextArea*>(field))
            return note->input()->isReadOnly() ? nullptr : note->input();
        return nullptr;
    }
    // The last cast is unchecked: whatever is neither a text field nor a text area must be a
    // SelectField. Switches must be sorted out before, as give() does.
    static QString textOf(const Control* field) {
        if (const auto* line = qobject_cast<const KitTextField*>(field)) return line->text();
        if (const auto* note = qobject_cast<const KitTextArea*>(field)) return note->text();
        return static_cast<const SelectField*>(field)->text();
    }
    static bool isSwitch(const Control* control) {
        return qobject_cast<const RowTile*>(control) && control->accessibleRole() == QAccessible::CheckBox;
    }
    /// What takes something, from the top to the bottom.
    std::vector<QPointer<Control>> takers() {
        // Giving to one field can rebuild the form and delete others in this list, hence the
        // QPointers. Whoever walks the list has to check each one again.
        std::vector<QPointer<Control>> all;
        for (Control* each : window_->findChildren<Control*>()) {
            const bool isChoice = (qobject_cast<SelectField*>(each) || isSwitch(each)) && each->canAct();
            if (isOpen(each) && (inputOf(each) || isChoice)) all.push_back(each);
        }
        return all;
    }

    // Both sides have to learn the height together: covered_ is what this test reckons with,
    // setCovered() is what the window hears. In a window 768 high, 310 covered pixels leave 458.
    void cover(int height) { keys_.setCovered(covered_ = height); }
    int freeHeight() const { return window_->height() - covered_; }

    /// Notices can be taken away, and what stands too far to the right in a table comes when it is pushed.
    bool isFree(const QWidget* widget, QPoint place) {
        // True only if nothing was in the way. Otherwise the notice has been touched or the table
        // pushed already, so the caller must work out the place anew, and the widget may be gone.
        bool isFree = true;
        const std::vector<Notice> notices = *window_->stage().layer().notices();
        for (const QPointer<KitMessageBox> each : window_->findChildren<KitMessageBox*>()) {
            if (!each || !each->isVisible()) continue;
            // A box without parts has -1 here. It's passed over as long as no notice is an error,
            // and is touched in its middle otherwise; a box with parts is touched on its last one.
            const int last = each->partCount() - 1;
            // A finger goes through what only says that something was done.
            if (last < 0 && std::ranges::none_of(notices, &Notice::isError)) continue;
            const QPoint corner = each->mapTo(window_.get(), QPoint());
            const int shadow = lookOf(each).px(KitMessageBox::halo);
            // The box is larger than its card by the halo on each side, and only the card counts
            // as being in the way.
            const QRect card = each->rect().adjusted(shadow, shadow, -shadow, -shadow);
            // Nobody hits the middle.
            const int beside = lookOf(each).px(17);
            // The card grows by 17 units above and below, because placeOf() may shift the touch
            // that far from the place that is tested here.
            if (!card.translated(corner).adjusted(0, -beside, 0, beside).contains(place)) continue;
            touch(corner + (last < 0 ? card : Spot{each, last}.box()).center());
            isFree = false;
        }
        for (const QWidget* above = widget; above; above = above->parentWidget()) {
            const auto* table = qobject_cast<const DataTableView*>(above);
            const int right = table ? table->mapTo(window_.get(), QPoint(table->width(), 0)).x() : 0;
            // With the table's right edge at 1000, a place at 939 is left alone and one at 940 has
            // the rows pushed 300 pixels to the left.
            if (!table || place.x() < right - 60) continue;
            const QPoint rows = table->mapTo(window_.get(), table->rect().center());
            push(rows + QPoint(100, 0), rows - QPoint(200, 0));
            isFree = false;
        }
        return isFree;
    }
    /// Where a finger meets it; none: it doesn't.
    std::optional<QPoint> placeOf(const QString& name, const Spot& spot) {
        // Worked out at each call, since scrolling and new rows can change the box between two
        // uses.
        const auto box = [&spot] { return lookOf(spot.widget).units(QRectF(spot.box())); };
        const QPointer<QWidget> still = spot.widget;
        revealInScrollArea(spot.widget, box());
        rest();
        // Rows that were awaited have taken its place.
        if (!still) return {};
        const QString key = spot.part < 0 ? spot.widget->objectName()
                                          : dynamic_cast<PaintedParts*>(spot.widget)->part(spot.part).key;
        QPoint place = spot.widget->mapTo(window_.get(), spot.box().center());
        // In a window 768 high with the keys up, a middle at 500 lies below the free 458. The
        // widget is revealed once more afterwards, because the free height has changed.
        if (place.y() > freeHeight()) {
            // They have a key of their own that takes them away.
            cover(0);
            rest();
            revealInScrollArea(spot.widget, box());
            rest();
            place = spot.widget->mapTo(window_.get(), spot.box().center());
        }
        if (!isFree(spot.widget, place)) {
            if (!still) return {};
            place = spot.widget->mapTo(window_.get(), spot.box().center());
        }
        QWidget* under = window_->childAt(place);
        // childAt() finds the innermost widget, for a field often its inner input, so descendants
        // count as a hit too.
        const bool isMet = under && (under == spot.widget || spot.widget->isAncestorOf(under));
        // Nobody hits the middle. Whatever is meant to be smaller has other ways.
        const bool isField = qobject_cast<FieldFrame*>(spot.widget);
        // Fields are touched 17 units below and above the middle by turns, beginning below, as
        // taps_ is raised before it is read. Other controls are touched in the middle.
        const int beside = isField ? lookOf(spot.widget).px(++taps_ % 2 ? 17 : -17) : 0;
        if (isMet) return place + QPoint(0, beside);
        keepPicture(name + u" over "_s + key);
        wrong(name, key + u" isn't reached: there is "_s +
                        (under ? under->objectName() + u" of "_s + under->parentWidget()->objectName()
                               : u"nothing"_s));
        return {};
    }
    // Created at the first use and shared by all tests of the process.
    static QPointingDevice* finger() {
        static QPointingDevice* const finger = QTest::createTouchDevice();
        return finger;
    }
    void push(QPoint from, QPoint to) {
        QWindow* window = window_->windowHandle();
        QTest::touchEvent(window, finger()).press(0, from, window);
        // A way of 300 pixels goes in ten steps of 30. The played clock and the real one both move
        // on between them, so that the way has a speed on either.
        for (int i = 1; i <= 10; ++i) {
            business_.pass(20ms);
            QTest::qWait(10);
            QTest::touchEvent(window, finger()).move(0, from + (to - from) * i / 10, window);
        }
        QTest::touchEvent(window, finger()).release(0, to, window);
        // What runs on after the finger has left gets time to end, before somebody asks again
        // where things stand.
        QTest::qWait(400);
        rest();
    }
    void touch(QPoint place) {
        QWindow* window = window_->windowHandle();
        QTest::touchEvent(window, finger()).press(0, place, window);
        business_.pass(100ms);
        QTest::touchEvent(window, finger()).release(0, place, window);
        rest();
        // What a press asked for is done when the window waits for the next one.
        QEventLoop loop;
        // Queued calls run in these ten real milliseconds, and widgets can disappear. Whatever is
        // used after a touch needs a QPointer or has to be found anew.
        QTimer::singleShot(10, &loop, &QEventLoop::quit);
        loop.exec();
    }
    // False when the spot isn't met, which placeOf() has reported, or when its widget went away
    // while it was being revealed, which is no fault.
    bool tap(const QString& name, const Spot& spot) {
        const auto place = placeOf(name, spot);
        if (place) touch(*place);
        return place.has_value();
    }
    // A missing key is a failure here. Where a key may rightly be absent, callers ask findSpot()
    // first.
    bool tapKey(const QString& name, const QString& key) {
        const Spot spot = findSpot(window_.get(), key);
        if (!spot) wrong(name, u"no "_s + key);
        return spot && tap(name, spot);
    }

    void giveNumber(const QString& name, Control* field) {
        ++numbers_;
        const QPointer<Control> still = field;
        tapKey(name, u"keypad-7"_s);
        tapKey(name, u"number-pad-done"_s);
        // A 7 anywhere in the text will do, so signs and other digits around it don't matter. A
        // field that is gone by now isn't judged.
        if (still && !textOf(still).contains(u'7'))
            wrong(name, still->objectName() + u" has "_s + textOf(still));
    }
    /// The system's keys write as an input method does.
    void giveText(const QString& name, Control* field) {
        ++texts_;
        const QPointer<Control> still = field;
        if (qobject_cast<NumberField*>(field) && !findSpot(window_.get(), u"keypad-7"_s))
            wrong(name, field->objectName() + u" gives a finger no digits"_s);
        QWidget* focus = window_->focusWidget();
        // The tap must have brought the focus to this very input: the letters below are sent to
        // whatever has it.
        if (focus != inputOf(field)) return wrong(name, field->objectName() + u" doesn't get the focus"_s);
        // Some forms have a pad of their own.
        if (covered_ == 0 && findSpot(window_.get(), u"keypad-7"_s)) {
            tapKey(name, u"keypad-7"_s);
            if (!textOf(field).contains(u'7')) wrong(name, field->objectName() + u" has "_s + textOf(field));
            return;
        }
        if (covered_ == 0) return wrong(name, field->objectName() + u" doesn't ask for keys"_s);
        static const QRegularExpression numbers(
            u"^(staff|branch|reservation|supplier|customer)-(pin|phone)"_s);
        // A name such as staff-pin or customer-phone must ask the system for digits. The pattern
        // is bound to the beginning of the name only, so longer names match as well.
        const int hints = focus->inputMethodQuery(Qt::ImHints).toInt();
        if (field->objectName().contains(numbers) && !(hints & (Qt::ImhDigitsOnly | Qt::ImhPreferNumbers)))
            wrong(name, field->objectName() + u" gets letters' keys"_s);
        const int top = field->mapTo(window_.get(), QPoint()).y();
        // The whole field has to be seen while somebody writes. With 458 pixels free, a field 48
        // high at 420 ends at 468 and is a fault.
        if (top < 0 || top + field->height() > freeHeight()) {
            keepPicture(name + u" under "_s + field->objectName());
            wrong(
                name,
                field->objectName() +
                    u" is written at %1 to %2 of %3"_s.arg(top).arg(top + field->height()).arg(freeHeight()));
        }
        QInputMethodEvent letter;
        letter.setCommitString(field->objectName().contains(u"-pin"_s) ? u"7177"_s : u"7"_s);
        // Sent directly and not posted, so the input has handled the text before the next line
        // runs.
        QCoreApplication::sendEvent(focus, &letter);
        rest();
        if (still && !textOf(still).contains(u'7'))
            wrong(name, still->objectName() + u" has "_s + textOf(still));
        else if (qobject_cast<KitSearchField*>(still.data()))
            clearSearch(name, still);
    }
    /// What was found below it may cover the next field.
    void clearSearch(const QString& name, Control* field) {
        const QString key = field->objectName();
        tapKey(name, key + u"-clear"_s);
        if (const Spot still = findSpot(window_.get(), key); still && !textOf(field).isEmpty())
            wrong(name, key + u" isn't cleared"_s);
    }
    // Taken before and after a touch: what has opened is whatever the earlier set doesn't hold.
    std::set<QWidget*> shown() {
        std::set<QWidget*> all;
        for (QWidget* each : window_->findChildren<QWidget*>()) {
            if (isOpen(each)) all.insert(each);
        }
        return all;
    }
    static int lastUsable(const PartsControl* parts) {
        int last = parts ? parts->partCount() - 1 : -1;
        // Of three parts with the last one disabled, this gives 1. No parts, none enabled or no
        // control at all give -1.
        while (last >= 0 && !parts->part(last).enabled)
            --last;
        return last;
    }
    /// The last one that it offers.
    void giveChoice(const QString& name, Control* field, const std::set<QWidget*>& before) {
        ++choices_;
        const QPointer<Control> still = field;
        const QString key = field->objectName();
        std::optional<Spot> last;
        rest();
        for (QWidget* each : window_->findChildren<QWidget*>()) {
            const auto* control = qobject_cast<Control*>(each);
            if (before.contains(each) || !isOpen(each)) continue;
            // A newly shown control with a usable part replaces whatever was found before, so the
            // last such one wins. A plain control is taken only while nothing else was found, and
            // never one for closing.
            if (const int part = lastUsable(dynamic_cast<PartsControl*>(each)); part >= 0)
                last = Spot{each, part};
            else if (!last && control && control->canAct() && !inputOf(control) &&
                     !control->objectName().contains(u"close"_s))
                last = Spot{each, -1};
        }
        if (!last) return wrong(name, key + u" offers nothing"_s);
        const QString had = textOf(field);
        const auto* parts = dynamic_cast<PartsControl*>(last->widget);
        // Read before the tap, which may delete the list together with the chosen entry.
        const QString chosen = parts ? parts->part(last->part).name : last->widget->accessibleName();
        // Today has several names in a calendar.
        const bool isSame = qobject_cast<DateField*>(field) || (parts && parts->partCount() == 1);
        tap(name, *last);
        // A calendar waits for a word, and a range for its other end.
        for (const QString& end : {u"calendar-save"_s, u"calendar-cancel"_s, key + u"-apply"_s}) {
            // The order matters: the calendar is saved first, and cancelled only if that key is
            // still there afterwards. Most lists have none of these.
            if (findSpot(window_.get(), end)) tapKey(name, end);
        }
        // An unchanged text is a fault only if the choice had another name. Dates and lists with a
        // single part aren't judged, nor is a field that is gone or covered.
        if (still && isOpen(still) && textOf(still) == had && had != chosen && !isSame)
            wrong(name, key + u" has «%1» still, not «%2»"_s.arg(had, chosen));
    }

    void give(const QString& name, Control* field) {
        const QString key = field->objectName();
        // Taken before the tap, together with the key and the state of the switch, because
        // afterwards the field may be gone or changed.
        const std::set<QWidget*> before = shown();
        const bool wasOn = field->isChecked();
        const QPointer<Control> still = field;
        if (!tap(name, {field, -1}) || !still) return;
        // Keys left from the field before must go when something is touched that isn't written
        // into, or they would hide what it opens.
        if (!inputOf(field) && covered_ > 0) wrong(name, u"the system's keys stay over "_s + key);
        if (isSwitch(field)) {
            ++switches_;
            // A switch may open something instead of changing at once, so either one counts as an
            // answer.
            if (field->isChecked() == wasOn && shown() == before) wrong(name, key + u" isn't switched"_s);
        } else if (findSpot(window_.get(), u"number-pad-keys"_s)) {
            // The pad is asked for before the input, since a field that has an input may answer a
            // finger with a pad.
            giveNumber(name, field);
        } else if (inputOf(field)) {
            giveText(name, field);
        } else {
            giveChoice(name, field, before);
        }
        // A list with several answers, or what a switch asks for.
        for (int tries = 0; still && !isOpen(still) && tries < 3; ++tries) {
            // Beside it.
            touch({3, 3});
        }
        // After up to three touches in the corner the field has to be within reach again. One that
        // was hidden, disabled or deleted meanwhile is no fault.
        if (still && still->isVisible() && still->isEnabled() && !isOpen(still)) {
            keepPicture(name + u" after "_s + key);
            wrong(name, u"no finger leads back to "_s + key);
        }
    }

    /// What a person sees change when something was stored, refused or asked.
    QStringList picture() {
        QStringList all;
        for (QWidget* each : shown()) {
            const auto* control = qobject_cast<Control*>(each);
            all << each->accessibleName() + each->accessibleDescription();
            // The name goes in only while the control can act, so a button that becomes enabled or
            // disabled changes the picture too.
            if (control && control->canAct()) all << each->objectName();
            if (control && inputOf(control)) all << textOf(control);
        }
        for (const Notice& notice : *window_->stage().layer().notices())
            all << notice.text;
        // The set is ordered by addresses, which say nothing from one time to the next. Only
        // sorted lists can be compared.
        all.sort();
        return all;
    }
    /// The last button of a form is the one that it was opened for.
    Control* endOfForm() {
        static const QRegularExpression others(
            u"cancel|close|leave|remove|clear|delete|terminate|-keys$|refresh"_s);
        Control* last = nullptr;
        for (Control* each : window_->findChildren<Control*>()) {
            if (!qobject_cast<KitButton*>(each) && !qobject_cast<PanelPrimaryAction*>(each)) continue;
            // On a page, only buttons inside a form count. With a dialog open, any button within
            // reach does, and a later one replaces an earlier one.
            const bool isEnd = isIn<RecordForm>(each) || isIn<SettingsForm>(each) || isDialogOpen();
            if (isEnd && isOpen(each) && each->canAct() && !each->objectName().contains(others)) last = each;
        }
        return last;
    }
    /// What a press was answered with; nothing when it was done.
    QString refusal() {
        // An error notice goes before the errors at fields. An empty answer is what finish() takes
        // for success.
        for (const Notice& notice : *window_->stage().layer().notices()) {
            if (notice.isError) return notice.text;
        }
        for (const FieldFrame* each : window_->findChildren<FieldFrame*>()) {
            if (isOpen(each) && !each->error().isEmpty()) return each->objectName() + u": "_s + each->error();
        }
        return {};
    }
    /// Sevens suit most fields. The others say what they want.
    void correct(const QString& name) {
        QString wrongField, wish;
        for (const QPointer<Control>& each : takers()) {
            const auto* frame = qobject_cast<FieldFrame*>(each.data());
            if (frame && !frame->error().isEmpty()) {
                wrongField = each->objectName();
                wish = frame->error();
            }
            // What has to be written twice stands behind it.
            const bool isWrong = !wrongField.isEmpty() && each && each->objectName().startsWith(wrongField);
            // Fields before the first error stay as they are. With an error at "code", a following
            // "code-again" is filled with the same text, though it bears no error itself.
            if (!isWrong) continue;
            if (!inputOf(each)) {
                give(name, each);
                continue;
            }
            if (!tap(name, {each, -1})) continue;
            if (findSpot(window_.get(), u"number-pad-keys"_s)) {
                tapKey(name, u"keypad-1"_s);
                tapKey(name, u"number-pad-done"_s);
            } else if (each) {
                static const QRegularExpression example(u"\\w+/\\w+"_s);
                // An error that says "such as Asia/Tokyo" yields Asia/Tokyo. One without such a
                // pair yields nothing, and 7177 is written.
                const QString wanted = example.match(wish).captured();
                // Selects all that is there, so that the new text replaces the refused one and
                // isn't added to it.
                QTest::keyClick(inputOf(each), Qt::Key_A, Qt::ControlModifier);
                QInputMethodEvent text;
                text.setCommitString(wanted.isEmpty() ? u"7177"_s : wanted);
                QCoreApplication::sendEvent(inputOf(each), &text);
                rest();
            }
        }
        // The button at the end may lie where the keys were.
        cover(0);
        rest();
    }
    void finish(const QString& name) {
        // Nothing was scanned, nobody has an account, and sevens are neither money that goes back nor a place
        // in Mongolia.
        static const QRegularExpression unfinished(
            u"^(receive-save|transfer-dispatch|owner-sign-in|return-save|shop-place-save)$"_s);
        // The server doesn't hear of these.
        static const QRegularExpression hereOnly(
            u"filters-show$|^(counter-numbering|printer|sell-note)-save$"_s);
        // Up to five presses with four corrections between them; a refusal of the fifth is a
        // failure. The button is looked up each time, because a correction can rebuild the form,
        // and without one the form counts as ended.
        for (int tries = 0; tries < 5; ++tries) {
            Control* end = endOfForm();
            if (!end) return;
            const QString key = end->objectName();
            const QStringList before = picture();
            // Both states must be read before the tap, as they are what its effect is measured
            // against.
            const qint64 changesBefore = changes();
            const bool isTapped = tap(name, {end, -1});
            const QString why = refusal();
            // Only the first press has to change something that is seen. A later one may be
            // refused in the same words as before.
            if (isTapped && tries == 0 && picture() == before) wrong(name, key + u" does nothing"_s);
            // These ends must answer a press, but whether they store anything isn't asked.
            if (key.contains(unfinished)) return;
            if (why.isEmpty()) {
                ++ends_;
                // Whatever is stored for the server raises the highest number in the outbox. If it
                // stays the same, the form accepted the press and kept nothing.
                if (isTapped && changes() == changesBefore && !key.contains(hereOnly))
                    wrong(name, key + u" stores nothing"_s);
                return;
            }
            if (tries == 4) return wrong(name, key + u" is refused: "_s + why);
            correct(name);
        }
    }
    template <class Form>
    static bool isIn(const QWidget* widget) {
        // The widget itself counts as well. The climb ends at null when no such form is around it,
        // which makes the answer false.
        while (widget && !qobject_cast<const Form*>(widget))
            widget = widget->parentWidget();
        return widget;
    }

    void look(const QString& name) override {
        const auto all = takers();
        // A place with nothing to write into is no form: its switches and choices alone are passed
        // over, and nothing is pressed there.
        if (std::ranges::none_of(all, [](const auto& each) { return inputOf(each); })) return;
        ++forms_;
        for (const QPointer<Control>& each : all) {
            // An earlier answer may have deleted, hidden or disabled this one. Fields that appear
            // on the way aren't in the list and get nothing here.
            if (each && isOpen(each)) give(name, each);
        }
        cover(0);
        rest();
        finish(name);
    }

    TextKeys& keys_;
    int covered_ = 0;
    // taps_ decides on which side of the middle the next field is touched, and runs on from form
    // to form. The others are only counted for the line at the end.
    int taps_ = 0, forms_ = 0, ends_ = 0, texts_ = 0, numbers_ = 0, choices_ = 0, switches_ = 0;
};

struct Shape {
    QSize size;
    double textScale;
};

class Touching : public testing::TestWithParam<std::tuple<int, Shape>> {};

TEST_P(Touching, EverythingCanBeGivenByFinger) {
    const auto& [half, shape] = GetParam();
    // Each test opens a till and a window of its own. The temporary lives until the walk is over,
    // and then prints its counts.
    Fingertip(shape.size, shape.textScale).lookAtHalf(half);
}

// Two halves with three shapes make six tests. Half 0 takes the places 0, 2, 4 and so on, half 1
// the places between them.
INSTANTIATE_TEST_SUITE_P(, Touching,
                         testing::Combine(testing::Values(0, 1),
                                          testing::Values(Shape{{1366, 768}, 1}, Shape{{1024, 768}, 1.5},
                                                          Shape{{600, 768}, 1})));

}  // namespace
}  // namespace zeq
