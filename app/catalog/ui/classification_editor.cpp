/*
 * Lets a person search the list of codes and choose one for a category or product, and offers a
 * category the code the server suggests. Typing starts a delayed search that fills the tiles, a
 * press marks one in `picked_`, and only saving passes it on: to the `take` callback if there is
 * one, otherwise to the store by commands. The editor and the offer both store a code through
 * saveCode. What is on screen is redrawn from the editor's members by refresh, so those have to be
 * set before it runs.
 */
#include "app/catalog/ui/classification_editor.h"

#include "app/catalog/ui/item_form.h"
#include "app/core/text.h"
#include "app/fiscal/fiscal_module.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/search_field.h"
#include "app/kit/forms/record_form.h"
#include "app/kit/layout/keep_count.h"
#include "app/kit/marks/label.h"

namespace zeq {

namespace {

// The wait after the last change of the text. follow() cancels the wait before it, so five letters
// typed quickly make one search and not five.
constexpr milliseconds typingPause = 250ms;
// Limits the tiles, not `found_`: of 120 codes found 40 are shown, and more typing is what brings
// up the rest.
constexpr int mostShown = 40;
const QString listUnavailable =
    u"Кодын жагсаалтыг серверээс авч чадсангүй: эзэн нэвтэрсэн, интернэт холбогдсон үед сонгоно."_s;

// The row and code are taken by value because the caller's own may be gone while the command is
// awaited. `host` is a reference and must outlive that wait.
Task<> saveCode(const Host& host, ClassificationRow row, QString code) {
    if (row.kind == ClassificationRowKind::item) {
        const SetProductClassificationCommand set{{}, row.id, code, {}, {}};
        co_await host.carryOut(set);
    } else {
        const SetCategoryClassificationCommand set{{}, row.id, code};
        co_await host.carryOut(set);
    }
    // Reached only when the command went through, as a failure leaves by an exception. It isn't
    // awaited, so saving doesn't wait for the fetch.
    syncBeside(host, u"fetch what a classification changed"_s);
}

using TakeCode = std::function<void(const QString& code)>;

class ClassificationEditor : public RecordForm {
  public:
    /// `take`: gets the code instead of the store.
    ClassificationEditor(const CatalogDesk& desk, const ClassificationRow& row, TakeCode take,
                         std::function<void()> close);

  private:
    void makeProductPart(Box* all);
    void follow();
    Task<> search(QString text);
    void pick(const QString& code);
    void refresh() override;
    void saved() override { closeWindow(); }
    void refreshCodes();
    /// Why nothing can be saved; empty: something can.
    QString problem() const;
    QString taxCodeProblem() const;
    bool isProductChanged() const;
    Task<std::optional<Refusal>> save();

    const CatalogDesk desk_;
    const ClassificationRow row_;
    const TakeCode take_;
    // Read once when the window opens. If it isn't empty, tiles and the clear button get no
    // action, the tax code is read-only and saving stays off.
    const QString refusal_;
    KitSearchField* search_;
    Label* message_;
    Box* rows_ = column();
    std::vector<RowTile*> codes_;
    Label* cleared_;
    // Null for a category and wherever `take_` gets the code. `excise_` is made together with it,
    // so a check of `taxCode_` covers both.
    KitTextField* taxCode_ = nullptr;
    RowTile* excise_ = nullptr;

