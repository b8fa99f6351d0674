#pragma once

#include "app/kit/app_dialog.h"
#include "app/members/member.h"

namespace zeq {

class KitSearchField;
class Label;
class PopupList;

/// The members with a search above them, and what each owes or has saved.
class MemberPicker : public QWidget {
    Q_OBJECT
  public:
    MemberPicker(const Host& host, std::function<void(const QString& id)> chosen);

  private:
    void refresh();

    const Host& host_;
    std::function<void(const QString&)> chosen_;
    KitSearchField* search_;
    PopupList* rows_;
    QWidget* list_;
    Label* empty_;
    std::vector<QString> shown_;
    Refresh refresh_;
};

/// Lets the cashier choose whose purchase the current order is.
Task<> pickOrderMember(const QWidget* from, Host& host);

}  // namespace zeq
