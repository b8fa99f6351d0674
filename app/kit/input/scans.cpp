#include "app/kit/input/scans.h"

#include <QApplication>
#include <QWindow>
#include <span>

#include "app/codes/codes.h"
#include "app/core/excise_stamp.h"
#include "app/core/literals.h"
#include "app/kit/input/action.h"
#include "app/kit/input/early_keys.h"
#include "app/kit/input/idle_lock.h"
#include "app/kit/input/native_key.h"
#include "app/kit/overlays/layer.h"
#include "app/kit/overlays/overlay_frame.h"
#include "app/kit/stage.h"

namespace zeq {

namespace {

/// Nobody types five characters with less than this between them.
constexpr milliseconds scannerPause = 50ms;
constexpr size_t shortestCode = 5;
/// From key to key, on the whole, as long as there are fewer.
constexpr milliseconds swiftPace = 30ms;
/// A cable or a busy PC may hold up the rest of a code, and some scanners take their time for the Enter.
constexpr milliseconds longPause = 500ms, shortPause = 200ms;
/// A code that was torn goes on within this, if at all.
constexpr milliseconds longestTear = 1s;
/// Nobody types thirteen digits with less than this between them, on the whole.
constexpr milliseconds slowestScanner = 100ms;
constexpr qsizetype wholeCode = 13;

struct CodePlace {
    QPointer<QWidget> place;
    std::function<void(const QString&)> take;
};

std::vector<CodePlace>& codePlaces() {
    static std::vector<CodePlace> all;
    return all;
}

std::vector<CodePlace>& refusalPlaces() {
    static std::vector<CodePlace> all;
    return all;
}

void put(std::vector<CodePlace>& all, CodePlace place) {
    std::erase_if(all, [&](const CodePlace& each) { return !each.place || each.place == place.place; });
    all.push_back(std::move(place));
}

/// False: no page that shows names it.
bool isNamedByPage(const QWidget* from, const QString& code) {
    const Stage* window = Stage::windowOf(from);
    for (const CodePlace& each : refusalPlaces()) {
        if (!each.place || !each.place->isVisible() || Stage::windowOf(each.place) != window) continue;
        each.take(code);
        return true;
    }
    return false;
}

const CodePlace* placeFor(Stage& stage) {
    const auto& all = codePlaces();
    for (QWidget* above = QApplication::focusWidget(); above; above = above->parentWidget()) {
        const auto own = std::ranges::find_if(all, [above](auto& each) { return each.place == above; });
        if (own != all.end() && above->isEnabled()) return &*own;
    }
    for (auto each = all.rbegin(); each != all.rend(); ++each) {
        QWidget* place = each->place;
        if (place && place->isVisible() && place->isEnabled() && Stage::windowOf(place) == &stage &&
            stage.layer().isReachable(place))
            return &*each;
    }
    return nullptr;
}

/// Whether codes are taken anywhere in the window; not while nobody is signed in.
bool hasPlaces(const Stage& stage) {
    return std::ranges::any_of(codePlaces(), [&](const CodePlace& each) {
        return each.place && Stage::windowOf(each.place) == &stage;
    });
}

bool isSecretTyped() {
    const auto* input = qobject_cast<QLineEdit*>(QApplication::focusWidget());
    return input && input->echoMode() != QLineEdit::Normal;
}

bool isCharacter(const QKeyEvent& event) {
    const bool isCommand = event.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier);
    return !isCommand && event.text().size() == 1 && event.text().front().isPrint();
}

/// Scanners press keys as on an American keyboard, whatever the layout that is switched on writes with them.
QString codeOf(const std::vector<std::unique_ptr<QKeyEvent>>& keys) {
    QString code;
    for (const auto& key : keys) {
        if (!isCharacter(*key)) continue;
        const QChar written = key->text().front(), latin = latinKey(*key);
        const bool isClear = written.unicode() < 128 && written.isLetterOrNumber();
        code += isClear || latin.isNull() ? written : latin;
    }
    return code;
}

/// Who can only want digits, or capital letters, gets them from their keys in every layout. So does who
/// counts: "3*" is pressed with the digit's key and Shift, behind a digit without it.
std::unique_ptr<QKeyEvent> asMeant(const QKeyEvent& key, bool isBehindDigit) {
    const QWidget* focus = QApplication::focusWidget();
    const bool isText = focus && focus->testAttribute(Qt::WA_InputMethodEnabled);
    const int wants = isText ? focus->inputMethodQuery(Qt::ImHints).toInt() : int(Qt::ImhDigitsOnly);
    const QChar latin = latinKey(key).toUpper();
    const auto pressed = key.modifiers() & ~Qt::KeypadModifier;
    // With a point or a sign, too.
    const bool isFormatted = wants & Qt::ImhFormattedNumbersOnly && !latin.isNull() && !latin.isLetter();
    const bool mayBeDigit = wants & (Qt::ImhDigitsOnly | Qt::ImhPreferNumbers) && latin.isDigit();
    const bool isDigit = (isFormatted || mayBeDigit) && !pressed;
    const bool isCapital =
        (wants & Qt::ImhUppercaseOnly) && latin.isLetter() && !(pressed & ~Qt::ShiftModifier);
    // Linux' Mongolian layout has a decimal sign there.
    const bool mayCount = wants & (Qt::ImhPreferNumbers | Qt::ImhDigitsOnly) ||
                          (wants & Qt::ImhFormattedNumbersOnly && key.text() != u",");
    const bool isTimes = isBehindDigit && latin == u'*' && mayCount;
    const bool isOther = isDigit || isCapital || isTimes;
    if (!isCharacter(key) || key.text().front().toUpper() == latin || !isOther)
        return std::unique_ptr<QKeyEvent>(key.clone());
    return std::make_unique<QKeyEvent>(key.type(), latin.unicode(), key.modifiers(), latin);
}

using WaitingKeys = std::vector<std::unique_ptr<QKeyEvent>>;

/// Keypads have keys for two and three zeros. Behind a person's pause these are one press, not a code's rest.
bool endsInZerosKey(const WaitingKeys& keys) {
    for (size_t i = keys.size(); i-- > 1 && keys[i]->key() == Qt::Key_0;)
        if (milliseconds(keys[i]->timestamp() - keys[i - 1]->timestamp()) > scannerPause)
            return i < shortestCode;
    return false;
}

/// Enough for a code.
bool isLong(const WaitingKeys& keys) {
    return keys.size() >= shortestCode && !endsInZerosKey(keys);
}

bool isModifier(int key) {
    return (key >= Qt::Key_Shift && key <= Qt::Key_ScrollLock) || key == Qt::Key_AltGr;
}

}  // namespace

