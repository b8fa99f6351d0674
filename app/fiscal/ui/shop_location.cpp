/*
 * Lets a person set a branch's place on a map, by typed degrees or by locating this PC, and saves
 * it with the branch's fiscal settings. The pin, its accuracy and the status live in
 * ShopLocationFinder; picking, typing and locating change them and then call showStatus(), which
 * brings banner, map, fields and save button in line. A search runs as a coroutine beside the
 * person's own input, so its result counts only while the status is still looking.
 * findShopLocation() opens the finder in a window and turns its end into a bool.
 */
#include "app/fiscal/ui/shop_location.h"

#include <QDesktopServices>
#include <QUrl>
#include <cmath>

#include "app/core/literals.h"
#include "app/fiscal/branch_setup.h"
#include "app/fiscal/map_picture_store.h"
#include "app/fiscal/ui/map_point_picker.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/cards/message_banner.h"
#include "app/kit/fields/number_field.h"
#include "app/kit/forms/inspector_form.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/overlays/panel_window.h"
#include "app/kit/tables/record_list_page.h"
#include "app/server/staff_access.h"

namespace zeq {

namespace {

using Status = LocationFinderStatus;

/// The middle of Ulaanbaatar.
constexpr GeoPoint capital{47.9184, 106.9177};

struct StatusText {
    QString text;
    Tone tone;
};

// The accuracy is named only for found and rough, the two results of a search. The default covers
// moved, where a person has set the pin.
StatusText textOf(Status status, qint64 accuracy) {
    const QString about = u" · "_s + accuracyText(accuracy) + u" орчим"_s;
    switch (status) {
        case Status::looking:
            return {u"Байршил хайж байна"_s, Tone::plain};
        case Status::stored:
            return {u"Хадгалсан байршил"_s, Tone::good};
        case Status::found:
            return {u"Олдлоо"_s + about, Tone::good};
        case Status::rough:
            return {u"Ойролцоо"_s + about, Tone::care};
        case Status::windowsOff:
            return {u"Windows байршил унтраалттай"_s, Tone::problem};
        case Status::notFound:
            return {u"Байршил олдохгүй байна"_s, Tone::care};
        default:
            return {u"Зүү шилжсэн"_s, Tone::plain};
    }
}

QString degreesText(double degrees) {
    return QString::number(degrees, 'f', 6);
}

// Both texts must parse as numbers, or there is no point: "47.9" with "abc" gives none. The range
// isn't checked here; save() does that with isLocationInMongolia().
std::optional<GeoPoint> pointOf(const MerchantLocation& location) {
    bool hasLatitude = false, hasLongitude = false;
    const GeoPoint point{location.latitude.toDouble(&hasLatitude),
                         location.longitude.toDouble(&hasLongitude)};
    return hasLatitude && hasLongitude ? std::optional(point) : std::nullopt;
}

class ShopLocationFinder : public QWidget {
  public:
    ShopLocationFinder(const Host& host, QString branchId, const Answer<Done>& saved)
        : host_(host),
          branchId_(std::move(branchId)),
          stored_(host.answer(MerchantSettingsQuery{{}, branchId_})),
          refusal_(permissionRefusal(host, Permission::locationsWrite, true)),
          saved_(saved),
          line_(new KitMessageBanner(u"shop-place-line"_s)),
          map_(new MapPointPicker(u"shop-place-map"_s, capital, pictures())),
          hint_(new Label({}, {.size = 15, .weight = TextWeight::strong},
                          {.alignment = Qt::AlignCenter, .lines = 2})),
          mine_(new KitIconButton(u"shop-place-mine"_s, KitIconName::search, u"Миний байршил"_s,
                                  KitIconButtonStyle::raised, 48)),
          latitude_(degreesField(u"shop-place-latitude"_s, u"Өргөрөг"_s)),
          longitude_(degreesField(u"shop-place-longitude"_s, u"Уртраг"_s)),
          typed_(new KitFieldRow({latitude_, longitude_})),
          footer(new InspectorFooter({u"shop-place-cancel"_s, u"Хадгалах"_s, u"shop-place-save"_s})) {
        mine_->whenPressed([this] { return locate(); });
        // Someone without the permission gets no pick handler, so a tap on the map doesn't move
        // the pin. Their degree fields are read-only and their save button has no work.
        if (!refusal_) {
            map_->whenPicked([this](GeoPoint point) {
                point_ = point;
                accuracy_ = 0;
                showStatus(Status::moved);
            });
        }
        footer->whenCancelled([saved] { saved.dismiss(); });
        column(this)->gap(14).add(line_).add(map_).add(hint_).add(typed_).add(mine_, 0, Qt::AlignHCenter);
        host.answer(MapPicturesQuery{}).arrived().watch(this, [this] { showHint(); });
        // A stored place that parses is shown as it is. Otherwise the search starts by itself,
        // through the button, whose handler must therefore be set above.
        if (stored_.location) point_ = pointOf(*stored_.location);
        if (point_) {
            accuracy_ = stored_.location->accuracyM;
            showStatus(Status::stored);
        } else {
            mine_->press();
        }
    }

