# jobs.sh X...: board jobs of these judges
for x in "$@"; do
 for f in boards single more; do [ -f /work/desk/judge$x/$f.inc ] && [ "$x$f" != Kmore ] && [ "$x$f" != Lmore ] && grep -oP '^\s*\{"[a-z][0-9]+[a-z]?".*' /work/desk/judge$x/$f.inc | grep -oP '^\s*\{"\K[a-z][0-9]+[a-z]?' ; done | sort -u | sed "s/^/$x /"
done
