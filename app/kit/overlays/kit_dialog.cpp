/*
 * Turns a question or a list of choices into an overlay and the person's reply into a plain value.
 * Each coroutine hands showAppDialog a build function; that one receives the Answer, ties it to
 * buttons or rows and returns the finished widget. A press then gives the Answer its value, which
 * closes the overlay and lets the coroutine go on. Titles measure and paint themselves by one
 * shared fitting rule, so both steps must keep using it.
 */
#include "app/kit/overlays/kit_dialog.h"

#include "app/core/literals.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/marks/status_glyph.h"
#include "app/kit/overlays/app_dialog.h"
#include "app/kit/rows/row_tile.h"
#include "app/kit/stage.h"

namespace zeq {

namespace {

const TextRole titleRole{.size = 20, .weight = TextWeight::heavy, .lineHeight = 1.35, .letterSpacing = -0.2};

struct TitleFit {
    int lines = 1;
    double width = 0;
};

// The card is 280 to 560 wide with 80 left free in the window, less 24 of inset on either side. In
// a window of 1000 that leaves 512: a title of 580 stays on one line and shrinks to 512, since
// 0.85 * 580 is 493. One of 700 gets two lines, each 402.5 wide.
TitleFit fitDialogTitle(double width, double window) {
    const double available = qBound(280.0, window - 80, 560.0) - 48;
    if (width <= available) return {1, width};
    if (available >= 0.85 * width) return {1, available};
    const int lines = qCeil(width / available);
    // Lines break between words and so come out uneven; the 15% of slack keeps the text from
    // needing one line more than was reckoned.
    return {lines, qBound(0.0, width / lines * 1.15, available)};
}

/// As buttons name it.
QString shortcutText(QKeyCombination key) {
    // Qt's own name for this key is "Return".
    return key == QKeyCombination(Qt::Key_Return) ? u"Enter"_s : QKeySequence(key).toString();
}

}  // namespace

DialogTitle::DialogTitle(const QString& text)
    : Label(text, titleRole, {.lines = 0, .fit = TextFit::shrink}) {}

// The height follows from the fitted width, not from the width that the layout offers, so heightAt
// may ignore its argument.
QSizeF DialogTitle::wishedSize() const {
    const Look& look = this->look();
    const TextStyle style = titleRole.in(*look.theme);
    const TitleFit fit = fitDialogTitle(textWidth(text(), style, look.textScale), look.window.width());
    if (fit.lines == 1) return {std::ceil(fit.width), lineHeight(style, look.textScale)};
    return {std::ceil(fit.width), textHeight(text(), style, fit.width, 0, look.textScale)};
}

void DialogTitle::paint(Canvas& canvas, QRectF box) {
    const TextStyle style = titleRole.in(*canvas.look.theme);
    const TitleFit fit = fitDialogTitle(canvas.width(text(), style), canvas.look.window.width());
    // A layout may give the title more room than it wished for. Without this cut the lines would
    // break elsewhere than they were measured.
    box.setWidth(std::min(box.width(), std::ceil(fit.width)));
    canvas.text(box, text(), style, {.lines = fit.lines == 1 ? 1 : 0, .fit = TextFit::shrink});
}

KitDialogFrame::KitDialogFrame(const QString& key, const QString& title, QWidget* body,
                               const QList<QWidget*>& actions, bool isProblem) {
    setObjectName(key);
    setAccessibleName(title);
    auto* all = column(this);
    all->insets(24);
    if (isProblem) {
        auto* head = row();
        head->gap(12)
            .add(statusGlyph(StatusGlyphKind::problem, 32), 0, Qt::AlignTop)
            .add(new DialogTitle(title), 1, Qt::AlignVCenter);
        all->add(head);
    } else {
        all->add(new DialogTitle(title));
    }
    // Only the body scrolls and takes the spare height; title and buttons stay in view however
    // long the text is.
    if (body) all->space(12).add(new ScrollBox(body), 1);
    if (actions.isEmpty()) return;
    auto* buttons = row();
    buttons->gap(8).stretch();
    for (QWidget* action : actions)
        buttons->add(action);
    all->space(24).add(buttons);
}

// The question is taken by value and lives in the coroutine until the answer comes, so the build
// function may refer to it.
Task<bool> ask(const QWidget* from, Question question) {
    const QString key = question.key.isEmpty() ? u"question"_s : question.key;
    const auto build = [&](const Answer<bool>& answer) -> QWidget* {
        QList<QWidget*> actions;
        if (!question.cancel.isEmpty()) {
            auto* no = new KitButton(question.cancelKey, question.cancel, KitButtonTone::secondary);
            no->whenPressed([answer] { answer(false); });
            actions << no;
        }
        auto* yes = new KitButton(question.confirmButtonKey, question.confirm,
                                  question.danger ? KitButtonTone::danger : KitButtonTone::primary);
        // Tall layouts don't show the shortcut on the button, but the key is bound all the same.
        const bool hasKeys = screenLayoutOf(from) != ScreenLayout::tall;
        if (question.confirmKey && hasKeys)
            yes->setLabel({.text = question.confirm, .shortcut = shortcutText(*question.confirmKey)});
        yes->whenPressed([answer] { answer(true); });
        actions << yes;
        QWidget* message = nullptr;
        if (!question.message.isEmpty()) message = paragraph(question.message, {.size = 15});
        auto* frame = new KitDialogFrame(key, question.title, message, actions, question.isProblem);
        std::vector<QKeyCombination> keys;
        if (question.confirmKey) keys = {*question.confirmKey};
        // With a single button there is nothing to weigh up, so both the main Enter key and the
        // one on the number pad press it.
        if (question.cancel.isEmpty()) keys = {Qt::Key_Return, Qt::Key_Enter};
        for (const QKeyCombination each : keys)
            bindKey(frame, each, [yes] { yes->press(); });
        return frame;
    };
    const OverlayOptions options{.name = question.title, .dismissible = question.dismissible};
    const auto answer = co_await showAppDialog<bool>(from, build, options);
    // A dismissed question has no value and counts as a no.
    co_return answer.value_or(false);
}

// The result is an index into `choices`, counted from 0, so callers must keep their own list in
// the same order.
Task<std::optional<int>> choose(const QWidget* from, QString key, QString title,
                                std::vector<DialogChoice> choices) {
    const auto build = [&](const Answer<int>& answer) -> QWidget* {
        auto* options = column();
        options->insets(14, 0, 14, 12).gap(8);
        for (int i = 0; i < static_cast<int>(choices.size()); ++i) {
            const DialogChoice& choice = choices[static_cast<size_t>(i)];
            auto* tile =
                new RowTile(choice.key, rowStyles::list, {.title = choice.text, .isDanger = choice.danger});
            // The index is copied, because the press comes long after the loop has ended.
            tile->whenPressed([answer, i] { answer(i); });
            options->add(tile);
        }
        auto* all = column();
        // 10 here and 14 around the title make the same 24 at each side that fitDialogTitle
        // reckons with.
        all->insets(10, 24, 10, 12)
            .add(holder(&row()->insets(14, 0).add(new DialogTitle(title), 1)))
            .space(12)
            .add(new ScrollBox(holder(options)), 1);
        QWidget* frame = holder(all);
        frame->setObjectName(key);
        return frame;
    };
    OverlayOptions options{.name = title};
    co_return co_await showAppDialog<int>(from, build, std::move(options));
}

}  // namespace zeq
