#!/bin/sh
# Makes the alert sounds in src/assets/audio with sox (on Debian: sox and libsox-fmt-mp3).
# Drivers tell them apart by their melody. Their strength lies between 1 and 4 kHz, above the noise of a car.
# Without dither (-D) the same notes always make the same files.
set -eu
target=$(dirname "$0")/../src/assets/audio
notes=$(mktemp -d)
trap 'rm -r "$notes"' EXIT

# A file name, how long each note fades (in seconds), and the notes as pitch:seconds. Pitch 0 is a pause.
melody() {
  file=$target/$1.mp3 fade=$2 number=100
  shift 2
  for note in "$@"; do
    pitch=${note%:*} seconds=${note#*:} number=$((number + 1))
    sox -D -n -r 32000 -b 16 "$notes/$number.wav" \
      synth "$seconds" sine "$pitch" sine $((pitch * 2)) sine $((pitch * 3)) \
      remix 1v0.5,2v0.3,3v0.2 fade l 0.005 "$seconds" "$fade"
  done
  sox -D "$notes"/*.wav -C 48 "$file" norm -1
  rm "$notes"/*.wav
}

# Rising and urgent, twice, with a breath at the end: it goes on until the driver answers.
offer='1047:0.11 1319:0.11 1568:0.11 2093:0.24 0:0.09'
# shellcheck disable=SC2086
melody sound-job-offer 0.05 $offer $offer 0:0.5
# Falling and slow.
melody sound-job-cancel 0.08 1568:0.28 1319:0.28 1047:0.28 784:0.5
# Two equal beeps.
melody sound_generic_alert 0.04 1760:0.14 0:0.08 1760:0.2
# A door bell.
melody got-it-done 0.5 2637:0.5 2093:0.9 0:0.4
# One light step up.
melody queue-pos-change 0.07 1319:0.08 1976:0.2

# A notice cannot repeat its sound, so this one does.
cd "$target"
sox -D sound-job-offer.mp3 sound-job-offer.mp3 sound-job-offer.mp3 sound-job-offer.mp3 -C 48 sound-job-offer_x4.mp3
