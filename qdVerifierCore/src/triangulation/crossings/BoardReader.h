#pragma once

#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/triangulation/crossings/BlockCrossings.h"

namespace Verifier::Dual
{
/// The end of a nail on an edge, or a crossing that has to stand in for one.
struct EdgeHit
{
    int axis;
    Place edge;
    Crossing crossing;

    bool IsOnEdgeOf(const EdgeHit& other) const
    {
        const auto& [x, y, z] = other.edge;
        return edge[0] == x && edge[1] == y && edge[2] == z && axis == other.axis;
    }
};

/// Reads the nails of one board in a block.
///
/// Cuts often end exactly in a grid plane, and then chance decides on which side of it their nails end. So a nail that
/// ends at a grid point, or almost, has no vote on whether that point is in material.
class BoardReader
{
public:
    /// An interval of material on a nail, and the grid points in it.
    struct Stretch
    {
        Place nail;
        std::int32_t first;
        std::int32_t end;
        const qdvSurfaceElement* entry;
        const qdvSurfaceElement* exit;

        const qdvSurfaceElement& GetEnd(bool isExit) const { return isExit ? *exit : *entry; }
    };

    /// How far beyond the block stretches are read, in grid points, as grooves may lead in from there.
    static constexpr std::int32_t kBeyond = 2;

    /// `uprightNails` replace those of the board if it is the only one.
    BoardReader(const qdvListSurface& board, const qdvWorkpiece::Scaling& nailAxis, const Place& firstPoint,
        const Place& size, UprightNails* uprightNails, SharpNails* sharpNails);

    /// The grid points that this board has inside the stock, and those at which its nails end, which are among them.
    const PlaceSet& GetInside() const { return m_inside; }
    const PlaceSet& GetEnds() const { return m_ends; }

    /// The grid points that ends have passed when `SharpNails` moved them. Nails across may know nothing of that.
    const PlaceSet& GetMoved() const { return m_moved; }

    /// Appends the ends of the nails, once the boards have agreed about the grid points. An end a bit beyond a point
    /// that is in air now moves to the edge before that point.
    void AddHits(const PlaceSet& inside, std::vector<EdgeHit>& hits) const;

    int GetAxis() const { return m_axis; }                                   ///< along which the nails run
    const std::vector<Stretch>& GetStretches() const { return m_stretches; } ///< nail by nail

    /// The height of a grid point on the nails.
    float GetHeight(std::int32_t point) const
    {
        return static_cast<float>(m_first[m_axis] + point) * m_nailAxis.spacing + m_start;
    }

    /// A point on a nail.
    Vector GetPosition(const Place& nail, float height) const
    {
        const std::int32_t i = m_first[m_next] + nail[m_next];
        const std::int32_t j = m_first[m_last] + nail[m_last];
        return util::FromNewZ(m_board.GetDirection(),
            Vector{m_uprightNails ? m_uprightNails->GetCoordinate(0, i) : m_board.GetFirstAxis().GetCoordinate(i),
                m_uprightNails ? m_uprightNails->GetCoordinate(1, j) : m_board.GetSecondAxis().GetCoordinate(j),
                m_board.GetBase() + height});
    }

private:
    using Points = std::span<const qdvSurfaceElement>;

    /// A slit around a single grid point that the other nails have put into material.
    enum class Slit
    {
        IsElsewhere,
        IsBelowPoint,
        IsAbovePoint
    };

    Slit FindSlit(const Stretch& low, const Stretch& high, const PlaceSet& inside) const;
    Points GetShown(const qdvNail& nail, GridPoint point) const;
    void ReadNail(const Points& nail, const Place& place);
    void AddEnd(Place place, const qdvSurfaceElement& end, std::int32_t point);
    void AddMoved(const qdvNail& nail, const Points& sharp, Place place);
    bool IsNear(const qdvSurfaceElement& end, std::int32_t point, float room) const;
    std::int32_t FindFirst(const qdvSurfaceElement& entry) const;
    std::int32_t FindEnd(const qdvSurfaceElement& exit) const;
    float ToLine(float height, float lowest) const;
    void AddHit(
        Place place, std::int32_t edge, const qdvSurfaceElement& end, bool isExit, std::vector<EdgeHit>& hits) const;
    void Fill(Place place, std::int32_t first, std::int32_t end);
    void FillStretches();

    const qdvListSurface& m_board;
    qdvWorkpiece::Scaling m_nailAxis;
    int m_axis;
    int m_next; ///< the first axis of the board
    int m_last;
    float m_start; ///< height of the first grid point on the nails
    Place m_first;
    Place m_size;
    UprightNails* m_uprightNails;
    SharpNails* m_sharpNails;
    float m_tolerance;
    PlaceSet m_inside;
    PlaceSet m_ends;
    PlaceSet m_moved;
    std::vector<Stretch> m_stretches;
};
} // namespace Verifier::Dual
