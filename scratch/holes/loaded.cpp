/*
 * Drills a hole with two tools, the second going deeper, saves the engine and loads it into
 * another one, and prints after loading and after each further move. The first engine is printed
 * last, once its stock has been written.
 */
#include "Host.h"
// the list of an engine that loaded the simulation, with and without being asked before; then a restore point, and more moves
int main()
{
    for (auto m : kModels)
        {
            Host h({0, 0, 0}, {60, 60, 20}, 1, m);
            h.engine->SetTarget(Box({10, 10, 0}, {50, 50, 15}), true);
            h.engine->SetTool(h.MakeEndMill(10, 50), 5);
            h.engine->Cut(h.At(30, 30, 50), h.At(30, 30, -1));
            h.engine->SetTool(h.MakeEndMill(8, 50), 6);
            h.engine->Cut(h.At(30, 30, 50), h.At(30, 30, -2));
            misc::qdMemoryIOStream file;
            h.engine->SaveSimulation(file, nullptr);
            // Writing leaves the stream at its end, so loading needs it back at the start.
            file.SetPosition(0);
            Host l; l.engine->LoadSimulation(file, nullptr);
            Print((std::string(Name(m)) + " loaded").c_str(), *l.engine);
            l.engine->SetTool(h.MakeEndMill(6, 50), 7);
            l.engine->Cut(h.At(30, 30, 50), h.At(30, 30, -3));
            Print((std::string(Name(m)) + " deeper").c_str(), *l.engine);
            l.engine->SetTool(h.MakeEndMill(30, 50), 8);
            // This tool stops at 20, the top of the stock, so it takes nothing.
            l.engine->Cut(h.At(30, 30, 50), h.At(30, 30, 20));
            Print((std::string(Name(m)) + " above").c_str(), *l.engine);
            misc::qdMemoryIOStream stock;
            h.engine->SerializeCurrentStock(stock);
            stock.SetPosition(0);
            Print((std::string(Name(m)) + " original").c_str(), *h.engine);
        }
}
