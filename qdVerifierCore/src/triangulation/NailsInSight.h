#pragma once

#include "qdVerifierCore/src/nails/GridPoint.h"
#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/workpiece/FindSurfaceData.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <algorithm>
#include <array>
#include <span>

namespace Verifier
{
/// The nails of a stock for whoever looks around a place, and a note of how far that was: what is found there can only
/// change if nails change in this space. So pictures know which of their blocks a cut has reached.
class NailsInSight
{
public:
    using Box = geom::TAlignedBox3<float>;

    explicit NailsInSight(const qdvExtFieldWorkpiece& stock) : m_stock(stock) {}

    /// For all but its nails.
    const qdvExtFieldWorkpiece& GetStock() const { return m_stock; }

    /// Returns a nail. The caller looks only at what it has between two heights.
    const qdvNail& Find(const qdvListSurface& board, GridPoint nail, float low, float high)
    {
        const auto i = static_cast<float>(nail.x);
        const auto j = static_cast<float>(nail.y);
        m_found[board.GetDirection()].Extend(Box{{i, j, low}, {i, j, high}});
        return board.FindNail(nail.x, nail.y);
    }

    /// Calls `use(board, nail, end)` for each end that nails of the boards have in a box, until that returns false.
    /// Returns whether it never did.
    template <class Use>
    bool ForEachEnd(std::span<const qdvListSurface> boards, const Box& box, const Use& use)
    {
        m_space.Extend(box);
        for (const qdvListSurface& board : boards)
        {
            const Box space = board.ToBoard(box);
            const qdvNailRect nails = board.FindNails(space);
            for (std::int32_t j = nails.y0; j < nails.y1; ++j)
                for (std::int32_t i = nails.x0; i < nails.x1; ++i)
                {
                    const qdvNail& nail = board.FindNail(i, j); // it may meet many turns of a thread
                    for (auto end = std::ranges::lower_bound(nail, space.min.z, {}, &qdvSurfaceElement::height);
                         end != nail.end() && end->height <= space.max.z; ++end)
                        if (!use(board, GridPoint{i, j}, *end))
                            return false;
                }
        }
        return true;
    }

    /// Notes a space in which somebody has looked without nails, as at what moves have left.
    void Note(const Box& space) { m_space.Extend(space); }

    /// See `FindSurfaceData`.
    qdvVertexData FindData(const Box::Vector& place, const Box::Vector& normal)
    {
        m_space.Extend(Box{place, place}.Grown(GetReachOfSurfaceData(m_stock)));
        return FindSurfaceData(m_stock, place, normal);
    }

    /// The space in which somebody has looked.
    Box GetSpace() const
    {
        Box space = m_space;
        for (const qdvListSurface& board : m_stock.GetSurfaces())
            if (const Box& found = m_found[board.GetDirection()]; found.IsValid())
                for (const Box::Vector& corner : {found.min, found.max})
                    space.Extend(board.ToStock(
                        static_cast<std::int32_t>(corner.x), static_cast<std::int32_t>(corner.y), corner.z));
        return space;
    }

private:
    const qdvExtFieldWorkpiece& m_stock;
    Box m_space;                  ///< but for what `Find` was asked, which is often
    std::array<Box, 3> m_found{}; ///< that, for the nails along each axis: their numbers, and the heights
};
} // namespace Verifier
