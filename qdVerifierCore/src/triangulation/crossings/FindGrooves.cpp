#include "qdVerifierCore/src/triangulation/crossings/FindGrooves.h"

#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/triangulation/crossings/BoardReader.h"

#include <algorithm>
#include <cmath>

namespace Verifier::Dual
{
namespace
{
using Stretch = BoardReader::Stretch;
constexpr std::int32_t kSide = PlaceSet::kSide;

/// Looks for grooves from each nail to the next one in a direction, where the material ends or where it begins.
class GrooveFinder
{
public:
    /// `across` is 0 for the first axis of the board, and 1 for the second one.
    GrooveFinder(const BoardReader& reader, int across, bool isExit, std::vector<Groove>& grooves)
        : m_reader(reader),
          m_nailAxis(reader.GetAxis()),
          m_across(across),
          m_axis((m_nailAxis + 1 + across) % 3),
          m_isExit(isExit),
          m_grooves(grooves)
    {
    }

    void Run()
    {
        constexpr float kLeastSlope = 0.2f; // of a side, else the floor may be far above where both meet
        const std::vector<Stretch>& stretches = m_reader.GetStretches();
        for (auto next = stretches.begin(); const Stretch& low : stretches)
        {
            const qdvVertexData& side = low.GetEnd(m_isExit).data;
            const float lean = side.normal[m_across];
            if (!(lean > 0) || low.nail[m_axis] + 1 == kSide || std::abs(side.normal.z) < kLeastSlope * lean ||
                (side.flags & SharpNails::kOnOutline) != 0)
                continue;
            const std::int32_t number = GetNumber(low) + (m_across == 0 ? 1 : kSide);
            while (next != stretches.end() && GetNumber(*next) < number)
                ++next;
            for (auto high = next; high != stretches.end() && GetNumber(*high) == number; ++high)
            {
                const Vector& other = high->GetEnd(m_isExit).data.normal;
                const Vector both = side.normal + other;
                if (other[m_across] < 0 && std::abs(both.z) >= std::abs(both[1 - m_across]))
                    Follow(low, *high);
            }
        }
    }

private:
    /// The number of its nail, in the order in which they were read.
    std::int32_t GetNumber(const Stretch& stretch) const
    {
        return kSide * stretch.nail[(m_nailAxis + 2) % 3] + stretch.nail[(m_nailAxis + 1) % 3];
    }

    /// Adds the edges between two nails that lie in the groove, from the ends of the nails inwards.
    void Follow(const Stretch& low, const Stretch& high)
    {
        constexpr std::int32_t kDeepest = BoardReader::kBeyond; // in grid points from the ends of nails
        const auto [first, lastFirst] = std::minmax(low.first, high.first);
        const auto [firstEnd, end] = std::minmax(low.end, high.end);
        if ((m_isExit ? end - firstEnd : lastFirst - first) > kDeepest)
            return;
        for (std::int32_t depth = 0; depth <= kDeepest; ++depth)
        {
            const std::int32_t point = m_isExit ? end - 1 - depth : first + depth;
            if (m_isExit ? point < lastFirst : point >= firstEnd)
                return;
            if (point < 0 || point >= kSide)
                continue;
            const Crossing exit = GetSide(low, point);
            const Crossing entry = GetSide(high, point);
            if (!(exit.position[m_axis] < entry.position[m_axis]))
                return;
            Place edge = low.nail;
            edge[m_nailAxis] = point;
            m_grooves.push_back({m_axis, edge, exit, entry});
        }
    }

    /// Where the surface at the end of a nail passes the height of a grid point, on the way to the other nail.
    Crossing GetSide(const Stretch& stretch, std::int32_t point) const
    {
        const auto& [end, data] = stretch.GetEnd(m_isExit);
        const float height = m_reader.GetHeight(point);
        const float lean = data.normal[m_across];
        Vector position = m_reader.GetPosition(stretch.nail, height);
        position[m_axis] += std::max((end - height) * data.normal.z, 0.0f) / lean;
        return {position, util::FromNewZ(m_nailAxis, data.normal), Crossing::kNone, lean > 0, &data};
    }

    const BoardReader& m_reader;
    int m_nailAxis;
    int m_across;
    int m_axis; ///< the same axis in the block
    bool m_isExit;
    std::vector<Groove>& m_grooves;
};
} // namespace

std::vector<Groove> FindGrooves(const BoardReader& board)
{
    std::vector<Groove> grooves;
    for (const int across : {0, 1})
        for (const bool isExit : {false, true})
            GrooveFinder(board, across, isExit, grooves).Run();
    return grooves;
}
} // namespace Verifier::Dual
