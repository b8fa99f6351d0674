/*
 * Shows the till's printers, its scale and a tile for adding a printer, as a grid of cards or as a
 * scrolling list. Both forms are built and kept up to date together, and arrange() decides which
 * of them is visible. A change of the hardware settings leads to refresh(), which drops the
 * widgets of removed printers, makes those of new ones, renews the rest and then arranges them.
 * Widgets are found by printer id, so they outlive changes to a printer's other settings.
 */
#include "app/printing/ui/hardware_page.h"

#include "app/core/literals.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/layout/surface.h"
#include "app/kit/marks/label.h"
#include "app/printing/printer_form.h"
#include "app/printing/ui/paper_view.h"
#include "app/printing/ui/printer_editor.h"
#include "app/printing/ui/scale_panel.h"

namespace zeq {

namespace {

constexpr double gapOfCards = 14;
/// What a card needs for its texts and its paper.
constexpr QSizeF leastCard(230, 300);
const QString addText = u"Принтер нэмэх"_s;

// The desk and the id are taken by value because the coroutine goes on after its caller has
// returned. The modules behind the desk are still references and must outlive the test.
Task<> testFrom(const QWidget* from, HardwareDesk desk, QString id) {
    // The card can be deleted while the printer is being tried; the pointer is then null and no
    // result is shown.
    const QPointer<const QWidget> shown = from;
    const auto answer = co_await desk.printing.tryPrinter(id);
    if (shown && answer) showTestResult(shown, desk, id, *answer);
}

PaperView* thumbnail(const PrinterConfig& printer) {
    const bool isLabel = printer.role == PrinterRole::label;
    // A label is shown whole. Other papers fill the width, and what is too long for the view is
    // cut off below.
    return new PaperView(u"printer-thumb-"_s + printer.id, isLabel ? PaperFit::whole : PaperFit::roll,
                         {200, 160});
}

/// A plus in a circle, with its words.
class AddPrinterTile : public Surface {
  public:
    explicit AddPrinterTile(Work work) : Surface(&SurfaceTheme::well, 22, nullptr, u"printer-add"_s) {
        setAccessibleName(addText);
        setOutline(&AppTheme::wellLine);
        whenPressed(std::move(work));
    }

