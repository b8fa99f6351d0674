/*
 * Types a value into each field of a window, goes on with Tab and then checks that the value
 * stands in the field it was typed into. `look` lists the fields first, walks from the one in
 * focus until it meets a widget again, and at last names the listed fields that it never came to.
 * `Typist` counts forms and fields over its whole walk and prints both when it is destroyed.
 */
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QTextEdit>

#include "app/kit/forms/record_form.h"
#include "app/kit/pickers/date_fields.h"
#include "tests/looks/every_window.h"

namespace zeq {
namespace {

/// Somebody with a keyboard only: he types into each form from one Tab to the next, without looking up.
class Typist : public EveryWindow {
  public:
    Typist() : EveryWindow({1366, 768}, 1) {}
    ~Typist() override { std::printf("%d fields in %d forms\n", fields_, forms_); }

  private:
    void send(int key, const QString& text) {
        QKeyEvent event(QEvent::KeyPress, key, Qt::NoModifier, text);
        // Sent to the native window and not to a field, so that Qt itself finds the receiver by
        // the focus, as it does for a real keyboard.
        QCoreApplication::sendEvent(window_->windowHandle(), &event);
    }
    /// None: it takes no text.
    static std::optional<QString> textIn(const QWidget* widget) {
        if (const auto* line = qobject_cast<const QLineEdit*>(widget)) return line->text();
        if (const auto* note = qobject_cast<const QPlainTextEdit*>(widget)) return note->toPlainText();
        if (const auto* note = qobject_cast<const QTextEdit*>(widget)) return note->toPlainText();
        return {};
    }
    static bool takesText(const QWidget* widget) {
        const auto* line = qobject_cast<const QLineEdit*>(widget);
        // Asks whether there is a text at all: an empty field has one and passes.
        return textIn(widget) && widget->isVisible() && widget->isEnabled() && !(line && line->isReadOnly());
    }
    static QString nameOf(const QWidget* widget) {
        while (widget && widget->objectName().isEmpty())
            widget = widget->parentWidget();
        return widget ? widget->objectName() : u"nobody"_s;
    }
    std::set<QWidget*> fields() {
        std::set<QWidget*> all;
        for (QWidget* each : window_->findChildren<QWidget*>()) {
            if (takesText(each) && window_->stage().layer().isReachable(each)) all.insert(each);
        }
        return all;
    }

    bool isRecordOpen() {
        const auto forms = window_->findChildren<RecordForm*>();
        return std::ranges::any_of(
            forms, [this](const RecordForm* each) { return window_->stage().layer().isReachable(each); });
    }
    QString typeDay(const DateField& field, const QString& day) {
        for (const QChar each : day) {
            // For digits and the slash the code of the character is also Qt's code of the key, so
            // one value serves for both.
            send(each.unicode(), each);
            rest();
        }
        return field.text();
    }

    static void wrong(const QString& name, const QString& what) {
        ADD_FAILURE() << name.toStdString() << ": " << what.toStdString();
    }

    void look(const QString& name) override {
        const std::set<QWidget*> all = fields();
        if (all.empty()) return;
        ++forms_;
        const QWidget* first = window_->focusWidget();
        // With no focus at all `first` is null, takes no text and is reported as `nobody`.
        if (isRecordOpen() && !takesText(first)) wrong(name, u"opens at "_s + nameOf(first));
        std::set<const QWidget*> seen;
        for (int step = 0; step < 150; ++step) {
            QWidget* focus = window_->focusWidget();
            // Tab goes round in a circle, so the first widget met twice ends the walk. The 150
            // steps only bound a circle that is very long.
            if (!seen.insert(focus).second) break;
            if (auto* day = qobject_cast<DateField*>(focus)) {
                ++fields_;
                const QString tomorrow = formatSlashDate(today().addDays(1)), now = formatSlashDate(today());
                // Some take no day to come.
                if (typeDay(*day, tomorrow) != tomorrow && typeDay(*day, now) != now)
                    wrong(name, nameOf(day) + u" has "_s + day->text());
                send(Qt::Key_Tab, u"\t"_s);
                rest();
            } else if (takesText(focus)) {
                ++fields_;
                // The digits run from 2 to 9 and begin again at the ninth step, so neighbours get
                // different ones and a digit that lands next door is noticed.
                const QString before = *textIn(focus), typed = QString::number(2 + step % 8);
                // Leaving a field may rebuild the form and destroy it, which then counts as not
                // taken.
                const QPointer<QWidget> field = focus;
                send(typed.front().unicode(), typed);
                send(Qt::Key_Tab, u"\t"_s);
                rest();
                // Holding the digit isn't enough: a field with `12` that still has `12` after a 2
                // was typed took nothing. Only where the digit was the whole value before may the
                // text stay the same.
                const bool isTaken =
                    field && textIn(field)->contains(typed) && (*textIn(field) != before || before == typed);
                if (!isTaken)
                    wrong(name, nameOf(field) + u" has «%1», not %2; before: «%3»"_s.arg(
                                                    field ? *textIn(field) : QString(), typed, before));
            } else {
                send(Qt::Key_Tab, u"\t"_s);
                rest();
            }
        }
        // Listed anew, because typing can add and remove fields. Only those that were there both
        // before and after are expected to have been reached.
        for (const QWidget* each : fields()) {
            if (all.contains(const_cast<QWidget*>(each)) && !seen.contains(each))
                wrong(name, nameOf(each) + u" isn't reached by Tab"_s);
        }
    }

    int forms_ = 0, fields_ = 0;
};

class Typing : public testing::TestWithParam<int> {};

TEST_P(Typing, EachValueStandsWhereItWasMeant) {
    // Each half has a typist of its own, who lives until the walk is over.
    Typist().lookAtHalf(GetParam());
}

INSTANTIATE_TEST_SUITE_P(, Typing, testing::Values(0, 1));

}  // namespace
}  // namespace zeq
