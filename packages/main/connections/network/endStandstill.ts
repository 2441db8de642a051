import type { IncomingMessage } from 'node:http';
import { finished } from 'node:stream';

/** The least that has to come of an answer: so many bytes in each so many seconds. */
export interface Pace {
  seconds: number;
  bytes: number;
}

/** Even a bad line brings much more, also beside many transfers. */
const slowest: Pace = { seconds: 30, bytes: 1000 };

/** Breaks off an answer that has begun and hardly comes on: its request would wait for ever. */
export function endStandstill(answer: IncomingMessage, { seconds, bytes }: Pace = slowest): void {
  const { socket } = answer;
  let before = socket.bytesRead;
  const timer = setInterval(() => {
    const isSlow = socket.bytesRead - before < bytes;
    before = socket.bytesRead;
    if (isSlow && !answer.complete) answer.destroy(standstill(seconds));
  }, seconds * 1000);
  finished(answer, () => clearInterval(timer));
}

function standstill(seconds: number): Error {
  const error = new Error(
    `The server began to answer, and then next to nothing came for ${seconds} seconds.`,
  );
  return Object.assign(error, { Code: 'TimeoutError' });
}
