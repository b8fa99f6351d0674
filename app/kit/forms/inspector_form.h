#pragma once

#include <QWidget>
#include <vector>

#include "app/kit/buttons/kit_button.h"
#include "app/kit/layout/box.h"

namespace zeq {

/// A titled group of fields.
class InspectorSection : public QWidget {
    Q_OBJECT
  public:
    explicit InspectorSection(const QString& title, const QString& description = {},
                              QWidget* parent = nullptr);
    InspectorSection& add(QWidget* field);

  private:
    Box* fields_;
};

/// The whole form of a record: sections below each other, in the middle of the space that it gets.
class InspectorBody : public QWidget {
    Q_OBJECT
  public:
    explicit InspectorBody(QWidget* parent = nullptr);
    /// A section, or what stands above the first one, such as a notice.
    InspectorBody& add(QWidget* section);
    /// Takes the whole width.
    void setWide(bool wide);

  protected:
    void resizeEvent(QResizeEvent* event) override;

  private:
    Box* sections_;
    bool isWide_ = false;
};

/// Fields side by side where there is room, else below each other.
class KitFieldRow : public QWidget {
    Q_OBJECT
  public:
    explicit KitFieldRow(const std::vector<QWidget*>& fields, QWidget* parent = nullptr);
    QSize sizeHint() const override;
};

/// "Болих" and the button that saves, with room for a third at the left. Where they don't fit beside each
/// other, the one that saves has a line of its own.
class InspectorFooter : public QWidget {
    Q_OBJECT
  public:
    struct Buttons {
        QString cancelKey;
        /// Empty: there is nothing to save.
        QString saveLabel = {};
        QString saveKey = {};
        QString cancelLabel = QStringLiteral("Болих");
    };
    explicit InspectorFooter(const Buttons& buttons, QWidget* parent = nullptr);

    void whenCancelled(Work work) { cancel_->whenPressed(std::move(work)); }
    /// Without work it is disabled.
    void whenSaved(Work work) { save_->whenPressed(std::move(work)); }
    void pressCancel() { cancel_->press(); }
    void pressSave() { save_->press(); }
    void setBusy(bool busy) { save_->setBusy(busy); }
    void setSaveLabel(const QString& label) { save_->setLabel({label}); }
    void setCancelLabel(const QString& label) { cancel_->setLabel({label}); }
    /// Such as a button that archives the record.
    void setLeading(QWidget* widget);

  protected:
    bool event(QEvent* event) override;

  private:
    void arrange();

    Box* all_;
    /// All but the button that saves.
    Box* others_;
    KitButton* cancel_;
    KitButton* save_;
};

}  // namespace zeq
