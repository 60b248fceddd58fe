/*
 * Cuts an arc and a straight groove with a ball mill, meshes the stock with
 * UseSweepDistTriangulator and prints the vertices that lie more than 0.0002 off both grooves'
 * exact surfaces.
 */
#include "tests/api/MillingHost.h"
#include "settings/qdDebugSettings.h"
#include "meshes/qdTMesh.h"
#include <iostream>
using Point = MillingHost::Point;
int main() {
 MillingHost host({0, 0, 0}, {30, 30, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
 host.engine->SetTool(MillingHost::MakeBallMill(10), 0);
 host.engine->CircularCut(host.At(40, -10, 12), host.At(-10, -10, 12), {15, -10, 12}, {0, 0, 1});
 host.engine->Cut(host.At(-10, 21, 13), host.At(40, 23, 11));
 qdDebugSettings::SetValue(L"UseSweepDistTriangulator", L"1");
 const auto mesh = host.engine->GetMesh(nullptr, 0, false);
 for (const Point& place : mesh->GetPoints()) {
            // Leaves out the neighbourhood of the stock's top, bottom and x faces, which are not
            // swept surfaces.
            if (place.z < 1 || place.z > 15 || place.x < 1 || place.x > 29) continue;
            // The ball's centre runs 5 above the tip, so at 12 + 5 = 17, on a circle of radius 25
            // about (15, -10).
            const float ofArc = std::hypot(std::hypot(place.x - 15, place.y + 10) - 25, place.z - 17);
            const Point way = Normalized(Point(50, 2, -2));
            // The cross product with a unit direction gives the distance to the line of the ball's
            // centres, which starts at 13 + 5 = 18.
            const float ofLine = Length(Cross(place - Point(-10, 21, 18), way));
            const float e = std::min(std::abs(ofArc - 5), std::abs(ofLine - 5));
            if (e > 0.0002) std::cout << place.x << ' ' << place.y << ' ' << place.z << ": arc " << ofArc - 5 << " line " << ofLine - 5 << "\n";
 }
}
