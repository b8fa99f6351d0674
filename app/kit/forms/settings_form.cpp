/*
 * Lays out a settings page and ties its fields to one save button. Enter in a card's field presses
 * that button, which runs the work given to the constructor. setSavable() decides in one place
 * whether the button works, which reason stands beside it and whether the page counts as unsaved.
 */
#include "app/kit/forms/settings_form.h"

#include "app/core/literals.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/search_field.h"
#include "app/kit/layout/halves.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/layout/surface.h"
#include "app/kit/marks/label.h"

namespace zeq {

QWidget* settingsCard(const QString& title, const std::vector<QWidget*>& parts, const QString& key) {
    auto* card = new KitCard(KitCardSize::large, key);
    auto* lines = column(card);
    lines->insets(18).gap(10).add(
        new Label(title, {.size = 22, .weight = TextWeight::heavy, .letterSpacing = -0.3}, {.lines = 2}));
    for (QWidget* part : parts)
        lines->add(part);
    lines->stretch();
    return card;
}

// Reaches only the fields that exist at the time of the call, so a card has to be filled before it
// goes into a SettingsForm.
void saveByEnter(const QWidget& fields, Control& save) {
    for (const KitTextField* field : fields.findChildren<KitTextField*>()) {
        const bool isSearch = qobject_cast<const KitSearchField*>(field);
        if (!isSearch) QObject::connect(field, &KitTextField::submitted, &save, &Control::press);
    }
}

namespace {

/// No higher than the cards, so that the button follows the last one.
class CardScroll : public ScrollBox {
  public:
    explicit CardScroll(QWidget* cards) : ScrollBox(cards) { takeRest(); }

  protected:
    void resizeEvent(QResizeEvent* event) override {
        ScrollBox::resizeEvent(event);
        fit();
    }
    bool eventFilter(QObject* object, QEvent* event) override {
        if (event->type() == QEvent::LayoutRequest) fit();
        return ScrollBox::eventFilter(object, event);
    }

  private:
    // Depends on the width, hence the call at each resize; a layout request means that the content
    // may have changed its height. The lower bound of 1 also covers a heightForWidth() of -1,
    // which Qt gives where height doesn't depend on width.
    void fit() { setMaximumHeight(std::max(heightForWidth(width()), 1)); }
};

}  // namespace

SettingsForm::SettingsForm(const std::vector<QWidget*>& cards, Save save, QWidget* parent)
    : QWidget(parent),
      caption_(new Label({}, {.colour = &SurfaceTheme::inkMuted}, {.lines = 2})),
      notices_(column()),
      refusal_(noteText({}, save.key + u"-reason"_s)),
      save_(new KitButton(save.key, u"Өөрчлөлт хадгалах"_s)) {
    save_->whenPressed(std::move(save.work));
    for (const QWidget* card : cards)
        saveByEnter(*card, *save_);
    auto* foot = row();
    foot->gap(14).add(refusal_, 1).add(save_);
    auto* lines = column(this);
    lines->gap(14).add(caption_).add(notices_).add(new CardScroll(new Halves(cards)), 1000).add(foot);
    lines->stretch();
}

void SettingsForm::setCaption(const QString& text) {
    caption_->setText(text);
}

void SettingsForm::addNotice(QWidget* notice) {
    notices_->add(notice);
}

void SettingsForm::setSavable(bool savable, const QString& refusal) {
    // A reason outweighs `savable`: with true and a text, the button is off, the text shows and
    // nothing holds off the lock.
    const bool isOn = savable && refusal.isEmpty();
    refusal_->setText(refusal);
    save_->setEnabled(isOn);
    unsaved_.set(isOn);
}

}  // namespace zeq
