/*
 * Keeps a count typed before a code and shows it as a button while it is above one. The
 * constructor listens to the field: a count without a code moves from the text into set(), and
 * leftBehind resets it if an unknown code was seen since the last set(). take() hands the count
 * over and returns to one.
 */
#include "app/kit/pickers/typed_count.h"

#include "app/core/counted_code.h"
#include "app/core/literals.h"
#include "app/kit/layout/box.h"
#include "app/kit/pickers/item_search_box.h"

namespace zeq {

TypedCount::TypedCount(ItemSearchBox* field, QWidget* parent)
    : KitIconButton(u"sell-times"_s, std::nullopt, {}, KitIconButtonStyle::tonal, 48, parent), field_(field) {
    setSizePolicy(QSizePolicy::Maximum, QSizePolicy::Fixed);
    setFocusPolicy(Qt::NoFocus);
    whenPressed([this] { set(1); });
    field->beCounted();
    connect(field->input(), &QLineEdit::textChanged, this, [this, field](const QString& text) {
        const CountedCode typed = countedCode(text);
        // Clearing the field below comes back here with an empty text, which must not set the
        // count again.
        if (text.trimmed().isEmpty() || !typed.code.isEmpty()) return;
        set(typed.count);
        field->setText({});
    });
    connect(field, &ItemSearchBox::unknownChanged, this, [this, field] {
        if (!field->unknownCode().isEmpty()) isOfUnknown_ = true;
    });
    connect(field, &ItemSearchBox::leftBehind, this, [this] {
        if (isOfUnknown_) set(1);
    });
    set(1);
}

TypedCount* TypedCount::on(const QWidget* page) {
    // A page may hold several such fields; the first visible one decides.
    for (auto* count : page->findChildren<TypedCount*>())
        if (count->field_->isVisible()) return count;
    return nullptr;
}

bool TypedCount::isBegun() const {
    // What is selected has been refused, and goes with the next code.
    const QLineEdit& input = *field_->input();
    return count_ > 1 || (!input.text().isEmpty() && !input.hasSelectedText());
}

int TypedCount::take() {
    const int count = count_;
    set(1);
    return count;
}

void TypedCount::set(int count) {
    count_ = count;
    // A new count is not tied to the unknown code before it.
    isOfUnknown_ = false;
    setLabel(QString::number(count) + u" ×"_s);
    setShown(this, count > 1);
}

}  // namespace zeq
