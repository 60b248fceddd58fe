/*
 * Turns a tool into text, part by part from the cutting end to the holder. ToolPrinter picks the
 * form by the kind of tool and hands the solids to one PartPrinter, which picks the form by the
 * kind of solid. The PartPrinter remembers the top of the last contour, because the next heights
 * are written relative to it. So the parts must be printed in their order along the tool, and
 * StartAnew must come before a part that has its own frame.
 */
#include "qdVerifierCore/src/ncprogram/PrintTool.h"

#include "foundation/files/qdFileName.h"
#include "meshes/qdTMesh.h"
#include "qdVerifierCore/src/ncprogram/NcSideFiles.h"
#include "qdVerifierCore/src/ncprogram/NcText.h"
#include "tools/approximation/qdRevolvedToolApproximation.h"
#include "tools/parts/AllSolidDefinitions.h"
#include "tools/qdToolBranchVisitor.h"
#include "tools/qdWireTool.h"
#include "tools/revolved/qdGenericRevolvedTool.h"
#include "tools/turning/ConvertToGenericExtrudedTool.h"

namespace Verifier
{
namespace
{
using Contour = cadcam::qd2dContour<double>;
using Solid = cadcam::qdSolidDefinition<double>;

// The keyword tells whether the wire is endless, but the length is written in both cases.
void PrintWire(NcText& text, const char* endless, const char* finite, const auto& wire)
{
    text << (wire.HasInfiniteLength() ? endless : finite) << wire.GetWireDiameter() << " " << wire.GetWireLength()
         << " ;\n";
}

/// Writes the solids of one tool. All heights count from the top of the part before.
class PartPrinter
{
public:
    PartPrinter(NcText& text, NcSideFiles& sideFiles) : m_text(text), m_sideFiles(sideFiles) {}

    /// The next part stands in a frame of its own.
    void StartAnew() { m_top = 0; }

    /// The profile is drawn from a height on.
    void PrintProfile(const char* kind, const Contour& profile, double height)
    {
        // Without a profile not even the keyword is written, and the top stays where it was.
        if (profile.IsEmpty())
            return;
        m_text << "\n" << kind;
        AddContour(profile, height);
    }

    void Print(const char* kind, const Solid& anySolid)
    {
        // Picks the lambda by the solid's dynamic type. The last one takes the remaining kinds and
        // writes nothing.
        misc::Visit(
            anySolid, &Solid::AcceptVisitor,
            [&](const cadcam::qdRevolvedSolidDefinition<double>& solid) { PrintProfile(kind, solid.GetProfile(), 0); },
            [&](const cadcam::qdExtrudedSolidDefinition<double>& solid)
            {
                const auto& [outlines, offset, normal] = solid.GetContour();
                // This check comes before the keyword, so an empty solid leaves no half-written
                // entry.
                if (outlines.empty())
                    return;
                m_text << "\n" << kind << " EXTRUDED\n\tCONSTRUCTION_PLANE ";
                m_text.Add(cadcam::qdTPoint3d<float>(normal), "N") << "\n\tPLANE_POSITION " << offset;
                m_text << "\n\tEXTRUSION_VECTOR ";
                m_text.Add(cadcam::qdTPoint3d<float>(solid.GetExtrusionVector()));
                // Just the first outline is written and moves the top; for further ones a comment
                // line follows.
                AddContour(outlines.front(), 0);
                if (outlines.size() > 1)
                    m_text << "\n# WARNING: only one contour was logged for this tool, multiple contours are not yet "
                              "supported.\n";
            },
            [&](const cadcam::qdMeshSolidDefinition<double>& solid)
            {
                // A copy, since the points are moved and the tool must keep its mesh.
                cadcam::qdTMesh<double> mesh(solid.GetMesh());
                // The file holds heights above the last top. The same mesh at another height
                // therefore has other coordinates and gets a file of its own.
                for (auto& point : mesh.GetPoints())
                    point.z -= m_top;
                // The name alone is enough, as the file lies beside the program.
                const misc::qdFileName file(m_sideFiles.Write(mesh, L"meshSolid"));
                m_text << "\n" << kind << "FILE " << file.GetFileNameWithExtension();
            },
            [&](const cadcam::qdWireSolidDefinition<double>& solid)
            {
                m_text << "\n" << kind;
                PrintWire(m_text, "WSOLID ", "LSOLID ", solid);
            },
            [&](const cadcam::qdTurningSolidDefinition<double>&) { m_text << "\n"
                                                                          << kind; }, [](const Solid&) {});
    }

private:
    void AddContour(const Contour& contour, double height)
    {
        // `m_top` still belongs to the part before, so it must be used here before it is updated
        // below. A profile from 10 to 25 at height 0 after a top of 10 is written from 0 to 15,
        // and the new top is 25. A profile from 0 to 30 placed at height 10 after the same top is
        // written unchanged, and the new top is 40.
        m_text.Add(contour, m_top - height);
        const auto box = contour.GetBoundingBox();
        // A contour without extent keeps the old top.
        if (box.IsInitialized())
            m_top = height + box.GetMaximum().y;
    }

