/*
 * Signs somebody in by a chosen name and four digits, typed on a keyboard or on the keypad shown.
 * The digits and the chosen person live in `PinSignIn`: input writes them there, and `refresh`
 * carries them back into the widgets together with the staff offered and the state of the pull.
 * The fourth digit presses the button, which submits. Keys pressed while the PIN is checked are
 * offered to `EarlyKeys` for what comes next, and a refusal forgets them.
 */
#include "app/shell/ui/pin_panel.h"

#include <QKeyEvent>
#include <QScrollBar>

#include "app/core/literals.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/fields/keypad.h"
#include "app/kit/input/early_keys.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/layout/surface.h"
#include "app/kit/look/fade_edge.h"
#include "app/kit/stage.h"
#include "app/shell/ui/pin_dots_field.h"
#include "app/shell/ui/skeleton_list.h"

namespace zeq {

/// Below it the list stands above the keys, as high as these leave it.
static constexpr double narrowWidth = 400, namesAboveKeys = 190, oneName = 76, keysBelowNames = 440;

// `access` and `pull` are kept by reference and must outlive the panel. The phase found here
// counts as shown already, so the first `refresh` doesn't take an old refusal for a new one.
PinPanel::PinPanel(TillAccess& access, const Observable<SyncPullStatus>& pull, std::function<void()> byEmail,
                   QWidget* parent)
    : QWidget(parent),
      access_(access),
      pull_(pull),
      signIn_(access.pinSignIn()),
      all_(row(this)),
      personRows_(column()),
      people_(personRows_),
      pin_(new PinDotsField(u"person-pin"_s, u"Таны ПИН"_s)),
      keypad_(new Keypad(u"person-keypad"_s)),
      submit_(new KitButton(u"person-sign-in"_s, u"Нэвтрэх"_s)),
      shownPhase_(signIn_.state()->phase),
      refresh_(this, [this] { refresh(); }) {
    connect(pin_, &PinDotsField::textEdited, this, &PinPanel::type);
    connect(pin_, &PinDotsField::submitted, this, [this] {
        // Whoever is used to it presses Enter behind the last digit, too: what was wrong stays told.
        const bool isTold = signIn_.state()->pin.isEmpty() && !labelOf(signIn_.state()->phase).isEmpty();
        if (!isTold) submit_->press();
    });
    submit_->whenPressed([this] { return signIn_.submitPinSignIn(); });
    keypad_->whenTyped([this](const QString& digit) {
        type(signIn_.state()->pin + digit);
        pin_->setFocus();
    });
    keypad_->whenErased([this] {
        // `chopped` must not be asked for more characters than there are, so an empty PIN loses 0.
        signIn_.setPinDigits(signIn_.state()->pin.chopped(signIn_.state()->pin.isEmpty() ? 0 : 1));
        pin_->setFocus();
    });
    keypad_->whenCleared([this] {
        signIn_.setPinDigits({});
        pin_->setFocus();
    });
    // Wherever the focus is, digits are the PIN's.
    for (int digit = Qt::Key_0; digit <= Qt::Key_9; ++digit) {
        // Qt's codes for these keys are those of the characters: `Qt::Key_7` is 0x37, which is
        // '7'. So `QChar(digit)` needs no table.
        bindKey(this, Qt::Key(digit), [this, digit] {
            // The shortcut goes round the field, so it has to ask itself whether the field takes
            // digits: not during a check or a lock, nor without people.
            if (!pin_->isEnabled()) return;
            pin_->setFocus();
            type(signIn_.state()->pin + QChar(digit));
        });
    }
    bindKey(this, Qt::Key_Escape, [this] { signIn_.setPinDigits({}); });
    bindKey(this, Qt::Key_Up, [this] { chooseBeside(-1); });
    bindKey(this, Qt::Key_Down, [this] { chooseBeside(1); });

    auto* entry = column();
    entry->gap(14).add(pin_).add(keypad_, 1).add(submit_);
    // Sets `list_`, `nobody_`, `failed_` and `loading_`, which `refresh` shows and hides, so it
    // has to run before the first `refresh` below.
    names_ = personArea(std::move(byEmail));
    all_->gap(20).add(names_, 1).add(entry, 1);
    refresh_.watch(signIn_.state());
    refresh_.watch(access.staffOffered());
    refresh_.watch(pull);
    refresh();
    pin_->setAutofocus(true);
}

void PinPanel::type(const QString& digits) {
    // Whose PIN it has to be: the list may have been scrolled on.
    revealChosen();
    signIn_.setPinDigits(digits);
    // The length is read back from the state and not from `digits`: what counts is what `signIn_`
    // has kept.
    if (signIn_.state()->pin.size() == 4) submit_->press();
}

// Whoever has typed the PIN goes on with the opening cash, or with a count: that waits for the till.
void PinPanel::keyPressEvent(QKeyEvent* event) {
    const PinSignInPhase phase = signIn_.state()->phase;
    // Once it is accepted, too: the till's page takes a moment more.
    const bool isChecking = phase == PinSignInPhase::submitting || phase == PinSignInPhase::accepted;
    EarlyKeys& early = EarlyKeys::of(this);
    // The first Enter is the PIN's.
    const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    // Only with nothing typed ahead: the fourth digit has submitted already, and this Enter would
    // reach the next page as its first key. After an early "5" an Enter belongs to what was typed
    // ahead. Returning here leaves the event accepted, so no parent gets it.
    if (isChecking && isEnter && early.text()->isEmpty()) return;
    if (!isChecking || !early.take(*event)) QWidget::keyPressEvent(event);
}

void PinPanel::chooseBeside(int step) {
    const std::vector<MirrorStaffRow>& offered = *access_.staffOffered();
    const auto chosen = std::ranges::find(offered, signIn_.state()->staffId, &MirrorStaffRow::id);
    // With nobody chosen either arrow takes the first person. Otherwise it is the neighbour,
    // without going round: of three people, Down on the third gives 3 and changes nothing. An
    // empty list gives 0, which is past its end too.
    const auto next = chosen == offered.end() ? 0 : chosen - offered.begin() + step;
    if (next < 0 || next >= std::ssize(offered)) return;
    PersonChoiceRow* row = people_.at(offered[size_t(next)].id);
    if (!row->isEnabled()) return;
    // The row's own press chooses the person and brings the focus back to the PIN, as a click
    // does.
    row->press();
    revealChosen();
}

void PinPanel::revealChosen() {
    for (const MirrorStaffRow& person : *access_.staffOffered()) {
        if (person.id != signIn_.state()->staffId) continue;
        const PersonChoiceRow* row = people_.at(person.id);
        // The whole row is to be seen: from its upper left corner, with its pixel size turned into
        // the look's units.
        revealInScrollArea(row, {{}, row->look().units(QSizeF(row->size()))});
    }
}

// Side by side the names would shrink to dots.
void PinPanel::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    const Look& look = lookOf(this);
    const bool isNarrow = width() < look.px(narrowWidth);
    all_->setDirection(isNarrow ? QBoxLayout::TopToBottom : QBoxLayout::LeftToRight);
    // The keys come first, down to one name.
    const int names =
        std::clamp(height() - look.px(keysBelowNames), look.px(oneName), look.px(namesAboveKeys));
    // Narrow, equal limits fix the names' height and the keys get the rest. At one pixel a unit, a
    // panel 600 high leaves the names 160; 500 would leave 60 and gives 76; from 630 on it stays
    // at 190. Wide, the limits have to be lifted again.
    all_->setStretch(0, isNarrow ? 0 : 1);
    names_->setMinimumHeight(isNarrow ? names : 0);
    names_->setMaximumHeight(isNarrow ? names : QWIDGETSIZE_MAX);
}

