/*
 * Asks for a number on a pad of keys, in a dialog or, where the prompt has an icon, in a panel
 * window. Keys on the screen and on the keyboard change one NumberEntry, and refresh derives from
 * it what is shown and whether it can be confirmed. A number leaves the pad through the confirm
 * button, which Enter, Tab and a code scanned behind a typed number press as well; it goes on to a
 * next prompt or answers the waiting promptText. The functions at the end tie a pad to a field and
 * write the answer back into it.
 */
#include "app/kit/fields/number_pad.h"

#include "app/core/counted_code.h"
#include "app/core/elapsed.h"
#include "app/core/text.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/fields/amount_field.h"
#include "app/kit/fields/finger_tap.h"
#include "app/kit/fields/keypad.h"
#include "app/kit/fields/search_field.h"
#include "app/kit/input/early_keys.h"
#include "app/kit/input/scans.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/status_glyph.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/overlays/panel_window.h"
#include "app/kit/stage.h"

namespace zeq {

namespace {

// So long a sum stays far within what toLongLong can read in refresh. Pads for other numbers get
// 0, which NumberEntry takes for no limit.
constexpr int moneyDigits = 12;

/// The value, large, with a mark when it is too much.
class ValueBox : public Control {
  public:
    ValueBox() : Control(u"number-pad-value"_s), over_(statusGlyph(StatusGlyphKind::problem, overSide)) {
        // As a child the mark is deleted with the box.
        over_->setParent(this);
        over_->setObjectName(u"number-pad-over"_s);
    }
    void set(const QString& text, bool isOver) {
        text_ = text;
        setShown(over_, isOver);
        // The value is painted, so without a name a screen reader would find no text here.
        setAccessibleName(text);
        update();
    }
    QAccessible::Role accessibleRole() const override { return QAccessible::StaticText; }

  protected:
    void paint(Canvas& canvas, QRectF box) override {
        canvas.fill(box, radius(), canvas.surface().card);
        QRectF text = box.adjusted(16, 0, -16, 0);
        // The mark takes 32 behind the edge's 16, and 8 part it from the number, which shrinks if
        // the rest is too narrow.
        if (!over_->isHidden()) text.setLeft(text.left() + overSide + 8);
        canvas.text(text, text_, style(canvas.surface().ink),
                    {.alignment = Qt::AlignRight | Qt::AlignVCenter, .fit = TextFit::shrink});
    }
    QSizeF wishedSize() const override {
        return {200, std::max(64.0, lineHeight(style({}), look().textScale) + 20)};
    }
    const Shadows* shadows() const override { return &look().surface().shadowCard; }
    void resizeEvent(QResizeEvent*) override {
        // No layout holds the mark, so it is placed anew at each size: 16 units from the left, in
        // the middle of the height.
        const QSize side = look().px(QSizeF(overSide, overSide));
        over_->setGeometry(QRect({look().px(16), (height() - side.height()) / 2}, side));
    }

