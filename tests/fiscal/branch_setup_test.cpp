/*
 * Checks the form that ties a branch to its taxpayer number, district and place, and the search
 * for a district. The first test runs through changed forms and looks for a piece of the message
 * that blocks saving; the second filters a short list of districts.
 */
#include "app/fiscal/branch_setup.h"

#include <gtest/gtest.h>

#include "app/core/literals.h"

namespace zeq {
namespace {

TEST(BranchSetup, SaysWhatKeepsItFromBeingSaved) {
    using enum TaxpayerLookupStatus;
    // What is saved already. It passes without a lookup, and the cases below differ from it in one
    // respect each.
    const BranchSetupForm stored{
        u"37900846788"_s, u"001"_s, u"2501"_s, {u"47.918900"_s, u"106.917600"_s, u"35"_s}};
    const auto with = [&](QString BranchSetupForm::*member, const QString& text) {
        BranchSetupForm form = stored;
        form.*member = text;
        return form;
    };
    const auto at = [&](const BranchSetupForm::Place& place) {
        BranchSetupForm form = stored;
        form.place = place;
        return form;
    };
    const QString other = u"22100345671"_s;
    // A changed taxpayer number has to be looked up before it can be saved.
    const BranchSetupForm renamed = with(&BranchSetupForm::merchantTin, other);
    // An empty text in says means that the form may be saved. A lookup counts only for the number
    // it was made for, and a name that was found must also be confirmed by the last flag. If the
    // lookup service is unavailable, saving is not held up.
    struct {
        BranchSetupForm form;
        std::optional<CheckedTaxpayer> checked;
        QString says;
    } const cases[] = {
        {stored, {}, {}},
        {with(&BranchSetupForm::branchNo, u"002"_s), {}, {}},
        {with(&BranchSetupForm::merchantTin, {}), {}, {}},
        {with(&BranchSetupForm::merchantTin, u"1234567890"_s), {}, u"ТТД 11-14"_s},
        {with(&BranchSetupForm::branchNo, u"12"_s), {}, u"Салбарын дугаар 3"_s},
        {with(&BranchSetupForm::districtCode, u"25"_s), {}, u"Дүүргийн код 4"_s},
        {at({u"47.9"_s, {}, {}}), {}, u"аравтын бутархайгаар"_s},
        {at({u"106.9"_s, u"106.9"_s, {}}), {}, u"Монгол Улсаас гадна"_s},
        {at({u"47.9"_s, u"106.9"_s, u"12.5"_s}), {}, u"Нарийвчлал 0 ба"_s},
        {at({u"47.9"_s, u"106.9"_s, {}}), {}, {}},
        {renamed, {}, u"\"Шалгах\" дарна уу"_s},
        {renamed, CheckedTaxpayer{stored.merchantTin, {found, u"Алтан"_s}, true}, u"\"Шалгах\" дарна уу"_s},
        {renamed, CheckedTaxpayer{other, {notFound, {}}}, u"олдсонгүй"_s},
        {renamed, CheckedTaxpayer{other, {placeholder, {}}}, u"орлуулах дугаар"_s},
        {renamed, CheckedTaxpayer{other, {found, u"Хөх"_s}}, u"чагтална уу"_s},
        {renamed, CheckedTaxpayer{other, {found, u"Хөх"_s}, true}, {}},
        {renamed, CheckedTaxpayer{other, {unavailable, {}}}, {}},
    };
    for (const auto& [form, checked, says] : cases) {
        const QString problem = branchSetupProblem(form, stored, checked).value_or(QString());
        // Compared separately, because any message contains the empty text and the next check
        // alone would let an unexpected problem pass.
        EXPECT_EQ(problem.isEmpty(), says.isEmpty()) << problem.toStdString();
        EXPECT_TRUE(problem.contains(says)) << says.toStdString() << " / " << problem.toStdString();
    }
    // Turning the form into settings and back must lose nothing.
    EXPECT_EQ(BranchSetupForm::of(stored.settings()), stored);
}

TEST(BranchSetup, FindsADistrictByEveryWord) {
    const std::vector<District> all{{u"2501"_s, u"Баянзүрх"_s, u"1-р хороо"_s},
                                    {u"2502"_s, u"Баянзүрх"_s, u"2-р хороо"_s},
                                    {u"2401"_s, u"Сүхбаатар"_s, u"1-р хороо"_s}};
    // Two districts match the first word and two the second, but just one matches both. Case and
    // the double space make no difference.
    EXPECT_EQ(findDistricts(all, u"баянзүрх  1-р"_s), std::vector{all[0]});
    EXPECT_EQ(findDistricts(all, u"24"_s), std::vector{all[2]});
    // A search without words finds nothing, not the whole list.
    EXPECT_TRUE(findDistricts(all, u" "_s).empty());
}

}  // namespace
}  // namespace zeq