// The list around the people would take the arrows, and scroll.
bool PinPanel::eventFilter(QObject* object, QEvent* event) {
    const int key = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent*>(event)->key() : 0;
    if (key != Qt::Key_Up && key != Qt::Key_Down) return QWidget::eventFilter(object, event);
    chooseBeside(key == Qt::Key_Up ? -1 : 1);
    // The arrow ends here even when nobody stands beside the chosen one, so the list doesn't
    // scroll at its ends either.
    return true;
}

// Builds the four faces of the names' side in one column; `refresh` decides which of them shows.
QWidget* PinPanel::personArea(std::function<void()> byEmail) {
    personRows_->insets(10).gap(4).stretch();
    auto* well = new Surface([](const AppTheme& theme) { return withOpacity(theme.surface.well, 0.55); }, 26);
    auto* scroll = new ScrollBox(holder(personRows_));
    column(well)->add(scroll, 1);
    // Who worked last is chosen, and may stand further down.
    connect(
        scroll->verticalScrollBar(), &QScrollBar::rangeChanged, this, [this] { revealChosen(); },
        Qt::QueuedConnection);
    well->setObjectName(u"person-list"_s);
    list_ = well;
    auto* email = new KitButton(u"person-nobody-email"_s, u"Имэйлээр нэвтрэх"_s, KitButtonTone::tonal);
    email->whenPressed(std::move(byEmail));
    nobody_ = messageBlock(u"person-nobody"_s, u"ПИН-тэй ажилтан алга"_s, u"Эзэмшигч имэйлээр нэвтэрнэ"_s,
                           KitIconName::person, false, email);
    auto* again = new KitButton(u"person-again"_s, u"Дахин унших"_s, KitButtonTone::tonal);
    again->whenPressed([this] {
        const_cast<Live<std::vector<MirrorStaffRow>>&>(access_.staffOffered()).invalidate();
        refresh_.ask();
    });
    failed_ = messageBlock(u"person-failed"_s, u"Нэрс уншигдсангүй"_s, u"Дахин оролдоно уу"_s,
                           KitIconName::alert, true, again);
    auto* area = column();
    loading_ = new SkeletonList(u"person-loading"_s);
    area->add(list_, 1).add(nobody_, 1).add(failed_, 1).add(loading_, 1);
    return holder(area);
}