  private:
    static constexpr double overSide = 32;
    static TextStyle style(QColor colour) { return {30, TextWeight::bold, colour, 1.25, -0.3, true}; }
    QString text_;
    /// Beside a number that is too large.
    Drawing* over_;
};

/// The pad's content; its confirm button stands in the dialog's or window's footer.
class NumberPad : public QWidget {
  public:
    NumberPad(const NumberPrompt& prompt, KitButton* confirm, std::shared_ptr<bool> isTabbed,
              std::function<void(QString)> done)
        : prompt_(prompt),
          confirm_(confirm),
          isTabbed_(std::move(isTabbed)),
          value_(new ValueBox),
          keys_(new Keypad(u"number-pad-keys"_s)) {
        // These rules must stand before `read`, which cuts the initial text by them.
        entry_.isDecimal = prompt.isDecimal;
        entry_.keepsZeros = prompt.keepsZeros;
        entry_.mostDigits = prompt.isMoney ? moneyDigits : 0;
        entry_.read(prompt.initial);
        auto* all = column(this);
        if (prompt.content) all->add(prompt.content()).space(16);
        if (!prompt.label.isEmpty()) {
            auto* label = paragraph(
                prompt.label, {.size = 14, .weight = TextWeight::strong, .colour = &SurfaceTheme::inkMuted});
            label->setObjectName(u"number-pad-label"_s);
            all->add(label).space(6);
        }
        all->add(value_);
        if (!prompt.hint.isEmpty()) {
            hint_ = paragraph(prompt.hint, {}, Qt::AlignRight);
            hint_->setObjectName(u"number-pad-hint"_s);
            all->space(8).add(hint_);
        }
        all->space(16).add(keys_);
        keys_->setPoint(prompt.isDecimal);
        // Enter belongs to the confirmation, not to the key pressed last.
        keys_->setFocusPolicy(Qt::NoFocus);
        keys_->whenTyped([this](const QString& key) {
            // Comes before the digit, since it may have to keep the text as it stood until now.
            noteTyping();
            key == u"." ? entry_.point() : entry_.digit(key.front());
            refresh();
        });
        keys_->whenErased([this] { erase(); });
        keys_->whenCleared([this] { clear(); });
        confirm_->whenPressed([this, done = std::move(done)] {
            // A wrong entry leaves the button enabled, so that the press gets here and the refusal
            // can be told.
            if (entry_.isWrong) return refuseDigits();
            // The second half of a double click comes before anybody can have read it.
            if (isJustRefused()) return;
            // Asks prompt_, not the constructor's prompt, because goOn exchanges it and each step
            // has its own `next`. No further prompt means that the pad is done.
            auto next = prompt_.next ? prompt_.next(entry_.text) : std::nullopt;
            next ? goOn(std::move(*next)) : done(entry_.text);
        });
        bindKeys();
        refresh();
    }

    void take(const QString& code) {
        // A count that couldn't be read costs one code: it is refused rather than taken once, and
        // the flag is spent with it.
        if (std::exchange(isCountLost_, false)) return refuseCode(this, code);
        // A number the pad merely began with isn't one somebody typed, so the code goes to
        // takeCode without confirming it.
        const bool isBegun = !entry_.isOld && !entry_.text.isEmpty();
        if (!isBegun) return prompt_.takeCode(code, false);
        const bool mayEnd = canEnd();
        if (!mayEnd) refuseCode(this, code);
        // A copy, because confirm may close the pad or put another prompt into prompt_. canEnd is
        // asked beforehand for the same reason: confirm changes what it looks at.
        const auto take = prompt_.takeCode;
        confirm();
        if (mayEnd) take(code, true);
    }
    void endWith(const QString& code) {
        if (std::exchange(isCountLost_, false)) return refuseCode(this, code);
        // The number is confirmed in either case. If digits behind a point made it wrong, that
        // press is what says so.
        canEnd() ? giveBehind(this, code) : refuseCode(this, code);
        confirm();
    }

  protected:
    void showEvent(QShowEvent*) override {
        fitKeys();
        setFocus(Qt::OtherFocusReason);
    }
    // What is typed behind the Tab key is another number.
    bool focusNextPrevChild(bool next) override {
        // Shift+Tab moves the focus as usual. For Tab the answer is true though nothing moved: Qt
        // then takes the key as dealt with.
        if (!next) return QWidget::focusNextPrevChild(next);
        confirm(true);
        return true;
    }
    void keyPressEvent(QKeyEvent* event) override {
        // A sign for "times" is known by what countedCode leaves: behind a 1 it makes "1*", a
        // count without any code. So the signs are named in one place.
        const bool isTimes = countedCode(u'1' + event->text()).code.isEmpty() && !event->text().isEmpty();
        if (!isTimes || !prompt_.takeCount || entry_.text.isEmpty()) return QWidget::keyPressEvent(event);
        countNext();
    }
    bool event(QEvent* event) override {
        if (event->type() == lookChangeEvent()) fitKeys();
        return QWidget::event(event);
    }

