/*
 * Puts the count of shown rows beside the button that clears the filters. It counts nothing
 * itself: the owner calls `set` after each change, and the button works only while something is
 * filtered.
 */
#include "app/kit/tables/filter_summary.h"

#include "app/core/text.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/label.h"

namespace zeq {

FilterSummary::FilterSummary(const QString& list, std::function<void()> clear, QWidget* parent)
    : QWidget(parent),
      count_(new Label({}, {.size = 13, .colour = &SurfaceTheme::inkMuted, .tabular = true})),
      clear_(new KitButton(list + u"-filter-clear"_s, u"Шүүлтүүр арилгах"_s, KitButtonTone::quiet)) {
    count_->setObjectName(list + u"-filter-count"_s);
    clear_->setSmallText(true);
    clear_->setCompact(true);
    clear_->whenPressed(std::move(clear));
    row(this)->gap(8).add(count_).add(clear_);
}

void FilterSummary::set(int shown, std::optional<int> total, bool isFiltered, bool isComplete) {
    // The plus says that more rows may follow: 40 shown of 340, not yet complete, reads "40+ /
    // 340", and without a total just "40+".
    const QString count = groupedDigits(shown) + (isComplete ? QString() : u"+"_s);
    count_->setText((total ? count + u" / "_s + groupedDigits(*total) : count) + u" мөр харагдаж байна"_s);
    clear_->setEnabled(isFiltered);
}

}  // namespace zeq
