#pragma once

#include "geometry2d/qd2dPolyLine.h"

#include <cstddef>
#include <vector>

namespace cadcam
{
/// A region of the plane: an outline with its holes, islands in them and so on, each with its inclusion number (see
/// `qd2dNesting`).
class qd2dMultipleClosedPolyLine
{
public:
    using PolyLines = std::vector<qd2dPolyLine<double>>;

    explicit qd2dMultipleClosedPolyLine(const qd2dPolyLine<double>& outline);

    /// Throws unless there is a number for each polyline and exactly one of them is 0.
    qd2dMultipleClosedPolyLine(PolyLines polyLines, std::vector<std::size_t> inclusionNumbers);

    /// One region for each outline, oriented clockwise with its holes counter-clockwise. With islands as regions of
    /// their own, no region has more than one outline and holes in it.
    static std::vector<qd2dMultipleClosedPolyLine> BuildRegions(const PolyLines& polyLines, bool splitOffIslands);
    static PolyLines CollectPolylines(const std::vector<qd2dMultipleClosedPolyLine>& regions);

    std::size_t GetCount() const { return m_polyLines.size(); }

    /// These throw for an index that isn't below the count.
    const qd2dPolyLine<double>& GetContour(std::size_t index) const;
    bool IsHole(std::size_t index) const;

private:
    void CheckIndex(std::size_t index, const char* operation) const;

    PolyLines m_polyLines;
    std::vector<std::size_t> m_inclusionNumbers;
};
} // namespace cadcam
