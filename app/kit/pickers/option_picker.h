#pragma once

#include <QSet>
#include <optional>

#include "app/kit/buttons/icon_button.h"
#include "app/kit/fields/kit_text_field.h"
#include "app/kit/overlays/popup_list.h"
#include "app/kit/pickers/option_tree.h"

namespace zeq {

struct PickerMenu {
    std::vector<PickerOption> options;
    std::optional<QString> selected = {};
    /// Given: several may be chosen. Each press reports them all, and the picker stays open.
    std::optional<QSet<QString>> selection = {};
    std::function<void(const QSet<QString>&)> selectionChanged = {};
    /// "Шинэ нийлүүлэгч", below the rows; empty: nothing can be added.
    QString addLabel = {};
};

struct PickerResult {
    enum class Kind { chosen, add };
    Kind kind;
    /// Of a new entry what was searched for in vain.
    QString value = {};
    bool operator==(const PickerResult&) const = default;
};

/// A search above the whole tree of options. The arrows lead through the rows while the focus is in the
/// search; Enter takes the marked row, or the first that can be chosen.
class PickerPanel : public QWidget {
    Q_OBJECT
  public:
    PickerPanel(PickerMenu menu, std::function<void(PickerResult)> done, QWidget* parent = nullptr);

  protected:
    bool eventFilter(QObject* object, QEvent* event) override;

  private:
    KitIconButton* addRow();
    void fill();
    void choose(int index);
    void chooseFirst();
    bool isSelected(const QString& value) const;

    PickerMenu menu_;
    std::function<void(PickerResult)> done_;
    std::vector<FlatOption> shown_;
    KitTextField* search_;
    PopupList* rows_;
    QWidget* scroll_;
    QWidget* empty_;
    bool isLed_ = false;
    /// Since the search or an arrow changed what Enter takes: it ends the choice then.
    bool isTicked_ = false;
};

/// Opens the picker at the anchor. Dismissing it means nothing.
Task<std::optional<PickerResult>> showPickerMenu(QWidget* anchor, PickerMenu menu);

}  // namespace zeq