  private:
    bool canEnd() const { return confirm_->canAct() && !entry_.isWrong && !isJustRefused(); }
    bool isJustRefused() const { return refusedAt_ && !hasPassed(500ms, *refusedAt_); }
    void tellWrong() {
        QApplication::beep();
        showNotice(this, u"Буруу тоо"_s, {.isError = true, .key = u"number-pad-wrong"_s});
    }
    /// "0.8", and a while later "3*" for what comes next.
    void countNext() {
        // With "0.8", a pause and a 3 the text is "0.83" and beforePause_ is "0.8": the count is
        // 3, and 0.8 stays as the number typed. Without a pause all of the text is the count.
        const bool isBehindPause =
            !beforePause_.isEmpty() && entry_.text.startsWith(beforePause_) && entry_.text != beforePause_;
        const QString digits = isBehindPause ? entry_.text.mid(beforePause_.size()) : entry_.text;
        // What is left as a code means that the digits weren't read as a count alone.
        const CountedCode typed = countedCode(digits + u'*');
        // Nobody knows where the one ends and the other begins.
        isCountLost_ = !typed.code.isEmpty();
        if (isCountLost_)
            tellWrong();
        else
            prompt_.takeCount(typed.count);
        // Kept as a typed number, so the next code can still confirm it. Otherwise the pad returns
        // to what it began with.
        if (isBehindPause && !isCountLost_)
            entry_.text = beforePause_;
        else
            entry_.read(prompt_.initial);
        refresh();
    }
    void noteTyping() {
        // Nobody looks for a number's next digit for so long.
        constexpr milliseconds longestPause = 1500ms;
        // The next digit replaces an old number, so there is no earlier part to return to.
        if (entry_.isOld)
            beforePause_.clear();
        else if (hasPassed(longestPause, typedAt_))
            beforePause_ = entry_.text;
        typedAt_ = now();
        refusedAt_.reset();
    }
    /// Those behind a point. Whoever confirms once more means the number that stands there.
    void refuseDigits() {
        // In a pad for whole numbers, "1500", a point and a 5 leave 1500 and mark it wrong. The
        // first confirmation ends here. Now the flags are gone: a digit begins a new number, and a
        // confirmation after half a second gives 1500.
        tellWrong();
        entry_.isOver = entry_.isWrong = false;
        entry_.isOld = true;
        refusedAt_ = now();
        refresh();
    }
    void bindKeys() {
        for (int digit = 0; digit < 10; ++digit) {
            bindKey(
                this, static_cast<Qt::Key>(Qt::Key_0 + digit),
                [this, digit] {
                    noteTyping();
                    entry_.digit(QChar(u'0' + digit));
                    refresh();
                },
                true);
        }
        // In a Mongolian layout their keys write letters.
        for (const Qt::Key key : {Qt::Key_Period, Qt::Key_Comma, Qt::Key(u'Ю'), Qt::Key(u'В')}) {
            bindKey(this, key, [this] {
                entry_.point();
                refresh();
            });
        }
        bindKey(
            this, Qt::Key_Backspace, [this] { erase(); }, true);
        bindKey(this, Qt::Key_Delete, [this] { clear(); });
        for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Enter})
            bindKey(this, key, [this] { confirm(); });
        new EndsByKeysBelow(this, [this] { confirm(); });
    }
    /// Without a new step: whoever presses Enter quickly means the next number.
    void goOn(NumberPrompt prompt) {
        // Changes what is read from prompt_ later, such as title, unit and limits. The label, the
        // hint, the point key and the rules in entry_ were set up by the constructor and stay, so
        // a next prompt has to be of the same kind.
        prompt_ = std::move(prompt);
        entry_.read(prompt_.initial);
        retitleWindowOf(this, prompt_.title);
        refresh();
    }
    /// What was refused is an old number: whoever types on means another one. A phone's may lack a digit.
    void confirm(bool byTab = false) {
        if (!confirm_->canAct() && !entry_.keepsZeros) entry_.isOld = !entry_.text.isEmpty();
        // Must come before the flag is set, because refresh clears it. For the same reason a Tab
        // that only led to a next prompt leaves no mark.
        refresh();
        *isTabbed_ = byTab && prompt_.isInForm;
        confirm_->press();
    }
    void erase() {
        entry_.erase();
        refresh();
    }
    void clear() {
        // Reading nothing also clears isOld and any mark of a refusal.
        entry_.read({});
        refresh();
    }
    // The pad must fit a screen of 768 lines with everything around it.
    void fitKeys() {
        const Look& look = lookOf(this);
        const int rows = prompt_.isDecimal ? 5 : 4;
        // The height of all that isn't keys, so content, label and hint make the keys smaller.
        const double above = look.units(sizeHint().height() - keys_->sizeHint().height());
        // Of a dialog with its head and buttons.
        const double share = look.layout() == ScreenLayout::tall ? 1 : 0.87;
        const double room = share * look.window.height() - 176 - 18 * look.textScale;
        // In a window 768 high that isn't tall, at text scale 1, room is 668 - 176 - 18 = 474.
        // With 120 above the keys, four rows get 354 / 4 - 8, about 80 each, and five rows about
        // 63.
        const double high = (room - above) / rows - 8;
        // The width sets the upper bound. Below 44 the keys don't shrink, even if the pad then
        // needs more height than there is.
        keys_->setMostKey(
            std::max(44.0, std::min(keypadKeySize(std::min(320.0, look.window.width() - 128)), high)));
    }
    // Every change of entry_ or prompt_ must end here: nothing else brings the value, the keys and
    // the button into line with them.
    void refresh() {
        keepDialogOpen(this);
        *isTabbed_ = false;
        // An empty text is read as 0, so a sum never looks empty unless the prompt knows "none".
        QString shown = prompt_.isMoney ? groupedDigits(entry_.text.toLongLong()) : entry_.text;
        if (shown.isEmpty() && !prompt_.keepsZeros) shown = u"0"_s;
        const QString unit = prompt_.unit.isEmpty() && prompt_.isMoney ? u"₮"_s : prompt_.unit;
        if (!unit.isEmpty()) shown += u' ' + unit;
        // mayBeNone has three states. Unset, an empty entry shows as 0; set, it shows as a dash,
        // and its value says whether that dash may be confirmed.
        const bool isNone = prompt_.mayBeNone && entry_.text.isEmpty();
        if (isNone) shown = u"—"_s;
        const bool isOver = prompt_.isOver && prompt_.isOver(entry_.text);
        value_->set(shown, isOver || entry_.isWrong);
        // Over an old number a point begins a new one, so the key works even if the old one has a
        // point.
        keys_->setPointEnabled(entry_.isOld || !entry_.text.contains(u'.'));
        // A prompt that names its own confirm button needs a number; under the usual caption an
        // empty text may be given. A wrong entry isn't held back here, since the button's work
        // refuses it.
        confirm_->setEnabled(!isOver && (prompt_.confirm.isEmpty() || !entry_.text.isEmpty()) &&
                             (!isNone || *prompt_.mayBeNone));
        if (!hint_) return;
        const auto red = [](const AppTheme& theme) {
            return theme.dark ? theme.surface.dangerTone.ink : theme.surface.dangerSolid;
        };
        hint_->setRole({.size = 14,
                        .weight = TextWeight::strong,
                        .colour = isOver ? ThemeColour(red) : ThemeColour(&SurfaceTheme::inkMuted)});
    }

