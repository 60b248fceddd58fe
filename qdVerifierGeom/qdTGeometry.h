#pragma once

#include "qdVerifierGeom/qdTSpaceLocation.h"

namespace geoDef
{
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
} // namespace geoDef
