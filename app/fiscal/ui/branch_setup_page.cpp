/*
 * Lets a person enter what a branch needs to file e-receipts: the taxpayer number, the branch
 * number, the district and the place of printing. What is typed, found or picked goes into edits_,
 * and refresh() then writes the whole page anew from edits_, the stored settings and the last
 * taxpayer check. followBranch() starts over when the till's branch changes, and must run before
 * refresh(), which reads the settings by branchId_. Lookups run beside the typing, so each has to
 * allow for edits made during its wait. save() writes the settings as a whole and then sends them
 * on.
 */
#include "app/fiscal/ui/branch_setup_page.h"

#include "app/admin/branch.h"
#include "app/core/literals.h"
#include "app/fiscal/fiscal_module.h"
#include "app/fiscal/ui/e_receipt_status.h"
#include "app/fiscal/ui/missing_parts.h"
#include "app/fiscal/ui/shop_location.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/layout/surface.h"
#include "app/kit/overlays/notices.h"
#include "app/server/staff_access.h"
#include "app/sync/sync_messages.h"

namespace zeq {

namespace {

KitButton* wideButton(const QString& key, const QString& label, KitButtonTone tone) {
    auto* button = new KitButton(key, label, tone);
    button->setMinimumWidth(176);
    return button;
}

/// The rows of a section on one card.
QWidget* card(const std::vector<QWidget*>& members) {
    auto* ground = new KitCard;
    auto* lines = column(ground);
    lines->insets(18, 16).gap(12);
    // Buttons keep their own width at the left; the other members fill the card's width.
    for (QWidget* member : members)
        lines->add(member, 0, qobject_cast<KitButton*>(member) ? Qt::AlignLeft : Qt::Alignment());
    return ground;
}

Label* line(const QString& key) {
    auto* label = paragraph({}, {.size = 14});
    label->setObjectName(key);
    setShown(label, false);
    return label;
}

// An empty text hides the label, so callers clear a line by passing an empty string.
void showText(Label* label, const QString& text) {
    label->setText(text);
    setShown(label, !text.isEmpty());
}

}  // namespace

BranchSetupPage::BranchSetupPage(const Host& host, QWidget* parent)
    : QWidget(parent),
      host_(host),
      save_(wideButton(u"ebarimt-save"_s, u"Өөрчлөлт хадгалах"_s, KitButtonTone::primary)),
      branch_(new Label({}, {.size = 15, .colour = &SurfaceTheme::inkMuted}, {.lines = 2})),
      reason_(line(u"ebarimt-save-reason"_s)),
      refresh_(this, [this] {
          followBranch();
          refresh();
      }) {
    auto* form = new InspectorBody;
    // The parts are built before the first refresh(), which uses the widgets that they leave in
    // the members.
    form->add(new EReceiptBanner(host)).add(branch_).add(taxpayerPart()).add(numbersPart()).add(placePart());
    auto* scroll = new ScrollBox(form);
    scroll->setObjectName(u"ebarimt-setup-scroll"_s);
    auto* end = row();
    end->gap(16).add(reason_, 1, Qt::AlignVCenter).stretch(0).add(save_);
    auto* foot = new InspectorBody;
    foot->add(holder(end));
    column(this)->gap(12).add(scroll, 1).add(foot);
    save_->whenPressed([this] { return save(); });
    // Each of these can change without this page, so the page follows them: another branch,
    // another person's rights, settings that were written elsewhere.
    refresh_.watch(host.answer(CurrentBranchQuery{}));
    refresh_.watch(host.answer(SignedInStaffQuery{}));
    refresh_.watch(host.answer(MerchantChangesQuery{}));
    refresh_.watch(host.answer(FiscalTerminalSettingsQuery{}));
    followBranch();
    refresh();
    flows_.start(loadDistricts(), u"load the districts"_s);
}

// Ties a field to one text of the form, in both directions: typing goes into edits_, and the
// reader kept in fields_ lets refresh() write the value back. `Part` is the form itself or its
// place, which is edited as a whole.
template <class Part>
KitTextField* BranchSetupPage::field(const QString& key, const QString& label, QString Part::*text,
                                     NumberForm form) {
    static constexpr bool isOfPlace = std::is_same_v<Part, BranchSetupForm::Place>;
    auto* field = new NumberField(key, {.label = label}, form);
    // Digits that keep their zeros are codes, such as 001, and not amounts, so they start at the
    // left.
    if (form.keepsZeros) field->setTextAlignment(Qt::AlignLeft);
    // This has to stay a signal of typing alone: refresh() sets the text of the fields, and would
    // call itself if that came back here.
    connect(field, &KitTextField::textEdited, this, [this, text](const QString& typed) {
        if constexpr (isOfPlace) {
            // It is one thing: a colleague's longitude doesn't belong to this latitude.
            BranchSetupForm::Place place = edits_.value().place;
            place.*text = typed.trimmed();
            edits_.set(&BranchSetupForm::place, place);
        } else {
            edits_.set(text, typed.trimmed());
        }
        refresh();
    });
    fields_.emplace_back(field, [text](const BranchSetupForm& form) {
        if constexpr (isOfPlace)
            return form.place.*text;
        else
            return form.*text;
    });
    return field;
}

InspectorSection* BranchSetupPage::taxpayerPart() {
    KitTextField* number = field(u"ebarimt-tin"_s, u"ТТД"_s, &BranchSetupForm::merchantTin,
                                 {.mostDigits = 14, .keepsZeros = true});
    check_ = wideButton(u"ebarimt-check"_s, u"Шалгах"_s, KitButtonTone::secondary);
    // Enter does what the button does. refreshTaxpayer() gives the button its work just for a
    // well-formed number, so Enter in a half-typed one looks nothing up.
    connect(number, &KitTextField::submitted, check_, &Control::press);
    lookup_ = line({});
    confirm_ = checkRow(u"ebarimt-confirm"_s, {}, u"Татварын албанд бүртгэлтэй нэр. Тийм бол чагтална уу."_s,
                        [this](bool isOn) {
                            // The tick is kept with the check it belongs to, so a new check or
                            // another branch takes it away.
                            if (checked_) checked_->isConfirmed = isOn;
                            refresh();
                        });
    auto* help = noteText(
        u"Байгууллага 11 оронтой, хувь хүн 12-14 оронтой. Салбар өөрөө татвар төлөгч бол баримт "
        u"гаргахгүй: толгой байгууллагын ТТД."_s);
    auto* section = new InspectorSection(u"Баримт хэний нэр дээр гарах вэ: байгууллагын ТТД."_s);
    section->add(card({number, help, check_, confirm_, lookup_}));
    return section;
}

InspectorSection* BranchSetupPage::numbersPart() {
    KitTextField* number = field(u"ebarimt-branch-no"_s, u"Салбарын дугаар"_s, &BranchSetupForm::branchNo,
                                 {.mostDigits = 3, .keepsZeros = true});
    district_ = line(u"ebarimt-district-picked"_s);
    districtNote_ = noteText({});
    districtSearch_ = new SuggestSearchField(u"ebarimt-district"_s, u"Дүүрэг, хороо эсвэл кодоор хайх"_s);
    districtSearch_->setNoMatchText(u"Ийм дүүрэг, хороо жагсаалтад алга."_s);
    // Reads districts_ at each search, so a list that arrives after the page was built is found
    // without setting the source again.
    districtSearch_->setSource([this](const QString& text) {
        std::vector<Suggestion> found;
        for (const District& district : findDistricts(districts_.value_or(std::vector<District>()), text))
            found.push_back({.id = district.code, .title = districtName(district), .value = district.code});
        return found;
    });
    districtSearch_->whenSelected([this](const QString& code) {
        edits_.set(&BranchSetupForm::districtCode, code);
        // The picked district is shown by the line above the search, so the search is emptied for
        // the next one.
        districtSearch_->clear();
        refresh();
    });
    auto* section = new InspectorSection(u"Салбарын дугаар ба дүүргийн код."_s);
    section->add(card({number, noteText(u"3 оронтой, та өөрөө онооно: 001, 002 гэх мэт."_s),
                       settingsCaption(u"Дүүргийн код"_s), district_, districtSearch_, districtNote_}));
    return section;
}

InspectorSection* BranchSetupPage::placePart() {
    locate_ = wideButton(u"ebarimt-locate"_s, u"Миний байршил"_s, KitButtonTone::secondary);
    place_ = line(u"ebarimt-location-readout"_s);
    // It comes with the first digit of the fields below, which stay under the finger.
    QSizePolicy keepsPlace = place_->sizePolicy();
    keepsPlace.setRetainSizeWhenHidden(true);
    place_->setSizePolicy(keepsPlace);
    auto* map = wideButton(u"ebarimt-map"_s, u"Газрын зураг дээр заах"_s, KitButtonTone::secondary);
    map->whenPressed([this] { return openMap(); });
    auto* type = new KitButton(u"ebarimt-location-manual"_s, u"Гараар оруулах"_s, KitButtonTone::quiet);
    type->setCompact(true);
    // This is the person's wish alone; refreshPlace() also opens the fields when the coordinates
    // have a problem.
    type->whenPressed([this] {
        typesPlace_ = !typesPlace_;
        refresh();
    });
    constexpr NumberForm degrees{.isDecimal = true, .isSigned = true};
    KitTextField* latitude =
        field(u"ebarimt-latitude"_s, u"Өргөрөг"_s, &BranchSetupForm::Place::latitude, degrees);
    // Kept in a member because refreshPlace() shows the problem of both coordinates under this
    // field.
    longitude_ = field(u"ebarimt-longitude"_s, u"Уртраг"_s, &BranchSetupForm::Place::longitude, degrees);
    KitTextField* accuracy = field(u"ebarimt-accuracy"_s, u"Нарийвчлал (метр)"_s,
                                   &BranchSetupForm::Place::accuracy, {.isDecimal = true});
    auto* typed = column();
    typed->gap(12).add(new KitFieldRow({latitude, longitude_})).add(accuracy);
    typed->add(noteText(u"\"Миний байршил\" дарахад компьютер өөрөө бөглөнө."_s));
    typedPlace_ = holder(typed);
    auto* section = new InspectorSection(u"Баримт хэвлэгдэх байршил. Байршилгүй бол баримт гарахгүй."_s);
    section->add(
        card({place_, map, locate_, type, typedPlace_,
              noteText(u"Газрын зургаас цэгээ хуулж бичих, эсвэл \"Миний байршил\" дарна уу. Монгол Улсын "
                       u"нутагт байх ёстой."_s)}));
    return section;
}

// Empty means that the person may edit. refresh() takes both the locked fields and the reason
// beside the button from it.
QString BranchSetupPage::editRefusal() const {
    return permissionRefusal(host_, Permission::locationsWrite, true).value_or(QString());
}

void BranchSetupPage::followBranch() {
    const CurrentBranch& branch = *host_.answer(CurrentBranchQuery{});
    branch_->setText((branch.record ? branch.record->name + u" · "_s : QString()) +
                     u"Энэ салбарын баримтыг татварын системд бүртгэх мэдээлэл."_s);
    const bool isOther = branch.id != branchId_;
    if (isOther) {
        branchId_ = branch.id;
        // What was typed for one shop must not be saved for another. News about the same branch
        // leaves the edits and the check alone.
        edits_.clear();
        checked_.reset();
    }
    // Comes after branchId_ is set, since stored() reads by it. A branch that has its number needs
    // no guess.
    if (isOther && stored().merchantTin.isEmpty()) flows_.start(prefill(), u"guess the taxpayer number"_s);
}

BranchSetupForm BranchSetupPage::stored() const {
    return BranchSetupForm::of(host_.answer(MerchantSettingsQuery{{}, branchId_}));
}

/// As it would stand without this person: the branch's data, and the till's guesses for what it lacks.
BranchSetupForm BranchSetupPage::untouched() const {
    BranchSetupForm form = stored();
    // A guess fills a gap and doesn't replace what the branch has stored.
    if (form.branchNo.isEmpty()) form.branchNo = freeBranchNo(host_);
    if (form.merchantTin.isEmpty()) form.merchantTin = guessedTin_;
    return form;
}

// The service on this PC may already know whose receipts it files.
Task<> BranchSetupPage::prefill() {
    PosApiClient& service = host_.answer(FiscalServiceStatusQuery{}).service();
    PosApiInfo info;
    try {
        info = co_await service.info();
    } catch (const PosApiFailure&) {
        // Passed over in silence: the guess is a help, and the number can still be typed.
        co_return;
    }
    QStringList numbers;
    for (const PosApiMerchant& merchant : info.merchants) {
        // Several entries with one number count once: two of the same shop and one without a
        // number still leave a single candidate.
        if (!merchant.tin.isEmpty() && !numbers.contains(merchant.tin)) numbers << merchant.tin;
    }
    // The operator's number stands in when no merchant has one. It also makes sure that front()
    // below has something to give.
    if (numbers.isEmpty()) numbers << info.operatorTin;
    // Two candidates would be a toss-up, so nothing is filled in then. The last condition is read
    // after the wait and respects a number that was there by that time.
    if (numbers.size() > 1 || !isTaxpayerNumber(numbers.front()) || !edits_.value().merchantTin.isEmpty())
        co_return;
    guessedTin_ = numbers.front();
    // Must come before press(): refreshTaxpayer() gives the button its work there, and until then
    // it has that of the earlier number.
    refresh();
    check_->press();
}

Task<> BranchSetupPage::loadDistricts() {
    FiscalReferenceData& lists = host_.answer(FiscalReferenceDataQuery{});
    try {
        districts_ = co_await lists.districts();
    } catch (const ReferenceDataUnavailable&) {
    }
    // Set after success and failure alike. With districts_ still empty it tells a failed request
    // from one that is under way, and refresh() picks the note by it.
    hasAskedDistricts_ = true;
    refresh();
}

Task<> BranchSetupPage::checkTaxpayer() {
    // Copied before the wait, because the field can change meanwhile. The result is kept under
    // this number, and refreshTaxpayer() shows it just while the field holds the same one.
    const QString number = edits_.value().merchantTin;
    FiscalReferenceData& registers = host_.answer(FiscalReferenceDataQuery{});
    CheckedTaxpayer checked{number, {}, false};
    try {
        checked.result = co_await registers.lookupMerchant(number);
    } catch (const Failure&) {
        reportFailure(std::current_exception(), u"look the merchant up"_s);
    }
    // Replaced as a whole, with isConfirmed false, so the person has to confirm the name again
    // after each check.
    checked_ = checked;
    refresh();
}

Task<> BranchSetupPage::locate() {
    QString problem;
    // Kept for comparing after the wait, which can be long enough to type a place or pick one on
    // the map.
    const auto before = edits_.value().place;
    try {
        const MerchantLocation place = co_await locateThisPc();
        // Who has shown it meanwhile knows better than the PC.
        if (edits_.value().place != before) co_return;
        // All three go in as one edit, so the accuracy belongs to the coordinates beside it.
        edits_.set(&BranchSetupForm::place,
                   {place.latitude, place.longitude, QString::number(place.accuracyM)});
        refresh();
    } catch (const LocationLookupFailure& failure) {
        problem = failure.reason == LocationLookupFailure::denied
                      ? u"Windows байршил ашиглахыг хориглосон байна. Тохиргоо → Нууцлал → Байршил хэсгээс "
                        u"зөвшөөрнө үү, эсвэл цэгээ гараар бичнэ үү."_s
                      : u"Энэ компьютер байршлаа тодорхойлж чадсангүй. Цэгээ газрын зураг дээр заана уу."_s;
    }
    if (!problem.isEmpty()) showNotice(this, problem, {.isError = true});
}

// The window stores the place alone: what else was typed here stays as it is.
Task<> BranchSetupPage::openMap() {
    const bool isSaved = co_await findShopLocation(this, host_, branchId_);
    if (!isSaved) co_return;
    // Takes over the place just saved. One that was typed before the window opened would otherwise
    // stay in edits_ and go over it at the next save.
    edits_.set(&BranchSetupForm::place, edits_.present().place);
    refresh();
}

Task<> BranchSetupPage::save() {
    // Hands over the new settings together with those they replace, both read before anything is
    // written.
    host_.write(SaveBranchFiscalChange{{}, branchId_, edits_.value().settings(), stored().settings()});
    // Comes after the write: if that throws, what was typed is still there.
    edits_.clear();
    refresh();
    // Asked after the write, so the list tells what is still lacking with the new settings in
    // place.
    QStringList missing;
    for (const MissingPart& part : missingForSale(host_))
        missing << part.title;
    showNotice(this,
               u"И-баримт мэдээлэл хадгалагдлаа."_s +
                   (missing.isEmpty() ? QString() : u" Зарахад дутуу: "_s + missing.join(u", "_s) + u'.'));
    // The notice doesn't wait for this: the settings are already written here, and sending them
    // can take time.
    co_await host_.carryOut(PushNowCommand());
}

// Safe to repeat only as long as it shows state and changes none of edits_, checked_ or the stored
// settings. Whoever changes one of these calls it afterwards.
void BranchSetupPage::refresh() {
    const QString refusal = editRefusal();
    const bool mayEdit = refusal.isEmpty();
    const BranchSetupForm before = stored();
    const BranchSetupForm form = edits_.value();
    unsaved_.set(!edits_.isEmpty());
    for (const auto& [field, textIn] : fields_) {
        field->setText(textIn(form));
        field->setEnabled(mayEdit);
    }
    refreshTaxpayer(form.merchantTin, mayEdit);
    refreshPlace(form, mayEdit);

    QString name;
    for (const District& district : districts_.value_or(std::vector<District>())) {
        if (district.code == form.districtCode) name = districtName(district);
    }
    showText(district_, form.districtCode.isEmpty() ? u"Дүүрэг сонгоогүй байна."_s
                                                    : u"Сонгосон: "_s + form.districtCode + u" · "_s + name);
    // Without the list there is nothing to search, so the field stays locked until it has come.
    districtSearch_->setEnabled(mayEdit && districts_);
    districtNote_->setText(
        hasAskedDistricts_ && !districts_
            ? u"Дүүргийн жагсаалтыг серверээс авч чадсангүй. Интернэт холбогдсон үед дахин сонгоно уу."_s
            : u"Баримт хэвлэгдэх дүүрэг, хороо. Татварын албаны жагсаалтаас сонгоно."_s);

    // Someone without the right to edit sees that reason and not the faults of a form they can't
    // change.
    const QString problem =
        mayEdit ? branchSetupProblem(form, before, checked_).value_or(QString()) : refusal;
    // Two shops that file as one are told of it, whoever gave them the number.
    const QString taken = branchNoProblem(host_, branchId_, form).value_or(QString());
    // A clash of branch numbers stops the saving just when one of these two was changed. If 001
    // was stored and clashes, a new district can still be saved and the clash is merely shown;
    // changing to 002, also taken, can't be.
    const bool isNumbered = form.branchNo != before.branchNo || form.merchantTin != before.merchantTin;
    // A fault of the form goes before the clash, as there is one line for both.
    showText(reason_, problem.isEmpty() ? taken : problem);
    save_->setEnabled(problem.isEmpty() && (taken.isEmpty() || !isNumbered) && form != before);
}

void BranchSetupPage::refreshTaxpayer(const QString& number, bool mayEdit) {
    const bool canCheck = mayEdit && isTaxpayerNumber(number);
    // Set at each refresh, as it depends on the number and on the right to edit. An empty Work
    // leaves the button nothing to do.
    check_->whenPressed(canCheck ? Work([this] { return checkTaxpayer(); }) : Work());
    // An answer for another number is kept but not shown. Typing the checked number again brings
    // it back, along with its tick.
    const bool isKnown = checked_ && checked_->number == number;
    const bool isFound = isKnown && checked_->result.status == TaxpayerLookupStatus::found;
    setShown(confirm_, isFound);
    if (isFound) {
        RowContent content = confirm_->content();
        content.title = u"Энэ таны байгууллага мөн үү? "_s + checked_->result.name;
        confirm_->setContent(content);
        confirm_->setOn(checked_->isConfirmed);
        confirm_->setEnabled(mayEdit);
    }
    // The name to confirm and this line exclude each other: a found taxpayer gets the tick row,
    // another outcome gets its text here, and an unchecked number gets an empty answer.
    const RegisterAnswer answer =
        isKnown && !isFound ? registerAnswer(checked_->result.status) : RegisterAnswer();
    lookup_->setObjectName(answer.key);
    showText(lookup_, answer.text);
}

void BranchSetupPage::refreshPlace(const BranchSetupForm& form, bool mayEdit) {
    const auto problem = coordinateProblem(form);
    locate_->whenPressed(mayEdit ? Work([this] { return locate(); }) : Work());
    QString shown;
    if (const auto& [latitude, longitude, accuracy] = form.place;
        !latitude.isEmpty() || !longitude.isEmpty()) {
        // One coordinate is enough to show the line. With 47.9, 106.9 and an accuracy of 35 it
        // reads "47.9, 106.9 · ±35 м".
        shown = latitude + u", "_s + longitude;
        if (!accuracy.isEmpty()) shown += u" · ±"_s + accuracy + u" м"_s;
        if (accuracy.toLongLong() > roughAccuracy) shown += u" · Ойролцоо: газрын зураг дээр шалгана уу"_s;
    }
    showText(place_, shown);
    // A problem opens the fields even if the person closed them, since the error stands under one
    // of them and would be hidden.
    setShown(typedPlace_, typesPlace_ || problem);
    longitude_->setError(problem.value_or(QString()));
}

}  // namespace zeq
