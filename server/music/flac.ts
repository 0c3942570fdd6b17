import { clamp } from '#contract/rules/clamp';
import { BitWriter } from './bit-writer';

/** Samples in a block. The sound's length is a multiple of it. */
export const BLOCK = 4096;
const BITS = 16;
const PARTITIONS = 5; // as a power of two
const LAST_METADATA = 0x80;
const LARGEST_WIDTH = 14;
/** From so many samples the next one is predicted. */
const ORDER = 16;
const WEIGHT_BITS = 15;

/**
 * Packs a sound without loss, as browsers play it. `quiet` is how many of the lowest bits are always 0, and
 * cost nothing.
 */
export function encodeFlac(channels: readonly Int32Array[], sampleRate: number, quiet: number): Buffer {
  const { length } = channels[0]!;
  const parts: Uint8Array[] = [header(sampleRate, channels.length, length)];
  const frame = new BitWriter();
  for (let start = 0; start < length; start += BLOCK) {
    writeFrameHeader(frame, start / BLOCK, channels.length);
    const start8 = frame.take();
    frame.write(checksum(start8, 0x07, 8), 8);
    for (const channel of channels) writeSubframe(frame, channel.subarray(start, start + BLOCK), quiet);
    frame.align();
    const bytes = Buffer.concat([start8, frame.take()]);
    frame.write(checksum(bytes, 0x8005, 16), 16);
    parts.push(bytes, frame.take());
  }
  return Buffer.concat(parts);
}

function header(sampleRate: number, channels: number, length: number): Uint8Array {
  const bits = new BitWriter();
  for (const letter of 'fLaC') bits.write(letter.charCodeAt(0), 8);
  bits.write(LAST_METADATA, 8);
  bits.write(34, 24); // bytes to come
  bits.write(BLOCK, 16);
  bits.write(BLOCK, 16);
  bits.writeZeros(48); // the sizes of the frames, unsaid
  bits.write(sampleRate, 20);
  bits.write(channels - 1, 3);
  bits.write(BITS - 1, 5);
  bits.write(0, 4);
  bits.write(length >>> 16, 16);
  bits.write(length, 16);
  bits.writeZeros(128); // the sum of the sound, unsaid
  return bits.take();
}

function writeFrameHeader(bits: BitWriter, number: number, channels: number) {
  bits.write(0xfff8, 16);
  bits.write(12, 4); // blocks of 4096 samples
  bits.write(0, 4); // the rate, as in the header
  bits.write(channels - 1, 4);
  bits.write(0, 4); // the bits, as in the header
  // The number, as UTF-8 would write it.
  if (number < 0x80) return bits.write(number, 8);
  if (number < 0x800) return bits.write(0xc080 | ((number >> 6) << 8) | (number & 63), 16);
  bits.write(0xe08080 | ((number >> 12) << 16) | (((number >> 6) & 63) << 8) | (number & 63), 24);
}

function writeSubframe(bits: BitWriter, block: Int32Array, quiet: number) {
  const samples = quiet ? block.map(sample => sample >> quiet) : block;
  const { weights, shift } = predictor(samples);
  bits.write(0b0100000 | (ORDER - 1), 7);
  bits.write(quiet ? 1 : 0, 1);
  if (quiet) bits.write(1, quiet);
  for (let i = 0; i < ORDER; i++) bits.write(samples[i]!, BITS - quiet);
  bits.write(WEIGHT_BITS - 1, 4);
  bits.write(shift, 5);
  for (const weight of weights) bits.write(weight, WEIGHT_BITS);
  writeRest(bits, restOf(samples, weights, shift));
}

/** How much each of the samples before tells about the next one (by Levinson and Durbin). */
function predictor(samples: Int32Array) {
  const half = samples.length / 2;
  const windowed = new Float64Array(samples).map((value, i) => value * (1 - ((i - half) / half) ** 2));
  const likeness = Array.from({ length: ORDER + 1 }, (_, lag) => {
    let sum = 0;
    for (let i = lag; i < windowed.length; i++) sum += windowed[i]! * windowed[i - lag]!;
    return sum;
  });
  let weights: number[] = [];
  let error = likeness[0]! * (1 + 1e-9) + 1;
  for (let order = 0; order < ORDER; order++) {
    const known = weights.reduce((sum, weight, i) => sum + weight * likeness[order - i]!, 0);
    const reflection = (likeness[order + 1]! - known) / error;
    weights = [...weights.map((weight, i) => weight - reflection * weights[order - 1 - i]!), reflection];
    error *= 1 - reflection ** 2;
  }
  const largest = Math.max(...weights.map(Math.abs), 0.01);
  const shift = Math.min(15, WEIGHT_BITS - 2 - Math.floor(Math.log2(largest)));
  return { weights: weights.map(weight => Math.round(weight * 2 ** shift)), shift };
}

/** What the prediction misses at each sample after the first ones. */
function restOf(samples: Int32Array, weights: number[], shift: number): Int32Array {
  const rest = new Int32Array(samples.length);
  const scale = 2 ** -shift;
  for (let i = ORDER; i < samples.length; i++) {
    let sum = 0;
    for (let j = 0; j < ORDER; j++) sum += weights[j]! * samples[i - 1 - j]!;
    rest[i] = samples[i]! - Math.floor(sum * scale);
  }
  return rest;
}

/** Small numbers take few bits: each part of the block has a width of its own for the lower ones. */
function writeRest(bits: BitWriter, rest: Int32Array) {
  bits.write(0, 2);
  bits.write(PARTITIONS, 4);
  const size = BLOCK >> PARTITIONS;
  for (let start = 0; start < BLOCK; start += size) {
    const part = rest.subarray(Math.max(start, ORDER), start + size);
    const mean = part.reduce((sum, value) => sum + Math.abs(value), 0) / part.length;
    const width = clamp(Math.round(Math.log2(mean * 1.4 || 1)), 0, LARGEST_WIDTH);
    bits.write(width, 4);
    for (const value of part) {
      const unsigned = value < 0 ? -2 * value - 1 : 2 * value;
      bits.writeZeros(unsigned >> width);
      bits.write((1 << width) | (unsigned & ((1 << width) - 1)), width + 1);
    }
  }
}

function checksum(bytes: Uint8Array, polynomial: number, width: 8 | 16): number {
  const top = 1 << (width - 1);
  let sum = 0;
  for (const byte of bytes) {
    sum ^= byte << (width - 8);
    for (let bit = 0; bit < 8; bit++) sum = sum & top ? (sum << 1) ^ polynomial : sum << 1;
  }
  return sum & ((1 << width) - 1);
}
