#include "tools/parts/qdContourTurningSolidDefinition.h"

#include "geometry2d/intersect/qd2dSelfIntersectionChecker.h"
#include "tools/parts/GetScaledContour.h"
#include "tools/parts/HolderSolidExtractor.h"
#include "tools/qdToolChecks.h"

namespace cadcam
{
template <class T>
qdContourTurningSolidDefinition<T>::qdContourTurningSolidDefinition(
    const qd2dContour<T>& contour, T height, typename Base::Hand hand, typename Base::Shank shank, Units units)
    : Base(hand, shank, height, units), m_contour(contour)
{
    CheckToolValue(
        m_contour.IsEmpty() || (m_contour.IsClosed() && !qd2dSelfIntersectionChecker::HasSelfIntersections(m_contour)),
        3415);
}

template <class T>
qd3dBoundingBox<T> qdContourTurningSolidDefinition<T>::GetBoundingBox() const
{
    if (m_contour.IsEmpty())
        return {};
    const qd2dBoundingBox<T> outline = m_contour.GetBoundingBox();
    const auto minimum = outline.GetMinimum();
    const auto maximum = outline.GetMaximum();
    return {{minimum.x, 0, minimum.y}, {maximum.x, this->GetHeight(), maximum.y}};
}

template <class T>
void qdContourTurningSolidDefinition<T>::AcceptVisitor(qdSolidDefinitionVisitorGetter<T>& visitor) const
{
    visitor.Visit(*this);
}

template <class T>
void qdContourTurningSolidDefinition<T>::Scale(Units newUnits, const double& factor)
{
    Base::Scale(newUnits, factor);
    m_contour = GetScaledContour(m_contour, factor);
}

template class qdContourTurningSolidDefinition<double>;

qdContourTurningSolidDefinition<double> GetContourTurningSolidDefinition(const qdTool& tool)
{
    return ExtractHolderSolid<qdContourTurningSolidDefinition<double>>(tool);
}
} // namespace cadcam
