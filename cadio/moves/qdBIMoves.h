#pragma once

#include "cadio/qdBICadcamTypes.h"
#include "foundation/qdAutoPointer.h"

namespace cadcam
{
class qd5axMove;
class qdCNCMove;

/// Reads the moves of toolpath files.
class qdBIMoves : public qdBICadcamTypes
{
public:
    using MovePointer = misc::qdAutoPointer<qdCNCMove>;

    using qdBICadcamTypes::qdBICadcamTypes;

    /// Throws `qdcadcamError::UnknownMoveType` for an unknown kind.
    MovePointer ReadMove();

    std::vector<MovePointer> ReadMoves();

private:
    void CheckRecordVersion(std::int32_t expected);
    void ReadLocation(qdCNCMove& move);
    void ReadTiltedLocation(qd5axMove& move);
};
} // namespace cadcam
