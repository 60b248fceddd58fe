cd /work/shorter/build/release
for t in "$@"; do
  c=$(ninja -t commands $t | tail -1)
  # cut to link command
  c=$(echo "$c" | sed -E "s# -o [^ ]+# -o /tmp/shr/covt/$t --coverage#; s#(^| )(lib[A-Za-z0-9_]+\.a)#\1/tmp/shr/cov/\2#g; s#^: && ##; s# && :.*##")
  eval "$c" 2>&1 | tail -3 && ls -la /tmp/shr/covt/$t | cut -c20-60
done
