/*
 * Builds a judge from shared pieces and its own jobs.inc, with kJobs defined before main.inc comes
 * in.
 */
#include "../judgeTb/frame.inc"
#include "../judgeTb/ways.inc"
#include "../judgeTb/cam.inc"
#include "../judgeTb/skin.inc"
#include "../judgeTb/more.inc"
#include "../judgeTb/shop.inc"
#include "../judgeTb/nook.inc"
const std::vector<Job> kJobs{
#include "jobs.inc"
};
#include "../judgeTb/main.inc"
