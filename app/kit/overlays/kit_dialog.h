#pragma once

#include <QKeyCombination>

#include "app/core/task.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/marks/label.h"

namespace zeq {

/// Title, body and buttons of a dialog.
class KitDialogFrame : public QWidget {
    Q_OBJECT
  public:
    KitDialogFrame(const QString& key, const QString& title, QWidget* body, const QList<QWidget*>& actions,
                   bool isProblem = false);
};

/// A dialog's title: shrunk when it is a little too wide, in lines of equal length when it is much too wide.
class DialogTitle : public Label {
    Q_OBJECT
  public:
    explicit DialogTitle(const QString& text);

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;
    std::optional<double> heightAt(double) const override { return wishedSize().height(); }
};

struct Question {
    QString title;
    QString confirm;
    QString message = {};
    /// Empty: there is nothing to decide, only something to know.
    QString cancel = QStringLiteral("Болих");
    bool danger = false;
    /// Something went wrong: a mark stands before the title.
    bool isProblem = false;
    /// A key that confirms as well.
    std::optional<QKeyCombination> confirmKey = {};
    QString key = {};
    QString cancelKey = QStringLiteral("question-no");
    QString confirmButtonKey = QStringLiteral("question-yes");
    /// False: `cancel` does something, too, and a tap beside the question mustn't.
    bool dismissible = true;
};

/// True only when the person confirmed.
Task<bool> ask(const QWidget* from, Question question);

struct DialogChoice {
    QString key;
    QString text;
    bool danger = false;
};
/// A title and a short list of things to do. The chosen one's place; dismissing means nothing.
Task<std::optional<int>> choose(const QWidget* from, QString key, QString title,
                                std::vector<DialogChoice> choices);

}  // namespace zeq
