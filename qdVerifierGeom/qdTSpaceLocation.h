#pragma once

#include "foundation/qdAutoPointer.h"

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
} // namespace geoDef
