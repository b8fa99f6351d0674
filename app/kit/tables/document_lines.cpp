/*
 * Shows the lines of a document as rows of labels and fields, and moves the focus between them.
 * setLines keeps one DocumentLineRow for each line's id, so a line that changes or moves keeps its
 * widgets, and only rows that differ from their line are shown anew. What a person types, submits
 * or removes goes out through the callbacks of DocumentLines, with the row's place at that moment;
 * the owner answers with new lines. arrange passes the window's layout and scale down to the rows,
 * and on tall layouts the figures move from their cells into the text below the name.
 */
#include "app/kit/tables/document_lines.h"

#include <QApplication>
#include <QKeyEvent>

#include "app/core/error.h"
#include "app/core/literals.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/fields/amount_field.h"
#include "app/kit/fields/number_pad.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/layout/surface.h"
#include "app/kit/marks/label.h"
#include "app/kit/motion/entrance.h"

namespace zeq {

namespace {

// The head keeps this much free above the rows' remove buttons.
constexpr double removeWidth = 40;

TextRole figureRole(bool isOdd) {
    return {.size = 15,
            .weight = TextWeight::bold,
            .colour = isOdd ? ThemeColour(&AppColors::warningText) : ThemeColour(&SurfaceTheme::ink),
            .tabular = true};
}

// makeCell builds a Label for a figure and a KitTextField for every other kind. The casts in
// `show` rely on this same question.
bool isField(const DocumentColumn& column) {
    return column.kind != DocumentColumn::figure;
}

// Stands as a hint in a field only while its cell has an error.
QString missing(DocumentColumn::Kind kind) {
    if (kind == DocumentColumn::note) return u"Шалтгаан"_s;
    return kind == DocumentColumn::cost ? u"Өртөг?"_s : u"Тоо?"_s;
}

Label* captionOf(const QString& text, Qt::Alignment side) {
    return new Label(text, {.size = 13, .weight = TextWeight::bold, .colour = &SurfaceTheme::inkMuted},
                     {.alignment = side | Qt::AlignVCenter, .fit = TextFit::shrink});
}

}  // namespace

/// One line. Its fields stay while the line does, and with them caret and focus.
class DocumentLineRow : public Surface {
  public:
    // Reads `counted_` while it builds the cells, so that callback must be set before the first
    // lines are. The others are looked up when they are needed.
    explicit DocumentLineRow(DocumentLines& lines);

    void show(int place, const DocumentLine& line);
    /// Long documents are shown anew with every scan.
    bool shows(int place, const DocumentLine& line) const;
    /// Of the first field in which something is wrong; empty: nothing is.
    QString faultyColumn() const;
    void arrange(bool isTall);
    KitTextField* field(const QString& column) const;
    void flash() { flash_.run(); }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    void keyPressEvent(QKeyEvent* event) override;
    bool focusNextPrevChild(bool next) override;

  private:
    QWidget* makeCell(size_t place);
    NumberPrompt promptFor(size_t place) const;
    QString subtitle() const;

