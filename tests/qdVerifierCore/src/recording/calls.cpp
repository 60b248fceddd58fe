/*
 * Sends the arguments of every call listed in RecordedCalls.inc through a log and back. Filler
 * gives them values, Write turns them into bytes, and Read puts these behind a layout number in a
 * stream and takes them out again. CheckCall writes what came back once more and compares the
 * bytes, so the argument types need no comparison of their own. CheckDamagedCall hands Read
 * shortened and overwritten bytes instead.
 */
#include "foundation/streams/qdMemoryIOStream.h"
#include "geometry2d/qd2dLine.h"
#include "qdVerifierCore/src/recording/CallArguments.h"
#include "qdVerifierCore/src/recording/CallFields.h"
#include "qdVerifierCore/src/recording/LogCommand.h"
#include "qdVerifierCore/src/recording/qdvCallReader.h"
#include "qdVerifierUtil/src/log/qdvBinOutputStream.h"
#include "qdVerifierUtil/src/moves/qdCircularMove.h"
#include "tests/api/MillingHost.h"
#include "tests/foundation/streams/StreamTesting.h"
#include "tests/meshes/MeshTesting.h"

#include <gtest/gtest.h>

#include <cstring>

namespace Verifier
{
namespace
{
using Point = qdKinetraVerifier::Point;
using Frame = qdKinetraVerifier::Frame;
using Contour = qdKinetraVerifier::Contour;
using MeshPointer = qdKinetraVerifier::MeshPointer;
using ToolPointer = qdKinetraVerifier::ToolPointer;
using AngleIntervals = qdKinetraVerifier::AngleIntervals;

/// Gives every argument a value that differs from those of the others, and from what a new one has.
class Filler
{
public:
    // Numbers count up, so three floats in a row get 1, 2 and 3. A bool is arithmetic too and is
    // therefore asked for first. Any other type without an overload below compiles but keeps the
    // value it had, so a new class among the arguments needs its own overload to be tested with
    // more than its defaults.
    template <class T>
    void operator()(T& value)
    {
        if constexpr (std::is_same_v<T, bool>)
            value = true;
        else if constexpr (std::is_arithmetic_v<T>)
            value = static_cast<T>(++m_count);
        else if constexpr (std::is_enum_v<T>)
            value = T{1};
    }
    // The text has letters outside ASCII, so their encoding has to survive as well.
    void operator()(misc::qdstring& text) { text = L"Fräser Ø" + misc::ToString(++m_count); }
    void operator()(Point& point) { FillAll(point.x, point.y, point.z); }
    void operator()(Frame& frame)
    {
        FillAll(frame.position);
        // 0.36 + 0.64 = 1, so the rotation has length one. It is the same in every frame; only the
        // positions differ.
        frame.rotation = {0, 0, 0.6f, 0.8f};
    }
    void operator()(MeshPointer& mesh)
    {
        // Counting starts at 1, so the box is never flat.
        const float size = static_cast<float>(++m_count);
        mesh = misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({0, 0, 0}, {size, 1, 1}));
    }
    void operator()(ToolPointer& tool) { tool = MillingHost::MakeEndMill(++m_count, 20); }
    void operator()(Contour& contour)
    {
        const cadcam::qdTPoint2d<float> end{static_cast<float>(++m_count), 0};
        contour.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dLine<float>>(cadcam::qdTPoint2d<float>{}, end));
    }
    // With a new Filler the start lies at (1, 2, 3), the end at (4, 5, 6) and the center at (7, 8,
    // 9). They only have to differ and need not lie on a real circle.
    void operator()(std::unique_ptr<const VerifierUtil::qdMove>& move)
    {
        Frame start;
        Frame end;
        Point center;
        FillAll(start, end, center);
        move = std::make_unique<VerifierUtil::qdCircularMove>(start, end, center, Point{0, 0, 1});
    }
    void operator()(VerifierUtil::qdMotions& motions)
    {
        VerifierUtil::qdMotion motion;
        FillAll(motion.frames, motion.rapid);
        // Neither index is 0, so a motion that comes back in another place changes the bytes.
        motions.toolMotions.Set(2, motion);
        motions.meshMotions.Set(5, {});
    }
    void operator()(VerifierUtil::qdvToolBehavior& behavior)
    {
        FillAll(behavior.Holder.AddMaterial, behavior.Arbor.IsSafetyDistanceChecked, behavior.EccentricMode);
        behavior.EccentricPosition = {1, 2, 3};
        behavior.EccentricDirection = {0, 1, 0};
    }
    void operator()(VerifierUtil::qdvExperimentalSettings& settings)
    {
        FillAll(settings.m_subVolumeSize, settings.m_decimationQuality);
    }
    void operator()(VerifierUtil::qdSetToolParameters& parameters) { FillAll(parameters.tool, parameters.customId); }
    void operator()(VerifierUtil::TargetData& target)
    {
        FillAll(target.mesh, target.gougeThreshold, target.excessThreshold, target.red, target.alpha);
    }
    void operator()(VerifierUtil::qdPolyLine3dTreeNode& node)
    {
        FillAll(node.polyLine.GetPoints());
        // The child's points are filled directly. Filling the child as a node would give it a
        // child of its own, and so on without end.
        node.children.resize(1);
        FillAll(node.children[0].polyLine.GetPoints());
    }
    void operator()(VerifierUtil::RefineBox& box) { FillAll(box.minimum[1], box.maximum[2], box.factor, box.tag); }
    void operator()(VerifierUtil::VerificationResult& result)
    {
        FillAll(result.collisionFlags, result.removedMaterial);
    }
    void operator()(VerifierUtil::RenderOptions& options)
    {
        FillAll(options.ReduceTVertices, options.requestedAttributes);
    }
    void operator()(VerifierUtil::qdvCollisionColorMode& mode) { FillAll(mode.m_markCollidingElementsOnly); }
    // These options stop on a collision by default, so here false is the value that differs.
    void operator()(VerifierUtil::qdSimulateMotionOptions& options) { options.stopOnCollision = false; }
    void operator()(cadcam::qdMatrix<float, 4, 4>& matrix) { FillAll(matrix(0, 3), matrix(3, 1)); }
    void operator()(HeldObject& object) { object.isGiven = true; }
    template <class T>
    void operator()(HeldResult<T>& result)
    {
        FillAll(result.isGiven, result.value);
    }
    template <class T>
    void operator()(std::vector<T>& list)
    {
        // Two elements with values of their own show whether their order is kept.
        list.resize(2);
        FillAll(list[0], list[1]);
    }

private:
    // The fold over the comma runs from left to right and picks the overload for each value, so
    // the numbers follow the order of the arguments.
    template <class... Values>
    void FillAll(Values&... values)
    {
        ((*this)(values), ...);
    }

