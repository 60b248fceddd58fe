#pragma once

#include "foundation/qdExport.h"
#include "qdverifiermath/qdTPoint2d.h"

#include <cstdint>
#include <span>

namespace cadcam
{
template <class T>
class qd2dContour;

/// Checks the profile of a revolved tool part. Each kind of part has its own errors, all `qdcadcamException`.
class QD_API qdToolPartProfileValidation
{
public:
    /// The profile must not reach left of the axis nor cross itself, and the level lines from its ends to the axis must
    /// not meet it.
    void Validate(const qd2dContour<double>& profile) const;

protected:
    struct Errors
    {
        std::uint32_t negativeX; ///< 0 where a profile may reach left of the axis
        std::uint32_t invalidContour;
    };

    explicit constexpr qdToolPartProfileValidation(const Errors& errors) : m_errors(errors) {}

private:
    Errors m_errors;
};
} // namespace cadcam
