/*
 * Three pages, each a button that opens an overlay: a question, a menu and a run of notices.
 * opener() starts the coroutine with the button as the widget to open from. The question and the
 * menu suspend until they are answered and then report the outcome in a notice; the third posts
 * its notices and ends.
 */
#include "app/core/literals.h"
#include "app/kit/gallery/page.h"
#include "app/kit/kit_dialog.h"
#include "app/kit/popup_list.h"

namespace zeq::gallery {

namespace {

Task<> askToDelete(QWidget* from) {
    const Question question{.title = u"Энэ принтерийг устгах уу?"_s,
                            .confirm = u"Устгах"_s,
                            .message = u"Баримт хэвлэхэд өөр принтер сонгох шаардлагатай болно."_s,
                            .danger = true};
    const bool sure = co_await ask(from, question);
    showNotice(from, sure ? u"Устгалаа"_s : u"Болилоо"_s);
}

std::vector<PopupRow> menuRows() {
    return {{.key = u"print"_s, .text = u"Хэвлэх"_s, .note = u"F7"_s, .icon = KitIconName::print},
            {.key = u"edit"_s, .text = u"Засах"_s, .icon = KitIconName::edit, .checked = true},
            {.key = u"move"_s, .text = u"Шилжүүлэх"_s, .icon = KitIconName::transfer, .enabled = false},
            {.key = u"delete"_s, .text = u"Устгах"_s, .icon = KitIconName::trash, .danger = true}};
}

Task<> openMenu(QWidget* from) {
    const auto chosen = co_await chooseFromList(from, menuRows());
    // The test is for a value, so a chosen 0 still gives a notice, while no choice gives none.
    if (chosen) showNotice(from, QString::number(*chosen));
}

Task<> showNotices(QWidget* from) {
    showNotice(from, u"Баримт хэвлэгдлээ"_s);
    showNotice(from, u"Принтер хариу өгөхгүй байна. Цаас, тэжээлээ шалгана уу."_s, {.isError = true});
    showNotice(from, u"Шинэ хувилбар бэлэн боллоо"_s, {.persistent = true});
    // Makes this a coroutine, as opener() needs a function that returns a Task.
    co_return;
}

const Page question{"question", [] { return opener(u"Устгах"_s, askToDelete); }};
const Page menu{"menu", [] { return opener(u"Цэс"_s, openMenu); }};
const Page notices{"notices", [] { return opener(u"Мэдэгдэл"_s, showNotices); }};

}  // namespace

}  // namespace zeq::gallery
