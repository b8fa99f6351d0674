#pragma once

#include <QWidget>
#include <vector>

#include "app/kit/input/action.h"

namespace zeq {

class Box;
class Control;
class Label;

struct Breadcrumb {
    QString key;
    QString label;
    std::function<void()> open;
};

/// What stands above a page: the way to it, its title, and how the till is doing.
class AppHeader : public QWidget {
    Q_OBJECT
  public:
    /// The statuses stand at the right end; those that don't fit aren't shown.
    explicit AppHeader(const std::vector<QWidget*>& statuses, QWidget* parent = nullptr);

    /// Without a way back there is no button for it.
    void setPlace(const QString& title, std::vector<Breadcrumb> way, std::function<void()> back);
    void focusTitle();
    void whenTitlePressed(Work work);
    /// As its button does, where there is one.
    void goBack();

  protected:
    void resizeEvent(QResizeEvent* event) override;
    bool event(QEvent* event) override;

  private:
    void arrange();

    std::vector<QWidget*> statuses_;
    std::function<void()> back_;
    Control* backButton_;
    QWidget* crumbs_;
    Box* crumbRow_;
    Control* title_;
};

}  // namespace zeq
