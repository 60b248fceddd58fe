#pragma once

#include "foundation/qdAutoPointer.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qdvRevolvedToolElementProfileData.h"
#include "qdVerifierCore/SolidIntersection/src/swept/qdvConvexSolid.h"
#include "qdVerifierCore/src/tooltraces/qdvToolMove.h"
#include "qdVerifierGeom/OrderedBoxes.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <deque>
#include <functional>
#include <span>
#include <vector>

namespace Verifier
{
/// Remembers along which paths upright tools of revolution have cut the stock, in straight pieces and arcs. From these,
/// `SweptPlaces` computes what lies between the nails.
///
/// There may be millions of moves, of which a picture needs few. So only boxes are kept, each around a stretch of some
/// moves. The pieces of a stretch are made when somebody first looks into its box.
class ToolWays
{
public:
    using Box = geom::TAlignedBox3<float>;

    /// A piece of the path of a tool's tip.
    struct Piece
    {
        Box::Vector from;
        Box::Vector to;
        std::uint32_t moveWord; ///< the move, as nails store it, but without the part of the tool
        float bend = 0;         ///< 0 if it is straight, else 1 / radius, positive if it turns left, seen from above

        /// A box around the piece. An arc may be up to a third of a turn.
        Box GetBox() const
        {
            const auto way = to - from;
            const float aside = (way.x * way.x + way.y * way.y) * std::abs(bend) / 6;
            return Box::Between(from, to).Grown({aside, aside, 0});
        }

        /// The same piece, turned around if that makes it lead forward. Where a tool has gone there and back, either
        /// way may be known, and what is computed from them may differ in the last bit.
        Piece GetForward() const;

        /// Where the tip is after a share of the piece.
        Box::Vector GetPlace(float share) const;

        /// Where the tip goes there. The length tells nothing.
        Box::Vector GetWay(float share) const;

        /// Where the tip is nearest to a point, seen from above. On an upright piece that is its lower end.
        float FindNearestShare(const Box::Vector& point) const;
        Box::Vector FindNearest(const Box::Vector& point) const { return GetPlace(FindNearestShare(point)); }

        /// How far the piece is from a point, seen from above.
        struct Gap
        {
            float length;
            float least; ///< at any `point + way`, the gap is at least `least + Dot(outwards, way)`
            Box::Vector outwards;
        };
        Gap FindGap(const Box::Vector& point) const;

        /// How far a point is from the whole line or circle on which the piece lies, seen from above.
        float FindAside(const Box::Vector& point) const;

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

        /// Whether it leaves the material equally high everywhere.
        bool IsFlat() const { return heights.front() == heights.back(); }

        Part part;
        std::vector<SI::qdvConvexSolid> solids;
        std::vector<cadcam::qd2dArc<double>> hollows{}; ///< arcs that cut rounded edges, but for tiny ones
        bool isRounded = false;                         ///< whether an arc belongs to its outline, as with balls
        float radius = 0;
        float length = 0; ///< above the tip
        using Heights = std::array<float, 16>;
        Heights heights{};    ///< how high its lower side is above the tip, from the axis out to the radius
        float tipRadius = 0;  ///< one nail distance, or less if the tool is thinner
        Heights tipHeights{}; ///< the same out to that radius, as engraved lines are cut by a small part of the tool
        float lowest = 0;     ///< the least of all these heights
    };

    struct Group;

    /// Some moves that follow each other, with the same parts of a tool. It ends at a point that is known by its hash,
    /// so that a tool that goes the same way again makes the same stretches.
    class Stretch
    {
    public:
        using Move = boost::intrusive_ptr<const qdvToolMove>;

        /// `number` counts the stretches of the group.
        Stretch(Group& group, std::size_t number, std::uint64_t firstMove);
        ~Stretch() { delete m_pieces.load(); }
        Stretch(const Stretch&) = delete;
        Stretch& operator=(const Stretch&) = delete;

        Group& GetGroup() const { return m_group; }
        std::size_t GetNumber() const { return m_number; }
        std::uint64_t GetFirstMove() const { return m_firstMove; }
        const std::vector<Move>& GetMoves() const { return m_moves; }

