#!/bin/sh
# Plays the game in a real window, with the system's mouse and keyboard: taps through the first screens, hides the window and
# shows it again, and answers the back key's dialog with "no". The saved data is still accepted at the next start, although the
# device's id was lost.
#     window.sh GAME
set -eu
[ "${2:-}" = "on a display" ] || exec xvfb-run -a -s "-screen 0 1024x768x24" "$0" "$1" "on a display"

folder=$(mktemp -d)
Fail() {
    echo "$*" >&2
    exit 1
}
Start() {
    : >"$folder/log" # before the new process exists: the old log would tell HasLogged that it has begun already
    "$1" --data "$folder/data" >>"$folder/log" 2>&1 &
    game=$!
}
Stop() {
    kill $game
    wait $game || Fail "The game ended with status $?."
}
Start "$1"
CleanUp() {
    status=$?
    kill $game 2>/dev/null || true
    [ $status = 0 ] || cat "$folder/log" >&2
    rm -r "$folder"
}
trap CleanUp EXIT

# RepeatUntil ACTION CHECK...: repeats the action until the check succeeds; fails after 30 s.
RepeatUntil() {
    action=$1
    shift
    for _ in $(seq 300); do
        "$@" && return
        $action
        sleep 0.1
    done
    Fail "This check never succeeded: $*${seen:+; the last colour seen was $seen}"
}
Tap() { xdotool mousemove "$1" "$2" click 1; }
HasLogged() { grep -q "$1" "$folder/log"; }
HasColor() { # X Y "RED GREEN BLUE", more or less
    seen=$(ffmpeg -v error -f x11grab -video_size 8x8 -i "$DISPLAY+$1,$2" -frames:v 1 -vf scale=1:1 -pix_fmt rgb24 \
        -f rawvideo - | od -An -tu1)
    echo "$seen" | awk -v wanted="$3" '{ split(wanted, w)
        for (i in w) if ($i < w[i] - 24 || $i > w[i] + 24) exit 1 }'
}

moon="254 240 192"
RepeatUntil "Tap 512 200" HasLogged "Voice: WELCOME"
RepeatUntil : HasColor 60 170 "$moon"
window=$(xdotool search --pid $game | tail -n 1)
xdotool windowunmap --sync "$window"
RepeatUntil : HasColor 60 170 "0 0 0"
xdotool windowmap --sync "$window" windowfocus --sync "$window"
RepeatUntil : HasColor 60 170 "$moon"
xdotool key Escape
RepeatUntil : HasColor 300 500 "48 143 132" # the button "No"
RepeatUntil "Tap 368 525" HasColor 60 170 "$moon"
Stop

: >"$folder/data/device-id"
Start "$1"
RepeatUntil "Tap 512 200" HasLogged "Voice: WELCOME"
! HasLogged "not written on this device" || Fail "It doesn't know its own save file any more."
Stop
