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
/// What volume the material on nails stands for. Whoever counts any asks here, so all volumes add up.
///
/// Each place belongs to the nail next to it. Nails outside of the stock's space have no material and stand for
/// nothing; those beside them reach up to its faces.
///
/// Nails along three axes measure the same body, each where surfaces cross it exactly, and across it only in whole
/// cells. So the cells count whose middle lies in the body, and then what lies between them and the surface. Where that
/// is, the nails across the surface tell: each direction has the say that the normal leaves to it, the square of its
/// component, as these add up to 1. Nails next to the stock's faces stand aside of the middle of what they stand for,
/// so there the slope of the surface counts, too.
///
/// An end can't tell a chamfer from the side of a groove so shallow that no nail runs through it from side to side, and
/// leaves the same say to others. So such grooves count for less: with sides at 45 degrees for half.
///
/// Bars thinner than nails are apart count for more or less than they have, as their place between the nails decides,
/// even for less than nothing. Many of them have the right volume together, so only whoever tells one cuts it off at 0.
class NailVolumes
{
public:
    using Scaling = VerifierUtil::qdFieldCoordinateScaling;
    using Vector = cadcam::qdTPoint3d<float>;

    /// Of an axis.
    struct Lines
    {
        double start; ///< one line before the first nail
        double perLength;
        double count;
    };

    NailVolumes() = default;

    /// Without lines along one of the axes there are only nails along that one.
    NailVolumes(const std::array<Scaling, 3>& axes, const geom::TAlignedBox3<float>& space);

    /// From where to where along an axis there is what the nails of a line stand for.
    std::pair<float, float> GetReach(std::uint32_t axis, std::int32_t line) const
    {
        return {m_borders[axis][line], m_borders[axis][line + 1]};
    }

    /// What one nail stands for.
    struct Nail
    {
        /// Where a surface counts that crosses the nail at some place, with that unit normal in the nail's frame. From
        /// an entry to an exit that is the length to multiply with the area.
        double GetPlace(double place, const Vector& normal) const
        {
            if (!isThreefold)
                return place;
            constexpr double kShare = 1.0 / 3; // of the cells, which all directions count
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

    /// Below each line of an axis, and above the last one.
    const float* GetBorders(std::uint32_t axis) const { return m_borders[axis].data(); }

private:
    std::array<Lines, 3> m_lines{};
    std::array<std::vector<float>, 3> m_borders;   ///< below each line, and above the last one
    std::array<std::vector<double>, 3> m_widths;   ///< of what the nails of each line stand for
    std::array<std::vector<float>, 3> m_toMiddles; ///< from the nails of each line to the middle between its borders
    bool m_isThreefold = false;
};
} // namespace Verifier
