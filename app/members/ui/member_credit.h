#pragma once

#include "app/kit/forms/inspector_form.h"
#include "app/kit/tables/list_column.h"
#include "app/members/ui/members_desk.h"

namespace zeq {

class CreditTerms;
class DataTableView;
class FactList;
class KitTextField;
class Label;

/// What one member owes: terms, repayment, writing off, and every entry with the way to take it back.
class MemberCredit : public InspectorSection {
    Q_OBJECT
  public:
    MemberCredit(const MembersDesk& desk, const QString& memberId);
    /// Every entry, and the terms: what fewer people look for. It stands further below.
    QWidget* books() const { return books_; }
    /// Null: a preview, where nobody changes them.
    CreditTerms* terms() const { return terms_; }

  private:
    /// What a reason is asked for: an entry that is taken back, or the whole debt.
    struct Wish {
        std::optional<LoanEntry> entry;
    };

    QWidget* makeActions();
    QWidget* makeConfirm();
    DataTableView* makeHistory();
    std::vector<ListColumn> columns();
    Tugriks debt() const { return desk_.members.credit().debtOf(memberId_); }
    QString ownerRefusal() const { return creditTermsRefusal(*desk_.signedIn()); }
    bool canReverse(const LoanEntry& entry) const;
    void refresh();
    void refreshActions();
    void refreshConfirm();
    void ask(std::optional<Wish> wish);
    void confirm();
    bool isCashElsewhere(const LoanEntry& entry) const;
    Task<> readStatement();
    Task<> repay();

    MembersDesk desk_;
    QString memberId_;
    std::vector<LoanEntry> statement_;
    /// The server has told its entries, or can't.
    bool isRead_ = false;
    std::optional<Wish> wish_;
    FactList* summary_;
    KitButton* repay_;
    KitButton* writeOff_;
    QWidget* actions_;
    Label* notice_;
    Label* prompt_;
    KitTextField* reason_;
    KitButton* confirm_;
    QWidget* confirmPanel_;
    InspectorSection* books_;
    CreditTerms* terms_ = nullptr;
    DataTableView* history_;
    Label* empty_;
    Refresh refresh_;
    Flows flows_;
};

}  // namespace zeq
