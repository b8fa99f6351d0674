/*
 * Offers ready-made sets of categories by type of shop and adds those that the catalogue still
 * lacks. The sets are read when the page is first shown, and refresh() then draws everything from
 * them, the choice and the known categories. Choosing a type, a change of the catalogue, of the
 * person or of the sale modes, and a new size all lead back to refresh(). Applying adds the chosen
 * set, tells the person what came of it and asks for a sync.
 */
#include "app/catalog/ui/starter_page.h"

#include "app/admin/sale_modes.h"
#include "app/core/text.h"
#include "app/kit/cards/list_hero.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/choices/segmented_choice.h"
#include "app/kit/layout/keep_count.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/rows/row_tile.h"
#include "app/kit/tables/data_table_view.h"
#include "app/kit/tables/list_page.h"

namespace zeq {

namespace {

const QString cantAsk =
    u"Эхлэлийн ангиллыг серверээс авч чадсангүй: эзэн нэвтэрсэн, интернэт холбогдсон үед сонгоно."_s;
constexpr int longestOfficialName = 40;

struct StarterRow {
    StarterCategory category;
    bool isKnown = false;
};

QString countText(size_t count) {
    return QString::number(count) + u" ангилал"_s;
}

KitIconName iconOf(const QString& shop) {
    if (shop == u"grocery") return KitIconName::bag;
    if (shop == u"mini_market") return KitIconName::building;
    // Types without an icon of their own get the general one.
    return shop == u"cafe" ? KitIconName::floorPlan : KitIconName::category;
}

/// Empty: a shop's, which stand first.
QString usualSet(const SaleModeSetup& branch) {
    // Dishes go before booking, so a branch that has both begins with the café's set.
    if (branch.servesDishes()) return u"cafe"_s;
    return branch.has(SaleMode::booking) ? u"salon"_s : QString();
}

QString shortened(const QString& text) {
    // The dots are added only where something was cut off, and the space that a cut may leave
    // before them is trimmed.
    const QString start = firstCharacters(text, longestOfficialName);
    return start == text ? text : start.trimmed() + u"…"_s;
}

std::vector<ListColumn> columns() {
    return {{.key = u"name"_s,
             .label = u"Ангилал"_s,
             .cell = [](const StarterRow& row) { return TextCell{row.category.name}; },
             .aggregate = ColumnAggregate::count},
            {.key = u"code"_s,
             .label = u"БҮНА код"_s,
             .cell = [](const StarterRow& row) { return TextCell{row.category.classificationCode}; }},
            {.key = u"official"_s,
             .label = u"Албан ёсны нэр"_s,
             .cell = [](const StarterRow& row) { return toneTextCell(shortened(row.category.officialName)); },
             .giveWay = 1},
            {.key = u"state"_s, .label = u"Төлөв"_s, .cell = [](const StarterRow& row) {
                 return row.isKnown ? TextCell{.text = u"Байгаа"_s, .tone = Tone::plain}
                                    : TextCell{.text = u"Нэмэгдэнэ"_s, .tone = Tone::good};
             }}};
}

}  // namespace

StarterPage::StarterPage(const CatalogDesk& desk, QWidget* parent)
    : QWidget(parent),
      desk_(desk),
      tallTypes_(new KitSegmentedChoice(u"starter-shop-type"_s)),
      heading_(new Label({}, {.size = 22, .weight = TextWeight::heavy})),
      unavailable_(noteText({}, u"starter-unavailable"_s)),
      table_(new DataTableView(
          u"starter"_s, columns(),
          [](const StarterRow& row) { return row.category.classificationCode + u'-' + row.category.name; })),
      side_(holder(&column()->gap(10))),
      apply_(new PanelPrimaryAction(u"starter-apply"_s, u"Ангилал нэмэх"_s, KitIconName::plus)),
      hero_(new KitListHero(u"starter-hero"_s, u"Нэмэгдэх"_s)),
      refresh_(this, [this] { refresh(); }) {
    side_->setObjectName(u"starter-shop-type"_s);
    tallTypes_->setExpanded(true);
    // The choice reports a place, which is the same as in sets_ because refreshTypes() lists the
    // options in that order.
    tallTypes_->whenChosen([this](int place) { choose((*sets_)[size_t(place)].code); });
    hero_->setAction(apply_);
    auto* body = column();
    body->gap(12).add(tallTypes_).add(heading_).add(unavailable_).add(table_, 1);
    column(this)->add(new KitListPage({.body = holder(body), .sections = {side_}, .hero = hero_}), 1);
    // What is known decides which rows are new, who is signed in whether adding is refused, and
    // the sale modes which set is suggested.
    refresh_.watch(desk.states().categories);
    refresh_.watch(desk.whoIsSignedIn());
    refresh_.watch(desk.host.answer(SaleModeSetupQuery{}));
    refresh();
}

void StarterPage::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    // Does nothing once the sets are there or on their way. If reading them failed, showing the
    // page again makes another try.
    if (!sets_ && !isLoading_) flows_.start(load(), u"read the starter categories"_s);
}

void StarterPage::resizeEvent(QResizeEvent*) {
    // The new size may mean another layout, and with it the other way to choose a type.
    refresh_.ask();
}

Task<> StarterPage::load() {
    isLoading_ = true;
    // Drawn once before waiting, so that the page says it is reading, and once after.
    refresh();
    sets_ = co_await desk_.catalog.starterSets().list();
    isLoading_ = false;
    refresh();
}

