/*
 * A row shows one way of paying and leaves the decision about its amount to others: presses and
 * typing go out as calls and signals, and setAmount brings the result back. The clear button and
 * the key's mark hang on the amount, the usable state, the layout and what the panel grants;
 * refreshClear settles them from all of these, so each such change ends there. The input's events
 * pass through eventFilter first, which drives the focus wash and tells choosing a row from
 * tabbing past it.
 */
#include "app/checkout/ui/tender_row.h"

#include <QKeyEvent>

#include "app/core/literals.h"
#include "app/kit/fields/number_pad.h"
#include "app/kit/input/early_keys.h"
#include "app/text/text_painting.h"

namespace zeq {

TenderRow::TenderRow(const Line& line, QWidget* parent)
    : Surface(QColor(), 14, nullptr, {}, parent),
      icon_(new TonedTile({.icon = line.icon, .colourKey = ColourKey(line.label), .size = 38})),
      label_(new Label(line.label, {.size = 15, .weight = TextWeight::bold, .lineHeight = 1.3},
                       {.lines = 2, .fit = TextFit::shrink})),
      caption_(
          new Label({}, {.size = 12, .colour = &SurfaceTheme::inkMuted, .lineHeight = 1.3}, {.lines = 0})),
      shortcut_(new Label(line.shortcut,
                          {.size = 12, .weight = TextWeight::heavy, .colour = &SurfaceTheme::inkMuted})),
      field_(new AmountField(line.fieldKey, {.hint = u"0"_s, .suffix = u"₮"_s}, AmountField::Size::line)),
      full_(new KitButton(line.fullKey, u"Бүтэн"_s, KitButtonTone::tonal)),
      clear_(iconOnlyButton(line.clearKey, KitIconName::close, u"Арилгах"_s)),
      focus_([this] { update(); }) {
    field_->input()->setAccessibleName(line.label);
    field_->input()->installEventFilter(this);
    full_->setCompact(true);
    full_->setSmallText(true);
    // Part of it in cash, the rest by card: without a keyboard, too.
    addNumberPad(field_, {.title = line.label, .isMoney = true});
    setShown(caption_, false);
    auto* texts = column();
    texts->stretch().add(label_).add(caption_).stretch();
    // The slot keeps the rows in line while the button is gone.
    QSizePolicy keepsPlace = clear_->sizePolicy();
    keepsPlace.setRetainSizeWhenHidden(true);
    clear_->setSizePolicy(keepsPlace);
    full_->whenPressed([this] {
        field_->setFocus();
        field_->forgetSlip();
        if (filled_) filled_();
    });
    clear_->whenPressed([this] {
        field_->forgetSlip();
        if (cleared_) cleared_();
        field_->setFocus();
    });
    // The Tab key leads from amount to amount: what is typed behind it is one.
    for (Control* button : std::initializer_list<Control*>{full_, clear_})
        button->setFocusPolicy(Qt::NoFocus);
    auto* all = row(this);
    all->insets(10, 6).gap(8).add(icon_, 0, Qt::AlignVCenter).add(texts, 1);
    all->add(shortcut_, 0, Qt::AlignVCenter)
        .add(field_, 0, Qt::AlignVCenter)
        .add(full_, 0, Qt::AlignVCenter)
        .add(clear_, 0, Qt::AlignVCenter);
    // eventFilter sees the key before the input does, so isMainEnter_ already belongs to the press
    // that submits.
    connect(field_, &KitTextField::submitted, this, [this] {
        if (isMainEnter_) emit confirmed();
    });
    refreshClear();
}

void TenderRow::setAmount(Tugriks amount) {
    field_->setAmount(amount);
    refreshClear();
}

void TenderRow::setCaption(const QString& caption, const QString& key) {
    caption_->setText(caption);
    caption_->setObjectName(key);
    setShown(caption_, !caption.isEmpty());
}

void TenderRow::setUsable(bool usable) {
    isUsable_ = usable;
    field_->setEnabled(usable);
    full_->setEnabled(usable);
    icon_->setEnabled(usable);
    const ThemeColour colour =
        usable ? ThemeColour(&SurfaceTheme::ink) : ThemeColour(&SurfaceTheme::inkMuted);
    // setRole gives the whole role anew, so size, weight and line height repeat the constructor's;
    // hasRoom measures with the same 15 and bold.
    label_->setRole({.size = 15, .weight = TextWeight::bold, .colour = colour, .lineHeight = 1.3});
    refreshClear();
}

void TenderRow::setFieldWidth(double units) {
    // Fixed, so that hasRoom reads the new width from maximumWidth at once, before the layout has
    // run.
    field_->setFixedWidth(look().px(units));
}

// Goes by size hints instead of what is shown, so the panel can ask about marks before it shows
// them. At one pixel a unit, 400 less 20 for the insets and 178 for a field of 170 with its gap
// leaves 202 for the buttons, marks and name. The clear button's place counts even while it is
// hidden, but not on tall windows, where it gives up its slot.
bool TenderRow::hasRoom(int width, bool forIcon, bool forShortcut) const {
    const int gap = look().px(8);
    int room = width - 2 * look().px(10) - field_->maximumWidth() - gap;
    room -= full_->sizeHint().width() + gap;
    if (look().layout() != ScreenLayout::tall) room -= clear_->sizeHint().width() + gap;
    if (forIcon) room -= icon_->sizeHint().width() + gap;
    if (forShortcut && !shortcut_->text().isEmpty()) room -= shortcut_->sizeHint().width() + gap;
    double longest = 0;
    // The name may break between words into two lines, so its longest word is what has to fit.
    for (const QString& word : label_->text().split(u' '))
        longest = std::max(longest, textWidth(word, {15, TextWeight::bold}, look().textScale));
    return room >= look().px(longest);
}

void TenderRow::setMarksShown(bool icon, bool shortcut) {
    setShown(icon_, icon);
    showsShortcut_ = shortcut;
    // The key's mark is left to refreshClear, which also hides it on tall windows and where the
    // row has no key.
    refreshClear();
}

void TenderRow::refreshClear() {
    const bool isTall = look().layout() == ScreenLayout::tall;
    setShown(shortcut_, !isTall && showsShortcut_ && !shortcut_->text().isEmpty());
    QSizePolicy policy = clear_->sizePolicy();
    policy.setRetainSizeWhenHidden(!isTall);
    clear_->setSizePolicy(policy);
    setShown(clear_, !isTall && isUsable_ && !field_->amount().isZero());
}

void TenderRow::paint(Canvas& canvas, QRectF box) {
    if (focus_.value() > 0)
        canvas.fill(box, radius(), withOpacity(canvas.surface().accentWash, focus_.value()));
}

bool TenderRow::eventFilter(QObject* object, QEvent* event) {
    if (event->type() == QEvent::FocusIn) {
        focus_.to(1, {220});
        const Qt::FocusReason reason = static_cast<QFocusEvent*>(event)->reason();
        if (reason != Qt::TabFocusReason && reason != Qt::BacktabFocusReason) emit chosen();
    } else if (event->type() == QEvent::FocusOut) {
        focus_.to(0, {220});
    } else if (event->type() == QEvent::KeyPress) {
        const auto& key = *static_cast<QKeyEvent*>(event);
        isMainEnter_ = key.key() == Qt::Key_Return;
        // After Tab the focus alone doesn't choose the row, so the first text typed into it has
        // to.
        if (writesText(key)) emit chosen();
    }
    return Surface::eventFilter(object, event);
}

bool TenderRow::event(QEvent* event) {
    // The window may turn tall or back, and the clear button's slot and the key's mark depend on
    // that.
    if (event->type() == lookChangeEvent()) refreshClear();
    return Surface::event(event);
}

}  // namespace zeq
