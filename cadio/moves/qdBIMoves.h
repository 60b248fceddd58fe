#pragma once

#include "cadio/qdBICadcamTypes.h"
#include "foundation/qdAutoPointer.h"

namespace cadcam
{
class qd5axMove;
class qdCNCMove;

/// Reads the moves of toolpath files.
class qdBIMoves
{
public:
    using MovePointer = misc::qdAutoPointer<qdCNCMove>;

    /// Version and format are those of the whole stream; throws for a version that isn't known.
    qdBIMoves(misc::qdBinInputStream& stream, std::uint32_t version, const misc::qdBasicTypesFormat& format)
        : m_reader(stream, version, format)
    {
    }

    /// Throws `qdcadcamException` 2637 for an unknown kind.
    MovePointer ReadMove();

    std::vector<MovePointer> ReadMoves();

private:
    void CheckRecordVersion(std::int32_t expected);
    void ReadLocation(qdCNCMove& move);
    void ReadTiltedLocation(qd5axMove& move);

    qdBICadcamTypes m_reader;
};
} // namespace cadcam
