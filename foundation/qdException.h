#pragma once

#include "foundation/qdAutoPointer.h"
#include "foundation/qdExport.h"
#include "foundation/qdstring.h"

#include <cstdint>
#include <span>
#include <utility>
#include <vector>

namespace misc
{
/// The root of all failures: a text, its number in the table of the library that threw it, and what it wraps.
class QD_API qdException
{
public:
    using NestedEntry = std::pair<std::uint32_t, qdstring>;

    /// The wrapped exception leaves its number, its text and everything that it had wrapped itself.
    qdException(std::uint32_t code, const qdstring& message, const qdException* previous = nullptr);
    qdException(const qdException&) = default;
    qdException& operator=(const qdException&) = default;
    virtual ~qdException() = default;

    /// Throws a copy with its true type, from code that knows only the base.
    [[noreturn]] virtual void Raise() const;

    /// A copy with its true type, to be raised later or on another thread.
    virtual qdAutoPointer<qdException> Clone() const;

    const qdstring& GetMessage() const { return m_message; }
    void SetMessage(const qdstring& message) { m_message = message; }
    std::uint32_t GetCode() const { return m_code; }
    const std::vector<NestedEntry>& GetNestedExceptions() const { return m_nested; } ///< newest first

    /// The text, followed by the wrapped ones on a line each, indented by their depth.
    qdstring GetFullMessage() const;

private:
    qdstring m_message;
    std::uint32_t m_code;
    std::vector<NestedEntry> m_nested;
};

/// Gives an exception class the two operations that need its type: `class A : public qdExceptionBase<A, Base>`.
template <class Derived, class Base = qdException>
class QD_API qdExceptionBase : public Base
{
public:
    using Base::Base;

    [[noreturn]] void Raise() const override { throw Derived(static_cast<const Derived&>(*this)); }
    qdAutoPointer<qdException> Clone() const override
    {
        return MakeAutoPointer<Derived>(static_cast<const Derived&>(*this));
    }
};

/// A row of a library's message table.
struct qdMessageRow
{
    std::uint32_t code;
    const wchar_t* text;
};

/// The text of the code's row, or the default text when the table has none.
QD_API qdstring FindMessage(std::span<const qdMessageRow> table, std::uint32_t code, const qdstring& defaultText);

/// Throws a `misc::qdException` with code 0.
[[noreturn]] QD_API void ThrowException(const char* text);

enum class qdRangeViolation : std::int32_t
{
    AboveMaximum,
    BelowMinimum,
    None ///< inside the range, or not a number
};

class QD_API qdBaseRangeException : public qdExceptionBase<qdBaseRangeException>
{
public:
    qdRangeViolation GetViolation() const { return m_violation; }

protected:
    explicit qdBaseRangeException(qdRangeViolation violation);

private:
    qdRangeViolation m_violation;
};

/// A value outside its range; `T` is `float` or `double`.
template <class T>
class QD_API qdRangeException : public qdExceptionBase<qdRangeException<T>, qdBaseRangeException>
{
public:
    /// `precision` counts the decimals in the text; 0 stands for six.
    qdRangeException(const T& minimum, const T& maximum, const T& value, std::uint16_t precision);

    T GetMinimum() const { return m_minimum; }
    T GetMaximum() const { return m_maximum; }
    T GetValue() const { return m_value; }

private:
    T m_minimum;
    T m_maximum;
    T m_value;
};

extern template class qdRangeException<float>;
extern template class qdRangeException<double>;

/// An index outside its container; `T` is `std::uint64_t`.
template <class T>
class QD_API qdIdxRangeException : public qdExceptionBase<qdIdxRangeException<T>>
{
public:
    qdIdxRangeException(const T& maximumIndex, const T& givenIndex);

    T GetMaximumIndex() const { return m_maximumIndex; }
    T GetGivenIndex() const { return m_givenIndex; }

private:
    T m_maximumIndex;
    T m_givenIndex;
};

extern template class qdIdxRangeException<std::uint64_t>;
} // namespace misc

/// Failures of the misc library.
class QD_API qdmiscException : public misc::qdExceptionBase<qdmiscException>
{
public:
    explicit qdmiscException(std::uint32_t code, const misc::qdException* previous = nullptr);
};
