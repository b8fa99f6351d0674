/*
 * Decides whether a member who signed in with a password is to be asked for a PIN, and shows the
 * dialog that takes it twice and saves it. `ownerToAskForPin` gives the id to ask for, and
 * `showOwnerPinDialog` builds the form and waits for its answer. The form checks both entries,
 * waits for `saveOwnPin`, then starts a push without waiting for it and dismisses the answer. A
 * failed save leaves the dialog open for another try.
 */
#include "app/shell/ui/owner_pin_dialog.h"

#include "app/core/literals.h"
#include "app/database/database.h"
#include "app/kit/input/tab_stops.h"
#include "app/kit/layout/box.h"
#include "app/kit/overlays/app_dialog.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/overlays/notices.h"
#include "app/server/pin_hash.h"
#include "app/server/staff_changes.h"
#include "app/server/till_access.h"
#include "app/shell/till.h"
#include "app/shell/ui/pin_dots_field.h"
#include "app/sync/sync.h"

namespace zeq {

namespace {

constexpr int digits = 4;

std::optional<MirrorStaffRow> signedInRow(Till& till) {
    const auto& access = *till.access().signedIn();
    return access ? staffRowById(till.database(), access->staffId) : std::nullopt;
}

class OwnerPinForm : public QWidget {
  public:
    OwnerPinForm(Till& till, bool hasPin, Answer<Done> answer) : till_(till), answer_(std::move(answer)) {
        first_ = new PinDotsField(u"owner-pin"_s, u"Шинэ ПИН"_s);
        second_ = new PinDotsField(u"owner-pin-repeat"_s, u"ПИН давтах"_s);
        column(this)->gap(16).insets(4, 0).add(explanation(hasPin)).add(first_).add(second_);
        connect(first_, &CodeEntry::textEdited, this, [this](const QString& text) {
            first_->setError({});
            if (text.size() == digits) leadOnTo(*second_);
        });
        connect(first_, &CodeEntry::submitted, this, [this] { second_->setFocus(); });
        connect(second_, &CodeEntry::textEdited, this, [this] { second_->setError({}); });
        // `save` is read when Enter is pressed, not here: the button is made only a few lines
        // below. Enter and a click both go through `store`.
        connect(second_, &CodeEntry::submitted, this, [this] { save->press(); });
        later = new KitButton(u"owner-pin-later"_s, u"Дараа"_s, KitButtonTone::secondary);
        later->whenPressed([answer = answer_] { answer.dismiss(); });
        save = new KitButton(u"owner-pin-save"_s, u"Хадгалах"_s);
        save->whenPressed([this] { return store(); });
        first_->setAutofocus(true);
    }

    // Public because `showOwnerPinDialog` hands them to the dialog's frame; the form itself
    // doesn't lay them out.
    KitButton *later, *save;

  private:
    static Label* explanation(bool hasPin) {
        return paragraph(hasPin
                             ? u"Нэрээр нэвтрэхэд ПИН яг 4 оронтой байна. Таны ПИН 4 оронтой бол «Дараа»-г "
                               u"дарна уу. Үгүй бол шинэ 4 оронтой ПИН оруулна уу."_s
                             : u"Дараа нь нэр, ПИН-ээр нэвтэрнэ"_s,
                         {.size = 15});
    }

    // While a save runs the digits can't change and the dialog can't be put off. `save` isn't
    // touched here.
    void setSaving(bool saving) {
        for (QWidget* part : std::initializer_list<QWidget*>{first_, second_, later})
            part->setEnabled(!saving);
    }

    // The repeat is compared only when the PIN passes the format check, so at most one of the two
    // errors shows and the focus goes to one field. With "1234" and "1243" it is the second.
    Task<> store() {
        const QString pin = first_->text();
        const bool isWrong = checkPinFormat(pin).has_value();
        const bool differs = !isWrong && second_->text() != pin;
        first_->setError(isWrong ? u"4 оронтой тоо оруулна уу."_s : QString());
        second_->setError(differs ? u"Хоёр ПИН таарахгүй байна."_s : QString());
        if (isWrong) first_->setFocus();
        if (differs) second_->setFocus();
        if (isWrong || differs) co_return;
        setSaving(true);
        bool isSaved = false;
        try {
            co_await saveOwnPin(till_.access().moduleApi(), pin);
            isSaved = true;
        } catch (...) {
            reportFailure(std::current_exception(), u"save the owner's PIN"_s);
        }
        // Comes before any focus is set, since Qt gives none to a disabled widget. The catch block
        // doesn't return, so success and failure both pass here.
        setSaving(false);
        if (!isSaved) {
            second_->setError(u"ПИН хадгалагдсангүй. Дахин оролдоно уу."_s);
            second_->setFocus();
            co_return;
        }
        // Started and not awaited: the save is done by now, and the dialog closes without the
        // server's answer.
        till_.sync().push().start();
        showNotice(this, u"ПИН хадгалагдлаа. Сервер рүү удахгүй илгээгдэнэ."_s);
        answer_.dismiss();
    }

    Till& till_;
    Answer<Done> answer_;
    PinDotsField *first_, *second_;
};

}  // namespace

// The id comes back whether or not the member has a PIN already: that changes only the dialog's
// explanation. Another source than a password, or a sync that hasn't caught up yet, gives an empty
// string.
QString ownerToAskForPin(Till& till) {
    const auto& access = *till.access().signedIn();
    if (!access || access->source != AccessSource::password || !till.sync().summary()->caughtUpAt) return {};
    const auto row = signedInRow(till);
    return row ? row->id : QString();
}

Task<> showOwnerPinDialog(const QWidget* from, Till& till) {
    const auto row = signedInRow(till);
    // No row, a null hash and an empty hash all count as no PIN.
    const bool hasPin = row && !row->pinHash.value_or(QString()).isEmpty();
    const QString title = u"ПИН тохируулах"_s;
    // It captures by reference, which holds because this coroutine's frame, with `hasPin` and
    // `title`, stays until the dialog is answered. `till` has to live as long.
    const auto build = [&](const Answer<Done>& answer) -> QWidget* {
        auto* form = new OwnerPinForm(till, hasPin, answer);
        return new KitDialogFrame(u"owner-pin-dialog"_s, title, form, {form->later, form->save});
    };
    const OverlayOptions options{.name = title, .width = 520, .dismissible = false};
    co_await showAppDialog<Done>(from, build, options);
}

}  // namespace zeq