  private:
    MapPictures pictures() const {
        // The handler keeps a reference to the source, which must outlive the map that draws from
        // it.
        auto& source = host_.answer(MapPicturesQuery{});
        return {[&source](int zoom, int x, int y) { return source.picture(zoom, x, y); }, &source.arrived()};
    }

    // Each change of the pin ends here, after point_ and accuracy_ are set. A problem text
    // replaces the banner's words and tone but leaves the status as given.
    void showStatus(Status status, const QString& problem = {}) {
        status_ = status;
        const StatusText now = textOf(status, accuracy_);
        line_->setText(problem.isEmpty() ? now.text : problem, problem.isEmpty() ? now.tone : Tone::problem);
        const bool isOff = status == Status::windowsOff && problem.isEmpty();
        line_->setAction(u"shop-place-open-windows"_s, isOff ? u"Нээх"_s : QString(),
                         [] { QDesktopServices::openUrl(QUrl(u"ms-settings:privacy-location"_s)); });
        map_->setPoint(point_, double(accuracy_));
        // While someone types, the fields are left alone. Otherwise a typed "47.9" would turn into
        // "47.900000" under the cursor at the next digit.
        if (point_ && !latitude_->hasFocus() && !longitude_->hasFocus()) {
            latitude_->setText(degreesText(point_->latitude));
            longitude_->setText(degreesText(point_->longitude));
        }
        showHint();
        // One search at a time: the button is off until the status leaves looking.
        mine_->setEnabled(status != Status::looking);
        // save() reads point_ without asking whether it is set; this condition is what guarantees
        // it.
        footer->whenSaved(!refusal_ && point_ ? Work([this] { save(); }) : Work());
    }

    /// Over a grey ground nobody finds their shop.
    void showHint() {
        // Asked anew on each call, since pictures may arrive while the window is open. The degree
        // fields show only while there is no map, and a refusal goes before the other hints.
        const bool hasMap = host_.answer(MapPicturesQuery{}).hasMap();
        setShown(typed_, !hasMap);
        hint_->setText(refusal_  ? *refusal_
                       : !hasMap ? u"Газрын зураг алга. Дэлгүүрийн өргөрөг, уртрагийг бичнэ үү."_s
                       : point_  ? u"Буруу бол зүүг дэлгүүр дээр чирнэ"_s
                                : u"Газрын зураг дээр дэлгүүрээ дарж заана уу"_s);
    }

    KitTextField* degreesField(const QString& key, const QString& label) {
        auto* field = new NumberField(key, {.label = label}, {.isDecimal = true, .isSigned = true});
        field->setReadOnly(refusal_.has_value());
        connect(field, &KitTextField::textEdited, this, [this] { takeTyped(); });
        return field;
    }

