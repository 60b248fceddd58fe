#include "qdVerifierCore/src/nails/qdvListSurface.h"

#include "qdVerifierCore/src/nails/NailOps.h"
#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/nails/qdvNailSetParameters.h"
#include "qdVerifierCore/src/tooltraces/qdvGeneralLinearToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvRevolvedLinearToolTrace.h"
#include "tests/GetError.h"

#include <gtest/gtest.h>

#include <bitset>
#include <random>

namespace
{
using namespace Verifier;
using Box = qdvListSurface::AlignedBox;
using Scaling = qdvListSurface::Scaling;
using Vector = util::Vector;

TEST(ToNewZ, TurnsVectorsBoxesAndOrientationsAlike)
{
    const Vector v{1, 2, 3};
    EXPECT_EQ(util::ToNewZ(0, v), (Vector{2, 3, 1}));
    EXPECT_EQ(util::ToNewZ(1, v), (Vector{3, 1, 2}));

    const auto orientation = MATH::Quaternion<float>::FromAxisAngle(50, {1, -2, 0.5f});
    const geom::TBox3<float> box{{4, 5, 6}, {1, 2, 3}, orientation.ToRotationMatrix()};
    for (std::uint32_t direction = 0; direction < 3; ++direction)
    {
        EXPECT_EQ(util::FromNewZ(direction, util::ToNewZ(direction, v)), v);
        const Vector turned = util::ToNewZ(direction, orientation.Rotate(v));
        EXPECT_LT(Length(util::ToNewZ(direction, orientation).Rotate(v) - turned), 1e-5f);
        EXPECT_LT(Length(util::ToNewZ(direction, box).rotation * v - turned), 1e-5f);
    }
    EXPECT_EQ(GetError([&] { util::ToNewZ(3, v); }), "Verifier::util::ToNewZ: unknown nail direction");
    EXPECT_EQ(GetError([&] { util::FromNewZ(3, v); }), "Verifier::util::FromNewZ: unknown nail direction");
}

TEST(qdvBoard, TurnsMovesWithTheirTools)
{
    using Quaternion = MATH::Quaternion<float>;
    const qdvGeneralLinearToolTrace general(
        {{1, 2, 3}, Quaternion::FromAxisAngle(20, {1, 0, 0})}, {{0, 12, 5}, Quaternion::FromAxisAngle(40, {1, 1, 0})});
    const qdvRevolvedLinearToolTrace revolved(general);
    for (std::uint32_t direction = 0; direction < 3; ++direction)
    {
        qdvListSurface board(direction);
        board.Initialize({12, 1, 11, 0}, {12, 1, 11, 0}, 100, 64);
        const auto expectSame = [&](const qdvToolTrace::Frame& onBoard, const qdvToolTrace::Frame& frame)
        {
            EXPECT_EQ(onBoard.position, util::ToNewZ(direction, frame.position) - Vector(0, 0, 100));
            EXPECT_LT(Length(onBoard.GetAxis() - util::ToNewZ(direction, frame.GetAxis())), 1e-5f);
        };
        expectSame(board.ToBoard(general).GetStartPosition(), general.GetStartPosition());
        expectSame(board.ToBoard(general).GetEndPosition(), general.GetEndPosition());
        expectSame(board.ToBoard(revolved).GetStartPosition(), general.GetStartPosition());
        expectSame(board.ToBoard(revolved).GetEndPosition(), general.GetEndPosition());
    }
}

/// Compares with rows of small cells, each full or empty. All nails start as views of one.
TEST(qdvListSurface, RandomCutsChangeOnlyTheirNails)
{
    constexpr int kCells = 64;
    constexpr int kNails = 12;
    const Scaling axis{kNails, 1, kNails - 1, 0};
    qdvListSurface board(1);
    board.Initialize(axis, axis, 100, kCells);
    board.FillBox({{0, 0, 0}, {kNails, kNails, kCells}});
    std::vector<std::bitset<kCells>> cells(board.GetNailCount(), ~std::bitset<kCells>());

    std::mt19937 random(1);
    qdvNailSetParameters parameters{0, 0, 0.999f, {{}, board.GetNailDirection()}};
    for (int step = 0; step < 500; ++step)
    {
        const int i = random() % kNails;
        const int j = random() % kNails;
        const int from = random() % kCells;
        const int to = from + 1 + random() % std::min(12, kCells - from);
        const std::size_t index = board.GetIndex(i, j);

        qdvVertexData up;
        qdvVertexData down;
        down.normal.z = -1;
        const std::bitset<kCells> before = cells[index];
        const bool adds = random() % 4 == 0;
        for (int cell = from; cell < to; ++cell)
            cells[index][cell] = adds;
        if (adds)
            board.Add(i, j, from, to, down, up, parameters);
        else
        {
            EXPECT_EQ(board.ReportSubtract(i, j, from, to, up, down, parameters), cells[index] != before);
            EXPECT_EQ(board.Subtract(i, j, from, to, up, down, parameters), cells[index] != before);
        }
    }

    const NailVolumes volumes({axis, {}, axis}, board.ToStock({{0, 0, 0}, {kNails, kNails, kCells}}));
    double volume = 0;
    for (std::uint32_t nail = 0; nail < cells.size(); ++nail)
    {
        for (int cell = 0; cell < kCells; ++cell)
            ASSERT_EQ(NailOps::IsInsideMaterial(board.GetNail(nail), cell + 0.5f), cells[nail][cell]);
        volume += cells[nail].count() * volumes.GetNail(1, nail % kNails, nail / kNails).area;
    }
    board.MarkChanged({{0, 0, 0}, {kNails, kNails, 0}});
    EXPECT_FLOAT_EQ(board.GetVolume(volumes), volume);
}

TEST(qdvListSurface, ClipsSharedAndCutNails)
{
    const Scaling axis{10, 1, 9, 0};
    qdvListSurface board(2);
    board.Initialize(axis, axis, 0, 20);
    board.FillBox({{0, 0, 0}, {9, 9, 20}});
    NailOps::SubtractDefault(board.GetNailForChange(board.GetIndex(4, 4)), 8, 12);
    board.ClipToBox({{2, 3, 5}, {6, 9, 15}});
    board.MarkChanged({{0, 0, 0}, {9, 9, 20}});
    EXPECT_FLOAT_EQ(board.GetVolume({{axis, axis, {}}, {{0, 0, 0}, {9, 9, 20}}}), 4 * 6.5f * 10 - 4);
    EXPECT_EQ(board.GetNailGroups().GetBounds(), (Box{{2, 3, 5}, {5, 9, 15}})); // the nails at 6 stand beside the box
}

TEST(qdvListSurface, RefusesGridsThatAreTooFine)
{
    qdvListSurface board(2);
    const Scaling coarse{5, 1, 4, 0};
    board.Initialize(coarse, coarse, 0, 1);
    const Scaling axis{65536, 1, 65535, 0};
    for (int attempt = 0; attempt < 2; ++attempt)
        EXPECT_EQ(GetError([&] { board.Initialize(axis, axis, 0, 1); }),
            "Precision is too high.\nPlease reduce the precision.\n");
    EXPECT_EQ(board.GetNailCount(), 0u);
    EXPECT_EQ(board.GetVolume({}), 0);
    EXPECT_EQ(board.GetFirstAxis().count, 0);
}
} // namespace
