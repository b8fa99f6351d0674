#include "app/shell/ui/sync_details.h"

#include "app/bookings/ui/refused_bookings.h"
#include "app/core/literals.h"
#include "app/core/open_page.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/keyed_rows.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/layout/surface.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/app_dialog.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/receipts/ui/unfinished_returns.h"
#include "app/sale/sale.h"
#include "app/server/till_access.h"
#include "app/shell/till.h"
#include "app/shell/ui/sync_status.h"
#include "app/sync/sync.h"
#include "app/tables/tables.h"

namespace zeq {

namespace {

Label* text(const QString& key, ThemeColour colour = &SurfaceTheme::ink) {
    Label* line = paragraph({}, {.size = 14, .colour = std::move(colour)});
    line->setObjectName(key);
    return line;
}

void showLine(Label* line, const QString& text) {
    line->setText(text);
    setShown(line, !text.isEmpty());
}

/// Something that the server refused, and what a person can do about it.
class RefusedEntry : public QWidget {
  public:
    RefusedEntry(Till& till, std::function<void()> close) : till_(till), close_(std::move(close)) {
        text_ = text({}, &SurfaceTheme::inkMuted);
        again_ = new KitButton({}, u"Дахин илгээх"_s, KitButtonTone::tonal);
        again_->whenPressed([this] {
            till_.sync().sendAgain(shown_.operationIds, till_.access().signedIn()->value().staffId);
        });
        aside_ = new KitButton({}, u"Жагсаалтаас хасах"_s, KitButtonTone::quiet);
        aside_->whenPressed([this] { return putAside(); });
        settle_ = new KitButton({}, u"Шийдэх"_s, KitButtonTone::tonal);
        settle_->whenPressed([this] { return settle(); });
        for (KitButton* button : {again_, aside_, settle_})
            button->setCompact(true);
        auto* buttons = row();
        buttons->gap(8).add(again_).add(settle_).add(aside_).stretch();
        column(this)->gap(4).add(text_).add(buttons);
    }

    void show(const RefusedLine& refused) {
        shown_ = refused;
        text_->setObjectName(refused.line.key);
        text_->setText(refused.line.text);
        again_->setObjectName(u"sync-again-"_s + refused.operationIds[0]);
        aside_->setObjectName(u"sync-aside-"_s + refused.operationIds[0]);
        settle_->setObjectName(u"sync-settle-"_s + refused.operationIds[0]);
        setShown(again_, refused.canSendAgain);
        // One on which the server fails is tried again.
        const bool isLost =
            refused.isBooking && till_.bookings().book().findRefused(refused.operationIds[0]).has_value();
        setShown(settle_, isLost);
        setShown(aside_, !refused.isBooking);
        again_->setEnabled(till_.access().signedIn()->has_value());
        aside_->setBlocked(permissionRefusal(till_.host(), Permission::settingsWrite).value_or(QString()));
        // A deposit may leave the drawer.
        settle_->setBlocked(permissionRefusal(till_.host(), Permission::ordersCreate).value_or(QString()));
    }

  private:
    Task<> settle() {
        BookingsModule& bookings = till_.bookings();
        const auto booking = bookings.book().findRefused(shown_.operationIds[0]);
        if (!booking) co_return;
        co_await settleRefusedBooking(this, bookings, till_.host(), *booking);
        const auto* draft = std::get_if<AppointmentDraft>(&*bookings.panel());
        if (!draft || draft->replaces != booking->operationId) co_return;
        // Another time is chosen where appointments are made.
        till_.host().write(LeaveTableChange());
        till_.host().answer(ChosenSaleModeState{}).set(SaleMode::booking);
        till_.host().write(OpenMenuChange{{}, u"sell"_s});
        close_();
    }

    Task<> putAside() {
        const QStringList operations = shown_.operationIds;
        const Question question{.title = u"Жагсаалтаас хасах уу?"_s,
                                .confirm = u"Хасах"_s,
                                .message = shown_.question,
                                .danger = true,
                                .key = u"sync-aside-confirm"_s};
        if (co_await ask(this, question)) till_.sync().putAside(operations);
    }

    Till& till_;
    std::function<void()> close_;
    RefusedLine shown_;
    Label* text_;
    KitButton *again_, *aside_, *settle_;
};

class RefusedList : public QWidget {
  public:
    /// `all`: the key of a button that clears the whole list; empty: each entry needs a decision of its own.
    RefusedList(Till& till, const QString& heading, const QString& all, std::function<void()> close)
        : till_(till),
          close_(std::move(close)),
          hasAll_(!all.isEmpty()),
          list_(column()),
          entries_(&list_->gap(10)) {
        Label* title = text({});
        title->setText(heading);
        all_ = new KitButton(all, u"Бүгдийг жагсаалтаас хасах"_s, KitButtonTone::quiet);
        all_->setCompact(true);
        all_->whenPressed([this] { return putAllAside(); });
        auto* buttons = row();
        buttons->add(all_).stretch();
        column(this)->gap(8).add(title).add(buttons).add(list_);
    }

    void show(const std::vector<RefusedLine>& refused) {
        setShown(this, !refused.empty());
        // While the list gets shorter each press still means the entry under the finger.
        QStringList ids;
        for (const RefusedLine& line : refused)
            ids << line.operationIds[0];
        entries_.set(ids, [this](const QString&) { return new RefusedEntry(till_, close_); });
        for (const RefusedLine& line : refused)
            entries_.at(line.operationIds[0])->show(line);
        setShown(all_, hasAll_ && refused.size() > 1);
        all_->setBlocked(permissionRefusal(till_.host(), Permission::settingsWrite).value_or(QString()));
        shown_.clear();
        for (const RefusedLine& line : refused)
            shown_ << line.operationIds;
    }

