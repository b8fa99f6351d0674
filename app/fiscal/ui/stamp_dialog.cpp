/*
 * Collects excise stamps for the order lines that need them and returns the codes by product.
 * Codes come from the scan field or from a scanner and meet in take(), which checks them and adds
 * them to the first line that lacks one. Then refresh() works out anew what is missing and brings
 * tiles, count, field and footer in line with it. The footer can finish only when nothing is
 * missing; cancelling gives no codes at all.
 */
#include "app/fiscal/ui/stamp_dialog.h"

#include "app/checkout/pay_checks.h"
#include "app/core/excise_stamp.h"
#include "app/core/literals.h"
#include "app/fiscal/fiscal_issue.h"
#include "app/kit/fields/kit_text_field.h"
#include "app/kit/forms/inspector_form.h"
#include "app/kit/input/scans.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/overlays/panel_window.h"
#include "app/kit/painted_parts.h"
#include "app/kit/rows/row_tile.h"

namespace zeq {

namespace {

/// Each scan goes to the first line that still lacks a stamp.
class StampForm : public QWidget {
  public:
    StampForm(std::vector<OrderLine> lines, const StampCodes& scanned, Answer<StampCodes> answer);
    QWidget* footer() { return footer_; }

  private:
    void take(const QString& code);
    bool isScanned(const QString& code) const;
    void refresh();

