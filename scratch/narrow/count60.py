#!/usr/bin/env python3
"""count.py WHICH JOBS [PROGRAM[:FILTER]...]: M instructions of each benchmark into counts.WHICH"""
import concurrent.futures, glob, os, re, subprocess, sys
which, jobs, *wanted = sys.argv[1:]
PLAN = [("pocket", ".", 1), ("pictures", ".", 60), ("watchedCuts", ".", 30), ("turning", ".", 1), ("followedCuts", "CutFollowed", 1),
  ("restorePoints", ".", 5), ("questions", ".", 2), ("fiveAxes", "Leaning", 1), ("fiveAxes", "Swinging", 1),
  ("finishingPath", "Engine/|Long|Short|Coarse|Intersector|Plain|Leaning|Boards/", 1),
  ("finishingPath", "Ribs|WithMesh", 1), ("stockMeshes", "CreateMesh/|Triang", 1), ("stockMeshes", "Boards", 1),
  ("recordedCuts", ".", 1), ("tiltedTools", ".", 1), ("meshTools", ".", 1), ("nails", ".", 1), ("profiles", ".", 5),
  ("regions", ".", 5), ("meshes", ".", 1), ("streams", "/10+/|Write.*/1000000$|Write.*/100000$", 1)]
if wanted:
    PLAN = [(w.split(":")[0], w.split(":")[1] if ":" in w else ".", next(p[2] for p in PLAN if p[0] == w.split(":")[0])) for w in wanted]
env = os.environ | {"LD_PRELOAD": "/tmp/b/count2.so", "XDG_CONFIG_HOME": "/tmp/b/conf", "TMPDIR": f"/tmp/b/p/{which}"}
def work(item):
    program, filter, iterations = item
    binary = f"/tmp/b/{which.split('.')[0]}/{program}_benchmark"
    out = f"/tmp/b/p/{which}/{program}.{re.sub('[^A-Za-z0-9]', '_', filter)}"
    os.makedirs(os.path.dirname(out), exist_ok=True)
    for f in glob.glob(out + ".*"): os.remove(f)
    r = subprocess.run(["valgrind", "--tool=callgrind", "--instr-atstart=no", "--callgrind-out-file=" + out, binary,
      "--benchmark_filter=" + filter], env=env | {"QD_ITERATIONS": str(iterations)}, capture_output=True, text=True)
    names = [n for n in re.findall(r"^(\S+/iterations:\d+\S*)", r.stdout, re.M) if not re.search("_(BigO|RMS)$", n)]
    with open(f"/tmp/b/counts.{which}", "a") as f:
        for i, name in enumerate(names, 1):
            total = re.search(r"^totals: (\d+)", open(f"{out}.{i}").read(), re.M)
            plain = re.sub(r"/(iterations:\d+|process_time|real_time)", "", name)
            print(program, plain, int(total[1]) / iterations / 1e6, f"{out}.{i}", file=f)
    if not names: print(program, r.stderr[-500:])
with concurrent.futures.ThreadPoolExecutor(int(jobs)) as pool:
    list(pool.map(work, PLAN))