  private:
    Task<> putAllAside() {
        // What is refused meanwhile nobody has seen.
        const QStringList operations = shown_;
        const Question question{
            .title = u"Жагсаалтаас хасах уу?"_s,
            .confirm = u"Хасах"_s,
            .message = u"%1 өөрчлөлт серверт бүртгэгдэхгүй үлдэнэ."_s.arg(operations.size()),
            .danger = true,
            .key = u"sync-aside-confirm"_s};
        if (co_await ask(this, question)) till_.sync().putAside(operations);
    }

    Till& till_;
    std::function<void()> close_;
    bool hasAll_;
    QStringList shown_;
    KitButton* all_;
    Box* list_;
    KeyedRows<RefusedEntry> entries_;
};

/// The lines of the dialog: each is there once and shows only while it has something to say.
class SyncDetails : public QWidget {
  public:
    SyncDetails(Till& till, const std::function<void()>& close)
        : till_(till), refusals_(till.database(), readRefusals), refresh_(this, [this] { refresh(); }) {
        clock_ = text(u"sync-clock-skew-detail"_s, &AppColors::warningText);
        push_ = text(u"sync-push-line"_s);
        pushFailure_ = text(u"sync-push-failure"_s, &AppColors::warningText);
        pull_ = text(u"sync-pull-line"_s);
        failure_ = text(u"sync-pull-failure"_s, &AppColors::warningText);
        refused_ = new RefusedList(till, refusedHeading, {}, close);
        undone_ = new RefusedList(till, undoneHeading, u"sync-aside-all"_s, close);
        auto* lines = column(this);
        lines->gap(10)
            .add(clock_)
            .add(push_)
            .add(pushFailure_)
            .add(pull_)
            .add(failure_)
            .add(refused_)
            .add(undone_);
        lines->add(new UnfinishedReturns(till.host())).add(strandedPanel()).stretch();
        watchSync(refresh_, till);
        refresh_.watch(till.access().signedIn());
        refresh_.watch(refusals_);
        refresh();
    }

    KitButton* pushButton() {
        push = new KitButton(u"sync-push-now"_s, u"Одоо илгээх"_s, KitButtonTone::tonal);
        push->whenPressed([this] { till_.sync().push().startWithFailed(); });
        return push;
    }
    KitButton* pullButton() {
        pull = new KitButton(u"sync-pull-now"_s, u"Одоо татах"_s, KitButtonTone::tonal);
        pull->whenPressed([this] { till_.sync().pull().start(); });
        return pull;
    }

  private:
    QWidget* strandedPanel() {
        strandedText_ = text({});
        discard_ = new KitButton(u"sync-stranded-discard"_s, u"Устгах"_s, KitButtonTone::secondary);
        discard_->whenPressed([this] { return discardStranded(); });
        auto* line = row();
        line->gap(12).add(strandedText_, 1).add(discard_);
        mayNotDiscard_ = text(u"sync-stranded-refusal"_s, &SurfaceTheme::inkMuted);
        auto* lines = column();
        lines->gap(6).add(line).add(mayNotDiscard_);
        stranded_ = holder(lines);
        stranded_->setObjectName(u"sync-stranded"_s);
        return stranded_;
    }

    Task<> discardStranded() {
        const Question question{.title = u"Бичлэг устгах уу?"_s,
                                .confirm = u"Устгах"_s,
                                .message = syncViewOf(till_).strandedQuestion,
                                .danger = true,
                                .key = u"sync-stranded-confirm"_s};
        if (co_await ask(this, question)) till_.sync().discardStrandedOperations();
    }

    void refresh() {
        const SyncView now = syncViewOf(till_, *refusals_);
        showLine(clock_, now.clockSkew);
        showLine(push_, now.pushLine);
        showLine(pushFailure_, now.pushFailure);
        showLine(pull_, now.pullLine);
        showLine(failure_, now.pullFailure);
        refused_->show(now.refused);
        undone_->show(now.undone);
        strandedText_->setText(now.stranded);
        setShown(stranded_, !now.stranded.isEmpty());
        const auto refusal = permissionRefusal(till_.host(), Permission::settingsWrite);
        discard_->setEnabled(!refusal);
        showLine(mayNotDiscard_, refusal.value_or(QString()));
        if (push) push->setEnabled(!till_.sync().push().status()->isRunning);
        if (pull) pull->setEnabled(!till_.sync().pull().status()->isRunning);
    }

    Till& till_;
    Live<std::vector<RefusedOperation>> refusals_;
    Label *clock_, *push_, *pushFailure_, *pull_, *failure_, *strandedText_, *mayNotDiscard_;
    RefusedList *refused_, *undone_;
    QWidget* stranded_;
    KitButton* discard_;
    QPointer<KitButton> push, pull;
    Refresh refresh_;
};

}  // namespace

Task<> showSyncDetails(const QWidget* from, Till& till) {
    const auto build = [&till](const Answer<Done>& answer) -> QWidget* {
        auto* details = new SyncDetails(till, [answer] { answer.dismiss(); });
        auto* close = new KitButton(u"sync-details-close"_s, u"Хаах"_s);
        close->whenPressed([answer] { answer.dismiss(); });
        return new KitDialogFrame(u"sync-details"_s, u"Сервер рүү илгээх"_s, new ScrollBox(details),
                                  {details->pushButton(), details->pullButton(), close});
    };
    const OverlayOptions options{.name = u"Сервер рүү илгээх"_s, .width = 560};
    co_await showAppDialog<Done>(from, build, options);
}

}  // namespace zeq
