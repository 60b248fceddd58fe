#pragma once

#include "qdVerifierCore/src/nails/GridPoint.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <deque>
#include <optional>
#include <span>

namespace Verifier::Dual
{
/// The nails of a stock as pictures need them: what is narrower than the nails' distance is met by some nails and
/// missed by others, so fillets are shown as the corners that they round, and the floors of engraved lines as their
/// edges.
class SharpNails
{
public:
    static constexpr float kFarthest = 2.5f; ///< that an end moves, in nail distances

    using Points = std::span<const qdvSurfaceElement>;

    struct Heights
    {
        float low;
        float high;
        bool Contain(double height) const { return height >= low && height <= high; }
    };

    explicit SharpNails(const qdvExtFieldWorkpiece& stock) : m_stock(stock) {}

    /// They last as long as this object.
    Points Get(const qdvListSurface& board, GridPoint nail, float low, float high);

    /// Whether nails have been asked that lie farther away.
    bool LooksFar() const { return m_looksFar; }

private:
    struct Floor
    {
        cadcam::qdTPoint3d<float> normal;
        float height;
    };

    std::optional<Floor> FindFloorUnderFillet(
        const qdvListSurface& board, GridPoint nail, const qdvSurfaceElement& point, bool isExit, const Heights& near);

    std::optional<Floor> FindBesideNarrow(
        const qdvListSurface& board, GridPoint nail, const qdvSurfaceElement& point, bool isExit, const Heights& near);

    const qdvExtFieldWorkpiece& m_stock;
    bool m_looksFar = false;
    std::deque<std::vector<qdvSurfaceElement>> m_changed;
};
} // namespace Verifier::Dual
