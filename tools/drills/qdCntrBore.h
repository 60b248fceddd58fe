/*
 * Adds a type of its own to the plain revolved tool, whose constructors it takes over.
 */
#pragma once

#include "tools/revolved/qdPlainRevolvedTool.h"

namespace cadcam
{
/// A counterbore.
class QD_API qdCntrBore : public qdToolKind<qdCntrBore, qdPlainRevolvedTool>
{
public:
    using qdToolKind::qdToolKind;

    qdCntrBore() = default;
};
} // namespace cadcam
