#include "qdVerifierCore/src/engagement/UprightNails.h"

#include "qdVerifierCore/src/nails/NailOps.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"

#include <cmath>

namespace Verifier
{
namespace
{
/// Below 0 when there is no nail.
std::int32_t FindNearest(const VerifierUtil::qdFieldCoordinateScaling& axis, float coordinate)
{
    const float place = std::round((coordinate - axis.start) / axis.spacing);
    return place >= 0 && place < static_cast<float>(axis.count) ? static_cast<std::int32_t>(place) : -1;
}
} // namespace

UprightNails::UprightNails(const qdvWorkpiece& stock)
{
    stock.Accept(*this);
}

void UprightNails::Visit(const qdvExtFieldWorkpiece& workpiece)
{
    m_board = &workpiece.GetSurfaces().back();
}

void UprightNails::Visit(const qdvFieldWorkpiece& workpiece)
{
    m_field = &workpiece.GetHeightField();
}

bool UprightNails::HasMaterial(const cadcam::qdTPoint3d<float>& point) const
{
    const std::int32_t i = FindNearest(m_field ? m_field->GetAxisX() : m_board->GetFirstAxis(), point.x);
    const std::int32_t j = FindNearest(m_field ? m_field->GetAxisY() : m_board->GetSecondAxis(), point.y);
    if (i < 0 || j < 0)
        return false;
    if (!m_field)
        return NailOps::IsInsideMaterial(m_board->GetNail(i, j), point.z - m_board->GetBase());
    const float height = point.z - m_field->GetBase();
    return height > 0 && height < m_field->GetHeight(m_field->GetIndex(i, j));
}
} // namespace Verifier
