/** A signed request, as a thread gets it. */
export interface SignedRequest {
  protocol: string;
  hostname: string;
  port?: number | undefined;
  method: string;
  /** With the query. */
  path: string;
  headers: Record<string, string>;
}

/** The bytes from `start` up to, but without, `end`. */
export interface ByteRange {
  start: number;
  end: number;
}

export interface RangeRequest {
  id: number;
  /** The number of the file that it is for. */
  file: number;
  request: SignedRequest;
  range: ByteRange;
}

/** The code of a failure that tells nothing: the client should ask in its own way, and judge the answer. */
export const leftToClient = 'LeftToClient';

/** What a server has answered: the range that was asked for, or an error. */
export interface Answer {
  status: number;
  headers: Record<string, string>;
  /** How many bytes of the range are in the file now. Fewer than were asked for when the connection broke. */
  received: number;
  /** Milliseconds until the answer's first lines had come. */
  waited: number;
  /** Of an error. */
  body?: Uint8Array | undefined;
}

/** The file to fill. */
export interface Destination {
  /** The partial file's number, which all threads of the process share. */
  fd: number;
  /** Up to where the file is filled. */
  position: number;
  /** All certificates to trust, as PEM. */
  ca: string[];
}

/** The thread fills several files at once. It asks for a range at once, and receives it when it has a place in memory. */
export type ToReceiver =
  | ({ type: 'start'; file: number } & Destination)
  | ({ type: 'get' } & RangeRequest)
  | { type: 'place'; file: number; id: number; place: number }
  | { type: 'stop'; file: number };

/** An error's code is lost on the way between threads unless it goes by itself. */
export type FromReceiver = { file: number } & (
  | { type: 'answer'; id: number; answer: Answer }
  | { type: 'failure'; id: number; error: Error; code?: string | undefined }
  /** The file is filled up to there. */
  | { type: 'filled'; position: number }
  | { type: 'stopped' }
);
