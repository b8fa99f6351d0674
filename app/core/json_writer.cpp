#include <algorithm>
#include <charconv>
#include <cstring>

#include "app/core/json.h"

namespace zeq {

namespace {

std::string dumped(const Json& value, int indent = -1) {
    return value.dump(indent, ' ', false, Json::error_handler_t::replace);
}

constexpr quint64 inEach(uchar letter) {
    return letter * quint64(0x0101'0101'0101'0101);
}

/// Nothing in the text has to be escaped or replaced. It is looked at eight letters at a time: a borrow into
/// a letter's highest bit tells that it is small.
bool isPlain(const std::string& text) {
    const auto isSmall = [](quint64 letters, uchar than) { return (letters - inEach(than)) & ~letters; };
    quint64 odd = 0, all = 0;
    for (size_t place = 0; place < text.size(); place += sizeof(quint64)) {
        quint64 letters = inEach(' ');
        std::memcpy(&letters, text.data() + place, std::min(sizeof(letters), text.size() - place));
        odd |= isSmall(letters, ' ') | isSmall(letters ^ inEach('"'), 1) | isSmall(letters ^ inEach('\\'), 1);
        all |= letters;
    }
    if (odd & inEach(0x80)) return false;
    return !(all & inEach(0x80)) || QUtf8StringView(text.data(), qsizetype(text.size())).isValidUtf8();
}

/// Each thread keeps its room: to grow another one every time takes longer than the writing. Never destroyed:
/// see utf8View().
std::string& ownRoom() {
    static thread_local auto& room = *new std::string;
    return room;
}

/// Writes what the library's `dump` does, but whole texts at once where that goes letter by letter. What is
/// rare (decimals, texts with something odd) is left to it.
class Writer {
  public:
    std::string_view result() const { return {room_.data(), length_}; }

    void write(const Json& value) {
        switch (value.type()) {
            case Json::value_t::object:
                return writeAll('{', *value.get_ptr<const Json::object_t*>(), '}',
                                [this](const auto& member) {
                                    writeText(member.first);
                                    *place(1) = ':';
                                    write(member.second);
                                });
            case Json::value_t::array:
                return writeAll('[', *value.get_ptr<const Json::array_t*>(), ']',
                                [this](const Json& entry) { write(entry); });
            case Json::value_t::string:
                return writeText(*value.get_ptr<const std::string*>());
            case Json::value_t::number_integer:
                return writeNumber(*value.get_ptr<const Json::number_integer_t*>());
            case Json::value_t::number_unsigned:
                return writeNumber(*value.get_ptr<const Json::number_unsigned_t*>());
            case Json::value_t::boolean:
                return copy(value == true ? "true" : "false");
            case Json::value_t::null:
                return copy("null");
            default:
                copy(dumped(value));
        }
    }

  private:
    char* place(size_t length) {
        if (room_.size() < length_ + length) room_.resize(2 * (length_ + length));
        return &room_[std::exchange(length_, length_ + length)];
    }
    void copy(std::string_view text) { std::memcpy(place(text.size()), text.data(), text.size()); }

    void writeNumber(auto number) {
        constexpr size_t mostDigits = 20;
        char* to = place(mostDigits);
        length_ -= mostDigits - (std::to_chars(to, to + mostDigits, number).ptr - to);
    }
    void writeText(const std::string& text) {
        if (!isPlain(text)) return copy(dumped(text));
        char* to = place(text.size() + 2);
        *to = '"';
        std::memcpy(to + 1, text.data(), text.size());
        to[text.size() + 1] = '"';
    }
    template <class Entries, class Write>
    void writeAll(char opening, const Entries& entries, char closing, Write write) {
        *place(1) = opening;
        bool isFirst = true;
        for (const auto& entry : entries) {
            if (!std::exchange(isFirst, false)) *place(1) = ',';
            write(entry);
        }
        *place(1) = closing;
    }

    std::string& room_ = ownRoom();
    size_t length_ = 0;
};

}  // namespace

QByteArray jsonBytes(const Json& value, bool pretty) {
    if (pretty) return QByteArray::fromStdString(dumped(value, 2));
    Writer writer;
    writer.write(value);
    return {writer.result().data(), qsizetype(writer.result().size())};
}

QString jsonText(const Json& value) {
    Writer writer;
    writer.write(value);
    return QString::fromUtf8(writer.result().data(), qsizetype(writer.result().size()));
}

}  // namespace zeq
