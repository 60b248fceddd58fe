// cuts JOB...: only cuts the jobs of judgeH, to count instructions with callgrind
#include "/work/desk/judgeH/frame.inc"
#include "/work/desk/judgeH/ways.inc"
#include "/work/desk/judgeH/cam.inc"
#include "/work/desk/judgeH/skin.inc"
const std::vector<Job> kJobs{
#include "/work/desk/judgeH/boards.inc"
#include "/work/desk/judgeH/single.inc"
};
int main(int n, char** w)
{
    for (const auto& job : kJobs)
        for (int i = 1; i < n; ++i)
            if (!std::strcmp(job.name, w[i])) { Host h; job.run(h), h.Go(), h.e->OnSimulationEnded(); std::printf("%s %zu moves, volume %.6f\n", job.name, h.moves, h.e->GetCurrentStockVolume()); }
}