void takeCodes(QWidget* place, std::function<void(const QString&)> take) {
    put(codePlaces(), {place, std::move(take)});
}

void hearRefusedCodes(QWidget* page, std::function<void(const QString& code)> hear) {
    put(refusalPlaces(), {page, std::move(hear)});
}

void refuseCode(const QWidget* from, const QString& code, const QString& why) {
    QApplication::beep();
    if (isExciseStamp(code)) {
        showNotice(from, u"Онцгой татварын тэмдэг. Барааны баркодыг уншуулна уу."_s, {.isError = true});
        return;
    }
    const bool isNamed = isNamedByPage(from, code);
    if (!isNamed || !why.isEmpty())
        showNotice(from, u"Бараа нэмэгдсэнгүй: "_s + (why.isEmpty() ? code : why), {.isError = true});
}

void giveBehind(const QWidget* window, const QString& code) {
    auto* scans = Stage::windowOf(window)->findChild<Scans*>(QString(), Qt::FindDirectChildrenOnly);
    // The answer may come by way of another flow.
    const auto later = [scans](auto work) { QMetaObject::invokeMethod(scans, work, Qt::QueuedConnection); };
    later([scans, later, code] { later([scans, code] { scans->give(code); }); });
}

Scans::Scans(Stage& stage) : QObject(&stage), stage_(stage) {
    qApp->installEventFilter(this);
}

