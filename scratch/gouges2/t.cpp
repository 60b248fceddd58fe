/*
 * Prints gouges in three settings: a groove cut with the turning spindle on, a job that is
 * replayed from its log or loaded from a file, and a tool whose flute is checked for collisions.
 * The results are there to be compared by eye, between tools, copies and models.
 */
#include "Host.h"
#include "foundation/streams/qdMemoryIOStream.h"
int main()
{
  for (auto m : {VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
  {
    Host h({-1, -1, -1}, {1, 1, 1}, 0.5f, m);
    auto& e = *h.engine;
    e.SetStockCylinder(30, 10, {0, 0, 0}, {1, 0, 0}, {}, {});
    e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    // The target spans x from 10 to 12. The first tool covers 9 to 13 and so its whole width,
    // leaving the wider one only stock beside it.
    e.SetTarget(Box({10, -5, -5}, {12, 5, 5}), false);
    e.SetTool(h.MakeEndMill(4, 30), 5);
    h.TakeFall();
    e.Cut(h.At(11, 0, 20), h.At(11, 0, 0));
    std::printf("%s fall %g\n", Name(m), h.TakeFall());
    Print("grooved away", e);
    e.SetTool(h.MakeEndMill(6, 30), 6);
    e.Cut(h.At(11, 0, 20), h.At(11, 0, 0));
    std::printf("fall %g\n", h.TakeFall());
    Print("wider groove", e);
  }
  for (auto m : kModels) // log, file and restored copies
  {
    Host h({0, 0, 0}, {60, 60, 20}, 1, m);
    misc::qdMemoryIOStream log, file;
    auto& e = *h.engine;
    e.StartRecord(log);
    // The stock is set again after recording has begun, so the log holds it and the replay doesn't
    // depend on the small block its Host starts with.
    e.SetStockCube({0, 0, 0}, {60, 60, 20}, {0, 0, 0}, {0, 0, 0});
    e.SetTarget(Box({10, 10, 10}, {50, 50, 14}), false);
    e.SetTool(h.MakeEndMill(10, 50), 5);
    e.Cut(h.At(30, 30, 50), h.At(30, 30, 6));
    e.SetTool(h.MakeEndMill(8, 50), 6);
    // This narrower tool stays within the hole of radius 5 that already passes through the target,
    // so it removes only stock below 6.
    e.Cut(h.At(30, 30, 50), h.At(30, 30, -1));
    Print(Name(m), e);
    e.StopRecord();
    e.SaveSimulation(file, nullptr);
    Host o({0, 0, 0}, {10, 10, 10}, 1, m), l;
    // Both streams stand at their end after writing and have to be rewound before they are read.
    log.SetPosition(0); file.SetPosition(0);
    o.engine->OpenPlayer(log);
    while (!o.engine->PlayNextStep().empty());
    Print("replayed", *o.engine);
    l.engine->LoadSimulation(file, nullptr);
    Print("loaded", *l.engine);
    misc::qdMemoryIOStream stock;
  }
  { // waiting cuts: flute checked
    for (auto m : kModels)
    {
    Host h({0, 0, 0}, {60, 60, 20}, 1, m);
    auto& e = *h.engine;
    e.SetTarget(Box({10, 10, 10}, {50, 50, 14}), false);
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Flute.IsCollisionChecked = true;
    e.SetTool(h.MakeEndMill(10, 50), 5);
    e.SetToolBehavior(behavior, false);
    e.SetCollisionTolerance(1.1f);
    e.Cut(h.At(30, 30, 50), h.At(30, 30, -1));
    Print("checked flute", e);
    e.Cut(h.At(30, 30, -1), h.At(30, 30, 50));
    Print("gone", e);
    e.SetTool(h.MakeEndMill(8, 50), 6);
    e.Cut(h.At(30, 30, 50), h.At(30, 30, -1));
    e.Cut(h.At(30, 30, -1), h.At(30, 30, 50));
    Print("another", e);
    }
  }
}
