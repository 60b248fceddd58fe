#pragma once

#include "cadio/moves/qdMoveAttributeValues.h"
#include "cadio/moves/qdMoveMarker.h"
#include "cadio/toolpath/qdTPPass.h"
#include "foundation/qdMeasurable.h"

#include <optional>

namespace cadcam
{
/// What a toolpath file can attach to single moves. It gives most of it no name.
struct qdTPMoveAttributes
{
    std::optional<qdMovePairValue> pair;
    std::optional<qdMoveLatePairValue> latePair;
    std::optional<double> firstNumber;
    bool isMarked = false;
    std::optional<double> secondNumber;
    std::optional<qdMoveFourFlagsValue> fourFlags;
    std::optional<qdMoveFlagSetValue> flagSet;
    std::optional<qdMoveAdaptiveRoughReport> adaptiveRoughReport;
};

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
    Notes& GetNotes(const MovePointer& move)
    {
        if (move.IsNull())
            misc::ThrowNullAccess();
        return m_notes[move];
    }

    /// Null when nothing is attached.
    const Notes* FindNotes(const MovePointer& move) const
    {
        const auto found = m_notes.find(move);
        return found == m_notes.end() ? nullptr : &found->second;
    }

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
