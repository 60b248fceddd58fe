#pragma once

#include "qdverifiermath/qdcadcamError.h"
#include "qdverifiermath/qdcadcamException.h"
#include "tools/Declarations.h"

namespace cadcam
{
class qdSpeedShapeTool;
class qdOpticDiamondTool;
class qdSawingTool;
class qdWireTool;
class qdExtrudedTool;
class qdRevolvedTool;

/// Tells the families of tools apart. A visitor overrides those that it handles; all others end in `Default`.
class QD_API qdToolBranchVisitor
{
public:
    virtual ~qdToolBranchVisitor() = default;

    virtual void Visit(const qdSpeedShapeTool&) { Default(); }
    virtual void Visit(const qdOpticDiamondTool&) { Default(); }
    virtual void Visit(const qdGenericTool&) { Default(); }
    virtual void Visit(const qdSawingTool&) { Default(); }
    virtual void Visit(const qdWireTool&) { Default(); }
    virtual void Visit(const qdExtrudedTool&) { Default(); }
    virtual void Visit(const qdRevolvedTool&) { Default(); }
    virtual void Visit(const qdTool&) { Default(); }

    virtual void Default() { throw qdcadcamException(Error::ToolKindNotHandled); }
};
} // namespace cadcam
