#include "app/shell/ui/sync_details.h"

#include "app/core/literals.h"
#include "app/kit/app_dialog.h"
#include "app/kit/box.h"
#include "app/kit/kit_button.h"
#include "app/kit/kit_dialog.h"
#include "app/kit/label.h"
#include "app/kit/scroll_box.h"
#include "app/kit/surface.h"
#include "app/receipts/returns.h"
#include "app/shell/till.h"
#include "app/sync/sync_view.h"

namespace zeq {

namespace {

/// The lines of the dialog: each is there once and shows only while it has something to say.
class SyncDetails : public QWidget {
  public:
    explicit SyncDetails(Till& till) : till_(till), refresh_(this, [this] { refresh(); }) {
        clock_ = text(u"sync-clock-skew-detail"_s, &AppColors::warningText);
        push_ = text(u"sync-push-line"_s);
        pull_ = text(u"sync-pull-line"_s);
        failure_ = text(u"sync-pull-failure"_s, &AppColors::warningText);
        refusedTitle_ = text({});
        auto* lines = column(this);
        lines->gap(10).add(clock_).add(push_).add(pull_).add(failure_).add(refusedTitle_);
        refused_ = column();
        refused_->gap(6);
        lines->add(refused_).add(returnsPanel()).add(strandedPanel());
        refresh_.watch(till.sync().summary());
        refresh_.watch(till.sync().push().status());
        refresh_.watch(till.sync().pull().status());
        refresh_.watch(till.access().api().clockSkew());
        refresh_.watch(till.access().signedIn());
        refresh_.watch(till.host().answer(UnfinishedReturnsQuery{}));
        refresh();
    }

    KitButton* pushButton() {
        push = new KitButton(u"sync-push-now"_s, u"Одоо илгээх"_s, KitButtonTone::tonal);
        push->whenPressed([this] { till_.sync().push().start(); });
        return push;
    }
    KitButton* pullButton() {
        pull = new KitButton(u"sync-pull-now"_s, u"Одоо татах"_s, KitButtonTone::tonal);
        pull->whenPressed([this] { till_.sync().pull().start(); });
        return pull;
    }

  private:
    static Label* text(const QString& key, ThemeColour colour = &SurfaceTheme::ink) {
        Label* line = paragraph({}, {.size = 14, .colour = std::move(colour)});
        line->setObjectName(key);
        return line;
    }

    QWidget* returnsPanel() {
        returnsText_ = text(u"sync-returns"_s, &SurfaceTheme::inkMuted);
        auto* finish = new KitButton(u"sync-finish-returns"_s, u"Буцаалтыг дуусгах"_s, KitButtonTone::tonal);
        finish->whenPressed([this] { return till_.host().carryOut(FinishReturnsCommand()); });
        returns_ = holder(&column()->gap(8).add(text({})).add(returnsText_).add(finish, 0, Qt::AlignLeft));
        static_cast<Label*>(returns_->layout()->itemAt(0)->widget())->setText(returnsHeading);
        return returns_;
    }

    QWidget* strandedPanel() {
        strandedText_ = text({});
        discard_ = new KitButton(u"sync-stranded-discard"_s, u"Устгах"_s, KitButtonTone::secondary);
        discard_->whenPressed([this] { return discardStranded(); });
        auto* lines = row();
        lines->gap(12).add(strandedText_, 1).add(discard_);
        stranded_ = holder(lines);
        stranded_->setObjectName(u"sync-stranded"_s);
        return stranded_;
    }

    Task<> discardStranded() {
        const Question question{.title = u"Бичлэг устгах уу?"_s,
                                .confirm = u"Устгах"_s,
                                .message = view().strandedQuestion,
                                .danger = true,
                                .key = u"sync-stranded-confirm"_s};
        if (co_await ask(this, question)) till_.sync().discardStrandedOperations();
    }

    SyncView view() const { return describeSync(syncFactsOf(till_)); }

    static void show(Label* line, const QString& text) {
        line->setText(text);
        setShown(line, !text.isEmpty());
    }

    void refresh() {
        const SyncView now = view();
        show(clock_, now.clockSkew);
        show(push_, now.pushLine);
        show(pull_, now.pullLine);
        show(failure_, now.pullFailure);
        show(refusedTitle_, now.refused.empty() ? QString() : refusedHeading);
        while (refused_->count() > int(now.refused.size()))
            delete refused_->takeAt(refused_->count() - 1)->widget();
        while (refused_->count() < int(now.refused.size()))
            refused_->add(text({}, &SurfaceTheme::inkMuted));
        for (size_t i = 0; i < now.refused.size(); ++i) {
            auto* line = static_cast<Label*>(refused_->itemAt(int(i))->widget());
            line->setObjectName(now.refused[i].key);
            line->setText(now.refused[i].text);
        }
        QStringList returns;
        for (const SyncLine& line : now.returns)
            returns += line.text;
        returnsText_->setText(returns.join(u'\n'));
        setShown(returns_, !returns.isEmpty());
        strandedText_->setText(now.stranded);
        setShown(stranded_, !now.stranded.isEmpty());
        discard_->setBlocked(
            permissionRefusal(*till_.access().signedIn(), u"settings.write"_s).value_or(QString()));
        if (push) push->setEnabled(!till_.sync().push().status()->isRunning);
        if (pull) pull->setEnabled(!till_.sync().pull().status()->isRunning);
    }

    Till& till_;
    Label *clock_, *push_, *pull_, *failure_, *refusedTitle_, *strandedText_;
    Box* refused_;
    Label* returnsText_;
    QWidget *returns_, *stranded_;
    KitButton* discard_;
    QPointer<KitButton> push, pull;
    Refresh refresh_;
};

}  // namespace

SyncFacts syncFactsOf(Till& till) {
    SyncFacts facts{*till.sync().summary(),
                    *till.sync().push().status(),
                    *till.sync().pull().status(),
                    *till.access().api().clockSkew(),
                    {}};
    for (const auto& [record, stage] : *till.host().answer(UnfinishedReturnsQuery{}))
        facts.returns.push_back({record.id, record.number, int(stage)});
    return facts;
}

Task<> showSyncDetails(const QWidget* from, Till& till) {
    const auto build = [&till](const Answer<Done>& answer) -> QWidget* {
        auto* details = new SyncDetails(till);
        auto* close = new KitButton(u"sync-details-close"_s, u"Хаах"_s);
        close->whenPressed([answer] { answer.dismiss(); });
        return new KitDialogFrame(u"sync-details"_s, u"Сервер рүү илгээх"_s, new ScrollBox(details),
                                  {details->pushButton(), details->pullButton(), close});
    };
    const OverlayOptions options{.name = u"Сервер рүү илгээх"_s, .width = 560};
    co_await showAppDialog<Done>(from, build, options);
}

}  // namespace zeq
