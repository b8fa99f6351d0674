#pragma once

#include <xcb/xcb.h>
#include <xcb/xcbext.h>

#include <QStringList>
#include <memory>

namespace zeq {

/// A scanner at the X server: it presses keys without a pause, an Enter behind each code. The server gets
/// them all at once, since a scanner doesn't become slower with the PC; a program that sends them one by one
/// does.
class Scanner {
  public:
    static void scan(const QStringList& codes) {
        const std::unique_ptr<xcb_connection_t, decltype(&xcb_disconnect)> line(xcb_connect(nullptr, nullptr),
                                                                                xcb_disconnect);
        // Else it is asked for between the keys.
        xcb_get_extension_data(line.get(), &testing);
        for (const QString& code : codes) {
            for (const QChar digit : code)
                press(line.get(), digit == u'0' ? 19 : uint8_t(9 + digit.digitValue()));
            press(line.get(), 36);
        }
        // The answer comes behind all that it has done.
        free(xcb_get_input_focus_reply(line.get(), xcb_get_input_focus(line.get()), nullptr));
    }

  private:
    /// The extension that plays input; its request as the protocol has it.
    static inline xcb_extension_t testing{"XTEST", 0};
    struct FakeInput {
        uint8_t major = 0, minor = 0;
        uint16_t length = 0;
        uint8_t type = 0, detail = 0;
        uint8_t rest[30] = {};
    };
    static_assert(sizeof(FakeInput) == 36);

    static void press(xcb_connection_t* line, uint8_t key) {
        for (const uint8_t type : {XCB_KEY_PRESS, XCB_KEY_RELEASE}) {
            FakeInput input{.type = type, .detail = key};
            // XCB writes into two places before the first.
            iovec parts[4] = {{}, {}, {&input, sizeof(input)}, {nullptr, 0}};
            static constexpr xcb_protocol_request_t request{2, &testing, 2, 1};
            xcb_send_request(line, 0, parts + 2, &request);
        }
    }
};

}  // namespace zeq
