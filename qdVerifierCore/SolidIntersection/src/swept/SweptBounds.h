#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/StepScanner.h"
#include "qdVerifierCore/SolidIntersection/src/swept/TurningAxis.h"

namespace Verifier::SI
{
/// Quickly estimates what nails can lose in a step, so that those without material there needn't be computed exactly.
///
/// The solid always lies between the planes of its two outer discs, and inside a cylinder about its axis. So what a
/// nail loses ends below two planes: that of the upper disc, and one that touches the upper side of the cylinder. While
/// the solid moves, both planes rise or fall along the nail nearly evenly. Therefore they are highest at the start or
/// at the end of the path, except for a small margin. The same holds for the lower end, with the lower disc and side.
class SweptBounds
{
public:
    using Vector = StepScanner::Vector;

    /// `solid` has the axis half way, and its middle moves from the start to the end.
    void Set(const qdvTiltedSolid& solid, const TurningAxis& axis, const Vector& start, const Vector& end);

    /// Sets the bounds of some nails of a row. They are narrower than what the nails lose by the accuracy of turns.
    void Find(const double* columns, double y, std::int32_t count, StepScanner::Scan::Stretches& bounds) const;

private:
    /// The planes at the start or the end of the path, as heights over the XY plane.
    struct Planes
    {
        Plane flats;       ///< half way between the planes of the two outer discs
        double halfHeight; ///< from there to each of these
        Plane axis;        ///< the plane through the axis that rises as steeply as this
        Plane aside;       ///< how far a nail is beside the axis
        double perRadius;  ///< the height over `axis` that a nail at the axis has inside a cylinder with the radius 1
    };

    Planes m_atStart{};
    Planes m_atEnd{};
    double m_marginOfFlats = 0; ///< how far the planes can get beyond their heights at both ends
    double m_marginOfSides = 0;
    Plane m_radius; ///< the radius of the cylinder for a nail; it varies if each nail meets one disc of a cone
    double m_smallestRadius = 0;
    double m_largestRadius = 0;
    double m_accuracy = 0; ///< by which the bounds are narrower
    bool m_rises = false;
};
} // namespace Verifier::SI
