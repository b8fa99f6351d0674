#pragma once

#include <QObject>
#include <QPoint>
#include <QPointer>
#include <QWidget>

namespace zeq {

class Stage;

/// Who takes the place takes the focus. Qt gives it to the next control of the window, often the menu's, when
/// the one that has it is hidden, disabled, moved or gone: the next Enter would press that. What is disabled
/// for a while gets it back. What has it is in sight.
class FocusKeeper : public QObject {
    Q_OBJECT
  public:
    explicit FocusKeeper(Stage& stage);
    /// For whoever finds it disabled when the focus should go back there. Null where no window shows.
    static FocusKeeper* of(const Stage& stage);
    void awaitReturn(QWidget* disabled);

  private:
    struct Loss {
        QPointer<QWidget> from;
        /// What Qt chose.
        QPointer<QWidget> to;
        /// The nearest place above that is still there, and where in it the control stood.
        QPointer<QWidget> home;
        QPoint place;
        bool wasEnabled;
    };
    void changed(QWidget* from, QWidget* to);
    void reveal(QWidget* to);
    void settle(const Loss& loss);
    void followRest(const QWidget& to);
    void giveBack();
    bool eventFilter(QObject* object, QEvent* event) override;

    Stage& stage_;
    /// What is disabled, but stands where it was: the focus rests on something around it.
    QPointer<QWidget> waiting_;
};

}  // namespace zeq
