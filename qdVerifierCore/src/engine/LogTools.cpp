#include "qdVerifierCore/src/engine/LogTools.h"

#include "foundation/ClassicStream.h"
#include "foundation/qdException.h"
#include "qdVerifierUtil/src/interface/qdToolTypes.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"
#include "tools/qdToolBranchVisitor.h"
#include "tools/qdToolLoggerVisitor.h"
#include "tools/qdWireTool.h"

#include <sstream>

namespace Verifier
{
namespace
{
class FamilyNamer : public cadcam::qdToolBranchVisitor
{
public:
    void Visit(const cadcam::qdRevolvedTool&) override { name = "revolved"; }
    void Visit(const cadcam::qdExtrudedTool&) override { name = "extruded"; }
    void Visit(const cadcam::qdSawingTool&) override { name = "sawing"; }
    void Visit(const cadcam::qdGenericTool&) override { name = "generic"; }
    void Visit(const cadcam::qdOpticDiamondTool&) override { name = "optic diamond tool"; }
    void Visit(const cadcam::qdWireTool& tool) override { name = tool.HasInfiniteLength() ? "wire" : "laser(wire)"; }
    void Default() override { name = "unknown"; }

    const char* name = "NULL";
};
} // namespace

void LogTool(const cadcam::qdTool* tool, std::int32_t customId)
{
    if (!qdDebugSettings::GetShowDebugMessages())
        return;
    FamilyNamer family;
    if (tool)
        tool->AcceptVisitor(family);
    LogLine() << "SetTool(" << family.name << ", " << customId << ")";
    if (!tool || !qdDebugSettings::GetToolLog())
        return;
    try
    {
        auto text = misc::ClassicStream<std::wostringstream>();
        cadcam::qdToolLoggerVisitor logger(misc::MakeTxtOutputStream(&text));
        tool->AcceptVisitor(logger);
        LogLine() << text.str();
    }
    catch (const misc::qdException& exception)
    {
        LogLine() << "Tool not logable: " << exception.GetMessage();
    }
}

void LogToolBehavior(std::int32_t toolIndex, const VerifierUtil::qdvToolBehavior& behavior)
{
    if (!qdDebugSettings::GetDebugToolBehavior())
        return;
    if (toolIndex < 0)
        LogLine() << "Toolbehavior for all:";
    else
        LogLine() << "Toolbehavior for tool " << toolIndex << ":";

    int i = 0;
    for (const auto& e : {behavior.Flute, behavior.Shaft, behavior.Arbor, behavior.Holder})
    {
        LogLine() << "i=" << i++ << ", e.RemovesMaterial=" << e.RemovesMaterial
                  << ", e.IsCollisionChecked=" << e.IsCollisionChecked
                  << ", e.IsSafetyDistanceChecked=" << e.IsSafetyDistanceChecked;
        LogLine() << "e.RapidCollisionReportSuppressed=" << e.RapidCollisionReportSuppressed
                  << ", e.SimulateHoles=" << e.SimulateHoles
                  << ", e.SimulateThicknessInTurning=" << e.SimulateThicknessInTurning;
        LogLine() << "e.AddMaterial=" << e.AddMaterial;
    }
}
} // namespace Verifier
