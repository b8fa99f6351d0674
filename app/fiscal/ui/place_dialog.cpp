/*
 * Puts a yes/no question about a branch into an app dialog and hands the reply to the awaiting
 * caller as a plain bool.
 */
#include "app/fiscal/ui/place_dialog.h"

#include "app/core/literals.h"
#include "app/kit/layout/box.h"
#include "app/kit/overlays/app_dialog.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/stage.h"

namespace zeq {

static QWidget* placeQuestion(const PlaceToConfirm& place, const Answer<bool>& answer) {
    auto* question = paragraph(u"Энэ касс \"%1\" салбарт байна уу?"_s.arg(place.branchName), {.size = 16});
    question->setObjectName(u"confirm-shop-question"_s);
    auto* body = column();
    body->gap(8).add(question).add(
        paragraph(u"Баримт энэ салбараар бүртгэгдэнэ."_s, {.size = 14, .colour = &SurfaceTheme::inkMuted}));
    auto* no = new KitButton(u"confirm-shop-no"_s, u"Үгүй"_s, KitButtonTone::secondary);
    no->whenPressed([answer] { answer(false); });
    auto* yes = new KitButton(u"confirm-shop-yes"_s, u"Тийм, энэ салбар"_s);
    yes->whenPressed([answer] { answer(true); });
    auto* frame = new KitDialogFrame(u"confirm-shop"_s, u"Салбараа батална уу"_s, holder(body), {no, yes});
    // Both enter keys press the yes button itself instead of calling answer, so keyboard and click
    // take one path.
    for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Enter})
        bindKey(frame, key, [yes] { yes->press(); });
    return frame;
}

Task<bool> confirmPlace(const QWidget* from, PlaceToConfirm place) {
    // Escape says no; a tap beside the dialog says nothing.
    const auto refuse = std::make_shared<std::function<void()>>();
    // The answer exists only once the dialog is being built, while options.escape is set
    // beforehand. The shared function bridges the two: build fills it, and Escape calls whatever
    // it then holds.
    const std::function<QWidget*(const Answer<bool>&)> build = [&](const Answer<bool>& answer) {
        *refuse = [answer] { answer(false); };
        return placeQuestion(place, answer);
    };
    OverlayOptions options{.name = u"Салбараа батална уу"_s, .width = 500, .dismissible = false};
    options.escape = [refuse] { (*refuse)(); };
    const auto answer = co_await showAppDialog<bool>(from, build, std::move(options));
    // A dialog that ends without an answer counts as no.
    co_return answer.value_or(false);
}

}  // namespace zeq
