// Weak references to what the scene owns.
//
// A scene object or component may be destroyed at any time, by anybody. Its memory stays until the end of the
// frame, so that code on the stack may finish, but from the moment it is destroyed every Ref to it tests as
// none. Main thread only.
#pragma once
#include <concepts>
#include <stdexcept>

namespace engine {

struct DeadReference : std::logic_error {
    DeadReference() : std::logic_error("a destroyed or empty scene reference was used") {}
};

class Managed {
public:
    Managed() : life_(new Life{1, true}) {}
    Managed(const Managed&) = delete;
    Managed& operator=(const Managed&) = delete;
    virtual ~Managed() {
        life_->alive = false;
        Release(life_);
    }

    bool IsAlive() const { return life_->alive; }

protected:
    void MarkDead() { life_->alive = false; }

private:
    template <class T>
    friend class Ref;

    struct Life {
        int references;
        bool alive;
    };
    static void Release(Life* life) {
        if (life && --life->references == 0) delete life;
    }

    Life* life_;
};

template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* target) : target_(target), life_(target ? static_cast<const Managed*>(target)->life_ : nullptr) {
        if (life_) ++life_->references;
    }
    Ref(const Ref& other) : target_(other.target_), life_(other.life_) {
        if (life_) ++life_->references;
    }
    Ref(Ref&& other) noexcept : target_(other.target_), life_(other.life_) {
        other.target_ = nullptr;
        other.life_ = nullptr;
    }
    template <std::derived_from<T> Other>
        requires(!std::same_as<Other, T>)
    Ref(const Ref<Other>& other) : Ref(static_cast<T*>(other.Get())) {}
    Ref& operator=(Ref other) noexcept {
        std::swap(target_, other.target_);
        std::swap(life_, other.life_);
        return *this;
    }
    ~Ref() { Managed::Release(life_); }

    T* Get() const { return life_ && life_->alive ? target_ : nullptr; }
    explicit operator bool() const { return Get() != nullptr; }
    T* operator->() const { return &**this; }
    T& operator*() const {
        if (T* target = Get()) return *target;
        throw DeadReference();
    }

    friend bool operator==(const Ref& a, const Ref& b) { return a.Get() == b.Get(); }
    friend bool operator==(const Ref& a, const T* b) { return a.Get() == b; }

private:
    T* target_ = nullptr;
    Managed::Life* life_ = nullptr;
};

}  // namespace engine
