#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "app/core/json.h"
#include "app/server/http.h"

namespace zeq {

/// A server without a line: the test says what it answers, and may hold an answer back.
class ScriptedHttp : public HttpClient {
  public:
    using Answer = std::function<HttpAnswer(const HttpCall&)>;

    explicit ScriptedHttp(Answer answer = {}) : answer_(std::move(answer)) {}

    void setAnswer(Answer answer) { answer_ = std::move(answer); }
    /// The next answer comes when the test gives it.
    Pending<Done> holdNext() { return held_.emplace(); }
    const std::vector<HttpCall>& calls() const { return calls_; }

    Task<HttpAnswer> send(HttpCall call, HttpLimits) override {
        calls_.push_back(call);
        if (const auto held = std::exchange(held_, {})) co_await *held;
        co_return answer_(call);
    }

    static HttpAnswer json(int status, const char* text) { return {status, {}, text}; }
    [[noreturn]] static HttpAnswer offline() { throw HttpFailure(QStringLiteral("socket"), {}); }

  private:
    Answer answer_;
    std::optional<Pending<Done>> held_;
    std::vector<HttpCall> calls_;
};

}  // namespace zeq