/// Whatever was asked for before a key comes before it: a window that has just opened has its focus then.
/// Some event loops ring timers and read keys first.
static void doWhatWasAsked() {
    const auto takeTurn = [] { QCoreApplication::sendPostedEvents(nullptr, QEvent::MetaCall); };
    // What is done may ask for more: Qt leaves that for the next turn.
    for (int turn = 0; turn < 4; ++turn)
        takeTurn();
    // What opened in the last one hasn't given its field the focus yet.
    const QWidget* focus = QApplication::focusWidget();
    for (int turn = 0, still = 0; turn < 16 && still < 4 && isForNobody(focus); ++turn) {
        takeTurn();
        const QWidget* before = std::exchange(focus, QApplication::focusWidget());
        still = focus == before ? still + 1 : 0;
    }
}

bool Scans::eventFilter(QObject* object, QEvent* event) {
    if (isPassing_ || !object->isWindowType() || object != stage_.window()->windowHandle()) return false;
    switch (event->type()) {
        case QEvent::KeyPress:
            return keep(*static_cast<QKeyEvent*>(event));
        case QEvent::MouseButtonPress:
        case QEvent::TouchBegin:
            passOn();
            break;
        default:
            break;
    }
    return false;
}

bool Scans::keep(const QKeyEvent& event) {
    if (isModifier(event.key())) return false;
    doWhatWasAsked();
    if (isSecretTyped()) {
        passOn();
        return false;
    }
    const bool isEnter = event.key() == Qt::Key_Return || event.key() == Qt::Key_Enter;
    const bool isBehindCode = std::exchange(isBehindCode_, false);
    const milliseconds mostPause = isEnter || isCharacter(event) ? patience() : scannerPause;
    // What a person typed while the window was busy comes as fast as a code.
    const milliseconds now = keyTime(event), pause = now - std::exchange(lastKey_, now);
    // Some scanners end a code with two.
    if (isEnter && isBehindCode && pause <= scannerPause) return isBehindCode_ = true;
    if (pause > mostPause) passOn(true);
    const bool mayBeCode = isLong(waiting_);
    if (isEnter && mayBeCode) {
        const milliseconds begun(waiting_.front()->timestamp());
        const QString code = codeOf(std::exchange(waiting_, {}));
        pause_.cancel();
        isBehindCode_ = true;
        give(joined(code, begun));
        return true;
    }
    // No code begins with a blank, which presses buttons, nor with a held key; but there are control
    // characters in some.
    const bool isPersons = waiting_.empty() && (event.text() == u" " || event.isAutoRepeat());
    if (isEnter || isPersons || (!isCharacter(event) && !mayBeCode)) {
        const QPointer<Scans> alive(this);
        passOn(isEnter);
        if (!alive || !isEnter) return false;
        const QString slow = slowCode(now);
        passed_.clear();
        if (slow.isEmpty()) return false;
        isBehindCode_ = true;
        give(slow);
        return true;
    }
    waiting_.emplace_back(event.clone());
    waiting_.back()->setTimestamp(quint64(now.count()));
    const auto first = milliseconds(waiting_.front()->timestamp());
    isSwift_ = waiting_.size() > 1 && now - first <= swiftPace * (waiting_.size() - 1);
    // After a busy time the next keys are here already, and come first.
    pause_.set(patience(), [this] { pause_.set(0ms, [this] { passOn(true); }); });
    return true;
}

milliseconds Scans::patience() const {
    // Keypads have keys for two and three zeros.
    if (std::ranges::all_of(waiting_, [](const auto& key) { return key->key() == Qt::Key_0; }))
        return scannerPause;
    return isLong(waiting_) ? longPause : isSwift_ ? shortPause : scannerPause;
}

