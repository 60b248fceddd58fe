cd /tmp/calm; c=/tmp/lead/crop; f=(); for d in "$@"; do mkdir -p $d/c
$c $d/f/A85-b.png 760 240 120 100 4 $d/c/1.png; $c $d/f/A85-b.png 960 360 120 100 4 $d/c/2.png; $c $d/f/A96-b.png 500 260 120 100 4 $d/c/3.png;  $c $d/f/A78-a.png 340 580 120 100 4 $d/c/4.png; $c $d/f/A78-a.png 640 460 120 100 4 $d/c/5.png; $c $d/f/A77-a.png 640 290 120 100 4 $d/c/6.png; $c $d/f/h262-c.png 100 100 480 400 1 $d/c/7.png;  $c $d/f/A78-d.png 640 660 480 400 1 $d/c/8.png
f+=($d/c/{1,2,3,4,5,6,7,8}.png); done; /work/desk/gallery/sheet v.png 8 "${f[@]}"
