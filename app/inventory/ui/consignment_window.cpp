/*
 * Runs two windows for goods that stay the supplier's property until they are sold: one starts a
 * consignment, the other follows a stored one until it is settled and closed. Each builds a body
 * and a footer which the panel window places apart, and ends by calling the close callback, which
 * dismisses the window's answer. The second window draws from its own copy of the consignment,
 * read again by refresh() when watched data changes. Typed figures are kept apart from that copy
 * until record() sends them as amounts to add, so a redraw never mixes them with what is stored.
 */
#include "app/inventory/ui/consignment_window.h"

#include "app/core/text.h"
#include "app/core/usual_texts.h"
#include "app/inventory/ui/supply_form.h"
#include "app/kit/forms/inspector.h"
#include "app/kit/forms/record_form.h"
#include "app/kit/forms/unsaved.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/rows/fact_list.h"
#include "app/kit/tables/document_lines.h"
#include "app/kit/tables/list_column.h"

namespace zeq {

namespace {

// The supply form holds all input; this class only joins it to the footer buttons and to the
// consignment service. The footer is created here but handed out through footer(), because the
// window shows it outside the body.
class NewConsignment : public QWidget {
  public:
    NewConsignment(const StockDesk& desk, std::function<void()> close)
        : desk_(desk),
          close_(std::move(close)),
          form_(
              new SupplyForm(desk,
                             {.key = u"consignment"_s,
                              .about = u"Хэний бараа, аль агуулахад хадгалах. Өөрийн нөөцөд тооцогдохгүй."_s,
                              .quantity = u"Хүлээн авсан"_s,
                              .noLines = u"Хүлээн авсан бараа нэмээгүй байна."_s,
                              .aboutLines = u"Уншуулж эсвэл хайж нэмнэ. Нэгж өртөг нь зарагдсан нэгж бүрт "
                                            u"нийлүүлэгчид төлөх дүн."_s},
                             {}, false)),
          footer_(new InspectorFooter({.cancelKey = u"consignment-cancel"_s,
                                       .saveLabel = u"Эхлүүлэх"_s,
                                       .saveKey = u"consignment-start"_s})) {
        column(this)->add(form_, 1);
        footer_->whenCancelled([this] { return leave(); });
        footer_->whenSaved([this] { start(); });
    }
    QWidget* footer() const { return footer_; }
    // Serves both the cancel button and the window's own close, so neither way gets round
    // mayClose(). If that answers false, the window stays as it is.
    Task<> leave() {
        if (co_await form_->mayClose()) close_();
    }

  private:
    // Each early return leaves the window open with its input: first when the lines don't pass the
    // form's check, then when the service refuses, in which case the form gets the refusal to
    // show. Only a stored consignment reaches stored() and close_().
    void start() {
        const auto lines = form_->checkLines();
        if (!lines) return;
        const auto refusal = desk_.inventory.consignments().start(
            {form_->supplierId(), form_->storageId(), form_->note(), *lines});
        if (refusal) return form_->refuse(*refusal);
        form_->stored();
        close_();
    }

    const StockDesk desk_;
    const std::function<void()> close_;
    SupplyForm* form_;
    InspectorFooter* footer_;
};

// The text is kept just as typed, even when it can't be read as a quantity, so that a redraw gives
// it back unchanged. The error is set by record() and emptied again as soon as the field is
// edited.
struct TypedFigure {
    QString text;
    QString error;
};
/// What a person adds to a line's figures, by column.
using TypedFigures = std::map<QString, TypedFigure>;

// Shows one consignment with its facts, its lines and, if it was active when opened, three fields
// per line for amounts to add. Control goes round in a circle: typing fills typed_, refresh()
// redraws and decides which buttons may be used, and record() stores the figures and empties
// typed_.
class ConsignmentView : public QWidget {
  public:
    ConsignmentView(const StockDesk& desk, QString id, std::function<void()> close);
    QWidget* footer() const { return footer_; }
    /// Closes the window; what was typed is asked about first.
    Task<> leave();

  private:
    bool hasTyped() const;
    const Consignment& shown() const { return consignment_; }
    std::vector<DocumentColumn> columns() const;
    void makeFooter();
    void record();
    Task<> close();
    Task<> settle();
    void refresh();
    void refreshLines();

