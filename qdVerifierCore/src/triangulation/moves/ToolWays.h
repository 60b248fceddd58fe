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
/// Remembers along which paths upright tools of revolution have cut the stock, in straight pieces and arcs. From these,
/// `SweptPlaces` computes what lies between the nails.
///
/// Pieces that follow each other are kept in boxes, and these in larger ones. So it is fast to find those near a point.
class ToolWays
{
public:
    using Box = geom::TAlignedBox3<float>;

    static constexpr std::size_t kInBox = 8; ///< pieces, or smaller boxes

    /// A piece of the path of a tool's tip.
    struct Piece
    {
        Box::Vector from;
        Box::Vector to;
        std::uint32_t moveWord;  ///< the move, as nails store it, but without the part of the tool
        float bend = 0;          ///< 0 if it is straight, else 1 / radius, positive if it turns left, seen from above
        bool isRepeated = false; ///< whether the tool went there before, so that nothing more is cut

        /// A box around the piece, empty if that is repeated. An arc may be up to a third of a turn.
        Box GetBox() const
        {
            const auto way = to - from;
            const float aside = (way.x * way.x + way.y * way.y) * std::abs(bend) / 6;
            return isRepeated ? Box() : Box::Between(from, to).Grown({aside, aside, 0});
        }

        /// Where the tip is after a share of the piece.
        Box::Vector GetPlace(float share) const;

        /// Where the tip is nearest to a point, seen from above.
        Box::Vector FindNearest(const Box::Vector& point) const;

        /// Where the tip is nearest to a point in space. On arcs that is the nearest one seen from above, too.
        Box::Vector FindNearestTip(const Box::Vector& point) const;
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

        /// How high above the tip the material stays at least, at a distance from the axis.
        float GetLeastHeight(float distance) const;

        Part part;
        std::vector<SI::qdvConvexSolid> solids;
        std::vector<cadcam::qd2dArc<double>> hollows{}; ///< arcs that cut rounded edges, but for tiny ones
        float radius = 0;
        float length = 0;                ///< above the tip
        std::array<float, 16> heights{}; ///< how high its lower side is above the tip, from the axis out to the radius
    };

    /// All paths along which the same parts have cut together.
    struct Group
    {
        std::vector<Cutter> cutters;
        std::vector<Piece> pieces{};
        /// Around each piece, around each `kInBox` of those boxes, and so on.
        std::vector<std::vector<Box>> boxes = std::vector<std::vector<Box>>(1);
        std::vector<std::uint32_t> known{}; ///< a hash table of the pieces, without repeated ones

        void Add(Piece piece);

        /// The pieces that reach a box.
        std::vector<Piece> FindPieces(const Box& box) const;
    };

    explicit ToolWays(float spacing = 1, float sight = 0) : m_spacing(spacing), m_sight(sight) {}

    /// The height of the uncut stock; infinite if it isn't flat.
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

    /// Whether a tool has removed the material at all of these points on one piece of its path, and so between them.
    /// Mostly it did on the given cut.
    bool HavePassed(std::span<const Box::Vector> points, const Cut& cut) const;

    const std::deque<Group>& GetGroups() const { return m_groups; }
    bool HasHollows() const { return m_hasHollows; }
    float GetSpacing() const { return m_spacing; }
    std::uint64_t GetMoveCount() const { return m_moves.size(); }
    const qdvToolMove* GetMove(std::uint64_t number) const { return m_moves[number].move.get(); }

    /// The first move of the run to which one belongs: there, each goes on like the one before.
    std::uint64_t GetRun(std::uint64_t number) const { return m_moves[number].run; }

    /// Adds the next move, with the parts that have cut.
    void Add(boost::intrusive_ptr<const qdvToolMove> move, std::span<const Part> parts);

    /// Forgets all later moves.
    void GoBack(std::uint64_t moveCount);

    /// Surfaces are made anew at least so many nail distances around each change.
    float GetSight() const { return m_sight; }

    /// Boxes, made narrower by that sight, in which new or forgotten paths may have changed the surface.
    const std::vector<Box>& GetChanges() const { return m_changes; }
    void ForgetChanges(const std::function<bool(const Box&)>& isKnown) { std::erase_if(m_changes, isKnown); }

private:
    struct Move
    {
        boost::intrusive_ptr<const qdvToolMove> move;
        const Group* group; ///< with the parts that cut
        std::uint64_t run;  ///< its first move
    };

    Group& FindGroup(std::span<const Part> parts);
    void AddChange(const Group& group, const Piece& piece);

    float m_spacing; ///< from nail to nail
    float m_sight;
    float m_uncutTop = Box::kFar;
    std::deque<Group> m_groups;
    bool m_hasHollows = false; ///< whether any cutter has `hollows`
    std::vector<Box> m_changes;
    std::deque<Move> m_moves; ///< may be millions, which a vector would copy as it grows
};
} // namespace Verifier
