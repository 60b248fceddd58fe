#pragma once

#include "qdVerifierUtil/src/interface/qdvAbstractRendererBase.h"
#include "qdVerifierUtil/src/interface/qdvRenderRecords.h"

#include <cstddef>

namespace VerifierUtil
{
/// Takes corners once, and triangles and lines as places in their list. When `isIndexed` is false, the corners are to
/// be used in their order.
class qdvIndexedAbstractRenderer : public qdvAbstractRendererBase
{
public:
    /// Called after `UpdateTrianglesBasic` with the same triangles. What the pointers lead to goes after the call.
    virtual void UpdateTriangles(std::uint32_t group, const qdvRenderVertex* vertices, std::size_t vertexCount,
        bool isIndexed, const std::uint32_t* indices, std::size_t indexCount,
        const qdvRenderAttributeArrays& attributes)
    {
    }
    virtual void UpdateTrianglesBasic(std::uint32_t group, const qdvRenderVertex* vertices, std::size_t vertexCount,
        bool isIndexed, const std::uint32_t* indices, std::size_t indexCount)
    {
    }
    virtual void UpdateLines(std::uint32_t group, const qdvRenderLineVertex* vertices, std::size_t vertexCount,
        bool isIndexed, const std::uint32_t* indices, std::size_t indexCount) = 0;

    void Accept(qdvAbstractRendererVisitor& visitor) override { visitor.Visit(*this); }
};
} // namespace VerifierUtil