    const StockDesk desk_;
    // Every read and change goes by this id, so it stays valid when consignment_ is replaced.
    const QString id_;
    const std::function<void()> close_;
    // The last state that was found. refresh() replaces it whole, so don't keep references into
    // its lines across a refresh.
    Consignment consignment_;
    /// Its fields stay as long as it stands here: closing it comes before the window goes.
    const bool hasFields_;
    // Keyed by product id and then by column key, not by row number, so a figure stays with its
    // product if the lines come back in another order.
    std::map<QString, TypedFigures> typed_;
    FactList* facts_;
    InspectorSection* goods_;
    DocumentLines* lines_ = nullptr;
    KitButton* settle_;
    KitButton* closeButton_;
    InspectorFooter* footer_ = nullptr;
    Unsaved unsaved_{*this};
    Refresh refresh_;
};

// The id must belong to a stored consignment, since the result of find() is used here without a
// check. The order of the members matters too: consignment_ is read by id_, and hasFields_ is
// taken from consignment_, so both must be declared after what they use.
ConsignmentView::ConsignmentView(const StockDesk& desk, QString id, std::function<void()> close)
    : desk_(desk),
      id_(std::move(id)),
      close_(std::move(close)),
      consignment_(desk.inventory.consignments().find(id_).value()),
      hasFields_(consignment_.isActive()),
      facts_(new FactList(u"consignment"_s)),
      refresh_(this, [this] { refresh(); }) {
    auto* about = new InspectorSection(u"Консигнаци"_s,
                                       u"Бараа нийлүүлэгчийн эзэмшилд. Нөөцийн хөдөлгөөн бичигдэхгүй."_s);
    goods_ = new InspectorSection(
        u"Бараа"_s, shown().isActive() ? u"Шинээр ирсэн, зарагдсан, буцаасан тоогоо нэмж «Бүртгэх» дарна."_s
                                       : u"Хаагдсан: тоо нэмэгдэхгүй."_s);
    lines_ = new DocumentLines(u"consignment-line"_s, columns());
    // The row number is an index into shown().lines, which holds because refreshLines() adds one
    // row per line in the same order. Writing a fresh entry drops the old error, and the full
    // refresh is needed because the settle and close buttons depend on whether something is typed.
    lines_->whenTyped([this](int line, const QString& column, const QString& text) {
        typed_[shown().lines[size_t(line)].productId][column] = {text, {}};
        refresh();
    });
    column(this)->gap(16).add(&about->add(facts_)).add(&goods_->add(lines_));
    // The footer must exist before the first refresh(), which blocks and hides its buttons.
    makeFooter();
    refresh_.watch(desk.inventory.consignments().all());
    refresh_.watch(desk.products());
    refresh_.watch(desk.whoIsSignedIn());
    refresh();
}

// The order here must match the cells that refreshLines() puts in a row: what is left, what is
// owed, then received, sold and returned. That makes two columns without fields and five with
// them.
std::vector<DocumentColumn> ConsignmentView::columns() const {
    std::vector<DocumentColumn> columns{{u"figures"_s, u"Үлдсэн"_s, DocumentColumn::figure, 96},
                                        {u"owed"_s, u"Төлөх"_s, DocumentColumn::figure, 110}};
    if (!hasFields_) return columns;
    columns.push_back({u"received"_s, u"+ Ирсэн"_s, DocumentColumn::quantity, 136});
    columns.push_back({u"sold"_s, u"+ Зарагдсан"_s, DocumentColumn::quantity, 136});
    columns.push_back({u"returned"_s, u"+ Буцаасан"_s, DocumentColumn::quantity, 136});
    return columns;
}

void ConsignmentView::makeFooter() {
    InspectorFooter::Buttons buttons{.cancelKey = u"consignment-dismiss"_s, .cancelLabel = u"Хаах"_s};
    // A consignment that is already closed gets neither a save label nor a save handler, leaving
    // only the dismiss button and the settling.
    if (shown().isActive()) {
        buttons.saveLabel = u"Бүртгэх"_s;
        buttons.saveKey = u"consignment-record"_s;
    }
    footer_ = new InspectorFooter(buttons);
    footer_->whenCancelled([this] { return leave(); });
    if (shown().isActive()) footer_->whenSaved([this] { record(); });
    settle_ = new KitButton(u"consignment-settle"_s, u"Тооцоо хийх"_s, KitButtonTone::tonal);
    settle_->whenPressed([this] { return settle(); });
    closeButton_ = new KitButton(u"consignment-close"_s, u"Консигнаци хаах"_s, KitButtonTone::secondary);
    closeButton_->whenPressed([this] { return close(); });
    auto* both = row();
    footer_->setLeading(holder(&both->gap(12).add(settle_).add(closeButton_)));
}

// Blank text doesn't count as typed. This matters because refreshLines() and record() look figures
// up with operator[], which leaves empty entries in typed_ for fields nobody touched.
bool ConsignmentView::hasTyped() const {
    const auto isTyped = [](const auto& figure) { return !figure.second.text.trimmed().isEmpty(); };
    return std::ranges::any_of(typed_,
                               [&](const auto& line) { return std::ranges::any_of(line.second, isTyped); });
}

// The question is only asked when something is typed; otherwise the first half of the condition is
// true and the window closes at once.
Task<> ConsignmentView::leave() {
    if (!hasTyped() || co_await askToThrowAway(this)) close_();
}

// Sends all lines in one call or none. An empty field means nothing to add, so a line with 5
// received and two empty fields goes out as 5, 0, 0. If a single field can't be read, nothing is
// sent and all the text stays.
void ConsignmentView::record() {
    std::vector<ConsignmentFigures> figures;
    bool isRead = true;
    for (const ConsignmentLine& line : shown().lines) {
        const ItemUnit unit = desk_.productOrId(line.productId).unit;
        // Reads one field and leaves its error in typed_ for the redraw. It doesn't stop at the
        // first wrong field: a zero stands in for it and isRead turns false, so that every wrong
        // field gets its mark in one go.
        const auto read = [&](const QString& column) {
            auto& [text, error] = typed_[line.productId][column];
            const auto amount = text.trimmed().isEmpty() ? std::optional(Thousandths())
                                                         : parseQuantityThousandths(text, unit);
            error = amount ? QString() : wrongQuantityText();
            isRead &= amount.has_value();
            return amount.value_or(Thousandths());
        };
        figures.push_back({line.productId, read(u"received"_s), read(u"sold"_s), read(u"returned"_s)});
    }
    // Drawn before the check below, so that new errors appear and those of corrected fields go
    // away even when nothing is sent.
    refreshLines();
    if (!isRead) return showNotice(this, wrongQuantityText(), {.isError = true});
    if (const auto refusal = desk_.inventory.consignments().addFigures(id_, figures))
        return showNotice(this, refusal->text, {.isError = true});
    // Only after the service has accepted the figures, so a refusal loses no input. It has to come
    // before refresh(), which would otherwise still see typed figures, keep the window marked as
    // unsaved and leave the buttons blocked.
    typed_.clear();
    refresh();
    showNotice(this, savedText);
}

// Ends the window through close_() and not leave(): refresh() blocks this button while figures are
// typed, so there is nothing left to ask about.
Task<> ConsignmentView::close() {
    const bool isSure =
        co_await ask(this, {.title = u"Хаах уу?"_s,
                            .confirm = u"Консигнаци хаах"_s,
                            .message = u"Цаашид ирсэн, зарагдсан, буцаасан тоо нэмэгдэхгүй. Үлдсэн өрийг "
                                       u"тооцоо хийж болно."_s,
                            .cancelKey = u"consignment-close-cancel"_s,
                            .confirmButtonKey = u"consignment-close-confirm"_s});
    if (!isSure) co_return;
    if (const auto refusal = desk_.inventory.consignments().close(id_))
        co_return showNotice(this, refusal->text, {.isError = true});
    close_();
}

// The question names the debt as this window knows it at that moment, while the notice at the end
// names the sum the service returned. The two can differ if the consignment changes while the
// question is open.
Task<> ConsignmentView::settle() {
    const bool isSure =
        co_await ask(this, {.title = u"Тооцоо хийх"_s,
                            .confirm = u"Тооцоо хийх"_s,
                            .message = u"Зарагдсан бараанд нийлүүлэгчид %1 төлсөн гэж бүртгэх үү?"_s.arg(
                                formatMoney(shown().owed())),
                            .cancelKey = u"consignment-settle-cancel"_s,
                            .confirmButtonKey = u"consignment-settle-confirm"_s});
    if (!isSure) co_return;
    const auto result = desk_.inventory.consignments().settle(id_);
    if (const auto* refusal = std::get_if<Refusal>(&result))
        co_return showNotice(this, refusal->text, {.isError = true});
    showNotice(this, u"Тооцоо хийгдлээ: %1."_s.arg(formatMoney(std::get<Tugriks>(result))));
}

void ConsignmentView::refresh() {
    // When the id is no longer found, the last known state stays on show.
    if (auto now = desk_.inventory.consignments().find(id_)) consignment_ = std::move(*now);
    std::vector<FactRow> facts{{u"Төлөв"_s, labelOf(shown().status)},
                               {u"Нийлүүлэгч"_s, orDash(desk_.supplierName(shown().supplierId))},
                               {u"Агуулах"_s, orDash(desk_.storageName(shown().storageId))},
                               {u"Эхэлсэн"_s, formatSlashDateTime(shown().startedAt)},
                               {u"Тооцоо"_s, labelOf(shown().settlement())},
                               {u"Төлөх"_s, formatMoney(shown().owed())}};
    if (!shown().note.isEmpty()) facts.push_back({u"Тэмдэглэл"_s, shown().note});
    facts_->setFacts(facts);
    unsaved_.set(hasTyped());
    // A missing permission comes before the hint about typed figures, because recording them
    // wouldn't help somebody who may not settle anyway.
    QString refusal = desk_.refusal(Permission::purchasingWrite);
    // What is typed isn't in the debt yet.
    if (refusal.isEmpty() && hasTyped()) refusal = u"Бичсэн тоогоо эхлээд бүртгэнэ үү."_s;
    settle_->setBlocked(refusal);
    // Settling depends on the debt alone and not on the status, so what is still owed can be paid
    // after the consignment is closed. The close button is shown only while it is active.
    settle_->setEnabled(!shown().owed().isZero());
    closeButton_->setBlocked(refusal);
    setShown(closeButton_, shown().isActive());
    refreshLines();
}

// Builds all rows anew from consignment_ and typed_. A product that the desk doesn't know still
// gets its row, with a dash for its name, plain numbers without a unit, and pieces as the unit of
// its fields.
void ConsignmentView::refreshLines() {
    std::vector<DocumentLine> lines;
    for (const ConsignmentLine& line : shown().lines) {
        const Product* product = desk_.products()->find(line.productId);
        const auto quantity = [product](Thousandths amount) {
            return product ? quantityText(amount, product->unit) : formatThousandths(amount);
        };
        QString figures = u"Ирсэн %1 · Зарагдсан %2 · Буцаасан %3 · Тооцоолсон %4"_s.arg(
            quantity(line.arrived), quantity(line.sold), quantity(line.returned), quantity(line.settled));
        // A line ends between two figures, never within one.
        figures.replace(u' ', QChar::Nbsp).replace(u"\u00A0·\u00A0"_s, u" · "_s);
        const ItemUnit unit = product ? product->unit : ItemUnit::piece;
        DocumentLine row{line.productId,
                         product ? product->name : u"—"_s,
                         figures + u" · Нэгж\u00A0өртөг\u00A0"_s + formatMoney(line.unitCost),
                         {{quantity(line.left())}, {formatMoney(line.owed())}}};
        if (hasFields_) {
            // Same order as the last three columns in columns().
            for (const QString& column : {u"received"_s, u"sold"_s, u"returned"_s}) {
                const auto& [text, error] = typed_[line.productId][column];
                row.cells.push_back(DocumentCell::quantity(text, error, unit));
            }
        }
        lines.push_back(std::move(row));
    }
    lines_->setLines(lines);
}

}  // namespace

Task<> startConsignment(const QWidget* from, const StockDesk& desk) {
    const PanelWindow window{.key = u"consignment-inspector"_s,
                             .head = {.title = u"Шинэ консигнаци"_s,
                                      .icon = KitIconName::consignment,
                                      .closeKey = u"inspector-close"_s},
                             .width = 1000,
                             .bodyScrollsItself = true,
                             .closesByTap = false};
    const auto build = [&](const Answer<Done>& answer) {
        // The answer is copied into the callback because the form calls it long after build() has
        // returned.
        auto* form = new NewConsignment(desk, [answer] { answer.dismiss(); });
        return KitPanelWindow::Content{
            .body = form, .footer = form->footer(), .close = [form] { return form->leave(); }};
    };
    co_await showPanelWindow<Done>(from, window, build);
}

// The title and subtitle come from the consignment passed in and stay as they are; the view takes
// only the id and reads the current state itself.
Task<> showConsignment(const QWidget* from, const StockDesk& desk, Consignment consignment) {
    Inspector inspector{.key = u"consignment-inspector"_s,
                        .title = consignment.reference,
                        .subtitle = desk.supplierName(consignment.supplierId),
                        .icon = KitIconName::consignment,
                        .width = 1000};
    const auto build = [&](const Answer<Done>& answer) {
        auto* view = new ConsignmentView(desk, consignment.id, [answer] { answer.dismiss(); });
        return KitPanelWindow::Content{
            .body = view, .footer = view->footer(), .close = [view] { return view->leave(); }};
    };
    co_await showInspector<Done>(from, std::move(inspector), build);
}

}  // namespace zeq
