// Whether the quick look for loose pieces after a cut is right: see README.md.
#include "qdVerifierCore/src/chunks/qdvChunkDetection.h"
#include "qdVerifierCore/src/intersection/qdvCommonIntersectionStructures.h"
#include "qdVerifierCore/src/intersection/qdvMoveIntersection.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalToolData.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElement.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCube.h"
#include "tools/mills/qdEndMill.h"
#include "tools/mills/qdSpherMill.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"

#include <ctime>
#include <cstdio>
#include <cstdlib>
#include <random>
using namespace Verifier;
using namespace Verifier::qdvMoveIntersection;
using P = cadcam::qdTPoint3d<float>;
constexpr auto kMetric = measures::qdMeasurable::Units::Metric;

// Runs COUNT random cases from seed FIRST on. Each makes 25 moves through a small block and asks
// HasSameChunks after each one. The answer is checked against a search that starts from nothing.
int main(int argc, char** argv)
{
    const unsigned first = std::atoi(argv[1]), count = std::atoi(argv[2]);
    // A third argument that begins with u turns Set3Ortho off; without one it is on.
    const bool level = argc < 4 || argv[3][0] != 'u';
    int asked = 0, same = 0, wrong = 0, missed = 0;
    double seconds = 0, all = 0;
    for (unsigned n = first; n < first + count; ++n)
    {
        // The case number is the seed, so a case that was reported can be repeated alone by giving
        // its number and a count of 1.
        std::mt19937 random(n);
        // One of 1001 evenly spaced values, both ends included: for pick(2, 6) a remainder of 250
        // gives 3.
        const auto pick = [&](float a, float b) { return a + (b - a) * static_cast<float>(random() % 1001) / 1000; };
        const bool isRound = random() % 2, isSquare = random() % 3 == 0;
        // Despite its name, isRound only chooses the size: steps of 0.004 from 2 to 6, or else a
        // whole number from 2 to 5. The kind of mill is drawn separately below.
        const double d = isRound ? pick(2, 6) : 2 + random() % 4;
        const auto holder = cadcam::MakeCylinderHolder(40, 30, kMetric);
        const auto arbor = cadcam::MakeCylinderArbor(d, 5, kMetric);
        misc::qdAutoPointer<const cadcam::qdTool> mill;
        if (random() % 2) mill = misc::MakeAutoPointer<cadcam::qdEndMill>(d, holder, 80., 60., arbor, kMetric);
        else mill = misc::MakeAutoPointer<cadcam::qdSpherMill>(d, holder, 80., 60., arbor, kMetric);
        qdvTool tool(mill, 0);
        qdvAdditionalToolData data;
        data.PrecomputeNewTool(tool);
        qdvExtFieldWorkpiece stock;
        stock.Set3Ortho(level);
        stock.Initialize(VerifierUtil::qdvInitStockCube({0, 0, 0}, {20, 20, 10}), 0, {}, 0.5f, {});
        PrepareStock(stock, 1);
        Parameters parameters;
        parameters.workpiece = &stock;
        parameters.toolElement = &tool.GetElements().front();
        parameters.toolData = &data;
        parameters.cutting = true;
        parameters.stampingAngle = 1;
        qdvChunkDetection detection;
        // The state before the first move, with which the first HasSameChunks compares.
        detection.Update(stock, qdvChunkDetection::Numbering::KeepIds);
        P at{pick(0, 20), pick(0, 20), pick(0, 10)};
        // With z fixed at 1 before normalizing, the axis always points upwards and leans at most
        // about 55 degrees, as for (1, 1, 1).
        P axis = isSquare ? P{0, 0, 1} : cadcam::Normalized(P{pick(-1, 1), pick(-1, 1), 1});
        for (int move = 0; move < 25; ++move)
        {
            if (random() % 8 == 0) axis = isSquare ? P{0, 0, 1} : cadcam::Normalized(P{pick(-1, 1), pick(-1, 1), 1});
            // One move in five goes anywhere, up to 2 outside the sides. The others stay within 4
            // of the last place in x and y, so cuts overlap and can free small pieces.
            P to = random() % 5 == 0 ? P{pick(-2, 22), pick(-2, 22), pick(0, 10)} : at + P{pick(-4, 4), pick(-4, 4), pick(-1, 0.5f)};
            // Whole coordinates and an upright axis let walls and floors of different moves fall
            // exactly together.
            if (isSquare) to = {std::round(to.x), std::round(to.y), std::round(to.z)};
            // The short moves sink by 0.25 on average; without a limit they would drift out below
            // the block.
            to.z = std::clamp(to.z, -1.f, 10.f);
            const auto turn = MATH::Quaternion<float>::FromDirection(axis);
            const LinearizedToolTrace pieces{{{Frame{at, turn}, Frame{to, turn}}}, 0};
            const Result result = IntersectMove(pieces.segments.front(), pieces, parameters);
            // The changed box has to be marked and the changes flushed before detection looks at
            // the stock. Both happen before the clock starts, so their time isn't counted.
            stock.MarkChangedInBox(result.changedBox);
            at = to;
            ++asked;

            stock.FlushChanges();
            const auto t1 = std::clock();
            const auto known = detection.GetChunks().size();
            const bool isSame = detection.HasSameChunks(stock);
            // Here only the quick question is counted, while the other sum also takes in the
            // update where one was needed.
            seconds += double(std::clock() - t1) / CLOCKS_PER_SEC;
            same += isSame;
            // Without an update the chunks stay as they were, so a mistaken "same" shows up below
            // as a different count.
            if (!isSame)
                detection.Update(stock, qdvChunkDetection::Numbering::KeepIds);
            all += double(std::clock() - t1) / CLOCKS_PER_SEC;
            detection.TakeCounters();
            // Counts answers of "changed" after which the full update found as many chunks as
            // before.
            missed += !isSame && known == detection.GetChunks().size();
            // The reference must owe nothing to earlier moves: a copy of the stock, emptied of its
            // piece memory, and a detection that has seen no other stock.
            const auto copy = stock.Clone();
            copy->SetPieceMemory({});
            qdvChunkDetection fresh;
            fresh.Update(*copy, qdvChunkDetection::Numbering::KeepIds);
            // Only the numbers of chunks are compared. The line names case and move, and ends with
            // the quick answer, 1 for "same".
            if (fresh.GetChunks().size() != detection.GetChunks().size())
                std::printf("%u move %d: %zu chunks, not %zu (%d)\n", n, move, fresh.GetChunks().size(), detection.GetChunks().size(), isSame), ++wrong;
        }
    }
    std::printf("asked %d, same %d, wrong %d, not seen %d; %.1f us each, %.1f with updates\n", asked, same, wrong, missed, 1e6 * seconds / asked, 1e6 * all / asked);
}
