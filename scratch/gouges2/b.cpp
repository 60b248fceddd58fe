/*
 * Measures how small an overcut each model still reports. After a pocket that just touches the
 * walls of the hole, one more cut goes a distance d into the left or right wall, and the volume
 * and gouges are printed.
 */
#include "Host.h"
int main()
{
  for (auto m : kModels)
    for (float d : {0.3f, 0.6f, 0.9f, 1.f, 1.1f, 1.5f, 2.f, 2.5f}) for (int side = 0; side < 2; ++side)
    { // target with hole, drill through the hole; touching
      Host h({0, 0, 0}, {60, 60, 20}, 1, m);
      h.engine->SetTarget(Boxes({{{0, 0, 0}, {20, 60, 20}}, {{40, 0, 0}, {60, 60, 20}}, {{20, 0, 0}, {40, 20, 20}}, {{20, 40, 0}, {40, 60, 20}}}), false);
      h.engine->SetTool(h.MakeEndMill(10, 50), 5);
      h.engine->Cut(h.At(25, 25, -1), h.At(35, 25, -1));
      h.engine->Cut(h.At(35, 25, -1), h.At(35, 35, -1));
      h.engine->Cut(h.At(35, 35, -1), h.At(25, 35, -1));
      h.engine->Cut(h.At(25, 35, -1), h.At(25, 25, -1));
      h.TakeFall();
      // For d = 0.3 the edge goes to 35.3 + 5 = 40.3, past the wall at 40.
      if (side) h.engine->Cut(h.At(35, 30, -1), h.At(35+d, 30, -1));
      else h.engine->Cut(h.At(25, 30, -1), h.At(25-d, 30, -1));
      std::printf("%s %g %d volume %.2f", Name(m), d, side, h.TakeFall());
      Print("", *h.engine);
    }
}
