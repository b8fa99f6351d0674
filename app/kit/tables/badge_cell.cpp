/*
 * Makes a table cell that is drawn as a badge, its text tone chosen by the tone of the notice.
 */
#include "app/kit/tables/badge_cell.h"

namespace zeq {

TextCell badgeCell(const QString& text, NoticeTone tone) {
    const auto toneOfText = [tone] {
        switch (tone) {
            case NoticeTone::good:
                return TextTone::success;
            case NoticeTone::care:
                return TextTone::warning;
            case NoticeTone::problem:
                return TextTone::danger;
            case NoticeTone::news:
                return TextTone::emphasis;
            // Plain leaves the switch and ends as quiet; without a default the compiler can warn
            // of a missing tone.
            case NoticeTone::plain:
                break;
        }
        return TextTone::quiet;
    };
    return {.text = text, .tone = toneOfText(), .badge = true};
}

}  // namespace zeq
