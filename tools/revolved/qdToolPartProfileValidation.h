#pragma once

#include "foundation/qdExport.h"
#include "geometry2d/Declarations.h"
#include "qdverifiermath/qdTPoint2d.h"
#include "qdverifiermath/qdcadcamError.h"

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
        Error negativeX; ///< none where a profile may reach left of the axis
        Error invalidContour;
    };

    explicit constexpr qdToolPartProfileValidation(const Errors& errors) : m_errors(errors) {}

private:
    Errors m_errors;
};

struct QD_API qdHolderValidation : qdToolPartProfileValidation
{
    qdHolderValidation()
        : qdToolPartProfileValidation(
              {.negativeX = Error::HolderLeftOfAxis, .invalidContour = Error::InvalidHolderContour})
    {
    }
};
struct QD_API qdArborValidation : qdToolPartProfileValidation
{
    qdArborValidation()
        : qdToolPartProfileValidation(
              {.negativeX = Error::ArborLeftOfAxis, .invalidContour = Error::InvalidArborContour})
    {
    }
};
struct QD_API qdCuttingPartValidation : qdToolPartProfileValidation
{
    qdCuttingPartValidation()
        : qdToolPartProfileValidation(
              {.negativeX = Error::CuttingPartLeftOfAxis, .invalidContour = Error::InvalidCuttingPartContour})
    {
    }
};
/// Shafts may reach left of the axis.
struct QD_API qdNonCuttingPartValidation : qdToolPartProfileValidation
{
    qdNonCuttingPartValidation()
        : qdToolPartProfileValidation({.negativeX = {}, .invalidContour = Error::InvalidNonCuttingPartContour})
    {
    }
};
} // namespace cadcam
