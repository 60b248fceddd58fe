#pragma once

#include "qdVerifierCore/src/triangulation/reduction/CutEachOther.h"
#include "qdVerifierCore/src/triangulation/reduction/TriangleFinder.h"

#include <algorithm>
#include <initializer_list>

namespace Verifier::Dual
{
/// New triangles that come into a surface if they go through no others.
class ComingTriangles
{
public:
    void Clear() { m_triangles.clear(); }

    void Add(std::span<const Vector> vertices, const Corners& corners)
    {
        m_triangles.emplace_back(corners, TriangleFinder::GetHull(vertices, corners));
    }

    /// Whether they would go through triangles that the finders know, whose corners will be `getCorners(triangle)`.
    /// Where all triangles nearby look to one side, they can't: a closed surface passes there only once.
    template <class GetCorners>
    bool CutAny(std::span<const Vector> vertices, std::initializer_list<const TriangleFinder*> finders,
        const GetCorners& getCorners) const
    {
        TriangleFinder::Hull around;
        for (const auto& [corners, hull] : m_triangles)
            around.Add(hull);
        for (const TriangleFinder* const finder : finders)
            finder->Look(around);
        if (around.sides != 0)
            return false;
        return std::ranges::any_of(m_triangles,
            [&](const auto& each)
            {
                const auto isCut = [&](std::uint32_t triangle, const auto&)
                { return CutEachOther(vertices, each.first, getCorners(triangle)); };
                return std::ranges::any_of(
                    finders, [&](const TriangleFinder* finder) { return finder->AnyNear(each.second.box, isCut); });
            });
    }

private:
    std::vector<std::pair<Corners, TriangleFinder::Hull>> m_triangles;
};
} // namespace Verifier::Dual
