#pragma once

#include "geometry2d/regions/qd2dRegion.h"
#include "qdVerifierCore/src/names/Declarations.h"
#include "qdverifiermath/qdTPoint3d.h"

namespace Verifier
{
/// What a part of a tool shows in the plane in which it turns a stock. The part is flat, like an insert, or round.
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
    bool isConvex = false; ///< every outline, and there are no holes

    // The plane in the frame of the tool.
    Vector origin;
    Vector right;          ///< along x of the region
    Vector up;             ///< along y, the axis of a round part
    bool isFilled = false; ///< a round part, from its axis to its surface at every height

    // Where a flat part lies along its normal.
    Vector normal;
    double lowest = 0;
    double highest = 0;
};

/// The offset grows the part, or shrinks it when negative. Outlines stray from arcs by the tolerance at most.
qdvToolSection CreateToolSection(
    const qdvToolElement& element, const qdvAdditionalToolData& toolData, double offset, double tolerance);
} // namespace Verifier
