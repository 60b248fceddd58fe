#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/ConvexSolidsOfProfile.h"
#include "qdVerifierCore/SolidIntersection/src/swept/qdvUprightSweep.h"
#include "qdVerifierCore/src/triangulation/CuttingMove.h"

#include <array>
#include <map>
#include <span>
#include <vector>

namespace Verifier
{
/// What upright tools have left between nails: their ways and outlines are known exactly. It keeps what it has found,
/// for one thread.
class SweptPlaces
{
public:
    using Point = cadcam::qdTPoint3d<float>;

    static constexpr float kUnknown = 1e30f; ///< the height where no known move has been

    struct Move;
    struct Place
    {
        float height;
        Point normal;
        Point inside{};       ///< from there to the tool's way
        Move* move = nullptr; ///< that has left it
    };
    using Places = std::array<Place, SI::GridColumns::kPadding>;

    SweptPlaces(const MoveFinder& findMove, float spacing) : m_findMove(findMove), m_spacing(spacing) {}

    bool KnowsMoves() const { return static_cast<bool>(m_findMove); }

    /// Lowers places, which lie evenly along a line of the grid, to what some moves have left there, and those before
    /// and after them that go on, up to the last one that counts. Heights count from the line. Returns false if one of
    /// the moves isn't known.
    bool Lower(std::span<const std::uint32_t> moveWords, std::uint32_t lastWord, const Point& first, const Point& last,
        Places& places);

    /// The same for one that has left a place nearby.
    static bool Lower(Move& move, const Point& first, const Point& last, Places& places);

private:
    using Vector = SI::qdvUprightSweep::Vector;

    struct Solid
    {
        SI::qdvConvexSolid solid;
        SI::qdvUprightSweep sweep{}; ///< on its last way: the next one is mostly as steep
    };
    Move& FindMove(std::uint32_t moveWord);
    std::vector<Vector> FindWay(const qdvToolTrace& trace) const;
    std::vector<Solid>& FindSolids(const CuttingMove& cut);

    MoveFinder m_findMove;
    float m_spacing;
    std::map<std::uint32_t, Move> m_moves;
    std::map<std::vector<const qdvRevolvedToolElementProfileData*>, std::vector<Solid>> m_solids;
};

struct SweptPlaces::Move
{
    std::vector<Vector> way{}; ///< in straight pieces; none if it isn't known
    std::vector<Solid>* solids = nullptr;
};
} // namespace Verifier
