/*
 * Describes the kit's controls to screen readers through Qt's accessibility factory. Qt asks
 * describe() about an object, and a Control gets an AccessibleControl. If the control paints its
 * own parts, each becomes an AccessiblePart child, made when first asked for and kept by index;
 * otherwise the calls fall back to QAccessibleWidget. Parts store nothing but widget and index,
 * and read the rest anew on each call.
 */
#include "app/kit/input/accessible.h"

#include <QAccessibleWidget>

#include "app/core/literals.h"
#include "app/kit/painted_parts.h"

namespace zeq {

namespace {

// Stands for one painted part, which has no QObject of its own. It can outlive the part or even
// the widget, so isValid() has to hold before the other calls that read the part.
class AccessiblePart : public QAccessibleInterface, public QAccessibleActionInterface {
  public:
    AccessiblePart(QWidget* widget, int index) : widget_(widget), index_(index) {}

    // Tests widget_ first, since parts() dereferences it. An index at or beyond the present count
    // is a part that has gone.
    bool isValid() const override { return widget_ && index_ < parts().partCount(); }
    QObject* object() const override { return nullptr; }
    QWindow* window() const override { return widget_ ? widget_->window()->windowHandle() : nullptr; }
    QAccessibleInterface* parent() const override { return QAccessible::queryAccessibleInterface(widget_); }
    QAccessibleInterface* child(int) const override { return nullptr; }
    int childCount() const override { return 0; }
    int indexOfChild(const QAccessibleInterface*) const override { return -1; }
    QAccessibleInterface* childAt(int, int) const override { return nullptr; }
    QAccessible::Role role() const override { return part().role; }
    void setText(QAccessible::Text, const QString&) override {}

    QString text(QAccessible::Text kind) const override {
        if (kind == QAccessible::Name) return part().name;
        return kind == QAccessible::Value ? part().value : QString();
    }

    QRect rect() const override {
        // The box is in the widget's coordinates, while Qt expects the screen's. Only the corner
        // is mapped; the size stays.
        const QRect box = Spot{widget_, index_}.box();
        return {widget_->mapToGlobal(box.topLeft()), box.size()};
    }

    QAccessible::State state() const override {
        const Part part = this->part();
        QAccessible::State state;
        state.disabled = !part.enabled || !widget_->isEnabled();
        state.checked = part.checked;
        state.selected = part.checked;
        state.focusable = true;
        // The keyboard focus belongs to the widget, so a part has it only if it is also the
        // current one.
        state.focused = widget_->hasFocus() && parts().currentPart() == index_;
        return state;
    }

    void* interface_cast(QAccessible::InterfaceType type) override {
        // The cast matters: the result is a void pointer, and the action base lies at another
        // address in the object than the first base.
        return type == QAccessible::ActionInterface ? static_cast<QAccessibleActionInterface*>(this)
                                                    : nullptr;
    }
    QStringList actionNames() const override { return {pressAction(), setFocusAction()}; }
    QStringList keyBindingsForAction(const QString&) const override { return {}; }
    void doAction(const QString& name) override {
        const Spot spot{widget_, index_};
        // Any name other than the press action moves the focus to the part.
        name == pressAction() ? spot.press() : spot.focus();
    }

  private:
    PaintedParts& parts() const { return dynamic_cast<PaintedParts&>(*widget_); }
    Part part() const { return parts().part(index_); }

    QPointer<QWidget> widget_;
    int index_;
};

class AccessibleControl : public QAccessibleWidget {
  public:
    explicit AccessibleControl(Control* control)
        : QAccessibleWidget(control), control_(control), parts_(dynamic_cast<PaintedParts*>(control)) {}

    ~AccessibleControl() override {
        // The parts are registered by id and have no QObject whose end would remove them, so they
        // are deleted here.
        for (const QAccessible::Id id : std::as_const(children_))
            QAccessible::deleteAccessibleInterface(id);
    }

    QAccessible::Role role() const override { return control_->accessibleRole(); }

    QString text(QAccessible::Text kind) const override {
        return kind == QAccessible::Value ? control_->accessibleValue() : QAccessibleWidget::text(kind);
    }

    QAccessible::State state() const override {
        QAccessible::State state = QAccessibleWidget::state();
        // A control without work isn't disabled on that account; one that has work but can't act
        // now is.
        state.disabled = state.disabled || (control_->hasWork() && !control_->canAct());
        state.busy = control_->isBusy();
        state.checked = control_->isChecked();
        return state;
    }

    int childCount() const override { return parts_ ? parts_->partCount() : QAccessibleWidget::childCount(); }

    QAccessibleInterface* child(int index) const override {
        if (!parts_) return QAccessibleWidget::child(index);
        if (index < 0 || index >= parts_->partCount()) return nullptr;
        // A part that was handed out before comes back as the same interface, so a reader sees one
        // lasting object and indexOfChild() can find it by id.
        if (const auto known = children_.constFind(index); known != children_.constEnd()) {
            return QAccessible::accessibleInterface(*known);
        }
        auto* child = new AccessiblePart(control_, index);
        children_.insert(index, QAccessible::registerAccessibleInterface(child));
        return child;
    }

    int indexOfChild(const QAccessibleInterface* child) const override {
        if (!parts_) return QAccessibleWidget::indexOfChild(child);
        // Searches the map by value. An interface that child() didn't make gives -1.
        return children_.key(QAccessible::uniqueId(const_cast<QAccessibleInterface*>(child)), -1);
    }

    // Whoever comes by Tab hears of the part that has the focus.
    QAccessibleInterface* focusChild() const override {
        if (!parts_ || !control_->hasFocus()) return QAccessibleWidget::focusChild();
        return child(parts_->currentPart());
    }

    QAccessibleInterface* childAt(int x, int y) const override {
        if (!parts_) return QAccessibleWidget::childAt(x, y);
        // From the screen to the widget, then divided by the scale, as parts are measured
        // unscaled: at a scale of 0.8, 80 pixels across is 100. A negative index ends as null in
        // child().
        return child(parts_->partAt(QPointF(control_->mapFromGlobal(QPoint(x, y))) / control_->look().scale));
    }

    QStringList actionNames() const override {
        QStringList names = QAccessibleWidget::actionNames();
        if (control_->hasWork()) names.prepend(pressAction());
        return names;
    }

    void doAction(const QString& name) override {
        name == pressAction() ? control_->press() : QAccessibleWidget::doAction(name);
    }

  private:
    Control* control_;
    PaintedParts* parts_;
    // Mutable because child() is const and yet fills it.
    mutable QHash<int, QAccessible::Id> children_;
};

QAccessibleInterface* describe(const QString&, QObject* object) {
    auto* control = qobject_cast<Control*>(object);
    // Null for anything but a Control leaves the object to Qt's other factories.
    return control ? new AccessibleControl(control) : nullptr;
}

}  // namespace

void installAccessibility() {
    // A static local is initialised once, so however many controls call this, the factory is
    // installed a single time. The comma expression only supplies a value to store.
    static const bool installed = (QAccessible::installFactory(describe), true);
    Q_UNUSED(installed);
}

}  // namespace zeq
