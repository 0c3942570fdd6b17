/*
 * Turns one WebRTC statistics report into a quality sample and the kind of path the sound takes.
 * The report holds running totals, so the bitrate needs the previous reading; each result includes
 * the reading to pass in next time.
 */
import { clamp } from '#contract/rules/clamp';
import type { PathKind } from '../path/voice-path-monitor';
import type { PathSample } from '../path/quality';

/** What has been sent until a moment. */
export interface Sent {
  bytes: number;
  at: number;
}

type Entry = Record<string, unknown> & { type: string };

/**
 * A missing entry, a missing field or a value that is no finite number counts as 0.
 */
const numberOf = (entry: Entry | undefined, name: string) => {
  const value = entry?.[name];
  return typeof value === 'number' && Number.isFinite(value) ? value : 0;
};

/** Reads how the sound of the microphone fares from the browser's statistics. */
export function readTransport(
  report: { forEach(visit: (entry: Entry) => void): void },
  before: Sent,
  at: number,
): { sample: PathSample; sent: Sent; pathKind: PathKind | undefined } {
  const entries: Entry[] = [];
  report.forEach(entry => entries.push(entry));
  const find = (type: string) => entries.find(entry => entry.type === type);
  const [out, remote] = [find('outbound-rtp'), find('remote-inbound-rtp')];
  const pair = entries.find(
    ({ type, state, nominated }) => type === 'candidate-pair' && state === 'succeeded' && nominated,
  );
  const packets = numberOf(out, 'packetsSent');
  const bytes = numberOf(out, 'bytesSent');
  const seconds = (at - before.at) / 1000;
  // Times go from seconds to milliseconds. 3 packets lost of 600 sent give 5 per thousand. From
  // 40,000 to 52,000 bytes in 4 seconds makes 96,000 bits, or 24,000 a second. The first reading
  // gives a bitrate of 0, and so does a counter that has started again from a lower number.
  return {
    sample: {
      rttMs: numberOf(remote, 'roundTripTime') * 1000,
      jitterMs: numberOf(remote, 'jitter') * 1000,
      lossPermille: packets ? clamp((numberOf(remote, 'packetsLost') / packets) * 1000, 0, 1000) : 0,
      bitrateBps:
        before.bytes && seconds > 0 ? Math.max(0, Math.round(((bytes - before.bytes) * 8) / seconds)) : 0,
    },
    sent: { bytes, at },
    pathKind: pair && pathKindOf(entries.find(({ id }) => id === pair['localCandidateId'])),
  };
}

export function pathKindOf(candidate: Record<string, unknown> | undefined): PathKind {
  // An unknown candidate counts as direct too.
  if (candidate?.['candidateType'] !== 'relay') return 'direct';
  // The protocol towards the relay comes first, as the candidate's own may differ from it.
  const protocol = candidate['relayProtocol'] ?? candidate['protocol'] ?? 'udp';
  return protocol === 'tls' || protocol === 'tcp' ? 'relay_tls' : 'relay';
}
