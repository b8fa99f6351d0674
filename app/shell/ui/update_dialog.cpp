/*
 * Shows the shop that another release is offered: a pill that opens a dialog where the update can
 * be put off, agreed to for the next start, or run at once. Pill and dialog both read the one
 * UpdateStatus kept by the till's UpdateConsent and redraw when it changes. The buttons only call
 * request() or updateNow(), and whatever comes of that returns through the status, so the dialog
 * yields no result of its own.
 */
#include "app/shell/ui/update_dialog.h"

#include "app/core/day_text.h"
#include "app/core/literals.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/surface.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/app_dialog.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/shell/till.h"
#include "app/shell/update_consent.h"

namespace zeq {

namespace {

constexpr double widest = 520;

QString textOf(UpdateBlock block) {
    switch (block) {
        case UpdateBlock::noLauncher:
            return u"Энэ кассыг эхлүүлэгч нээгээгүй тул шинэчлэлийг тэмдэглэх боломжгүй. Дэлгэцийн товчлол "
                   u"ZEQ "
                   u"эхлүүлэгч рүү заасан эсэхийг шалгана уу."_s;
        case UpdateBlock::couldNotRecord:
            return u"Шинэчлэх хүсэлтийг бичиж чадсангүй. Суулгасан хавтас бичих эрхгүй байна."_s;
        case UpdateBlock::notLoaded:
            return u"Шинэ хувилбарыг татаж чадсангүй. Интернэтээ шалгаад дахин оролдоно уу."_s;
        // Stands for couldNotRestart. A value added to UpdateBlock needs its own case, or it is
        // shown with this text.
        default:
            return u"ZEQ дахин нээгдсэнгүй. Дараагийн нээлтэд шинэчилнэ."_s;
    }
}

// checkFailed matters only in the first branch: a failed check leaves no latest release, so there
// is nothing to compare with.
QStringList linesOf(const UpdateStatus& status) {
    if (!status.hasNewerRelease()) {
        return {
            status.checkFailed
                ? u"Шинэ хувилбар байгаа эсэхийг шалгаж чадсангүй. Интернэтээ шалгаад дахин оролдоно уу."_s
                : u"Энэ касс хамгийн сүүлийн хувилбар дээр байна."_s};
    }
    // latest can be read from here on, since hasNewerRelease() requires it. It compares for
    // difference, not order: with 2.5 running and 2.4 offered, 2.4 is listed as the new version.
    QStringList lines{u"Одоогийн хувилбар: "_s + status.currentVersion,
                      u"Шинэ хувилбар: "_s + status.latest->version};
    if (status.latest->releasedAt)
        lines << u"Гарсан: "_s + formatSlashDate(businessDay(*status.latest->releasedAt));
    if (!status.latest->notes.isEmpty()) lines << status.latest->notes;
    lines << (status.isRequested() ? u"Дараагийн нээлтэд шинэчилнэ. Одоо ч болно."_s
                                   : u"Одоо шинэчилбэл ZEQ хаагдаад шинээр нээгдэнэ."_s);
    return lines;
}

/// Follows the status while the dialog is open.
class UpdateDetails : public QWidget {
  public:
    // The widgets start without text, so the last call fills them. It has to come after text_ and
    // reason_ are made, because refresh() writes to both.
    UpdateDetails(Till& till, const Answer<Done>& answer)
        : till_(till),
          close_(new KitButton(u"update-close"_s, {})),
          later_(new KitButton(u"update-request"_s, {}, KitButtonTone::secondary)),
          now_(new KitButton(u"update-now"_s, u"Одоо шинэчлэх"_s)),
          refresh_(this, [this] { refresh(); }) {
        text_ = paragraph({}, {.size = 15});
        reason_ = paragraph({}, {.size = 14, .colour = &AppColors::warningText});
        reason_->setObjectName(u"update-block-reason"_s);
        column(this)->gap(12).add(text_).add(reason_);
        close_->whenPressed([answer] { answer.dismiss(); });
        // Leaves the dialog open: the changed status gives the button its other label and disables
        // it.
        later_->whenPressed([this] { till_.update().request(); });
        now_->whenPressed([this] { return till_.update().updateNow(till_.host()); });
        refresh_.watch(till.update().status());
        refresh();
    }

    QList<QWidget*> buttons() const { return {close_, later_, now_}; }

  private:
    void refresh() {
        const UpdateStatus& status = *till_.update().status();
        text_->setText(linesOf(status).join(u'\n'));
        const bool hasRelease = status.hasNewerRelease();
        // A block can be set while there is nothing to install: without a launcher each check ends
        // in noLauncher. The reason is therefore shown only next to a release.
        reason_->setText(status.block && hasRelease ? textOf(*status.block) : QString());
        setShown(reason_, !reason_->text().isEmpty());
        close_->setLabel({hasRelease ? u"Одоо биш"_s : u"Хаах"_s});
        // Without a release this is the only button left, so it becomes the primary one.
        close_->setTone(hasRelease ? KitButtonTone::quiet : KitButtonTone::primary);
        setShown(later_, hasRelease);
        setShown(now_, hasRelease);
        later_->setLabel({status.isRequested() ? u"Дараа шинэчилнэ"_s : u"Дараа шинэчлэх"_s});
        // After notLoaded this button is off, as any block stops canRequest(), while the one for
        // updating now stays on so that the download can be tried again.
        later_->setEnabled(status.canRequest());
        now_->setEnabled(status.canUpdateNow());
    }

    Till& till_;
    Label *text_, *reason_;
    KitButton *close_, *later_, *now_;
    Refresh refresh_;
};

}  // namespace

// The check isn't waited for: the dialog opens with what is known so far, and UpdateDetails takes
// in the answer when it comes.
Task<> showUpdateDialog(const QWidget* from, Till& till) {
    const QString title = u"Програмын шинэчлэл"_s;
    // What stood in the way of an earlier try may be gone.
    till.update().check();
    // Capturing by reference works because title and from live in this coroutine's frame, which
    // lasts until the dialog has been answered.
    const auto build = [&](const Answer<Done>& answer) -> QWidget* {
        auto* details = new UpdateDetails(till, answer);
        const Look& look = lookOf(from);
        // Keeps 80 units of the window free: a window 480 wide gives 400, one 1280 wide gives the
        // full 520.
        details->setMinimumWidth(look.px(std::min(widest, look.window.width() - 80)));
        return new KitDialogFrame(u"update-dialog"_s, title, details, details->buttons());
    };
    const OverlayOptions options{.name = title, .width = widest + 48};
    co_await showAppDialog<Done>(from, build, options);
}

Pill* updatePill(Till& till) {
    auto* pill = kitStatusPill({}, Tone::news, u"update-status"_s);
    pill->whenPressed([pill, &till] { return showUpdateDialog(pill, till); });
    const auto refresh = [pill, &till] {
        const UpdateStatus& status = *till.update().status();
        pill->setText(status.isRequested() ? u"Дараагийн нээлтэд шинэчилнэ"_s : u"Шинэ хувилбар"_s,
                      status.isRequested() ? Tone::plain : Tone::news);
        pill->setProperty("wanted", status.hasNewerRelease());
        setShown(pill, status.hasNewerRelease());
    };
    // Watching covers later changes, and the call below sets the first picture. The handler keeps
    // a reference to the till, which must outlive the pill.
    till.update().status().watch(pill, refresh);
    refresh();
    return pill;
}

}  // namespace zeq
