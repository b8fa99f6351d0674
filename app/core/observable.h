#pragma once

#include <QObject>
#include <concepts>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

namespace zeq {

/// Keeps somebody watching until it goes.
class Watch {
  public:
    Watch() = default;
    explicit Watch(std::function<void()> end) : end_(std::move(end)) {}
    Watch(Watch&& other) noexcept : end_(std::exchange(other.end_, nullptr)) {}
    Watch& operator=(Watch&& other) noexcept {
        std::swap(end_, other.end_);
        return *this;
    }
    ~Watch() {
        if (end_) end_();
    }

  private:
    std::function<void()> end_;
};

/// What tells when it changed. A callback may watch, stop watching and change values itself.
class Watchable {
  public:
    Watchable();
    Watchable(const Watchable&) = delete;
    virtual ~Watchable();

    [[nodiscard]] Watch watch(std::function<void()> call) const;
    /// Until the context goes.
    void watch(QObject* context, std::function<void()> call) const;
    bool isWatched() const;
    /// Expires with it.
    std::weak_ptr<const void> life() const;

  protected:
    void tellChanged() const;
    virtual void firstWatcherCame() const {}
    virtual void lastWatcherLeft() const {}

  private:
    struct Watchers;
    std::shared_ptr<Watchers> watchers_;
};

/// A value that tells when it changed, and only then.
template <class T>
class Observable : public Watchable {
  public:
    Observable() = default;
    explicit Observable(T value) : value_(std::move(value)) {}

    const T& value() const { return value_; }
    const T& operator*() const { return value_; }
    const T* operator->() const { return &value_; }

    void set(T value) {
        if constexpr (std::equality_comparable<T>) {
            if (value == value_) return;
        }
        value_ = std::move(value);
        tellChanged();
    }

  private:
    T value_{};
};

/// A value worked out from others whenever one of them changed.
template <class T>
class Derived : public Observable<T> {
  public:
    template <class... Inputs>
    explicit Derived(std::function<T()> work, const Inputs&... inputs)
        : Observable<T>(work()), work_(std::move(work)) {
        (watches_.push_back(inputs.watch([this] { this->set(work_()); })), ...);
    }

  private:
    std::function<T()> work_;
    std::vector<Watch> watches_;
};

/// Calls a function once in a turn of the event loop after anything that it watches changed: a screen's
/// refresh(). While the screen is hidden it lets go of what it watches.
class Refresh : public QObject {
  public:
    /// `screen`: the widget; null for what works unseen, and for what shows itself when it has something to
    /// say.
    Refresh(QObject* screen, std::function<void()> call) : screen_(screen), call_(std::move(call)) {}

    void watch(const Watchable& state);
    void ask();
    /// At once, when somebody has asked; tests and pictures don't wait for the event loop.
    void runNow();
    bool event(QEvent* event) override;
    bool eventFilter(QObject* object, QEvent* event) override;

  private:
    struct Watched {
        const Watchable* state;
        std::weak_ptr<const void> life;
    };
    bool isHidden() const;
    void sleep();
    void wake();

    QObject* screen_;
    std::function<void()> call_;
    std::vector<Watched> watched_;
    std::vector<Watch> watches_;
    bool isAsleep_ = false;
    bool asked_ = false;
};

}  // namespace zeq
