#pragma once

#include <gtest/gtest.h>

#include <QRegularExpression>
#include <QTest>

#include "app/core/device_settings.h"
#include "app/core/literals.h"
#include "app/core/open_page.h"
#include "app/database/database.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/motion/motion.h"
#include "app/kit/overlays/layer.h"
#include "app/kit/painted_parts.h"
#include "app/server/till_access.h"
#include "app/shell/menu.h"
#include "app/shell/ui/terminal_shell.h"
#include "app/shell/ui/till_pages.h"
#include "app/shell/ui/till_window.h"
#include "tests/business/year.h"

namespace zeq {

/// The window of a till that has been at work for a day, for somebody who goes through everything in it.
class EveryWindow : public Year {
  public:
    EveryWindow(QSize size, double textScale) : Year(7), textScale_(textScale) {
        setMotionPreferences({.animationsDisabled = true});
        liveDay(60min);
        open();
        pass(40min);
        till_ = business_.tills()[0].get();
        till_->restart([this](Till& till) { addTillPages(till, theme_, preferences_); });
        // Nobody touches it with a finger.
        till_->till().settings().setIdleLockMinutes(0);
        signInOwner();
        till_->database().run("UPDATE mirror_branches SET sales_channels = ?",
                              uR"(["register","table","counter","booking"])"_s);
        window_ = std::make_unique<TillWindow>(till_->till(), theme_, preferences_);
        preferences_.set({textScale_, true});
        window_->resize(size);
        window_->show();
        window_->activateWindow();
        rest();
    }
    ~EveryWindow() override { window_.reset(); }

    /// Every second place, from the first or from the next one.
    void lookAtHalf(int half) {
        QStringList places;
        for (const auto& section : menuSections())
            places << section.id;
        for (const ModulePage* page : till_->till().host().pages()) {
            const MenuPage* entry = menuPage(page->id);
            if (entry && entry->mode != PageMode::onlyCounter) places << page->id;
        }
        for (qsizetype i = half; i < places.size(); i += 2)
            lookAtPlace(places[i]);
        if (wanted_.isEmpty()) EXPECT_GT(places_, 20);
    }

  protected:
    /// At a place of the menu, or at what a press has opened there or turned it into.
    virtual void look(const QString& name) = 0;
    /// Whatever opens is deaf to presses at first.
    void rest() { business_.pass(600ms); }
    /// How often this till has written something that the server shall know.
    qint64 changes() {
        return till_->database().value<qint64>("SELECT MAX(seq) FROM outbox_records").value_or(0);
    }
    bool isDialogOpen() { return window_->stage().layer().isOpen(); }

    const double textScale_;
    Theme theme_;
    Observable<DisplayPreferences> preferences_;
    std::unique_ptr<TillWindow> window_;

  private:
    void signInOwner() {
        till_->signIn(shop::sampleId(u"staff-owner"_s), u"1111"_s);
        ASSERT_TRUE(*till_->till().access().signedIn());
        rest();
    }
    void go(const QString& place) {
        till_->till().host().write(OpenMenuChange{{}, place});
        rest();
    }
    QString place() {
        const auto* shell = window_->findChild<TerminalShell*>();
        if (!shell) return {};
        return shell->page() ? shell->page()->id : textOf(shell->section()).id;
    }

    /// The place itself, and what each kind of its buttons opens.
    void lookAtPlace(const QString& place) {
        if (!wanted_.isEmpty() && place != wanted_) return;
        go(place);
        if (this->place() != place) return;
        ++places_;
        look(place);
        std::set<QString> done, seenThrough;
        while (const auto next = nextPress(done, seenThrough)) {
            const std::set<QString> before = shownKeys();
            // Nobody presses what has scrolled away.
            const QWidget* pressed = next->spot.widget;
            revealInScrollArea(pressed, lookOf(pressed).units(QRectF(next->spot.box())));
            next->spot.press();
            rest();
            const bool isFirst = done.insert(kindOf(next->key)).second;
            if (isFirst && (isDialogOpen() || next->isView || isOtherSide(before)))
                look(place + u'~' + next->key);
            for (int tries = 0; isDialogOpen() && tries < 6; ++tries)
                leaveDialog();
            ASSERT_FALSE(isDialogOpen()) << place.toStdString() << ' ' << next->key.toStdString();
            preferences_.set({textScale_, true});
            // Some buttons end somebody's work.
            if (!*till_->till().access().signedIn()) signInOwner();
            if (this->place() != place) go(place);
        }
    }

    void leaveDialog() {
        QWidget* focus = window_->focusWidget();
        if (findSpot(window_.get(), u"record-leave"_s))
            findSpot(window_.get(), u"question-yes"_s).press();
        else
            QTest::keyClick(focus ? focus : window_.get(), Qt::Key_Escape);
        rest();
    }

    struct Press {
        QString key;
        Spot spot;
        /// Shows another side of the same page.
        bool isView;
    };
    static QString kindOf(QString key) {
        static const QRegularExpression number(u"[0-9a-f]{8}-[-0-9a-f]{27}|\\d+"_s);
        return key.remove(number);
    }
    /// First all that stands on this side of the page, what takes something away at the end; then the other
    /// sides, and each once more when all were seen: what was pressed meanwhile may have led away from one.
    std::optional<Press> nextPress(const std::set<QString>& done, std::set<QString>& seenThrough) {
        static const QRegularExpression barred(
            u"^menu-|^breadcrumb|^header|posapi-status|sync-status|update|lock|open-office"_s);
        static const QRegularExpression taking(u"clear|remove|cancel|hold|void|close"_s);
        std::optional<Press> last, side, again;
        for (const Press& press : presses()) {
            const bool isDone = done.contains(kindOf(press.key));
            if (kindOf(press.key).isEmpty() || press.key.contains(barred)) continue;
            if (press.isView) {
                std::optional<Press>& view = isDone ? again : side;
                if (!view && !seenThrough.contains(press.key)) view = press;
            } else if (!isDone) {
                if (!press.key.contains(taking)) return press;
                if (!last) last = press;
            }
        }
        if (last) return last;
        if (side || !again) return side;
        seenThrough.insert(again->key);
        return again;
    }
    std::set<QString> shownKeys() {
        std::set<QString> keys;
        for (const Press& press : presses())
            keys.insert(press.key);
        return keys;
    }
    bool isOtherSide(const std::set<QString>& before) {
        const auto now = shownKeys();
        const auto stayed =
            std::ranges::count_if(before, [&now](const QString& key) { return now.contains(key); });
        return stayed * 3 < std::ssize(before) * 2;
    }
    std::vector<Press> presses() {
        std::vector<Press> all;
        for (QWidget* widget : window_->findChildren<QWidget*>()) {
            auto* control = dynamic_cast<Control*>(widget);
            if (!control || !control->isVisibleTo(window_.get())) continue;
            const auto* parts = dynamic_cast<const PartsControl*>(control);
            if (!parts && control->canAct()) all.push_back({control->objectName(), {control, -1}, false});
            // Of long lists the first will do.
            const bool isChoice = control->inherits("zeq::KitSegmentedChoice");
            for (int part = 0; parts && part < std::min(parts->partCount(), isChoice ? 12 : 2); ++part)
                all.push_back({parts->part(part).key, {control, part}, isChoice});
        }
        return all;
    }

    /// Empty: all.
    const QString wanted_ = qEnvironmentVariable("ZEQ_PLACE");
    int places_ = 0;
    PlayedTill* till_;
};

}  // namespace zeq
