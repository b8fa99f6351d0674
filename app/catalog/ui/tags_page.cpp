/*
 * Shows the tags as searchable tiles, with the products of the chosen one beside them. refresh()
 * rebuilds the view from the search text, `chosen_` and the desk's states, so other methods change
 * one of these and then call it or ask `refresh_` for it. Where a tag can be chosen, the first
 * press on a tile chooses it and the next one opens the form; on tall layouts a press opens the
 * form at once. The choice is kept as an id, since the lists of found tags are temporary copies.
 */
#include "app/catalog/ui/tags_page.h"

#include "app/catalog/ui/product_side_list.h"
#include "app/catalog/ui/tag_editor.h"
#include "app/core/search_words.h"
#include "app/core/text.h"
#include "app/core/usual_texts.h"
#include "app/kit/cards/empty_state.h"
#include "app/kit/cards/list_hero.h"
#include "app/kit/fields/search_field.h"
#include "app/kit/layout/keep_count.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/layout/tile_grid.h"
#include "app/kit/stage.h"
#include "app/kit/tables/record_list_page.h"

namespace zeq {

TagsPage::TagsPage(const CatalogDesk& desk, QWidget* parent)
    : QWidget(parent),
      desk_(desk),
      search_(new KitSearchField(u"tags-search"_s, u"Шошго хайх"_s)),
      new_(newRecordButton(u"tags-new"_s, u"Шинэ шошго"_s)),
      tiles_(new TileGrid({.leastWidth = 220, .mostColumns = 3, .gap = 12, .leastHeight = 96})),
      empty_(new KitEmptyState(u"tags-empty"_s, {.icon = KitIconName::tag})),
      side_(holder(&column()->gap(16))),
      edit_(new KitIconButton(u"tags-edit"_s, KitIconName::edit, u"Засах"_s, KitIconButtonStyle::raised, 48)),
      hero_(new KitListHero(u"tags-hero"_s, {})),
      refresh_(this, [this] { refresh(); }),
      action_(this) {
    QWidget* tiles = holder(tiles_);
    tiles->setObjectName(u"tags-grid"_s);
    grid_ = new ScrollBox(holder(&column()->insets(2, 2, 8, 12).add(tiles).stretch()));
    // The chosen tag is looked up at the time of the press and copied, because `shown` ends with
    // this closure while the form stays open.
    edit_->whenPressed([this] {
        const auto shown = shownTags();
        const Tag* tag = chosen(shown);
        return edit(tag ? std::optional(*tag) : std::nullopt);
    });
    auto* body = column();
    body->add(makeHead()).space(12).add(grid_, 1).add(empty_, 1);
    column(this)->add(new KitListPage({.body = holder(body),
                                       .sections = {side_},
                                       .bottom = {edit_},
                                       .hero = hero_,
                                       .narrowSide = true}),
                      1);
    // Tags make the tiles, products make the counts and the side list, and the refusal that blocks
    // the new button is read again when somebody else signs in.
    refresh_.watch(desk.states().tags);
    refresh_.watch(desk.states().products);
    refresh_.watch(desk.whoIsSignedIn());
    refresh();
}

QWidget* TagsPage::makeHead() {
    connect(search_, &KitTextField::textEdited, this, [this] {
        // Stored at each edit, so that showEvent() can put the search back when the page is made
        // again.
        storeListQuery(this, u"tags"_s, search_->text());
        refresh();
    });
    bindKey(this, Qt::CTRL | Qt::Key_F, [this] { search_->focusAnew(); });
    new_->whenPressed([this] { return edit({}); });
    auto* head = row();
    head->gap(12).add(search_, 1).add(new_);
    return holder(head);
}

std::vector<Tag> TagsPage::shownTags() const {
    const SearchWords wanted(search_->text());
    std::vector<Tag> shown;
    for (const Tag& tag : *desk_.states().tags) {
        if (wanted.fit(tag.name)) shown.push_back(tag);
    }
    return shown;
}

// The result points into `shown`, which must outlive it. If the search hides the chosen tag, the
// first one found stands in, but `chosen_` stays: with "b" chosen and only "a" and "c" found, "a"
// is shown, and "b" returns once the search finds it again.
const Tag* TagsPage::chosen(const std::vector<Tag>& shown) const {
    if (shown.empty() || screenLayoutOf(this) == ScreenLayout::tall) return nullptr;
    const auto found = std::ranges::find(shown, chosen_, &Tag::id);
    return found == shown.end() ? &shown.front() : &*found;
}

RowTile* TagsPage::makeTile() {
    auto* tile = new RowTile({}, rowStyles::list, {});
    // The tile's tag is read when it is pressed, not when the tile is made, because refresh()
    // gives the same tile to other tags.
    tile->whenPressed([this, tile] { press(tile->property("tag").toString()); });
    tiles_->addWidget(tile);
    setShown(tile, true);
    return tile;
}

void TagsPage::refresh() {
    const auto shown = shownTags();
    const Tag* chosen = this->chosen(shown);
    // Counted anew from all products: with one product tagged a and b and another tagged a, a has
    // 2 and b has 1. A tag that no product carries isn't in the table and reads as 0.
    counts_.clear();
    for (const Product& product : *desk_.states().products) {
        for (const QString& id : product.tagIds)
            ++counts_[id];
    }
    // From here on there is one tile for each found tag, so the same index serves both lists
    // below.
    keepCount(shown_, std::ssize(shown), [this](int) { return makeTile(); });
    for (size_t i = 0; i < shown.size(); ++i) {
        const Tag& tag = shown[i];
        shown_[i]->setObjectName(u"tags-row-"_s + tag.id);
        shown_[i]->setProperty("tag", tag.id);
        shown_[i]->setContent({.title = tag.name,
                               .subtitle = itemCountText(counts_.value(tag.id)),
                               .mark = {.icon = KitIconName::tag, .colourKey = tag.id}});
        shown_[i]->setSelected(chosen && chosen->id == tag.id);
    }
    // Looks at all tags, not just the found ones, to tell a search without results from a shop
    // without tags.
    const bool hasTags = !desk_.states().tags->empty();
    empty_->setText({.title = hasTags ? nothingFoundText
                                      : u"Шошго алга. Эхний шошгоо нэмээд бүтээгдэхүүндээ онооно уу."_s,
                     .icon = KitIconName::tag});
    setShown(grid_, !shown.empty());
    setShown(empty_, shown.empty());
    const QString refusal = desk_.refusal();
    new_->setBlocked(refusal);
    refreshSide(chosen, int(shown.size()));
}

void TagsPage::refreshSide(const Tag* tag, int shown) {
    // Goes through a copy of the list, since deleting a child changes the original. The layout is
    // a child too but no widget, so it stays for the new content below.
    for (QObject* child : QObjectList(side_->children())) {
        if (child->isWidgetType()) delete child;
    }
    setShown(edit_, tag);
    hero_->setTitle(tag ? itemsTitle(tag->name) : u"Бүх шошго"_s);
    // The figure goes with the title: the products of the chosen tag, or the number of tags found
    // when none is chosen.
    hero_->setFigure({.value = groupedDigits(tag ? counts_.value(tag->id) : shown)});
    if (!tag) return;
    auto* head = new RowTile(u"tags-side-head"_s, rowStyles::largeList,
                             {.title = tag->name,
                              .subtitle = u"Шошго"_s,
                              .mark = {.icon = KitIconName::tag, .colourKey = tag->id}});
    auto* products = new KitSideList(u"tags-side-items"_s, u"Шошготой бараа"_s, u"Бараа алга"_s);
    static_cast<Box*>(side_->layout())
        ->add(head)
        .add(withProducts(products, productsWithTag(desk_, tag->id)));
}

void TagsPage::press(const QString& id) {
    const auto shown = shownTags();
    const auto pressed = std::ranges::find(shown, id, &Tag::id);
    // The tag may have been deleted or filtered out since its tile was drawn.
    if (pressed == shown.end()) return;
    const Tag* now = chosen(shown);
    // Without a chosen tag, as on tall layouts, this is skipped and the press opens the form.
    if (now && now->id != id) {
        chosen_ = id;
        return refresh_.ask();
    }
    action_.run([this, tag = *pressed] { return edit(tag); }, u"tags"_s);
}

Task<> TagsPage::edit(std::optional<Tag> tag) {
    // Chosen before the form opens, so that the page still stands on this tag when the form
    // closes.
    if (tag) chosen_ = tag->id;
    // What was looked for in vain is what is new.
    if (!tag) tag = Tag{.name = shownTags().empty() ? search_->text().trimmed() : QString()};
    const QString made = co_await editTag(this, desk_, *tag);
    search_->setFocus(Qt::OtherFocusReason);
    // Only a new tag brings an id back. A rename or a deletion reaches the page through the
    // watched tags.
    if (made.isEmpty()) co_return;
    chosen_ = made;
    // The old search may hide it.
    search_->setText({});
    // The stored search is emptied along with the field, or a page made later would start with the
    // old one.
    storeListQuery(this, u"tags"_s, {});
    refresh();
}

void TagsPage::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    // Only the window was hidden.
    if (event->spontaneous()) return;
    // The stored search is read at the first showing only; later the field still holds its own
    // text.
    if (!std::exchange(wasShown_, true)) {
        search_->setText(readStoredListQuery(this, u"tags"_s));
        refresh();
    }
    // What is typed next is a new search.
    search_->focusAnew();
}

void TagsPage::resizeEvent(QResizeEvent*) {
    // The layout decides more than the button: chosen() has no tag on tall ones, so the tiles and
    // the side must be drawn again.
    const bool isTall = screenLayoutOf(this) == ScreenLayout::tall;
    new_->setIconOnly(isTall);
    refresh_.ask();
}

}  // namespace zeq
