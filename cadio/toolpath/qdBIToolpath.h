#pragma once

#include "cadio/moves/qdBIMoves.h"
#include "cadio/toolpath/qdTPHelixFit.h"
#include "cadio/toolpath/qdTPToolpath.h"
#include "meshes/qd3dPolyLine.h"

namespace cadcam
{
/// Reads toolpaths of every version. Damaged ones throw.
class qdBIToolpath : public qdBIMoves
{
public:
    using Units = qdTPToolpath::Units;

    using qdBIMoves::qdBIMoves;

    /// Old toolpaths don't tell their units.
    qdTPToolpath ReadToolpath(Units defaultUnits = Units::Metric);

    /// Leaves out points that lie on the one before.
    qd3dPolyLine<double> ReadPolyLine();

private:
    Units ReadUnits();
    misc::qdAutoPointer<qdTPPass> ReadPass();
    misc::qdAutoPointer<qdTPSlice> ReadSlice();
    misc::qdAutoPointer<qdTPSection> ReadSection();
    qdTPSection::Attributes ReadSectionAttributes();
    qdTPSection::Attribute ReadSectionAttribute(std::int32_t identifier);
    void ReadFits(qdTPSection& section);
    misc::qdAutoPointer<qdTPSectionFit> ReadFit();
    qdTPSectionFit::Moves ReadMovesOfFit();
    misc::qdAutoPointer<qdTPSectionFit> ReadPolyLineFit();
    misc::qdAutoPointer<qdTPSectionFit> ReadHelixFit();
    qdTPHelixFit::Tolerance ReadTolerance();
    void ReadMarkers(qdTPToolpath& toolpath);
    std::size_t ReadMarkerSize();
    void ReadMoveAttributes(qdTPToolpath& toolpath);
    qdTPMoveAttributes ReadAttributesOfMove();

    /// Does something as often as the stream says.
    template <class Action>
    void Repeat(const Action& action)
    {
        for (auto count = Read<std::uint32_t>(); count > 0; --count)
            action();
    }
};
} // namespace cadcam
