/*
 * Finds the pairs by a sweep along X, so that few of them need the exact test. Building the
 * counter puts a box around each triangle and sorts the boxes; counting then compares each box
 * with later ones, on several threads, and hands a pair to CutEachOther only if its boxes meet on
 * all three axes.
 */
#include "qdVerifierCore/src/offsetter/CountCuts.h"

#include "foundation/ParallelFor.h"
#include "qdVerifierCore/src/triangulation/CutEachOther.h"

#include <algorithm>
#include <atomic>

namespace Verifier
{
namespace
{
struct Box
{
    // Index into the surface's triangles, kept because sorting moves the boxes.
    std::uint32_t triangle;
    Dual::Vector lowest;
    Dual::Vector highest;
};

class CutCounter
{
public:
    explicit CutCounter(const Dual::Surface& surface) : m_surface(surface)
    {
        for (std::uint32_t i = 0; i < surface.triangles.size(); ++i)
        {
            const auto& [first, second, third] = surface.triangles[i].corners;
            Box box{i, surface.vertices[first], surface.vertices[first]};
            for (const std::uint32_t corner : {second, third})
                for (int axis = 0; axis < 3; ++axis)
                {
                    const float place = surface.vertices[corner][axis];
                    box.lowest[axis] = std::min(box.lowest[axis], place);
                    box.highest[axis] = std::max(box.highest[axis], place);
                }
            m_boxes.push_back(box);
        }
        // Count relies on this order to end its inner loop early.
        std::ranges::sort(m_boxes, {}, [](const Box& box) { return box.lowest.x; });
    }

    std::size_t Count() const
    {
        // Atomic, as several threads add to it.
        std::atomic<std::size_t> count = 0;
        misc::ParallelFor(static_cast<std::int32_t>(m_boxes.size()),
            [&](std::int32_t i)
            {
                const Box& box = m_boxes[i];
                // Looking only at later boxes takes each pair once. A box from X 0 to 2 meets
                // those starting at 0.5 and 2; one at 2.1 ends the loop, since all after it start
                // no lower.
                for (std::size_t j = i + 1; j < m_boxes.size() && m_boxes[j].lowest.x <= box.highest.x; ++j)
                    if (const Box& other = m_boxes[j];
                        box.lowest.y <= other.highest.y && other.lowest.y <= box.highest.y &&
                        box.lowest.z <= other.highest.z && other.lowest.z <= box.highest.z &&
                        Dual::CutEachOther(m_surface.vertices, m_surface.triangles[box.triangle].corners,
                            m_surface.triangles[other.triangle].corners))
                        ++count;
            });
        return count;
    }

private:
    // Not a copy: the surface must outlive the counter and stay unchanged, or the boxes no longer
    // fit.
    const Dual::Surface& m_surface;
    std::vector<Box> m_boxes; ///< from the lowest X up
};
} // namespace

std::size_t CountCuts(const Dual::Surface& surface)
{
    return CutCounter(surface).Count();
}
} // namespace Verifier
