/*
 * Records stock, tools, cuts, targets and collision meshes as the commands of a text program. The
 * logging methods hand a lambda to Write, which opens a program if needed, collects the lambda's
 * text and appends it to the file in one piece. The Program keeps what earlier commands have set,
 * such as the tool's place and the turning modes, so that a command that would change nothing can
 * be left out. SetTools must come before the cuts, because a cut compares its tool with the one
 * printed last.
 */
#include "qdVerifierCore/src/ncprogram/qdvNcLogger.h"

#include "foundation/files/qdFileName.h"
#include "foundation/qdException.h"
#include "foundation/qdFinishing.h"
#include "foundation/streams/qdFileAccess.h"
#include "foundation/streams/qdOFStream.h"
#include "meshes/qdTMesh.h"
#include "platform/qdFileOutput.h"
#include "qdVerifierCore/src/ncprogram/NcSideFiles.h"
#include "qdVerifierCore/src/ncprogram/NcText.h"
#include "qdVerifierCore/src/ncprogram/PrintTool.h"
#include "qdVerifierCore/src/tooltraces/VisitToolTrace.h"
#include "qdVerifierUtil/src/interface/qdReportTypes.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCube.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCylinder.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockMesh.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockOffsettedMesh.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockRevolved.h"
#include "settings/GetLogFolder.h"
#include "settings/qdDebugSettings.h"
#include "tools/qdTool.h"

#include <boost/core/demangle.hpp>

#include <atomic>
#include <cerrno>
#include <numbers>
#include <optional>
#include <typeinfo>

namespace Verifier
{
namespace
{
using Frame = qdvNcLogger::Frame;
using Vector = Frame::Vector;

// Indexed by axis number, so an axis must be 0, 1 or 2.
constexpr const char* kAxisNames[] = {"X", "Y", "Z"};

void AddPlace(NcText& text, const Frame& frame)
{
    // A tool at (1, 2, 3) that points along z gives "X 1 Y 2 Z 3 TX 0 TY 0 TZ 1 ".
    text.Add(frame.position) << " ";
    text.Add(frame.GetAxis(), "T") << " ";
}

void AddMotion(NcText& text, const char* keyword, const Frame& frame)
{
    text << keyword;
    AddPlace(text, frame);
    text << "ROLL " << frame.GetRollAngleDegrees() << ";\n";
}

/// The stock turns to an angle in radians while the tool moves.
void AddTurnedMotion(NcText& text, const char* keyword, const Frame& frame, double angle)
{
    text << keyword;
    AddPlace(text, frame);
    // The program has degrees: an angle of pi / 2 is written as 90.
    text << " ROLL " << frame.GetRollAngleDegrees() << " A " << static_cast<float>(angle * 180 / std::numbers::pi)
         << ";\n";
}

void AddBox(NcText& text, const Vector& minimum, const Vector& maximum)
{
    text << "STOCK " << minimum.x << " " << minimum.y << " " << minimum.z << " " << maximum.x << " " << maximum.y << " "
         << maximum.z << ";\n";
}

// Drops the folder, for commands that name a file beside the program.
misc::qdstring GetFileName(const misc::qdstring& path)
{
    return misc::qdFileName(path).GetFileNameWithExtension();
}
} // namespace

/// An open program, and what a reader of it knows by now.
class qdvNcLogger::Program
{
public:
    // The file must exist before the other constructor runs, since its path also gives the side
    // files their names.
    explicit Program(const misc::qdstring& folder) : Program(folder, CreateFile(folder)) {}

    const misc::qdstring folder;
    misc::qdOFStream file;
    NcSideFiles sideFiles;

    // Empty as long as no place is known, which forces a MOVE before the next cut.
    std::optional<Frame> place; ///< of the tool
    // In radians, as the last thread left it.
    double spindleAngle = 0;
    // Empty until the first setting, so that this one is written whatever its value is.
    std::optional<VerifierUtil::TurningRotaryAxis> turningAxis;
    std::optional<VerifierUtil::TurningSpindleMode> spindleMode;
    // Starts at 0, the mode that is written as OFF, so a new program needs no command for it.
    std::int32_t eccentricMode = 0;

