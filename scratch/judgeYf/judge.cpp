/*
 * Builds a judge from the helpers in judgeXf, with jobs and main.inc from its own folder.
 */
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
// 144 points, 2.5 degrees apart, starting at x + a. The first one isn't repeated at the end. It
// stands before the list so that jobs can call it.
Outline Oval(float x, float y, float a, float b) { Outline o; for (int i = 0; i < 144; ++i) o.push_back({x + a * std::cos(i * kPi / 72), y + b * std::sin(i * kPi / 72), 0}); return o; }
const std::vector<Job> kJobs{
#include "fields.inc"
};
#include "main.inc"
