/*
 * Turns an error type into the code and text of the exception by using the type as index into a
 * table, so a new type needs its row at the same position.
 */
#include "qdverifiermath/qdMathException.h"

#include <iterator>

namespace misc
{
namespace
{
/// One row for each type, in their order.
constexpr qdMessageRow kMessages[] = {
    {7101, L"Division by zero: "},
    {7110, L"Matrix not square: "},
    {7103, L"Incompatible vectors: "},
    {3, L"Incompatible matrices: "},
    {7105, L"Matrix and vector are incompatible: "},
    {7111, L"Matrix creation parameters are invalid: "},
    {7112, L"Vector creation parameters are invalid: "},
    {7113, L"Determinant is zero, cannot find matrix inverse: "},
    {7109, L"Incompatible pair of matrices for this operation: "},
};
constexpr qdMessageRow kUndefinedType = {7100, L"Undefined MATH EXCEPTION TYPE!!! Please review qdMathException: "};

const qdMessageRow& GetRow(std::uint32_t type)
{
    // Type 7 picks code 7113; 9 and above get the undefined row, while `m_type` keeps the number
    // as passed.
    return type < std::size(kMessages) ? kMessages[type] : kUndefinedType;
}
} // namespace

qdMathException::qdMathException(const qdstring& detail, std::uint32_t type)
    : qdExceptionBase(GetRow(type).code, GetRow(type).text + detail), m_type(type)
{
}
} // namespace misc