    NumberPrompt prompt_;
    NumberEntry entry_;
    KitButton* confirm_;
    /// The number was confirmed last by the Tab key, which leads on in its form.
    const std::shared_ptr<bool> isTabbed_;
    /// What stood there when somebody typed on after a while.
    QString beforePause_;
    Instant typedAt_{};
    std::optional<Instant> refusedAt_;
    /// A count was typed for the next code that can't be read.
    bool isCountLost_ = false;
    ValueBox* value_;
    Keypad* keys_;
    Label* hint_ = nullptr;
};

// The buttons are made with the pad but stand outside it, so showPad gets all three and puts them
// into its frame.
struct PadParts {
    NumberPad* pad;
    KitButton* cancel;
    KitButton* confirm;
};

PadParts makePad(const NumberPrompt& prompt, std::shared_ptr<bool> isTabbed, const Answer<QString>& answer) {
    auto* cancel = new KitButton(u"number-pad-cancel"_s, u"Болих"_s, KitButtonTone::secondary);
    // Each button's work holds its own copy of the answer, for `answer` is a reference that
    // needn't last until the press.
    cancel->whenPressed([answer] { answer.dismiss(); });
    auto* confirm =
        new KitButton(u"number-pad-done"_s, prompt.confirm.isEmpty() ? u"Болсон"_s : prompt.confirm);
    auto* pad = new NumberPad(prompt, confirm, std::move(isTabbed),
                              [answer](QString text) { answer(std::move(text)); });
    if (prompt.takeCode) takeCodes(pad, [pad](const QString& code) { pad->take(code); });
    if (prompt.endsWithCode) takeCodes(pad, [pad](const QString& code) { pad->endWith(code); });
    return {pad, cancel, confirm};
}

}  // namespace

