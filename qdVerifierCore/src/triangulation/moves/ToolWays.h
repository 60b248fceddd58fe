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
#include <unordered_set>
#include <utility>
#include <vector>

namespace Verifier
{
/// Remembers the moves that have cut the stock with upright tools of revolution, in straight pieces and arcs. Pictures
/// and meshes ask them what lies between the nails.
///
/// Very many moves may pass one place. To find those quickly, pieces that follow each other, and so mostly lie side by
/// side, are kept in boxes, and these in larger boxes.
class ToolWays
{
public:
    using Box = geom::TAlignedBox3<float>;

    static constexpr std::size_t kInBox = 8; ///< pieces, or smaller boxes

    /// A piece of the way of a tool's tip.
    struct Piece
    {
        Box::Vector from;
        Box::Vector to;
        std::uint32_t moveWord; ///< the move, as nails store it, but without the part of the tool
        /// 0 for a straight piece; for an arc 1 / radius, positive if it bends to the left, seen from above.
        float bend = 0;
        bool isRepeated = false; ///< whether these parts have gone there before, so that the piece takes nothing more

        /// A box around the piece, empty if that is repeated. An arc may be up to a third of a turn.
        Box GetBox() const
        {
            const auto way = to - from;
            const float aside = (way.x * way.x + way.y * way.y) * std::abs(bend) / 6;
            return isRepeated ? Box() : Box::Between(from, to).Grown({aside, aside, 0});
        }

        /// The place of the tip after a share of the way.
        Box::Vector GetPlace(float share) const;

        /// The place of the tip that is nearest to a place, seen from above.
        Box::Vector FindNearest(const Box::Vector& place) const;

        /// The place of the tip that is nearest in space; for an arc, seen from above.
        Box::Vector FindNearestTip(const Box::Vector& place) const;
    };

    /// A part of a tool that cuts.
    struct Part
    {
        misc::qdAutoPointer<const qdvRevolvedToolElementProfileData> profile;
        std::uint32_t number; ///< the number of the part, as nails store it

        friend bool operator==(const Part&, const Part&) = default;
    };

    /// A part of a tool, with what is computed from its outline.
    struct Cutter
    {
        Cutter(const Part& part, float deviation);

        /// How high above the tip the cutter leaves material at least, so far from the tip.
        float GetLeastHeight(float distance) const;

        Part part;
        std::vector<SI::qdvConvexSolid> solids;
        std::vector<cadcam::qd2dArc<double>> hollows{}; ///< the hollow arcs of its outline, but for tiny ones
        float radius = 0;
        float length = 0;                ///< above the tip
        std::array<float, 16> heights{}; ///< how high its lower side is above the tip, from the axis out to the radius
    };

    /// All pieces of the ways of parts that cut together.
    struct Group
    {
        std::vector<Cutter> cutters;
        std::vector<Piece> pieces{};
        /// Around each piece, around each `kInBox` of those boxes, and so on.
        std::vector<std::vector<Box>> boxes = std::vector<std::vector<Box>>(1);
        std::unordered_set<std::uint64_t> known{}; ///< hashes of the pieces

        void Add(Piece piece);

        /// The pieces that reach a box.
        std::vector<Piece> FindPieces(const Box& box) const;
    };

    explicit ToolWays(float spacing = 1) : m_spacing(spacing) {}

    /// The height of the stock where no tool has been; infinite unless that is flat.
    float GetUncutTop() const { return m_uncutTop; }
    void SetUncutTop(float height) { m_uncutTop = height; }

    /// What a part of a tool has done in one move.
    struct Cut
    {
        const Cutter* cutter = nullptr; ///< null if that isn't known
        const qdvToolTrace* trace = nullptr;
        std::span<const Piece> pieces{}; ///< empty unless the tool is upright
    };

    Cut FindCut(std::uint32_t moveWord) const;

    /// The same without the pieces, which take time to find.
    const Cutter* FindCutter(std::uint32_t moveWord) const;

    /// Whether one piece of a way went over all of the places, no higher than these are. Then there is nothing between
    /// them either.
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

    /// How many nail distances farther surfaces look around changes than around ways.
    static constexpr float kLookedAround = 3;

    /// The boxes in which ways have come or gone, which may have changed what lies between the nails. They are narrower
    /// by `kLookedAround`, which the surfaces add.
    const std::vector<Box>& GetChanges() const { return m_changes; }
    void ForgetChanges(const std::function<bool(const Box&)>& isKnown) { std::erase_if(m_changes, isKnown); }

private:
    Group& FindGroup(std::span<const Part> parts);
    void AddChange(const Group& group, const Piece& piece);

    float m_spacing; ///< of the nails
    float m_uncutTop = Box::kFar;
    std::deque<Group> m_groups;
    bool m_hasHollows = false; ///< whether some cutter has hollow arcs
    std::vector<Box> m_changes;
    /// All moves, with the parts that cut.
    std::vector<std::pair<boost::intrusive_ptr<const qdvToolMove>, const Group*>> m_moves;
};
} // namespace Verifier
