/*
 * Shows each return that was begun but not ended, with a text on how far it got and buttons to
 * check, finish or give it up. The list widget watches the unfinished returns, the filings and the
 * signed-in staff, and a change in one of them leads to a refresh. That refresh first matches the
 * entries to the ids of the returns, then hands each entry its record. An entry works out its
 * progress from the filings of the sale and chooses text and buttons by it. Finishing runs in the
 * list's own flows, while checking and giving up are tasks of the entry's buttons.
 */
#include "app/receipts/ui/unfinished_returns.h"

#include "app/core/dots.h"
#include "app/core/text.h"
#include "app/fiscal/fiscal_module.h"
#include "app/fiscal/ui/unanswered_receipt.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/overlays/notices.h"
#include "app/receipts/ui/return_editor.h"
#include "app/server/staff_access.h"

namespace zeq {

namespace {

// The flag matters for an unanswered return alone: with it the text offers finishing or checking,
// without it checking has to come first. There is no default case, so a compiler can warn when a
// new progress has no text; none leaves the switch and takes the last text.
QString textOf(ReturnProgress progress, bool canAskAgain) {
    switch (progress) {
        case ReturnProgress::unanswered:
            if (canAskAgain)
                return u"И-баримт програмын хариу ирээгүй. Мөнгө буцаагдаагүй. Худалдан авагч хүлээж байвал дуусгана, эсвэл төлвийг шалгана."_s;
            return u"И-баримт програмын хариу ирээгүй. Мөнгө буцаагдаагүй. Эхлээд төлвийг шалгана."_s;
        case ReturnProgress::filed:
            return u"И-баримт аль хэдийн өөрчлөгдсөн. Буцаалтыг дуусгаад мөнгийг өгнө."_s;
        case ReturnProgress::annulled:
            return u"Мөнгө буцаагдаагүй, борлуулалт И-баримтгүй үлдсэн. Дуусгавал шинэ баримт гарна; цуцалбал И-баримтын жагсаалтаас дахин илгээнэ."_s;
        case ReturnProgress::none:
            break;
    }
    return u"Юу ч өөрчлөгдөөгүй, мөнгө буцаагдаагүй. Худалдан авагч бараагаа авч үлдсэн бол цуцална."_s;
}

}  // namespace

class UnfinishedEntry : public QWidget {
  public:
    // The labels already exist here through their member initializers, but the buttons do not. All
    // three have to be made before the layout below takes them.
    UnfinishedEntry(const Host& host, std::function<void(const QString&)> finish) : host_(host) {
        check_ = button(u"Төлөв шалгах"_s, KitButtonTone::tonal, [this] { return check(); });
        finish_ = button(u"Буцаалтыг дуусгах"_s, KitButtonTone::tonal,
                         [this, finish = std::move(finish)] { finish(record_.id); });
        giveUp_ = button(u"Буцаалтыг цуцлах"_s, KitButtonTone::quiet, [this] { return giveUp(); });
        column(this)->gap(6).add(title_).add(state_).add(
            &row()->gap(8).add(check_).add(finish_).add(giveUp_).stretch());
    }

