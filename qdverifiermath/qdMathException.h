#pragma once

#include "foundation/qdException.h"

namespace misc
{
/// A vector or matrix operation that its operands don't allow.
class QD_API qdMathException final : public qdExceptionBase<qdMathException>
{
public:
    enum Type : std::uint32_t
    {
        DivisionByZero,
        MatrixNotSquare,
        IncompatibleVectors,
        IncompatibleMatrices,
        IncompatibleMatrixAndVector,
        InvalidMatrixParameters,
        InvalidVectorParameters,
        SingularMatrix,
        IncompatibleMatrixPair
    };

    /// The message is the type's text followed by `detail`.
    qdMathException(const qdstring& detail, std::uint32_t type);

    std::uint32_t GetType() const { return m_type; }

private:
    std::uint32_t m_type;
};
} // namespace misc
