#pragma once

#include "qdVerifierCore/src/collision/MeasureClearance.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

#include <array>
#include <functional>
#include <map>
#include <mutex>

namespace Verifier
{
/// Finds where an obstacle comes nearest to each chunk of a stock.
class ClearanceMeter
{
public:
    /// What is farther away than the reach doesn't count.
    ClearanceMeter(const qdvExtFieldWorkpiece& stock, float reach);

    /// An obstacle may lie in the material and not come near its surface.
    void MeasureInside(const cadcam::TriangleTree& mesh, const MATH::Frame<float>& placement);

    using Corners = std::array<cadcam::TriangleTree::ExactPoint, 3>;
    using Measure = std::function<void(const Corners& piece, const Corners& placed)>;

    /// Calls `measure` for the pieces of a triangle of the stock, also with the corners where the obstacle sees them.
    using Placer = std::function<void(const Corners& triangle, const Measure& measure)>;

    /// In a region of the stock.
    void MeasureSurface(const qdvWorkpiece::Box& region, const cadcam::TriangleTree& obstacle, const Placer& place);

    std::vector<Clearance> GetAll() const; ///< by chunk

private:
    float GetLimit(std::int32_t chunkId);
    float Add(const Clearance& clearance);

    const qdvExtFieldWorkpiece& m_stock;
    float m_tolerance; ///< distances within it are one
    float m_reach;
    std::mutex m_mutex;
    std::map<std::int32_t, Clearance> m_clearances;
};
} // namespace Verifier