    void GoTo(NcText& text, const Frame& start)
    {
        // The frames are compared exactly, so even a tiny gap between two cuts gives a MOVE.
        // `place` isn't updated here; Cut does that after the whole motion is written.
        if (!place || !(*place == start))
            AddMotion(text, "MOVE ", start);
    }

private:
    Program(const misc::qdstring& theFolder, const misc::qdstring& path) : folder(theFolder), sideFiles(path)
    {
        // CreateFile has already made the file, so it is opened for appending.
        file.open(path, std::ios::out | std::ios::app, misc::qdFileEncoding::Utf16);
    }

    /// Takes the first free number, also when other programs log to the same folder.
    static misc::qdstring CreateFile(const misc::qdstring& folder)
    {
        // Shared by all loggers of the process, and atomic so that two threads can't take the same
        // number.
        static std::atomic<int> nextNumber = 0;
        while (true)
        {
            const misc::qdstring path =
                folder + qdDebugSettings::GetNCLogFileNameRoot() + L"_" + misc::ToString(nextNumber++) + L".nc";
            // Just a file that already exists leads to the next number. Another error, such as a
            // missing folder, would come back with each number and keep the loop running forever.
            // So the path is returned then, too.
            if (platform::CreatePrivateFile(misc::ToPath(path).c_str()) || errno != EEXIST)
            {
                LogLine() << "Start nc logging to " << path;
                return path;
            }
        }
    }
};

// Defined here, where Program is a complete type, because the owning pointer needs that to delete
// it.
qdvNcLogger::qdvNcLogger() = default;
qdvNcLogger::~qdvNcLogger() = default;

// Closes the current program. The next Write with logging enabled begins a new file.
void qdvNcLogger::Restart()
{
    m_program.reset();
}

// Runs `work` on an empty text and appends the result. If `work` throws, its text is dropped, so
// no half command gets into the file. The exception ends here as a log line, and the simulation
// goes on.
void qdvNcLogger::Write(const std::function<void(NcText&, Program&)>& work)
{
    // Switching the log off closes the program, so switching it on again begins a new file.
    if (!qdDebugSettings::GetNCLogEnabled())
        return Restart();
    try
    {
        const misc::qdstring folder = GetLogFolder();
        // A program stays in the folder where it began; another log folder means a new one.
        if (!m_program || m_program->folder != folder)
            m_program = std::make_unique<Program>(folder);
        NcText text;
        work(text, *m_program);
        // The flush keeps the file complete up to the last command if the process ends abruptly.
        m_program->file << text.Get() << std::flush;
    }
    catch (...)
    {
        LogLine() << "nc logging: " << misc::GetCurrentMessage();
    }
}

void qdvNcLogger::SetStock(const VerifierUtil::qdvInitStockGeometry& stock)
{
    const auto write = [&](NcText& text, Program& program)
    {
        misc::Visit(
            stock, &VerifierUtil::qdvInitStockGeometry::Accept,
            [&](const VerifierUtil::qdvInitStockCube& box) { AddBox(text, box.GetMinimum(), box.GetMaximum()); },
            [&](const VerifierUtil::qdvInitStockCylinder& cylinder)
            {
                text << "STOCKCYLINDER " << cylinder.GetHeight() << " " << cylinder.GetRadius();
                for (const Vector& vector : {cylinder.GetBasePoint(), cylinder.GetAxis()})
                    text << " " << vector.x << " " << vector.y << " " << vector.z;
                text << ";\n";
            },
            [&](const VerifierUtil::qdvInitStockRevolved& revolved)
            {
                // The axis is written by name, and the profile keeps its heights because they
                // count from 0.
                text << "STOCKPROFILE " << kAxisNames[revolved.GetAxis()];
                text.Add(revolved.GetProfile(), 0.0f) << ";\n";
            },
            [&](const VerifierUtil::qdvInitStockMesh& mesh)
            {
                // There must be at least one mesh, as the first one is used without a check.
                const auto& meshes = mesh.GetMeshes();
                const auto box = meshes.front()->GetBoundingBox();
                if (box.IsInitialized())
                {
                    // Turns the STOCK line into a comment: it shows the size of the mesh, while
                    // the STOCKFILE line below defines the stock.
                    text << "# ";
                    AddBox(text, box.GetMinimum(), box.GetMaximum());
                }
                text << "STOCKFILE " << GetFileName(program.sideFiles.Write(*meshes.front(), L"stock")) << ";\n";
                // The first mesh is the stock; each further one is joined to it by a command of
                // its own.
                for (std::size_t i = 1; i < meshes.size(); ++i)
                    text << "COMBINEFILE " << program.sideFiles.Write(*meshes[i], L"combine") << ";\n";
            },
            [&](const VerifierUtil::qdvInitStockOffsettedMesh&)
            { text << " # Warning offset mesh stock not logged yet!\n"; },
            [](const VerifierUtil::qdvInitStockGeometry&) {});
    };
    Write(write);
}

void qdvNcLogger::SetTools(const std::vector<VerifierUtil::qdSetToolParameters>& tools)
{
    // Stands for no printed tool. It stays if no tool gets written below, so the first cut then
    // deals with its tool itself.
    constexpr std::uint64_t kNone = 0xFFFFFFFF;
    m_tools = tools;
    m_currentTool = 0;
    m_printedTool = kNone;
    const int loggedTool = qdDebugSettings::GetLoggedTool();
    // A negative setting logs each tool, another one just the tool with this index.
    for (std::size_t i = 0; i < tools.size(); ++i)
        if (loggedTool < 0 || static_cast<std::size_t>(loggedTool) == i)
            Write(
                [&](NcText& text, Program& program)
                {
                    const cadcam::qdTool& tool = *tools[i].tool;
                    // Forgets the place, so the new tool gets a MOVE before its first cut.
                    program.place.reset();
                    // `typeid` on the reference gives the dynamic type, so the comment names the
                    // actual class of the tool.
                    text << "\n# SetTool " << tools[i].customId << " "
                         << boost::core::demangle(typeid(tool).name()).c_str() << "\n";
                    PrintTool(text, tool, program.sideFiles);
                    // With three tools and no chosen one, this ends at 2. A cut with tool 0 then
                    // finds another tool printed, and WriteToolOfCut has to act.
                    m_printedTool = i;
                });
}

void qdvNcLogger::SetCurrentTool(std::uint64_t index)
{
    // The index is stored even without a program. Choosing the same tool again keeps the place and
    // saves a MOVE.
    if (std::exchange(m_currentTool, index) != index && m_program)
        m_program->place.reset();
}

/// A program has one tool at a time. Where the host cuts with several at once, a setting lets it change for every cut.
void qdvNcLogger::WriteToolOfCut(NcText& text, Program& program)
{
    // The current tool is noted even if only a warning follows, so the warning comes once per
    // change of tool and not with each cut.
    if (std::exchange(m_printedTool, m_currentTool) == m_currentTool)
        return;
    // Must come first, because the index is used on `m_tools` below.
    if (m_currentTool >= m_tools.size())
        text << "# WARNING: invalid tool index in nc logging, cut tries to use an unlogged tool!\n";
    else if (qdDebugSettings::GetLogMultitool())
    {
        const auto& [tool, customId] = m_tools[m_currentTool];
        text << "# virtual set tool " << customId << " for multitool support\n# WARNING: can be very slow\n";
        // Prints the tool again at each change, which is why such programs get long.
        PrintTool(text, *tool, program.sideFiles);
    }
    else
        text << "# WARNING: Multitool detected! Please use LoggedTool=" << m_currentTool
             << " or LogMultitool=1 to log this cut properly!\n";
}

void qdvNcLogger::Cut(const qdvToolTrace& trace, bool isRapid)
{
    const int loggedTool = qdDebugSettings::GetLoggedTool();
    // With one chosen tool, cuts of the others leave no trace in the program.
    if (loggedTool >= 0 && static_cast<std::uint64_t>(loggedTool) != m_currentTool)
        return;
    Write(
        [&](NcText& text, Program& program)
        {
            // Has to come before the motions, since they apply to the tool printed last.
            WriteToolOfCut(text, program);
            const char* const rapid = isRapid ? "RAPID " : "";
            const Frame end = trace.GetEndPosition();
            const auto addThread = [&](const Frame& from, double fromAngle, const Frame& to, double toAngle)
            {
                // A thread needs the right spindle angle as well as the right place, so a
                // difference in either one gives a MOVE.
                if (!program.place || !(*program.place == from) || program.spindleAngle != fromAngle)
                    AddTurnedMotion(text, "MOVE ", from, fromAngle);
                AddTurnedMotion(text, "THREAD ", to, toAngle);
                program.spindleAngle = toAngle;
            };
            const auto addRound = [&](const char* keyword, const qdvHelixToolTrace& round) -> NcText&
            {
                // The approach is a command of its own and must be complete before the keyword of
                // the arc. The returned text lets the caller go on in the same line.
                program.GoTo(text, round.GetStartPosition());
                return text << keyword << rapid;
            };
            // Picks the lambda by the kind of trace. Each of them first brings the tool to the
            // start and then writes the motion.
            VisitToolTrace(
                trace,
                [&](const qdvLinearToolTrace& line)
                {
                    program.GoTo(text, line.GetStartPosition());
                    AddMotion(text, isRapid ? "RAPID " : "CUT ", end);
                },
                [&](const qdvTwoPointHelixToolTrace& arc)
                {
                    // This arc is given by its end, centre and normal, so the end's axis and roll
                    // are written as well.
                    addRound("ARCCC ", arc).Add(end.position) << " ";
                    text.Add(arc.GetCenter(), "C") << " ";
                    text.Add(end.GetAxis(), "T") << " ";
                    text.Add(arc.GetNormal(), "N") << "  ROLL " << end.GetRollAngleDegrees() << ";\n";
                },
                [&](const qdvSweepHelixToolTrace& arc)
                {
                    // No end point here: it follows from the start, the sweep and the changes of
                    // height and radius.
                    addRound("ARCCUT ", arc).Add(arc.GetCenter(), "C") << " ";
                    text.Add(arc.GetNormal(), "N") << "  SWEEP " << arc.GetSweepAngle() << " HCHANGE "
                                                   << arc.GetHeight() << " RCHANGE " << arc.GetRadiusChange() << ";\n";
                },
                [&](const qdvOldThreadToolTrace& thread)
                {
                    // These traces are written with their old frames, so the approach must go to
                    // the old start as well.
                    program.GoTo(text, thread.GetOldStartFrame());
                    text << "THREAD " << rapid;
                    AddPlace(text, thread.GetOldEndFrame());
                    text << " ROLL " << thread.GetOldEndFrame().GetRollAngleDegrees() << " THREADPITCH "
                         << thread.GetPitch() << " THREADOFFSET " << thread.GetOffset() << ";\n";
                },
                [&](const qdvThreadToolTrace& thread)
                {
                    const qdvThreadToolTrace::Data& data = thread.GetData();
                    // Known spindle angles go with the machine's frames. Otherwise the trace's own
                    // frames are used, with the angle 0 at both ends.
                    if (data.hasSpindleAngles)
                        addThread(data.machineStart, data.startSpindleAngle, data.machineEnd, data.endSpindleAngle);
                    else
                        addThread(thread.GetStartPosition(), 0, end, 0);
                },
                [](const qdvToolTrace&) {
                    // Write catches this, so nothing of the cut is written, not even its approach.
                    misc::ThrowException(
                        "Verifier::qdvNcLogger::Cut::ToolTraceDispatcher::Visit: Unknown tooltrace type!");
                });
            // A next cut that starts exactly here needs no MOVE. After an exception this line
            // isn't reached, and the old place stays.
            program.place = end;
        });
}

void qdvNcLogger::SetToolBehavior(const VerifierUtil::qdvToolBehavior& behavior)
{
    Write(
        [&](NcText& text, Program& program)
        {
            // The exchange stores the mode and compares it with the one before, so a repeated mode
            // writes nothing.
            if (std::exchange(program.eccentricMode, behavior.EccentricMode) == behavior.EccentricMode)
                return;
            text << "ECCENTRICTOOLSPINDLE ";
            if (behavior.EccentricMode == 0)
                text << "OFF;\n";
            else
            {
                const auto& [x, y, z] = behavior.EccentricPosition;
                const auto& [nx, ny, nz] = behavior.EccentricDirection;
                text << "ON ";
                text.Add({x, y, z}) << " ";
                text.Add({nx, ny, nz}, "N") << ";\n";
            }
        });
}

void qdvNcLogger::SetTurningRotaryAxis(VerifierUtil::TurningRotaryAxis axis)
{
    Write(
        [&](NcText& text, Program& program)
        {
            // An empty optional differs from each axis, so the first call in a program writes its
            // line.
            if (std::exchange(program.turningAxis, axis) != axis)
                text << "SETTURNINGROTARYAXIS " << kAxisNames[axis] << ";\n";
        });
}

void qdvNcLogger::SetTurningSpindleMode(VerifierUtil::TurningSpindleMode mode)
{
    Write(
        [&](NcText& text, Program& program)
        {
            if (std::exchange(program.spindleMode, mode) != mode)
                text << "SETTURNINGSPINDLEMODE " << static_cast<int>(mode) << ";\n";
        });
}

// Each call writes a command, but the same mesh given twice refers to one file.
void qdvNcLogger::Combine(const Mesh& mesh)
{
    Write([&](NcText& text, Program& program)
        { text << "COMBINEFILE " << program.sideFiles.Write(mesh, L"combine") << ";\n"; });
}

void qdvNcLogger::Subtract(const Mesh& mesh)
{
    Write([&](NcText& text, Program& program)
        { text << "SUBTRACTFILE " << program.sideFiles.Write(mesh, L"subtract") << ";\n"; });
}

// All targets and the mode go through one Write, so a failure at one mesh leaves out the whole
// list. Without targets just the mode is written.
void qdvNcLogger::SetTargets(const std::vector<VerifierUtil::TargetData>& targets, bool multiBody)
{
    Write(
        [&](NcText& text, Program& program)
        {
            for (const VerifierUtil::TargetData& target : targets)
            {
                text << "TARGETFILE " << GetFileName(program.sideFiles.Write(*target.mesh, L"target"));
                for (const float value : {target.gougeThreshold, target.excessThreshold, target.red, target.green,
                         target.blue, target.alpha})
                    text << " " << misc::ToString(value, 6);
                text << ";\n";
            }
            text << "SETMULTIBODYTARGETS " << (multiBody ? "ON;\n" : "OFF;\n");
        });
}

void qdvNcLogger::AddCollisionMesh(
    int id, const Mesh& mesh, const std::vector<float>& safetyDistances, const Frame& position)
{
    // Just the mesh chosen in the settings is logged; calls for others do nothing.
    if (id != qdDebugSettings::GetLogCollisionMeshId())
        return;
    Write(
        [&](NcText& text, Program& program)
        {
            text << "ADDCOLLISIONMESH " << program.sideFiles.Write(mesh, L"colmesh") << "\n";
            // The command takes a single distance, so none or several leave this line out.
            if (safetyDistances.size() == 1)
                text << "COLLISIONMESHSAFETY " << misc::ToString(safetyDistances.front(), 6) << " ;\n";
        });
    // A Write of its own that must follow the one above, so that the mesh is there before it is
    // moved.
    MoveCollisionMesh(id, position);
}

void qdvNcLogger::MoveCollisionMesh(int id, const Frame& position)
{
    // The same check as for adding, so the motions in the program belong to the mesh that was
    // logged.
    if (id == qdDebugSettings::GetLogCollisionMeshId())
        Write([&](NcText& text, Program&) { AddMotion(text, "MOVECOLLISIONMESH ", position); });
}
} // namespace Verifier
