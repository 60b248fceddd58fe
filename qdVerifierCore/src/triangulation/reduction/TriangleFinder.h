#pragma once

#include "qdVerifierCore/src/triangulation/Surface.h"
#include "qdVerifierGeom/TAlignedBox3.h"

#include <bit>
#include <span>

namespace Verifier::Dual
{
/// Finds the triangles of a surface that lie near others, also while the surface changes. It is a tree of boxes, which
/// is fastest if triangles that follow each other lie near each other.
class TriangleFinder
{
public:
    /// Some directions, one bit for each.
    using Sides = std::uint32_t;
    static constexpr Sides kAllSides = 0xFF;

    /// What holds for some triangles together.
    struct Hull
    {
        geom::TAlignedBox3<float> box;
        Sides sides = kAllSides; ///< the directions to which all of them look

        void Add(const Hull& other)
        {
            box.Extend(other.box);
            sides &= other.sides;
        }

        friend bool operator==(const Hull&, const Hull&) = default;
    };

    static Hull GetHull(std::span<const Vector> vertices, const std::array<std::uint32_t, 3>& corners);
    /// Empty for a removed one.
    static Hull GetHull(std::span<const Vector> vertices, const Triangle& triangle)
    {
        return triangle.IsRemoved() ? Hull() : GetHull(vertices, triangle.corners);
    }

    TriangleFinder() = default;
    /// Knows some triangles, in ascending order.
    TriangleFinder(std::vector<std::uint32_t> triangles, const std::function<Hull(std::uint32_t)>& getHull);

    /// Changes the hull of a triangle. With an empty hull it isn't found any more.
    void Change(std::uint32_t triangle, const Hull& hull);

    /// Removes from `around` the directions to which some triangle in its box doesn't look.
    void Look(Hull& around) const;

    /// Calls `ask(triangle, box)` for those whose box meets the other one, until the answer is yes.
    template <class Ask>
    bool AnyNear(const geom::TAlignedBox3<float>& box, const Ask& ask) const
    {
        return WalkThrough(
            [&](std::size_t node)
            {
                if (!m_hulls[node].box.Overlaps(box))
                    return Step::Pass;
                if (node < m_triangles.size())
                    return Step::Enter;
                return ask(m_triangles[node - m_triangles.size()], m_hulls[node].box) ? Step::Stop : Step::Pass;
            });
    }

    /// Calls `use(triangle, other)` for all pairs whose boxes meet and that look to no common side.
    template <class Use>
    void ForEachOpposite(const Use& use) const
    {
        if (!m_triangles.empty())
            Compare(1, 1, use);
    }

private:
    enum class Step
    {
        Enter,
        Pass,
        Stop
    };

    /// Asks `visit(node)` from the top how to go on. Returns whether it was told to stop.
    template <class Visit>
    bool WalkThrough(const Visit& visit) const
    {
        for (std::size_t node = m_hulls.empty() ? 0 : 1; node != 0;)
            switch (visit(node))
            {
            case Step::Enter:
                node *= 2;
                break;
            case Step::Pass: // to the next one, beside it or beside those that hold it
                node >>= std::countr_one(node);
                node += node != 0;
                break;
            case Step::Stop:
                return true;
            }
        return false;
    }

    /// The same for those below two nodes, or below one.
    template <class Use>
    void Compare(std::size_t first, std::size_t second, const Use& use) const
    {
        if ((m_hulls[first].sides & m_hulls[second].sides) != 0 || !m_hulls[first].box.Overlaps(m_hulls[second].box))
            return;
        if (first > second) // the upper one is divided first
            std::swap(first, second);
        if (first >= m_triangles.size())
        {
            if (first != second)
                use(m_triangles[first - m_triangles.size()], m_triangles[second - m_triangles.size()]);
            return;
        }
        Compare(2 * first, first == second ? 2 * first : second, use);
        Compare(2 * first + 1, first == second ? 2 * first + 1 : second, use);
        if (first == second)
            Compare(2 * first, 2 * first + 1, use);
    }

    /// Computes the hull of a node from those below it. Returns whether that has changed it.
    bool Unite(std::size_t node);

    std::vector<std::uint32_t> m_triangles;
    std::vector<Hull> m_hulls; ///< those of the triangles stand last; before, each one holds those at 2i and 2i + 1
};
} // namespace Verifier::Dual