void NumberEntry::digit(QChar digit) {
    if (isOld) isOver = false;
    // Behind a point in a whole number the digit is dropped and only remembered as wrong. Any
    // other digit clears that mark.
    isWrong = isOver;
    if (isOver) return;
    // A lone 0 gives way to the next digit, so 0 and 5 make "5"; with keepsZeros they make "05".
    if (std::exchange(isOld, false) || (text == u"0" && !keepsZeros)) text.clear();
    if (mostDigits > 0 && text.size() >= mostDigits) return;
    text += digit;
}

void NumberEntry::point() {
    if (!isDecimal) {
        // The text stays as it is, and only a digit that follows makes it wrong. Before any digit,
        // or over an old number, the point has no effect.
        isOver = !isOld && !text.isEmpty();
        return;
    }
    if (std::exchange(isOld, false)) text.clear();
    if (text.contains(u'.')) return;
    // A point typed first gives "0.", so the text begins with a digit.
    text += text.isEmpty() ? u"0."_s : u"."_s;
}

void NumberEntry::erase() {
    // The number counts as typed from now on: with an old 120, erasing and a 5 give 125 and not 5.
    isOld = isOver = isWrong = false;
    text.chop(std::min<qsizetype>(1, text.size()));
}

void NumberEntry::read(const QString& initial) {
    text.clear();
    isOld = isOver = isWrong = false;
    // Signs other than digits and points are skipped, a minus among them. In a whole number the
    // first point sets isOver and the rest is left out, so "12.50" is read as "12".
    for (const QChar character : initial) {
        if (character >= u'0' && character <= u'9' && !isOver) text += character;
        if (character == u'.' || character == u',') point();
    }
    // The mark only served the loop: a fraction cut off here is no mistake of whoever types next.
    isOver = false;
    if (mostDigits > 0) text.truncate(mostDigits);
    // Set last, because point() would clear an old number in the middle of reading.
    isOld = !text.isEmpty();
}

static Task<std::optional<QString>> showPad(const QWidget* from, NumberPrompt prompt,
                                            std::shared_ptr<bool> isTabbed) {
    if (prompt.icon) {
        // The references stay good: prompt and isTabbed were taken by value and live in the
        // coroutine until the answer is there.
        const auto build = [&](const Answer<QString>& answer) {
            const PadParts parts = makePad(prompt, isTabbed, answer);
            auto* buttons = row();
            buttons->gap(8).stretch().add(parts.cancel).add(parts.confirm);
            auto* body = row();
            body->stretch().add(parts.pad).stretch();
            return KitPanelWindow::Content{holder(body), holder(buttons)};
        };
        const PanelWindow window{
            .key = u"number-pad"_s, .head = {.title = prompt.title, .icon = prompt.icon}, .width = 400};
        co_return co_await showPanelWindow<QString>(from, window, build);
    }
    const auto build = [&](const Answer<QString>& answer) -> QWidget* {
        const PadParts parts = makePad(prompt, isTabbed, answer);
        return new KitDialogFrame(u"number-pad"_s, prompt.title, parts.pad, {parts.cancel, parts.confirm});
    };
    OverlayOptions options{.name = prompt.title};
    co_return co_await showAppDialog<QString>(from, build, std::move(options));
}

/// As soon as whoever asked has done what he does with the number.
static void pressTab(const QWidget* from) {
    EarlyKeys& keys = EarlyKeys::of(from);
    keys.keep({QEvent::KeyPress, Qt::Key_Tab, {}, u"\t"_s});
    keys.press();
}

Task<std::optional<QString>> promptText(const QWidget* from, NumberPrompt prompt) {
    // Shared with the pad, which writes it, and read here after the answer, when the pad may be
    // gone.
    const auto isTabbed = std::make_shared<bool>(false);
    auto text = co_await showPad(from, std::move(prompt), isTabbed);
    // The pad used the Tab up to confirm, so it is pressed once more for the form. A dismissed pad
    // has no text and moves nothing.
    if (text && *isTabbed) pressTab(from);
    co_return text;
}

