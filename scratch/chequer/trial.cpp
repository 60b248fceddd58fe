/*
 * Builds one program from shared fragments; two included lists fill the job table before main.inc
 * follows.
 */
#include "../judgeMf/frame.inc"
#include "../judgeMf/ways.inc"
#include "../judgeMf/cam.inc"
#include "../judgeMf/skin.inc"
#include "../judgeMf/more.inc"
#include "../judgeMf/shop.inc"
#include "../judgeMf/teach.inc"
const std::vector<Job> kJobs{
#include "trial.inc"
#include "../edges/single.inc"
};
#include "../judgeMf/main.inc"
