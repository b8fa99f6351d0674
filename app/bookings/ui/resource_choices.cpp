/*
 * Shows a row of colour dots and a list of services to tick for somebody or something that takes
 * appointments. Taps don't change the services or the colour here: they call the owner, who brings
 * the new state back through setColour() and setServices(). The ids given last are kept, and a tap
 * works out the new list from them.
 */
#include "app/bookings/ui/resource_choices.h"

#include "app/bookings/booking_texts.h"
#include "app/catalog/catalog.h"
#include "app/core/literals.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/layout/wrap.h"
#include "app/kit/marks/label.h"

namespace zeq {

/// One of the colours to choose from.
class ColorDot : public Control {
  public:
    ColorDot(QColor colour, const QString& key) : Control(key), colour_(colour) {
        setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    }
    void setSelected(bool selected) {
        selected_ = selected;
        stateChanged();
    }
    bool isChecked() const override { return selected_; }

  protected:
    void paint(Canvas& canvas, QRectF box) override {
        canvas.fill(box, 999, colour_);
        if (!selected_) return;
        // The check has to stand out from its dot: a lightness of 0.8 is above 0.72 and gets the
        // ink colour, 0.5 gets white. The inset of 8 on each side leaves 16 of the 32 for the
        // icon.
        canvas.icon(box.adjusted(8, 8, -8, -8), KitIconName::check,
                    colour_.lightnessF() > 0.72 ? canvas.surface().ink : QColor(Qt::white));
    }
    QSizeF wishedSize() const override { return {32, 32}; }
    double radius() const override { return 999; }

  private:
    QColor colour_;
    bool selected_ = false;
};

ResourceChoices::ResourceChoices(const QString& prefix, const Host& host, QWidget* parent)
    : QWidget(parent), prefix_(prefix), host_(host), serviceRows_(column()), services_(serviceRows_) {
    auto* colours = new Wrap(10);
    for (const QString& colour : resourceColors()) {
        // mid(1) drops the leading sign of the colour, so "#7361E6" gives a key ending in
        // "7361E6".
        auto* dot = new ColorDot(QColor(colour), prefix + u"-color-"_s + colour.mid(1));
        dot->setAccessibleName(u"Өнгө %1"_s.arg(dots_.size() + 1));
        // The callback is read at the press, so the owner can set it after construction. It must
        // be set by then, as calling an empty std::function throws.
        dot->whenPressed([this, colour] { colourChosen_(colour); });
        dots_.push_back(dot);
        colours->add(dot);
    }
    serviceRows_->gap(6);
    noServices_ = noteText(u"Үйлчилгээ бүртгээгүй"_s, prefix + u"-no-services"_s);
    column(this)
        ->gap(10)
        .add(settingsCaption(u"Өнгө"_s))
        .add(holder(colours))
        .add(settingsCaption(u"Хийх үйлчилгээ"_s))
        .add(noteText(u"Сонгоогүй бол бүгдийг хийнэ."_s))
        .add(noServices_)
        .add(serviceRows_);
}

void ResourceChoices::setColour(const QString& colour) {
    // dots_ was filled in the order of resourceColors(), so one index serves both. Only the given
    // colour is raised to upper case; one that isn't in the palette leaves no dot selected.
    for (size_t i = 0; i < dots_.size(); ++i)
        dots_[i]->setSelected(resourceColors()[qsizetype(i)] == colour.toUpper());
}

void ResourceChoices::setServices(const QStringList& ids) {
    chosen_ = ids;
    std::vector<const Product*> offered;
    QStringList keys;
    for (const Product& product : *host_.answer(CatalogProductsQuery{})) {
        // An inactive service is still listed while it is chosen, so that it can be taken off.
        if (product.kind != ItemKind::service || (!product.active && !ids.contains(product.id))) continue;
        offered.push_back(&product);
        keys << product.id;
    }
    setShown(noServices_, offered.empty());
    // The rows are made with a key and a handler only. Their texts and states are set in the loop
    // below, for new and kept rows alike.
    services_.set(keys, [this](const QString& id) {
        return checkRow(prefix_ + u"-service-"_s + id, {}, {}, [this, id](bool on) {
            // Starts from the ids as they stand at the tap, not when the row was made. Removing
            // first avoids a duplicate: [a, b] with b switched on gives [a, b], switched off [a].
            QStringList wished = chosen_;
            wished.removeAll(id);
            if (on) wished << id;
            servicesChosen_(wished);
        });
    });
    for (const Product* product : offered) {
        RowTile* tile = services_.at(product->id);
        RowContent content = tile->content();
        content.title = product->name;
        content.subtitle = product->durationMinutes ? formatDurationMinutes(int(*product->durationMinutes))
                                                    : u"Хугацаа тохируулаагүй"_s;
        tile->setContent(std::move(content));
        tile->setOn(ids.contains(product->id));
    }
}

}  // namespace zeq
