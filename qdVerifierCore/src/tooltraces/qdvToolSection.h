#pragma once

#include "geometry2d/regions/qd2dRegion.h"
#include "qdVerifierCore/src/names/Declarations.h"
#include "qdverifiermath/qdTPoint3d.h"

namespace Verifier
{
/// The section of a tool part in the plane in which it cuts a turning stock. The part is flat, like an insert, or
/// round.
struct qdvToolSection
{
    using Point = cadcam::qdTPoint2d<double>;
    using Vector = cadcam::qdTPoint3d<double>;

    enum class Shape
    {
        None, ///< neither flat nor round
        Flat,
        Round
    };

    Shape shape = Shape::None;
    cadcam::qd2dRegion region;
    bool isConvex = false; ///< all outlines are convex, and there are no holes

    // The section's plane, in tool coordinates.
    Vector origin;
    Vector right;          ///< direction of the region's x
    Vector up;             ///< direction of the region's y, and axis of a round part
    bool isFilled = false; ///< a round part without a hollow

    // The extent of a flat part along its normal.
    Vector normal;
    double lowest = 0;
    double highest = 0;
};

/// `offset` grows the part, or shrinks it if negative. Arcs are replaced by lines within the tolerance.
qdvToolSection CreateToolSection(
    const qdvToolElement& element, const qdvAdditionalToolData& toolData, double offset, double tolerance);
} // namespace Verifier
