/*
 * Works out ahead of time the boxes, profiles and sizes of a tool, which are then looked up by
 * tool index or element id. PrecomputeNewTool has Precompute call AddElement for the elements in
 * the tool's order, and then derives the values of the whole tool from their boxes. The results
 * lie in m_tools, where an id's element index is the place in that order. Some lookups accept an
 * unknown id and return null, false or 0, while others demand that the tool was precomputed first.
 */
#include "qdVerifierCore/src/tooltraces/qdvAdditionalToolData.h"

#include "foundation/Require.h"
#include "geometry2d/qdvRevolvedToolElementProfileData.h"
#include "geometry2d/shaping/qd2dTranslator.h"
#include "qdVerifierCore/src/tooltraces/ExportProfile.h"
#include "qdVerifierCore/src/tooltraces/FindToolJoints.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "settings/qdDebugSettings.h"
#include "tools/parts/AllSolidDefinitions.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Verifier
{
namespace
{
using Box = cadcam::qd3dBoundingBox<float>;

float GetVolume(const Box& box)
{
    const auto size = box.GetSize();
    return size.x * size.y * size.z;
}

/// Whether a box leaves room on both sides of another, in X or in Y.
bool IsWithin(const Box& inner, const Box& outer)
{
    // One direction is enough: 2 to 4 lies within 0 to 10 in X, whatever Y does. Sides that touch
    // leave no room.
    return (inner.GetMinimum().x > outer.GetMinimum().x && outer.GetMaximum().x > inner.GetMaximum().x) ||
           (inner.GetMinimum().y > outer.GetMinimum().y && outer.GetMaximum().y > inner.GetMaximum().y);
}

void SetBox(qdvAdditionalToolData::ToolElementData& data, const Box& box, double height)
{
    if (!box.IsInitialized())
        return;
    // The box comes in the solid's own heights; the lift makes it count from the tip.
    const cadcam::qdTPoint3d<float> lift{0, 0, static_cast<float>(height)};
    data.box = {box.GetMinimum() + lift, box.GetMaximum() + lift};
    // The farther side counts on each axis, so that a sphere about the tip holds the whole box:
    // one from (-3, -4, 0) to (3, 4, 12) gives 3, 4 and 12, and so a radius of 13.
    const auto largest = [](float a, float b) { return std::max(std::abs(a), std::abs(b)); };
    const auto& low = data.box.GetMinimum();
    const auto& high = data.box.GetMaximum();
    data.boundingRadius =
        Length(cadcam::qdTPoint3d<float>{largest(low.x, high.x), largest(low.y, high.y), largest(low.z, high.z)});
}

std::string GetProfileFileName(const qdvToolElement& element)
{
    // Element 1 of tool 3, with type 2, gives tool3_element3-1_type2.txt.
    const std::string tool = std::to_string(element.GetId().toolIndex);
    return "tool" + tool + "_element" + tool + "-" + std::to_string(element.GetId().elementIndex) + "_type" +
           std::to_string(static_cast<std::uint32_t>(element.GetType())) + ".txt";
}
} // namespace

/// Computes what one element needs, by the kind of its solid.
void qdvAdditionalToolData::AddElement(Tool& tool, const qdvToolElement& element, const qdvToolElementJoints& joints)
{
    constexpr double kSmallest = 1e-6;
    const qdvTransform3d& transform = element.GetSolidTransform();
    // A solid may only be shifted along the tool's axis, because nothing but the height is used
    // below. A rotation with a w of 1 or of -1 turns nothing, hence the inner absolute value.
    if (std::abs(std::abs(transform.rotation.w) - 1) > kSmallest || std::abs(transform.position.x) > kSmallest ||
        std::abs(transform.position.y) > kSmallest)
        misc::ThrowException("Verifier::qdvAdditionalToolData::PrecomputeNewTool::SolidDispatcher::SolidDispatcher: "
                             "Unexpected solid transform");

    // Every kind gets an entry, even a wire that leaves it empty, so that the indices stay those
    // of the tool's elements.
    Element& result = tool.elements.emplace_back();
    const double height = transform.position.z; // of the solid above the tip
    using Solid = cadcam::qdSolidDefinition<double>;
    misc::Visit(
        element.GetSolid(), &Solid::AcceptVisitor,
        [&](const cadcam::qdWireSolidDefinition<double>& wire)
        { tool.wireDiameter = static_cast<float>(wire.GetWireDiameter()); },
        [&](const cadcam::qdMeshSolidDefinition<double>&) { SetBox(result.data, element.GetBox(), height); },
        [&](const cadcam::qdExtrudedSolidDefinition<double>& solid)
        {
            result.extruded = misc::MakeAutoPointer<const cadcam::qdExtrudedSolidDefinition<double>>(solid);
            SetBox(result.data, element.GetBox(), height);
        },
        [&](const cadcam::qdRevolvedSolidDefinition<double>& solid)
        {
            // The profile must move by the same height as the box, so that both count from the
            // tip.
            const auto profile = cadcam::qd2dTranslator::Translate(solid.GetProfile(), {0, height});
            result.profile = misc::MakeAutoPointer<const qdvRevolvedToolElementProfileData>(profile, joints);
            SetBox(result.data, element.GetBox(), height);
        },
        [](const cadcam::qdTypedExtrudedSolidDefinition<double>&)
        {
            misc::ThrowException("Verifier::qdvAdditionalToolData::PrecomputeNewTool::SolidDispatcher::Visit: "
                                 "Unsupported solid definition!");
        },
        [](const Solid&)
        { misc::ThrowException("Unsupported solid definition in qdvAdditionalToolData::PrecomputeNewTool!"); });
}

void qdvAdditionalToolData::PrecomputeNewTool(const qdvTool& tool)
{
    const Tool* const previous = FindTool(tool.GetIndex() - 1);
    // The definition is compared by address, so tools that follow each other and share one copy
    // the result instead of computing it again.
    const bool isSame = previous && previous->definition == &tool.GetToolDefinition();
    Tool result = isSame ? *previous : Precompute(tool);
    if (qdDebugSettings::GetExportToolProfiles())
        for (std::size_t i = 0; i < result.elements.size(); ++i)
            if (const auto& profile = result.elements[i].profile)
                ExportProfile(GetProfileFileName(tool.GetElements()[i]), *profile);
    m_tools.insert_or_assign(tool.GetIndex(), std::move(result));
}

auto qdvAdditionalToolData::Precompute(const qdvTool& tool) -> Tool
{
    Tool result;
    result.definition = &tool.GetToolDefinition();
    const std::vector<qdvToolElementJoints> joints = FindToolJoints(tool);
    for (std::size_t i = 0; i < joints.size(); ++i)
        AddElement(result, tool.GetElements()[i], joints[i]);
    result.data = ComputeToolData(tool, result.elements);
    // A wire sets no box and would add nothing to the reach, so the tool counts as unlimited.
    if (result.wireDiameter > 0)
        result.data.reach = std::numeric_limits<float>::max();
    return result;
}

qdvAdditionalToolData::ToolData qdvAdditionalToolData::ComputeToolData(
    const qdvTool& tool, const std::vector<Element>& elements)
{
    ToolData data;
    for (const Element& element : elements)
        data.reach = std::max(data.reach, element.data.boundingRadius);
    for (std::size_t i = 0; i < elements.size(); ++i)
        for (std::size_t j = i + 1; j < elements.size(); ++j)
        {
            const Box& a = elements[i].data.box;
            const Box& b = elements[j].data.box;
            // Elements that only touch don't count: 0 to 10 and 10 to 30 don't overlap, but 0 to
            // 10 and 9 to 30 do.
            data.hasZOverlappingElements |= a.IsInitialized() && b.IsInitialized() &&
                                            a.GetMaximum().z > b.GetMinimum().z && b.GetMaximum().z > a.GetMinimum().z;
        }

    const std::size_t fluteCount = tool.GetElementsOfPart(qdvToolElementType::Flute).size(); // they come first
    Box flute;
    for (std::size_t i = 0; i < fluteCount; ++i)
        flute.Extend(elements[i].data.box);
    // Without a flute box there is nothing to compare, and the tolerance keeps its default.
    if (!flute.IsInitialized())
        return data;

    // This value stays when no other element reaches into the flute.
    data.downwardsTolerance = 1e-6f;
    for (std::size_t i = fluteCount; i < elements.size(); ++i)
    {
        const Box& box = elements[i].data.box;
        Box common = flute;
        common.Intersect(box);
        if (!common.IsInitialized() || common.GetMinimum() == common.GetMaximum())
            continue;
        const bool isWithinFlute = IsWithin(common, flute);
        // The share is taken of the element if it leaves room inside the flute, and of the flute
        // otherwise.
        const float volume = GetVolume(isWithinFlute ? box : flute);
        // Flat boxes would divide by 0; in this form the test skips NaN too.
        if (!(volume > 0))
            continue;
        // A narrower element raises the tolerance to the share of it that is sunk in the flute.
        // With a flute of 10 x 10 x 20 and a shaft of 6 x 6 x 30 from height 15, they have 6 x 6 x
        // 5 = 180 of the shaft's 1080 in common, about 0.17.
        if (isWithinFlute)
            data.downwardsTolerance = std::max(data.downwardsTolerance, GetVolume(common) / volume);
        else if (IsWithin(common, box))
            data.downwardsTolerance = std::min(data.downwardsTolerance, -GetVolume(common) / volume);
    }
    return data;
}

auto qdvAdditionalToolData::FindTool(std::int32_t toolIndex) const -> const Tool*
{
    const auto tool = m_tools.find(toolIndex);
    return tool == m_tools.end() ? nullptr : &tool->second;
}

auto qdvAdditionalToolData::FindElement(const qdvToolElementId& id) const -> const Element*
{
    const Tool* const tool = FindTool(id.toolIndex);
    // As an unsigned number, -1 becomes 4294967295, so one comparison rejects negative indices and
    // those past the end.
    const auto index = static_cast<std::uint32_t>(id.elementIndex);
    return tool && index < tool->elements.size() ? &tool->elements[index] : nullptr;
}

const qdvAdditionalToolData::ToolData& qdvAdditionalToolData::GetToolData(std::int32_t toolIndex) const
{
    const Tool* const tool = FindTool(toolIndex);
    misc::Require(tool, "Verifier::qdvAdditionalToolData::GetToolData: ToolData does not exist!");
    return tool->data;
}

bool qdvAdditionalToolData::HasZOverlappingElements(std::int32_t toolIndex) const
{
    const Tool* const tool = FindTool(toolIndex);
    misc::Require(tool, "Verifier::qdvAdditionalToolData::HasZOverlappingElements: Info about overlapping is missing!");
    return tool->data.hasZOverlappingElements;
}

float qdvAdditionalToolData::GetDownwardsTolerance(std::int32_t toolIndex) const
{
    const Tool* const tool = FindTool(toolIndex);
    misc::Require(tool, "Verifier::qdvAdditionalToolData::GetDownwardsTolerance: "
                        "Info about downwards move tolerance is missing!");
    return tool->data.downwardsTolerance;
}

float qdvAdditionalToolData::GetWireDiameter(std::int32_t toolIndex) const
{
    const Tool* const tool = FindTool(toolIndex);
    // An unknown tool gives 0, just like a tool without a wire.
    return tool ? tool->wireDiameter : 0;
}

bool qdvAdditionalToolData::HasToolElementProfileData(const qdvToolElementId& id) const
{
    const Element* const element = FindElement(id);
    return element && element->profile;
}

bool qdvAdditionalToolData::IsEmpty(const qdvToolElementId& id) const
{
    // Without a profile, an element is empty when it has no box and its tool has no wire. An
    // unknown element fails in GetToolElementData.
    if (!HasToolElementProfileData(id))
        return !GetToolElementData(id).box.IsInitialized() && GetWireDiameter(id.toolIndex) == 0;
    const qdvRevolvedToolElementProfileData& profile = GetToolElementProfileData(id);
    // A profile needs both width and height; the negation makes NaN count as empty.
    return !(profile.GetDiameter() > 0 && profile.GetHeightSpan() > 0);
}

misc::qdAutoPointer<const qdvRevolvedToolElementProfileData> qdvAdditionalToolData::FindToolElementProfile(
    const qdvToolElementId& id) const
{
    const Element* const element = FindElement(id);
    // Callers that can do without a profile get null here, where GetToolElementProfileData would
    // fail.
    return element ? element->profile : nullptr;
}

bool qdvAdditionalToolData::HasExtrudedToolElementData(const qdvToolElementId& id) const
{
    const Element* const element = FindElement(id);
    return element && element->extruded;
}

// The reference holds until PrecomputeNewTool runs again for the same tool index, as that replaces
// the elements.
const qdvAdditionalToolData::ToolElementData& qdvAdditionalToolData::GetToolElementData(
    const qdvToolElementId& id) const
{
    const Element* const element = FindElement(id);
    misc::Require(element, "Verifier::qdvAdditionalToolData::GetToolElementData: ToolElementData does not exist!");
    return element->data;
}

const qdvRevolvedToolElementProfileData& qdvAdditionalToolData::GetToolElementProfileData(
    const qdvToolElementId& id) const
{
    misc::Require(HasToolElementProfileData(id),
        "Additional revolved data missing in qdvAdditionalToolData::GetToolElementProfileData!");
    // The check above covers both the element and its profile, so neither is null here.
    return *FindElement(id)->profile;
}

const cadcam::qdExtrudedSolidDefinition<double>& qdvAdditionalToolData::GetExtrudedToolElementData(
    const qdvToolElementId& id) const
{
    misc::Require(HasExtrudedToolElementData(id), "Verifier::qdvAdditionalToolData::GetExtrudedToolElementData: "
                                                  "Additional extruded data missing!");
    return *FindElement(id)->extruded;
}
} // namespace Verifier