    // Runs on through nested values and from one argument to the next; starting again would repeat
    // numbers.
    int m_count = 0;
};

// Transfer serves both directions: with a writer it stores the arguments, with a reader in Read it
// fills them. The order of the fields is thus the same for both.
template <class Operation, class Fields>
std::string Write(int code, const Fields& fields, typename CallArguments<Operation>::HeldArguments& arguments)
{
    qdvCallWriter writer;
    writer.Begin(code);
    std::apply(
        [&](auto&... argument) { CallArguments<Operation>::Transfer(writer, fields, Pass(argument)...); }, arguments);
    return {writer.GetBytes().begin(), writer.GetBytes().end()};
}

template <class Operation>
auto MakeArguments()
{
    typename CallArguments<Operation>::HeldArguments arguments;
    // One Filler moves into the lambda and serves all arguments. As each call starts with a new
    // one, the same operation gets the same values every time.
    std::apply([filler = Filler()](auto&... argument) mutable { (filler(argument), ...); }, arguments);
    return arguments;
}

/// Takes a call out of a log that has nothing else. Returns whether nothing is left.
template <class Operation, class Fields>
bool Read(const std::string& bytes, const Fields& fields, typename CallArguments<Operation>::HeldArguments& arguments)
{
    misc::qdMemoryIOStream stream;
    VerifierUtil::qdvBinOutputStream output(stream);
    misc::qdBOBasicTypes(output).Write(qdvCallWriter::GetLayout());
    output.Write(bytes.data(), bytes.size());
    // Writing left the position at the end, and the reader has to begin at the layout.
    stream.SetPosition(0);
    VerifierUtil::qdvBinInputStream input(stream);
    qdvCallReader reader(input);
    // Takes the code off the stream, so that Transfer begins at the first argument. The second
    // call below finds no further command only if Transfer took all the bytes.
    reader.ReadCommand();
    std::apply([&](auto&... argument) { CallArguments<Operation>::Transfer(reader, fields, argument...); }, arguments);
    return !reader.ReadCommand();
}

