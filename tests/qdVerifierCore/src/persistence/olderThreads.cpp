/*
 * Writes thread moves value by value in the layouts of trace versions 0 and 1, loads them as moves
 * and checks what becomes of their traces. LoadThread supplies everything around the trace, and
 * each test hands it a callback that puts the trace's own values in between.
 */
#include "qdVerifierCore/src/persistence/StoredMoves.h"
#include "qdVerifierCore/src/tooltraces/qdvOldThreadToolTrace.h"
#include "tests/qdVerifierCore/src/persistence/OldArchive.h"

namespace
{
using namespace Verifier;

/// A move along a thread, whose own values `putTrace` stores.
template <class PutTrace>
std::unique_ptr<qdvToolMove> LoadThread(std::uint32_t version, const char16_t* name, const PutTrace& putTrace)
{
    OldArchive file(2055);
    file.PutNew("move", 3).PutNew("trace", version, name);
    putTrace(file);
    // These values follow the trace, so a trace that takes one too many or too few shifts them.
    // The tests notice that by the move id.
    file.Begin("options").Put(std::int32_t{4}, 5.f).PutText(u"cut").Put(std::uint64_t{0}, std::int32_t{0}, false);
    file.Put(std::uint64_t{1});
    return LoadFromArchive(
        file.GetBytes(), [](qdVerifierBIArchive& archive) { return archive.LoadUnique<qdvToolMove>(); });
}

// Only x differs between two frames, so the tests tell start from end by it alone.
void PutFrame(OldArchive& file, float x)
{
    file.Begin("frame").Begin("point").Put(x, 20.f, 0.f).Begin("quaternion").Put(1.f, 0.f, 0.f, 0.f);
}

TEST(OlderThreads, KeepTheirEndsAndAngles)
{
    constexpr std::int32_t kAboutX = 0;
    for (const std::uint32_t version : {0, 1})
    {
        const auto move = LoadThread(version, u"qdvGrindingThreadToolTrace",
            [&](OldArchive& file)
            {
                file.BeginNumbered("ends", 0).Begin("linear").Begin("base");
                PutFrame(file, 10);
                PutFrame(file, 30);
                file.Put(kAboutX);
                // Version 1 adds a flag and two angles. 450 - 90 = 360 also shows that an end
                // beyond one turn is kept as it is.
                if (version >= 1)
                    file.Put(true, 90.f, 450.f);
            });
        const auto& data = dynamic_cast<const qdvThreadToolTrace&>(move->GetTrace()).GetData();
        EXPECT_EQ(data.stockStart.position.x, 10);
        EXPECT_EQ(data.stockEnd.position.x, 30);
        EXPECT_EQ(data.spindleAxis, VerifierUtil::X_AXIS);
        EXPECT_EQ(data.hasSpindleAngles, version >= 1);
        EXPECT_EQ(data.endSpindleAngle - data.startSpindleAngle, version >= 1 ? 360 : 0);
        EXPECT_EQ(move->GetParameters().moveId, 5) << "the trace took more or less than it had";
    }
}

TEST(OlderThreads, KeepTheirPitch)
{
    constexpr std::int32_t kAboutZ = 2;
    const auto move = LoadThread(0, u"qdvThreadToolTrace",
        [](OldArchive& file)
        {
            file.Begin("base");
            PutFrame(file, 10);
            PutFrame(file, 30);
            file.Put(1.5f, 0.25f, kAboutZ);
        });
    // The same class name as in new traces has to lead to the old class here. A reference cast
    // that does not fit throws, which fails the test.
    const auto& trace = dynamic_cast<const qdvOldThreadToolTrace&>(move->GetTrace());
    EXPECT_EQ(trace.GetPitch(), 1.5f);
    EXPECT_EQ(trace.GetOffset(), 0.25f);
    EXPECT_FALSE(trace.HasMarks());
    EXPECT_EQ(trace.GetData().spindleAxis, VerifierUtil::Z_AXIS);
    EXPECT_EQ(trace.GetOldEndFrame().position.x, 30);
    EXPECT_EQ(move->GetParameters().moveId, 5);
}
} // namespace
