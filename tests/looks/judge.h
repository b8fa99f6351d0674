#pragma once

#include <QPointer>
#include <QStringList>
#include <QWidget>
#include <set>
#include <vector>

#include "app/text/text_witness.h"

namespace zeq {

/// Looks at a whole window as a person does and names what can't be read: texts that are cut, tiny, outside
/// of their control or too pale, controls that have too little room, stand over each other or leave a part of
/// themselves unpainted or to Qt's style.
class Judge : public QObject {
  public:
    Judge();
    ~Judge() override;

    /// What is wrong, and where: `cut: sell-page/cart (zeq::Label) "Нийт дүн"`. Below a dialog nothing is
    /// judged.
    QStringList look(QWidget& window);

  protected:
    bool eventFilter(QObject* object, QEvent* event) override;

  private:
    struct Seen {
        QPointer<QWidget> on;
        PaintedText text;
        /// In pixels: its place in the widget, its letters' size.
        QRectF ink;
        double size;
    };
    void judgeText(const Seen& seen, const QWidget& window, const QImage& picture, QStringList& faults) const;

    QPointer<QWidget> painted_;
    std::vector<Seen> texts_;
    /// By Qt's style.
    std::set<const QWidget*> styled_;
};

}  // namespace zeq
