export COLS=$#; cd /tmp/lead
./cmp4.sh a.png B123 450 360 120 100 4 $@; ./cmp4.sh b.png B123 760 330 120 100 4 $@; ./cmp4.sh c.png A78 630 470 120 100 4 $@;  ./cmp4.sh d.png A77 740 290 120 100 4 $@; ./cmp4.sh f.png B95 620 540 120 100 4 $@; ./cmp4.sh g.png A115 270 560 120 100 4 $@;  /work/desk/gallery/sheet e.png 1 a.png b.png c.png d.png f.png g.png
