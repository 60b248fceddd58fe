#include "qdVerifierCore/src/nails/qdvBoard.h"
#include "qdVerifierCore/src/workpiece/CylinderRasterizer.h"
#include "qdVerifierCore/src/workpiece/MeshNails.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCube.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCylinder.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockMesh.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockOffsettedMesh.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockRevolved.h"

namespace Verifier
{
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

/// Additive moves and other workspaces may have made the grid wider than the box.
void qdvWorkpiece::FillBox(const Box& box)
{
    for (qdvBoard* const board : m_boards)
        board->FillBox(board->ToBoard(box));
}

void qdvWorkpiece::FillCylinder(const VerifierUtil::qdvInitStockCylinder& cylinder)
{
    for (qdvBoard* const board : m_boards)
    {
        const std::uint32_t direction = board->GetDirection();
        const CylinderRasterizer rasterizer(util::ToNewZ(direction, cylinder.GetAxis()),
            util::ToNewZ(direction, cylinder.GetBasePoint()), cylinder.GetRadius(), cylinder.GetHeight());
        std::vector<qdvNail> nails(board->GetNailCount());
        for (std::int32_t j = 0; j < board->GetSecondAxis().count; ++j)
            for (std::int32_t i = 0; i < board->GetFirstAxis().count; ++i)
                if (const auto hit = rasterizer.IntersectNail(
                        board->GetFirstAxis().GetCoordinate(i), board->GetSecondAxis().GetCoordinate(j)))
                    nails[board->GetIndex(i, j)] = {
                        MakeInitialPoint(hit->entry - board->GetBase(), Normalized(hit->entryNormal)),
                        MakeInitialPoint(hit->exit - board->GetBase(), Normalized(hit->exitNormal))};
        board->Clear();
        board->Unite(std::move(nails));
    }
}

void qdvWorkpiece::FillMeshes(const VerifierUtil::qdvInitStockMesh& stock)
{
    for (qdvBoard* const board : m_boards)
        board->Clear();
    MeshNails import(*this, stock.GetMeshes().size());
    import.SetFloor(stock.GetBoundingBox().GetMinimum().z);
    import.SetLooksRound(m_filling.looksRound && HasLevelNails());
    for (const MeshPointer& mesh : stock.GetMeshes())
    {
        std::vector<MeshNails::Nails> nails = import.FindMaterial(*mesh);
        for (std::size_t board = 0; board < nails.size(); ++board)
            m_boards[board]->Unite(std::move(nails[board]));
    }
}
} // namespace Verifier