    void takeTyped() {
        const auto typed = pointOf({latitude_->text().trimmed(), longitude_->text().trimmed(), 0});
        // Half a place isn't saved, nor the one that stood there before.
        if (!typed) return footer->whenSaved({});
        // A whole pair moves the pin at once, with accuracy 0 as for a picked point. The status
        // becomes moved, which also makes a running search give way.
        point_ = typed;
        accuracy_ = 0;
        showStatus(Status::moved);
    }

    Task<> locate() {
        showStatus(Status::looking);
        Status status = Status::notFound;
        try {
            const MerchantLocation place = co_await locateThisPc();
            // Who has set the pin meanwhile knows better.
            if (status_ != Status::looking) co_return;
            // A place whose degrees don't parse leaves the status at notFound and the former pin
            // untouched.
            if (const auto point = pointOf(place)) {
                point_ = point;
                accuracy_ = place.accuracyM;
                // An accuracy of exactly roughAccuracy still counts as found; only a larger one is
                // rough.
                status = accuracy_ > roughAccuracy ? Status::rough : Status::found;
            }
        } catch (const LocationLookupFailure& failure) {
            // Only a denied lookup points to the Windows setting and its button; other lookup
            // failures stay notFound.
            if (failure.reason == LocationLookupFailure::denied) status = Status::windowsOff;
        }
        // The check is needed again for the failures, which skip the one after the await: a pin
        // set meanwhile keeps its status.
        if (status_ == Status::looking) showStatus(status);
    }

    void save() {
        // Starts from the stored settings so that only the location changes. The write gets both
        // the new settings and the ones that were read.
        MerchantFiscalSettings settings = stored_;
        settings.location =
            MerchantLocation{degreesText(point_->latitude), degreesText(point_->longitude), accuracy_};
        // Passing status_ again keeps the pin and its status, and only the banner tells the
        // problem. Nothing is written and the window stays open.
        if (!isLocationInMongolia(*settings.location)) return showStatus(status_, u"Монголоос гадна байна"_s);
        host_.write(SaveBranchFiscalChange{{}, branchId_, settings, stored_});
        showNotice(this, u"Байршил хадгалсан"_s);
        saved_(Done{});
    }

    const Host& host_;
    QString branchId_;
    MerchantFiscalSettings stored_;
    /// Why this person may only look at it; none: they may move it.
    std::optional<QString> refusal_;
    Answer<Done> saved_;
    std::optional<GeoPoint> point_;
    // In metres, 0 for a pin set by hand.
    qint64 accuracy_ = 0;
    Status status_ = Status::looking;
    KitMessageBanner* line_;
    MapPointPicker* map_;
    Label* hint_;
    KitIconButton* mine_;
    KitTextField *latitude_, *longitude_;
    QWidget* typed_;

  public:
    // Not part of this widget's own column: findShopLocation() hands it to the window as the
    // footer.
    InspectorFooter* footer;
};

}  // namespace

QString accuracyText(qint64 metres) {
    // Up to 999 it stays in metres; above that it is rounded to whole kilometres, so 1000 gives 1,
    // 1499 gives 1 and 1500 gives 2.
    return metres > 999 ? QString::number(std::llround(double(metres) / 1000)) + u" км"_s
                        : QString::number(metres) + u" м"_s;
}

Task<bool> findShopLocation(const QWidget* from, const Host& host, QString branchId) {
    const PanelWindow window{.key = u"shop-place"_s,
                             .head = {.title = u"Дэлгүүрийн байршил"_s, .icon = KitIconName::branch},
                             .width = 760,
                             .closesByTap = false};
    const auto build = [&](const Answer<Done>& answer) {
        auto* finder = new ShopLocationFinder(host, branchId, answer);
        return KitPanelWindow::Content{.body = finder, .footer = finder->footer};
    };
    // Only save() gives an answer, so a cancelled window yields false.
    co_return (co_await showPanelWindow<Done>(from, window, build)).has_value();
}

}  // namespace zeq
