#include "qdVerifierCore/src/tooltraces/qdvAdditionalToolData.h"

#include "foundation/qdException.h"
#include "foundation/qdNotBuiltYet.h"
#include "geometry2d/qdvRevolvedToolElementProfileData.h"
#include "geometry2d/shaping/qd2dContourTransformationVisitor.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierGeom/TAlignedBox3.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"
#include "tools/parts/qdMeshSolidDefinition.h"
#include "tools/parts/qdRevolvedSolidDefinition.h"
#include "tools/parts/qdSolidDefinitionVisitorGetter.h"
#include "tools/parts/qdWireSolidDefinition.h"

#include <algorithm>
#include <cmath>

namespace Verifier
{
namespace
{
using Box = cadcam::qd3dBoundingBox<float>;

float GetVolume(const Box& box)
{
    const auto size = box.GetMaximum() - box.GetMinimum();
    return size.x * size.y * size.z;
}

/// Whether a box leaves room on both sides of another, in X or in Y.
bool IsWithin(const Box& inner, const Box& outer)
{
    return (inner.GetMinimum().x > outer.GetMinimum().x && outer.GetMaximum().x > inner.GetMaximum().x) ||
           (inner.GetMinimum().y > outer.GetMinimum().y && outer.GetMaximum().y > inner.GetMaximum().y);
}

template <class Map, class Key>
const auto& Find(const Map& map, const Key& key, const char* error)
{
    const auto entry = map.find(key);
    if (entry == map.end())
        misc::ThrowException(error);
    return entry->second;
}
} // namespace

/// Computes what one element needs, by the kind of its solid.
class qdvAdditionalToolData::SolidDispatcher : public cadcam::qdSolidDefinitionVisitorGetter<double>
{
public:
    SolidDispatcher(qdvAdditionalToolData& data, const qdvToolElement& element)
        : m_data(data), m_element(element), m_offset(element.GetSolidTransform().position.z)
    {
        constexpr double kSmallest = 1e-6;
        const qdvTransform3d& transform = element.GetSolidTransform();
        if (std::abs(std::abs(transform.rotation.w) - 1) > kSmallest || std::abs(transform.position.x) > kSmallest ||
            std::abs(transform.position.y) > kSmallest)
            misc::ThrowException(
                "Verifier::qdvAdditionalToolData::PrecomputeNewTool::SolidDispatcher::SolidDispatcher: "
                "Unexpected solid transform");
    }

    void Visit(const cadcam::qdWireSolidDefinition<double>& wire) override
    {
        m_data.m_wireDiameters[m_element.GetId().toolIndex] = static_cast<float>(wire.GetWireDiameter());
        m_data.m_elements[m_element.GetId()] = {};
    }
    void Visit(const cadcam::qdTurningSolidDefinition<double>&) override { ThrowUnsupported(); }
    void Visit(const cadcam::qdContourTurningSolidDefinition<double>&) override { ThrowUnsupported(); }
    void Visit(const cadcam::qdMeshSolidDefinition<double>&) override
    {
        QD_NOT_BUILT_YET("cutting with tool parts that are meshes");
    }
    void Visit(const cadcam::qdExtrudedSolidDefinition<double>&) override
    {
        QD_NOT_BUILT_YET("cutting with extruded tool parts");
    }
    void Visit(const cadcam::qdRevolvedSolidDefinition<double>& solid) override
    {
        cadcam::qdMatrix<double, 3, 3> lift;
        lift(1, 2) = m_offset;
        const auto profile = cadcam::qd2dContourTransformationVisitor<double>::Transform(solid.GetProfile(), lift);
        m_data.m_profiles[m_element.GetId()] =
            misc::MakeAutoPointer<const qdvRevolvedToolElementProfileData>(profile, FindJoints(profile));
        StoreBox(m_element.GetBox());
    }
    void Visit(const cadcam::qdSolidDefinition<double>&) override
    {
        misc::ThrowException("Unsupported solid definition in qdvAdditionalToolData::PrecomputeNewTool!");
    }

private:
    [[noreturn]] static void ThrowUnsupported()
    {
        misc::ThrowException("Verifier::qdvAdditionalToolData::PrecomputeNewTool::SolidDispatcher::Visit: "
                             "Unsupported solid definition!");
    }