    NcText& m_text;
    NcSideFiles& m_sideFiles;
    // Top of the last contour in the current frame, with the height of its part included.
    double m_top = 0;
};

class ToolPrinter : public cadcam::qdToolBranchVisitor
{
public:
    ToolPrinter(NcText& text, NcSideFiles& sideFiles) : m_text(text), m_parts(text, sideFiles) {}

    void Visit(const cadcam::qdRevolvedTool& tool) override
    {
        m_text << "GENERICTOOL";
        // Generic tools know their parts and where these stand. Other revolved tools are described
        // by an outline, split into a cutting and a non-cutting profile.
        if (const auto* const generic = dynamic_cast<const cadcam::qdGenericRevolvedTool*>(&tool))
            PrintBody(*generic);
        else
        {
            const cadcam::qdRevolvedToolApproximation<double> outline(tool, 0, 0);
            // Both profiles share one frame, so the second is written relative to the top of the
            // first.
            m_parts.PrintProfile(kCutting, outline.GetFirstProfileDefinition(), 0);
            m_parts.PrintProfile(kNonCutting, outline.GetSecondProfileDefinition(), 0);
        }
        // The arbor and then the holder start from 0 again, so their profiles keep their own
        // heights.
        m_parts.StartAnew();
        m_parts.Print(kArbor, tool.GetArbor().GetSolidDefinition());
        m_parts.StartAnew();
        m_parts.Print(kHolder, tool.GetHolder().GetSolidDefinition());
        m_text << " ;\n";
    }
    void Visit(const cadcam::qdExtrudedTool& tool) override
    {
        constexpr double kGapTolerance = 0.1;
        m_text << "GENERICTOOL";
        m_parts.Print(
            kCutting, cadcam::ConvertToGenericExtrudedTool(tool, kGapTolerance)->GetCuttingPart().GetSolidDefinition());
        // No new start here: the arbor counts from the top of the cutting outline, and the holder
        // from the last contour before it.
        m_parts.Print(kArbor, tool.GetArbor().GetSolidDefinition());
        m_parts.Print(kHolder, tool.GetHolder().GetSolidDefinition());
        m_text << " ;\n";
    }
    void Visit(const cadcam::qdWireTool& tool) override { PrintWire(m_text, "WTOOL ", "LTOOL ", tool); }
    void Visit(const cadcam::qdSawingTool&) override { m_text << "# Warning: saw not logged yet!\n"; }
    void Visit(const cadcam::qdGenericTool&) override { m_text << "# Warning: generic tool not logged yet!\n"; }
    void Visit(const cadcam::qdOpticDiamondTool&) override
    {
        m_text << "# Warning: qdOpticDiamondTool not logged yet!\n";
    }
    // Tools that end up here leave no text at all.
    void Visit(const cadcam::qdTool&) override {}

private:
    static constexpr const char* kCutting = "CUTTING";
    static constexpr const char* kNonCutting = "NONCUTTING";
    static constexpr const char* kArbor = "ARBOR";
    static constexpr const char* kHolder = "HOLDER";

    void PrintBody(const cadcam::qdGenericRevolvedTool& tool)
    {
        for (const auto& [part, height] : tool.GetPositionedParts())
        {
            const bool cuts = cadcam::qdToolShaft::IsCuttingPart(*part);
            // Parts that aren't solids of revolution are passed over and leave the top unchanged.
            if (const auto* const solid =
                    dynamic_cast<const cadcam::qdRevolvedSolidDefinition<double>*>(&part->GetSolidDefinition()))
                m_parts.PrintProfile(cuts ? kCutting : kNonCutting, solid->GetProfile(), height);
        }
    }

    NcText& m_text;
    PartPrinter m_parts;
};
} // namespace

void PrintTool(NcText& text, const cadcam::qdTool& tool, NcSideFiles& sideFiles)
{
    // Each tool needs a new printer, because the remembered top must begin at 0.
    ToolPrinter printer(text, sideFiles);
    // The cast offers the printer as a branch visitor, the interface whose Visit methods it
    // overrides.
    tool.AcceptVisitor(static_cast<cadcam::qdToolBranchVisitor&>(printer));
}
} // namespace Verifier
