/*
 * Turns the server's JSON answers into districts, classifications and taxpayer names, leaving out
 * entries that lack a field. The two list calls throw ReferenceDataUnavailable when the request
 * fails, while the two lookups report trouble as a status, so a caller of a list has to catch and
 * a caller of a lookup has to read the result. Both lookups turn placeholder numbers away before
 * asking. The merchant lookup asks with the owner's authority and falls back to the till's lookup
 * when there is none.
 */
#include "app/fiscal/reference_data.h"

#include "app/catalog/classification.h"
#include "app/core/literals.h"
#include "app/fiscal/fiscal_issue.h"

namespace zeq {

namespace {

using Status = TaxpayerLookupStatus;

// A number that looked ordinary can still turn out to be a placeholder by its registered name, so
// the check runs again once the name is known. The name is dropped then, which keeps it empty
// unless found.
TaxpayerLookupResult named(const QString& number, const QString& name) {
    return isPlaceholderTaxpayer(number, name) ? TaxpayerLookupResult{Status::placeholder, {}}
                                               : TaxpayerLookupResult{Status::found, name};
}

std::vector<Fields> listIn(const Json& answer, const char* key) {
    return Fields(answer, {}, Fields::lenient).optionalObjects(key);
}

}  // namespace

ReferenceDataUnavailable::ReferenceDataUnavailable()
    : Failure(FailureKind::service, u"ask for the tax authority's data"_s, {}) {}

// Either one is enough. The name is compared with outer spaces cut, inner runs of spaces made one
// and letters in upper case, so case and spacing make no difference. The lookups pass an empty
// name to test the number alone.
bool isPlaceholderTaxpayer(const QString& number, const QString& name) {
    return isPlaceholderTaxpayerNumber(number) || name.simplified().toUpper() == u"ЭЦСИЙН ХЭРЭГЛЭГЧ";
}

Task<std::vector<District>> FiscalReferenceData::districts() {
    if (districts_) co_return *districts_;
    Json answer;
    try {
        answer = co_await api_.get(u"/v1/ebarimt-terminal/districts"_s);
    } catch (const ApiFailure&) {
        throw ReferenceDataUnavailable();
    }
    std::vector<District> list;
    for (const Fields& entry : listIn(answer, "districts")) {
        const auto code = entry.optionalText("code"), branch = entry.optionalText("branch"),
                   subBranch = entry.optionalText("sub_branch");
        if (code && branch && subBranch) list.push_back({*code, *branch, *subBranch});
    }
    // Reached only after an answer: a failed request leaves this unset, so the next call asks
    // again.
    districts_ = list;
    co_return list;
}

Task<std::vector<Classification>> FiscalReferenceData::searchClassifications(QString query) {
    ApiQuery parameters;
    parameters.emplace_back(u"q"_s, query);
    parameters.emplace_back(u"limit"_s, u"20"_s);
    Json answer;
    try {
        answer = co_await api_.get(u"/v1/ebarimt/classifications"_s, ApiActor::owner, parameters);
    } catch (const Failure&) {
        // Catches each kind of Failure, wider than districts(), because this request also needs
        // the owner's authority.
        throw ReferenceDataUnavailable();
    }
    std::vector<Classification> list;
    for (const Fields& entry : listIn(answer, "classifications")) {
        const auto code = entry.optionalText("code"), name = entry.optionalText("name");
        // Entries with a malformed code are left out, so fewer than the 20 asked for may come
        // back.
        if (code && name && isClassificationCode(*code)) list.push_back({*code, *name});
    }
    co_return list;
}

Task<TaxpayerLookupResult> FiscalReferenceData::lookupMerchant(QString taxpayerNumber) {
    if (isPlaceholderTaxpayer(taxpayerNumber, {})) co_return TaxpayerLookupResult{Status::placeholder, {}};
    Json question, answer;
    question["merchant_tin"] = taxpayerNumber;
    // A coroutine can't co_await inside a catch block, so the handler only notes the case and the
    // fallback runs after it.
    bool isOwner = true;
    try {
        answer = co_await api_.post(u"/v1/fiscal/merchant-lookups"_s, question, ApiActor::owner);
    } catch (const ApiFailure& failure) {
        // Only a refusal of the number's form reaches the caller as an exception. Other API
        // failures become the default result, which is unavailable.
        if (failure.kind == ApiFailureKind::validation) throw;
        co_return TaxpayerLookupResult{};
    } catch (const OwnerAuthorityRequired&) {
        isOwner = false;
    } catch (const StaffSignInExpired&) {
        co_return TaxpayerLookupResult{};
    }
    // Who signed in by PIN asks as the till.
    if (!isOwner) co_return co_await lookupTaxpayer(taxpayerNumber);
    const auto lookup = Fields(answer, {}, Fields::lenient).optionalObject("lookup");
    if (!lookup) co_return TaxpayerLookupResult{};
    const QString name = lookup->optionalText("name").value_or(QString());
    if (lookup->optionalFlag("found") == true && !name.isEmpty()) co_return named(taxpayerNumber, name);
    // An answer without a reason, or one that says found but gives no name, ends as notFound.
    const bool isPlaceholder = lookup->optionalText("reason") == u"placeholder"_s;
    co_return TaxpayerLookupResult{isPlaceholder ? Status::placeholder : Status::notFound, {}};
}

Task<TaxpayerLookupResult> FiscalReferenceData::lookupTaxpayer(QString registrationNumber) {
    if (isPlaceholderTaxpayer(registrationNumber, {}))
        co_return TaxpayerLookupResult{Status::placeholder, {}};
    Json question, answer;
    question["registration_number"] = registrationNumber;
    try {
        answer = co_await api_.post(u"/v1/fiscal-terminal/taxpayer-lookups"_s, question);
    } catch (const ApiFailure&) {
        co_return TaxpayerLookupResult{};
    }
    const auto lookup = Fields(answer, {}, Fields::lenient).optionalObject("lookup");
    if (!lookup) co_return TaxpayerLookupResult{};
    const QString name = lookup->optionalText("name").value_or(QString());
    const auto status = lookup->optionalText("status");
    if (status == u"verified"_s && !name.isEmpty()) co_return named(registrationNumber, name);
    // Only "failed" means that there is no such taxpayer. Another status, or "verified" without a
    // name, says nothing certain and counts as unavailable.
    co_return TaxpayerLookupResult{status == u"failed"_s ? Status::notFound : Status::unavailable, {}};
}

}  // namespace zeq
