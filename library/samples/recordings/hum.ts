import { readTune } from './tunes';

/** Samples a second. Enough for a low voice, and small. */
const rate = 8000;
const secondsPerBeat = 0.55;
const keynote = 196;
const majorScale = [0, 2, 4, 5, 7, 9, 11];

/** A tune hummed over a soft bass, behind so many seconds of bells, as a WAV file. */
export function hum(tune: string, secondsOfBells = 0): Buffer {
  const notes = readTune(tune)
    .flat()
    .filter((note) => note !== '|');
  const seconds = notes.reduce((sum, { beats }) => sum + beats * secondsPerBeat, secondsOfBells + 1);
  const sound = new Float32Array(Math.ceil(seconds * rate));
  for (let at = 0; at + 2 <= secondsOfBells; at += 2) ring(sound, at);
  let at = secondsOfBells;
  for (const { step, beats } of notes) {
    const length = beats * secondsPerBeat;
    sing(sound, at, length, frequency(step), 0.3);
    sing(sound, at, length, keynote / 2, 0.08);
    at += length;
  }
  return wav(sound);
}

function frequency(step: number): number {
  const octave = Math.floor(step / 7);
  return keynote * 2 ** (octave + majorScale[step - octave * 7] / 12);
}

/** One note with a little vibrato, which swells and fades. */
function sing(sound: Float32Array, from: number, length: number, pitch: number, loudness: number): void {
  const first = Math.round(from * rate);
  const count = Math.round((length + 0.1) * rate);
  for (let index = 0; index < count; index++) {
    const time = index / rate;
    const swell = Math.min(time / 0.08, (length + 0.1 - time) / 0.2, 1);
    const phase = 2 * Math.PI * pitch * time + 0.08 * Math.sin(32 * time);
    const voice = Math.sin(phase) + 0.35 * Math.sin(2 * phase) + 0.12 * Math.sin(3 * phase);
    sound[first + index] += loudness * swell * voice;
  }
}

function ring(sound: Float32Array, from: number): void {
  const first = from * rate;
  for (let index = 0; index < 3 * rate && first + index < sound.length; index++) {
    const time = index / rate;
    const strike = Math.exp(-2 * time) * Math.min(time / 0.004, 1);
    const phase = 2 * Math.PI * keynote * 2 * time;
    sound[first + index] += 0.2 * strike * (Math.sin(phase) + 0.5 * Math.sin(2.76 * phase) * strike);
  }
}

function wav(sound: Float32Array): Buffer {
  const file = Buffer.alloc(44 + sound.length * 2);
  file.write('RIFF');
  file.writeUInt32LE(file.length - 8, 4);
  file.write('WAVEfmt ', 8);
  file.writeUInt32LE(16, 16);
  file.writeUInt16LE(1, 20); // plain samples
  file.writeUInt16LE(1, 22); // one channel
  file.writeUInt32LE(rate, 24);
  file.writeUInt32LE(rate * 2, 28);
  file.writeUInt16LE(2, 32);
  file.writeUInt16LE(16, 34);
  file.write('data', 36);
  file.writeUInt32LE(sound.length * 2, 40);
  for (const [index, value] of sound.entries()) {
    file.writeInt16LE(Math.round(Math.max(-1, Math.min(value, 1)) * 32767), 44 + index * 2);
  }
  return file;
}