    // Called again at each refresh for the same widget, so it sets every text, name and visibility
    // anew and leaves nothing of the former state standing.
    void show(const UnfinishedReturn& unfinished) {
        record_ = unfinished.record;
        const auto filings = host_.answer(FilingsOfSaleQuery{{}, record_.saleId});
        // A return at the books stage counts as filed whatever the filings say; for other stages
        // the filings of its sale decide.
        const ReturnProgress progress = unfinished.stage == ReturnPostingStage::books
                                            ? ReturnProgress::filed
                                            : returnProgressOf(record_.id, filings);
        const bool isUnanswered = progress == ReturnProgress::unanswered;
        const FiscalFiling* asked = unansweredTryOf(record_.id, filings);
        // Only an unanswered deletion may be asked for again. An unanswered try of another kind
        // leaves the check as the one way on.
        const bool canAskAgain = asked && asked->kind == FilingKind::deletion;
        title_->setText(withDots({u"Буцаалт "_s + record_.number, u"баримт №"_s + record_.saleNumber,
                                  formatMoney(record_.amount())}));
        state_->setText(textOf(progress, canAskAgain));
        check_->setObjectName(u"return-check-"_s + record_.id);
        finish_->setObjectName(u"return-finish-"_s + record_.id);
        giveUp_->setObjectName(u"return-give-up-"_s + record_.id);
        setShown(check_, isUnanswered);
        // An unanswered deletion shows both check and finish, another unanswered try shows check
        // alone, and a return that isn't waiting for an answer shows finish alone.
        setShown(finish_, !isUnanswered || canAskAgain);
        const QString refusal = returnsRefusal(host_).value_or(QString());
        // Passed on even when empty, so that a refusal from an earlier refresh is lifted. A
        // refusal leaves this button in its place but blocked, whereas giving up is hidden.
        finish_->setBlocked(refusal);
        // The customer's claim goes with it; the key beside it says who may.
        setShown(giveUp_, refusal.isEmpty() && canBeGivenUp(progress));
    }

  private:
    static KitButton* button(const QString& text, KitButtonTone tone, Work work) {
        auto* made = new KitButton({}, text, tone);
        made->setCompact(true);
        made->whenPressed(std::move(work));
        return made;
    }

    Task<> check() {
        // Read again at the press, since the answer may have come after the entry was last shown.
        // Then nothing is unanswered and nothing is asked.
        const auto filings = host_.answer(FilingsOfSaleQuery{{}, record_.saleId});
        const FiscalFiling* unanswered = unansweredTryOf(record_.id, filings);
        if (unanswered) co_await askWhatIsRegistered(this, host_, *unanswered);
    }

    Task<> giveUp() {
        // Copied before the question opens: a refresh may call show() meanwhile and replace the
        // record, and the change has to concern the return that was asked about.
        const QString id = record_.id;
        Question question{.title = u"Буцаалтыг цуцлах уу?"_s,
                          .confirm = u"Цуцлах"_s,
                          .message = u"Бараа худалдан авагчид үлдэнэ, мөнгө буцаахгүй."_s,
                          .cancel = u"Болих"_s,
                          .danger = true,
                          .key = u"return-give-up"_s};
        if (co_await ask(this, std::move(question))) host_.write(GiveReturnUpChange{{}, id});
    }

    const Host& host_;
    SaleReturnRecord record_;
    Label* title_ = paragraph({}, {.size = 15, .weight = TextWeight::bold});
    Label* state_ = paragraph({}, {.size = 14, .colour = &SurfaceTheme::inkMuted});
    KitButton *check_, *finish_, *giveUp_;
};

UnfinishedReturns::UnfinishedReturns(const Host& host, QWidget* parent)
    : QWidget(parent), host_(host), refresh_(this, [this] { refresh(); }) {
    Box* entries = &column()->gap(12);
    entries_ = std::make_unique<KeyedRows<UnfinishedEntry>>(entries);
    column(this)->gap(10).add(paragraph(u"Дуусаагүй буцаалт"_s, {.size = 14})).add(entries);
    refresh_.watch(host.answer(UnfinishedReturnsQuery{}));
    refresh_.watch(host.answer(FilingChangesQuery{}));
    refresh_.watch(host.answer(SignedInStaffQuery{}));
    refresh();
}

// The entries have to be set before they are filled, because at() is asked for the very ids that
// set() was given. With no unfinished return the whole widget hides, its heading included.
void UnfinishedReturns::refresh() {
    const std::vector<UnfinishedReturn>& unfinished = *host_.answer(UnfinishedReturnsQuery{});
    setShown(this, !unfinished.empty());
    QStringList ids;
    for (const UnfinishedReturn& each : unfinished)
        ids << each.record.id;
    entries_->set(ids, [this](const QString&) {
        return new UnfinishedEntry(host_, [this](const QString& id) {
            flows_.start(finishReturn(this, host_, id), u"finish a return"_s);
        });
    });
    for (const UnfinishedReturn& each : unfinished)
        entries_->at(each.record.id)->show(each);
}

}  // namespace zeq
