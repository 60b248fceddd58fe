#pragma once

#include "foundation/qdExport.h"

#include <cstdint>

namespace cadcam
{
/// How the edge between a tool's end face and its side is rounded.
enum class qdCornerRadiusType : std::int32_t
{
    None = 0,
    Corner = 1,
    Full = 2 ///< as far as the shape allows; face and dovetail mills, countersinks, taps and boring bars are sharp
};

/// A corner too small to matter is none.
QD_API qdCornerRadiusType NormalizeCornerRadiusType(qdCornerRadiusType type, double radius);

/// Makes type and radius agree: none has no radius, full has the given one. Throws
/// `qdcadcamError::UnknownCornerRadiusType` for an unknown type.
QD_API void NormalizeCorner(qdCornerRadiusType& type, double& radius, double fullRadius);
} // namespace cadcam
