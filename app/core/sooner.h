#pragma once

#include "app/core/task.h"

namespace zeq {

namespace detail {

template <class T>
Task<> handOver(Task<T> task, Pending<T> answer) {
    try {
        answer.give(co_await std::move(task));
    } catch (...) {
        answer.fail(std::current_exception());
    }
}

}  // namespace detail

/// The task's answer, or what somebody gives to `answer` sooner: the task ends then.
template <class T>
Task<T> orSooner(Task<T> task, Pending<T> answer) {
    Flows flows;
    flows.start(detail::handOver(std::move(task), answer));
    co_return co_await answer;
}

}  // namespace zeq
