#pragma once

#include "qdVerifierCore/src/triangulation/Surface.h"
#include "qdVerifierGeom/TAlignedBox3.h"

#include <span>

namespace Verifier::Dual
{
/// Tells which triangles of a surface lie near others, also while it changes. That takes least time if triangles that
/// follow each other lie near each other.
class TriangleFinder
{
public:
    /// Some directions, one bit for each.
    using Sides = std::uint32_t;
    static constexpr Sides kAllSides = 0xFF;

    /// Of some triangles.
    struct Hull
    {
        geom::TAlignedBox3<float> box;
        Sides sides = kAllSides; ///< to which all of them look

        void Add(const Hull& other)
        {
            box.Extend(other.box);
            sides &= other.sides;
        }
    };

    static Hull GetHull(std::span<const Vector> vertices, const std::array<std::uint32_t, 3>& corners);

    TriangleFinder() = default;
    /// Knows some triangles, in ascending order.
    TriangleFinder(std::vector<std::uint32_t> triangles, const std::function<Hull(std::uint32_t)>& getHull);

    /// One with an empty hull is found no more.
    void Change(std::uint32_t triangle, const Hull& hull);

    /// Takes away the sides to which something near doesn't look.
    void Look(Hull& around, std::size_t node = 1) const;

    /// Calls `ask(triangle, box)` for those whose box meets the other one, until the answer is yes.
    template <class Ask>
    bool AnyNear(const geom::TAlignedBox3<float>& box, const Ask& ask, std::size_t node = 1) const
    {
        if (node >= m_hulls.size() || !m_hulls[node].box.Overlaps(box))
            return false;
        if (node >= m_triangles.size())
            return ask(m_triangles[node - m_triangles.size()], m_hulls[node].box);
        return AnyNear(box, ask, 2 * node) || AnyNear(box, ask, 2 * node + 1);
    }

private:
    void Unite(std::size_t node);

    std::vector<std::uint32_t> m_triangles;
    std::vector<Hull> m_hulls; ///< those of the triangles stand last; before, each one holds those at 2i and 2i + 1
};
} // namespace Verifier::Dual
