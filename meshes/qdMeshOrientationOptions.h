#pragma once

#include <cstdint>

namespace cadcam
{
/// How `qdMeshOrientationBuilder` winds triangles.
template <class T>
struct qdMeshOrientationOptions
{
    enum class Rule : std::uint32_t
    {
        Volume, ///< closed parts end with their normals outside
        Area    ///< the winding that most of a part's area has stays
    };

    bool skipDuplicates = false; ///< keeps one of several triangles with the same corners
    Rule rule = Rule::Volume;
    bool invert = false; ///< the opposite of what the rule says
    T finAngle = 0;      ///< radians; triangles that open no wider than this aren't connected at their edge; 0 for none
};
} // namespace cadcam