  protected:
    void paint(Canvas& canvas, QRectF box) override {
        Surface::paint(canvas, box);
        // The circle reaches from 52 above the middle to 16 below it, and the words from 30 to 54
        // below, so both together stand about centred.
        const QRectF circle(box.center().x() - 34, box.center().y() - 52, 68, 68);
        canvas.shadow(circle, 34, canvas.surface().shadowRaised);
        canvas.fill(circle, 34, canvas.surface().panel);
        canvas.icon(circle.adjusted(20, 20, -20, -20), KitIconName::plus, canvas.surface().accent);
        canvas.text({box.left() + 12, circle.bottom() + 14, box.width() - 24, 24}, addText,
                    {.size = 15, .weight = TextWeight::heavy, .colour = canvas.surface().ink},
                    {.alignment = Qt::AlignCenter, .fit = TextFit::shrink});
    }
};

/// Takes the widgets of printers away that the till no longer has.
template <class Widgets>
void dropGone(Widgets& widgets, const HardwareSettings& settings) {
    // The entry leaves the map at once, so nobody finds the widget again. Deletion waits for the
    // event loop, hence the widget is hidden first.
    std::erase_if(widgets, [&](const auto& entry) {
        if (settings.printer(entry.first)) return false;
        entry.second->hide();
        entry.second->deleteLater();
        return true;
    });
}

RowContent printerRow(const PrinterConfig& printer) {
    const TestBadge badge = testBadge(printer.lastTest);
    return {.title = printer.name,
            .subtitle = printerSubtitle(printer),
            .mark = {.icon = KitIconName::print, .colourKey = ColourKey(qint64(printer.role))},
            .value = badge.text,
            .tone = badge.tone};
}

}  // namespace

// The paper view is made before the other constructor runs, because both the base class and paper_
// need the same pointer.
PrinterCard::PrinterCard(const HardwareDesk& desk, const PrinterConfig& printer)
    : PrinterCard(desk, printer, thumbnail(printer)) {}

// The base class is built before desk_ and shown_. Its two handlers may name them only because
// they read them when pressed, after show() below has filled shown_.
PrinterCard::PrinterCard(const HardwareDesk& desk, const PrinterConfig& printer, PaperView* paper)
    : DeviceCard(
          {.key = u"printer-row-"_s + printer.id,
           .icon = KitIconName::print,
           .tone = qint64(printer.role),
           .statusKey = u"printer-status-"_s + printer.id,
           .testKey = u"printer-card-test-"_s + printer.id},
          paper, nullptr, [this] { return testFrom(this, desk_, shown_->id); },
          [this] { return openPrinterEditor(this, desk_, shown_->id); }),
      desk_(desk),
      paper_(paper) {
    show(printer);
}

void PrinterCard::show(const PrinterConfig& printer) {
    setTitle(printer.name, printerSubtitle(printer));
    setTest(printer.lastTest);
    // Title and test result are renewed each time, but a new sample is drawn only when something
    // it depends on has changed. The name counts because a kitchen sample prints it as its
    // station. On this return shown_ keeps the earlier configuration, so don't read its lastTest.
    if (shown_ && sameOutput(*shown_, printer) && shown_->roll == printer.roll &&
        shown_->name == printer.name)
        return;
    shown_ = printer;
    // Only labels are shifted. The shift is in the paper's units before zooming: an offset of 1.5
    // moves the picture by 3.
    const QPointF shift =
        printer.role == PrinterRole::label ? QPointF(printer.offsetX, printer.offsetY) * 2 : QPointF();
    paper_->setPaper(samplePaper(printer, desk_.printing.sampleShop(), now()), {}, shift);
}

HardwarePage::HardwarePage(const HardwareDesk& desk, QWidget* parent)
    : QWidget(parent),
      desk_(desk),
      refresh_(this, [this] { refresh(); }),
      scaleCard_(new ScaleCard(desk)),
      addTile_(new AddPrinterTile([this] { return openPrinterEditor(this, desk_, {}); })) {
    // Has to come before refresh(), which fills the printerRows_ and scaleRow_ that are made here.
    list_ = makeList();
    setObjectName(u"printers-list"_s);
    // No layout holds these three: arrange() sets their places itself. The cast gives the list a
    // single element type.
    for (QWidget* child : {static_cast<QWidget*>(scaleCard_), addTile_, list_})
        child->setParent(this);
    refresh_.watch(desk.hardware().settings());
    refresh();
    whenReshaped(this, [this] { arrange(); });
}

QWidget* HardwarePage::makeList() {
    // Printers have a column of their own, so that rows added later still stand above the scale
    // and the scanner.
    printerRows_ = column();
    printerRows_->gap(10);
    // Empty for now; refreshRows() gives it its content.
    scaleRow_ = new RowTile(u"hardware-row-weightScale"_s, rowStyles::list, {});
    scaleRow_->whenPressed([this] { return openScaleWindow(this, desk_); });
    // Nothing about the scanner depends on the settings, so this row is filled once and never
    // refreshed.
    const RowContent scanner{.title = u"Сканнер"_s,
                             .subtitle = u"Тохиргоо хэрэггүй"_s,
                             .mark = {.icon = KitIconName::scan, .colourKey = ColourKey(3)},
                             .value = u"Бэлэн"_s,
                             .tone = Tone::good};
    auto* add = new KitButton(u"printer-add-button"_s, addText);
    add->whenPressed([this] { return openPrinterEditor(this, desk_, {}); });
    auto* all = column();
    all->gap(10)
        .add(printerRows_)
        .add(scaleRow_)
        .add(new RowTile(u"hardware-scanner"_s, rowStyles::list, scanner))
        .space(4)
        .add(add)
        .stretch();
    auto* scroll = new ScrollBox(holder(all));
    scroll->setObjectName(u"hardware-settings-scroll"_s);
    return scroll;
}

void HardwarePage::refresh() {
    refreshCards();
    refreshRows();
    scaleCard_->refresh();
    arrange();
}

void HardwarePage::refreshCards() {
    dropGone(cards_, desk_.settings());
    for (const PrinterConfig& printer : desk_.settings().printers) {
        // A reference into the map: an unknown id gets a null entry, which is filled just below.
        PrinterCard*& card = cards_[printer.id];
        if (!card) {
            card = new PrinterCard(desk_, printer);
            card->setParent(this);
        }
        card->show(printer);
    }
}

void HardwarePage::refreshRows() {
    dropGone(rows_, desk_.settings());
    for (const PrinterConfig& printer : desk_.settings().printers) {
        RowTile*& row = rows_[printer.id];
        if (!row) {
            row = new RowTile(u"printer-line-"_s + printer.id, rowStyles::list, {});
            // The id is copied, since the printer belongs to settings that may be replaced before
            // the row is pressed.
            row->whenPressed([this, id = printer.id] { return openPrinterEditor(this, desk_, id); });
            printerRows_->add(row);
        }
        row->setContent(printerRow(printer));
    }
    const HardwareSettings& settings = desk_.settings();
    // The scale has one row for good, so only its content changes: the port if one is set,
    // otherwise what a scale is for.
    const TestBadge badge = testBadge(settings.scaleTest);
    scaleRow_->setContent({.title = u"Жин"_s,
                           .subtitle = settings.scalePort.isEmpty()
                                           ? u"Жингээр зарах бараа"_s
                                           : settings.scalePort + u" · 5 г – 30 кг"_s,
                           .mark = {.icon = KitIconName::weightScale, .colourKey = ColourKey(2)},
                           .value = badge.text,
                           .tone = badge.tone});
}

// As many cards in a row as can be read; a list where there is no room for them.
void HardwarePage::arrange() {
    const Look& look = lookOf(this);
    std::vector<QWidget*> cards;
    for (const PrinterConfig& printer : desk_.settings().printers) {
        // One that came while the page was hidden gets its card with the next refresh.
        const auto card = cards_.find(printer.id);
        if (card != cards_.end()) cards.push_back(card->second);
    }
    cards.push_back(scaleCard_);
    cards.push_back(addTile_);
    // At least 2, as the scale and the add tile are always there; the clamp and the divisions
    // below rely on it.
    const int count = static_cast<int>(cards.size());
    const int gap = look.px(gapOfCards);
    const QSize least = look.px(leastCard * look.textScale);
    // One gap is added to the width because the last card in a row has none after it. With a width
    // of 1000, a gap of 14 and cards of at least 230, 1014 / 244 gives 4.
    const int most = std::clamp((width() + gap) / (least.width() + gap), 1, count);
    const int lines = (count + most - 1) / most;
    // Spreads the cards evenly over the lines needed: 5 cards at most 4 abreast take 2 lines, and
    // then 3 columns, so they stand 3 and 2 instead of 4 and 1.
    const int columns = (count + lines - 1) / lines;
    const QSize cell((width() - gap * (columns - 1)) / columns, (height() - gap * (lines - 1)) / lines);
    // Width is seen to above, so only height can fail here: 2 lines in a height of 500 leave cells
    // of 243, less than 300, and the list shows.
    const bool isList = look.layout() == ScreenLayout::tall || cell.height() < least.height();
    list_->setVisible(isList);
    list_->setGeometry(rect());
    for (int i = 0; i < static_cast<int>(cards.size()); ++i) {
        // Integer division gives the line and the remainder the column: with 3 columns, card 3
        // starts the second line. Cards get their places even while the list hides them.
        const QPoint corner(i % columns * (cell.width() + gap), i / columns * (cell.height() + gap));
        cards[size_t(i)]->setGeometry({corner, cell});
        cards[size_t(i)]->setVisible(!isList);
        // The Tab key goes through them as they stand.
        cards[size_t(i)]->raise();
    }
}

}  // namespace zeq
