// Random tools whose parts overlap in height, on random moves: what they remove and hit, a line for each program.
// overlaps FIRST COUNT [TOOL]; run it with two libraries (LD_LIBRARY_PATH) and compare.
#include "api/qdVerifier.h"
#include "tests/qdVerifierCore/src/tooltraces/GenericToolBuilder.h"
#include "tools/parts/qdMeshSolidDefinition.h"
#include "meshes/qdTMesh.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"
#include "tests/meshes/MeshTesting.h"

#include <cstdio>
#include <cstdlib>
#include <memory>
#include <random>

using Frame = MATH::Frame<float>;
using enum Verifier::qdvToolElementType;

// FIRST and COUNT have to be given. A seed stands for one program, so a line that differs can be
// repeated alone with its seed and a count of 1.
int main(int argc, char** argv)
{
    const unsigned first = std::strtoul(argv[1], nullptr, 10);
    const unsigned count = std::strtoul(argv[2], nullptr, 10);
    for (unsigned seed = first; seed < first + count; ++seed)
    {
        // All choices come from this one generator, so adding, dropping or moving a draw changes
        // what follows it. Some draws share a call, where C++ leaves their order open: compare
        // libraries with the same executable.
        std::mt19937 random(seed);
        // Rounds to quarters, 3.1 to 3 for example, so equal heights and radii come up often.
        const auto pick = [&](double low, double high)
        { return std::round(std::uniform_real_distribution<double>(low, high)(random) * 4) / 4; };
        // True about once in n draws.
        const auto chance = [&](int n) { return random() % n == 0; };
        const double flute = pick(1, 5);
        const double fluteTop = pick(3, 12);
        const double shaft = pick(1, 5);
        const double shaftTop = fluteTop + pick(4, 15);
        // The holder starts anywhere from the top of the flute to 1 above shaftTop, so it often
        // covers part of the shaft.
        const double holderBottom = pick(fluteTop, shaftTop + 1);
        const double nose = pick(0.5, 6);
        const double wide = nose + pick(0, 10);
        // Draws further numbers itself, so each call makes another tool and moves the generator
        // on.
        const auto makeTool = [&]
        {
            GenericToolBuilder builder;
            // These draws differ in number from those below, so a seed gives other settings and
            // moves with INSERT than without.
            if (std::getenv("INSERT")) // with a holder of triangles that goes on above it
            {
                cadcam::qd2dContour<double> outline;
                const double width = pick(2, 5), height = pick(3, 9);
                const cadcam::qdTPoint2d<double> corners[] = {{0, 0}, {width, 0}, {width, height}, {0, height}};
                for (int i = 0; i < 4; ++i)
                    outline.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dLine<double>>(corners[i], corners[(i + 1) % 4]));
                // Keeps the box's lower side at least 0.5 below height: with a height of 6 it lies
                // between 1 and 5.5.
                const double bottom = pick(1, height - 0.5);
                return builder.Add(Flute, cadcam::qdExtrudedSolidDefinition<double>({outline}, 0, {0, 0, pick(1, 3)}, 0, GenericToolBuilder::Units::Metric), 0)
                    .Add(Holder, cadcam::qdMeshSolidDefinition<double>(cadcam::MakeBox<double>({pick(-1, 1), -3, bottom}, {pick(2, 9), 0, bottom + pick(10, 20)})), 0).Build();
            }
            builder.Add(Flute, flute, 0, fluteTop);
            // The length has 1 to spare. With fluteTop 5 and shaftTop 15 it is 11, put at 5 or at
            // 4, where it overlaps the flute by 1.
            builder.Add(Shaft, GenericToolBuilder::MakeCone(shaft, pick(1, 6), shaftTop - fluteTop + 1), fluteTop - (chance(2) ? 1 : 0));
            builder.Add(Holder, GenericToolBuilder::MakeCone(nose, wide, pick(6, 20)), holderBottom);
            if (chance(3))
                builder.Add(Arbor, pick(1, 7), pick(fluteTop, shaftTop), shaftTop + 8);
            const auto tool = builder.Build();
            // Left out with INSERT, since the cast to a reference below throws std::bad_cast for a
            // solid that is not revolved.
            if (std::getenv("V") && !std::getenv("INSERT"))
            {
                const auto show = [](const char* name, const auto& parts)
                {
                    for (const auto& [part, placement] : parts)
                    {
                        std::printf("%s at %g:", name, (*placement)(2, 3));
                        for (const auto& element : dynamic_cast<const cadcam::qdRevolvedSolidDefinition<double>&>(part->GetSolidDefinition()).GetProfile().GetElements())
                            std::printf(" (%g, %g)", element->GetStartPoint().x, element->GetStartPoint().y);
                        std::printf("\n");
                    }
                };
                show("flute", tool->GetCuttingParts());
                show("shaft", tool->GetNonCuttingParts());
                show("arbor", tool->GetArborParts());
                show("holder", tool->GetHolderParts());
            }
            return tool;
        };
        // The engine comes from CreateVerifier and has to go back through FreeVerifier, so owner
        // does not use delete. Each program gets a fresh one.
        const std::unique_ptr<qdKinetraVerifier, void (*)(qdKinetraVerifier*)> owner(
            CreateVerifier(), [](qdKinetraVerifier* v) { FreeVerifier(v); });
        qdKinetraVerifier& verifier = *owner;
        verifier.ForceDataModel(chance(3) ? VerifierUtil::QDV_FM_EXTFIELD : VerifierUtil::QDV_FM_DEXELBLOCK);
        verifier.SetPrecision(0.4f);
        verifier.EnableVolumeTracking(true);
        verifier.SetStockCube({-20, -20, 0}, {20, 20, 30}, {}, {});
        verifier.SetTools({{makeTool(), 1}});
        VerifierUtil::qdvToolBehavior behavior;
        // The flute removes material in all programs, the shaft in about half, the holder in a
        // quarter; the arbor keeps its default.
        behavior.Flute.RemovesMaterial = true;
        behavior.Shaft.RemovesMaterial = chance(2);
        behavior.Holder.RemovesMaterial = chance(4);
        for (auto* part : {&behavior.Flute, &behavior.Shaft, &behavior.Arbor, &behavior.Holder})
        {
            part->IsCollisionChecked = !chance(3);
            part->IsSafetyDistanceChecked = chance(3);
        }
        verifier.SetToolBehavior(behavior, false);
        // Without INSERT the second test is not reached and draws nothing.
        if (std::getenv("INSERT") && chance(2))
        {
            verifier.SetTurningRotaryAxis(VerifierUtil::X_AXIS);
            verifier.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
        }
        verifier.SetSafetyDistance(chance(2) ? 0.5f : 2);
        const float tolerance = chance(2) ? 0 : 0.3f;
        verifier.SetCollisionTolerance(tolerance);
        // What V prints draws no numbers, so a seed gives the same program with and without it.
        if (std::getenv("V"))
            std::printf("tolerance %g\n", tolerance);
        // Drawn once for a program: either all its positions stay upright or they may tilt.
        const bool tilts = chance(3);
        // Positions reach 22 sideways and 8 to 34 in height, a little past the stock, which ends
        // at 20 and 30. Tilted axes lean at most about 35 degrees, as for (1, 1, 2).
        const auto place = [&]
        {
            const cadcam::qdTPoint3d<float> position{(float)pick(-22, 22), (float)pick(-22, 22), (float)pick(8, 34)};
            return tilts ? Frame{position, MATH::Quaternion<float>::FromDirection({(float)pick(-1, 1), (float)pick(-1, 1), 2})}
                         : Frame{position, {}};
        };
        Frame at = place();
        if (std::getenv("V"))
            for (auto* part : {&behavior.Flute, &behavior.Shaft, &behavior.Arbor, &behavior.Holder})
                std::printf("removes %d checked %d safety %d\n", part->RemovesMaterial, part->IsCollisionChecked, part->IsSafetyDistanceChecked);
        std::printf("%u:", seed);
        for (int i = 0; i < 8; ++i)
        {
            Frame to = place();
            // About a third of the moves keep x and y, and so go straight up or down or stay in
            // place.
            if (chance(3))
                to.position = {at.position.x, at.position.y, to.position.z};
            // Where the tilt is not taken over from the last position, the axis swings during the
            // move.
            if (!tilts || chance(2))
                to.rotation = at.rotation;
            const bool isRapid = chance(6);
            verifier.SetRapidMode(isRapid);
            if (std::getenv("V"))
                std::printf("\n  %s (%g, %g, %g) to (%g, %g, %g), axis %.2f %.2f %.2f to %.2f %.2f %.2f:", isRapid ? "rapid" : "cut", at.position.x, at.position.y, at.position.z, to.position.x, to.position.y, to.position.z, at.GetAxis().x, at.GetAxis().y, at.GetAxis().z, to.GetAxis().x, to.GetAxis().y, to.GetAxis().z);
            verifier.Cut(at, to);
            VerifierUtil::VerificationResult result;
            verifier.GetVerificationResult(result);
            // Collision flags in hex, then + if the move removed material and - if not.
            std::printf(" %x%c", result.collisionFlags, result.removedMaterial ? '+' : '-');
            // The next move starts where this one ended.
            at = to;
        }
        verifier.OnSimulationEnded();
        const auto mesh = verifier.GetMesh(nullptr, 0, false);
        double volume = 0;
        // Without a mesh the volume stays 0. Otherwise signed tetrahedra from the origin are
        // summed, with vertices turned to double before they are multiplied.
        for (std::size_t i = 0; mesh && i < mesh->GetTrianglesCount(); ++i)
        {
            const cadcam::qdTPoint3d<double> a(mesh->GetTriangleVertex(i, 0)), b(mesh->GetTriangleVertex(i, 1)), c(mesh->GetTriangleVertex(i, 2));
            volume += Dot(a, Cross(b, c)) / 6;
        }
        std::printf(" | %.1f\n", volume);
    }
}