void Scans::passOn(bool mayGoOn) {
    pause_.cancel();
    if (!mayGoOn) passed_.clear();
    const QPointer<Scans> alive(this);
    for (bool isSent = false;; isSent = true) {
        // Also where quick hands have pressed several: each may open or close what the next one is meant for,
        // and the last one what it was kept for itself.
        if (isSent || !waiting_.empty()) doWhatWasAsked();
        if (alive && !isSecretTyped()) EarlyKeys::of(&stage_).catchUp();
        if (!alive || waiting_.empty()) return;
        const auto key = std::move(waiting_.front());
        waiting_.erase(waiting_.begin());
        if (mayGoOn) notePassed(*key);
        const bool isBehindDigit = std::exchange(isBehindDigit_, latinKey(*key).isDigit());
        send(*asMeant(*key, isBehindDigit));
        if (!alive) return;
    }
}

void Scans::send(const QKeyEvent& key) {
    QWindow* window = stage_.window()->windowHandle();
    if (!window) return;
    const QPointer<Scans> alive(this);
    isPassing_ = true;
    QCoreApplication::sendEvent(window, const_cast<QKeyEvent*>(&key));
    if (alive) isPassing_ = false;
}

void Scans::notePassed(const QKeyEvent& key) {
    const milliseconds time(key.timestamp());
    if (!passed_.empty() && time - passed_.back().at > longestTear) passed_.clear();
    const QChar latin = latinKey(key);
    auto* field = qobject_cast<QLineEdit*>(QApplication::focusWidget());
    passed_.push_back(
        {latin.isNull() ? key.text() : QString(latin), time, field, field ? field->text() : QString()});
}

static bool isWhole(const QString& digits) {
    const bool isNumber = std::ranges::all_of(digits, [](QChar each) { return each.isDigit(); });
    return isNumber && digits.size() == wholeCode && withCheckDigit(digits.chopped(1)) == digits;
}

QString Scans::typed(qsizetype keys) const {
    QString text;
    for (const Passed& each : std::span(passed_).last(size_t(keys)))
        text += each.character;
    return text;
}

QString Scans::joined(const QString& code, milliseconds begun) {
    const qsizetype missing = wholeCode - code.size();
    const bool isTorn =
        missing > 0 && missing <= std::ssize(passed_) && begun - passed_.back().at <= longestTear;
    const QString whole = isTorn ? typed(missing) + code : QString();
    // American codes have twelve digits.
    const bool isJoined = isTorn && !isWhole(u'0' + code) && isWhole(whole);
    if (isJoined) takeBack(missing);
    passed_.clear();
    return isJoined ? whole : code;
}

QString Scans::slowCode(milliseconds enter) {
    if (std::ssize(passed_) < wholeCode) return {};
    const milliseconds begun = passed_[passed_.size() - wholeCode].at;
    const QString code = typed(wholeCode);
    if (enter - begun > slowestScanner * wholeCode || !isWhole(code)) return {};
    takeBack(wholeCode);
    return code;
}

void Scans::takeBack(qsizetype keys) {
    const Passed first = passed_[passed_.size() - size_t(keys)];
    if (first.field && first.field == QApplication::focusWidget()) {
        // As a person would: whoever reads the field hears of it.
        first.field->selectAll();
        return first.field->insert(first.before);
    }
    for (qsizetype i = 0; i < keys; ++i)
        send({QEvent::KeyPress, Qt::Key_Backspace, {}});
}

void Scans::give(const QString& code) {
    // No control sees its keys, and yet somebody is at work here.
    const IdleHold isHere;
    EarlyKeys::of(&stage_).catchUp();
    if (const CodePlace* found = placeFor(stage_)) {
        // Taking it may open and end such places.
        const CodePlace place = *found;
        return attempt(place.place, u"take a code"_s, [&] { place.take(code.trimmed()); });
    }
    // Where no codes are taken, letters that came as fast may be a password.
    const bool maySay =
        hasPlaces(stage_) || std::ranges::all_of(code, [](QChar each) { return each.isDigit(); });
    refuseCode(&stage_, maySay ? code : u"…"_s);
}

}  // namespace zeq
