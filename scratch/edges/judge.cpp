/*
 * Builds a judging program from shared parts and the jobs in single.inc.
 */
#include "../judgeL/frame.inc"
#include "../judgeL/ways.inc"
#include "../judgeL/cam.inc"
#include "../judgeL/skin.inc"
#include "../judgeL/more.inc"
#include "../judgeL/shop.inc"
const std::vector<Job> kJobs{
#include "single.inc"
};
#include "../judgeL/main.inc"
