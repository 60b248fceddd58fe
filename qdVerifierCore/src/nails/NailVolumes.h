#pragma once

#include "qdVerifierGeom/TAlignedBox3.h"
#include "qdVerifierUtil/src/qdFieldCoordinateScaling.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <utility>
#include <vector>

namespace Verifier
{
/// Computes the volume of the material on nails. All volumes of the library come from here, so that they add up.
///
/// Each nail stands for the space that is nearer to it than to its neighbours, but not beyond the faces of the stock.
///
/// With nails along all three axes the same body is measured three times. A nail knows exactly where a surface crosses
/// it, but across its direction it sees only whole grid cells. So the volume consists of two parts:
///
/// 1. the grid cells whose middle lies in the body, for a third in each direction;
/// 2. at each end of an interval, what lies between the cell's border and the surface, weighted with the square of the
///    normal's component along the nail. These weights add up to 1 over the three directions.
///
/// Nails next to the stock's faces don't stand in the middle of their space, so there the slope of the surface counts,
/// too.
///
/// Grooves that are so shallow that no nail runs through them from side to side are measured too small: by half, if
/// their sides slope by 45 degrees. Bars that are thinner than the distance between nails may count for too much or too
/// little, even for less than 0, depending on where they lie. Such errors cancel out over many bars, so only a result
/// that is shown to somebody may be cut off at 0.
class NailVolumes
{
public:
    using Scaling = VerifierUtil::qdFieldCoordinateScaling;
    using Vector = cadcam::qdTPoint3d<float>;

    /// The lines of an axis.
    struct Lines
    {
        double start; ///< coordinate one line before the first nail
        double perLength;
        double count;
    };

    NailVolumes() = default;

    /// For a stock with nails along one axis only, the scaling of this axis has no lines.
    NailVolumes(const std::array<Scaling, 3>& axes, const geom::TAlignedBox3<float>& space);

    /// The range along an axis that the nails of a line stand for.
    std::pair<float, float> GetReach(std::uint32_t axis, std::int32_t line) const
    {
        return {m_borders[axis][line], m_borders[axis][line + 1]};
    }

    /// Turns the points of one nail into a volume.
    struct Nail
    {
        /// Weighted position of a surface point with this unit normal, in the nail's frame. The difference between the
        /// exit and the entry of an interval, multiplied by `area`, is the interval's share of the volume.
        double GetPlace(double place, const Vector& normal) const
        {
            if (!isThreefold)
                return place;
            constexpr double kShare = 1.0 / 3; // each direction counts a third of the cells
            const auto linesBelow =
                static_cast<std::int32_t>(std::clamp((place - along.start) * along.perLength, 0.0, along.count));
            const double say = std::min(1.0f, normal.z * normal.z);
            const double slope = normal.x * toMiddleX + normal.y * toMiddleY;
            return say * place - normal.z * slope + (kShare - say) * borders[linesBelow];
        }

        double area;
        const Lines& along;
        const float* borders;
        float toMiddleX;
        float toMiddleY;
        bool isThreefold;
    };
    Nail GetNail(std::uint32_t direction, std::uint32_t i, std::uint32_t j) const
    {
        const std::uint32_t x = direction == 2 ? 0 : direction + 1;
        const std::uint32_t y = direction == 0 ? 2 : direction - 1;
        return {GetWidth(x, i) * GetWidth(y, j), m_lines[direction], m_borders[direction].data(), m_toMiddles[x][i],
            m_toMiddles[y][j], m_isThreefold};
    }

    double GetWidth(std::uint32_t axis, std::uint32_t line) const { return m_widths[axis][line]; }

    /// The borders between the spaces of an axis's lines: below each line, and above the last one.
    const float* GetBorders(std::uint32_t axis) const { return m_borders[axis].data(); }

private:
    std::array<Lines, 3> m_lines{};
    std::array<std::vector<float>, 3> m_borders;   ///< below each line, and above the last one
    std::array<std::vector<double>, 3> m_widths;   ///< width of the space that the nails of each line stand for
    std::array<std::vector<float>, 3> m_toMiddles; ///< from the nails of each line to the middle between its borders
    bool m_isThreefold = false;
};
} // namespace Verifier