/// What was read is as good as what was written, and nothing of it is left.
template <class Operation, class Fields>
void CheckCall(int code, const char* name, const Fields& fields)
{
    SCOPED_TRACE(name);
    auto sent = MakeArguments<Operation>();
    const std::string bytes = Write<Operation>(code, fields, sent);
    typename CallArguments<Operation>::HeldArguments received;
    EXPECT_TRUE(Read<Operation>(bytes, fields, received));
    EXPECT_EQ(Write<Operation>(code, fields, received), bytes);
}

/// Whatever is in a log, reading it ends soon, with arguments or with an exception.
template <class Operation, class Fields>
void CheckDamagedCall(int code, const char* name, const Fields& fields)
{
    SCOPED_TRACE(name);
    auto sent = MakeArguments<Operation>();
    const std::string bytes = Write<Operation>(code, fields, sent);
    // The code stays whole, and only the arguments are cut. With 4 bytes of code and 12 of
    // arguments the sizes 4 to 15 are tried, and each has to throw, as at least one byte is
    // missing.
    for (std::size_t size = sizeof code; size < bytes.size(); ++size)
    {
        typename CallArguments<Operation>::HeldArguments received;
        EXPECT_THROW(Read<Operation>(bytes.substr(0, size), fields, received), misc::qdException);
    }
    // Where the counts of lists lie is not known here, so each number is laid over every position
    // in turn. 2^60 elements of 16 bytes overflow 64 bits to 0, 2^31 is one more than a signed
    // 32-bit number holds, and all bits set is -1 when read as signed.
    for (const std::uint64_t count : {std::uint64_t{1} << 60, std::uint64_t{1} << 31, ~std::uint64_t{0}})
        for (std::size_t i = sizeof code; i + sizeof count <= bytes.size(); ++i)
        {
            std::string damaged = bytes;
            std::memcpy(damaged.data() + i, &count, sizeof count);
            typename CallArguments<Operation>::HeldArguments received;
            // Damage may hit a plain value and go unnoticed, so both outcomes are fine. Only
            // qdException is caught: a std::bad_alloc from a huge count would fail the test.
            try
            {
                Read<Operation>(damaged, fields, received);
            }
            catch (const misc::qdException&)
            {
            }
        }
}

TEST(RecordedCalls, SurviveWritingAndReading)
{
// The list is included with this macro in force and turns each entry into one CheckCall. The
// member pointer type selects the CallArguments, and the name of the operation tells which entry
// failed. The macro has to be undefined afterwards, as the next test gives it another body.
#define QD_COMMAND(command, number, how, result, operation, parameters, arguments, replay, fields)                     \
    CheckCall<result(qdKinetraVerifier::*) parameters>(LogCommand::command, #operation, CallFields::fields);
#include "qdVerifierUtil/src/interface/RecordedCalls.inc"
#undef QD_COMMAND
}

TEST(RecordedCalls, CanBeDamaged)
{
#define QD_COMMAND(command, number, how, result, operation, parameters, arguments, replay, fields)                     \
    CheckDamagedCall<result(qdKinetraVerifier::*) parameters>(LogCommand::command, #operation, CallFields::fields);
#include "qdVerifierUtil/src/interface/RecordedCalls.inc"
#undef QD_COMMAND
}
} // namespace
} // namespace Verifier
