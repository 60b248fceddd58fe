#pragma once

#include "cadio/moves/qdMoveMarker.h"
#include "cadio/toolpath/qdTPMoveAttributes.h"
#include "cadio/toolpath/qdTPPass.h"
#include "foundation/qdMeasurable.h"

namespace cadcam
{
/// The way of a tool through its whole work.
class qdTPToolpath : public qdMovesAccessor<qdTPPass>
{
public:
    using Units = measures::qdMeasurable::Units;

    /// What is attached to one move.
    struct Notes
    {
        qdMoveMarkers markers;
        std::optional<qdTPMoveAttributes> attributes;
    };

    /// Empty at first.
    Notes& GetNotes(const MovePointer& move);

    /// Null when nothing is attached.
    const Notes* FindNotes(const MovePointer& move) const;

    Units units = Units::Metric;

private:
    struct IsBefore
    {
        bool operator()(const MovePointer& a, const MovePointer& b) const
        {
            return std::less<const qdCNCMove*>()(a.Get(), b.Get());
        }
    };

    std::map<MovePointer, Notes, IsBefore> m_notes; ///< holds the moves: a new one at an old address has none
};
} // namespace cadcam
