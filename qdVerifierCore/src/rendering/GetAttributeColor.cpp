/*
 * Turns an attribute of a place into one of five colours. The attribute is first reduced to an
 * integer, whose remainder by five selects the colour, so values that differ by a multiple of five
 * look the same.
 */
#include "qdVerifierCore/src/rendering/GetAttributeColor.h"

#include "foundation/qdException.h"
#include "qdVerifierCore/src/nails/qdvVertexData.h"
#include "qdVerifierUtil/src/interface/qdDrawingTypes.h"

#include <algorithm>

namespace Verifier
{
namespace
{
std::int32_t GetValue(std::uint32_t attribute, const qdvVertexData& data, const SurfaceLook& look)
{
    using Options = VerifierUtil::RenderOptions;
    constexpr float kStepsPerUnit = 100;
    constexpr float kMost = 1e9f;
    switch (attribute)
    {
    case Options::RequestDeviationAttributes:
        // Clamping keeps the value within the range of the integer, as converting a larger float
        // would be undefined. Fractions are cut off towards zero.
        return static_cast<std::int32_t>(std::clamp(data.GetDeviation() * kStepsPerUnit, -kMost, kMost));
    case Options::RequestOperationIdAttributes:
        return look.operation;
    case Options::RequestCollisionAttributes:
        // The two values select the first colour for a collision and, as -1 wraps around, the last
        // for all else.
        return look.isCollision ? 0 : -1;
    case Options::RequestChunkIdAttributes:
        return look.chunk;
    case Options::RequestToolIdAttributes:
        return look.tool;
    case Options::RequestModeIdAttributes:
        return look.mode;
    default:
        misc::ThrowException("VerifierUtil::qdvAbstractRendererImplementationBase::ColorForAttribute: "
                             "unknown visualization attribute set!");
    }
}
} // namespace

qdvColorData GetAttributeColor(std::uint32_t attribute, const qdvVertexData& data, const SurfaceLook& look)
{
    static const std::array kColors{qdvColorData::FromFloats(0.82f, 0.067f, 0.255f, 1),
        qdvColorData::FromFloats(0, 0.695f, 0.349f, 1), qdvColorData::FromFloats(0, 0.682f, 0.859f, 1),
        qdvColorData::FromFloats(0.953f, 0.467f, 0.201f, 1), qdvColorData::FromFloats(1, 0.769f, 0.145f, 1)};
    constexpr auto kCount = static_cast<std::int32_t>(kColors.size());
    if (attribute == VerifierUtil::RenderOptions::RequestDeviationAttributes && !data.HasDeviation())
        return look.color;
    // The remainder of a negative number is negative in C++, hence the second step: a deviation of
    // -0.025 gives -2, then 3.
    return kColors[(GetValue(attribute, data, look) % kCount + kCount) % kCount];
}
} // namespace Verifier
