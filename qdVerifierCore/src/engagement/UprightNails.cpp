#include "qdVerifierCore/src/engagement/UprightNails.h"

#include "qdVerifierCore/src/nails/NailOps.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"

#include <algorithm>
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

float UprightNails::GetMaterialLength(std::int32_t i, std::int32_t j) const
{
    if (m_field)
        return std::max(m_field->GetHeight(m_field->GetIndex(i, j)), 0.0f);
    float length = 0;
    const qdvNail& nail = m_board->GetNail(i, j);
    for (std::size_t k = 1; k < nail.size(); k += 2)
        length += nail[k].height - nail[k - 1].height;
    return length;
}
} // namespace Verifier
