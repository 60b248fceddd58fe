// A call that can't be recorded leaves no meshes behind of which the log knows only numbers.
#include "foundation/streams/qdMemoryIOStream.h"
#include "meshes/qdTMesh.h"
#include "qdverifiermath/qdMatrix.h"
#include "tests/api/MillingHost.h"
#include "tools/parts/qdMeshSolidDefinition.h"
#include "tools/parts/qdToolPartDefinition.h"
#include "tools/qdGenericTool.h"
#include <iostream>
#include "foundation/qdException.h"
#include "tests/meshes/MeshTesting.h"
using namespace cadcam;
// Runs one scenario twice, first without and then with a recording: a SetTools call that holds a
// mesh tool and an Unnamed one, then a fresh mesh tool and a cut. The recorded round also plays
// its log on a second host, and the exit code is 1 if the two stock volumes differ at all.
class Unnamed : public qdTypedRevolvedTool {};
auto MakeMeshTool()
{
    const auto mesh = misc::MakeAutoPointer<qdTMesh<double>>(cadcam::MakeBox<double>({-2,-2,0},{2,2,10}));
    mesh->SetUnits(MillingHost::kMetric, false);
    qdGenericTool::CuttingParts parts;
    parts.emplace_back(misc::MakeAutoPointer<qdCuttingPartDefinition<double>>(qdMeshSolidDefinition<double>(mesh)), misc::MakeAutoPointer<qdGenericTool::Placement>());
    return misc::MakeAutoPointer<qdGenericTool>(qdGenericTool::HolderParts(), qdGenericTool::ArborParts(), qdGenericTool::NonCuttingParts(), parts, MillingHost::kMetric);
}
int main()
{
    for (bool record : {false, true}) {
    MillingHost host({0, 0, 0}, {30, 20, 10}, 1, VerifierUtil::QDV_FM_EXTFIELD);
    misc::qdMemoryIOStream stream;
    if (record) host.engine->StartRecord(stream);
    // The mesh tool stands before the Unnamed one, and recording already runs in the second round,
    // so a refusal here falls within the log.
    try { host.engine->SetTools({{MakeMeshTool(), 1}, {misc::MakeAutoPointer<Unnamed>(), 2}}); std::cout << "taken\n"; }
    catch (const misc::qdException& e) { std::cout << "refused: " << e.GetFullMessage().ToUtf8() << "\n"; }
    // MakeMeshTool builds a new mesh on each call, so this tool shares none with the call above.
    host.engine->SetTool(MakeMeshTool(), 1);
    host.engine->Cut(host.At(0, 10, 5), host.At(30, 10, 5));
    std::cout << host.engine->GetCurrentStockVolume() << "\n";
    if (!record) continue;
    // Recording has to end and the stream has to be rewound before the player can read it from its
    // start.
    host.engine->StopRecord();
    stream.SetPosition(0);
    MillingHost other;
    other.engine->OpenPlayer(stream);
    try {
    for (auto t = other.engine->PlayNextStep(); !t.empty(); t = other.engine->PlayNextStep()) std::cout << t.ToUtf8().substr(0, 200) << "\n";
    } catch (const misc::qdException& e) { std::cout << "REPLAY FAILS: " << e.GetFullMessage().ToUtf8() << "\n"; }
    std::cout << other.engine->GetCurrentStockVolume() << " replayed\n";
    return other.engine->GetCurrentStockVolume() != host.engine->GetCurrentStockVolume();
    }
}
