#pragma once

#include "foundation/qdAutoPointer.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qdvRevolvedToolElementProfileData.h"
#include "qdVerifierCore/SolidIntersection/src/swept/qdvConvexSolid.h"
#include "qdVerifierCore/src/tooltraces/qdvToolMove.h"
#include "qdVerifierGeom/TAlignedBox3.h"

#include <algorithm>
#include <array>
#include <deque>
#include <functional>
#include <span>
#include <utility>
#include <vector>

namespace Verifier
{
/// The ways on which upright tools of revolution have cut a height field, in straight pieces and arcs. So many may pass
/// a place that they are kept in boxes, and boxes in larger ones: what follows each other mostly lies side by side.
class ToolWays
{
public:
    using Box = geom::TAlignedBox3<float>;

    static constexpr std::size_t kInBox = 8; ///< pieces, or smaller boxes

    /// From the start of the tip to its end.
    struct Piece
    {
        Box::Vector from;
        Box::Vector to;
        std::uint32_t moveWord; ///< as nails have it, without the part
        float bend = 0;         ///< of an arc, seen from above: to the left, by its radius

        /// Holds arcs of up to a third of a turn.
        Box GetBox() const
        {
            const auto way = to - from;
            const float aside = (way.x * way.x + way.y * way.y) * std::abs(bend) / 6;
            return Box::Between(from, to).Grown({aside, aside, 0});
        }

        /// After a share of the way.
        Box::Vector GetPlace(float share) const;

        /// Seen from above.
        Box::Vector FindNearest(const Box::Vector& place) const;

        /// In space, unless it is an arc.
        Box::Vector FindNearestTip(const Box::Vector& place) const;
    };

    /// What cuts of a tool.
    struct Part
    {
        misc::qdAutoPointer<const qdvRevolvedToolElementProfileData> profile;
        std::uint32_t number; ///< as nails have it

        friend bool operator==(const Part&, const Part&) = default;
    };

    struct Cutter
    {
        Cutter(const Part& part, float deviation);

        /// No surface that it leaves there is lower, when the tip comes no nearer.
        float GetLeastHeight(float distance) const;

        Part part;
        std::vector<SI::qdvConvexSolid> solids;
        std::vector<cadcam::qd2dArc<double>> hollows{}; ///< of its outline, but for tiny ones
        float radius = 0;
        float length = 0;                ///< above the tip
        std::array<float, 16> heights{}; ///< above the tip, of its lower side: from the axis out to the radius
    };

    /// All ways of some parts that cut together.
    struct Group
    {
        std::vector<Cutter> cutters;
        std::vector<Piece> pieces{};
        std::vector<std::vector<Box>> boxes{}; ///< around pieces, around those boxes, and so on

        void Add(const Piece& piece);

        /// Those that come into a box.
        std::vector<Piece> FindPieces(const Box& box) const;
    };

    explicit ToolWays(float spacing = 1) : m_spacing(spacing) {}

    /// Of the stock where no tool has been; infinite unless that is flat.
    float GetUncutTop() const { return m_uncutTop; }
    void SetUncutTop(float height) { m_uncutTop = height; }

    /// What a part of a tool has done in one move.
    struct Cut
    {
        const Cutter* cutter = nullptr; ///< none if that isn't known
        const qdvToolTrace* trace = nullptr;
        std::span<const Piece> pieces{}; ///< none unless the tool stands upright
    };

    Cut FindCut(std::uint32_t moveWord) const;

    /// Whether a tool went over all of the places, no higher than these are, on one piece of its way. Then it has left
    /// nothing between them either.
    bool HavePassed(std::span<const Box::Vector> places) const;

    const std::deque<Group>& GetGroups() const { return m_groups; }
    bool HasHollows() const { return m_hasHollows; }
    float GetSpacing() const { return m_spacing; }
    std::uint64_t GetMoveCount() const { return m_moves.size(); }
    const qdvToolMove* GetMove(std::uint64_t number) const { return m_moves[number].first.get(); }

    /// The next move, with the parts that have cut.
    void Add(boost::intrusive_ptr<const qdvToolMove> move, std::span<const Part> parts);

    /// Forgets all later moves.
    void GoBack(std::uint64_t moveCount);

    /// In nail distances: so much farther surfaces look at changes than at ways.
    static constexpr float kLookedAround = 3;

    /// Where ways have come or gone, and may have changed what lies between the nails; narrower by that.
    const std::vector<Box>& GetChanges() const { return m_changes; }
    void ForgetChanges(const std::function<bool(const Box&)>& isKnown) { std::erase_if(m_changes, isKnown); }

private:
    Group& FindGroup(std::span<const Part> parts);
    void AddChange(const Group& group, const Piece& piece);

    float m_spacing; ///< of the nails
    float m_uncutTop = Box::kFar;
    std::deque<Group> m_groups;
    bool m_hasHollows = false; ///< some cutter
    std::vector<Box> m_changes;
    std::vector<std::pair<boost::intrusive_ptr<const qdvToolMove>, const Group*>> m_moves; ///< and what cut
};
} // namespace Verifier
