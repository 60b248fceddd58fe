/*
 * Follows the gouges of a parted target when one piece is deleted and a tool then passes through
 * the empty place, ending with a list made after switching the deviation offset.
 */
#include "Host.h"
int main()
{
  for (auto m : kModels)
  {
    Host h({0, 0, 0}, {60, 60, 20}, 1, m);
    auto& e = *h.engine;
    e.SetTarget(Box({5, 5, 0}, {55, 55, 20}), false);
    e.SetTool(h.MakeEndMill(4, 50), 5);
    e.Cut(h.At(40, -10, -1), h.At(40, 70, -1)); // parts it
    Print("parted", e);
    e.DeleteChunksTouching({{50, 30, 10}}, 0);
    Print("piece deleted", e);
    e.SetTool(h.MakeEndMill(6, 50), 6);
    e.Cut(h.At(50, 30, 50), h.At(50, 30, -1));
    Print("air cut there", e);
    e.SetDeviationOffset(1); e.SetDeviationOffset(0);
    Print("all anew", e);
  }
}
