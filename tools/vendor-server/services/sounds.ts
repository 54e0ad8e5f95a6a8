// The library of notification sounds: a few short melodies, synthesized on request.
import { HttpError, textField } from '../http';
import { type Service, shopRoute } from '../router';

const SAMPLE_RATE = 22_050;
const NOTE_GAP_S = 0.16;
const RING_S = 1;

/** Notes are in Hz. */
const LIBRARY = [
  { id: 'service-bell', name: 'Service bell', notes: [2093, 2093] },
  { id: 'door-chime', name: 'Door chime', notes: [659, 0, 523] },
  { id: 'marimba', name: 'Marimba', notes: [523, 659, 784, 1047] },
];

/** Returns WAV data, as there is no MP3 encoder here. The till's player goes by the content. */
function synthesize(notes: readonly number[]): Buffer {
  const count = Math.round((notes.length * NOTE_GAP_S + RING_S) * SAMPLE_RATE);
  const wav = Buffer.alloc(44 + count * 2);
  wav.write('RIFF....WAVEfmt ');
  wav.writeUInt32LE(wav.length - 8, 4);
  wav.writeUInt32LE(16, 16); // Size of the format chunk
  wav.writeUInt16LE(1, 20); // PCM
  wav.writeUInt16LE(1, 22); // Mono
  wav.writeUInt32LE(SAMPLE_RATE, 24);
  wav.writeUInt32LE(SAMPLE_RATE * 2, 28); // Bytes per second
  wav.writeUInt16LE(2, 32); // Bytes per sample
  wav.writeUInt16LE(16, 34); // Bits per sample
  wav.write('data', 36);
  wav.writeUInt32LE(count * 2, 40);
  for (let i = 0; i < count; i++) {
    const level = notes.reduce((sum, hz, note) => {
      const age = i / SAMPLE_RATE - note * NOTE_GAP_S;
      return age < 0 ? sum : sum + Math.sin(2 * Math.PI * hz * age) * Math.exp(-6 * age);
    }, 0);
    wav.writeInt16LE(Math.round(level * 14_000), 44 + i * 2);
  }
  return wav;
}

export const sounds: Service = {
  routes: [
    shopRoute('POST /v1/shop/sounds', () =>
      LIBRARY.map(({ id, name, notes }) => ({ id, name, size: synthesize(notes).length })),
    ),
    shopRoute('POST /v1/shop/sounds/get', ({ body }) => {
      const sound = LIBRARY.find(({ id }) => id === textField(body.id));
      if (!sound) throw new HttpError(404, 'That sound is no longer in the library.');
      return { name: sound.name, data: synthesize(sound.notes).toString('base64') };
    }),
  ],
};
