#pragma once
#include <string>

#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/triangulation/CellPatches.h"
#include "qdVerifierCore/src/triangulation/FieldBorders.h"
#include "qdVerifierCore/src/triangulation/JoinFaces.h"

namespace Verifier::Dual
{
/// What kinds a surface shows in a block, and where they meet. To the nails of a board, what looks to one side along
/// them is a height field, and there both are found.
class KindBorders
{
public:
    static constexpr std::int32_t kReach = kReachOfFaces + WallPassage::kSight; ///< from the block, in nails
    static constexpr float kSmooth = 0.8f; ///< the cosine between normals; where more turns, no nails surround a border

    /// For what looks to the same side as a place, as far as the nails around the block end next to its height.
    KindBorders(const qdvExtFieldWorkpiece& stock, const qdvListSurface& board, const Place& firstPoint,
        const Crossing& place, const KindFinder& findKind, const ToolWays* ways);

    /// What a crossing shows that tells a kind of its own.
    SurfaceKind FindKind(SurfaceKind own, const Crossing& place) const;

    /// Where a border passes a cell with that box, if it does so in a smooth surface between its four nails. Unless
    /// only these cross the surface there, others may tell it better.
    std::optional<Vector> FindBorder(const Place& place, const geom::TAlignedBox3<float>& box, bool isAlongAxis) const;

    std::string Tell(SurfaceKind own, const Crossing& place) const;
private:
    /// A surface with that normal in the field.
    bool MeetsBest(const Vector& normal) const
    {
        return m_isAlone || normal.z >= std::max(std::abs(normal.x), std::abs(normal.y));
    }

    /// Through a grid point.
    GridPoint GetNail(const Place& point) const
    {
        return {point[(m_board.GetDirection() + 1) % 3], point[(m_board.GetDirection() + 2) % 3]};
    }
    Vector ToField(Vector vector) const
    {
        vector[m_board.GetDirection()] *= m_side;
        return util::ToNewZ(m_board.GetDirection(), vector);
    }
    Vector ToStock(const Vector& vector) const
    {
        return util::FromNewZ(m_board.GetDirection(), Vector{vector.x, vector.y, vector.z * m_side});
    }

    const qdvListSurface& m_board;
    float m_side;   ///< 1 if heights grow along the nails, else -1
    bool m_isAlone; ///< no other board meets steep surfaces better
    const ToolWays* m_ways; ///< over that field, if they are known
    qdvHeightField2d m_field;
    GridPart<SurfaceKind> m_kinds;
    std::optional<FieldBorders> m_borders;
};
} // namespace Verifier::Dual
