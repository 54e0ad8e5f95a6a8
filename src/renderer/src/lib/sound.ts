// Plays the alert: the business's notification sound, or a synthesized chime.
import type { NotificationSound } from '@shared/routes/sounds';
import { mediaUrl } from './platform';

export const ALERT_MS = 8000;
const FADE_STEP_MS = 50;
const FADE_STEP = 0.1;

export const soundSrc = (sound: NotificationSound | null | undefined): string | null =>
  sound?.url || mediaUrl(sound?.file);

let playing: HTMLAudioElement | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;

function fadeOut(audio: HTMLAudioElement): void {
  timer = setTimeout(() => {
    audio.volume = Math.max(0, audio.volume - FADE_STEP);
    if (audio.volume === 0) audio.pause();
    else fadeOut(audio);
  }, FADE_STEP_MS);
}

/** Stops the file that is playing and starts this one. Rejects if it can't be played. */
export async function playSrc(src: string, maxMs = ALERT_MS): Promise<void> {
  clearTimeout(timer);
  playing?.pause();
  const audio = new Audio(src);
  playing = audio;
  timer = setTimeout(() => fadeOut(audio), maxMs);
  try {
    await audio.play();
  } catch (error) {
    // Being cut off by a newer sound is not a failure.
    if (playing === audio) throw error;
  }
}

/** Two notes: falling when urgent, rising otherwise. Never throws. */
export function chime(urgent = false): void {
  try {
    const context = new AudioContext();
    setTimeout(() => context.close().catch(() => {}), 800);
    (urgent ? [523, 392] : [659, 880]).forEach((frequency, i) => {
      const start = context.currentTime + i * 0.18;
      const tone = new OscillatorNode(context, { frequency });
      const volume = new GainNode(context);
      volume.gain
        .setValueAtTime(0.0001, start)
        .exponentialRampToValueAtTime(0.25, start + 0.02)
        .exponentialRampToValueAtTime(0.0001, start + 0.16);
      tone.connect(volume).connect(context.destination);
      tone.start(start);
      tone.stop(start + 0.17);
    });
  } catch {
    // A till without audio stays silent; the toast still shows.
  }
}

/** Plays the sound, or the chime if there is none or it can't be played. Never throws. */
export function playAlert(urgent: boolean, sound: NotificationSound | null | undefined): void {
  const src = soundSrc(sound);
  if (src) playSrc(src).catch(() => chime(urgent));
  else chime(urgent);
}