    /// Where the profile ends at the bottom and at the top.
    static qdvToolElementJoints FindJoints(const cadcam::qd2dContour<double>& profile)
    {
        if (profile.IsEmpty())
            return {};
        const auto start = profile.GetStartPoint();
        const auto end = profile.GetEndPoint();
        return {static_cast<float>(start.y), static_cast<float>(start.x), static_cast<float>(end.y),
            static_cast<float>(end.x)};
    }

    void StoreBox(Box box) const
    {
        ToolElementData& data = m_data.m_elements[m_element.GetId()] = {};
        if (!box.IsInitialized())
            return;
        const cadcam::qdTPoint3d<float> lift{0, 0, static_cast<float>(m_offset)};
        data.box = {box.GetMinimum() + lift, box.GetMaximum() + lift};
        const auto largest = [](float a, float b) { return std::max(std::abs(a), std::abs(b)); };
        const auto& low = data.box.GetMinimum();
        const auto& high = data.box.GetMaximum();
        data.boundingRadius =
            Length(cadcam::qdTPoint3d<float>{largest(low.x, high.x), largest(low.y, high.y), largest(low.z, high.z)});
    }

    qdvAdditionalToolData& m_data;
    const qdvToolElement& m_element;
    double m_offset; ///< of the solid above the tip
};

void qdvAdditionalToolData::PrecomputeNewTool(const qdvTool& tool)
{
    for (const qdvToolElement& element : tool.GetElements())
    {
        SolidDispatcher dispatcher(*this, element);
        element.GetSolid().AcceptVisitor(dispatcher);
    }
    m_tools[tool.GetIndex()] = ComputeToolData(tool);
}

qdvAdditionalToolData::ToolData qdvAdditionalToolData::ComputeToolData(const qdvTool& tool) const
{
    ToolData data;
    const qdvTool::Elements elements = tool.GetElements();
    for (std::size_t i = 0; i < elements.size(); ++i)
        for (std::size_t j = i + 1; j < elements.size(); ++j)
        {
            const Box& a = m_elements.at(elements[i].GetId()).box;
            const Box& b = m_elements.at(elements[j].GetId()).box;
            data.hasZOverlappingElements |= a.IsInitialized() && b.IsInitialized() &&
                                            a.GetMaximum().z > b.GetMinimum().z && b.GetMaximum().z > a.GetMinimum().z;
        }

    Box flute;
    for (const qdvToolElement& element : tool.GetElementsOfPart(qdvToolElementType::Flute))
        flute.Extend(m_elements.at(element.GetId()).box);
    if (!flute.IsInitialized())
        return data;

    data.downwardsTolerance = 1e-6f;
    for (const qdvToolElement& element : elements)
    {
        const Box& box = m_elements.at(element.GetId()).box;
        Box common = flute;
        common.Intersect(box);
        if (element.GetType() == qdvToolElementType::Flute || !common.IsInitialized() ||
            common.GetMinimum() == common.GetMaximum())
            continue;
        if (IsWithin(common, flute))
            data.downwardsTolerance = std::max(data.downwardsTolerance, GetVolume(common) / GetVolume(box));
        else if (IsWithin(common, box))
            data.downwardsTolerance = std::min(data.downwardsTolerance, -GetVolume(common) / GetVolume(flute));
    }
    return data;
}

const qdvAdditionalToolData::ToolData& qdvAdditionalToolData::GetToolData(std::int32_t toolIndex) const
{
    return Find(m_tools, toolIndex, "Verifier::qdvAdditionalToolData::GetToolData: ToolData does not exist!");
}

const qdvAdditionalToolData::ToolElementData& qdvAdditionalToolData::GetToolElementData(
    const qdvToolElementId& id) const
{
    return Find(m_elements, id, "Verifier::qdvAdditionalToolData::GetToolElementData: ToolElementData does not exist!");
}

const qdvRevolvedToolElementProfileData& qdvAdditionalToolData::GetToolElementProfileData(
    const qdvToolElementId& id) const
{
    return *Find(
        m_profiles, id, "Additional revolved data missing in qdvAdditionalToolData::GetToolElementProfileData!");
}

float qdvAdditionalToolData::GetWireDiameter(std::int32_t toolIndex) const
{
    const auto diameter = m_wireDiameters.find(toolIndex);
    return diameter == m_wireDiameters.end() ? 0 : diameter->second;
}
} // namespace Verifier
