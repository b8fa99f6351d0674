#pragma once

#include <QString>
#include <QStringList>
#include <nlohmann/json.hpp>
#include <optional>
#include <vector>

#include "app/core/clock.h"
#include "app/core/error.h"
#include "app/core/utf8.h"
#include "app/core/values.h"

template <>
struct nlohmann::adl_serializer<QString> {
    template <class AnyJson>
    static void to_json(AnyJson& json, const QString& text) {
        json = std::string(zeq::utf8View(text));
    }
    template <class AnyJson>
    static void from_json(const AnyJson& json, QString& text) {
        text = QString::fromStdString(json.template get_ref<const std::string&>());
    }
};

/// None is null.
template <class T>
struct nlohmann::adl_serializer<std::optional<T>> {
    template <class AnyJson>
    static void to_json(AnyJson& json, const std::optional<T>& value) {
        json = value ? AnyJson(*value) : AnyJson();
    }
};

namespace zeq {

/// Keeps the order of keys; whole numbers stay apart from decimals.
using Json = nlohmann::ordered_json;

/// None: not JSON, or nested more than 200 levels deep.
std::optional<Json> parseJson(const QByteArray& text);
/// Of a text that the till keeps; null when it is none.
Json storedJson(const std::optional<QString>& text);
/// One line without blanks, or two blanks a level when `pretty`. Never throws: broken UTF-16 is replaced.
QByteArray jsonBytes(const Json& value, bool pretty = false);
QString jsonText(const Json& value);
/// The texts of a stored JSON list; none when it isn't one.
QStringList decodeIdList(const QString& text);

/// The server's form of money: {"amount":500,"currency":"MNT","exponent":0}; hundredths have the exponent 2.
Json moneyJson(Tugriks amount);
Json moneyJson(Hundredths amount);
/// None: no amount, or an exponent other than 0 and 2.
std::optional<Hundredths> moneyFrom(const Json& money);
std::optional<Hundredths> moneyFrom(qint64 amount, qint64 exponent);
/// Without the part that no coin can pay; nothing when it can't be read.
Tugriks wholeTugriks(std::optional<Hundredths> money);

/// A member that is missing or has the wrong form. `path` names it: "product.prices[0].amount".
class FeedFormatException : public Failure {
  public:
    explicit FeedFormatException(QString path);
    const QString& path() const { return path_; }

  private:
    QString path_;
};

/// Reads the members of a JSON object. Strict: an optional member of a wrong type is an error, too; lenient:
/// it counts as absent. A member that is null counts as absent in both.
class Fields {
  public:
    enum Mode { strict, lenient };

    Fields(const Json& object, QString path, Mode mode = strict);

    QString text(const char* key) const;
    qint64 integer(const char* key) const;
    bool flag(const char* key) const;
    Instant time(const char* key) const;
    QDate day(const char* key) const;
    /// A decimal text such as "1.5".
    Millionths quantity(const char* key) const;

    std::optional<QString> optionalText(const char* key) const;
    std::optional<qint64> optionalInteger(const char* key) const;
    std::optional<bool> optionalFlag(const char* key) const;
    std::optional<Instant> optionalTime(const char* key) const;
    std::optional<QDate> optionalDay(const char* key) const;
    std::optional<Millionths> optionalQuantity(const char* key) const;

    Fields object(const char* key) const;
    std::optional<Fields> optionalObject(const char* key) const;
    /// The objects of a list. Lenient: entries that are no objects are left out.
    std::vector<Fields> objects(const char* key) const;
    std::vector<Fields> optionalObjects(const char* key) const;
    std::vector<QString> texts(const char* key) const;

    /// Null when absent.
    const Json& member(const char* key) const;
    bool has(const char* key) const { return !member(key).is_null(); }
    const Json& json() const { return *object_; }
    const QString& path() const { return path_; }
    [[noreturn]] void refuse(const char* key) const;

  private:
    template <class T, class Read>
    std::optional<T> read(const char* key, Read read) const;
    template <class T>
    T required(const char* key, std::optional<T> value) const;

    const Json* object_;
    QString path_;
    Mode mode_;
};

/// A member that is a text; empty: there is none, or the object isn't one.
QString textAt(const Json& object, const char* key);

}  // namespace zeq
