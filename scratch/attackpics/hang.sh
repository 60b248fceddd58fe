ulimit -v 5000000; mkdir -p /tmp/ap/h; FINER=1.37 LD_PRELOAD=/tmp/lead/ap1/libqdVerifier.so.1 /tmp/lead/ms/jUb B115 /tmp/ap/h > /work/desk/attackpics/hang.txt 2>&1 & p=$!
for i in $(seq 55); do sleep 1; kill -0 $p 2>/dev/null || break; done
if kill -0 $p 2>/dev/null; then ps -L -o tid,stat,time,wchan:30 -p $p; timeout 60 gdb -p $p -batch -ex "thread apply all bt 25" 2>/dev/null | cut -c1-220 | grep -v "^\[New" | head -150 > /work/desk/attackpics/hang.bt; kill $p; echo hung; fi; cat /work/desk/attackpics/hang.txt
