#include "Host.h"
// a hole through the stock, and another tool that goes deeper in it without taking anything
int main()
{
    for (auto m : kModels) for (int asked = 0; asked < 2; ++asked)
        {
            Host h({0, 0, 0}, {60, 60, 20}, 1, m);
            h.engine->SetTarget(Box({10, 10, 0}, {50, 50, 15}), true);
            h.engine->SetTool(h.MakeEndMill(10, 50), 5);
            h.engine->Cut(h.At(30, 30, 50), h.At(30, 30, -1));
            if (asked) h.engine->GetGougeList();
            h.engine->SetTool(h.MakeEndMill(8, 50), 6);
            auto r = h.engine->Cut(h.At(30, 30, 50), h.At(30, 30, -2));
            Print(Name(m), *h.engine);
        }
}
