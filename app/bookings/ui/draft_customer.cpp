/*
 * Finds the customer of a draft by phone number, or lets a new one be named. What is typed or
 * pressed goes into the shared draft, and typing a phone also starts a search after a pause. The
 * widgets are filled in show(), which reads the draft, the facts and the state of the search
 * together, so it has to run again when one of them changes.
 */
#include "app/bookings/ui/draft_customer.h"

#include <QRegularExpressionValidator>

#include "app/bookings/booking_texts.h"
#include "app/core/literals.h"
#include "app/kit/choices/segmented_choice.h"
#include "app/kit/fields/kit_text_field.h"
#include "app/kit/fields/number_pad.h"
#include "app/kit/rows/row_tile.h"

namespace zeq {

namespace {

constexpr auto searchDelay = 400ms;

// A search that ended with members gives no text, since their rows tell enough; an empty result is
// named as a new customer.
QString searchText(const PhoneSearchState& state) {
    switch (state.stage) {
        case PhoneSearchState::searching:
            return u"Хайж байна…"_s;
        case PhoneSearchState::failed:
            return u"Сүлжээгүй · нэрээр бүртгэнэ"_s;
        case PhoneSearchState::found:
            return state.members.empty() ? u"Шинэ үйлчлүүлэгч"_s : QString();
        case PhoneSearchState::idle:
            break;
    }
    return {};
}

}  // namespace

DraftCustomer::DraftCustomer(ShownDraft& draft, PhoneSearch& search, QWidget* parent)
    : QWidget(parent), draft_(draft), search_(search), matchRows_(column()), matches_(matchRows_) {
    phone_ = new KitTextField(u"booking-new-phone"_s, {});
    addNumberPad(phone_, {.title = u"Утас"_s, .keepsZeros = true});
    // The pattern also matches an empty text, so the field can be cleared. The field owns the
    // validator as its parent.
    phone_->input()->setValidator(new QRegularExpressionValidator(QRegularExpression(u"[0-9 +]*"_s), phone_));
    phone_->setAutofocus(true);
    connect(phone_, &KitTextField::textEdited, this, [this](const QString& text) { typePhone(text); });
    connect(phone_, &KitTextField::submitted, this, [this] {
        if (name_->isVisible()) name_->input()->setFocus(Qt::TabFocusReason);
    });
    newCustomer_ = new KitToggleChip(u"booking-new-new-customer"_s, u"Шинэ үйлчлүүлэгч"_s);
    newCustomer_->whenPressed([this] {
        // The customer id goes whichever way the chip turns, so the handlers here leave a draft
        // with a chosen member or a new customer, not both.
        draft_.change([](AppointmentDraft& draft) {
            draft.customerId.reset();
            draft.isNewCustomer = !draft.isNewCustomer;
        });
    });
    name_ = new KitTextField(u"booking-new-name"_s, {.label = u"Нэр"_s, .icon = KitIconName::person});
    connect(name_, &KitTextField::textEdited, this,
            [this](const QString& text) { draft_.set(&AppointmentDraft::name, text); });
    column(this)->gap(8).add(phone_).add(matchRows_).add(newCustomer_, 0, Qt::AlignLeft).add(name_);
}

// The next draft begins with the phone as well.
void DraftCustomer::hideEvent(QHideEvent* event) {
    // A spontaneous hide comes from the window system, as when the window is minimised, and
    // changes nothing here.
    if (!event->spontaneous()) phone_->setAutofocus(true);
    QWidget::hideEvent(event);
}

void DraftCustomer::typePhone(const QString& text) {
    // Another number makes the earlier choice void, be it a member or a new customer.
    draft_.change([&](AppointmentDraft& draft) {
        draft.phone = text;
        draft.customerId.reset();
        draft.isNewCustomer = false;
    });
    // The phone is read from the draft when the pause ends, not captured here, so the search gets
    // the number as it then stands.
    searchPause_.set(searchDelay, [this] { search_.search((*draft_).phone); });
}

RowTile* DraftCustomer::makeMatch(const QString& id) {
    auto* tile = new RowTile(u"booking-new-found-"_s + id, rowStyles::choice, {});
    tile->whenPressed([this, id] {
        draft_.change([&](AppointmentDraft& draft) {
            draft.customerId = id;
            draft.isNewCustomer = false;
        });
    });
    return tile;
}

void DraftCustomer::show(const AppointmentDraft& draft, const DraftFacts& facts) {
    const PhoneSearchState& search = *search_.state();
    phone_->setText(draft.phone);
    name_->setText(draft.name);
    // It stands in the field: a line of its own would push the services away from the hand that goes there.
    phone_->setDecoration(
        {.label = u"Утасны дугаар"_s, .suffix = searchText(search), .icon = KitIconName::phone});
    QStringList ids;
    for (const FoundMember& member : search.members)
        ids << member.id;
    // The rows must be there before the loop below looks them up by id. makeMatch gets only the
    // id; the loop fills in names and notes.
    matches_.set(ids, [this](const QString& id) { return makeMatch(id); });
    for (const FoundMember& member : search.members) {
        RowTile* tile = matches_.at(member.id);
        tile->setContent({.title = member.name,
                          .subtitle = customerMatchLine(member),
                          .status = member.note.isEmpty() ? QString() : u"Тэмдэглэл: "_s + member.note,
                          .mark = {.name = member.name}});
        tile->setSelected(facts.customer && facts.customer->id == member.id);
    }
    // One match brings no chip, and with none the name field is shown anyway. Two members on one
    // number bring it up, and while it is selected it stays, so that it can be pressed again.
    setShown(newCustomer_, search.members.size() > 1 || draft.isNewCustomer);
    newCustomer_->setSelected(draft.isNewCustomer);
    // While a slow server searches, the name can be written.
    setShown(name_, search.members.empty() || draft.isNewCustomer);
}

}  // namespace zeq
