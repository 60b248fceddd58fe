/*
 * Turns the profile of a tool element into an intersector for a given board. The profile is
 * divided into convex solids, with a tolerance that depends on the nail spacing, and each solid
 * gets an intersector that suits the kind of board. A local collection holds them, so that the
 * caller deals with one object. The intersectors keep a reference to the board, which therefore
 * has to outlive them.
 */
#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorFactory.h"

#include "foundation/float_mask_scope.h"
#include "geometry2d/qdvRevolvedToolElementProfileData.h"
#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorOneSide.h"
#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorTwoSides.h"
#include "qdVerifierCore/SolidIntersection/src/swept/ConvexSolidsOfProfile.h"
#include "qdVerifierCore/src/nails/qdvHeightField2d.h"
#include "qdVerifierCore/src/nails/qdvListSurface.h"
#include "qdVerifierCore/src/tooltraces/ExportProfile.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"
#include "tools/approximation/qdProfilePen.h"

#include <algorithm>
#include <atomic>

namespace Verifier::qdvSolidIntersectorFactory
{
namespace
{
using Intersectors = std::vector<misc::qdAutoPointer<qdvSolidIntersectorInterface>>;

/// Passes each call on to the intersectors of all convex solids that a tool element consists of.
class qdvSolidIntersectorCollection : public qdvSolidIntersectorInterface
{
public:
    // The options need no comparison here, because the intersectors have been made with the same
    // ones.
    qdvSolidIntersectorCollection(const qdvSolidIntersectorStaticOptions& options, Intersectors intersectors)
        : qdvSolidIntersectorInterface(options), m_intersectors(std::move(intersectors))
    {
    }

    qdvSolidIntersectionResult IntersectChain(std::span<const qdvRevolvedLinearToolTrace> segments,
        const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context) override
    {
        qdvSolidIntersectionResult result;
        // If the context stops at the first hit, a part ends its own work early, but the parts
        // after it are still asked.
        for (const auto& intersector : m_intersectors)
            result |= intersector->IntersectChain(segments, stamp, context);
        return result;
    }

    bool Flush() override
    {
        const misc::float_mask_scope infinitiesAreMeant;
        bool changed = false;
        for (const auto& intersector : m_intersectors)
            changed |= intersector->Flush();
        return changed;
    }

    void ForWaiting(std::int32_t column, std::int32_t row, const Take& take) const override
    {
        // Several parts can have something waiting at the same nail, so `take` may be called more
        // than once for it.
        for (const auto& intersector : m_intersectors)
            intersector->ForWaiting(column, row, take);
    }

private:
    Intersectors m_intersectors;
};

// Draws the outline from the axis to the rim of the first disc and on to the rim of the last one.
// Disc and arc heights are relative to the solid's middle, which is added back: with the middle at
// 5, a disc at -2 is drawn at 3. The solid needs at least one disc.
cadcam::qd2dContour<double> GetProfile(const SI::qdvConvexSolid& solid)
{
    const double middle = solid.GetMiddle();
    const auto& discs = solid.GetDiscs();
    cadcam::qdProfilePen pen({0, discs.front().height + middle});
    pen.LineTo({discs.front().radius, discs.front().height + middle});
    for (std::size_t i = 1; i < discs.size(); ++i)
    {
        // Wall i - 1 joins the discs i - 1 and i, so there is one wall fewer than discs.
        const SI::qdvConvexSolid::Wall& wall = solid.GetWalls()[i - 1];
        const cadcam::qdTPoint2d<double> to(discs[i].radius, discs[i].height + middle);
        wall.IsArc() ? pen.ArcTo({wall.centerDistance, wall.centerHeight + middle}, to) : pen.LineTo(to);
    }
    return pen.GetContour();
}

/// Writes each solid's profile into a text file, if `ExportToolProfiles` is set.
void Export(const SI::ConvexSolids& solids, float offset)
{
    // Shared by all calls and atomic, so that solids exported at the same time on different
    // threads get different file names.
    static std::atomic<std::uint64_t> count = 0;
    for (std::size_t i = 0; i < solids.size(); ++i)
        ExportProfile("elementProfile_" + std::to_string(count++) + "_offset_" + misc::ToString(offset, 0).ToUtf8() +
                          "_convexPart_" + std::to_string(i) + ".txt",
            GetProfile(solids[i]));
}

// A board that is no height field must be a list surface: the cast to a reference throws
// std::bad_cast for anything else.
misc::qdAutoPointer<qdvSolidIntersectorInterface> CreateIntersector(
    const qdvSolidIntersectorStaticOptions& options, SI::qdvConvexSolid solid, qdvBoard& board)
{
    if (auto* const heights = dynamic_cast<qdvHeightField2d*>(&board))
        return misc::MakeAutoPointer<qdvSolidIntersectorOneSide>(*heights, options, std::move(solid));
    return misc::MakeAutoPointer<qdvSolidIntersectorTwoSides>(
        dynamic_cast<qdvListSurface&>(board), options, std::move(solid));
}
} // namespace

misc::qdAutoPointer<qdvSolidIntersectorInterface> CreateIntersector(
    const qdvSolidIntersectorStaticOptions& options, const qdvRevolvedToolElementProfileData& profile, qdvBoard& board)
{
    const float spacing = std::max(board.GetFirstAxis().spacing, board.GetSecondAxis().spacing);
    // The wider of the two spacings counts. Spacings of 0.2 and 0.5 with a contour tolerance of
    // 0.1 give 0.05; a cutting tolerance of 0.06 then lowers this to 0.03. A cutting tolerance of
    // zero or less sets no limit.
    double tolerance = options.m_contourTolerance * spacing;
    if (options.m_cuttingTolerance > 0)
        tolerance = std::min(tolerance, options.m_cuttingTolerance * 0.5);
    SI::ConvexSolids solids = SI::MakeSolidsOfElement(profile, options.m_offset, tolerance, board.GetNailTolerance());
    // With interleaving, other divisions may ask for the same element, so just the first of them
    // writes the files. This has to happen before the loop below moves the solids away.
    if (qdDebugSettings::GetExportToolProfiles() && options.m_interleaving.GetDivisionNumber() == 0)
        Export(solids, options.m_offset);
    Intersectors intersectors;
    for (SI::qdvConvexSolid& solid : solids)
        intersectors.push_back(CreateIntersector(options, std::move(solid), board));
    // A profile that yields no solids gives an empty collection, which accepts all calls and
    // changes nothing.
    const auto collection = misc::MakeAutoPointer<qdvSolidIntersectorCollection>(options, std::move(intersectors));
    if (qdDebugSettings::GetDebugIntersectors())
    {
        LogLine line;
        line << "thread " << options.m_interleaving.GetDivisionNumber();
        if (dynamic_cast<const qdvHeightField2d*>(&board))
            line << "Created one-sided intersectors at " << &*collection;
        else
            line << " Creating two-sided intersectors";
        line << ", offset " << options.m_offset;
    }
    return collection;
}
} // namespace Verifier::qdvSolidIntersectorFactory
