#pragma once

#include <QWidget>

#include "app/core/observable.h"
#include "app/kit/input/action.h"
#include "app/server/till_access.h"

namespace zeq {

class InlineErrorText;
class KitButton;
class KitTextField;
class RowTile;
template <class Widget>
class KeyedRows;

/// An owner signs in at the server with e-mail and password, and chooses the till's branch when it has none.
class OwnerPane : public QWidget {
    Q_OBJECT
  public:
    /// `backOffice`: where a forgotten password is renewed. `cancel`: given where one can go back.
    OwnerPane(DeviceSignIn& signIn, QString backOffice, Work cancel = {}, QWidget* parent = nullptr);
    ~OwnerPane() override;

  private:
    Task<> signIn();
    void refresh();
    void showBranches(const std::vector<BranchChoice>& branches);
    void forgot();

    DeviceSignIn& signIn_;
    QString backOffice_;
    KitTextField* email_;
    KitTextField* password_;
    KitButton* submit_;
    KitButton* forgot_;
    QWidget* branches_;
    std::unique_ptr<KeyedRows<RowTile>> branchRows_;
    QString emailError_, passwordError_;
    /// The person has typed since the server's last word: it doesn't stand below the field any more.
    bool typed_ = false;
    Refresh refresh_;
};

/// The sentence for a failed sign-in or request.
QString problemText(DeviceAccessErrorReason reason, bool isOwnerSignIn = false);

/// The business's own pages, by the address of its server.
QString backOfficeAddress(const QString& apiAddress);
/// Only http and https addresses leave the till.
void openInBrowser(const QString& address);

}  // namespace zeq
