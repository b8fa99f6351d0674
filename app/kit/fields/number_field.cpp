/*
 * Keeps a number's text well formed while somebody types, pastes or erases in it. settleEdit lets
 * editedNumber judge an edit against last_, the text accepted last, and puts the outcome into the
 * input. follow hears the input's changes and takes a text that isn't last_ for one the program
 * gave, unless isTyping_ says that the field writes it itself. eventFilter sees a key before the
 * input does and notes the selection, which settleEdit needs when it is already gone. old_ and
 * beforePause_ hold earlier numbers, for undo and for counts such as "3*".
 */
#include "app/kit/fields/number_field.h"

#include <QKeyEvent>
#include <QMetaMethod>

#include "app/core/elapsed.h"
#include "app/core/text.h"
#include "app/kit/fields/number_pad.h"

namespace zeq {

namespace {

/// Nobody looks for a number's next digit for so long.
constexpr milliseconds pauseBetweenNumbers = 1500ms;

bool isDigit(QChar character) {
    return character >= u'0' && character <= u'9';
}

QString digitsOf(const QString& text) {
    QString digits;
    for (const QChar character : text) {
        if (isDigit(character)) digits += character;
    }
    return digits;
}

bool isDecimalSign(QChar character) {
    return character == u'.' || character == u',';
}

/// "1,250" and "1,250,000", but not "1,5".
bool partsThousands(const QString& text, qsizetype comma) {
    const QString behind = text.mid(comma + 1);
    const qsizetype next = std::ranges::find_if_not(behind, isDigit) - behind.begin();
    // Just three digits: "1,2500" isn't parted, and neither is "1,250.5", whose point makes it no
    // whole number.
    return text[comma] == u',' && comma > 0 && next == 3 && (next == behind.size() || behind[next] != u'.');
}

/// The text with nothing but the number's signs. None: it has others.
std::optional<NumberText> cleaned(const NumberText& edit, const NumberForm& form) {
    NumberText clean{{}, edit.caret};
    for (qsizetype i = 0; i < edit.text.size(); ++i) {
        const QChar sign = edit.text[i];
        const bool isPoint = form.isDecimal && isDecimalSign(sign) && !clean.text.contains(u'.');
        const bool isMinus = form.isSigned && sign == u'-' && clean.text.isEmpty();
        if (isDigit(sign) || isMinus || (form.isGrouped && sign == u' ')) {
            clean.text += sign;
        } else if (isPoint) {
            clean.text += u'.';
        } else if (sign.isSpace() || sign == u'₮' || (form.isSigned && sign == u'+' && i == 0) ||
                   (!form.isDecimal && partsThousands(edit.text, i))) {
            // Each sign dropped before the caret moves it back by one: "₮12" with the caret at 3
            // becomes "12" with the caret at 2.
            if (i < edit.caret) --clean.caret;
        } else {
            return std::nullopt;
        }
    }
    return clean;
}

QString grouped(const QString& digits) {
    // Passes through a number, so zeros in front are lost. No digits stay no digits; toLongLong
    // would make a 0 of them.
    return digits.isEmpty() ? QString() : groupedDigits(digits.toLongLong());
}

// "007" becomes "7", "-05" becomes "-5" and ".5" becomes "0.5". A zero goes only while a digit
// follows it, so "0" and "0.5" stay.
QString withoutZeros(QString number) {
    const qsizetype first = number.startsWith(u'-') ? 1 : 0;
    while (number.size() > first + 1 && number[first] == u'0' && isDigit(number[first + 1]))
        number.remove(first, 1);
    if (number.mid(first).startsWith(u'.')) number.insert(first, u'0');
    return number;
}

}  // namespace

std::pair<NumberText, NumberEdit> editedNumber(const QString& before, const NumberText& edit,
                                               const NumberForm& form) {
    const auto kept = [&](NumberEdit verdict) {
        // An "x" typed behind the 2 of "125" gives "12x5" with the caret at 3, one from the end:
        // in the old text that is 3 - 1 = 2. The clamp catches a caret that was farther from the
        // end than the old text is long.
        const qsizetype caret = before.size() - (edit.text.size() - edit.caret);
        return std::pair(NumberText{before, int(std::clamp<qsizetype>(caret, 0, before.size()))}, verdict);
    };
    const bool isOnlySign = edit.text.size() == 1 && isDecimalSign(edit.text.front());
    const bool isBlank = !edit.text.isEmpty() && edit.text.trimmed().isEmpty();
    if (isBlank || (isOnlySign && !form.isDecimal)) return kept(NumberEdit::ignored);
    const auto clean = cleaned(edit, form);
    if (!clean) return kept(NumberEdit::refused);

    QString text = clean->text;
    // Measured before the blanks are set anew. Groups are counted from the right, so typing leaves
    // what lies behind the caret as it was: "1 250" and a 7 at its end give "12 507", with the
    // caret at the end again.
    const qsizetype toEnd = text.size() - clean->caret;
    if (form.isGrouped) {
        const bool tookBlank = edit.text.size() == before.size() - 1 && edit.caret > 0 &&
                               edit.text == QString(before).remove(edit.caret, 1) &&
                               before[edit.caret] == u' ';
        // Backspace behind the blank of "12 500" leaves "12500" with the caret at 2. Grouping
        // alone would bring the same text back and the key would do nothing, so the 2 goes as
        // well: "1 500".
        if (tookBlank) text.remove(clean->caret - 1, 1);
        text = digitsOf(text);
    }
    const auto whole = [](const QString& number) { return digitsOf(number.section(u'.', 0, 0)).size(); };
    // One more digit than fits changes nothing, wherever it was typed.
    if (whole(text) > form.mostDigits) {
        // A number that was full stays as it was. One that had room takes the first digits of a
        // long paste: with 9 allowed, "1234567890" becomes "123456789".
        if (whole(before) == form.mostDigits) return kept(NumberEdit::ignored);
        text.truncate(form.mostDigits);
    }
    if (form.isGrouped)
        text = grouped(text);
    else if (!form.keepsZeros)
        text = withoutZeros(text);
    return {{text, int(std::clamp<qsizetype>(text.size() - toEnd, 0, text.size()))}, NumberEdit::taken};
}

NumberField::NumberField(const QString& key, FieldDecoration decoration, NumberForm form, QWidget* parent)
    : KitTextField(key, std::move(decoration), parent), form_(form) {
    setTextAlignment(Qt::AlignRight);
    input()->setInputMethodHints(form.isDecimal || form.isSigned ? Qt::ImhFormattedNumbersOnly
                                                                 : Qt::ImhDigitsOnly);
    replaceOnArrival();
    openPadByFinger(this);
    // While the base was being built, a call of this virtual method could not reach the override
    // here.
    dressInput();
    connect(input(), &QLineEdit::textChanged, this, &NumberField::follow);
    // What was refused is an old number: whoever types on means another one. A phone's may lack a digit.
    const auto offerAnew = [this] {
        if (input()->hasFocus() && !error().isEmpty() && !form_.keepsZeros) input()->selectAll();
    };
    // Queued, so it runs after those who hear `submitted` directly, and sees an error that they
    // set.
    connect(this, &KitTextField::submitted, this, offerAnew, Qt::QueuedConnection);
}

void NumberField::dressInput() {
    KitTextField::dressInput();
    fitText();
}

// Without its first digits it would be another number: where there is too little room, all of them shrink.
void NumberField::fitText() {
    // Starts from the style's size, not from the input's present one, so a number that gets
    // shorter grows back.
    QFont font = fontOf(inputStyle(), look().scale * look().textScale);
    const double wanted = QFontMetricsF(font).horizontalAdvance(text());
    // The caret stands behind the last digit.
    const double room = input()->width() - 6;
    // At 20 pixels, a text 150 wide with room for 100 gets 13. An input too narrow to have room
    // keeps the style's size.
    if (wanted > room && room > 0) font.setPixelSize(std::max(1, int(font.pixelSize() * room / wanted)));
    if (input()->font() != font) input()->setFont(font);
}

// While isTyping_ is set, follow does no more than fit the text. The caret comes last, because a
// new text moves it.
void NumberField::put(const NumberText& text) {
    isTyping_ = true;
    setText(text.text);
    input()->setCursorPosition(text.caret);
    isTyping_ = false;
}

// Whatever changes the text, by a person or by the program.
void NumberField::follow() {
    fitText();
    if (isTyping_ || text() == last_) return;
    if (form_.isGrouped) {
        const QString inGroups = grouped(digitsOf(text()));
        if (inGroups != text()) put({inGroups, int(inGroups.size())});
    }
    // "1." that becomes "1" is the number that is being typed.
    const bool isSame =
        !last_.isEmpty() && !text().isEmpty() && !form_.isGrouped && text().toDouble() == last_.toDouble();
    last_ = text();
    forgetSlip();
    if (isSame) return;
    isGiven_ = true;
    // Undo doesn't reach back beyond a number that the program gave.
    old_.reset();
    if (input()->hasFocus()) input()->selectAll();
}

// Must run before the input changes: afterwards the new digit has taken the selection's place. An
// empty text doesn't count as whole, though it equals its empty selection.
void NumberField::noteSelection() {
    isWhole_ = !text().isEmpty() && input()->selectedText() == text();
}

void NumberField::exchangeWithOld() {
    if (!old_ || input()->isReadOnly()) return;
    // Read before putBackOld overwrites last_. With 5 typed over 12, the first call shows 12 and
    // keeps 5 in old_, the next shows 5 again. old_ may also hold an empty text, which differs
    // from holding none.
    const QString typed = last_;
    putBackOld();
    old_ = typed;
    forgetSlip();
    attempt(this, objectName(), [this] { emit textEdited(text()); });
}

void NumberField::putBackOld() {
    // old_ must hold a value here and is empty afterwards; a caller that wants the way back fills
    // it again.
    last_ = *std::exchange(old_, std::nullopt);
    put({last_, int(last_.size())});
    isGiven_ = true;
    setError({});
    input()->selectAll();
}

void NumberField::forgetSlip() {
    isRefused_ = false;
    behindSign_.clear();
    setSlip({});
}

/// The digits behind "1500." are no whole number's, unless they turn out to be thousands: "15,000".
bool NumberField::goesOnBehindSign(NumberText& edit) {
    if (behindSign_.isEmpty()) return false;
    const bool grows = digitsOf(edit.text).size() > digitsOf(last_).size();
    if (!grows || !edit.text.startsWith(last_)) {
        behindSign_.clear();
        return false;
    }
    // With 15 in the field and a comma put back, a 0 arrives as "150": behindSign_ grows to ",0",
    // then ",00", and both are refused. The third 0 makes ",000" and the edit becomes "15000". The
    // 0 put in front only gives the comma something to stand behind.
    behindSign_ += edit.text.mid(last_.size());
    if (!partsThousands(u'0' + behindSign_, 1)) return true;
    edit.text = last_ + behindSign_.mid(1);
    edit.caret = int(edit.text.size());
    behindSign_.clear();
    return false;
}

bool NumberField::settleEdit() {
    NumberText edit{text(), input()->cursorPosition()};
    if (goesOnBehindSign(edit)) {
        put({last_, int(last_.size())});
        isRefused_ = true;
        setSlip(u"Буруу тоо"_s);
        return false;
    }
    const auto [now, verdict] = editedNumber(last_, edit, form_);
    const QString added = edit.text.startsWith(last_) ? edit.text.mid(last_.size()) : QString();
    put(now);
    // The point lies beside Enter: it says nothing until a digit follows.
    const bool isSign = added.size() == 1 && isDecimalSign(added.front()) && !form_.isDecimal;
    isRefused_ = verdict == NumberEdit::refused && !isSign;
    setSlip(isRefused_ ? u"Буруу тоо"_s : QString());
    if (isRefused_ && added == u"*" && !isGiven_ && old_) {
        // The count is all that was typed, or just what came behind a pause. "24", a pause and
        // "3*" find "243" in last_ and "24" in beforePause_: the count is 3, and 24 comes back.
        // "3*" typed at once over a 1 counts 3 and brings the 1 back.
        const QString digits = digitsOf(last_), before = digitsOf(beforePause_);
        const bool isBehindPause = !before.isEmpty() && digits.startsWith(before) && digits != before;
        const QString count = isBehindPause ? digits.mid(before.size()) : last_;
        if (isBehindPause) old_ = beforePause_;
        putBackOld();
        if (isSignalConnected(QMetaMethod::fromSignal(&NumberField::counted))) {
            forgetSlip();
            emit counted(count);
        }
        return true;
    }
    if (verdict == NumberEdit::refused && isSign) behindSign_ = added;
    // What isn't taken was to replace the whole number, which still waits for its digits.
    if (verdict != NumberEdit::taken && isWhole_) input()->selectAll();
    if (verdict != NumberEdit::taken) return false;
    const bool isNew = isGiven_ || isWhole_ || !old_;
    // Only the first edit of a new number fills old_, so undo leads to the whole number before it,
    // not to its last digit.
    if (isNew) old_ = last_;
    if (isNew || hasPassed(pauseBetweenNumbers, typedAt_)) beforePause_ = isNew ? QString() : last_;
    // Qualified, since `now` names the edit's outcome here.
    typedAt_ = zeq::now();
    isGiven_ = isWhole_ = false;
    // A refusal spoke of the number before.
    setError({});
    // An edit can be taken and still change nothing: a 0 typed before "7" is dropped again.
    return std::exchange(last_, now.text) != now.text;
}

void NumberField::typeKey(const QString& key) {
    if (isGiven_)
        input()->selectAll();
    else if (!input()->hasFocus())
        input()->end(false);
    // A pad's key sends the input no key event, so eventFilter can't note this.
    noteSelection();
    input()->insert(key);
}

void NumberField::eraseKey() {
    // Drops the selection first, else Backspace would take the whole number.
    input()->end(false);
    input()->backspace();
}

void NumberField::clearKey() {
    input()->selectAll();
    // Noted as whole, so settleEdit keeps the cleared number for undo.
    noteSelection();
    input()->del();
}

bool NumberField::eventFilter(QObject* object, QEvent* event) {
    if (object == input() && event->type() == QEvent::Resize) fitText();
    // Whoever comes back begins a new number.
    if (object == input() && event->type() == QEvent::FocusOut) behindSign_.clear();
    if (object == input() && event->type() == QEvent::KeyPress) {
        const auto* key = static_cast<QKeyEvent*>(event);
        const bool isEnter = key->key() == Qt::Key_Return || key->key() == Qt::Key_Enter;
        if (isEnter && isRefused_ && !error().isEmpty() && !text().isEmpty()) {
            if (key->isAutoRepeat()) return true;
            QApplication::beep();
            input()->selectAll();
            // Whoever confirms it once more means what stands there, unless he can't have read it yet.
            isRefused_ = false;
            refusedAt_ = now();
            return true;
        }
        if (isEnter && refusedAt_ && !hasPassed(500ms, *refusedAt_)) return true;
        refusedAt_.reset();
        if (isEnter && !key->isAutoRepeat()) forgetSlip();
        // Undo and redo are the same exchange, and neither reaches the input's own history.
        if (key->matches(QKeySequence::Undo) || key->matches(QKeySequence::Redo)) {
            exchangeWithOld();
            return true;
        }
        noteSelection();
        // Delete takes the digit behind a blank, not the blank.
        const int caret = input()->cursorPosition();
        const bool isDelete = key->key() == Qt::Key_Delete;
        // In "12 500" with the caret at 2 it moves to 3, Delete takes the 5, and "1 200" is left.
        if (isDelete && !input()->hasSelectedText() && text().mid(caret, 1) == u" ")
            input()->setCursorPosition(caret + 1);
    }
    return KitTextField::eventFilter(object, event);
}

}  // namespace zeq
