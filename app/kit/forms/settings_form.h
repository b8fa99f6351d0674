#pragma once

#include "app/kit/input/action.h"
#include "app/kit/input/idle_lock.h"

namespace zeq {

class Box;
class KitButton;
class Label;

/// A card of a settings page: its title and, below each other, what can be set.
QWidget* settingsCard(const QString& title, const std::vector<QWidget*>& parts, const QString& key = {});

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
    bool isSavable() const;

  protected:
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;

  private:
    void holdLock();

    Label* caption_;
    Box* notices_;
    Label* refusal_;
    KitButton* save_;
    /// While something shows that was changed and isn't saved.
    std::optional<IdleHold> hold_;
};

/// Whether somebody changed settings on the page and hasn't saved them.
bool hasUnsavedSettings(const QWidget* page);

}  // namespace zeq