        /// The same for the same ways, in either direction; 0 if there are none.
        std::uint64_t GetHash() const { return m_hash; }

        /// Returns a box around the way of the move.
        Box Add(Move move);
        bool IsWhole() const { return m_isWhole; } ///< then the next move belongs to another stretch

        struct Pieces
        {
            std::vector<Piece> all;
            OrderedBoxes boxes;       ///< around each of them
            std::vector<bool> goOn{}; ///< for each move but the first: see `ToolWays::GoesOn`
        };

        /// Makes them at the first call. Several threads may call it.
        const Pieces& GetPieces() const;

    private:
        Group& m_group;
        std::size_t m_number;
        std::uint64_t m_firstMove;
        std::vector<Move> m_moves;
        std::uint64_t m_hash = 0;
        bool m_isWhole = false;
        mutable std::atomic<const Pieces*> m_pieces = nullptr;
    };

    /// All paths along which the same parts have cut together.
    struct Group
    {
        float deviation; ///< how far pieces may be off the path
        std::vector<Cutter> cutters{};
        std::vector<const Stretch*> stretches{};
        OrderedBoxes boxes{};               ///< around each stretch, empty where the tool went before
        std::vector<std::uint32_t> known{}; ///< a hash table of stretches, without one that takes more moves

        /// The pieces that reach a box, in their order. Where the tool went again, they may come once only.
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
    bool HasRoundedCutters() const { return m_hasRoundedCutters; }
    float GetSpacing() const { return m_spacing; }
    std::uint64_t GetMoveCount() const { return m_stretchOfMove.size(); }
    const qdvToolMove* GetMove(std::uint64_t number) const
    {
        const Stretch& stretch = *m_stretchOfMove[number];
        return stretch.GetMoves()[number - stretch.GetFirstMove()].get();
    }

    /// Whether a move goes on like the one before. Another pass begins anew; ramps turn back, or around corners.
    bool GoesOn(std::uint64_t number) const;

    /// Adds the next move, with the parts that have cut.
    void Add(Stretch::Move move, std::span<const Part> parts);

    /// Forgets all later moves.
    void GoBack(std::uint64_t moveCount);

    /// Surfaces are made anew at least so many nail distances around each change.
    float GetSight() const { return m_sight; }

    /// Looks where moves that were added or forgotten since the last call may have changed the surface.
    void FindChanges();

    /// The boxes that `FindChanges` has found, made narrower by that sight.
    const std::vector<Box>& GetChanges() const { return m_changes; }
    void ForgetChanges(const std::function<bool(const Box&)>& isKnown) { std::erase_if(m_changes, isKnown); }

    /// A picture shows all changes that `FindChanges` has found.
    void OnPictureMade()
    {
        m_changes.clear();
        m_shownMoves = m_comparedMoves;
    }

    /// How many of the first moves are those that the last picture knew.
    std::uint64_t GetShownMoves() const { return m_shownMoves; }

    /// Forgets all changes up to now, also those that nobody has looked for.
    void ForgetChanges()
    {
        m_changes.clear();
        m_comparedMoves = GetMoveCount();
    }

private:
    Group& FindGroup(std::span<const Part> parts);
    void Add(Stretch::Move move, Group& group);
    void EndStretch();
    void LookForRoundings();
    void AddChanges(std::uint64_t firstMove);
    void AddChange(const Group& group, const Piece& piece);
    Box Widen(const Group& group, const Box& way, float above) const;

    float m_spacing; ///< from nail to nail
    float m_sight;
    float m_uncutTop = Box::kFar;
    std::deque<Group> m_groups;
    bool m_hasHollows = false; ///< whether any cutter has `hollows`
    bool m_hasRoundedCutters = false;
    std::vector<Box> m_changes;
    std::uint64_t m_comparedMoves = 0; ///< those whose changes are known
    std::uint64_t m_shownMoves = 0;
    std::deque<Stretch> m_stretches;
    bool m_takesMore = false;                   ///< whether the next move may belong to the last stretch
    std::deque<const Stretch*> m_stretchOfMove; ///< may be millions, which a vector would copy as it grows
};
} // namespace Verifier
