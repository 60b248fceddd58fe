#include "foundation/qdException.h"

#include <algorithm>

namespace misc
{
namespace
{
template <class T>
qdRangeViolation FindViolation(T minimum, T maximum, T value)
{
    if (minimum > value)
        return qdRangeViolation::BelowMinimum;
    if (value > maximum)
        return qdRangeViolation::AboveMaximum;
    return qdRangeViolation::None;
}
} // namespace

qdException::qdException(std::uint32_t code, const qdstring& message, const qdException* previous)
    : m_message(message), m_code(code)
{
    if (!previous)
        return;
    m_nested.reserve(previous->m_nested.size() + 1);
    m_nested.emplace_back(previous->m_code, previous->m_message);
    m_nested.insert(m_nested.end(), previous->m_nested.begin(), previous->m_nested.end());
}

void qdException::Raise() const
{
    throw qdException(*this);
}

qdAutoPointer<qdException> qdException::Clone() const
{
    return MakeAutoPointer<qdException>(*this);
}

qdstring qdException::GetFullMessage() const
{
    std::wstring text = m_message.ToWString();
    std::size_t depth = 0;
    for (const NestedEntry& entry : m_nested)
        text += L":\n" + std::wstring(++depth, L' ') + entry.second.ToWString();
    return text;
}

qdstring FindMessage(std::span<const qdMessageRow> table, std::uint32_t code, const qdstring& defaultText)
{
    const auto row = std::ranges::find(table, code, &qdMessageRow::code);
    return row == table.end() ? defaultText : qdstring(row->text);
}

void ThrowException(const char* text)
{
    throw qdException(0, text);
}

void ThrowNullAccess()
{
    ThrowException("Accessing QD_NULL pointer");
}

qdBaseRangeException::qdBaseRangeException(qdRangeViolation violation)
    : qdExceptionBase(0, L"Unknown error."), m_violation(violation)
{
}

template <class T>
qdRangeException<T>::qdRangeException(const T& minimum, const T& maximum, const T& value, std::uint16_t precision)
    : qdExceptionBase<qdRangeException<T>, qdBaseRangeException>(FindViolation(minimum, maximum, value)),
      m_minimum(minimum),
      m_maximum(maximum),
      m_value(value)
{
    const auto text = [precision](T number) { return ToString(number, precision); };
    const qdstring given = L"Given value (" + text(value) + L") is ";
    switch (this->GetViolation())
    {
    case qdRangeViolation::BelowMinimum:
        this->SetMessage(given + L"less than allowed min value (" + text(minimum) + L")");
        break;
    case qdRangeViolation::AboveMaximum:
        this->SetMessage(given + L"greater than allowed max value (" + text(maximum) + L")");
        break;
    case qdRangeViolation::None:
        this->SetMessage(given + L"out of range (" + text(minimum) + L" , " + text(maximum) + L")");
        break;
    }
}

template <class T>
qdIdxRangeException<T>::qdIdxRangeException(const T& maximumIndex, const T& givenIndex)
    : qdExceptionBase<qdIdxRangeException<T>>(0, L"Index out of bounds. Max index accepted: " + ToString(maximumIndex) +
                                                     L", index given: " + ToString(givenIndex) + L"."),
      m_maximumIndex(maximumIndex),
      m_givenIndex(givenIndex)
{
}

template class qdRangeException<float>;
template class qdRangeException<double>;
template class qdIdxRangeException<std::uint64_t>;
} // namespace misc

namespace
{
constexpr misc::qdMessageRow kMessages[] = {
    {2018, L"Unexpected end of binary log stream!"},
    {2149, L"Unexpected end of output stream!"},
    {2157, L"Conversion from 64-bit data to 32-bit data failed"},
    {2576, L"Conversion from value to string failed"},
    {2578, L"String too big. It can not be stored"},
    {2579, L"Conversion from string to value failed"},
    {3600, L"The requested message doesn't exist!"},
    {3601, L"The requested file couldn't be loaded!"},
    {3602, L"Failed to unload the resource file!"},
    {3603, L"Failed locking specified resource!"},
    {3604, L"Failed loading specified resource!"},
    {3605, L"The requested resource was not found!"},
    {3606, L"Invalid entry found while parsing custom resource QDMSGMAP!"},
    {3607, L"Resource dll is not initialized!"},
    {5503, L"No container available, insertion failed."},
    {6000, L"USER_BREAK"},
    {6252, L"Parser not implemented!"},
    {6253, L"Unknown keyword!"},
    {7100, L"Undefined MATH EXCEPTION TYPE!!! Please review qdMathException"},
    {7101, L"Division by zero exception"},
    {7103, L"Incompatible vectors"},
    {7104, L"Incompatible matrices"},
    {7105, L"Matrix and vector are incompatible"},
    {7109, L"Incompatible pair of matrices for this operation"},
    {7110, L"Matrix not square"},
    {7111, L"Matrix creation parameters are invalid"},
    {7112, L"Vector creation parameters are invalid"},
    {7113, L"Determinant is zero, cannot find matrix inverse"},
    {8000, L"Unrecognized action string"},
    {8001, L"The given action string is already employed"},
    {8002, L"Given action was not found in action string sheet"},
    {8003, L"No action string found for given file keyword"},
    {8004, L"No keyword found for given action string"},
    {8005, L"A keyword was already assigned for the given action string"},
    {8006, L"Value is out of range"},
    {8007, L"UTF-8 encoding is not supported"},
    {10008, L"Unknown file format."},
    {10009, L"Duplicate message IDs found during string table generation for resource dll."},
    {10011, L"Index out of bounds"},
    {10012, L"Unexpected end of input stream!"},
    {10013, L"Conversion to ascii failed"},
};
}

qdmiscException::qdmiscException(std::uint32_t code, const misc::qdException* previous)
    : qdExceptionBase(code, misc::FindMessage(kMessages, code, L"Unknown error."), previous)
{
}
