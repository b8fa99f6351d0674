#pragma once

#include <QString>
#include <optional>
#include <span>

namespace zeq {

/// One member of an enumeration: how stored rows and messages write it, and what people read.
template <class Enum>
struct Name {
    Enum value;
    const char16_t* wire;
    const char16_t* label = u"";
};

/// The members in their order. Each enumeration that is written somewhere specialises it beside its
/// declaration.
template <class Enum>
std::span<const Name<Enum>> namesOf();

template <class Enum>
QString wireText(Enum value) {
    for (const auto& name : namesOf<Enum>()) {
        if (name.value == value) return QString::fromUtf16(name.wire);
    }
    return {};
}

template <class Enum>
QString labelOf(Enum value) {
    for (const auto& name : namesOf<Enum>()) {
        if (name.value == value) return QString::fromUtf16(name.label);
    }
    return {};
}

/// None: no member is written so.
template <class Enum>
std::optional<Enum> fromWire(const QString& text) {
    for (const auto& name : namesOf<Enum>()) {
        if (text == QStringView(name.wire)) return name.value;
    }
    return {};
}

}  // namespace zeq
