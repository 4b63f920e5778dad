#!/usr/bin/env bash
# Makes references and imitations of them, for `build/bin/fairness FOLDER`: eight voices that say what the reference says,
# hums and whistles of pitched sounds, claps of noisy ones. Needs espeak-ng and sox.
#
#   bench/fairness/make-sounds.sh FOLDER
set -euo pipefail
folder=${1:?usage: make-sounds.sh FOLDER}
mkdir -p "$folder"
rm -f "$folder"/*.wav

# say FILE VOICE SPEED PITCH TEXT
say() { espeak-ng -v "$2" -s "$3" -p "$4" -w "$folder/$1.wav" "$5"; }

# tones FILE SHAPE TEMPO TRANSPOSE NOTE... : each note is HERTZ:SECONDS or FROM-TO:SECONDS, 0 is a rest
tones() {
    local file=$1 shape=$2 tempo=$3 transpose=$4 number=0 parts=() part note seconds pitch
    shift 4
    for note in "$@"; do
        part=$folder/part-$((++number)).wav
        seconds=$(awk "BEGIN { print ${note#*:} / $tempo }")
        pitch=$(awk -F- "{ print \$1 * $transpose (NF > 1 ? \"-\" \$2 * $transpose : \"\") }" <<<"${note%:*}")
        if [ "$pitch" = 0 ]; then
            sox -n -r 16000 -c 1 "$part" trim 0 "$seconds"
        else
            sox -R -n -r 16000 -c 1 "$part" synth "$seconds" "$shape" "$pitch" fade t 0.02 "$seconds" 0.04 gain -6
        fi
        parts+=("$part")
    done
    sox "${parts[@]}" "$folder/$file.wav"
    rm "${parts[@]}"
}

# bursts FILE LOW HIGH LENGTH TEMPO SECONDS... : a burst of noise between two frequencies at each of these distances
bursts() {
    local file=$1 low=$2 high=$3 length=$4 tempo=$5 number=0 parts=() part gap
    shift 5
    for gap in "$@"; do
        part=$folder/part-$((++number)).wav
        gap=$(awk "BEGIN { g = $gap / $tempo - $length; print (g > 0 ? g : 0) }")
        sox -R -n -r 16000 -c 1 "$part" synth "$length" whitenoise sinc "$low-$high" fade l 0.002 "$length" \
            "$(awk "BEGIN { print $length - 0.003 }")" gain -n -3 pad 0 "$gap"
        parts+=("$part")
    done
    sox "${parts[@]}" "$folder/$file.wav"
    rm "${parts[@]}"
}

# player NAME : turns a clean imitation into one by a player: off the tune by a semitone or two on the way, in a small room,
# with a noisy microphone
player() {
    local take=$folder/take-$1.wav clean=$folder/clean.wav noise=$folder/noise.wav seconds cents
    mv "$take" "$clean"
    seconds=$(soxi -D "$clean")
    cents=$(($(cksum <<<"$1" | cut -d' ' -f1) % 400 - 200))
    sox -R "$clean" -r 16000 "$take" gain -n -6 \
        bend "$(awk "BEGIN { print $seconds * 0.2 }"),$cents,$(awk "BEGIN { print $seconds * 0.3 }")" reverb 15 30 20 gain -n -6
    sox -R -n -r 16000 -c 1 "$noise" synth "$(soxi -D "$take")" pinknoise gain -38
    sox -m -v 1 "$take" -v 1 "$noise" "$clean"  # neither is lowered for the other
    mv "$clean" "$take"
    rm "$noise"
}

declare -A lines=(
    [greeting]="Hello there, my dear old friend!"
    [question]="Where did you put my sandwich?"
    [laugh]="Ha! ha! ha! ha! ha!"
    [countdown]="Three. Two. One. Go!"
    [refusal]="No no no no, never again!"
    [warning]="Look out! Behind you!"
)
for line in "${!lines[@]}"; do
    say "reference-$line" en-us 165 50 "${lines[$line]}"
    say "take-$line-scot" en-scotland 160 45 "${lines[$line]}"
    say "take-$line-londoner" en-gb 175 55 "${lines[$line]}"
    say "take-$line-annie" en-us+Annie 155 60 "${lines[$line]}"
    say "take-$line-andy" en-us+Andy 180 40 "${lines[$line]}"
    say "take-$line-belinda" en-gb+Belinda 165 65 "${lines[$line]}"
    say "take-$line-grandpa" en-us+grandpa 150 40 "${lines[$line]}"
    say "take-$line-italian" it 170 50 "${lines[$line]}"
    say "take-$line-german" de+Steph 150 60 "${lines[$line]}"
done

siren=(400-800:0.7 800-400:0.7 400-800:0.7 800-400:0.7)
cuckoo=(660:0.25 0:0.08 524:0.4 0:0.4 660:0.25 0:0.08 524:0.4)
fall=(1000-250:1.4)
fanfare=(392:0.18 0:0.03 392:0.18 0:0.03 392:0.18 0:0.03 523:0.8)
doorbell=(660:0.5 524:0.9)
rise=(200-300:0.3 0:0.1 250-400:0.3 0:0.1 300-600:0.6)
for sound in siren cuckoo fall fanfare doorbell rise; do
    declare -n notes=$sound
    tones "reference-$sound" sine 1 1 "${notes[@]}"
    tones "take-$sound-hum" triangle 0.9 0.45 "${notes[@]}"
    tones "take-$sound-highhum" triangle 1.1 0.8 "${notes[@]}"
    tones "take-$sound-whistle" sine 0.95 1.7 "${notes[@]}"
done

knocks=(0.3 0.3 0.3)
gallop=(0.12 0.12 0.3 0.12 0.12 0.3 0.12 0.12 0.3)
steps=(0.55 0.55 0.55 0.55)
ratchet=(0.13 0.13 0.13 0.13 0.13 0.13 0.13 0.13 0.13 0.13 0.13 0.13)
for sound in knocks gallop steps ratchet; do
    declare -n gaps=$sound
    bursts "reference-$sound" 100 1500 0.07 1 "${gaps[@]}"
    bursts "take-$sound-clap" 800 5000 0.03 0.92 "${gaps[@]}"
    bursts "take-$sound-slap" 300 3000 0.05 1.08 "${gaps[@]}"
done

for take in "$folder"/take-*.wav; do
    take=${take##*/take-}
    player "${take%.wav}"
done

# The same once more with people who talk behind the player, before, during and after the take.
espeak-ng -v en-us+m3 -s 190 -w "$folder/talk-1.wav" "And then she told him that nobody had ever seen the cat in the kitchen, can you believe that? I could not."
espeak-ng -v en-gb+f2 -s 170 -w "$folder/talk-2.wav" "Pass me the chips, would you? No, the other ones, over there, behind the lamp. Thank you very much indeed."
sox -m "$folder/talk-1.wav" "$folder/talk-2.wav" -r 16000 -c 1 "$folder/talk.wav" gain -n -26
for take in "$folder"/take-*.wav; do
    sox "$take" "$folder/clean.wav" gain -n -6 pad 0.6 0.8
    sox -m -v 1 "$folder/clean.wav" -v 1 "$folder/talk.wav" "${take%.wav}+talk.wav" trim 0 "$(soxi -D "$folder/clean.wav")"
done
rm "$folder"/talk*.wav "$folder/clean.wav"
