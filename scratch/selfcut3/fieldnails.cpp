// fieldnails NUMBER x0 y0 x1 y1: heights, normals and moves of a height field's nails
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
// Replays one program and lists the nails of its height field inside a rectangle, with height,
// normal, move word and flags. The macros open the engine header's private and protected members
// to this tool and are undone right after it. Nail positions are compared and printed from the
// program's origin.
#define private public
#define protected public
#include "qdVerifierCore/src/engine/qdvEngine.h"
#undef private
#undef protected
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include <cstdio>
using namespace Verifier; using namespace Verifier::Programs;
int main(int argc, char** argv)
{
    Program program = DrawProgram(strtoul(argv[1], nullptr, 10));
    if (getenv("ONLY")) { auto moves = program.moves; program.moves.clear(); std::string s = getenv("ONLY"); for (std::size_t i = 0; i < moves.size(); ++i) if (i < s.size() && s[i] == '1') program.moves.push_back(moves[i]); }
    qdvRecordedEngine e; program.Simulate(e, L"4");
    // The cast is to a reference, so a program whose workpiece is no height field ends here with
    // std::bad_cast.
    const auto& f = dynamic_cast<const qdvFieldWorkpiece&>(e.GetActiveWorkpiece()).GetHeightField();
    for (int y = 0; y < f.GetAxisY().count; ++y) for (int x = 0; x < f.GetAxisX().count; ++x)
    {
        const double px = f.GetAxisX().GetCoordinate(x) - program.origin.x, py = f.GetAxisY().GetCoordinate(y) - program.origin.y;
        // Nails exactly on the border of the rectangle are kept.
        if (px < atof(argv[2]) || py < atof(argv[3]) || px > atof(argv[4]) || py > atof(argv[5])) continue;
        const auto i = f.GetIndex(x, y); const auto d = f.GetVertexData(i);
        std::printf("(%.3f %.3f) %.5f normal %.4f %.4f %.4f move %u flags %u\n", px, py, f.GetHeight(i), d.normal.x, d.normal.y, d.normal.z, d.moveWord, d.flags);
    }
}
