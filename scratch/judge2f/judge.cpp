/*
 * Puts one judge together from the shared fragments of three other folders and its own form.inc
 * and fields.inc, so a change in a shared fragment changes this program too.
 */
#include <array>
#include <tuple>
#include "../judgeXf/frame.inc"
#include "../judgeXf/ways.inc"
#include "../judgeXf/cam.inc"
#include "../judgeXf/skin.inc"
#include "../judgeXf/more.inc"
#include "../judgeXf/shop.inc"
#include "../judgeXf/teach.inc"
#include "../judgeXf/sunk.inc"
#include "../judgeXf/nest.inc"
#include "../judgeXf/sharp.inc"
#include "../judgeXf/rest.inc"
#include "../judgeXf/steep.inc"
#include "../judgeXf/trade.inc"
#include "../judgeZf/plan.inc"
#include "form.inc"
// fields.inc is pasted between the braces, so it has to read as a list of Job initializers.
const std::vector<Job> kJobs{
#include "fields.inc"
};
#include "../judgeYf/main.inc"
