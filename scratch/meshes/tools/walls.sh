for n in 3501900101 2560000347 2501000004 840001768 2400001476 2590000022 $(cat /work/desk/selfcuts/chunks.txt); do echo "$n: $($1 s $n 1 | grep -v "^done\|^s\|^refined" | tr '\n' ' ')"; done
