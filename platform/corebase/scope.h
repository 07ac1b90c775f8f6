// What is taken back when a scope is left, however that happens.
//
//   const QDS::Meanwhile busy(is_busy, true);          // its former value comes back
//   const QDS::Meanwhile options(load_options());      // whatever is changed in them
//   const QDS::AtEnd closed([&] { close(dialog); });
#pragma once
#include <type_traits>
#include <utility>

namespace QDS {

template <class F> class AtEnd {
public:
    explicit AtEnd(F call) : m_call(std::move(call)) {}
    AtEnd(const AtEnd&) = delete;
    ~AtEnd() { m_call(); }

private:
    F m_call;
};

template <class T> class Meanwhile {
public:
    Meanwhile(T& variable, std::type_identity_t<T> value)
        : m_variable(variable), m_before(std::exchange(variable, std::move(value))) {}
    explicit Meanwhile(T& variable) : m_variable(variable), m_before(variable) {}
    Meanwhile(const Meanwhile&) = delete;
    ~Meanwhile() { m_variable = std::move(m_before); }

private:
    T& m_variable;
    T m_before;
};

}  // namespace QDS
