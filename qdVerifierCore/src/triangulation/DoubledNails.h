#pragma once

#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <array>
#include <vector>

namespace Verifier::Dual
{
/// The nails of a stock that only has some along Z, with others halfway between them. There, material that ends at one
/// of two neighbours goes on, so that walls stand in the middle between the last nail inside and the first one outside:
/// where they are on average. Only walls on the faces of the workspace are known better.
class DoubledNails
{
public:
    /// Where a nail enters material and leaves it by turns, always higher than before.
    using Heights = std::vector<float>;

    explicit DoubledNails(const qdvExtFieldWorkpiece& stock);

    /// The axes of the finer grid.
    const std::array<qdvWorkpiece::Scaling, 3>& GetAxes() const { return m_axes; }

    /// Empty beyond the grid.
    Heights GetHeights(std::int32_t i, std::int32_t j) const;

    /// Of a nail's point, in the stock's coordinates.
    cadcam::qdTPoint3d<float> GetPosition(std::int32_t i, std::int32_t j, float height) const
    {
        return {m_lines[0][i].coordinate, m_lines[1][j].coordinate, m_board.GetBase() + height};
    }

private:
    struct Line
    {
        float coordinate;
        std::int32_t nail; ///< the one of the stock that stands there
        float shift;       ///< of the line from that nail
    };
    using Lines = std::vector<Line>;

    static Lines FindLines(const qdvWorkpiece::Scaling& axis, float low, float high);
    std::vector<qdvSurfaceElement> GetPoints(std::int32_t i, std::int32_t j) const;

    const qdvListSurface& m_board;
    std::array<qdvWorkpiece::Scaling, 3> m_axes;
    std::array<Lines, 2> m_lines;
};

/// How much of two nails is material on only one of them.
float GetDifference(const DoubledNails::Heights& a, const DoubledNails::Heights& b);
} // namespace Verifier::Dual