// The set that the page is about, or null while there is none. The pointer leads into sets_, so it
// mustn't be kept across a new load.
const StarterSet* StarterPage::chosen() const {
    if (!sets_ || sets_->empty()) return nullptr;
    // Until the person chooses, the suggestion is worked out each time and follows the branch's
    // sale modes.
    const QString code = chosen_.isEmpty() ? usualSet(*desk_.host.answer(SaleModeSetupQuery{})) : chosen_;
    const auto found = std::ranges::find(*sets_, code, &StarterSet::code);
    // A code that no set has, the empty one of an ordinary shop among them, falls back to the
    // first set.
    return found == sets_->end() ? &sets_->front() : &*found;
}

void StarterPage::choose(const QString& code) {
    chosen_ = code;
    refresh_.ask();
}

// Why nothing can be added now; empty when it can. The order matters: a refusal outweighs the
// state of the list, and an unread list has to be told from one without sets.
QString StarterPage::note(const StarterSet* set, size_t missing) const {
    if (const QString refusal = desk_.refusal(); !refusal.isEmpty()) return refusal;
    if (!sets_) return isLoading_ ? u"Жагсаалтыг уншиж байна."_s : cantAsk;
    if (!set) return u"Дэлгүүрийн төрлөө сонгоно уу."_s;
    return missing == 0 ? u"Бүгд байгаа"_s : QString();
}

void StarterPage::refresh() {
    const StarterSet* set = chosen();
    const auto& known = *desk_.states().categories;
    const auto missing = set ? missingCategories(*set, known) : std::vector<StarterCategory>();
    std::vector<StarterRow> rows;
    // A category is known when it isn't among the missing ones. Of 12 categories with 9 missing, 3
    // rows say that they exist and 9 that they will be added.
    for (const StarterCategory& category : set ? set->categories : std::vector<StarterCategory>())
        rows.push_back({category, std::ranges::find(missing, category) == missing.end()});
    table_->setRows(std::move(rows));
    setShown(table_, sets_.has_value());
    unavailable_->setText(isLoading_ ? u"Жагсаалтыг уншиж байна."_s : cantAsk);
    setShown(unavailable_, !sets_);
    refreshTypes(set);
    hero_->setFigure({.value = countText(missing.size())});
    apply_->whenPressed([this] { apply(); });
    // Also gives a reason whenever the set is null, which apply() relies on.
    apply_->setBlocked(note(set, missing.size()));
}

void StarterPage::refreshTypes(const StarterSet* chosen) {
    const bool isTall = screenLayoutOf(this) == ScreenLayout::tall;
    // Empty while nothing is read, and then the tiles and options below come out empty too.
    const auto sets = sets_.value_or(std::vector<StarterSet>());
    const auto make = [this](int place) {
        auto* tile = new RowTile({}, rowStyles::list, {});
        // A tile remembers its place and not a code, since it is used again for whatever set
        // stands there later. The code is looked up when it is pressed.
        tile->whenPressed([this, place] { choose((*sets_)[size_t(place)].code); });
        static_cast<Box*>(side_->layout())->add(tile);
        setShown(tile, true);
        return tile;
    };
    // Has to come before the loop, which counts on one tile for each set.
    keepCount(types_, std::ssize(sets), make);
    std::vector<ChoiceOption> options;
    // Stays -1 when no set is chosen.
    int selected = -1;
    for (size_t i = 0; i < sets.size(); ++i) {
        const StarterSet& set = sets[i];
        const bool isChosen = chosen && chosen->code == set.code;
        if (isChosen) selected = int(i);
        options.push_back({u"starter-type-"_s + set.code, set.name});
        types_[i]->setObjectName(u"starter-type-"_s + set.code);
        types_[i]->setContent({.title = set.name,
                               .subtitle = countText(set.categories.size()),
                               .mark = {.icon = iconOf(set.code), .colourKey = set.code}});
        types_[i]->setSelected(isChosen);
    }
    tallTypes_->setOptions(std::move(options));
    tallTypes_->setSelected(selected);
    // A tall screen gets the segmented choice; the others show the chosen type's name as a heading
    // there.
    setShown(tallTypes_, isTall && !sets.empty());
    heading_->setText(chosen ? chosen->name : QString());
    setShown(heading_, !isTall && chosen);
}

void StarterPage::apply() {
    // Not checked for null: note() blocks the button while there is no set.
    const StarterSet* set = chosen();
    // Counted before adding, as the same categories may be known afterwards and would no longer
    // count as missing.
    const size_t added = missingCategories(*set, *desk_.states().categories).size();
    const size_t skipped = set->categories.size() - added;
    // The answer decides the wording: already added, or sent and to appear once the server is
    // reached.
    const bool isThere = desk_.catalog.addStarterSet(*set);
    QString text =
        isThere ? u"%1 ангилал нэмэгдлээ."_s.arg(qulonglong(added))
                : u"%1 ангилал нэмэхээр илгээлээ. Сервертэй холбогдоход гарч ирнэ."_s.arg(qulonglong(added));
    // With 12 categories and 9 of them missing, the notice speaks of 9 added and 3 left alone.
    // Without any skipped, the second sentence is left out.
    if (skipped > 0)
        text += (isThere ? u" %1 нь аль хэдийн байсан тул хөндсөнгүй."_s
                         : u" %1 нь аль хэдийн байсан тул хөндөхгүй."_s)
                    .arg(qulonglong(skipped));
    showNotice(this, text, {.key = u"starter-applied"_s});
    syncBeside(desk_.host, u"fetch the starter categories"_s);
}

}  // namespace zeq
