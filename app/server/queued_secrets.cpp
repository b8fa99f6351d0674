/*
 * Encrypts the PINs and passwords in a queued payload, decrypts them for sending and empties them
 * when the operation is over. All three steps find the values through the same list of field
 * names. The key lives in the secret store, apart from the payloads; sealing makes it when there
 * is none, while opening only reads it.
 */
#include "app/server/queued_secrets.h"

#include <vector>

#include "app/core/literals.h"
#include "platform/sealed_bytes.h"

namespace zeq {

namespace {

const QString keyName = u"zeq.outbox_key"_s;
constexpr const char* mark = "sealed";

// The pointers lead into the given payload, so it must outlive them and its body must not gain or
// lose fields meanwhile.
std::vector<Json*> secretsOf(Json& payload) {
    std::vector<Json*> found;
    if (!payload.is_object() || !payload.contains("body") || !payload["body"].is_object()) return found;
    for (const char* key : {"pin", "password", "new_password"}) {
        if (payload["body"].contains(key)) found.push_back(&payload["body"][key]);
    }
    return found;
}

bool isSealed(const Json& value) {
    return value.is_object() && value.contains(mark);
}

std::optional<QByteArray> readKey(const SecretStore& store) {
    const auto text = store.read(keyName);
    return text ? std::optional(QByteArray::fromBase64(text->toLatin1())) : std::nullopt;
}

QByteArray readOrMakeKey(const SecretStore& store) {
    if (auto key = readKey(store)) return *key;
    const QByteArray key = newSealingKey();
    store.write(keyName, QString::fromLatin1(key.toBase64()));
    return key;
}

}  // namespace

Json QueuedSecrets::seal(Json payload) const {
    for (Json* secret : secretsOf(payload)) {
        // Sealing twice would hide the value from open, which takes off one layer.
        if (isSealed(*secret)) continue;
        // Sealed as JSON, so that open can parse the value back with its type.
        const QByteArray sealed = sealBytes(readOrMakeKey(store_), jsonBytes(*secret));
        *secret = Json{{mark, sealed.toBase64().toStdString()}};
    }
    return payload;
}

std::optional<Json> QueuedSecrets::open(Json payload) const {
    for (Json* secret : secretsOf(payload)) {
        // Older builds queued them as they were.
        if (!isSealed(*secret)) continue;
        // A new key couldn't open old bytes, so none is made here.
        const auto key = readKey(store_);
        const Fields sealed(*secret, {}, Fields::lenient);
        const auto text = sealed.optionalText(mark).value_or(QString()).toLatin1();
        const auto content = key ? openSealedBytes(*key, QByteArray::fromBase64(text)) : std::nullopt;
        auto value = content ? parseJson(*content) : std::nullopt;
        // A single value that can't be opened gives up the whole payload.
        if (!value) return {};
        *secret = std::move(*value);
    }
    return payload;
}

std::optional<Json> QueuedSecrets::blank(Json payload) {
    const auto secrets = secretsOf(payload);
    if (secrets.empty()) return {};
    for (Json* secret : secrets)
        *secret = "";
    return payload;
}

}  // namespace zeq
