#pragma once

#include <limits>
#include <utility>

namespace Verifier
{
struct qdvVertexData;

/// Finds the smallest and the largest deviation from the targets among nail points.
class DeviationExtent
{
public:
    /// A deviation that reaches the limit counts as none.
    void Add(const qdvVertexData& data, float limit);

    /// Twice 0 when no point has one.
    std::pair<float, float> Get() const;

private:
    float m_smallest = std::numeric_limits<float>::max();
    float m_largest = std::numeric_limits<float>::lowest();
};
} // namespace Verifier
