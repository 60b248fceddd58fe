#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierGeom/qdTAbstractCoordSystem3d.h"

namespace geoDef
{
/// The coordinate system in which a geometry is measured, and the chain of those in which that system itself lies.
template <class CS>
class qdTSpaceLocation
{
public:
    using CoordSystem = misc::qdAutoPointer<CS>;
    using Link = misc::qdAutoPointer<qdTSpaceLocation>;

    explicit qdTSpaceLocation(const CoordSystem& coordSystem, const Link& link = {})
        : m_coordSystem(coordSystem), m_link(link)
    {
    }

    const CoordSystem& GetCoordSystem() const { return m_coordSystem; }
    const Link& GetLink() const { return m_link; }

private:
    CoordSystem m_coordSystem;
    Link m_link;
};

/// A shape together with the coordinate system in which its numbers are measured.
template <class Base, class CS>
class qdTGeometry : public qdTSpaceLocation<CS>
{
public:
    using Location = qdTSpaceLocation<CS>;

    qdTGeometry(
        const Base& base, const typename Location::CoordSystem& coordSystem, const typename Location::Link& link = {})
        : Location(coordSystem, link), m_base(base)
    {
    }

    const Base& GetBase() const { return m_base; }

private:
    Base m_base;
};

/// The shape of an arc: it starts at an angle from the x axis and runs counter-clockwise when the sweep is positive. In
/// radians.
template <class T>
struct qdTArcCircleBase
{
    T radius = 0;
    T startAngle = 0;
    T sweepAngle = 0;
};

/// An arc in the xy plane of its coordinate system.
template <class T, class CS = qdTAbstractCoordSystem3d<T>>
using qdTArcCircle = qdTGeometry<qdTArcCircleBase<T>, CS>;

/// The unit vector perpendicular to the base that points to the same side as the direction. Throws when both lie on one
/// line.
mathdef::qdTVector3<double> GetOrthogonalOnBase(
    const mathdef::qdTVector3<double>& base, const mathdef::qdTVector3<double>& direction);

/// The arc from start to end, both in a plane with the given normal. The bulge is the tangent of a quarter of the arc's
/// angle, counter-clockwise about the normal. A negative one gives the rest of the same circle, run the other way.
/// Throws for a bulge of 0, for equal ends, and for ends that aren't in such a plane.
qdTArcCircle<double> MakeArcFromBulge(const mathdef::qdTVector3<double>& start, const mathdef::qdTVector3<double>& end,
    const mathdef::qdTVector3<double>& normalToPlane, double bulge,
    const qdTArcCircle<double>::Location::Link& link = {});
} // namespace geoDef
