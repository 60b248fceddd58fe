/*
 * Turns a description of the initial stock into nails on the workpiece's boards. Fill picks the
 * routine by the concrete stock type: boxes go straight to the boards, cylinders are intersected
 * nail by nail, and meshes pass through MeshNails one after another. Boxes and cylinders are
 * converted to the frame of each board, as every board has its own direction. Cylinders and meshes
 * replace what a board held by clearing it and then uniting the new nails with it.
 */
#include "foundation/ParallelFor.h"
#include "foundation/Require.h"
#include "foundation/ThrowIfStopped.h"
#include "foundation/float_mask_scope.h"
#include "foundation/qdvProgressStepper.h"
#include "qdVerifierCore/SolidIntersection/src/swept/qdvTiltedSolid.h"
#include "qdVerifierCore/src/nails/qdvBoard.h"
#include "qdVerifierCore/src/workpiece/IsBoxMesh.h"
#include "qdVerifierCore/src/workpiece/MeshNails.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCube.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCylinder.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockMesh.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockOffsettedMesh.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockRevolved.h"
#include "qdverifiermath/qdvReal.h"

#include <cmath>

namespace Verifier
{
namespace
{
bool IsBoxStock(const VerifierUtil::qdvInitStockMesh& stock)
{
    // Only a single mesh qualifies. The bounding box of two separate box meshes would also fill
    // the gap between them, so those go through FillMeshes.
    if (stock.GetMeshes().size() != 1 || !IsBoxMesh(*stock.GetMeshes().front()))
        return false;
    LogLine() << "Box assumed !!";
    return true;
}
} // namespace

void qdvWorkpiece::Fill(const VerifierUtil::qdvInitStockGeometry& geometry)
{
    misc::Visit(
        geometry, &VerifierUtil::qdvInitStockGeometry::Accept,
        [this](const VerifierUtil::qdvInitStockRevolved& stock) { FillRevolved(stock); },
        [this](const VerifierUtil::qdvInitStockOffsettedMesh& stock) { FillOffsetMesh(stock.GetMesh()); },
        [this](const VerifierUtil::qdvInitStockMesh& stock)
        {
            if (IsBoxStock(stock))
                FillBox(stock.GetBoundingBox());
            else
                FillMeshes(stock);
        },
        [this](const VerifierUtil::qdvInitStockCylinder& cylinder) { FillCylinder(cylinder); },
        [this](const VerifierUtil::qdvInitStockCube& cube) { FillBox(cube.GetBoundingBox()); },
        [](const VerifierUtil::qdvInitStockGeometry&) {});
}

/// The grid may be larger than the box, because of additive moves or the workspace.
void qdvWorkpiece::FillBox(const Box& box)
{
    for (qdvBoard* const board : m_boards)
        board->FillBox(board->ToBoard(box));
}

void qdvWorkpiece::FillCylinder(const VerifierUtil::qdvInitStockCylinder& cylinder)
{
    using Vector = SI::qdvTiltedSolid::Vector;
    const float radius = std::abs(cylinder.GetRadius());
    const float height = std::abs(cylinder.GetHeight());
    misc::Require(radius > Math::Epsilon(), "Cannot rasterize cylinder with zero radius!");
    misc::Require(height > Math::Epsilon(), "Cannot rasterize cylinder with zero height!");
    const SI::qdvConvexSolid solid({{radius, 0}, {radius, height}}, {{0, 0}});
    if (m_progressHandler)
        m_progressHandler->SetOperationKind(qdKinetraVerifierProgressHandler::StockOfMesh);
    qdvProgressStepper progress(m_progressHandler, 1, static_cast<std::int32_t>(m_boards.size()));
    std::int32_t doneBoards = 0;
    for (qdvBoard* const board : m_boards)
    {
        const Vector axis(util::ToNewZ(board->GetDirection(), cylinder.GetAxis()));
        const Vector base(util::ToNewZ(board->GetDirection(), cylinder.GetBasePoint()));
        // The axis is taken as a unit vector. The signed height is used here but its absolute
        // value in the solid, so a negative height works too: base z 0, axis +z and height -10 put
        // the middle at -5, and the body reaches from -10 to 0.
        const Vector middle = base + axis * (cylinder.GetHeight() / 2);
        const SI::qdvTiltedSolid placed(solid, axis);
        // One slot for each nail of the board. Rows are computed in parallel without a lock, as
        // each pair i, j writes its own slot. Slots of nails that miss the cylinder keep their
        // default value.
        std::vector<qdvNail> nails(board->GetNailCount());
        misc::ParallelFor(board->GetSecondAxis().count,
            [&](std::int32_t j)
            {
                ThrowIfStopped(m_progressHandler);
                const misc::float_mask_scope arithmetic; // where a nail misses the body, the result isn't a number
                const double y = board->GetSecondAxis().GetCoordinate(j) - middle.y;
                for (std::int32_t i = 0; i < board->GetFirstAxis().count; ++i)
                {
                    const double x = board->GetFirstAxis().GetCoordinate(i) - middle.x;
                    const auto makePoint = [&](double z, bool isUpper)
                    {
                        return MakeInitialPoint(static_cast<float>(middle.z + z) - board->GetBase(),
                            util::Vector(placed.GetNormal({x, y, z}, isUpper)));
                    };
                    if (const SI::qdvNailInterval interval = placed.GetInterval(x, y); !interval.IsEmpty())
                        nails[board->GetIndex(i, j)] = {makePoint(interval.low, false), makePoint(interval.high, true)};
                }
            });
        // Clearing waits until the nails are complete. A stop thrown in the loop leaves this board
        // with its former nails, while boards done before already hold the cylinder.
        board->Clear();
        board->Unite(std::move(nails));
        progress.Update(++doneBoards);
    }
}

void qdvWorkpiece::FillMeshes(const VerifierUtil::qdvInitStockMesh& stock)
{
    // Cleared once, ahead of the loop over meshes: Unite adds to what a board holds, so clearing
    // for each mesh would keep only the last one.
    for (qdvBoard* const board : m_boards)
        board->Clear();
    MeshNails import(*this, stock.GetMeshes().size());
    import.SetFloor(stock.GetBoundingBox().GetMinimum().z);
    import.SetLooksRound(m_filling.looksRound && HasLevelNails());
    for (const MeshPointer& mesh : stock.GetMeshes())
    {
        std::vector<MeshNails::Nails> nails = import.FindMaterial(*mesh);
        // Entry n of the result belongs to m_boards[n], so both must keep the same order.
        for (std::size_t board = 0; board < nails.size(); ++board)
            m_boards[board]->Unite(std::move(nails[board]));
    }
}
} // namespace Verifier
