/*
 * Lets the staff choose in which ways the current branch sells, with one check row for each sale
 * mode. A click goes through toggle() into edits_, whose starting value is what stored() reads
 * from the branch. refresh() then draws all rows from that one set, so rows and edits can't drift
 * apart. save() hands the whole set to the office, drops the edits and calls the optional callback
 * last.
 */
#include "app/admin/ui/business_type_page.h"

#include "app/admin/sale_modes.h"
#include "app/core/literals.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/forms/settings_form.h"
#include "app/kit/layout/box.h"
#include "app/kit/overlays/notices.h"
#include "app/server/staff_access.h"

namespace zeq {

namespace {

struct ModeText {
    SaleMode mode;
    QString description;
};
const ModeText modeTexts[] = {
    {SaleMode::registerSale, u"Лангуун дээр уншуулж шууд төлнө — дэлгүүр, эмийн сан"_s},
    {SaleMode::table, u"Ширээ, өрөөнд үйлчлээд сүүлд тооцоо — ресторан, паб, саун"_s},
    {SaleMode::counter, u"Түрүүлж төлөөд дугаараар авна — кофе шоп, түргэн хоол, цонх"_s},
    {SaleMode::booking, u"Өдөр, цаг, ажилтнаар — үсчин, эмнэлэг, засвар"_s},
};

/// Whether this build has the mode's screen.
bool hasScreen(const Host& host, SaleMode mode) {
    // The register counts as present without a lookup; another mode needs a page in the host whose
    // key is "sell." and the mode's wire text.
    return mode == SaleMode::registerSale || host.page(u"sell."_s + wireText(mode));
}

}  // namespace

BusinessTypePage::BusinessTypePage(BranchOffice& office, const Host& host,
                                   std::function<void(const QWidget* from)> saved, QWidget* parent)
    : QWidget(parent), office_(office), host_(host), saved_(std::move(saved)), refresh_(this, [this] {
          refresh();
      }) {
    setObjectName(u"business-type"_s);
    std::vector<QWidget*> tiles;
    for (const ModeText& text : modeTexts) {
        const SaleMode mode = text.mode;
        tiles_[mode] = checkRow(u"business-type-"_s + wireText(mode), labelOf(mode), text.description,
                                [this, mode](bool on) { toggle(mode, on); });
        // tiles_ is sorted by mode, so this list keeps the order of modeTexts for the card.
        tiles.push_back(tiles_[mode]);
    }
    form_ = new SettingsForm({settingsCard(u"Бизнесийн төрөл"_s, tiles)},
                             {u"channels-save"_s, [this] { save(); }});
    column(this)->add(form_, 1);
    refresh_.watch(host.answer(CurrentBranchQuery{}));
    refresh_.watch(host.answer(SignedInStaffQuery{}));
    refresh();
}

std::set<SaleMode> BusinessTypePage::stored() const {
    const auto& branch = host_.answer(CurrentBranchQuery{})->record;
    // Before the branch is known nothing counts as stored; refresh() hides the form in that case.
    if (!branch) return {};
    const std::vector<SaleMode> modes = saleModeSetupOf(branch->saleModes).modes;
    return {modes.begin(), modes.end()};
}

QString BusinessTypePage::barrierOf(SaleMode mode) const {
    const std::set<SaleMode> modes = edits_.value().modes;
    // The last mode that is on can't be switched off, so the rows alone never lead to an empty
    // set.
    if (modes.contains(mode)) return modes.size() == 1 ? u"Нэгийг заавал сонгоно"_s : QString();
    // A stored mode may return even without a screen. With table stored but not built, and
    // register added, table can be switched off and, before saving, on again.
    return hasScreen(host_, mode) || stored().contains(mode) ? QString() : u"Бэлэн болоогүй"_s;
}

void BusinessTypePage::toggle(SaleMode mode, bool on) {
    std::set<SaleMode> modes = edits_.value().modes;
    // insert() and erase() return different types; the casts to void give both branches of the
    // conditional one type.
    on ? void(modes.insert(mode)) : void(modes.erase(mode));
    edits_.set(&Form::modes, std::move(modes));
    // One switch can change the barrier of another row: going from two modes to one blocks the one
    // that is left.
    refresh_.ask();
}

void BusinessTypePage::refresh() {
    const auto& branch = host_.answer(CurrentBranchQuery{})->record;
    setShown(form_, branch.has_value());
    if (!branch) return;
    const std::set<SaleMode> modes = edits_.value().modes;
    for (const auto& [mode, tile] : tiles_) {
        tile->setOn(modes.contains(mode));
        tile->setBlocked(barrierOf(mode));
    }
    const auto refusal = permissionRefusal(host_, Permission::locationsWrite);
    form_->setCaption(branch->name + u" · Нэг буюу хэд хэдэн төрөл сонгоно."_s);
    // Two people may each have switched off what the other one left.
    form_->setSavable(!edits_.isEmpty() && !modes.empty(), refusal.value_or(QString()));
}

void BusinessTypePage::save() {
    const std::set<SaleMode> modes = edits_.value().modes;
    // The set was copied out above and goes to the office before clear() drops the edits.
    office_.setSaleModes(host_.answer(CurrentBranchQuery{})->id, {modes.begin(), modes.end()});
    edits_.clear();
    refresh_.ask();
    showNotice(this, u"Бизнесийн төрөл хадгалагдлаа."_s);
    if (saved_) saved_(this);
}

}  // namespace zeq
