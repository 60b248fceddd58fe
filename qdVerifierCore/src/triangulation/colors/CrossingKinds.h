#pragma once

#include "qdVerifierCore/src/triangulation/colors/KindBorders.h"
#include "qdVerifierCore/src/triangulation/colors/SteepKinds.h"

#include <algorithm>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <span>
#include <utility>
#include <vector>

namespace Verifier::Dual
{
/// What the surface of a block shows at each of its crossings. Where kinds meet in a smooth face, all nails around
/// decide where the border runs, since a single one may end in a mere film.
class CrossingKinds
{
public:
    /// If `findKind` is empty, all is of one kind. All arguments must outlive this object.
    CrossingKinds(NailsInSight& nails, const BlockCrossings& crossings, SweptPlaces& swept, const KindFinder& findKind);

    SurfaceKind operator[](std::uint32_t crossing) const { return m_kinds[crossing]; }
    SurfaceKind operator[](const CrossingCorner& corner) const { return m_kinds[corner.crossing]; }

    bool AreSame(std::span<const CrossingCorner> patch) const
    {
        return std::ranges::all_of(
            patch, [&](const CrossingCorner& corner) { return (*this)[corner] == (*this)[patch.front()]; });
    }

    /// What a place shows that may be no crossing of the block.
    SurfaceKind Find(const Crossing& end, const Vector& normal) const;
    SurfaceKind Find(const qdvVertexData& data, const Vector& place) const
    {
        return m_findKind ? m_findKind(data, place) : kAnyKind;
    }

    /// Returns the borders between kinds near what lies between two grid points, with the axis along which one sees
    /// them. All blocks that know these points find the same.
    std::vector<std::pair<int, const KindBorders*>> FindBorders(const Place& low, const Place& high);

private:
    using Side = std::pair<int, bool>; ///< an axis, and whether the surface looks along it

    unsigned GetLayers(const Place& low, const Place& high) const;
    void FindAll();
    std::optional<SurfaceKind> FindOnSlope(int axis, const Place& edge, const Crossing& crossing);
    void NoteBorder(std::uint32_t crossing, std::uint32_t neighbour, unsigned layers);
    const KindBorders& GetBorders(const Side& side, std::int32_t start, std::int32_t end);

    NailsInSight& m_nails;
    const BlockCrossings& m_crossings;
    SweptPlaces& m_swept;
    const KindFinder& m_findKind;
    std::vector<SurfaceKind> m_kinds;                                           ///< by crossing
    std::vector<bool> m_areExact;                                               ///< whether the moves have told them
    std::vector<std::unique_ptr<const std::optional<SteepKinds>>> m_steepKinds; ///< by axis, Y and X of an edge
    std::map<Side, std::set<unsigned>> m_layersOfBorders;           ///< in which kinds meet, see `GetLayers`
    std::map<std::pair<Side, std::int32_t>, KindBorders> m_borders; ///< by the start of their layer, too
};
} // namespace Verifier::Dual