bool typeIntoPad(const QWidget* number, const QKeyEvent& key, const std::function<void()>& open) {
    const QString text = key.text();
    const bool isCommand = key.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier);
    // Only a single digit opens the pad. Shift doesn't stop it, but Ctrl, Alt and Meta do, and
    // false leaves the key to the caller.
    if (isCommand || text.size() != 1 || text < u"0"_s || text > u"9"_s) return false;
    open();
    // Else it can't be typed now, and says why.
    if (layerOf(number).isReachable(number)) return true;
    // The pad now lies over the number, and the digit that opened it is handed on, so it isn't
    // lost.
    EarlyKeys& keys = EarlyKeys::of(number);
    keys.keep(key);
    keys.press();
    return true;
}

static Task<> fillFromPad(KitTextField* field, NumberPrompt prompt) {
    prompt.initial = field->text();
    // In a form Tab may lead on to the next field, and a scanned code ends the number.
    prompt.isInForm = prompt.endsWithCode = true;
    const QString before = field->text();
    const auto text = co_await promptText(field, std::move(prompt));
    // The pad has no sign: who leaves the number leaves its minus, too.
    if (!text || before == u'-' + *text) co_return;
    // setText doesn't emit textEdited, so it is emitted here. It carries the field's own text,
    // which can differ from the pad's: a grouped field turns "12500" into "12 500".
    field->setText(*text);
    emit field->textEdited(field->text());
}

KitIconButton* addPadButton(KitTextField* field, Work work) {
    auto* button = iconOnlyButton(field->objectName() + u"-keys"_s, KitIconName::keypad, u"Тоон товч"_s);
    button->whenPressed(std::move(work));
    // Who has a Tab key has digits, too.
    button->setFocusPolicy(Qt::NoFocus);
    field->addTrailing(button);
    button->show();
    // A search takes names as well.
    const bool isSearch = qobject_cast<KitSearchField*>(field);
    const auto numbers = Qt::ImhDigitsOnly | Qt::ImhFormattedNumbersOnly;
    const Qt::InputMethodHints hints = field->input()->inputMethodHints();
    // A hint for numbers that the field already has is kept, since it may allow a point.
    if (!isSearch && !(hints & numbers)) field->input()->setInputMethodHints(hints | Qt::ImhDigitsOnly);
    if (!isSearch) {
        whenTapped(field, [button] {
            // A hidden button also switches off opening by a tap.
            if (button->isVisible()) button->press();
        });
    }
    return button;
}

KitIconButton* addNumberPad(KitTextField* field, std::function<NumberPrompt()> prompt) {
    // The prompt is asked for at each press, so it can follow what has changed since the button
    // was made.
    return addPadButton(field, [field, prompt = std::move(prompt)] { return fillFromPad(field, prompt()); });
}

void openPadByFinger(NumberField* field) {
    const auto typing = std::make_shared<Action>(field);
    whenTapped(field, [field, typing] {
        const QLineEdit& input = *field->input();
        const bool hasKeys = !input.testAttribute(Qt::WA_InputMethodEnabled);
        if (hasKeys || !field->isEnabled() || input.isReadOnly()) return;
        // Asked at the tap and not before: this function is called while NumberField is being
        // built, when a class derived from it can't be recognised yet.
        const bool isMoney = qobject_cast<AmountField*>(field);
        // The constructor of NumberField gives this hint only to numbers with neither point nor
        // sign. So the others get a pad with a point, and these keep zeros in front unless they
        // are money.
        const bool isWhole = input.inputMethodHints() & Qt::ImhDigitsOnly;
        const QString label = field->decoration().label;
        NumberPrompt prompt{.title = label.isEmpty() ? input.accessibleName() : label,
                            .isDecimal = !isWhole,
                            .keepsZeros = isWhole && !isMoney,
                            .isMoney = isMoney,
                            .unit = isMoney ? QString() : field->decoration().suffix};
        typing->run([field, prompt] { return fillFromPad(field, prompt); });
    });
}

KitIconButton* addNumberPad(KitTextField* field, NumberPrompt prompt) {
    // The same prompt each time, copied, since fillFromPad changes the one it gets.
    return addNumberPad(field, [prompt = std::move(prompt)] { return prompt; });
}

}  // namespace zeq
