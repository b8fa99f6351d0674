#pragma once

#include "app/kit/forms/unsaved.h"
#include "app/kit/input/action.h"

namespace zeq {

class Box;
class Control;
class KitButton;
class Label;

/// A card of a settings page: its title and, below each other, what can be set.
QWidget* settingsCard(const QString& title, const std::vector<QWidget*>& parts, const QString& key = {});

/// Enter in any of these fields but a search presses the button.
void saveByEnter(const QWidget& fields, Control& save);

/// A page of settings: a line about it, its cards, and the button that saves everything at once, with the
/// reason when it can't. Enter in a field saves, too.
class SettingsForm : public QWidget {
    Q_OBJECT
  public:
    struct Save {
        QString key;
        Work work;
    };
    SettingsForm(const std::vector<QWidget*>& cards, Save save, QWidget* parent = nullptr);

    void setCaption(const QString& text);
    /// Between the caption and the cards.
    void addNotice(QWidget* notice);
    /// `refusal` empty: this person may save.
    void setSavable(bool savable, const QString& refusal = {});

  private:
    Label* caption_;
    Box* notices_;
    Label* refusal_;
    KitButton* save_;
    Unsaved unsaved_{*this};
};

}  // namespace zeq
