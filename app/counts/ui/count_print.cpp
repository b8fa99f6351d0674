/*
 * Makes a button that offers the papers of the count in a menu and opens the chosen one as a PDF.
 * The lines come from a function that is called when printing, so the paper follows what the
 * screen holds then and not what it held when the button was made.
 */
#include "app/counts/ui/count_print.h"

#include "app/core/literals.h"
#include "app/counts/count_paper.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/overlays/popup_list.h"

namespace zeq {

namespace {

class PrintButton : public KitButton {
  public:
    PrintButton(const CountDesk& desk, const QString& label, std::function<CountLines()> lines)
        : KitButton(u"count-print"_s, label, KitButtonTone::secondary),
          desk_(desk),
          lines_(std::move(lines)) {
        setIcon(KitIconName::print);
        whenPressed([this] { return print(); });
    }

  private:
    Task<> print() {
        const auto count = desk_.state().count;
        // kinds and rows run in parallel: the place chosen in the menu picks the kind, so both
        // need the same insertions in the same order. While the count isn't closed, 0 is the sheet
        // to fill in and 1 the result; once it is closed, 0 is the result.
        std::vector<CountSheet::Kind> kinds{CountSheet::Kind::result};
        std::vector<PopupRow> rows{{.key = u"count-print-result"_s, .text = u"Тооллогын үр дүн"_s}};
        if (!count->isClosed()) {
            kinds.insert(kinds.begin(), CountSheet::Kind::toCount);
            rows.insert(rows.begin(),
                        {.key = u"count-print-sheet"_s, .text = u"Тооллогын хуудас (гараар тоолох)"_s});
        }
        const auto chosen = co_await chooseFromList(this, rows, u"count-print-menu"_s);
        if (!chosen) co_return;
        if (desk_.counts.isPreview()) {
            showNotice(this, u"Жишээ горимд PDF нээхгүй."_s, {.isError = true});
            co_return;
        }
        // The sheet and the lines are read after the menu has closed, while count is the one that
        // the menu was built for. Without a sheet the paper gets an empty list of unknown codes.
        const auto sheet = desk_.state().sheet;
        const auto unknown = sheet ? sheet->unknown : std::vector<UnknownCountedCode>();
        const bool isOpen =
            co_await openCountPaper(countPaper(kinds[size_t(*chosen)], *count, *lines_(), unknown));
        showNotice(this,
                   isOpen ? u"PDF нээгдлээ. Тэндээс A4 цаасан дээр хэвлэнэ үү."_s : u"PDF нээж чадсангүй."_s,
                   {.isError = !isOpen});
    }

    const CountDesk desk_;
    const std::function<CountLines()> lines_;
};

}  // namespace

KitButton* countPrintButton(const CountDesk& desk, const QString& label, std::function<CountLines()> lines) {
    return new PrintButton(desk, label, std::move(lines));
}

}  // namespace zeq
