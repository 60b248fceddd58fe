#pragma once

#include "foundation/qdExport.h"
#include "geometry2d/Declarations.h"
#include "qdverifiermath/qdTPoint2d.h"

#include <cstdint>

namespace cadcam
{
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

struct QD_API qdHolderValidation : qdToolPartProfileValidation
{
    qdHolderValidation() : qdToolPartProfileValidation({.negativeX = 2209, .invalidContour = 2318}) {}
};
struct QD_API qdArborValidation : qdToolPartProfileValidation
{
    qdArborValidation() : qdToolPartProfileValidation({.negativeX = 2208, .invalidContour = 2317}) {}
};
struct QD_API qdCuttingPartValidation : qdToolPartProfileValidation
{
    qdCuttingPartValidation() : qdToolPartProfileValidation({.negativeX = 2206, .invalidContour = 2244}) {}
};
/// Shafts may reach left of the axis.
struct QD_API qdNonCuttingPartValidation : qdToolPartProfileValidation
{
    qdNonCuttingPartValidation() : qdToolPartProfileValidation({.negativeX = 0, .invalidContour = 2245}) {}
};
} // namespace cadcam
