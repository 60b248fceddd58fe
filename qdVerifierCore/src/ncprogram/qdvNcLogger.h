#pragma once

#include "meshes/Declarations.h"
#include "qdVerifierUtil/src/Declarations.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"
#include "qdVerifierUtil/src/interface/qdToolTypes.h"
#include "qdverifiermath/Frame.h"

#include <functional>
#include <memory>
#include <vector>

namespace Verifier
{
class NcText;
class qdvToolTrace;

/// Writes down what a host does as a text program that can be run again, while the setting NCLogEnabled is on. Nothing
/// that goes wrong here disturbs the host.
class qdvNcLogger
{
public:
    using Frame = MATH::Frame<float>;
    using Mesh = cadcam::qdTMesh<float>;

    qdvNcLogger();
    ~qdvNcLogger();

    /// What comes next goes to a new program.
    void Restart();

    bool IsLogging() const { return m_program != nullptr; }

    void SetStock(const VerifierUtil::qdvInitStockGeometry& stock);
    void SetTools(const std::vector<VerifierUtil::qdSetToolParameters>& tools);
    void SetCurrentTool(std::uint64_t index);
    void Cut(const qdvToolTrace& trace, bool isRapid);
    void SetToolBehavior(const VerifierUtil::qdvToolBehavior& behavior);
    void SetTurningRotaryAxis(VerifierUtil::TurningRotaryAxis axis);
    void SetTurningSpindleMode(VerifierUtil::TurningSpindleMode mode);
    void Combine(const Mesh& mesh);
    void Subtract(const Mesh& mesh);
    void SetTargets(const std::vector<VerifierUtil::TargetData>& targets, bool multiBody);

    /// Only one collision mesh can be in a program; a setting chooses it.
    void AddCollisionMesh(int id, const Mesh& mesh, const std::vector<float>& safetyDistances, const Frame& position);
    void MoveCollisionMesh(int id, const Frame& position);

private:
    class Program;

    /// Lets `work` write a piece of the program, if there is to be one.
    void Write(const std::function<void(NcText&, Program&)>& work);
    void WriteToolOfCut(NcText& text, Program& program);

    std::unique_ptr<Program> m_program; ///< none before something is written
    std::vector<VerifierUtil::qdSetToolParameters> m_tools;
    std::uint64_t m_currentTool = 0;
    std::uint64_t m_printedTool = 0;
};
} // namespace Verifier
