/*
 * Compares the engagement area, width and depth that the engine tracks with simple geometry, for
 * end and ball mills at depths around the radius and beyond. Each table row is one depth, with
 * three kinds of cut per model.
 */
#include "Host.h"
int main()
{
  const float r = 5, top = 20, s = 0.25f;
  std::puts("area / expected, width, depth: slot | half width (side 3 of 10) | second pass of a slot in same place, deeper");
  for (bool ball : {false, true}) for (float d : {0.01f, 0.1f, 0.3f, 0.6f, 0.9f, 0.99f, 1.01f, 1.2f, 2.f, 8.f})
  {
    std::printf("%s %5.2f ", ball ? "ball" : "end ", d);
    for (auto m : kModels)
      for (int k = 0; k < 3; ++k)
      {
        Host h({0, 0, 0}, {40, 30, top}, s, m);
        h.engine->SetTool(ball ? h.MakeBallMill(2 * r) : h.MakeEndMill(2 * r, 15), 0);
        // For the side cut the centre is at 30 + 5 - 3 = 32, so the mill overlaps the stock by 3.
        float y = k == 1 ? 30 + r - 3 : 15.1f, z = top - d;
        if (k == 2) { h.engine->Cut(h.At(-10, y, z), h.At(60, y, z)); z -= d; }
        h.engine->EnableEngagementTracking(true);
        h.engine->Cut(h.At(-10, y, z), h.At(20, y, z));
        std::vector<float> a, w, p;
        h.engine->GetEngagementAreas(a); h.engine->GetEngagementWidths(w); h.engine->GetEngagementDepths(p);
        float angle = k == 1 ? std::acos(1 - 3 / r) : M_PI;
        float area = r * d * angle;
        // No formula is used for these ball cuts, so the raw area is printed.
        if (ball && k != 0) area = 1;
        if (ball && k == 0) area = M_PI * r * std::min(d, r) + (d > r ? M_PI * r * (d - r) : 0);
        std::printf("%s%.2f %.2f %.2f", k ? " | " : "  || ", a.empty() ? -1 : a[0] / area, w.empty() ? -1 : w[0], p.empty() ? -1 : p[0]);
      }
    std::puts("");
  }
}
