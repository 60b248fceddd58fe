#pragma once

#include "cadio/qdBICadcamTypes.h"
#include "cadio/qdTPMoveInfo.h"

namespace cadcam
{
/// Reads what toolpath files tell of single moves besides their geometry.
class qdBIMoveInfos : public qdBICadcamTypes
{
public:
    using AttributePointer = misc::qdAutoPointer<qdExtendedMoveAttribute>;

    using qdBICadcamTypes::qdBICadcamTypes;

    /// Throws `qdcadcamError::UnknownMoveType` for an unknown kind.
    AttributePointer ReadAttribute();

    /// Throws `qdcadcamError::IndexOutOfBounds` for more than 65535 values.
    qdTPMoveInfo ReadInfo();

    std::vector<qdTPMoveInfo> ReadInfos();

private:
    AttributePointer ReadKeptPoints();
    AttributePointer ReadKeptParts();
    AttributePointer ReadThread();
    AttributePointer ReadAdditionalInfo();
    AttributePointer ReadArc();
    AttributePointer ReadChuckJawsChange();
    AttributePointer ReadShortestPathRotation();
};
} // namespace cadcam
