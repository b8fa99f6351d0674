/*
 * Parses and writes JSON without throwing on bad text, and reads typed members of objects through
 * Fields. Each typed reader fetches a member, converts it with a small function that answers none
 * on a mismatch, and lets the mode decide: strict throws with the path of the member, lenient
 * treats it as absent. The plain readers add to the optional ones that a value must be there.
 * Child Fields carry the path and the mode on.
 */
#include "app/core/json.h"

#include <cmath>

#include "app/core/text.h"

namespace zeq {

namespace {

// Stands in for absent members, so that member can return a reference.
const Json null;

std::optional<QString> textOf(const Json& value) {
    if (!value.is_string()) return {};
    return QString::fromStdString(value.get_ref<const std::string&>());
}

// Some writers put 5.0 for 5.
std::optional<qint64> integerOf(const Json& value) {
    // This must come first: unsigned numbers count as integers too, and one above the limit would
    // turn negative in the conversion.
    if (value.is_number_unsigned() && value.get<quint64>() > quint64(std::numeric_limits<qint64>::max()))
        return {};
    if (value.is_number_integer()) return value.get<qint64>();
    if (!value.is_number_float()) return {};
    const double number = value.get<double>();
    // Below 9e15 a double holds whole numbers exactly. 5.0 gives 5 and 5.5 none; infinity fails
    // the first test, and NaN the second, as it differs from itself.
    if (std::abs(number) >= 9e15 || number != std::trunc(number)) return {};
    return qint64(number);
}

std::optional<bool> flagOf(const Json& value) {
    return value.is_boolean() ? std::optional(value.get<bool>()) : std::nullopt;
}

/// Copying and writing a value take a call for each level: some thousands would end the program.
bool isTooDeep(const QByteArray& text) {
    constexpr int mostLevels = 200;
    int level = 0;
    // Brackets inside a text open no level.
    bool isInText = false;
    for (auto at = text.begin(); at < text.end() && level <= mostLevels; ++at) {
        if (*at == '"') isInText = !isInText;
        if (isInText) {
            // Steps over the escaped character, or an escaped quote would seem to end the text.
            at += *at == '\\';
        } else {
            level += (*at == '{' || *at == '[') - (*at == '}' || *at == ']');
        }
    }
    // 200 levels pass; the walk breaks off at 201.
    return level > mostLevels;
}

// Makes a reader of JSON values from a parser of texts. A value that isn't text counts as
// unreadable, like a text that the parser refuses.
template <class T>
auto throughText(std::optional<T> (*parse)(const QString&)) {
    return [parse](const Json& value) -> std::optional<T> {
        const auto text = textOf(value);
        return text ? parse(*text) : std::nullopt;
    };
}

}  // namespace

std::optional<Json> parseJson(const QByteArray& text) {
    if (isTooDeep(text)) return {};
    // With exceptions switched off, bad text comes back as a discarded value. The text "null" is
    // good JSON and gives a null value, not none.
    Json json = Json::parse(text.begin(), text.end(), nullptr, false);
    return json.is_discarded() ? std::nullopt : std::optional(std::move(json));
}

QByteArray jsonBytes(const Json& value, bool pretty) {
    // Broken UTF-8 is replaced, where the default would throw. Letters outside ASCII are written
    // as they are, not escaped.
    return QByteArray::fromStdString(value.dump(pretty ? 2 : -1, ' ', false, Json::error_handler_t::replace));
}

QString jsonText(const Json& value) {
    return QString::fromUtf8(jsonBytes(value));
}

// No text, damaged text and a stored "null" all come back as null.
Json storedJson(const std::optional<QString>& text) {
    return text ? parseJson(text->toUtf8()).value_or(Json()) : Json();
}

QStringList decodeIdList(const QString& text) {
    QStringList ids;
    // By far the most common text: no need to parse it for each of a long list of rows.
    if (text == u"[]") return ids;
    const Json list = storedJson(text);
    if (!list.is_array()) return ids;
    for (const Json& entry : list) {
        // Entries that aren't text are dropped, and the others keep their order.
        if (auto id = textOf(entry)) ids.push_back(std::move(*id));
    }
    return ids;
}

Json moneyJson(Tugriks amount) {
    return Json{{"amount", amount.value}, {"currency", "MNT"}, {"exponent", 0}};
}

// The exponent counts the decimals: 15 tugriks are 15 with exponent 0, or 1500 with exponent 2,
// and moneyFrom reads both as the same sum.
Json moneyJson(Hundredths amount) {
    return Json{{"amount", amount.value}, {"currency", "MNT"}, {"exponent", 2}};
}

std::optional<Hundredths> moneyFrom(const Json& money) {
    if (!money.is_object()) return {};
    const auto amount = money.find("amount"), exponent = money.find("exponent");
    if (amount == money.end() || !amount->is_number_integer()) return {};
    // An absent or null exponent means whole tugriks.
    if (exponent == money.end() || exponent->is_null()) return moneyFrom(amount->get<qint64>(), 0);
    if (!exponent->is_number_integer()) return {};
    return moneyFrom(amount->get<qint64>(), exponent->get<qint64>());
}

// Only exponents 0 and 2 are known; others give none rather than a guess.
std::optional<Hundredths> moneyFrom(qint64 amount, qint64 exponent) {
    if (exponent == 2) return Hundredths(amount);
    const auto value = exponent == 0 ? multiplyDivide(amount, 100, 1) : std::nullopt;
    return value ? std::optional(Hundredths(*value)) : std::nullopt;
}

Tugriks wholeTugriks(std::optional<Hundredths> money) {
    // Cuts toward zero: 1999 gives 19 and -1999 gives -19. None becomes 0.
    return Tugriks(money.value_or(Hundredths()).value / 100);
}

FeedFormatException::FeedFormatException(QString path)
    : Failure(FailureKind::format, {}, u"FeedFormatException("_s + path + u')'), path_(std::move(path)) {}

// Only a pointer to the object is kept: the caller's JSON must outlive these Fields and the
// children made from them. In lenient mode anything else than an object reads as an empty one,
// which is static so that the pointer stays good.
Fields::Fields(const Json& object, QString path, Mode mode)
    : object_(&object), path_(std::move(path)), mode_(mode) {
    static const Json nothing = Json::object();
    if (object.is_object()) return;
    if (mode_ == strict) throw FeedFormatException(path_);
    object_ = &nothing;
}

// Makes an absent member and one that is null look the same to the readers.
const Json& Fields::member(const char* key) const {
    const auto found = object_->find(key);
    return found == object_->end() ? null : *found;
}

// The path leads to the member from the outermost object, such as "order.lines[2].price".
void Fields::refuse(const char* key) const {
    throw FeedFormatException(path_.isEmpty() ? QString::fromUtf8(key)
                                              : path_ + u'.' + QString::fromUtf8(key));
}

// Absent or null is none in both modes. Only a value that is there but doesn't convert separates
// them: strict throws, lenient gives none.
template <class T, class Read>
std::optional<T> Fields::read(const char* key, Read read) const {
    const Json& value = member(key);
    if (value.is_null()) return {};
    std::optional<T> result = read(value);
    if (!result && mode_ == strict) refuse(key);
    return result;
}

template <class T>
T Fields::required(const char* key, std::optional<T> value) const {
    // Throws in lenient mode as well, where a value of the wrong type has already become none.
    if (!value) refuse(key);
    return std::move(*value);
}

std::optional<QString> Fields::optionalText(const char* key) const {
    return read<QString>(key, textOf);
}
std::optional<qint64> Fields::optionalInteger(const char* key) const {
    return read<qint64>(key, integerOf);
}
std::optional<bool> Fields::optionalFlag(const char* key) const {
    return read<bool>(key, flagOf);
}
std::optional<Instant> Fields::optionalTime(const char* key) const {
    return read<Instant>(key, throughText(parseIso));
}
std::optional<QDate> Fields::optionalDay(const char* key) const {
    return read<QDate>(key, throughText(parseDay));
}
std::optional<Millionths> Fields::optionalQuantity(const char* key) const {
    return read<Millionths>(key, throughText(parseDecimalMillionths));
}

QString Fields::text(const char* key) const {
    return required(key, optionalText(key));
}
qint64 Fields::integer(const char* key) const {
    return required(key, optionalInteger(key));
}
bool Fields::flag(const char* key) const {
    return required(key, optionalFlag(key));
}
Instant Fields::time(const char* key) const {
    return required(key, optionalTime(key));
}
QDate Fields::day(const char* key) const {
    return required(key, optionalDay(key));
}
Millionths Fields::quantity(const char* key) const {
    return required(key, optionalQuantity(key));
}

std::optional<Fields> Fields::optionalObject(const char* key) const {
    const Json& value = member(key);
    // In strict mode a value that isn't an object goes on to the constructor, which throws with
    // the member's full path.
    if (value.is_null() || (mode_ == lenient && !value.is_object())) return {};
    return Fields(value, path_.isEmpty() ? QString::fromUtf8(key) : path_ + u'.' + QString::fromUtf8(key),
                  mode_);
}

Fields Fields::object(const char* key) const {
    return required(key, optionalObject(key));
}

// Absent or null gives an empty list, even in strict mode.
std::vector<Fields> Fields::optionalObjects(const char* key) const {
    const Json& list = member(key);
    if (list.is_null() || (mode_ == lenient && !list.is_array())) return {};
    if (!list.is_array()) refuse(key);
    std::vector<Fields> result;
    for (size_t i = 0; i < list.size(); ++i) {
        // Skipped entries still count in the path: in [7, {}] the object is "[1]", its place in
        // the data.
        if (mode_ == lenient && !list[i].is_object()) continue;
        result.emplace_back(list[i],
                            u"%1%2%3[%4]"_s.arg(path_, path_.isEmpty() ? u""_s : u"."_s,
                                                QString::fromUtf8(key), QString::number(i)),
                            mode_);
    }
    return result;
}

// The list must be there in either mode, though it may be empty.
std::vector<Fields> Fields::objects(const char* key) const {
    if (!member(key).is_array()) refuse(key);
    return optionalObjects(key);
}

std::vector<QString> Fields::texts(const char* key) const {
    const Json& list = member(key);
    std::vector<QString> result;
    if (list.is_null() || (mode_ == lenient && !list.is_array())) return result;
    if (!list.is_array()) refuse(key);
    for (const Json& entry : list) {
        if (auto text = textOf(entry)) {
            result.push_back(std::move(*text));
        } else if (mode_ == strict) {
            // A single wrong entry refuses the whole list in strict mode; the path names the list,
            // not the entry.
            refuse(key);
        }
    }
    return result;
}

// Never throws over the shape of the data: a value that isn't an object, an absent member and one
// that isn't text all give an empty text.
QString textAt(const Json& object, const char* key) {
    return Fields(object, {}, Fields::lenient).optionalText(key).value_or(QString());
}

}  // namespace zeq
