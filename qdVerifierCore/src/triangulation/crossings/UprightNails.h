#pragma once

#include "qdVerifierCore/src/nails/FollowWall.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <array>
#include <deque>
#include <map>
#include <span>
#include <utility>
#include <vector>

namespace Verifier::Dual
{
/// The nails of a stock that only has nails along Z, as its surface needs them. Nothing is outside of the workspace,
/// whose faces are known exactly. So nails that stand just outside move to its faces, and get the surfaces of the nails
/// just inside, unless these stand on the faces anyway. Only for one thread.
class UprightNails
{
public:
    static constexpr std::int32_t kSight = 2 * WallPassage::kSight; ///< nails farther away don't change the surface

    /// Where a nail enters material and leaves it by turns.
    using Points = std::span<const qdvSurfaceElement>;

    explicit UprightNails(const qdvExtFieldWorkpiece& stock);

    /// Returns the ends of a nail; none outside of the workspace.
    Points Get(std::int32_t i, std::int32_t j);

    /// Returns what made the wall between a nail that is in material at a height and a neighbour that isn't. The data
    /// lasts as long as this object.
    const qdvVertexData& FindWallData(GridPoint filled, GridPoint empty, float height);

    bool Contains(std::int32_t i, std::int32_t j) const { return m_axes[0].Contains(i) && m_axes[1].Contains(j); }

    const qdvExtFieldWorkpiece& GetStock() const { return m_stock; }

    /// The space in which nails were asked. All of a nail counts.
    geom::TAlignedBox3<float> GetSight() const;

    /// The height from which those of the ends count.
    float GetBase() const { return m_board.GetBase(); }

    float GetSpacing(int axis) const { return m_axes[axis].scaling.spacing; }

    /// The coordinate of a line of nails across X (0) or Y (1). Lines outside of the workspace are on its faces.
    float GetCoordinate(int axis, std::int32_t line) const;

private:
    struct Axis
    {
        qdvWorkpiece::Scaling scaling;
        float low; ///< faces of the workspace
        float high;
        std::int32_t first; ///< lines that have nails
        std::int32_t last;
        bool isFirstMoved;
        bool isLastMoved;

        bool Contains(std::int32_t line) const { return line >= first && line <= last; }
    };

    static Axis MakeAxis(const qdvWorkpiece::Scaling& scaling, float low, float high);
    static std::pair<std::int32_t, float> FindSource(const Axis& axis, std::int32_t line);

    bool IsRound(GridPoint nail, GridPoint inwards, float height);
    GridPoint FindBesideWall(GridPoint empty, float height);
    void Note(std::int32_t i, std::int32_t j)
    {
        m_asked.Extend(cadcam::qdTPoint3d<float>(static_cast<float>(i), static_cast<float>(j), 0));
    }

    const qdvExtFieldWorkpiece& m_stock;
    const qdvListSurface& m_board;
    std::array<Axis, 2> m_axes;
    float m_lowest; ///< height within the workspace
    float m_highest;
    geom::TAlignedBox3<float> m_asked; ///< around the numbers of all nails that somebody has asked for
    std::map<GridPoint, std::vector<qdvSurfaceElement>> m_moved;
    std::deque<qdvVertexData> m_wallData;
};
} // namespace Verifier::Dual
