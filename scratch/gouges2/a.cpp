/*
 * Walks the engine through four machining stories for each workpiece model, with the target pulled
 * and not, and prints the gouges after each stage for reading by eye. Each story has its own Host,
 * so nothing carries over, but cuts within a story add up and their order matters.
 */
#include "Host.h"
int main()
{
  for (auto m : kModels)
  for (bool pulled : {true, false})
  {
    std::printf("%s pulled %d\n", Name(m), pulled);
    { // thick target = stock, drilled through
      Host h({0, 0, 0}, {60, 60, 40}, 1, m);
      h.engine->SetTarget(Box({0, 0, 0}, {60, 60, 40}), pulled);
      Print("none", *h.engine);
      h.engine->SetTool(h.MakeEndMill(10, 50), 5);
      h.engine->Cut(h.At(30, 30, 50), h.At(30, 30, -1));
      Print("drilled through", *h.engine);
      h.engine->SetTool(h.MakeEndMill(20, 50), 6);
      h.engine->Cut(h.At(30, 30, 50), h.At(30, 30, -1));
      Print("wider by another", *h.engine);
      h.engine->SetTool(h.MakeEndMill(80, 50), 7);
      // Radius 40 at x = 30 covers -10 to 70, and the 50 long tool reaches from -1 to 49, so one
      // pass clears the whole block.
      h.engine->Cut(h.At(30, -60, -1), h.At(30, 120, -1));
      Print("all gone", *h.engine);
    }
    { // small drill, thinner than 1 nail
      Host h({0, 0, 0}, {60, 60, 40}, 1, m);
      h.engine->SetTarget(Box({0, 0, 0}, {60, 60, 40}), pulled);
      h.engine->SetTool(h.MakeEndMill(2.5, 50), 5);
      h.engine->Cut(h.At(30, 30, 50), h.At(30, 30, -1));
      Print("d 2.5 drill", *h.engine);
    }
    { // ribs thinner than a nail distance
      Host h({0, 0, 0}, {60, 60, 40}, 1, m);
      h.engine->SetTarget(Boxes({{{0, 0, 0}, {60, 60, 5}}, {{20, 0, 5}, {20.6, 60, 30}}, {{40.2, 0, 5}, {40.8, 60, 30}}}), pulled);
      h.engine->SetTool(h.MakeEndMill(10, 50), 5);
      // These passes clear the floor and stay 0.1 away from both ribs: 14.9 + 5 = 19.9 before the
      // rib at 20, and 25.7 - 5 = 20.7 behind its other side at 20.6.
      for (float x : {5.f, 10.f, 14.9f, 25.7f, 30.f, 35.1f, 45.9f, 50.f, 55.f})
        h.engine->Cut(h.At(x, -10, 5), h.At(x, 70, 5));
      h.engine->SetTool(h.MakeEndMill(20, 50), 5);
      h.engine->Cut(h.At(20, -20, 30), h.At(20, 80, 30));
      h.engine->Cut(h.At(40, -20, 30), h.At(40, 80, 30));
      Print("thin ribs whole", *h.engine);
      h.engine->SetTool(h.MakeEndMill(10, 50), 6);
      h.engine->Cut(h.At(0, 30, 20), h.At(60, 30, 20));
      Print("notch through both ribs", *h.engine);
      h.engine->SetTool(h.MakeEndMill(10, 50), 6);
      h.engine->Cut(h.At(0, 30, 5), h.At(60, 30, 5));
      Print("ribs gone there", *h.engine);
    }
    { // target with hole, drill through the hole; touching
      Host h({0, 0, 0}, {60, 60, 20}, 1, m);
      h.engine->SetTarget(Boxes({{{0, 0, 0}, {20, 60, 20}}, {{40, 0, 0}, {60, 60, 20}}, {{20, 0, 0}, {40, 20, 20}}, {{20, 40, 0}, {40, 60, 20}}}), pulled);
      h.engine->SetTool(h.MakeEndMill(10, 50), 5);
      // The four boxes leave a hole from 20 to 40 in x and y. With radius 5 and centres from 25 to
      // 35, this loop touches its walls without entering them.
      h.engine->Cut(h.At(25, 25, -1), h.At(35, 25, -1));
      h.engine->Cut(h.At(35, 25, -1), h.At(35, 35, -1));
      h.engine->Cut(h.At(35, 35, -1), h.At(25, 35, -1));
      h.engine->Cut(h.At(25, 35, -1), h.At(25, 25, -1));
      Print("pocket through", *h.engine);
      // Centre 24 minus radius 5 reaches 19, which is 1 inside the wall at 20.
      h.engine->Cut(h.At(25, 25, -1), h.At(24, 25, -1));
      Print("1 too far", *h.engine);
      h.engine->Cut(h.At(35, 25, -1), h.At(35.3, 25, -1));
      Print("0.3 too far other side", *h.engine);
    }
  }
}
