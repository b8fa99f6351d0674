#include "app/core/utf8.h"

#include <QStringEncoder>
#include <string>

namespace zeq {

std::string_view utf8View(const QString& text) {
    // Never destroyed: MinGW may free a thread's variables before it destroys them.
    static thread_local auto& room = *new std::string;
    QStringEncoder encoder(QStringEncoder::Utf8, QStringEncoder::Flag::Stateless);
    const size_t most = encoder.requiredSpace(text.size());
    if (room.size() < most) room.resize(most);
    return {room.data(), size_t(encoder.appendToBuffer(room.data(), text) - room.data())};
}

}  // namespace zeq