    DocumentLines& lines_;
    int place_ = 0;
    // The line as last shown; a person may have typed something else into the fields since.
    DocumentLine line_;
    bool isTall_ = false;
    /// The window's, for which the cells are as wide as they are; 0: they have no widths yet.
    double scale_ = 0;
    Label* name_;
    Label* code_;
    std::vector<QWidget*> cells_;
    /// For who has no keyboard; null beside what is no number.
    std::vector<KitIconButton*> keys_;
    KitIconButton* remove_;
    Box* all_;
    Flash flash_;
};

DocumentLineRow::DocumentLineRow(DocumentLines& lines)
    : Surface(QColor(), 14),
      lines_(lines),
      name_(new Label({}, {.size = 15, .weight = TextWeight::bold}, {.lines = 2})),
      code_(new Label({}, {.size = 13, .colour = &SurfaceTheme::inkMuted}, {.lines = 0})),
      remove_(iconOnlyButton({}, KitIconName::trash, lines.removal_)),
      all_(new Box(QBoxLayout::LeftToRight, this)),
      flash_(this) {
    all_->insets(8, 6).gap(8).add(&column()->add(name_).add(code_), 1);
    auto* cells = row();
    cells->gap(8);
    for (size_t i = 0; i < lines.columns_.size(); ++i) {
        // makeCell also adds one entry to `keys_`, so both lists go by the column's place.
        cells_.push_back(makeCell(i));
        cells->add(cells_.back(), 0, Qt::AlignVCenter);
    }
    // Reads `place_` when pressed, not when connected: the row may have moved up or down since.
    // The button shows only where `removed_` is set.
    remove_->whenPressed([this] { lines_.removed_(place_); });
    cells->add(remove_, 0, Qt::AlignVCenter);
    all_->add(cells);
}

QWidget* DocumentLineRow::makeCell(size_t place) {
    const DocumentColumn& column = lines_.columns_[place];
    keys_.push_back(nullptr);
    if (!isField(column)) {
        return new Label({}, figureRole(false),
                         {.alignment = Qt::AlignRight | Qt::AlignVCenter, .fit = TextFit::shrink});
    }
    // The column's key can be captured because a row's columns don't change, but its place has to
    // be read anew with each edit.
    const auto tell = [this, key = column.key](const QString& text) { lines_.typed_(place_, key, text); };
    KitTextField* field = nullptr;
    if (column.kind == DocumentColumn::cost) {
        auto* amount = new AmountField({}, {}, AmountField::Size::line);
        connect(amount, &AmountField::amountEdited, this, [tell, amount] { tell(amount->text()); });
        field = amount;
    } else {
        field = column.kind == DocumentColumn::note ? new KitTextField({}, {})
                                                    : new NumberField({}, {}, {.isDecimal = true});
        connect(field, &KitTextField::textEdited, this, tell);
    }
    // The prompt is made by a function rather than once, because the line's name, unit and whole
    // numbers can change while the field stays.
    if (column.kind != DocumentColumn::note)
        keys_.back() = addNumberPad(field, [this, place] { return promptFor(place); });
    auto* number = qobject_cast<NumberField*>(field);
    if (number && lines_.counted_) connect(number, &NumberField::counted, this, lines_.counted_);
    field->input()->setAccessibleName(column.label);
    field->setErrorInside(true);
    connect(field, &KitTextField::submitted, this, [this, key = column.key] {
        // Without a callback, submitting leads to the same column of the next line. On the last
        // line focusField gets a place that doesn't exist and does nothing.
        lines_.submitted_ ? lines_.submitted_() : lines_.focusField(place_ + 1, key);
    });
    return field;
}

NumberPrompt DocumentLineRow::promptFor(size_t place) const {
    const DocumentColumn& column = lines_.columns_[place];
    const DocumentCell& cell = line_.cells[place];
    const bool isMoney = column.kind == DocumentColumn::cost;
    // Money is never marked as decimal here, whatever its cell says. A count is decimal unless its
    // cell is whole.
    return {.title = line_.name,
            .isDecimal = !isMoney && !cell.isWhole,
            .isMoney = isMoney,
            .unit = cell.suffix,
            .label = column.label};
}

KitTextField* DocumentLineRow::field(const QString& column) const {
    for (size_t i = 0; i < cells_.size(); ++i) {
        // Null for a figure as well as for an unknown key: a Label is no KitTextField.
        if (lines_.columns_[i].key == column) return qobject_cast<KitTextField*>(cells_[i]);
    }
    return nullptr;
}

// On tall layouts the figures stand below the name: the fields take the width.
QString DocumentLineRow::subtitle() const {
    QStringList parts;
    if (!line_.code.isEmpty()) parts << line_.code;
    for (size_t i = 0; isTall_ && i < cells_.size(); ++i) {
        // With the code A-12 and the figures Stock 5 and Due 3, a tall row reads "A-12 · Stock 5 ·
        // Due 3". Spaces within a label or figure become unbreakable; those around the dots stay
        // as they are.
        const DocumentColumn& column = lines_.columns_[i];
        // A line ends between two figures, never within one.
        if (!isField(column))
            parts << QString(column.label + u' ' + line_.cells[i].text).replace(u' ', QChar(QChar::Nbsp));
    }
    return parts.join(u" · "_s);
}

void DocumentLineRow::show(int place, const DocumentLine& line) {
    place_ = place;
    // `line` must not refer to `line_` itself: the exchange moves the old value out first and
    // would then assign from what is left. `subtitle` reads the new `line_`, so this comes before
    // the texts.
    const DocumentLine before = std::exchange(line_, line);
    const QString key = lines_.key_ + u'-' + QString::number(place);
    setObjectName(key);
    name_->setText(line.name);
    code_->setText(subtitle());
    setShown(code_, !code_->text().isEmpty());
    remove_->setObjectName(key + u"-remove"_s);
    setShown(remove_, static_cast<bool>(lines_.removed_));
    for (size_t i = 0; i < cells_.size(); ++i) {
        const DocumentColumn& column = lines_.columns_[i];
        const DocumentCell& cell = line.cells[i];
        cells_[i]->setObjectName(key + u'-' + column.key);
        if (!isField(column)) {
            auto* figure = static_cast<Label*>(cells_[i]);
            // A new row has no cells from before and counts as not odd, which agrees with the role
            // that makeCell gave its labels.
            const bool wasOdd = !before.cells.empty() && before.cells[i].isOdd;
            if (wasOdd != cell.isOdd) figure->setRole(figureRole(cell.isOdd));
            figure->setText(cell.text);
            continue;
        }
        auto* field = static_cast<KitTextField*>(cells_[i]);
        if (keys_[i]) keys_[i]->setObjectName(field->objectName() + u"-keys"_s);
        if (column.kind == DocumentColumn::cost) {
            static_cast<AmountField*>(field)->setText(cell.text);
        } else {
            field->setText(cell.text);
        }
        // Wide rows have their label in the head above the column; tall ones have no head, so the
        // field carries it.
        field->setDecoration({.label = isTall_ ? column.label : QString(),
                              .hint = cell.error.isEmpty() ? QString() : missing(column.kind),
                              .suffix = cell.suffix});
        field->setError(cell.error);
    }
}

// The fields are compared, too. If a cell was shown as 5, a person typed 5x and the owner answers
// with 5 again, the line equals the last one, but the field must be set back. Figures can't
// differ, as only `show` changes them.
bool DocumentLineRow::shows(int place, const DocumentLine& line) const {
    if (place != place_ || line != line_) return false;
    for (size_t i = 0; i < cells_.size(); ++i) {
        const auto* field = qobject_cast<KitTextField*>(cells_[i]);
        if (field && field->text() != line.cells[i].text) return false;
    }
    return true;
}

QString DocumentLineRow::faultyColumn() const {
    for (size_t i = 0; i < line_.cells.size(); ++i) {
        if (!line_.cells[i].error.isEmpty()) return lines_.columns_[i].key;
    }
    return {};
}

void DocumentLineRow::arrange(bool isTall) {
    // `scale_` starts at 0, so that the first call sets the widths even where the layout is not
    // tall.
    if (isTall_ == isTall && scale_ == look().scale) return;
    isTall_ = isTall;
    scale_ = look().scale;
    all_->setDirection(isTall ? QBoxLayout::TopToBottom : QBoxLayout::LeftToRight);
    for (size_t i = 0; i < cells_.size(); ++i) {
        const DocumentColumn& column = lines_.columns_[i];
        const int width = look().px(column.width);
        // On tall layouts the fields share the width, each with at least 90 units; on others a
        // fixed width keeps them below their captions.
        cells_[i]->setMinimumWidth(isTall ? look().px(90) : width);
        cells_[i]->setMaximumWidth(isTall ? QWIDGETSIZE_MAX : width);
        setShown(cells_[i], !isTall || isField(column));
    }
    // Label and subtitle depend on the layout, so the line is shown again. It is copied because
    // `show` overwrites `line_` while it reads its argument. An empty id means that no line has
    // been shown yet.
    if (!line_.id.isEmpty()) show(place_, DocumentLine(line_));
}

// Up and down lead along a column.
void DocumentLineRow::keyPressEvent(QKeyEvent* event) {
    const int step = event->key() == Qt::Key_Down ? 1 : event->key() == Qt::Key_Up ? -1 : 0;
    // The focus is on the input within a field, so a cell is asked whether it contains the focused
    // widget.
    const auto hasFocus = [](QWidget* cell) { return cell->isAncestorOf(QApplication::focusWidget()); };
    const auto cell = std::ranges::find_if(cells_, hasFocus);
    if (step == 0 || cell == cells_.end()) return Surface::keyPressEvent(event);
    // From the first line up or the last one down, the focus stays where it is.
    lines_.focusField(place_ + step, lines_.columns_[size_t(cell - cells_.begin())].key);
}

// The Tab key leads from number to number: what is typed behind the last one is the next line's. The button
// is reached on the way back.
bool DocumentLineRow::focusNextPrevChild(bool next) {
    // Searched from the end, because figures may stand behind the last field.
    const auto last = std::ranges::find_if(cells_.rbegin(), cells_.rend(), [](const QWidget* cell) {
        return qobject_cast<const KitTextField*>(cell) != nullptr;
    });
    const bool isBehindLast = last != cells_.rend() && (*last)->isAncestorOf(QApplication::focusWidget());
    // Qt's next step starts from the focused widget. With the focus put on the button first, that
    // step leads past it. A hidden button is left out.
    if (next && isBehindLast && remove_->isVisible()) remove_->setFocus(Qt::TabFocusReason);
    return Surface::focusNextPrevChild(next);
}

void DocumentLineRow::paint(Canvas& canvas, QRectF box) {
    if (flash_.strength() > 0)
        canvas.fill(box, radius(), withOpacity(canvas.surface().accentWash, flash_.strength()));
}

DocumentLines::DocumentLines(const QString& key, std::vector<DocumentColumn> columns, const QString& removal,
                             QWidget* parent)
    : QWidget(parent), key_(key), removal_(removal), columns_(std::move(columns)) {
    setObjectName(key + u's');
    auto* head = row();
    head->insets(8, 0).gap(8).add(captionOf(u"Бүтээгдэхүүн"_s, Qt::AlignLeft), 1);
    for (const DocumentColumn& column : columns_) {
        captions_.push_back(
            captionOf(column.label, column.kind == DocumentColumn::note ? Qt::AlignLeft : Qt::AlignRight));
        head->add(captions_.back());
    }
    // One more than there are columns: an empty caption above the remove buttons. arrange counts
    // on it being the last.
    captions_.push_back(new QWidget);
    head->add(captions_.back());
    head_ = holder(head);
    auto* lines = column();
    rows_ = std::make_unique<KeyedRows<DocumentLineRow>>(&lines->gap(2));
    // What room is left stays below them.
    column(this)->gap(4).add(head_).add(lines).stretch();
    // Rows depend on the window's layout and scale, so they are arranged again when that changes,
    // not only with new lines.
    whenReshaped(this, [this] { arrange(); });
}

void DocumentLines::setLines(const std::vector<DocumentLine>& lines) {
    QStringList ids;
    ids_.clear();
    for (const DocumentLine& line : lines) {
        // Rows reach a line's cells by the column's place without asking for their number. Ids
        // have to differ and must not be empty, since they find the rows.
        if (line.cells.size() != columns_.size())
            throw Failure(FailureKind::argument, u"show a document's lines"_s, u"a line has other columns"_s);
        ids << line.id;
        ids_.push_back(line.id);
    }
    rows_->set(ids, [&](const QString&) { return new DocumentLineRow(*this); });
    for (size_t place = 0; place < lines.size(); ++place) {
        DocumentLineRow* row = rows_->at(lines[place].id);
        // Skipping rows that already show their line spares the work of setting each text again,
        // for instance when one scan changes one line of many.
        if (!row->shows(int(place), lines[place])) row->show(int(place), lines[place]);
    }
    arrange();
}

// `line` must be the place of an existing line; `at` throws otherwise. The place is kept for
// focusPointed.
void DocumentLines::point(int line) {
    pointed_ = line;
    DocumentLineRow* row = rows_->at(ids_.at(size_t(line)));
    row->flash();
    const auto reveal = [row] {
        // A new line has its place only when everything around it has its size.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::LayoutRequest);
        revealInScrollArea(row, row->box());
    };
    // Runs in a later turn of the event loop. With the row as its context, the call is dropped if
    // the row is deleted before.
    QMetaObject::invokeMethod(row, reveal, Qt::QueuedConnection);
}

void DocumentLines::focusField(int line, const QString& column) {
    // Callers may step past either end: keyPressEvent asks for -1 above the first line, and
    // focusPointed does so when there are none.
    if (line < 0 || line >= int(ids_.size())) return;
    DocumentLineRow* row = rows_->at(ids_[size_t(line)]);
    if (KitTextField* field = row->field(column)) {
        field->setFocus();
        // With everything selected, the next typed character replaces the old value.
        field->input()->selectAll();
        revealInScrollArea(row, row->box());
    }
}

// Goes line by line and, within a line, from the first column on. Without a fault the focus stays
// where it is.
void DocumentLines::focusFault() {
    for (size_t place = 0; place < ids_.size(); ++place) {
        const QString column = rows_->at(ids_[place])->faultyColumn();
        if (!column.isEmpty()) return focusField(int(place), column);
    }
}

void DocumentLines::focusPointed() {
    const auto first = std::ranges::find_if(columns_, isField);
    // Lines may have gone since `point`: with 4 pointed at and 3 lines left, this is min(4, 2) =
    // 2. Needs at least one column that is a field.
    focusField(std::min(pointed_, int(ids_.size()) - 1), first->key);
}

void DocumentLines::arrange() {
    const Look& look = lookOf(this);
    const bool isTall = look.layout() == ScreenLayout::tall;
    // Only in its window a line knows how wide that is.
    for (const QString& id : ids_)
        rows_->at(id)->arrange(isTall);
    // On tall layouts the fields bear their own labels, and above an empty document captions would
    // stand alone.
    setShown(head_, !isTall && !rows_->isEmpty());
    for (size_t i = 0; i < columns_.size(); ++i)
        captions_[i]->setFixedWidth(look.px(columns_[i].width));
    captions_.back()->setFixedWidth(look.px(removeWidth));
    // Goes together with the rows' remove buttons; otherwise the captions would stand beside their
    // columns.
    setShown(captions_.back(), static_cast<bool>(removed_));
}

}  // namespace zeq
