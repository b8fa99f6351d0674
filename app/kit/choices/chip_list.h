#pragma once

#include <QWidget>

#include "app/kit/buttons/icon_button.h"
#include "app/kit/layout/wrap.h"
#include "app/kit/marks/pill.h"

namespace zeq {

/// What was chosen, as chips that can be taken away, with the button that adds one behind them.
class ChipList : public QWidget {
    Q_OBJECT
  public:
    struct Keys {
        /// The chips' keys are this and their place.
        QString chip;
        QString add;
    };
    /// `removeTip`: "Шошго хасах".
    ChipList(const Keys& keys, const QString& removeTip, const QString& addLabel);

    struct Chip {
        QString text;
        /// None: the plain card.
        std::optional<ColourKey> colour = {};
    };
    void setChips(const std::vector<Chip>& chips);
    void whenRemoved(std::function<void(int)> call) { removed_ = std::move(call); }
    KitIconButton* addButton() const { return add_; }

  private:
    QString key_;
    QString removeTip_;
    Wrap* all_;
    KitIconButton* add_;
    std::vector<RemovableChip*> chips_;
    std::function<void(int)> removed_;
};

}  // namespace zeq
