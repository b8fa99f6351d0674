#pragma once

#include "app/codes/item_index.h"
#include "app/kit/pickers/suggest_field.h"

namespace zeq {

/// The field through which a product comes into a sale or a document: a scanned code finds it, or a person
/// types part of a code or name and takes a suggestion. Whoever is told clears the text. It remembers the
/// last code that no item has.
class ItemSearchBox : public SuggestSearchField {
    Q_OBJECT
  public:
    /// Its key is "…-code". An empty hint: "Баркод, код эсвэл нэрээр хайх".
    explicit ItemSearchBox(const QString& baseKey, const QString& hint = {}, QWidget* parent = nullptr);

    void setItems(std::shared_ptr<const ItemIndex> items);
    /// Those of an index that is made anew when they change: `follow(host.answer(GoodsIndexQuery{}))`. A code
    /// that it doesn't know waits for the next one when that is on its way.
    template <class Index>
    void follow(const Index& index) {
        isBeingMade_ = [&index] { return index.isBeingMade(); };
        newest_ = [&index] { return index.value(); };
        followIndex(index);
    }
    /// Which items may be found; left out: those that are offered everywhere.
    void setOffered(ItemIndex::Offered offered);
    /// What stands at the end of a suggestion, such as the price.
    void setValueOf(std::function<QString(const QString& id)> value);
    void whenChosen(std::function<void(const QString& id)> call) { chosen_ = std::move(call); }
    /// Called once for a code that no item has, not even one that isn't offered. The list stays closed until
    /// another text is typed.
    void whenUnknown(std::function<void(const QString& code)> call) { unknown_ = std::move(call); }
    /// The one that stands there; empty: none.
    QString unknownCode() const { return isUnknownThere_ ? lost_ : QString(); }
    /// It is looked for no more, or was found after all.
    void forgetUnknown();
    /// Puts it back, unless somebody has begun to type.
    void keepUnknown(const QString& code);
    /// Something else comes now: tells of the code, unless whoever typed it has corrected it since.
    void leaveUnknown();
    /// Somebody reads "3*" before a code: what is typed there and doesn't count it is said.
    void beCounted() { isCounted_ = true; }
    /// Says why nothing is offered for a text, such as "Багет: дууссан"; empty: nobody knows more.
    void setAbsence(std::function<QString(const QString& text)> why) { absence_ = std::move(why); }

  signals:
    /// Another one stands there, or none does.
    void unknownChanged();
    /// Whoever scanned the code has gone on without it.
    void leftBehind(const QString& code);

  protected:
    void submit() override;
    void choose(const QString& id) override;
    QString noMatchText() const override;
    bool mayShow() const override { return text() != closedFor_; }
    /// Digits are a code: another one that merely contains them isn't meant.
    bool takesFirst() const override;

  private:
    void followIndex(const Watchable& index);
    void takeNewest();
    std::vector<Suggestion> find(const QString& text) const;
    void takeCode(const QString& code);
    void refuseAloud(const QString& code);
    QString absenceOf(const QString& text) const { return absence_ ? absence_(text) : QString(); }
    /// False: nobody was told.
    bool refuse(bool isScanned);
    void tellUnknown(const QString& code, bool isScanned);
    void followText(const QString& text);

    std::shared_ptr<const ItemIndex> items_ = std::make_shared<ItemIndex>();
    ItemIndex::Offered offered_;
    std::optional<Refresh> following_;
    const Watchable* index_ = nullptr;
    std::function<bool()> isBeingMade_ = [] { return false; };
    std::function<std::shared_ptr<const ItemIndex>()> newest_;
    /// Codes for which the next index is waited for, also behind another page.
    QStringList early_;
    Watch waiting_;
    std::function<QString(const QString&)> value_;
    std::function<void(const QString&)> chosen_;
    std::function<void(const QString&)> unknown_;
    std::function<QString(const QString&)> absence_;
    bool isCounted_ = false;
    /// The text for which the list stays closed.
    std::optional<QString> closedFor_;
    /// The code that no item has; empty: none. Somebody may be typing over it.
    QString lost_;
    bool isUnknownThere_ = false;
    bool isScanned_ = false;
};

}  // namespace zeq