    std::vector<OrderLine> lines_;
    // Keyed by product id, so lines with the same product share one list.
    StampCodes codes_;
    Answer<StampCodes> answer_;
    std::vector<RowTile*> rows_;
    KitTextField* scan_;
    Label* missing_;
    InspectorFooter* footer_;
};

StampForm::StampForm(std::vector<OrderLine> lines, const StampCodes& scanned, Answer<StampCodes> answer)
    : lines_(std::move(lines)),
      answer_(std::move(answer)),
      scan_(new KitTextField(u"excise-scan"_s, {.icon = KitIconName::scan})),
      missing_(new Label({}, {.colour = &AppColors::mutedText})),
      footer_(new InspectorFooter({u"excise-cancel"_s, u"Үргэлжлүүлэх"_s, u"excise-done"_s})) {
    auto* all = column(this);
    all->gap(10).add(paragraph(u"Бараа бүрийн тэмдгийг уншуулна"_s, {.size = 15}));
    for (const OrderLine& line : lines_) {
        // Stamps scanned earlier are taken over, but only for products in these lines; codes of
        // other products are left out of the result.
        const auto before = scanned.find(line.product.id);
        codes_[line.product.id] = before == scanned.end() ? QStringList() : before->second;
        auto* tile = new RowTile(u"excise-line-"_s + line.product.id, rowStyles::list, {});
        tile->whenPressed([this] { scan_->setFocus(); });
        rows_.push_back(tile);
        all->add(tile);
    }
    all->space(6).add(scan_);
    missing_->setObjectName(u"excise-missing"_s);
    footer_->setLeading(missing_);
    footer_->whenCancelled([answer = answer_] { answer.dismiss(); });
    scan_->setAutofocus(true);
    connect(scan_, &KitTextField::submitted, this, [this] { take(scan_->text().trimmed()); });
    // A stamp goes to take(), and so does a barcode of these goods, where the person is told that
    // it isn't a stamp. Any other code is refused.
    takeCodes(this, [this](const QString& code) {
        const auto isOwn = [&](const OrderLine& line) { return line.product.barcodes.contains(code); };
        // The next customer's goods aren't sold here.
        isExciseStamp(code) || std::ranges::any_of(lines_, isOwn) ? take(code) : refuseCode(this, code);
    });
    refresh();
}

// Looks through the stamps of all products, ignoring case, because one stamp can't count for two
// pieces.
bool StampForm::isScanned(const QString& code) const {
    return std::ranges::any_of(
        codes_, [&](const auto& entry) { return entry.second.contains(code, Qt::CaseInsensitive); });
}

void StampForm::take(const QString& code) {
    // Cleared before the checks, so the next scan starts in an empty field even when this code is
    // refused.
    scan_->setText({});
    const auto missing = linesMissingStamps(lines_, codes_);
    if (code.isEmpty() || missing.empty()) return;
    // The tax service takes nothing else, and would refuse the sale once it is paid.
    const QString refusal = !isExciseStamp(code) ? u"Энэ онцгой татварын тэмдгийн код биш."_s
                            : isScanned(code) ? u"Энэ тэмдэг аль хэдийн уншигдсан."_s
                                              : QString();
    if (!refusal.isEmpty()) return showNotice(this, refusal, {.isError = true});
    // The front of the missing list is the line that refresh() shows as selected, so the stamp
    // lands where the person was told to scan.
    codes_[missing.front().line.product.id] << code;
    refresh();
}

// Nothing about what is missing is kept between calls; it is derived from lines_ and codes_ each
// time, so call this after each change of codes_.
void StampForm::refresh() {
    const auto missing = linesMissingStamps(lines_, codes_);
    qsizetype lacking = 0;
    for (size_t i = 0; i < lines_.size(); ++i) {
        const OrderLine& line = lines_[i];
        const auto own = std::ranges::find(missing, line.product.id,
                                           [](const MissingStamps& entry) { return entry.line.product.id; });
        const bool isMissing = own != missing.end();
        const qsizetype scanned = codes_[line.product.id].size();
        // With 3 needed and 1 scanned the tile shows "1 / 3" and 2 is added to the total under the
        // form.
        if (isMissing) lacking += own->needed - scanned;
        rows_[i]->setContent(
            {.title = line.product.name,
             .mark = {.icon = isMissing ? KitIconName::scan : KitIconName::check,
                      .colourKey = ColourKey(line.product.name)},
             .value = isMissing ? u"%1 / %2"_s.arg(QString::number(scanned), QString::number(own->needed))
                                : u"Уншсан"_s,
             .tone = isMissing ? Tone::care : Tone::good});
        rows_[i]->setSelected(isMissing && own == missing.begin());
    }
    missing_->setText(lacking > 0 ? QString::number(lacking) + u" тэмдэг дутуу"_s : QString());
    // The codes are copied into the handler, which is right because it is set again on each
    // refresh. While a stamp is missing the empty Work leaves nothing to finish with.
    footer_->whenSaved(missing.empty() ? Work([answer = answer_, codes = codes_] { answer(codes); })
                                       : Work());
    if (missing.empty()) {
        // Before the field gives the focus to "Болих": the next Enter goes on.
        if (const Spot done = findSpot(window(), u"excise-done"_s)) done.focus();
        scan_->setDecoration({.label = u"Бүх тэмдэг уншигдлаа"_s, .icon = KitIconName::scan});
    } else {
        const QString name = missing.front().line.product.name;
        scan_->setDecoration(
            {.label = u'"' + name + u"\" барааны тэмдгийг уншуулах"_s, .icon = KitIconName::scan});
    }
    // Comes last, since disabling a field that has the focus makes Qt move the focus on.
    scan_->setEnabled(!missing.empty());
}

}  // namespace

Task<std::optional<StampCodes>> scanExciseStamps(const QWidget* from, std::vector<OrderLine> lines,
                                                 StampCodes scanned) {
    const PanelWindow window{.key = u"excise-dialog"_s,
                             .head = {.title = u"Онцгой татварын тэмдэг"_s, .icon = KitIconName::qr},
                             .width = 520,
                             .closesByTap = false};
    const auto build = [&](const Answer<StampCodes>& answer) {
        // The lines are moved into the form, so build can serve for one call only. The scanned
        // codes are merely read.
        auto* form = new StampForm(std::move(lines), scanned, answer);
        return KitPanelWindow::Content{form, form->footer()};
    };
    co_return co_await showPanelWindow<StampCodes>(from, window, build);
}

}  // namespace zeq
