/*
 * Follows a sliver of a target, 0.5 thick in y and z, through overlapping plunges by three tools
 * at two precisions. After the first plunge, each list is printed twice under one label, the
 * second time after switching the deviation offset there and back, so the two lines can be
 * compared.
 */
#include "Host.h"
int main(int c, char** v)
{
  for (int precision : {1, 2})
  {
    Host h({0, 0, 0}, {40, 40, 20}, precision, kModels[0]);
    h.engine->SetTarget(Box({5, 14, 2}, {15, 14.5f, 2.5f}), true);
    h.engine->SetTool(h.MakeEndMill(10, 50), 1);
    h.engine->Cut(h.At(10, 10, 10), h.At(10, 10, -1));
    Print("first", *h.engine);
    h.engine->SetTool(h.MakeEndMill(10, 50), 2);
    h.engine->Cut(h.At(12, 10, 10), h.At(12, 10, -1));
    Print("second", *h.engine);
    h.engine->SetDeviationOffset(1); h.engine->SetDeviationOffset(0);
    Print("second", *h.engine);
    h.engine->Cut(h.At(12, 10, 10), h.At(12, 10, -2));
    Print("deeper", *h.engine);
    h.engine->SetDeviationOffset(1); h.engine->SetDeviationOffset(0);
    Print("deeper", *h.engine);
    h.engine->SetTool(h.MakeEndMill(10, 50), 3);
    h.engine->Cut(h.At(9, 10, 10), h.At(9, 10, -2));
    Print("deeper", *h.engine);
    h.engine->SetDeviationOffset(1); h.engine->SetDeviationOffset(0);
    Print("deeper", *h.engine);
  }
}
