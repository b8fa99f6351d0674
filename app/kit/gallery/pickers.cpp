/*
 * Pages for picking from options and for searching items, filled with fixed sample data.
 * categories() supplies one tree to both menus and to the category field, and items() supplies the
 * index that searchBox() hands to the search field. The menus open through opener() as coroutines
 * that wait for showPickerMenu(); the search pages queue their text so that it arrives once the
 * page is in place.
 */
#include "app/core/literals.h"
#include "app/kit/gallery/page.h"
#include "app/kit/pickers/item_search_box.h"
#include "app/kit/pickers/option_field.h"
#include "app/kit/pickers/picker_controls.h"

namespace zeq::gallery {

namespace {

// A tree up to three levels deep, as in drinks, water, still, beside plain options and a disabled
// one. The values are the keys that selected, selection and setSelected() refer to, so renaming
// one means changing it there too.
std::vector<PickerOption> categories() {
    return {{.value = u"drinks"_s,
             .label = u"Ундаа, ус"_s,
             .children = {{.value = u"juice"_s, .label = u"Жүүс"_s},
                          {.value = u"water"_s,
                           .label = u"Ус"_s,
                           .children = {{.value = u"still"_s, .label = u"Хийгүй ус"_s},
                                        {.value = u"fizzy"_s, .label = u"Хийжүүлсэн ус"_s}}}}},
            {.value = u"bread"_s, .label = u"Талх, нарийн боов"_s},
            {.value = u"old"_s, .label = u"Хуучин ангилал"_s, .enabled = false},
            {.value = u"milk"_s, .label = u"Сүү, цагаан идээ"_s}};
}

Task<> openPicker(QWidget* from) {
    PickerMenu menu{.options = categories(), .selected = u"still"_s, .addLabel = u"Шинэ ангилал"_s};
    co_await showPickerMenu(from, std::move(menu));
}

Task<> openSeveral(QWidget* from) {
    PickerMenu menu{.options = categories()};
    // Several picks go in selection, not in selected: juice lies inside drinks, milk is at the top
    // level.
    menu.selection = QSet<QString>{u"juice"_s, u"milk"_s};
    co_await showPickerMenu(from, std::move(menu));
}

std::shared_ptr<const ItemIndex> items() {
    std::vector<IndexedItem> items;
    const QStringList names{u"Сүү 1 л"_s, u"Сүүн бүтээгдэхүүн, ууттай, 500 мл, өөхний агууламж 3.2 %"_s,
                            u"Талх Атар"_s, u"Өндөг"_s};
    // For i = 7 the name is entry 7 % 4 = 3 of the list with №7 after it, the code is A-7 and the
    // barcode ends in 07. The padding to two digits keeps each barcode at 13 digits.
    for (int i = 0; i < 40; ++i) {
        const QString number = QString::number(i);
        items.push_back({.id = number,
                         .name = names[i % names.size()] + u" №"_s + number,
                         .code = u"A-"_s + number,
                         .barcodes = {u"86500000000"_s + number.rightJustified(2, u'0')}});
    }
    return std::make_shared<ItemIndex>(std::move(items));
}

ItemSearchBox* searchBox() {
    auto* box = new ItemSearchBox(u"sell"_s, u"Бараа хайх"_s);
    box->setItems(items());
    box->setValueOf([](const QString&) { return u"3 500 ₮"_s; });
    box->showScanButton(u"Уншуулах"_s);
    // Empties the field after a choice, so the next search starts afresh.
    box->whenChosen([box](const QString&) { box->setText({}); });
    return box;
}

QWidget* searching(const QString& text) {
    auto* box = searchBox();
    box->setAutofocus(true);
    box->setMinimumWidth(460);
    // As if it had been typed once the field has the focus.
    QMetaObject::invokeMethod(
        box, [box, text] { box->setText(text); }, Qt::QueuedConnection);
    return sheet({{{}, line({box})}});
}

QWidget* controls() {
    auto* category = new OptionField(u"category"_s, {.label = u"Ангилал"_s});
    category->setOptions(categories());
    category->setSelected(u"water"_s);
    // The field's owner takes the choice and sets it, here by handing the value straight back.
    category->whenChosen([category](const QString& value) { category->setSelected(value); });
    auto* supplier = new OptionField(u"supplier"_s, {.label = u"Нийлүүлэгч"_s});
    supplier->whenChosen([](const QString&) {});

    std::vector<QWidget*> hours;
    // Seven cells, 9 to 15. The key keeps the plain number while the label is padded, so 9 gives
    // reservation-hour-9 and 09.
    for (int hour = 9; hour < 16; ++hour) {
        auto* cell = new PickerChoiceCell(u"reservation-hour-%1"_s.arg(hour),
                                          QString::number(hour).rightJustified(2, u'0'));
        cell->setSelected(hour == 12);
        cell->whenPressed([] {});
        hours.push_back(cell);
    }
    auto* head = new PickerHeader(KitIconName::clock);
    head->setTexts(u"12:30"_s, u"24 цагийн хэлбэр"_s);
    auto* date = new PickerFieldButton(u"reservation-date"_s, {.label = u"Огноо"_s}, KitIconName::calendar);
    date->setText(u"2026/03/17"_s);
    date->whenPressed([] {});
    auto* time = new PickerFieldButton(u"reservation-time"_s, {.label = u"Цаг"_s, .hint = u"Цаг сонгох"_s},
                                       KitIconName::clock);
    time->whenPressed([] {});
    auto* wrong = new PickerFieldButton(u"reservation-late"_s, {.label = u"Цаг"_s}, KitIconName::clock);
    wrong->setText(u"23:45"_s);
    wrong->setError(u"Энэ цагт захиалга авахгүй."_s);
    wrong->whenPressed([] {});
    return sheet({{u"Trees of options"_s, line({category, supplier})},
                  {u"Reservation"_s, line({date, time, wrong})},
                  {u"Time"_s, line({head})},
                  {{}, line(hours, 8)}});
}

const Page several{"option-picker-several", [] { return opener(u"Ангилал"_s, openSeveral); }};
const Page picker{"option-picker", [] { return opener(u"Ангилал"_s, openPicker); }};
const Page fields{"picker-controls", controls};
const Page search{"item-search", [] { return searching(u"сүү"_s); }};
// Barcodes in items() end in 00 to 39, so none contains this number.
const Page unknown{"item-search-unknown", [] { return searching(u"8650000099"_s); }};

}  // namespace

}  // namespace zeq::gallery
