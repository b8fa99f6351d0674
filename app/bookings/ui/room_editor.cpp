/*
 * Opens an inspector in which a room is added or edited. editRoom() prepares the record, filling
 * in a colour and a place in the order for a new one, and the form ties its fields to that record.
 * Each edit goes into the record, refresh() writes the record back into the controls, and saving
 * hands the whole record to the module.
 */
#include "app/bookings/ui/room_editor.h"

#include "app/bookings/ui/resource_choices.h"
#include "app/catalog/catalog.h"
#include "app/core/literals.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/number_field.h"
#include "app/kit/forms/record_form.h"
#include "app/kit/marks/label.h"
#include "app/server/staff_access.h"

namespace zeq {

namespace {

class RoomEditor : public FormOf<BookingResource> {
  public:
    RoomEditor(BookingsModule& bookings, const Host& host, const BookingResource& room,
               std::function<void()> close)
        : FormOf({.newLabel = room.id.isEmpty() ? u"Нэмэх"_s : QString(), .key = u"resource"_s},
                 presentIn(bookings.resources(), room), std::move(close)),
          bookings_(bookings) {
        // Asked once when the form is made. A refusal turns saving off and its text stands as a
        // note in the section.
        const auto refusal = permissionRefusal(host, Permission::locationsWrite);
        auto* name = textField(u"resource-name"_s, u"Өрөөний нэр"_s, &BookingResource::name, 64);
        sort_ = new NumberField(u"resource-sort"_s, {.label = u"Дараалал"_s}, {.mostDigits = 6});
        // The field holds text and the record a number, so it is tied by hand. An emptied field
        // sets 0, as toLongLong() gives that for text it can't read.
        connect(sort_, &KitTextField::textEdited, this,
                [this](const QString& text) { set(&BookingResource::sort, text.toLongLong()); });
        addToFields(sort_);
        choices_ = new ResourceChoices(u"resource"_s, host);
        choices_->whenColourChosen([this](const QString& colour) { set(&BookingResource::color, colour); });
        choices_->whenServicesChosen(
            [this](const QStringList& ids) { set(&BookingResource::serviceIds, ids); });
        auto* section = new InspectorSection(u"Өрөө"_s, u"Цаг авах өрөө."_s);
        section->add(new KitFieldRow({name, sort_})).add(choices_);
        section->add(toggle(settingSwitch, u"resource-active"_s, u"Идэвхтэй"_s,
                            u"Унтраавал хуваарьт харагдахгүй."_s, &BookingResource::active));
        if (refusal) section->add(noteText(*refusal, u"resource-save-reason"_s));
        body().add(section);
        setSave([this] { return atOnce(bookings_.saveResource(record())); }, !refusal);
        setNames([](const BookingResource& room) { return RecordNames{.title = room.name}; });
        follow(bookings.resources());
        // The list of services is built from these products, so a change in the catalog must
        // refresh the form as well.
        follow(host.answer(CatalogProductsQuery{}));
    }

  private:
    void refresh() override {
        FormOf::refresh();
        const BookingResource room = record();
        // The text is rewritten only when its number differs or it is empty, so "007" stays as
        // typed while the record holds 7. With the focus in the field it is set to its own text,
        // so clearing it doesn't bring a 0 under the cursor; once the focus is elsewhere, a
        // refresh writes the record's number.
        if (sort_->text().toLongLong() != room.sort || sort_->text().isEmpty())
            sort_->setText(sort_->input()->hasFocus() ? sort_->text() : QString::number(room.sort));
        choices_->setColour(room.color);
        choices_->setServices(room.serviceIds);
    }

    BookingsModule& bookings_;
    KitTextField* sort_;
    ResourceChoices* choices_;
};

}  // namespace

Task<> editRoom(const QWidget* from, BookingsModule& bookings, const Host& host,
                std::optional<BookingResource> room) {
    const auto& known = *bookings.resources();
    // An empty id marks the room as new, and the form takes its label for adding from that.
    const BookingResource edited = room.value_or(BookingResource{
        .color = freeResourceColor(known), .kind = ResourceKind::room, .sort = nextResourceSort(known)});
    Inspector inspector{.key = u"resource-editor-"_s + (room ? room->id : u"new"_s),
                        .title = room ? room->name : u"Шинэ өрөө"_s,
                        .subtitle = u"Өрөө"_s,
                        .icon = KitIconName::booking,
                        .width = 640};
    // The references captured here hold because the coroutine waits for the form below.
    const auto make = [&](std::function<void()> close) {
        return new RoomEditor(bookings, host, edited, std::move(close));
    };
    co_await showRecordForm(from, std::move(inspector), make);
}

}  // namespace zeq
