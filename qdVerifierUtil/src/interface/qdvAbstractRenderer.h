#pragma once

#include "qdVerifierUtil/src/interface/qdvAbstractRendererBase.h"
#include "qdVerifierUtil/src/interface/qdvRenderRecords.h"

#include <cstddef>

namespace VerifierUtil
{
/// Takes triangles and lines that each have corners of their own.
class qdvAbstractRenderer : public qdvAbstractRendererBase
{
public:
    /// Called after `UpdateTrianglesBasic` with the same triangles. What the pointers lead to goes after the call.
    virtual void UpdateTriangles(std::uint32_t group, const qdvRenderTriangle* triangles, std::size_t triangleCount,
        const qdvRenderAttributeArrays& attributes)
    {
    }
    virtual void UpdateTrianglesBasic(
        std::uint32_t group, const qdvRenderTriangle* triangles, std::size_t triangleCount)
    {
    }
    virtual void UpdateLines(std::uint32_t group, const qdvRenderLine* lines, std::size_t lineCount) = 0;

    void Accept(qdvAbstractRendererVisitor& visitor) override { visitor.Visit(*this); }
};
} // namespace VerifierUtil