void PinPanel::showPeople(bool canChoose) {
    const std::vector<MirrorStaffRow>& offered = *access_.staffOffered();
    QStringList ids;
    for (const MirrorStaffRow& person : offered)
        ids << person.id;
    // A row is made with its id alone. Name, choice and enabling are written below on each
    // refresh, so a row that stays follows a changed name as well.
    people_.set(ids, [this](const QString& id) {
        auto* row = new PersonChoiceRow(u"person-"_s + id, {}, id, [this, id] {
            signIn_.choosePinPerson(id);
            pin_->setFocus();
        });
        // Lets `eventFilter` see Up and Down while a row has the focus.
        row->installEventFilter(this);
        return row;
    });
    for (const MirrorStaffRow& person : offered) {
        PersonChoiceRow* row = people_.at(person.id);
        row->setName(person.displayName);
        row->setSelected(person.id == signIn_.state()->staffId);
        row->setEnabled(canChoose);
    }
}

void PinPanel::refresh() {
    const bool hasFailed = !access_.staffOffered().error().isEmpty();
    const auto& offered = *access_.staffOffered();
    // Comes before the state is read, since it may change who is chosen.
    signIn_.preselectSignInPerson(offered);
    const SignInState& state = *signIn_.state();
    const auto wait = signIn_.pinSignInTimeRemaining();
    const bool isChecking = state.phase == PinSignInPhase::submitting;
    const bool hasPeople = !hasFailed && !offered.empty();

    showPeople(!isChecking);
    // One of the four shows. A failure goes before everything, then come the people. An empty list
    // means loading only while a pull runs and none has ended before; otherwise it means that
    // nobody is offered.
    setShown(list_, hasPeople);
    // After joining, people come with the first pull.
    const bool isLoading = !hasFailed && offered.empty() && pull_->isRunning && !pull_->last;
    setShown(nobody_, !hasFailed && offered.empty() && !isLoading);
    setShown(loading_, isLoading);
    setShown(failed_, hasFailed);
    pin_->setText(state.pin);
    // Kept from before the loop below, so that `isOpen` can tell a field that has just been
    // enabled.
    const bool wasEnabled = pin_->isEnabled();
    // During a lock its sentence takes the place of the phase's own.
    pin_->setError(wait && !isChecking ? labelOf(PinSignInPhase::lockedOut) : labelOf(state.phase));
    for (QWidget* input : QList<QWidget*>{pin_, keypad_})
        input->setEnabled(hasPeople && !isChecking && !wait);
    // Unlike the field and the keypad, the button isn't disabled by a check; it is set busy
    // instead.
    submit_->setEnabled(hasPeople && !wait);
    submit_->setBusy(isChecking);
    submit_->setLabel({wait         ? u"%1 сек хүлээнэ"_s.arg(*wait)
                       : isChecking ? u"Шалгаж байна"_s
                                    : u"Нэвтрэх"_s});

    // Compares and stores in one step: a change of phase is acted on once, however many refreshes
    // follow.
    const bool hasChanged = state.phase != std::exchange(shownPhase_, state.phase);
    const bool isRefused =
        !isChecking && state.phase != PinSignInPhase::idle && state.phase != PinSignInPhase::accepted;
    if (hasChanged && isRefused) EarlyKeys::of(this).forget();

    // Who waited for the lock's end goes on with the PIN.
    const bool isOpen = pin_->isEnabled() && !wasEnabled;
    // After the enabling above, as a disabled field takes no focus. Only on a change, or each
    // refresh would take the focus from where the person has put it.
    if ((hasChanged || isOpen) && !isChecking) pin_->setFocus();
    // The time left isn't watched by `refresh_`, so each refresh under a lock asks for the next
    // one a second later. The first that finds no lock ends the chain.
    if (wait) second_.set(1s, [this] { refresh_.ask(); });
}

}  // namespace zeq
