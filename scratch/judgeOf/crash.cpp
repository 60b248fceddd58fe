// crash FIRST COUNT: narrow plates of random size, long in y, with one engraved circle each; says which end the program when they are drawn
#include "/work/desk/judgeOf/frame.inc"
#include <sys/wait.h>
#include <unistd.h>
int main(int, char** a)
{
    int bad = 0; const int first = atoi(a[1]), n = atoi(a[2]);
    for (int i = first; i < first + n; ++i)
    {
        std::srand(i * 7919 + 13); const auto r = [](float lo, float hi) { return std::round((lo + (hi - lo) * (std::rand() % 1000) / 1000) * 2) / 2; };
        const float x = r(30, 70), y = r(180, 260), z = r(4, 20), R = r(8, std::min(x, y) / 2 - 4); const float nails[] = {0.1f, 0.12f, 0.14f, 0.15f, 0.16f, 0.18f, 0.2f, 0.25f}; const float p = nails[std::rand() % 8];
        if (const int pid = fork(); !pid)
        {
            std::freopen("crash.err", "a", stderr); Host h; Canvas c; h.Field(p, {x, y, z}); h.Use(Cone(0.1, 45, 4), 1), h.Circle(x / 2, y / 2, R, z - 0.25f); h.Go(), h.e->OnSimulationEnded(); c.Draw(*h.e, h.view, "crash.png"); _exit(0);
        }
        else { int s = 0; waitpid(pid, &s, 0); if (s) ++bad, std::printf("%d: %g x %g x %g, nails %g, circle of %g: ends with %d\n", i, x, y, z, p, R, s), std::fflush(stdout); }
    }
    std::printf("%d of %d\n", bad, n);
}
