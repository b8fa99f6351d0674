/*
 * Gallery pages for windows, prompts and small buttons. Most pages are an opener: a caption with a
 * coroutine that gets the widget it was started from, opens one window and waits until that is
 * done. The answers are dropped, since only the look and the handling matter here. Panel windows
 * get their body and footer from a content function, which receives the Answer to call when the
 * person confirms. The last page opens nothing and lays out the buttons, links and steppers in
 * their states.
 */
#include "app/core/text.h"
#include "app/kit/fields/number_pad.h"
#include "app/kit/gallery/page.h"
#include "app/kit/icon_button.h"
#include "app/kit/kit_dialog.h"
#include "app/kit/kit_text_field.h"
#include "app/kit/link_button.h"
#include "app/kit/panel_window.h"
#include "app/kit/stepper.h"
#include "app/kit/summary_footer.h"

namespace zeq::gallery {

namespace {

// Builds the body and the footer as a pair. The content function only sets things up and returns;
// the window's answer comes later, when the confirm button is pressed.
KitPanelWindow::Content paymentContent(const Answer<int>& answer) {
    auto* body = column();
    for (const QString& name : {u"Бэлэн"_s, u"Карт"_s, u"Шилжүүлэг"_s})
        body->gap(12).add(new KitTextField(name, {.label = name, .suffix = u"₮"_s}));
    auto* confirm =
        new PanelPrimaryAction(u"payment-confirm"_s, u"Төлбөр батлах"_s, KitIconName::checkCircle);
    confirm->setHint(u"Enter"_s);
    // Captures answer by copy: the parameter is a reference, and the press comes long after this
    // function has returned. The number 1 has no meaning here, as openPayment ignores it.
    confirm->whenPressed([answer] { answer(1); });
    auto* footer = new PanelSummaryFooter(confirm);
    const auto money = [](qint64 amount) { return formatMoney(Tugriks(amount)); };
    // The sums agree: 130 000 received less 128 500 due leaves 1 500 change. The last row also
    // carries that amount as a number, with money to turn amounts into text.
    footer->setRows({{.label = u"Төлөх дүн"_s, .value = u"128 500 ₮"_s, .key = u"payment-total"_s},
                     {.label = u"Авсан"_s, .value = u"130 000 ₮"_s, .muted = true},
                     {.label = u"Хариулт"_s, .value = u"1 500 ₮"_s, .target = 1500, .format = money}});
    return {holder(body), footer};
}

Task<> openPayment(QWidget* from) {
    const PanelWindow window{.key = u"sell-payment-dialog"_s,
                             .head = {.title = u"Төлбөр авах"_s, .icon = KitIconName::payment},
                             .width = 1000};
    // The int must match the Answer<int> that the content function takes. The window description
    // lives in the coroutine's frame, so it lasts until the wait is over.
    co_await showPanelWindow<int>(from, window, paymentContent);
}

// Leaves the Answer unused and gives the button no handler, so nothing in this content can answer.
// The button carries the reason for which it is blocked.
KitPanelWindow::Content blockedContent(const Answer<int>&) {
    auto* confirm = new PanelPrimaryAction(u"confirm"_s, u"Төлбөр батлах"_s, KitIconName::checkCircle);
    confirm->setBlocked(u"Хязгаар хэтэрсэн"_s);
    auto* footer = new PanelSummaryFooter(confirm);
    footer->setRows({{.label = u"Төлөх"_s, .value = u"45 000 ₮"_s}});
    return {paragraph(u"Гишүүн 45 000 ₮ төлнө. Үлдэх өр 0 ₮."_s), footer};
}

Task<> openBlocked(QWidget* from) {
    const PanelWindow window{
        .key = u"repayment-dialog"_s, .head = {.title = u"Кредит төлөх"_s}, .width = 520};
    co_await showPanelWindow<int>(from, window, blockedContent);
}

std::vector<DialogChoice> dishChoices() {
    // Each choice is a key followed by the text that a person reads.
    return {{u"table-dish-sold-out"_s, u"Дууссан болгох"_s}, {u"table-dish-menu-cancel"_s, u"Болих"_s}};
}

Task<> openChoice(QWidget* from) {
    auto choices = dishChoices();
    co_await choose(from, u"table-dish-menu"_s, u"Хуушуур"_s, std::move(choices));
}

Task<> openPad(QWidget* from) {
    // The prompt starts at 241, one above the limit, so isOver holds from the outset; 240 would
    // still pass. An empty or unreadable text counts as 0 in toInt and isn't over.
    const auto isOver = [](const QString& text) { return text.toInt() > 240; };
    NumberPrompt prompt{.title = u"Түгжих хугацаа"_s,
                        .initial = u"241"_s,
                        .unit = u"минут"_s,
                        .hint = u"0 бол түгжихгүй"_s,
                        .isOver = isOver};
    co_await promptText(from, std::move(prompt));
}

Task<> openPriceWindow(QWidget* from) {
    NumberPrompt prompt{.title = u"Шинэ бараа"_s,
                        .initial = u"12500"_s,
                        .isMoney = true,
                        .label = u"Зарах үнэ"_s,
                        .confirm = u"Нэмээд зарах"_s,
                        .icon = KitIconName::barcode};
    co_await promptText(from, std::move(prompt));
}

Task<> askAgain(QWidget* from) {
    Question question{.title = u"Төлбөр эхэлсэнгүй"_s,
                      .confirm = u"Дахин оролдох"_s,
                      .message = u"Сервер хариу өгсөнгүй."_s,
                      .cancel = u"Хаах"_s,
                      .isProblem = true};
    co_await ask(from, std::move(question));
}

// Only the function is passed on here; no window is built until it is called.
const Page pad{"number-pad", [] { return opener(u"Минут"_s, openPad); }};
const Page priceWindow{"number-window", [] { return opener(u"Үнэ"_s, openPriceWindow); }};
const Page again{"retry", [] { return opener(u"Төлбөр"_s, askAgain); }};
const Page window{"window", [] { return opener(u"Төлбөр"_s, openPayment); }};
const Page smallWindow{"window-small", [] { return opener(u"Кредит"_s, openBlocked); }};
const Page choice{"choice", [] { return opener(u"Хоол"_s, openChoice); }};

KitIconButton* iconButton(const QString& label, KitIconName icon, KitIconButtonStyle style,
                          bool works = true) {
    auto* button = new KitIconButton(u"icon"_s, icon, label, style);
    // With works false the button gets no handler at all, which is how the row titled "Disabled"
    // is made.
    if (works) button->whenPressed([] {});
    return button;
}

KitStepper* stepper(bool compact, bool atBound) {
    auto* stepper = new KitStepper(u"step"_s, compact);
    // At the bound there is no handler for more, while less keeps one. The std::function around
    // the empty lambda gives both branches one type, so nullptr becomes an empty function.
    stepper->set(atBound ? u"999"_s : u"2"_s,
                 {.less = [] {}, .more = atBound ? nullptr : std::function([] {})});
    return stepper;
}

const Page small{
    "small-buttons", [] {
        using enum KitIconButtonStyle;
        // Vectors of QWidget*, because line() takes labelled and icon-only buttons alike in that
        // form.
        std::vector<QWidget*> usable, off, icons;
        for (const auto style : {well, raised, tonal, danger, plain, primary}) {
            usable.push_back(iconButton(u"Тэмдэглэл"_s, KitIconName::note, style));
            off.push_back(iconButton(u"Хасах"_s, KitIconName::trash, style, false));
            icons.push_back(iconOnlyButton(u"only"_s, KitIconName::print, u"Хэвлэх"_s, style));
            // The vector only knows QWidget, so the cast is needed to reach whenPressed. It isn't
            // checked at run time: whatever goes into icons must be a Control.
            static_cast<Control*>(icons.back())->whenPressed([] {});
        }
        auto* counted = iconButton(u"Ширээ"_s, KitIconName::floorPlan, tonal);
        counted->setNote(u"12"_s);
        auto* blocked = iconButton(u"Кредит төлөх"_s, KitIconName::wallet, well);
        // Unlike the buttons in off, this one has a handler and is held back by a reason instead.
        blocked->setBlocked(u"Гишүүн сонгоно уу"_s);
        auto* round = iconOnlyButton(u"theme"_s, KitIconName::moon, u"Харанхуй горим"_s, raised, 44);
        round->setRound(true);
        round->whenPressed([] {});
        return sheet(
            {{u"Labelled"_s, line(usable)},
             {u"Disabled"_s, line(off)},
             {u"Icons"_s, line(icons)},
             {u"Count, blocked, round, add"_s,
              line({counted, blocked, round, addButton(u"add"_s, u"Баркод нэмэх"_s)})},
             {u"Links"_s,
              line({textLink(u"back"_s, u"← Танхим"_s, [] {}), textLink(u"off"_s, u"Идэвхгүй"_s, {})})},
             {u"Steppers"_s, line({stepper(false, false), stepper(true, false), stepper(false, true)})}});
    }};

}  // namespace

}  // namespace zeq::gallery