    std::vector<Classification> found_;
    // The text that `found_` answers. Empty while a search is still to come, which keeps "nothing
    // found" from showing before there is an answer.
    QString searched_;
    bool isUnavailable_ = false;
    /// The empty text takes the row's own code away.
    std::optional<QString> picked_;
    bool hasStamp_;
    Alarm pause_;
    // Declared last and so destroyed first, ahead of the members that a running search writes to.
    Flows flows_;
};

/// The list knows flour, not its sacks of 25 kg.
QString withoutSize(const QString& name) {
    // Cuts from the first later word with a digit in it to the end: "Flour 25 kg" becomes "Flour",
    // while "25 kg flour" stays whole because no blank stands before its number. simplified() has
    // turned tabs and double blanks into the single blanks that the pattern expects.
    static const QRegularExpression size(u" \\S*\\d.*"_s);
    return name.simplified().remove(size);
}

// The base is built first, so its label still sees `take` before that is moved into `take_`. The
// body must ask `take_`, since the parameter is empty by then.
ClassificationEditor::ClassificationEditor(const CatalogDesk& desk, const ClassificationRow& row,
                                           TakeCode take, std::function<void()> close)
    : RecordForm({.saveLabel = take ? u"Сонгох"_s : u"Хадгалах"_s}, std::move(close)),
      desk_(desk),
      row_(row),
      take_(std::move(take)),
      refusal_(desk.refusal()),
      search_(new KitSearchField(u"buna-code-search"_s, u"Нэр эсвэл кодоор хайх"_s)),
      message_(noteText({})),
      cleared_(noteText(u"Арилгавал баркодын жагсаалтын эсвэл ангиллын кодыг авна."_s, u"buna-picked"_s)),
      hasStamp_(row.exciseStampRequired) {
    auto* all = column();
    all->insets(0, 0, 0, 10).gap(12);
    if (!refusal_.isEmpty()) all->add(noteText(refusal_, u"buna-blocked"_s));
    rows_->gap(2);
    all->add(search_).add(message_).add(rows_).add(cleared_);
    // The tax code and stamp are stored by the product's id. With `take_` only the code is handed
    // back, so those fields would have nowhere to go.
    if (row.kind == ClassificationRowKind::item && !take_) makeProductPart(all);
    QObject::connect(search_->input(), &QLineEdit::textChanged, this, [this] { follow(); });
    QObject::connect(search_, &KitTextField::submitted, this, [this] {
        if (found_.empty() || !refusal_.isEmpty()) return;
        // The first Enter takes a code unless one was pressed, the next one saves it.
        const bool isPicked =
            picked_ && std::ranges::find(found_, *picked_, &Classification::code) != found_.end();
        // A code picked in an earlier search that isn't among the present results doesn't count:
        // Enter then takes the first of the new ones instead of saving.
        isPicked ? footer()->pressSave() : pick(found_.front().code);
    });
    body().add(holder(all));
    // textChanged is already connected, so filling the field starts the first search. That runs
    // refresh() at once, which is why the product's fields are made above.
    search_->setText(withoutSize(row.name).toLower());
    // Where only that is missing, it is what the window was opened for.
    const bool isForTaxCode = taxCode_ && row.lacksTaxProductCode && !row.code.isEmpty();
    (isForTaxCode ? taxCode_ : search_)->setAutofocus(true);
    // The filled-in name is selected so that the first key typed replaces it.
    search_->input()->selectAll();
    setSave([this] { return save(); }, true, take_ ? QString() : savedText);
}

void ClassificationEditor::makeProductPart(Box* all) {
    taxCode_ = new KitTextField(u"buna-tax-product-code"_s, {.label = u"Татварын код"_s});
    taxCode_->setMaxLength(10);
    taxCode_->input()->setInputMethodHints(Qt::ImhDigitsOnly);
    taxCode_->setText(row_.taxProductCode);
    taxCode_->setReadOnly(!refusal_.isEmpty());
    QObject::connect(taxCode_, &KitTextField::textEdited, this, [this] { edited(); });
    QObject::connect(taxCode_, &KitTextField::submitted, this, [this] { footer()->pressSave(); });
    excise_ = settingSwitch(u"buna-excise"_s, u"Онцгой татварын тэмдэгтэй"_s, u"Зарахдаа QR уншуулна"_s,
                            [this](bool on) {
                                // `hasStamp_` is what counts; refresh() sets the switch from it.
                                hasStamp_ = on;
                                edited();
                            });
    excise_->setBlocked(refusal_);
    all->add(taxCode_);
    if (row_.lacksTaxProductCode) all->add(noteText(taxProductCodeSource));
    all->add(excise_);
    // Only a code of the row's own can be taken away. One that comes from the barcode list or the
    // category leaves nothing to clear here.
    if (row_.ownCode.isEmpty()) return;
    auto* clear = new KitButton(u"buna-clear-own"_s, u"Код арилгах"_s, KitButtonTone::secondary);
    if (refusal_.isEmpty()) clear->whenPressed([this] { pick({}); });
    footer()->setLeading(clear);
}

// Old results go first, so a tile of the former text can't be pressed during the pause. Then both
// the running search and the waiting one are stopped, as a late answer would otherwise fill the
// list for a text that is no longer there. An emptied field starts no search.
void ClassificationEditor::follow() {
    const QString text = search_->text().trimmed();
    found_.clear();
    searched_.clear();
    refresh();
    flows_.endAll();
    pause_.cancel();
    if (!text.isEmpty())
        pause_.set(typingPause,
                   [this, text] { flows_.start(search(text), u"search classification codes"_s); });
}

// `found_` is already empty when this starts, so an unavailable list leaves no tiles. Another
// failure leaves the coroutine before `searched_` is set, and then nothing claims that the code
// doesn't exist.
Task<> ClassificationEditor::search(QString text) {
    bool isUnavailable = false;
    try {
        found_ = co_await desk_.host.answer(FiscalReferenceDataQuery{}).searchClassifications(text);
    } catch (const ReferenceDataUnavailable&) {
        isUnavailable = true;
    }
    isUnavailable_ = isUnavailable;
    searched_ = text;
    refresh();
}

void ClassificationEditor::pick(const QString& code) {
    picked_ = code;
    edited();
}

void ClassificationEditor::refresh() {
    const bool isNothingFound = !searched_.isEmpty() && found_.empty();
    message_->setText(isUnavailable_ ? listUnavailable : u"Ийм код жагсаалтад алга."_s);
    setShown(message_, isUnavailable_ || isNothingFound);
    // True only after the clear button: an unset `picked_` doesn't equal the empty text.
    setShown(cleared_, picked_ == QString());
    refreshCodes();
    if (taxCode_) {
        taxCode_->setError(taxCodeProblem());
        excise_->setOn(hasStamp_);
    }
    allowSaving(problem().isEmpty());
}

void ClassificationEditor::refreshCodes() {
    // Tiles are reused for later results, so each remembers its place and looks up the code when
    // pressed. The code is copied because pick() takes a reference, which would otherwise point
    // into `found_`.
    const auto make = [this](int place) {
        auto* tile = new RowTile({}, rowStyles::choice, {});
        if (refusal_.isEmpty())
            tile->whenPressed([this, place] { pick(QString(found_[size_t(place)].code)); });
        rows_->add(tile);
        setShown(tile, true);
        return tile;
    };
    keepCount(codes_, std::min(std::ssize(found_), ptrdiff_t(mostShown)), make);
    for (size_t i = 0; i < codes_.size(); ++i) {
        codes_[i]->setObjectName(u"buna-code-"_s + found_[i].code);
        codes_[i]->setContent({.title = found_[i].code + u"  "_s + found_[i].name});
        // Until something is picked the row's present code is marked, wherever it comes from.
        // After clearing, the empty text matches none of the codes.
        codes_[i]->setSelected(found_[i].code == picked_.value_or(row_.code));
    }
}

bool ClassificationEditor::isProductChanged() const {
    return taxCode_ &&
           (taxCode_->text().trimmed() != row_.taxProductCode || hasStamp_ != row_.exciseStampRequired);
}

QString ClassificationEditor::taxCodeProblem() const {
    const QString code = taxCode_ ? taxCode_->text().trimmed() : QString();
    if (code.isEmpty() || isTaxProductCode(code)) return {};
    return itemErrorText(ItemValidationError::invalidTaxProductCode);
}

// The order decides which reason is told: the refusal, then a malformed tax code, then that
// nothing changed. Switching only the stamp is a change and needs no picked code.
QString ClassificationEditor::problem() const {
    if (!refusal_.isEmpty()) return refusal_;
    if (const QString wrong = taxCodeProblem(); !wrong.isEmpty()) return wrong;
    if (!picked_ && !isProductChanged())
        return isUnavailable_ ? listUnavailable : u"Жагсаалтаас код сонгоно уу."_s;
    return {};
}

Task<std::optional<Refusal>> ClassificationEditor::save() {
    if (take_) {
        // `picked_` is set here: with `take_` there are no product fields to change, so problem()
        // is empty only once a code was picked.
        take_(*picked_);
        co_return std::nullopt;
    }
    // Each part is sent only if it changed: switching just the stamp skips this command and sends
    // the one below.
    if (picked_) co_await saveCode(desk_.host, row_, *picked_);
    if (isProductChanged()) {
        const SetProductClassificationCommand set{{}, row_.id, {}, taxCode_->text().trimmed(), hasStamp_};
        co_await desk_.host.carryOut(set);
    }
    co_return std::nullopt;
}

}  // namespace

ClassificationOffer::ClassificationOffer(const CatalogDesk& desk, const ClassificationRow& category)
    : desk_(desk), category_(category) {
    setObjectName(u"buna-offer-"_s + category.id);
    column(this);
    // Hidden until ask() has something to show; each early return there leaves it so.
    setShown(this, false);
    flows_.start(ask(), u"ask for a category's code"_s);
}

Task<> ClassificationOffer::ask() {
    const SuggestClassificationCommand question{{}, category_.id};
    try {
        suggestion_ = co_await desk_.host.carryOut(question);
    } catch (const Failure&) {
        // Without the server there is nothing to suggest.
        co_return;
    }
    if (!suggestion_.code) co_return;
    const QString share =
        u"Баркодтой %1 барааны %2 нь"_s.arg(suggestion_.barcodedItems).arg(suggestion_.items);
    auto* tile = new RowTile(u"buna-suggestion"_s, rowStyles::list,
                             {.title = u"Санал: "_s + *suggestion_.code,
                              .subtitle = suggestion_.barcodedItems > 0 ? share : QString(),
                              .mark = {.icon = KitIconName::barcode, .colourKey = ColourKey(1)}});
    // A suggestion equal to the present code is still shown, as a confirmation, but has no button
    // to take it.
    if (*suggestion_.code != category_.code) {
        auto* accept = new KitIconButton(u"buna-take-suggestion"_s, KitIconName::check, u"Авах"_s,
                                         KitIconButtonStyle::tonal, 40);
        if (desk_.refusal().isEmpty()) accept->whenPressed([this] { return take(); });
        tile->addTrailing(accept);
    }
    // The cast holds because the constructor gave this widget a Box as its layout through
    // column(this).
    static_cast<Box*>(layout())->add(tile);
    setShown(this, true);
}

Task<> ClassificationOffer::take() {
    // The page may delete this widget while the command is awaited. The pointer is then null and
    // the notice is left out.
    const QPointer<ClassificationOffer> shown = this;
    co_await saveCode(desk_.host, category_, *suggestion_.code);
    if (shown) showNotice(this, savedText);
}

// The parameters live in the coroutine until the window closes, so the lambda may capture them by
// reference. `take` is empty when the code is to be stored.
static Task<> openEditor(const QWidget* from, CatalogDesk desk, ClassificationRow row, TakeCode take) {
    const QString kind = row.kind == ClassificationRowKind::item ? u"бараа"_s : u"ангилал"_s;
    Inspector inspector{.key = u"buna-inspector"_s,
                        .title = u"БҮНА код"_s,
                        .subtitle = row.name + u" · "_s + kind,
                        .icon = KitIconName::fiscal,
                        .width = 720};
    co_await showRecordForm(from, std::move(inspector), [&](std::function<void()> close) {
        return new ClassificationEditor(desk, row, take, std::move(close));
    });
}

Task<> editClassification(const QWidget* from, CatalogDesk desk, ClassificationRow row) {
    return openEditor(from, desk, std::move(row), {});
}

Task<> pickClassification(const QWidget* from, CatalogDesk desk, ClassificationRow row,
                          std::function<void(const QString& code)> take) {
    return openEditor(from, desk, std::move(row), std::move(take));
}

}  // namespace zeq
