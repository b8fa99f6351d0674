/*
 * Checks, stores and fills in what a branch needs for its e-receipts: taxpayer number, branch
 * number, district and place. Stored settings become a form of plain texts, which is checked
 * against the stored form, the last register lookup and the other branches; a check returns the
 * text to show, or nothing when the input passes. saveBranchFiscal puts only the changed fields
 * into the branch's row and sends the whole fiscal part of it. fillBranchLocation needs nobody to
 * type: it asks Windows for the position and writes it as the same kind of change.
 */
#include "app/fiscal/branch_setup.h"

#include "app/admin/branch.h"
#include "app/core/data_folder.h"
#include "app/core/device_settings.h"
#include "app/core/machine_facts.h"
#include "app/core/search_words.h"
#include "app/core/text.h"
#include "app/database/rows/bookings.h"
#include "app/fiscal/filing_checks.h"
#include "app/server/server_records.h"
#include "app/server/staff_access.h"

namespace zeq {

namespace {

// None of these patterns is anchored, so they have to go through matchesWhole: a plain search
// would also find three digits inside a longer text.
const QRegularExpression taxpayerForm(u"[0-9]{11,14}"_s);
const QRegularExpression branchForm(u"[0-9]{3}"_s);
const QRegularExpression districtForm(u"[0-9]{4}"_s);
const QRegularExpression metresForm(u"[0-9]{1,9}"_s);

// An empty field counts as not given rather than wrong, so a form can be saved half filled.
bool isGivenWrong(const QRegularExpression& form, const QString& text) {
    return !text.isEmpty() && !matchesWhole(form, text);
}

// A lookup counts only for the very number it was made for. Typing another number afterwards makes
// it stale, and the person is asked to check again.
std::optional<QString> taxpayerProblem(const QString& number, const std::optional<CheckedTaxpayer>& checked) {
    if (!checked || checked->number != number) return u"Хадгалахаас өмнө ТТД-ээ \"Шалгах\" дарна уу."_s;
    const TaxpayerLookupStatus status = checked->result.status;
    // A register that can't be reached doesn't stop the owner, but one that answers does: a number
    // it doesn't know or a placeholder is refused even when confirmed, and a found one needs the
    // confirmation.
    const bool mayBeSaved = status == TaxpayerLookupStatus::unavailable ||
                            (status == TaxpayerLookupStatus::found && checked->isConfirmed);
    // For a number that was found but not confirmed, this text is the request to tick the name.
    return mayBeSaved ? std::nullopt : std::optional(registerAnswer(status).text);
}

// It prints one line: "denied", "unknown", or the place with the accuracy in metres.
const QString locationScript = QStringLiteral(R"(
Add-Type -AssemblyName System.Device
$watcher = New-Object System.Device.Location.GeoCoordinateWatcher([System.Device.Location.GeoPositionAccuracy]::High)
$watcher.Start()
$end = (Get-Date).AddSeconds(20)
while ((Get-Date) -lt $end -and $watcher.Permission -ne 'Denied' -and
       -not ($watcher.Status -eq 'Ready' -and -not $watcher.Position.Location.IsUnknown)) { Start-Sleep -Milliseconds 250 }
$place = $watcher.Position.Location
if ($watcher.Permission -eq 'Denied') { 'denied' }
elseif ($place.IsUnknown) { 'unknown' }
else { [string]::Format([Globalization.CultureInfo]::InvariantCulture, '{0:F6};{1:F6};{2:F0}',
                        $place.Latitude, $place.Longitude, $place.HorizontalAccuracy) }
$watcher.Stop()
)");

}  // namespace

const RegisterAnswer& registerAnswer(TaxpayerLookupStatus status) {
    // Built at the first call and kept until the program ends, so the returned references stay
    // valid.
    static const std::map<TaxpayerLookupStatus, RegisterAnswer> answers{
        {TaxpayerLookupStatus::found, {{}, u"Татварын албаны нэр таны байгууллага мөн бол чагтална уу."_s}},
        {TaxpayerLookupStatus::notFound,
         {u"ebarimt-not-found"_s,
          u"Энэ ТТД-тэй татвар төлөгч татварын албанд олдсонгүй. ТТД-ээ шалгана уу."_s}},
        {TaxpayerLookupStatus::placeholder,
         {u"ebarimt-placeholder"_s,
          u"Энэ нь эцсийн хэрэглэгчийн орлуулах дугаар, байгууллагын ТТД биш. Өөрийн ТТД-г бичнэ үү."_s}},
        {TaxpayerLookupStatus::unavailable,
         {u"ebarimt-lookup-unavailable"_s,
          u"Татварын албаны лавлагаа одоо ажиллахгүй байна, нэрийг шалгаж чадсангүй. ТТД-ээ гэрчилгээнээсээ шалгаад хадгалж болно."_s}}};
    // Throws for a status without an entry, so a new status needs one above.
    return answers.at(status);
}

// Without a location the three place texts stay empty, which settings() turns back into no
// location.
BranchSetupForm BranchSetupForm::of(const MerchantFiscalSettings& settings) {
    BranchSetupForm form{settings.merchantTin, settings.branchNo, settings.districtCode, {}};
    if (const auto& known = settings.location)
        form.place = {known->latitude, known->longitude, QString::number(known->accuracyM)};
    return form;
}

MerchantFiscalSettings BranchSetupForm::settings() const {
    MerchantFiscalSettings settings;
    settings.merchantTin = merchantTin;
    settings.branchNo = branchNo;
    settings.districtCode = districtCode;
    // One coordinate is enough to make a location, so that coordinateProblem sees a half-typed
    // place and refuses it instead of its being dropped. An accuracy that is empty or no number
    // becomes 0.
    if (!place.latitude.isEmpty() || !place.longitude.isEmpty())
        settings.location = MerchantLocation{place.latitude, place.longitude, place.accuracy.toLongLong()};
    return settings;
}

// Unlike the check in branchSetupProblem, an empty text fails here.
bool isTaxpayerNumber(const QString& text) {
    return matchesWhole(taxpayerForm, text);
}

std::optional<QString> coordinateProblem(const BranchSetupForm& form) {
    const auto location = form.settings().location;
    if (!location) return {};
    if (!isCoordinate(form.place.latitude) || !isCoordinate(form.place.longitude))
        return u"Өргөрөг, уртрагийг аравтын бутархайгаар, 6 хүртэл оронтой бичнэ үү."_s;
    // Comes after the check of the form, so both texts are decimals here. Swapped coordinates end
    // up here: 47.9 and 106.9 lie in Mongolia, 106.9 and 47.9 don't.
    if (!isLocationInMongolia(*location))
        return u"Энэ цэг Монгол Улсаас гадна байна. Өргөрөг, уртраг солигдсон эсэхийг шалгана уу."_s;
    // An empty accuracy passes and is stored as 0; "-5" and "12.5" are refused.
    if (isGivenWrong(metresForm, form.place.accuracy)) return u"Нарийвчлал 0 ба түүнээс их метр."_s;
    return {};
}

std::optional<QString> branchSetupProblem(const BranchSetupForm& form, const BranchSetupForm& stored,
                                          const std::optional<CheckedTaxpayer>& checked) {
    // An untouched form passes before any check, even if what is stored would fail one of them.
    if (form == stored) return {};
    if (isGivenWrong(taxpayerForm, form.merchantTin)) return u"ТТД 11-14 оронтой тоо."_s;
    if (isGivenWrong(branchForm, form.branchNo)) return u"Салбарын дугаар 3 оронтой тоо."_s;
    if (isGivenWrong(districtForm, form.districtCode)) return u"Дүүргийн код 4 оронтой тоо."_s;
    if (const auto problem = coordinateProblem(form)) return problem;
    // Only a new taxpayer number needs a lookup. Changing just the district, or clearing the
    // number, goes through without one.
    if (form.merchantTin.isEmpty() || form.merchantTin == stored.merchantTin) return {};
    return taxpayerProblem(form.merchantTin, checked);
}

// Works on a copy of the list, so erasing leaves the host's answer as it is. freeBranchNo passes
// an empty id to leave no branch out.
static std::vector<Branch> otherBranches(const Host& host, const QString& branchId) {
    std::vector<Branch> branches = *host.answer(BranchListQuery{});
    std::erase_if(branches, [&](const Branch& branch) { return branch.id == branchId; });
    return branches;
}

// Counts the numbers of inactive branches and of other taxpayers as taken too, which is stricter
// than branchNoProblem. With 001 and 003 taken it gives 002.
QString freeBranchNo(const Host& host) {
    QStringList taken;
    for (const Branch& branch : otherBranches(host, {}))
        taken << host.answer(MerchantSettingsQuery{{}, branch.id}).branchNo;
    int number = 1;
    // Reads the counter anew at each call and pads it with zeros to three digits: 7 becomes "007".
    const auto text = [&] { return u"%1"_s.arg(number, 3, 10, QChar(u'0')); };
    while (taken.contains(text()))
        ++number;
    return text();
}

// Two branches may share 001 when each names a different taxpayer. If either names none, the same
// number is a clash, but only with a branch that is active.
std::optional<QString> branchNoProblem(const Host& host, const QString& branchId,
                                       const BranchSetupForm& form) {
    if (form.branchNo.isEmpty()) return {};
    for (const Branch& branch : otherBranches(host, branchId)) {
        const MerchantFiscalSettings other = host.answer(MerchantSettingsQuery{{}, branch.id});
        // One without a taxpayer of its own files for that of the business.
        const bool isSameTaxpayer = other.merchantTin == form.merchantTin || other.merchantTin.isEmpty() ||
                                    form.merchantTin.isEmpty();
        if (branch.active && isSameTaxpayer && other.branchNo == form.branchNo)
            return u"%1 дугаар «%2» салбарынх. Өөр дугаар өгнө үү."_s.arg(form.branchNo, branch.name);
    }
    return {};
}

std::vector<District> findDistricts(const std::vector<District>& districts, const QString& text) {
    constexpr size_t most = 30;
    std::vector<District> found;
    const SearchWords words(text);
    // A text without words finds nothing rather than the whole list.
    if (words.isEmpty()) return found;
    for (const District& district : districts) {
        // Code and both names are joined into one text, so one word may fit the code and another a
        // name.
        if (!words.fit(district.code + u' ' + district.branch + u' ' + district.subBranch)) continue;
        found.push_back(district);
        if (found.size() == most) break;
    }
    return found;
}

QString districtName(const District& district) {
    return district.branch + u", "_s + district.subBranch;
}

// The latitude alone decides whether there is a place, so the three location columns have to be
// set and cleared together, as saveBranchFiscal does.
static Json fiscalBody(const MirrorBranchRow& row) {
    Json place;
    if (row.locationLatitude) {
        place["latitude"] = *row.locationLatitude;
        place["longitude"] = row.locationLongitude;
        place["accuracy_m"] = row.locationAccuracyM;
    }
    return {{"merchant_tin", row.fiscalMerchantTin.value_or(QString())},
            {"branch_no", row.fiscalBranchNo.value_or(QString())},
            {"district_code", row.fiscalDistrictCode.value_or(QString())},
            {"location", place}};
}

static ServerRecords<MirrorBranchRow> branchRecords(Database& database, const ModuleApiClient& branches) {
    return {database, branches, u"branch"_s, u"/locations/branches"_s};
}

void tellBranchFiscal(Database& database, const ModuleApiClient& branches) {
    branchRecords(database, branches).tellPart(u"/fiscal"_s, fiscalBody);
}

void saveBranchFiscal(Database& database, const ModuleApiClient& branches,
                      const SaveBranchFiscalChange& change) {
    const auto records = branchRecords(database, branches);
    const MerchantFiscalSettings& settings = change.settings;
    auto edit = records.edit(change.branchId);
    const MerchantFiscalSettings& seen = change.seen;
    // Each field is compared with what the person saw, not with the row: a value that somebody
    // else stored meanwhile survives unless this person changed that field as well.
    if (settings.merchantTin != seen.merchantTin)
        edit.row.fiscalMerchantTin = textOrNone(settings.merchantTin);
    if (settings.branchNo != seen.branchNo) edit.row.fiscalBranchNo = textOrNone(settings.branchNo);
    if (settings.districtCode != seen.districtCode)
        edit.row.fiscalDistrictCode = textOrNone(settings.districtCode);
    if (settings.location != seen.location) {
        const auto& place = settings.location;
        edit.row.locationLatitude = place ? std::optional(place->latitude) : std::nullopt;
        edit.row.locationLongitude = place ? std::optional(place->longitude) : std::nullopt;
        edit.row.locationAccuracyM = place ? std::optional(place->accuracyM) : std::nullopt;
    }
    // The body is made from the row after the edits, so it also carries the fields that didn't
    // change.
    records.savePart(edit, u"/fiscal"_s, fiscalBody(edit.row));
}

Task<MerchantLocation> locateThisPc() {
    const QStringList arguments{u"-NoProfile"_s, u"-NonInteractive"_s, u"-Command"_s, locationScript};
    // The script itself waits up to 20 seconds for a position; the longer limit leaves time for
    // PowerShell to start.
    const QString output = co_await commandOutput(u"powershell"_s, arguments, 40s);
    co_return parseLocationLookupOutput(output);
}

Task<> fillBranchLocation(const Host& host) {
    // The id is copied before the first wait, so the place goes to the branch that was current at
    // the start.
    const QString branch = host.answer(CurrentBranchQuery{})->id;
    // Asks the host anew at each call, as it is needed both before and after the lookup.
    const auto isMissing = [&] { return !host.answer(MerchantSettingsQuery{{}, branch}).location; };
    if (branch.isEmpty() || permissionRefusal(host, Permission::locationsWrite, true) || !isMissing())
        co_return;
    // A preview stands in no shop.
    if (isInMemory(host.answer(DeviceSettingsQuery{}).folder())) co_return;
    // An owner may prepare the next shop's PC at home.
    if (!co_await standsInItsBranch(host)) co_return;
    MerchantLocation place;
    // A failed lookup ends quietly and leaves the branch without a place.
    try {
        place = co_await locateThisPc();
    } catch (const LocationLookupFailure&) {
        co_return;
    }
    // Somebody may have shown it on the map meanwhile.
    if (place.accuracyM > roughAccuracy || !isLocationInMongolia(place) || !isMissing()) co_return;
    // The other fields stay empty, and so does `seen`, so saveBranchFiscal finds only the location
    // changed and leaves taxpayer, number and district alone.
    MerchantFiscalSettings settings;
    settings.location = place;
    host.write(SaveBranchFiscalChange{{}, branch, settings});
}

}  // namespace zeq
